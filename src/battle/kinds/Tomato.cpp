#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "tables/Tables.h"

namespace {
/// The axes of one throw. They strike all that they pass, whirl for a while where they were thrown, and come
/// back.
class FlyingAxes : public Node {
public:
    FlyingAxes(TowerHost& host, Point aim) : mHost(&host), mPlace(MapPoint::fromWindow(aim)) {
        const Point hands[] = {host.getWayOut(AttackKind::Active, 1), host.getWayOut(AttackKind::Active, 2)};
        const Point from = (hands[0] + hands[1]) * 0.5f;
        setPosition(from);
        for (const Point hand : hands) {
            const auto axe = createCCSEffect(mSkill.csv.BulletEffect);
            axe->setScale(host.getScaleFactor());
            axe->setPosition(from - hand);
            add(axe);
            mAxes.push_back(axe);
        }
        const double flight = distance(from, aim) / CELL * mSkill.csv.BulletSpeed;
        run(sequence(::moveTo(flight, aim), call([this] { mArea ? void(mWhirls = true) : pass(); }),
                     delay(mArea ? mArea->sustain : 0), call([this] { mWhirls = false; }),
                     ::moveTo(flight, from), call([this] { comeBack(); })));
        every(0.1, [this](double seconds) {
            if (!mHost->arena.isPlaying()) return;
            mWhirls ? whirl(toUnits(seconds)) : pass();
        });
    }

private:
    void pass() {
        for (Target* target : targetsTouched(*mHost, position(), mAxes.front()->size().height))
            target->beAttacked(hitOf(*mHost, mSkill));
    }

    void whirl(Units time) {
        const bool due = mNext <= 0;
        if (due) mNext += toUnits(mArea->hurtCD);
        mNext -= time;
        if (!due) return;
        for (Target* target : targetsWithin(*mHost, mPlace, mArea->Range * CELL))
            target->beAttackByHurt(mHost.get(), AttackKind::Active, mDamage * mArea->hurtPerSec,
                                   mArea->MonsterHitedEffect);
    }

    void comeBack() {
        for (const Ref<EffectArmature>& axe : mAxes) axe->stopEffectMusic();
        remove();
        if (mSkill.csv.Casting == CastEnd::ByCharacter) mHost->stopSkill();
    }

    const Ref<TowerHost> mHost;
    const MapPoint mPlace;
    const TowerSkill& mSkill = mHost->skill(AttackKind::Active);
    /// The second branch throws them farther instead.
    const AfterSkillRow* const mArea =
        mSkill.csv.SkillFamily == 2 ? nullptr : &tables().AfterSkill.at(mSkill.csv.AfterSkill);
    const double mDamage = mHost->getDamage(AttackKind::Active, 1);
    std::vector<Ref<EffectArmature>> mAxes;
    bool mWhirls = false;
    Units mNext = 0;
};

/// He fights with an axe in each hand. His great stroke sweeps half a circle, and his axes fly out and come
/// back.
class Tomato : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int strike) override {
        Target* const target = mHost.getTarget();
        if (!target) return;
        const TowerSkill& skill = basic();
        Hit hit = hitOf(mHost, skill);
        hit.strike = strike;
        const Struck struck = ::strike(mHost, *target, hit);
        if (skill.csv.SkillFamily == 2 && struck.result == Struck::Alive
            && struck.roll == HitResult::Critical)
            skill.buffSkill(mHost, *target);
    }

    void triggerSkillAttack() override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const TowerSkill& skill = trigger();
        const Point here = mHost.getArmaturePosition();
        const float angle = countAngleForUp(here, *aim);
        const auto sweep = createCCSEffectWithPoint(*mHost.arena.bullets.layer, here, skill.csv.BulletEffect,
                                                    {}, removeAtEnd);
        sweep->setScale(mHost.getScaleFactor());
        sweep->setRotation(angle);
        for (Target* target : targetsInCone(mHost, mHost.getPosition(), skill.getRange(), angle, 180)) {
            if (target->flies() && !skill.csv.IsSkyOrGround) continue;
            target->beAttacked(hitOf(mHost, skill));
            if (!target->isBlock()) skill.buffSkill(mHost, mHost);
        }
    }

    HitChances chances(HitChances plain, AttackKind kind, bool) const override {
        const TowerSkillRow& row = mHost.skill(kind).csv;
        if (kind != AttackKind::Active && row.SkillFamily == 1) plain.critical *= 1 + row.Attribute;
        return plain;
    }

    // His off-hand does not glow while the axe is away.
    bool beginSkill() override {
        mHost.display.endTriggerSkillWeaponEffect();
        return TowerKind::beginSkill();
    }
    void endSkill() override {
        if (trigger().canPlayTriggerSkill()) mHost.display.playTriggerSkillWeaponEffect();
    }

    /// Where they do not whirl, they surely strike whom they touch as they turn.
    std::vector<Target*> aimedAt(MapPoint place) const override {
        return active().csv.SkillFamily == 2 ? targetsTouched(mHost, place.inWindow(), 0)
                                             : TowerKind::aimedAt(place);
    }
    void skillAttack(int) override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const auto axes = make<FlyingAxes>(mHost, *aim);
        mHost.arena.bullets.layer->add(axes);
        mHost.setAfterSkill([axes = Weak<Node>(axes)] {
            if (axes) axes->remove();
        });
    }
};
}

std::unique_ptr<TowerKind> createTomatoTower(TowerHost& host) { return std::make_unique<Tomato>(host); }
