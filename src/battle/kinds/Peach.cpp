#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"

namespace {
/// She frees her friends: as soon as something weighs on a tower near her, she takes it away, and in a legion
/// from herself. Her ball of gravity holds all who pass.
class Peach : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        Projectile shot = handShot(mHost);
        shot.fullSize = true;
        plainShot(mHost, shot, hitOf(mHost, basic()));
    }

    TowerHost* findFriend() override {
        for (TowerHost* one : friendsWithin(mHost, mHost.getPosition(), trigger().getRange()))
            if (one->buff.getIfIsDebuffed()) return one;
        return nullptr;
    }
    void triggerSkillAttack() override {
        if (Target* const friendly = mHost.inLegion() ? &mHost : mHost.getTarget())
            trigger().buffSkill(mHost, *friendly);
    }

    At strikesAt() const override { return At::Ground; }
    void skillAttack(int) override {
        const std::optional<MapPoint> place = roadPlace(mHost);
        if (!place) return mHost.stopSkill();
        createGravityBall(mHost, active().csv.AfterSkill, *place);
    }
};
}

std::unique_ptr<TowerKind> createPeachTower(TowerHost& host) { return std::make_unique<Peach>(host); }
