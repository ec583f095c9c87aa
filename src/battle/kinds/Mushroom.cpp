#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"

namespace {
/// A summoner of ice, who slows whom he strikes. His nova slows all around him, and he can bar a road with a
/// wall.
class Mushroom : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const TowerSkill& skill = mHost.skill(AttackKind::Basic);
        homingShot(mHost, skill, handShot(mHost), [this, &skill](Target& target, Point) {
            if (!strike(mHost, target, hitOf(mHost, skill)).killed()) skill.buffSkill(mHost, target);
            skill.buffSkill(mHost, mHost);
        });
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = mHost.skill(AttackKind::Trigger);
        for (Target* target : targetsWithin(mHost, mHost.getPosition(), skill.getRange()))
            if (target->beAttacked(hitOf(mHost, skill)).result == Struck::Alive)
                skill.buffSkill(mHost, *target);
    }

    void skillAttack(int) override {
        const std::optional<MapPoint> place = mHost.getTargetPt();
        Grid* const road = place ? mHost.roadAt(*place) : nullptr;
        if (road) createIceWall(mHost, mHost.skill(AttackKind::Active).csv.AfterSkill, *road);
    }
};
}

std::unique_ptr<TowerKind> createMushroomTower(TowerHost& host) { return std::make_unique<Mushroom>(host); }
