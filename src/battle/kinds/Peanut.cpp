#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/common/CCBResource.h"

namespace {
/// A gunner with a gun in each hand, who reaches what flies. A critical hit readies a special shot (second
/// branch) or makes him faster (first one). His chain bullet crosses the whole field, and his storm is a
/// stream of shots.
class Peanut : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int strike) override {
        const TowerSkill& skill = basic();
        Projectile shot = handShot(mHost, strike);
        Hit hit = hitOf(mHost, skill);
        if (std::exchange(mSpecialShot, false)) {
            shot.figure = createCCSEffect(skill.csv.MonsterStatusChangeEffect);
            hit.popup = CCBResource::Effect::DAMAGE;
        }
        if (mHost.getAttackFlag() != AttackFlag::Block) {
            hit.factor = 1 + skill.csv.MonsterHitDamage;
            hit.strike = strike;
        }
        homingShot(mHost, skill, shot, [this, &skill, hit, aimed = mHost.getTarget()](Target& target, Point) {
            if (&target != aimed) mHost.setTarget(&target);
            const Struck struck = ::strike(mHost, target, hit);
            if (struck && struck.roll == HitResult::Critical) exult(skill);
        });
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        const std::optional<Point> target = mHost.getTargetWorldPosition();
        if (!target) return;
        const Projectile shot = skillShot(mHost, skill);
        const Point own = mHost.getArmaturePosition();
        const bool level =
            own.x == target->x || own.y == target->y; // then from the body, not from the muzzle
        const auto strike = strikeEachOnce([this, &skill](Target& touched) {
            Struck struck = touched.beAttacked(hitOf(mHost, skill));
            if (touched.isBlock()) return struck;
            if (!struck.killed()) skill.buffSkill(mHost, touched);
            skill.buffSkill(mHost, mHost);
            return Struck{Struck::Alive}; // a miss is not tried again
        });
        // In a legion the bullet is no help against the small, and it falls with its gunner.
        const bool inLegion = mHost.inLegion();
        const float taller = inLegion ? 0 : shot.figure->size().height;
        straightShot(mHost, shot, countAngleForUp(level ? own : shot.from, *target), 0.1,
                     [this, strike, inLegion, taller](Point at) {
                         if (inLegion && !mHost.alive()) return false;
                         strike(targetsTouched(mHost, at, taller));
                         return true;
                     });
    }

    bool beginSkill() override {
        mSounds = true;
        return TowerKind::beginSkill();
    }

    void skillAttack(int strike) override {
        const TowerSkill& skill = active();
        const std::optional<Point> target = mHost.getTargetWorldPosition();
        if (!target) return mHost.stopSkill();
        const Projectile shot{createCCSEffect(skill.csv.BulletEffect, {}, {}, std::exchange(mSounds, false)),
                              skill.csv.BulletSpeed, mHost.getWayOut(AttackKind::Active, strike)};
        Hit hit = hitOf(mHost, skill);
        hit.strike = strike;
        straightShot(
            mHost, shot, countAngleForUp(mHost.getArmaturePosition(), *target), 0.05,
            [this, &skill, hit, damage = mHost.getDamage(AttackKind::Active, strike)](Point at) mutable {
                Target* const touched = touchedAt(at);
                if (!touched) return true;
                const bool inLegion = mHost.inLegion(); // where only those who live are buffed
                if (!inLegion) skill.buffSkill(mHost, *touched);
                const MapPoint place = touched->getDisplayPosition();
                const Struck struck = touched->beAttacked(hit);
                if (inLegion && !struck.killed()) skill.buffSkill(mHost, *touched);
                if (skill.csv.SkillFamily == 1)
                    burst(skill, *touched, place, damage * skill.csv.MonsterHitDamage);
                hit.factor = std::max(hit.factor + skill.csv.MonsterHitDamage, 0.05);
                return skill.csv.SkillFamily == 2;
            });
    }

private:
    void exult(const TowerSkill& skill) {
        if (skill.csv.SkillFamily == 2) mSpecialShot = true;
        if (skill.csv.SkillFamily != 1) return;
        mHost.display.playEffect(skill.csv.MonsterStatusChangeEffect);
        skill.buffSkill(mHost, mHost);
    }

    /// Obstacles are struck only where no foe is.
    Target* touchedAt(Point at) const {
        for (Target* foe : mHost.getOtherPlayerData())
            if (foe->alive() && !foe->getIsBurrowed() && foe->getRect().contains(at)) return foe;
        const MapPoint onMap = MapPoint::fromWindow(at);
        for (Target* block : mHost.getBlocks())
            if (block->alive() && block->isWithin(At::Body, onMap, CELL / 2)) return block;
        return nullptr;
    }

    /// Hurts all around whom a shot has struck; in a legion all around himself.
    void burst(const TowerSkill& skill, const Target& struck, MapPoint place, double damage) {
        createCCSEffectWithPoint(*mHost.arena.bullets.layer, place.inWindow(), skill.csv.SkillEffectChange,
                                 {}, removeAtEnd);
        const bool inLegion = mHost.inLegion();
        for (Target* target :
             targetsWithin(mHost, inLegion ? mHost.getPosition() : place, skill.getDamageRange()))
            if (inLegion || target != &struck)
                target->beAttackByHurt(&mHost, AttackKind::Active, damage, skill.csv.MonsterHitedEffect);
    }

    bool mSpecialShot = false; ///< is ready
    bool mSounds = true;       ///< the first shot of a storm does
};
}

std::unique_ptr<TowerKind> createPeanutTower(TowerHost& host) { return std::make_unique<Peanut>(host); }
