/*
 * Shoots arrows whose effect depends on the skill's branch (SkillFamily). Basic and trigger shots
 * fly at the current target, and the trigger shot strikes, buffs and perhaps splinters in its
 * landing callback. The active skill takes its direction from the aimed point and then pierces
 * along a line, strikes that whole line at once, or hands the place over to a road zone. Hit and
 * critical chances are changed for the basic skill alone.
 */
#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"

namespace {
/// An archer who shoots far, but not at his own feet. His handful of arrows may splash (second branch). His
/// great arrow crosses the field and pushes all along that it meets; it becomes a gale that strikes the whole
/// line at once (first branch), or a rain of arrows on one place (second one).
class Green : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        Projectile arrow = handShot(mHost);
        arrow.fullSize = true;
        plainShot(mHost, arrow, hitOf(mHost, basic()));
    }

    /// The first branch is good against what flies.
    HitChances chances(HitChances plain, AttackKind kind, bool targetFlies) const override {
        // Trigger and active skills keep their plain chances.
        if (kind != AttackKind::Basic) return plain;
        const TowerSkillRow& row = basic().csv;
        // Attribute is a share added on top, not a number of points: a hit chance of 0.6 with an
        // Attribute of 0.5 becomes 0.9.
        if (row.SkillFamily == 2) plain.hit *= 1 + row.Attribute;
        // The gain in critical chance needs both the first branch and a flying target; against
        // walkers that branch changes nothing.
        if (row.SkillFamily == 1 && targetFlies) plain.critical *= 1 + row.Attribute;
        return plain;
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        // The target is noted at the shot and only compared on landing, never followed as a
        // pointer, so it does no harm if it has vanished by then. When the arrow lands on another,
        // that one becomes his target.
        const auto land = [this, &skill, aimed = mHost.getTarget()](Target& target, Point) {
            if (&target != aimed) mHost.setTarget(&target);
            // Read before the blow, which may fell the target, so that the splinters still have
            // their centre.
            const MapPoint place = target.getDisplayPosition();
            const Struck struck = strike(mHost, target, hitOf(mHost, skill));
            if (struck.result == Struck::Alive) skill.buffSkill(mHost, target);
            if (struck && skill.csv.SkillFamily == 2 && !target.isBlock()) splinter(skill, place, struck);
        };
        homingShot(mHost, skill, skillShot(mHost, skill), land);
    }

    At strikesAt() const override { return At::Ground; }
    void skillAttack(int) override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const TowerSkill& skill = active();
        const float angle = countAngleForUp(mHost.getArmaturePosition(), *aim);
        // Branches 0 and 1 need only the angle, as their line crosses the field whatever the
        // distance; the rain needs the place itself.
        switch (skill.csv.SkillFamily) {
        case 0: return pierce(skill, angle);
        case 1: return blow(skill, angle);
        default: damageRoad(mHost, skill.csv.AfterSkill, *mHost.getTargetPt(), true);
        }
    }

private:
    // Splinters carry a share of a damage: after a blow of 40, a MonsterHitDamage of 0.5 gives 20
    // to each foe in range. In a legion the share is taken of his own trigger damage instead of
    // the blow's.
    void splinter(const TowerSkill& skill, MapPoint place, const Struck& struck) {
        const double damage = mHost.inLegion() ? mHost.getDamage(AttackKind::Trigger, 1) : struck.damage;
        for (Target* foe : foesWithin(mHost, place, skill.getDamageRange()))
            foe->beAttackByHurt(&mHost, AttackKind::Trigger, damage * skill.csv.MonsterHitDamage, "");
    }

    void pierce(const TowerSkill& skill, float angle) {
        const Projectile arrow = skillShot(mHost, skill);
        piercingShot(mHost, arrow, angle, 0.05, arrow.figure->size().height,
                     [this, &skill, angle](Target& target) {
                         // The blow comes first, and only those who outlive it are pushed, half a
                         // CELL in the direction of the flight.
                         const Struck struck = target.beAttacked(hitOf(mHost, skill));
                         if (struck.result == Struck::Alive) target.pushAlong(angle, CELL / 2);
                         return struck;
                     });
    }

    void blow(const TowerSkill& skill, float angle) {
        const Point from = mHost.getWayOut(AttackKind::Active);
        const auto gale = createCCSEffectWithPoint(*mHost.arena.bullets.layer, from, skill.csv.BulletEffect,
                                                   {}, removeAtEnd);
        // Anchored at the middle of its lower edge, the picture turns about the point where the
        // arrow leaves and stretches away from him. Anchored at its centre it would reach behind
        // him too.
        gale->setAnchor({0.5f, 0});
        gale->setRotation(angle);
        gale->setScale(mHost.getScaleFactor(), 2);
        // Asked for once before the loop, so all along the line suffer the same damage.
        const double damage = mHost.getDamage(AttackKind::Active, 1);
        // No arrow flies here: the line runs from the way out to a point beyond the screen, and
        // all on it are struck in this one call, while the picture plays on by itself and removes
        // itself at its end.
        for (Target* target : targetsAlong(mHost, from, beyondScreen(from, angle)))
            target->beAttackByHurt(&mHost, AttackKind::Active, damage, skill.csv.MonsterHitedEffect);
    }
};
}

std::unique_ptr<TowerKind> createGreenTower(TowerHost& host) { return std::make_unique<Green>(host); }
