#include "src/battle/towers/TowerBuffSkill.h"

#include "src/frame/Effects.h"
#include "src/tables/Tables.h"

namespace {
/// The status that each effect gives, and its value where the buff does not say it.
struct Given {
    StatusKind kind;
    std::optional<double> value{};
};
const std::map<BuffEffect, Given> STATUSES = {
    {BuffEffect::SlowByPercentNoColor, {StatusKind::SlowByPercentNoColor}},
    {BuffEffect::SlowByPercent, {StatusKind::SlowByPercent}},
    {BuffEffect::PDefence, {StatusKind::PDefence}},
    {BuffEffect::MDefence, {StatusKind::MDefence}},
    {BuffEffect::AntiCritLv, {StatusKind::AntiCritLv}},
    {BuffEffect::Move, {StatusKind::Move, -1}},
    {BuffEffect::Dizzy, {StatusKind::Dizzy, -1}},
    {BuffEffect::NoSkill, {StatusKind::NoSkill, -1}},
    {BuffEffect::FreezeSlowed, {StatusKind::Freeze, -1}},
    {BuffEffect::PAtt, {StatusKind::PAttack}},
    {BuffEffect::MAtt, {StatusKind::MAttack}},
    {BuffEffect::Speed, {StatusKind::Speed}},
    {BuffEffect::Range, {StatusKind::Range}},
    {BuffEffect::Crit, {StatusKind::CritRate}},
    {BuffEffect::Hit, {StatusKind::HitRate}},
    {BuffEffect::Immunity, {StatusKind::Immunity, 0}},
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
    if (buff.effect() == BuffEffect::FreezeSlowed && !target.buffExist(StatusKind::SlowByPercent)) return;
    const auto found = STATUSES.find(buff.effect());
    if (found == STATUSES.end()) throw std::logic_error(text("no rule for the buff ", buff.ID));
    const bool control = buff.Type == 2;
    if (buff.Type == 1) target.clearBuff(found->second.kind); // only the last one holds
    target.propertyChange({.kind = found->second.kind,
                           .value = found->second.value.value_or(buff.Number),
                           .duration = buff.Time + longerSlow(buff, source, caster, target),
                           .tag = buff.ID,
                           .effect = buff.SustainEffect,
                           .interval = control ? 1.0 : 0.0,
                           .intervalEffect = control ? buff.TriggerEffect : "",
                           .stacks = buff.Superposition},
                          source);
}
