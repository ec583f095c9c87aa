#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"
#include "tables/Tables.h"

namespace {
/// A summoner of ice, who slows whom he strikes. His nova slows all around him, and he can bar a road with a
/// wall; in a legion it bars nothing, but may burst.
class Mushroom : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const TowerSkill& skill = basic();
        const auto buffHimself = [this, &skill] { skill.buffSkill(mHost, mHost); };
        homingShot(
            mHost, skill, handShot(mHost),
            [this, &skill, buffHimself](Target& target, Point) {
                if (!strike(mHost, target, hitOf(mHost, skill)).killed()) skill.buffSkill(mHost, target);
                buffHimself();
            },
            mHost.inLegion() ? std::function<void()>(buffHimself) : nullptr);
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        for (Target* target : targetsWithin(mHost, mHost.getPosition(), skill.getRange()))
            if (target->beAttacked(hitOf(mHost, skill)).result == Struck::Alive)
                skill.buffSkill(mHost, *target);
    }

    void skillAttack(int) override {
        const std::optional<MapPoint> place = mHost.getTargetPt();
        if (!place) return;
        if (mHost.inLegion()) return showWall(*place);
        if (Grid* const road = mHost.roadAt(*place)) createIceWall(mHost, active().csv.AfterSkill, *road);
    }

private:
    void showWall(MapPoint place) {
        const auto melt = [this, host = Ref(&mHost), place](Armature& wall, Movement movement,
                                                            const std::string& animation) {
            if (movement != Movement::Complete) return;
            if (animation != "a1") return wall.remove();
            wall.play("a_4");
            if (active().csv.SkillFamily == 2) burst(place);
        };
        const std::string& effect = tables().AfterSkill.at(active().csv.AfterSkill).effectName;
        const auto wall =
            createCCSEffectWithPoint(*mHost.arena.bullets.layer, place.inWindow(), effect, {}, melt);
        wall->setScale(mHost.getScaleFactor());
        wall->play("a1");
    }

    void burst(MapPoint place) {
        const TowerSkillRow& row = active().csv;
        createCCSEffectWithPoint(*mHost.arena.bullets.layer, place.inWindow(), row.SkillEffectChange, {},
                                 removeAtEnd);
        const double damage = mHost.getDamage(AttackKind::Active, 1) * row.MonsterHitDamage;
        for (Target* foe : foesWithin(mHost, place, active().getSputteringRange()))
            if (!foe->beAttackByHurt(&mHost, AttackKind::Active, damage, row.MonsterStatusChangeEffect)
                     .killed())
                active().buffSkill(mHost, *foe);
    }
};
}

std::unique_ptr<TowerKind> createMushroomTower(TowerHost& host) { return std::make_unique<Mushroom>(host); }
