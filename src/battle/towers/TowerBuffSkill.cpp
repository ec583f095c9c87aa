#include "src/battle/towers/TowerBuffSkill.h"

#include "src/frame/Effects.h"
#include "src/tables/Tables.h"

namespace {
/// The status that each effect gives, and its value where the buff does not say it.
struct Given {
    const char* property;
    std::optional<double> value{};
};
const std::map<BuffEffect, Given> STATUSES = {
    {BuffEffect::SlowByPercentNoColor, {"SlowByPercentNoColor"}},
    {BuffEffect::SlowByPercent, {"SlowByPercent"}},
    {BuffEffect::PDefence, {"PDefence"}},
    {BuffEffect::MDefence, {"MDefence"}},
    {BuffEffect::AntiCritLv, {"AntiCritLv"}},
    {BuffEffect::Move, {"Move", -1}},
    {BuffEffect::Dizzy, {"Dizzy", -1}},
    {BuffEffect::NoSkill, {"NoSkill", -1}},
    {BuffEffect::FreezeSlowed, {"Freeze", -1}},
    {BuffEffect::PAtt, {"pAtt"}},
    {BuffEffect::MAtt, {"mAtt"}},
    {BuffEffect::Speed, {"speed"}},
    {BuffEffect::Range, {"range"}},
    {BuffEffect::Crit, {"crit"}},
    {BuffEffect::Hit, {"hit"}},
    {BuffEffect::Immunity, {"immunity", 0}},
};

/// Seconds that some types of towers add to the slows of their basic attacks.
double longerSlow(const TowerBuffRow& buff, AttackKind source, const Attacker& caster, const Target& target) {
    const bool slows =
        buff.effect() == BuffEffect::SlowByPercent || buff.effect() == BuffEffect::SlowByPercentNoColor;
    if (!slows || source != AttackKind::Basic || !target.getSlowType()) return 0;
    const RestrainRow* counter = tables().Restrain.find({target.getSlowType(), caster.csv().Type});
    return counter ? counter->Damage : 0;
}
}

void applyBuff(const TowerBuffRow& buff, AttackKind source, const Attacker& caster, Random& random,
               Target& target) {
    if (&caster == &target && buff.Target == 2) return;
    if (!target.takesBuff(buff, source)) return;
    if (buff.Percent && random.real() > buff.Percent) return;

    if (buff.effect() == BuffEffect::Power) {
        auto& host = dynamic_cast<TowerHost&>(target);
        host.display.playEffect(buff.SustainEffect);
        host.increasePower(buff.Number);
        return;
    }
    if (buff.effect() == BuffEffect::Bounce) return target.bounce(2.5f * CELL, source);
    if (buff.effect() == BuffEffect::FreezeSlowed && !target.buffExist("SlowByPercent")) return;
    const auto found = STATUSES.find(buff.effect());
    if (found == STATUSES.end()) return logLine("no rule for the buff ", buff.ID);
    const bool control = buff.Type == 2;
    if (buff.Type == 1) target.clearBuff(found->second.property); // only the last one holds
    target.propertyChange({.property = found->second.property,
                           .value = found->second.value.value_or(buff.Number),
                           .duration = buff.Time + longerSlow(buff, source, caster, target),
                           .tag = buff.ID,
                           .effect = buff.SustainEffect,
                           .interval = control ? 1.0 : 0.0,
                           .intervalEffect = control ? buff.TriggerEffect : "",
                           .stacks = buff.Superposition},
                          source);
}
