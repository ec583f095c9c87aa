#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"
#include "src/common/CCBResource.h"

namespace {
/// A mage of fire, whose shots splash. They are good against the frozen (first branch), or a critical one
/// burns (second one). His ring scorches all around him, and his rain of fire falls on a place, which may
/// burn on for a while.
class Pumpkin : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const TowerSkill& skill = basic();
        const double damage = mHost.getDamage(AttackKind::Basic, 1);
        homingShot(mHost, skill, handShot(mHost), [this, &skill, damage](Target& target, Point place) {
            if (target.isBlock())
                return splashBlocks(mHost, skill, target, place, damage, mHost.getScaleFactor());
            Hit hit = hitOf(mHost, skill);
            if (skill.csv.SkillFamily == 1 && target.buffExist(StatusKind::Freeze)) {
                hit.factor = 1 + skill.csv.MonsterHitDamage;
                hit.popup = CCBResource::Effect::DAMAGE;
            }
            const Struck struck = strike(mHost, target, hit);
            if (struck.roll == HitResult::Miss) return;
            if (struck.result == Struck::Alive && struck.roll == HitResult::Critical)
                skill.buffSkill(mHost, target);
            splash(mHost, skill, target, place, damage);
        });
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        for (Target* target : targetsWithin(mHost, mHost.getPosition(), skill.getRange())) {
            const Struck struck = target->beAttacked(hitOf(mHost, skill));
            if (struck.result != Struck::Alive || target->isBlock()) continue;
            if (struck.roll == HitResult::Critical) skill.buffSkill(mHost, mHost);
            skill.buffSkill(mHost, *target);
        }
    }

    bool beginSkill() override {
        mLeavesFire = active().csv.SkillFamily == 1;
        return TowerKind::beginSkill();
    }

    void skillAttack(int) override {
        const std::optional<MapPoint> aim = mHost.getTargetPt();
        if (!aim) return mHost.stopSkill();
        const TowerSkill& skill = active();
        // One flame falls on the left, one in the middle and one on the right; the last one strikes for all.
        const auto reach = float(skill.getDamageRange());
        const auto drop = [&](float left, float right, const FrameHandlers& strike) {
            const auto draw = [](float from, float to) {
                return float(engine().looks.range(int64_t(from), int64_t(to)));
            };
            const Point place{draw(left, right), draw(-reach / 2, reach / 2)};
            createCCSEffectWithPoint(*mHost.arena.bullets.layer, aim->inWindow() + place,
                                     skill.csv.BulletEffect, strike, removeAtEnd)
                ->setScale(mHost.getScaleFactor());
        };
        drop(-reach / 2, -reach / 8, {});
        drop(-reach / 8, reach / 8, {});
        drop(reach / 8, reach / 2, {{"onEffect", [this, host = Ref(&mHost), place = *aim] { burn(place); }}});
    }

private:
    void burn(MapPoint place) {
        const TowerSkill& skill = active();
        for (Target* target : aimedAt(place))
            if (!target->beAttacked(hitOf(mHost, skill)).killed()) skill.buffSkill(mHost, *target);
        if (std::exchange(mLeavesFire, false)) damageRoad(mHost, skill.csv.AfterSkill, place);
    }

    bool mLeavesFire = false; ///< once in each cast of the first branch
};
}

std::unique_ptr<TowerKind> createPumpkinTower(TowerHost& host) { return std::make_unique<Pumpkin>(host); }
