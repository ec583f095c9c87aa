#pragma once
#include "src/battle/lessons/Lesson.h"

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

/// By the levels that give them.
inline const std::map<int, Ref<Lesson> (*)(Battle&)> LESSONS{
    {1, teachFirstBattle}, {2, teachHaste},   {3, tellNews},  {4, teachSquare},  {5, teachTrap},
    {6, giveSlowTool},     {7, teachStreak},  {8, tellNews},  {9, teachRide},    {10, showCastle},
    {11, tellNews},        {12, tellNews},    {13, tellNews}, {14, giveIceTool}, {15, tellNews},
    {16, tellNews},        {18, teachSupply}, {21, tellNews}, {23, tellNews},    {32, tellNews},
    {38, tellNews},        {44, tellNews},    {50, tellNews},
};
