#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"

namespace {
/// A swordsman, who strikes from near. His sword is good against the slow (first branch) or the weak (second
/// one), his smite stuns, and his lightning jumps from foe to foe.
class Onion : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        Target* target = mHost.getTarget();
        if (!target) return;
        const TowerSkill& skill = basic();
        const double bonus = 1 + skill.csv.MonsterHitDamage;
        Hit hit = hitOf(mHost, skill);
        if (skill.csv.SkillFamily == 1 && target->buffExist(StatusKind::SlowByPercent)) {
            hit.factor = bonus;
        } else if (skill.csv.SkillFamily == 2 && mHost.getAttackFlag() != AttackFlag::Block) {
            hit.factor = bonus;
            hit.critMode = CritMode::OnWeak;
        }
        strike(mHost, *target, hit);
    }

    void triggerSkillAttack() override {
        const TowerSkill& skill = trigger();
        if (Target* target = mHost.getTarget();
            target && !strike(mHost, *target, hitOf(mHost, skill)).killed())
            skill.buffSkill(mHost, *target);
        skill.buffSkill(mHost, mHost);
    }

    void skillAttack(int) override {
        const TowerSkill& skill = active();
        const std::optional<Point> place = mHost.getTargetWorldPosition();
        if (!place) return;
        const bool inLegion = mHost.inLegion();
        Target* first = inLegion ? mHost.getTarget() : findFirst(*place);
        if (first) {
            const double reach = inLegion ? std::numeric_limits<double>::infinity() : 3 * CELL;
            chain(mHost, skill, *first, reach, [this, &skill](Target& target, Struck struck) {
                if (!struck.killed()) skill.buffSkill(mHost, target);
            });
        } else if (!inLegion) {
            drawBolt(mHost, skill, mHost.getWayOut(skill.kind()), *place, removeAtEnd);
            refundPower(mHost);
        }
    }

private:
    /// Bosses attract the lightning; otherwise it wanders from monster to monster before it strikes.
    Target* findFirst(Point place) const {
        const double radius = active().getDamageRange();
        const MapPoint aim = MapPoint::fromWindow(place);
        Target* found = nullptr;
        for (Target* foe : mHost.getOtherPlayerData()) {
            if (!foe->alive() || foe->getIsBurrowed()
                || distance(foe->getArmaturePosition(), place) >= radius)
                continue;
            found = foe;
            place = foe->getArmaturePosition();
            if (foe->isBoss()) return foe;
        }
        if (found) return found;
        for (Target* block : mHost.getBlocks())
            if (block->alive()
                && block->standsWhere([&](MapPoint cell) { return distance(cell, aim) <= radius; }))
                return block;
        return nullptr;
    }
};
}

std::unique_ptr<TowerKind> createOnionTower(TowerHost& host) { return std::make_unique<Onion>(host); }
