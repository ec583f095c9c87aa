#include "tables/Tables.h"

std::string skillID(std::string_view family, int branch, int level) {
    return text(family, padded(branch, 2), padded(level, 2));
}

Attack TowerSkillRow::getAtt(bool doubleAttack, int strike, Attack character) const {
    const double share = strike != 1 ? 0.4 : doubleAttack ? 0.6 : 1;
    return {share * PDamage * character.physical, share * MDamage * character.magic};
}

double TowerSkillRow::getDamage(bool doubleAttack, int strike, Attack character) const {
    const Attack parts = getAtt(doubleAttack, doubleAttack ? strike : 1, character);
    return parts.physical + parts.magic;
}

std::vector<const TowerBuffRow*> TowerSkillRow::buffs() const {
    std::vector<const TowerBuffRow*> buffs;
    for (const std::string& id : splitList(TowerBuff)) buffs.push_back(&tables().TowerBuff.at(id));
    return buffs;
}

const std::vector<std::string>& TowerSkillRow::animationEndings() const {
    static const std::array<std::vector<std::string>, 4> endings{{
        {""},
        {"_LT", "_LB"},
        {"", "_LT", "_LB"},
        {"", "_LT", "_LB", "_T", "_B"},
    }};
    return endings.at(size_t(AttackAnimationUpAndDown));
}

std::vector<std::string> TowerSkillRow::effects() const {
    std::vector<std::string> effects{BulletEffect,       MonsterHitedEffect,
                                     SkillEffectChange,  MonsterStatusChangeEffect,
                                     SpecialHitedEffect, AttackEffect};
    if (!AfterSkill.empty()) {
        const AfterSkillRow& zone = tables().AfterSkill.at(AfterSkill);
        effects.insert(effects.end(), {zone.effectName, zone.MonsterHitedEffect, zone.BulletEffect});
    }
    std::erase(effects, "");
    return effects;
}
