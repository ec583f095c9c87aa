#include "src/battle/towers/TowerSkill.h"

#include "src/battle/towers/TowerBuffSkill.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

TowerSkill::TowerSkill(const std::string& id)
    : csv(tables().TowerSkillCsv.at(id)), mRange(csv.reach() * CELL) {}

void TowerSkill::skillAttack(TowerHost& host) {
    if (!csv.ChangeTarget && !host.getTarget()) return host.stopSkill();
    if (mNowLoops < csv.AttackAnimationLoops) {
        ++mNowLoops;
        return host.playTowerSkillAnimation();
    }
    if (csv.Casting == CastEnd::ByCharacter)
        host.display.armature().stop();
    else
        host.stopSkill();
}

void TowerSkill::playAttackEffect(TowerHost& host, int phase) const {
    if (csv.PlayTime != phase) return;
    const auto effect = createCCSEffect(csv.AttackEffect, {}, removeAtEnd);
    if (!effect) return;
    effect->setSpeed(float(host.getPlaySlow()));
    const bool inFront = tables().MonsterEffectCsv.at(csv.AttackEffect).Zorder == "Front";
    Node& layer = inFront ? *host.display.front : *host.display.back;
    layer.removeChild(ATTACK_EFFECT);
    layer.add(effect, 0, ATTACK_EFFECT);
}

void TowerSkill::buffSkill(TowerHost& caster, Target& target) const {
    for (const TowerBuffRow* buff : csv.buffs())
        applyBuff(*buff, kind(), caster, caster.arena.random, target);
}
