#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zones.h"
#include "src/battle/monsters/Monster.h"

namespace {
/// He commands ghosts. They weaken whom they strike (first branch), or strike the frightened hardest (second
/// one). Monsters that use a skill near him are silenced, with all around him. On the road his ghosts make
/// monsters run to and fro, hold and hurt them, or chase them back.
class Eggplant : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const TowerSkill& skill = basic();
        Projectile ghost = handShot(mHost);
        ghost.faithful = true;
        Hit hit = hitOf(mHost, skill);
        if (skill.csv.SkillFamily == 2) hit.critMode = CritMode::OnAfraid;
        plainShot(mHost, ghost, hit);
    }

    // --- Silence: on the field it answers skills, and does not come after so many attacks --------------

    bool countsAttacks() const override { return mHost.inLegion(); }
    bool judgeTriggerSkill(Monster& monster) override {
        if (!monster.isWithin(At::Body, mHost.getPosition(), trigger().getRange())) return false;
        triggerSkillAttack();
        return true;
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        const MapPoint here = mHost.getPosition();
        createCCSEffectWithPoint(mHost.arena.ground, here.inMapLayer(), skill.csv.AttackEffect, {},
                                 removeAtEnd)
            ->setScale(float(skill.getRange() / CELL) * mHost.getScaleFactor());
        for (Target* foe : foesWithin(mHost, here, skill.getRange())) skill.buffSkill(mHost, *foe);
    }

    // ---------------------------------------------------------------------------------------------------

    At strikesAt() const override { return At::Ground; }
    void skillAttack(int) override {
        const TowerSkillRow& row = active().csv;
        const std::optional<MapPoint> place = roadPlace(mHost);
        if (!place) return mHost.stopSkill();
        if (row.SkillFamily == 1) return createSummonGhostHurt(mHost, row.AfterSkill, *place);
        createSummonGhost(mHost, row.AfterSkill, *place,
                          row.SkillFamily == 2 ? StatusKind::FearBack : StatusKind::Fear);
    }
};
}

std::unique_ptr<TowerKind> createEggplantTower(TowerHost& host) { return std::make_unique<Eggplant>(host); }
