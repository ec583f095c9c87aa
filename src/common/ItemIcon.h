#pragma once
#include "engine/Node.h"
#include "tables/Prizes.h"

/// Pictures and names of what a player owns, wins or buys. Each call makes a new picture with its centre as
/// anchor; the caller adds and scales it. What has no count, or 0, shows none.

using Amount = std::optional<int>;

/// Anything that can be a prize, by its id; null, and a log line, when nothing has it.
Ref<Node> showItemIcon(std::string_view id, Amount count = {});
/// The same in the place of what a node held, and as large as that.
void fillItemIcon(Node& place, std::string_view id);
void fillItemIcon(Node& place, const Ref<Node>& icon);
/// Empty, and mostly with a log line, when the item has no name.
std::string getItemName(std::string_view id);

/// A count of 1 is not shown.
Ref<Node> showEquipmentIcon(std::string_view id, Amount count = {});
/// A shard of a piece of equipment. More than one lie on a pile, if `stacked`.
Ref<Node> showEquipmentPieceIcon(std::string_view id, Amount count = {}, bool stacked = false);
Ref<Node> showTowerIcon(std::string_view id);
/// More than one lie on a pile.
Ref<Node> showTowerPieceIcon(std::string_view id, Amount count = {});
Ref<Node> showToolIcon(std::string_view id, Amount count = {});
Ref<Node> showMaterialIcon(std::string_view id, Amount count = {}, bool stacked = false);
/// The plain picture of a skill.
Ref<Node> showSkillIcon(std::string_view id);
/// A picture in the frame of a quality from 1 to 5.
Ref<Node> showMaterialIconByModel(const std::string& picture, int star);
/// What a level may drop; null for what cannot be shown.
Ref<Node> showTreasureIcon(std::string_view id);

/// Currencies: a small plain picture, or with an amount a framed one that tells it; 0 is not told. `plain`
/// leaves the frame out but keeps the art, which grows with the amount.
Ref<Node> showGoldIcon(Amount amount = {}, bool plain = false);
Ref<Node> showDiamondIcon(Amount amount = {}, bool plain = false);
Ref<Node> showPowerIcon(Amount amount = {});
Ref<Node> showPlayExp(Amount amount = {});
Ref<Node> showSuccessIcon(Amount amount = {}); ///< merit of the legion
