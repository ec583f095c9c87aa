#include "src/battle/monsters/MonsterSkill.h"

bool useMonsterSkill(Monster&, const MonsterSkillRow&, const std::function<void()>&) { return false; }
