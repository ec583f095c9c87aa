#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"

namespace {
/// One whom his smash has felled rolls on, and hurts all whom he meets. In the second branch he whirls, and
/// comes back from the edges of the window a few times, each time to strike the same again.
class ThrownBody : public Node {
public:
    ThrownBody(TowerHost& host, const Target& victim) : mHost(&host) {
        const Ref<Armature> body = victim.stillFigure();
        mBody = body->size() * body->scaleY();
        body->setAnchor({0.5f, 0.5f});
        body->setPosition(0, mBody.height / 2);
        body->run(repeatForever(rotateBy(mBounces > 0 ? 0.1 : 0.5, 360)));
        add(body);

        const Point from = victim.getPosition().inWindow();
        const float turn = countAngleForUp(host.getPosition().inWindow(), from) * float(M_PI / 180);
        setPosition(from);
        mSpeed = Point{std::sin(turn), std::cos(turn)} * (CELL / float(mSkill.csv.BulletSpeed));
        onUpdate([this](double seconds) { fly(float(seconds)); });
        every(0.1, [this](double) {
            if (stillStrikes(*mHost)) mStrike(targetsTouched(*mHost, position(), mBody.height));
        });
    }

private:
    void fly(float seconds) {
        const Size window = engine().window(), half = mBody * 0.5f;
        Point at = position() + mSpeed * seconds;
        if (mBounces > 0
            && (turnBack(at.x, mSpeed.x, half.width, window.width - half.width)
                || turnBack(at.y, mSpeed.y, half.height, window.height - half.height))) {
            --mBounces;
            mStrike = strikes();
        }
        setPosition(at);
        if (!Rect{-half.width, -mBody.height, window.width + mBody.width, window.height + mBody.height}
                 .contains(at))
            remove();
    }

    static bool turnBack(float& at, float& speed, float least, float most) {
        if (at > least && at < most) return false;
        speed = at > least ? -std::abs(speed) : std::abs(speed);
        at = std::clamp(at, least + 1, most - 1);
        return true;
    }

    std::function<void(const std::vector<Target*>&)> strikes() {
        return strikeEachOnce([this](Target& target) {
            target.beAttackByHurt(mHost.get(), AttackKind::Active, mDamage, mSkill.csv.MonsterHitedEffect);
            return Struck{Struck::Alive}; // whom it does not reach is not tried again
        });
    }

    const Ref<TowerHost> mHost;
    const TowerSkill& mSkill = mHost->skill(AttackKind::Active);
    const double mDamage = mHost->getDamage(AttackKind::Active, 1) * mSkill.csv.MonsterHitDamage;
    int mBounces = mSkill.csv.SkillFamily == 2 ? int(mSkill.csv.ChainNumber) : 0;
    Size mBody;
    Point mSpeed; ///< points a second
    std::function<void(const std::vector<Target*>&)> mStrike = strikes();
};

/// A strong man, who strikes all who walk around him; in the second branch a critical blow slows those beside
/// the struck. His cry spurs the friends around him, and his smash throws whom it kills.
class Apple : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const TowerSkill& skill = basic();
        for (Target* target : targetsWithin(mHost, mHost.getPosition(), skill.getRange())) {
            if (target->flies()) continue;
            const MapPoint place = target->getDisplayPosition();
            if (target->beAttacked(hitOf(mHost, skill)).roll != HitResult::Critical) continue;
            for (Target* foe : foesWithin(mHost, place, skill.getDamageRange())) skill.buffSkill(mHost, *foe);
        }
    }

    /// His cry needs no foe.
    TowerHost* findFriend() override { return &mHost; }
    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        for (TowerHost* one : friendsWithin(mHost, mHost.getPosition(), skill.getRange()))
            skill.buffSkill(mHost, *one);
    }

    void skillAttack(int) override {
        const std::optional<MapPoint> aim = mHost.getTargetPt();
        if (!aim) return;
        const TowerSkill& skill = active();
        const bool throwsBodies = skill.csv.SkillFamily != 0;
        Hit hit = hitOf(mHost, skill);
        hit.killEffect = skill.csv.SpecialHitedEffect;
        if (!throwsBodies) hit.killFly = aim->x < mHost.getPosition().x ? -1 : 1;
        for (Target* target : aimedAt(*aim))
            if (target->beAttacked(hit).killed() && throwsBodies && !target->isBlock())
                mHost.arena.bullets.layer->add(make<ThrownBody>(mHost, *target));
    }
};
}

std::unique_ptr<TowerKind> createAppleTower(TowerHost& host) { return std::make_unique<Apple>(host); }
