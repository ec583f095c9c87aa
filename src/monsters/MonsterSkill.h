#pragma once
#include "src/tables/MonsterTables.h"

class Monster;

/// Something that a monster can do, and the seconds until it may do it again.
struct SkillSlot {
    const MonsterSkillRow* mSkillCsv;
    double mCoolDown;
};

/// Sets a skill in motion; false when it cannot be used now, and then nothing has changed. Once it is
/// complete it calls done().
bool useMonsterSkill(Monster& monster, const MonsterSkillRow& row, std::function<void()> done = {});
