#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"

namespace {
/// A ninja whose blade burns. His stars fly to all around him, or whirl on the road for a while (second
/// branch). For his great skill he leaves his place: he strikes his target from one corner after the other,
/// leaps on to the next when it falls, and goes home. In the second branch he hurls one into the air instead.
class Chestnut : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        Target* const target = mHost.getTarget();
        if (!target) return;
        const TowerSkill& skill = basic();
        Hit hit = hitOf(mHost, skill);
        hit.critBonus = skill.csv.MonsterHitDamage;
        if (!strike(mHost, *target, hit).killed()) skill.buffSkill(mHost, *target);
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        if (skill.csv.SkillFamily == 2) return layStars(skill);
        for (Target* target : targetsWithin(mHost, mHost.getPosition(), skill.getRange()))
            if (!target->beAttacked(hitOf(mHost, skill)).killed()) skill.buffSkill(mHost, *target);
    }

    // --- Active skill ----------------------------------------------------------------------------------

    bool isAway() const override { return mHost.skillFlag == SkillFlag::Active; }

    /// The one with whom he begins.
    std::vector<Target*> aimedAt(MapPoint place) const override {
        std::vector<Target*> found = TowerKind::aimedAt(place);
        std::erase_if(found, [this](const Target* target) { return !mHost.canStrike(*target, active()); });
        found.resize(std::min<size_t>(found.size(), 1));
        return found;
    }
    bool needsTarget() const override { return true; }

    bool beginSkill() override {
        if (!mHost.inLegion()) // where he keeps the foe that he has
            mHost.setTarget(aimedAt(*mHost.getTargetPt()).front());
        Target* const target = mHost.getTarget();
        if (!target) return false;
        if (lifts()) lift(*target);
        return TowerKind::beginSkill();
    }

    void beginPass() override {
        if (lifts()) return;
        const Target* const target = mHost.getTarget();
        if (!target) return mHost.stopSkill(); // another hero has felled his foe
        const int corner = int(mHost.arena.random.range(1, 4));
        mCorner = corner == mCorner ? corner % 4 + 1 : corner;
        const Rect box = target->getRect();
        const Size size = target->isBlock() ? Size{box.width, box.height} : Size{CELL, CELL};
        const MapPoint place = target->getPosition();
        mHost.setPosition({place.x + (mCorner > 2 ? size.width : -size.width) / 2,
                           place.y + (mCorner % 2 ? size.height : -size.height) / 2});
        mHost.turnTo(place);
    }

    void skillAttack(int) override {
        Target* target = mHost.getTarget();
        if (!target) target = leapOn(*mHost.getTargetPt());
        if (!target) return mHost.stopSkill();
        const MapPoint place = target->getDisplayPosition();
        const bool killed = strike(mHost, *target, hitOf(mHost, active())).killed();
        if (!target->isBlock())
            splash(mHost, active(), *target, place.inWindow(), mHost.getDamage(AttackKind::Active, 1));
        if (killed && !leapOn(place)) mHost.stopSkill();
    }

    void endSkill() override {
        mCorner = 0;
        mHost.setPosition(mHost.home());
        if (!lifts()) return;
        letGo();
        mHost.skillFlag = SkillFlag::Basic; // until he has built himself up again
        mHost.display.create();
    }
    /// Also when he is taken away in the middle of it.
    void stopNormalSkill() override { letGo(); }

private:
    bool lifts() const { return active().csv.SkillFamily == 2; }
    /// Who stands just so far away is out of it.
    double leap() const { return active().csv.ChainNumber * CELL - 0.01; }

    /// His next foe, near the place of the one that has fallen.
    Target* leapOn(MapPoint from) {
        if (lifts()) return nullptr;
        const bool onBlocks = mHost.getAttackFlag() == AttackFlag::Block;
        for (Target* next : onBlocks ? blocksWithin(mHost, from, leap()) : foesWithin(mHost, from, leap()))
            if (mHost.canStrike(*next, active())) {
                mHost.setTarget(next);
                return next;
            }
        return nullptr;
    }

    void layStars(const TowerSkill& skill) {
        const std::optional<MapPoint> aim = mHost.getTargetPt();
        if (!aim) return;
        Projectile stars = skillShot(mHost, skill);
        stars.upright = true;
        pointShot(mHost, stars, aim->inWindow(),
                  [this, &skill, place = *aim] { damageRoad(mHost, skill.csv.AfterSkill, place); });
    }

    void lift(Target& target) {
        target.stopMoving();
        target.moveup(1.5, CELL, true);
        mLifted = &target;
        mHost.setPosition(target.getPosition());
    }
    void letGo() {
        if (mLifted && mLifted->alive()) mLifted->continueMoving();
        mLifted = {};
    }

    /// Of his target, where he strikes: 1 above and 2 below on the left, 3 and 4 on the right.
    int mCorner = 0;
    Weak<Target> mLifted;
};
}

std::unique_ptr<TowerKind> createChestnutTower(TowerHost& host) { return std::make_unique<Chestnut>(host); }
