#pragma once
#include "src/battle/towers/TowerHost.h"

/// Offers a buff of a skill to someone, who may be the caster. Whether it works depends on who that is, and
/// on chance.
void applyBuff(const TowerBuffRow& buff, AttackKind source, Attacker& caster, Random& random, Target& target);
