/*
 * Turns each of the boxer's three skills into blows, with the branch (SkillFamily) and the legion
 * mode choosing the way. The plain punch hits the current target at once, while the gust flies and
 * does its work in a callback on arrival. The great punch either flies to a point and leaves a
 * road zone there, or sweeps along a line; in a legion the sweep finds its victims by its own
 * rectangle. Buffs follow the result of the blow, so the blow has to come first.
 */
#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"
#include "src/common/CCBResource.h"

namespace {
/// A boxer with two fists. He is good against the stunned (first branch), or a critical punch keeps monsters
/// from their skills (second one). His gust tosses its target up, and his great punch leaves a whirlwind
/// where it lands, or sweeps the whole field.
class Broccoli : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int strike) override {
        Target* const target = mHost.getTarget();
        if (!target) return;
        const TowerSkill& skill = basic();
        Hit hit = hitOf(mHost, skill);
        hit.strike = strike;
        // The stun is looked up before the blow, since it sets the strength of the hit: a
        // MonsterHitDamage of 0.5 makes the factor 1.5.
        if (skill.csv.SkillFamily == 1 && target->buffExist(StatusKind::Dizzy)) {
            hit.factor = 1 + skill.csv.MonsterHitDamage;
            hit.popup = CCBResource::Effect::DAMAGE;
        }
        // The leading colons are needed, because the parameter of the same name hides the function
        // here.
        const Struck struck = ::strike(mHost, *target, hit);
        // Only a survivor of a critical blow gets the buff; a plain hit or a kill brings none.
        if (struck.result == Struck::Alive && struck.roll == HitResult::Critical)
            skill.buffSkill(mHost, *target);
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        Projectile gust = skillShot(mHost, skill);
        gust.upright = true;
        homingShot(mHost, skill, gust, [this, &skill](Target& target, Point) {
            const Struck struck = strike(mHost, target, hitOf(mHost, skill));
            // The dead and the blocks get no buff, and a critical blow on them does nothing for
            // him either.
            if (struck.killed() || target.isBlock()) return;
            // A critical gust buffs the boxer himself, and its target as well on the next line.
            if (struck && struck.roll == HitResult::Critical) skill.buffSkill(mHost, mHost);
            skill.buffSkill(mHost, target);
        });
    }

    At strikesAt() const override { return At::Ground; }
    void skillAttack(int) override {
        const TowerSkill& skill = active();
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        // Without a place to aim at, the skill is ended here rather than left running.
        if (!aim) return mHost.stopSkill();
        Projectile punch = skillShot(mHost, skill);
        punch.from = mHost.getArmaturePosition();
        if (skill.csv.SkillFamily == 2) return sweep(skill, punch, countAngleForUp(punch.from, *aim));
        punch.upright = true;
        // The place is copied into the callback, as the local aim is gone by the time the punch
        // lands.
        pointShot(mHost, punch, *aim, [this, &skill, place = MapPoint::fromWindow(*aim)] {
            damageRoad(mHost, skill.csv.AfterSkill, place);
        });
    }

private:
    void sweep(const TowerSkill& skill, const Projectile& punch, float angle) {
        if (mHost.inLegion()) return sweepLegion(skill, punch, angle);
        // Each one met is struck on its own, and only survivors are tossed up. The result goes
        // back to the shot.
        piercingShot(mHost, punch, angle, 0.1, 0, [this, &skill](Target& target) {
            const Struck struck = target.beAttacked(hitOf(mHost, skill));
            if (struck.result == Struck::Alive) target.moveup(1, CELL);
            return struck;
        });
    }

    /// There the punch takes whoever stands within its own picture.
    void sweepLegion(const TowerSkill& skill, const Projectile& punch, float angle) {
        // Made once for the whole flight, outside the step callback: it remembers whom it has
        // struck, and a new one at each step would strike the same units again and again.
        const auto strike = strikeEachOnce([this, &skill](Target& unit) {
            const Struck struck = unit.beAttacked(hitOf(mHost, skill));
            if (!struck.killed()) skill.buffSkill(mHost, unit);
            return struck;
        });
        const Size size = punch.figure->size() * mHost.getScaleFactor();
        straightShot(mHost, punch, angle, 0.1, [this, strike, size](Point at) {
            std::vector<Target*> units = mHost.getOtherPlayerData();
            // The position is the middle of the picture, so half the size is taken off to get the
            // corner: at 200, 100 a fist of 80 by 60 begins at 160, 70.
            const Rect fist{at.x - size.width / 2, at.y - size.height / 2, size.width, size.height};
            // A unit counts as met when the position of its figure lies in the rectangle; a mere
            // overlap of the pictures is not enough.
            std::erase_if(units, [&](Target* unit) { return !fist.contains(unit->getArmaturePosition()); });
            strike(units);
            return true;
        });
    }
};
}

std::unique_ptr<TowerKind> createBroccoliTower(TowerHost& host) { return std::make_unique<Broccoli>(host); }
