#pragma once
#include "src/battle/Battle.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/towers/TowerHost.h"

/// A unit of a legion, as far as kinds know it: it stands where a test puts it, and strikes its foes.
class Soldier : public TowerHost {
public:
    Soldier(Battle& battle, const TowerRecord& who, MapPoint at, float scale = 1)
        : TowerHost({battle.random, *battle.bullets, *battle.under, [] { return true; }}, who, 3, scale),
          mHome(at) {
        setPosition(at);
        refreshStats();
        battle.under->add(node);
        kind->upgraded();
    }

    std::vector<Ref<Soldier>> foes;
    std::vector<Soldier*> friends{this};
    double life = 1e6;
    double energy = 0; ///< gained
    int stops = 0, hits = 0;
    std::optional<MapPoint> aim; ///< of its cast
    double lost() const { return 1e6 - life; }

    // --- Host ------------------------------------------------------------------------------------------

    using TowerHost::beginCast;
    AttackFlag getAttackFlag() const override { return AttackFlag::Unit; }
    std::optional<AttackKind> findTargetForAttack() override {
        return getTarget() ? std::optional(AttackKind::Basic) : std::nullopt;
    }
    /// The first foe that lives.
    Target* getTarget() const override {
        for (const Ref<Soldier>& foe : foes)
            if (foe->alive()) return foe.get();
        return nullptr;
    }
    void setTarget(Target*) override {}
    bool judgeTargetExist(bool) override { return getTarget(); }
    Target* targetOnArrival(Target&, Point, bool) override { return getTarget(); }
    std::optional<MapPoint> getTargetPt() const override {
        if (aim) return aim;
        const Target* const target = getTarget();
        return target ? std::optional(target->getPosition()) : std::nullopt;
    }
    std::optional<Point> getTargetWorldPosition() const override {
        const std::optional<MapPoint> place = getTargetPt();
        return place ? std::optional(place->inWindow()) : std::nullopt;
    }
    std::vector<Target*> getOtherPlayerData() const override {
        std::vector<Target*> all;
        for (const Ref<Soldier>& foe : foes) all.push_back(foe.get());
        return all;
    }
    std::vector<TowerHost*> getMyPlayerData() const override { return {friends.begin(), friends.end()}; }
    MapPoint home() const override { return mHome; }
    void leave() override { node->remove(); }
    void increasePower(double points) override { energy += points; }
    double might() const override { return 0; }
    HitChances hitChances(AttackKind by, bool flying) const override {
        return kind->chances({stats().hit, stats().crit}, by, flying);
    }

    // --- Target ----------------------------------------------------------------------------------------

    bool alive() const override { return life > 0; }
    Struck beAttacked(const Hit& hit) override {
        return beAttackByHurt(hit.attacker, hit.kind, hit.factor * hit.attacker->getDamage(hit.kind, 1),
                              hit.effect);
    }
    Struck beAttackByHurt(Attacker*, AttackKind, double damage, const std::string&) override {
        ++hits;
        life -= damage;
        return {alive() ? Struck::Alive : Struck::Killed, HitResult::Hit, damage};
    }
    bool takesBuff(const TowerBuffRow&, AttackKind, const Attacker&) const override { return true; }
    void stopMoving() override { ++stops; }
    void continueMoving() override { --stops; }
    bool canMove() const override { return stops == 0; }
    void pushAwayFrom(MapPoint place, double distance) override {
        const MapPoint away = getPosition() - place;
        setPosition(getPosition() + away * float(distance / away.length()));
    }

private:
    TowerStats baseStats() const override { return {.pAtt = 100, .mAtt = 100, .hit = 1e6}; }
    void update(double) override {}
    const MapPoint mHome;
};
