#pragma once
#include "src/screens/Screens.h"
#include "tables/EquipTables.h"
#include "tables/Prizes.h"

/// A button that shows it for so many of something.
Callback explaining(const Prize& prize);

/// What a player is told of an item beside its name; empty for those that their name explains.
std::string explainItem(const std::string& id);

/// The card of the skill that a piece of equipment gives.
void showSkillCard(const EquipRow& row);
