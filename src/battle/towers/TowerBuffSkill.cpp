#include "src/battle/towers/TowerBuffSkill.h"

#include "src/battle/extras/BulletLayer.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

namespace {
constexpr double FEAR_RANGE = 40, WHOLE_PATH = 999'999;

/// Seconds that some types of towers add to the slows of their basic attacks.
double longerSlow(const TowerBuffRow& buff, AttackKind source, const Attacker& caster, const Target& target) {
    const bool slows =
        buff.effect() == BuffEffect::SlowByPercent || buff.effect() == BuffEffect::SlowByPercentNoColor;
    if (!slows || source != AttackKind::Basic || !target.getSlowType()) return 0;
    const RestrainRow* counter = tables().Restrain.find({target.getSlowType(), caster.csv().Type});
    return counter ? counter->Damage : 0;
}

/// Gives someone another shape, in which it is slow and has no defence.
void morph(const TowerBuffRow& buff, AttackKind source, Target& target, Status shape) {
    using enum StatusKind;
    for (const StatusKind before : {Morph, MorphCrit, MorphBoom, SavingPot}) target.clearBuff(before);
    const auto give = [&](Status status) {
        status.duration = buff.Time;
        status.tag = text(buff.ID, wordOf(status.kind));
        target.propertyChange(status, source);
    };
    for (const StatusKind weaker : {PDefence, MDefence, SlowByPercentNoColor})
        give({.kind = weaker, .value = -0.99});
    give(std::move(shape));
}

/// Blasts all around the place where someone has been changed, if he lives until the time is up.
void blastLater(const TowerBuffRow& buff, AttackKind source, TowerHost& host, Target& target) {
    const auto fuse = make<Node>();
    const auto blast = [&buff, source, host = Ref(&host), target = Weak(&target), fuse = fuse.get(),
                        place = target.getArmaturePosition(), damage = host.getDamage(source, 1)] {
        fuse->remove();
        if (!target || !target->alive() || !host->arena.isPlaying()) return;
        target->clearBuff(StatusKind::MorphBoom); // his death is no second blast
        createCCSEffectWithPoint(*host->arena.bullets.layer, place, buff.TriggerEffect, {}, removeAtEnd);
        for (Target* foe : host->getOtherPlayerData())
            if (foe->alive() && distance(foe->getArmaturePosition(), place) <= buff.Number * CELL)
                foe->beAttackByHurt(host.get(), source, damage, "");
    };
    host.arena.bullets.layer->add(fuse);
    fuse->run(sequence(delay(buff.Time), call(blast)));
}
}

void applyBuff(const TowerBuffRow& buff, AttackKind source, Attacker& caster, Random& random,
               Target& target) {
    using enum BuffEffect;
    const BuffEffect effect = buff.effect();
    if (&caster == &target && buff.Target == 2) return;
    if (!target.takesBuff(buff, source, caster)) return;
    if (effect != MoveFarBack && buff.Percent && random.real() > buff.Percent) return;

    const auto give = [&](StatusKind kind, double value, double interval = 0) {
        target.propertyChange({.kind = kind,
                               .value = value,
                               .duration = buff.Time + longerSlow(buff, source, caster, target),
                               .tag = buff.ID,
                               .effect = buff.SustainEffect,
                               .interval = interval,
                               .intervalEffect = interval > 0 ? buff.TriggerEffect : "",
                               .stacks = buff.Superposition},
                              source);
    };
    const auto giveAlone = [&](StatusKind kind) { // only the last one of a kind holds
        target.clearBuff(kind);
        give(kind, buff.Number);
    };
    const double way = buff.Number * CELL;

    switch (effect) {
    case Burn: return give(StatusKind::Burn, buff.Number * caster.getDamage(source, 1), 1);
    case SlowByPercentNoColor: return giveAlone(StatusKind::SlowByPercentNoColor);
    case SlowByPercent: return giveAlone(StatusKind::SlowByPercent);
    case PDefence: return giveAlone(StatusKind::PDefence);
    case MDefence: return giveAlone(StatusKind::MDefence);
    case AntiCritLv: return giveAlone(StatusKind::AntiCritLv);
    case HitAddPower: return giveAlone(StatusKind::HitAddPower);
    case Squash: return giveAlone(StatusKind::Squash);

    case Freeze: return give(StatusKind::Freeze, -1, 1);
    case Dizzy: return give(StatusKind::Dizzy, -1, 1);
    case Move: return give(StatusKind::Move, -1, 1);
    case NoSkill: return give(StatusKind::NoSkill, -1, 1);
    case Fear: return give(StatusKind::Fear, FEAR_RANGE, 1);
    case Rope: return give(StatusKind::Rope, buff.Number);
    case NoSkillInfect: return give(StatusKind::NoSkillInfect, way);
    case FreezeSlowed:
        if (target.buffExist(StatusKind::SlowByPercent)) give(StatusKind::Freeze, -1);
        return;
    case EndHide: return target.clearBuff(StatusKind::Hide);
    case EndBurrow: return target.clearBuff(StatusKind::Burrow);
    case EndBuffs: return target.clearBuff();
    case Bounce: return target.bounce(2.5f * CELL, source);
    case MoveBack: return target.pushBack(way);
    case MoveFarBack: return target.pushBack(random.real() <= buff.Percent ? WHOLE_PATH : way);

    case Morph: return morph(buff, source, target, {.kind = StatusKind::Morph, .value = -1});
    case MorphCrit: return morph(buff, source, target, {.kind = StatusKind::MorphCrit, .value = -1});
    case SavingPot:
        return morph(buff, source, target,
                     {.kind = StatusKind::SavingPot, .value = buff.Number, .effect = buff.SustainEffect});
    case MorphBoom:
        morph(buff, source, target,
              {.kind = StatusKind::MorphBoom,
               .value = caster.getDamage(source, 1),
               .effect = buff.SustainEffect,
               .interval = way,
               .intervalEffect = buff.TriggerEffect});
        // Units of a legion see to their blast themselves.
        if (!dynamic_cast<TowerHost*>(&target))
            blastLater(buff, source, dynamic_cast<TowerHost&>(caster), target);
        return;

    case PAtt: return give(StatusKind::PAttack, buff.Number);
    case MAtt: return give(StatusKind::MAttack, buff.Number);
    case Speed: return give(StatusKind::Speed, buff.Number);
    case Range: return give(StatusKind::Range, buff.Number);
    case Crit: return give(StatusKind::CritRate, buff.Number);
    case Hit: return give(StatusKind::HitRate, buff.Number);
    case Immunity: return give(StatusKind::Immunity, 0);
    case Big: return give(StatusKind::Big, 0);
    case Disperse: return dynamic_cast<TowerHost&>(target).buff.disperseDebuff(buff.SustainEffect);
    case Power: {
        auto& host = dynamic_cast<TowerHost&>(target);
        host.display.playEffect(buff.SustainEffect);
        return host.increasePower(buff.Number);
    }
    }
}
