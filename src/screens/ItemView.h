#pragma once
#include "src/screens/Screens.h"
#include "tables/EquipTables.h"
#include "tables/Prizes.h"

/// A card that tells what something is: a hero, a piece of equipment, a tool, a currency; of shards and
/// materials, where they come from. Its argument is the id, or a record with more:
///
///     openScreen("ItemView", {{"id", "4B1S2T1"}, {"level", 9}});
///     openScreen("ItemView", {{"id", "gold"}, {"amount", 500}});
///     openScreen("ItemView", {{"id", "T0301"}, {"source", false}}); // without a way to his pieces
Screen makeItemView();

/// A button that shows it for so many of something.
Callback explaining(const Prize& prize);

/// What a player is told of an item beside its name; empty for those that their name explains.
std::string explainItem(const std::string& id);

/// The card of the skill that a piece of equipment gives.
void showSkillCard(const EquipRow& row);
