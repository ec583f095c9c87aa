#pragma once
#include "src/battle/lessons/Lesson.h"
#include "tables/Unlocks.h"

Ref<Lesson> teachFirstBattle(Battle& battle); ///< call a hero, raise him, pick a monster, cast his skill
Ref<Lesson> teachHaste(Battle& battle);       ///< call a wave early, burn the fever
Ref<Lesson> teachSquare(Battle& battle);      ///< ground that makes heroes stronger
Ref<Lesson> teachTrap(Battle& battle);
Ref<Lesson> teachStreak(Battle& battle);
Ref<Lesson> teachRide(Battle& battle);
Ref<Lesson> teachSupply(Battle& battle);
Ref<Lesson> giveSlowTool(Battle& battle);
Ref<Lesson> giveIceTool(Battle& battle);
Ref<Lesson> showCastle(Battle& battle);
Ref<Lesson> tellNews(Battle& battle);

/// By the levels that give them. Of several the first one stands.
inline const std::map<int, Ref<Lesson> (*)(Battle&)> LESSONS{
    {1, teachFirstBattle},
    {2, teachHaste},
    {3, tellNews},
    {OPENS_SQUARE.at(RoadGridType::PAttack), teachSquare},
    {OPENS_SPRING, teachTrap},
    {GIVES_SLOW_TOOL, giveSlowTool},
    {7, teachStreak},
    {OPENS_SQUARE.at(RoadGridType::MAttack), tellNews},
    {9, teachRide},
    {10, showCastle},
    {11, tellNews},
    {OPENS_SQUARE.at(RoadGridType::Speed), tellNews},
    {OPENS_ROCK, tellNews},
    {OPENS_BOMB, tellNews},
    {GIVES_ICE_TOOL, giveIceTool},
    {15, tellNews},
    {OPENS_SQUARE.at(RoadGridType::Power), tellNews},
    {18, teachSupply},
    {21, tellNews},
    {23, tellNews},
    {OPENS_SQUARE.at(RoadGridType::Attack), tellNews},
    {OPENS_SQUARE.at(RoadGridType::Crit), tellNews},
    {OPENS_SQUARE.at(RoadGridType::Price), tellNews},
    {OPENS_SQUARE.at(RoadGridType::Gold), tellNews},
};
