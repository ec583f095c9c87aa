#include "src/account/HeroFigure.h"
#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"

namespace {
/// He strikes all in front of him with one blast of his shotgun. His rope stuns a few foes at once, and his
/// great gun reaches farther; in the second branch it pushes them away from him.
class Potato : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const TowerSkill& skill = basic();
        const Ref<Armature> blast = createBulletEffect(mHost.record.mEquips[0]);
        blast->play(text("bullet_", mHost.getLevel()));
        blast->setScale(mHost.getScaleFactor(), float(length(skill) / (2 * CELL)));
        show(blast, skill, *aim);
        for (Target* target : inFront(skill, *aim)) target->beAttacked(hitOf(mHost, skill));
    }

    void triggerSkillAttack() override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const TowerSkill& skill = trigger();
        pointShot(mHost, skillShot(mHost, skill), *aim, [this, &skill, place = MapPoint::fromWindow(*aim)] {
            std::vector<Target*> caught = foesWithin(mHost, place, skill.getDamageRange());
            std::ranges::sort(caught, {},
                              [=](const Target* foe) { return distance(foe->getDisplayPosition(), place); });
            caught.resize(std::min(caught.size(), size_t(skill.csv.ChainNumber)));
            for (Target* foe : caught) skill.buffSkill(mHost, *foe);
            skill.buffSkill(mHost, mHost);
        });
    }

    std::vector<Target*> aimedAt(MapPoint place) const override {
        return inFront(active(), place.inWindow());
    }
    void skillAttack(int) override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return mHost.stopSkill();
        const TowerSkill& skill = active();
        const auto blast = createCCSEffect(skill.csv.BulletEffect);
        blast->setScale(float(length(skill) / 200));
        show(blast, skill, *aim);
        for (Target* target : inFront(skill, *aim))
            if (!target->beAttacked(hitOf(mHost, skill)).killed() && skill.csv.SkillFamily == 2)
                target->pushAwayFrom(mHost.getPosition(), CELL / 2);
    }

private:
    /// Of the blast, from the edge of his own cell.
    static double length(const TowerSkill& skill) { return skill.getRange() - CELL / 2; }

    float angleTo(Point aim) const { return countAngleForUp(mHost.getArmaturePosition(), aim); }

    /// For this skill the table gives the width of the blast, in degrees.
    std::vector<Target*> inFront(const TowerSkill& skill, Point aim) const {
        return targetsInCone(mHost, mHost.getPosition(), skill.getRange(), angleTo(aim),
                             float(skill.csv.SputteringRange));
    }

    void show(const Ref<Armature>& blast, const TowerSkill& skill, Point aim) {
        blast->onMovement(removeAtEnd);
        blast->setPosition(mHost.getWayOut(skill.kind()));
        blast->setRotation(angleTo(aim));
        mHost.arena.bullets.layer->add(blast);
    }
};
}

std::unique_ptr<TowerKind> createPotatoTower(TowerHost& host) { return std::make_unique<Potato>(host); }
