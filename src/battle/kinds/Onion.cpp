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

    /// Obstacles only where no foe is, for the lightning does not jump from one sort to the other.
    std::vector<Target*> aimedAt(MapPoint place) const override {
        const double radius = active().getDamageRange();
        std::vector<Target*> foes = foesWithin(mHost, place, radius);
        std::erase_if(foes, &Target::getIsBurrowed);
        return foes.empty() ? blocksWithin(mHost, place, radius) : foes;
    }
    bool needsTarget() const override { return true; }

    void skillAttack(int) override {
        const TowerSkill& skill = active();
        const std::optional<Point> place = mHost.getTargetWorldPosition();
        if (!place) return;
        const bool inLegion = mHost.inLegion();
        const MapPoint aim = MapPoint::fromWindow(*place);
        const double reach = inLegion ? std::numeric_limits<double>::infinity() : 3 * CELL;
        if (Target* const first = inLegion ? mHost.getTarget() : findFirst(aim)) {
            chain(mHost, skill, *first, aim, reach, [this, &skill](Target& target, Struck struck) {
                if (!struck.killed()) skill.buffSkill(mHost, target);
            });
        } else if (!inLegion) { // another hero has felled them all
            drawBolt(mHost, skill, mHost.getWayOut(skill.kind()), *place, removeAtEnd);
            mHost.increasePower(skill.csv.CostNumber);
        }
    }

private:
    /// Bosses attract the lightning.
    Target* findFirst(MapPoint aim) const {
        const std::vector<Target*> found = aimedAt(aim);
        if (found.empty()) return nullptr;
        const auto boss = std::ranges::find_if(found, &Target::isBoss);
        return boss == found.end() ? found.front() : *boss;
    }
};
}

std::unique_ptr<TowerKind> createOnionTower(TowerHost& host) { return std::make_unique<Onion>(host); }
