#pragma once
#include "src/tables/MonsterTables.h"

class Monster;

/// Something that a monster can do, and the seconds until it may do it again.
struct SkillSlot {
    const MonsterSkillRow* mSkillCsv;
    double mCoolDown;
};

/// Sets a skill in motion and calls done() when it is complete; false when it cannot be used now.
bool useMonsterSkill(Monster& monster, const MonsterSkillRow& row, const std::function<void()>& done);
