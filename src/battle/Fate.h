#pragma once
#include "src/battle/towers/TowerBuff.h"

#include <set>

struct FateRow;
struct TowerRow;

/// Bonds: characters that a player owns together, or one with certain pieces, fight better. The server tells
/// which are active.

/// What a bond does to the stats of a character.
std::vector<StatChange> bondChanges(const FateRow& bond);

/// The bonds that help an army of a legion, out of those that are active: the ones of its lord, up to the
/// first that is not.
std::vector<const FateRow*> armyBonds(const TowerRow& lord, const std::set<std::string>& active);
