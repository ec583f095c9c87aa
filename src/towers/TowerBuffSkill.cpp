/*
 * Decides whether a buff reaches its target and turns its table row into a status. applyBuff
 * checks the target first, then chance; Power acts at once, and the other effects go through
 * STATUSES into propertyChange.
 */
#include "src/towers/TowerBuffSkill.h"

#include "src/frame/Effects.h"

namespace {
/// The status that each effect gives, and its value where the buff does not say it.
struct Given {
    const char* property;
    // When set, it overrides the buff's Number: Dizzy is -1 whatever the row says.
    std::optional<double> value{};
};
const std::map<BuffEffect, Given> STATUSES = {
    {BuffEffect::PDefence, {"PDefence"}}, {BuffEffect::MDefence, {"MDefence"}},
    {BuffEffect::Dizzy, {"Dizzy", -1}},   {BuffEffect::PAtt, {"pAtt"}},
    {BuffEffect::MAtt, {"mAtt"}},         {BuffEffect::Speed, {"speed"}},
    {BuffEffect::Range, {"range"}},       {BuffEffect::Crit, {"crit"}},
    {BuffEffect::Hit, {"hit"}},           {BuffEffect::Immunity, {"immunity", 0}},
};
}

void applyBuff(const TowerBuffRow& buff, AttackKind source, TowerHost& caster, Target& target) {
    // A buff with Target 2 passes over its own caster.
    if (&caster == &target && buff.Target == 2) return;
    if (!target.takesBuff(buff, source)) return;
    // Percent 0 means no draw at all, so the buff gets through; with 0.3, a draw of 0.45 ends it.
    // A target that refuses has returned before this and uses up no random number.
    if (buff.Percent && caster.arena.random.real() > buff.Percent) return;

    if (buff.effect() == BuffEffect::Power) {
        // The reference cast throws std::bad_cast if the target is no TowerHost.
        auto& host = dynamic_cast<TowerHost&>(target);
        host.display.playEffect(buff.SustainEffect);
        host.increasePower(buff.Number);
        return;
    }
    const auto found = STATUSES.find(buff.effect());
    if (found == STATUSES.end()) throw std::logic_error(text("no rule for the buff ", buff.ID));
    // Only Type 2 repeats its TriggerEffect, at an interval of 1.
    const bool control = buff.Type == 2;
    target.propertyChange({.property = found->second.property,
                           .value = found->second.value.value_or(buff.Number),
                           .duration = buff.Time,
                           .tag = buff.ID,
                           .effect = buff.SustainEffect,
                           .interval = control ? 1.0 : 0.0,
                           .intervalEffect = control ? buff.TriggerEffect : "",
                           .stacks = buff.Superposition},
                          source);
}
