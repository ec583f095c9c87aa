#pragma once
#include "src/battle/Target.h"

struct MonsterSkillRow;
class Monster;

using Targets = std::vector<Ref<Target>>;

/// Whom a monster's skill reaches around a place, within so many cells; the nearest first.
Targets findTargets(Monster& caster, const MonsterSkillRow& row, MapPoint place, double cells);
