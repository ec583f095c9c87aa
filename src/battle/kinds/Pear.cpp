#include "src/battle/Grid.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zone.h"

namespace {
/// Holds all who come near, and in the end sends them back together.
class Vortex : public Zone {
public:
    Vortex(TowerHost& host, MapPoint place)
        : Zone(host.arena, place, host.skill(AttackKind::Active).csv.DamageContinue, 0), mHost(&host) {}

private:
    bool rests() const override { return !stillStrikes(*mHost); }

    /// It also holds those who cannot walk now, for they may before it ends.
    void act(bool) override {
        for (Target* foe : foesWithin(*mHost, mPlace, mSkill.getDamageRange(), At::Ground))
            if (!mGrip.holds(*foe)) mGrip.seize(*foe);
    }

    void end() override {
        for (const Ref<Target>& foe : mGrip.take()) sendBack(*foe);
        clear();
    }

    void sendBack(Target& foe) {
        mSkill.buffSkill(*mHost, foe);
        const auto walkOn = [foe = Ref(&foe)] {
            if (foe->alive()) foe->continueMoving();
        };
        if (!createCCSEffectWithPoint(*mArena.bullets.layer, foe.getArmaturePosition(),
                                      mSkill.csv.MonsterHitedEffect, {{"onEffect", walkOn}}, removeAtEnd))
            walkOn();
    }

    const Ref<TowerHost> mHost;
    const TowerSkill& mSkill = mHost->skill(AttackKind::Active);
};

/// He strikes with bare fists. A punch may stun (first branch), or a critical one weakens (second one). His
/// iron fist squashes all around his target, and his vortex sends monsters back to where they came from.
class Pear : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        Target* const target = mHost.getTarget();
        if (!target) return;
        const TowerSkill& skill = basic();
        const Struck struck = strike(mHost, *target, hitOf(mHost, skill));
        if (!struck.killed() && (skill.csv.SkillFamily == 1 || struck.roll == HitResult::Critical))
            skill.buffSkill(mHost, *target);
    }

    void triggerSkillAttack() override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const TowerSkill& skill = trigger();
        createCCSEffectWithPoint(*mHost.arena.bullets.layer, *aim, skill.csv.BulletEffect, {}, removeAtEnd)
            ->setScale(mHost.getScaleFactor() * (skill.csv.SkillFamily == 2 ? 2 : 1));
        for (Target* target : targetsWithin(mHost, MapPoint::fromWindow(*aim), skill.getDamageRange()))
            if (!target->beAttacked(hitOf(mHost, skill)).killed()) skill.buffSkill(mHost, *target);
    }

    At strikesAt() const override { return At::Ground; }
    void skillAttack(int) override {
        std::optional<MapPoint> place = mHost.getTargetPt();
        if (!place) return;
        if (!mHost.inLegion()) {
            const Grid* const cell = mHost.cellAt(*place);
            if (!cell) return;
            place = cell->getPosition();
        }
        const auto figure = createCCSEffect(active().csv.BulletEffect);
        figure->setScale(mHost.getScaleFactor());
        make<Vortex>(mHost, *place)->lay(figure, true);
    }
};
}

std::unique_ptr<TowerKind> createPearTower(TowerHost& host) { return std::make_unique<Pear>(host); }
