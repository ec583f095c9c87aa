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

    std::vector<Target*> aimedAt(MapPoint place) const override {
        return strikable(place, active().getDamageRange());
    }
    bool needsTarget() const override { return true; }

    void skillAttack(int) override {
        const TowerSkill& skill = active();
        const std::optional<Point> place = mHost.getTargetWorldPosition();
        if (!place) return;
        const bool inLegion = mHost.inLegion();
        const MapPoint aim = MapPoint::fromWindow(*place);
        const double reach = inLegion ? std::numeric_limits<double>::infinity() : 3 * CELL;
        Target* const first = inLegion ? mHost.getTarget() : findFirst(aim, reach);
        if (first)
            chain(mHost, skill, *first, aim, reach, [this, &skill](Target& target, Struck struck) {
                if (!struck.killed()) skill.buffSkill(mHost, target);
            });
        else if (!inLegion)
            drawBolt(mHost, skill, mHost.getWayOut(skill.kind()), *place, removeAtEnd);
    }

private:
    /// Bosses attract the lightning. Where nobody is left it looks as far as it jumps.
    Target* findFirst(MapPoint aim, double reach) const {
        std::vector<Target*> found = aimedAt(aim);
        if (found.empty()) found = strikable(aim, reach);
        if (found.empty()) return nullptr;
        const auto boss = std::ranges::find_if(found, &Target::isBoss);
        return boss == found.end() ? found.front() : *boss;
    }

    /// Obstacles only where no foe is, for it does not jump from one sort to the other.
    std::vector<Target*> strikable(MapPoint aim, double radius) const {
        std::vector<Target*> foes = foesWithin(mHost, aim, radius);
        std::erase_if(foes, &Target::getIsBurrowed);
        return foes.empty() ? blocksWithin(mHost, aim, radius) : foes;
    }
};
}

std::unique_ptr<TowerKind> createOnionTower(TowerHost& host) { return std::make_unique<Onion>(host); }
