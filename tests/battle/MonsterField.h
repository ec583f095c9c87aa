#pragma once
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "tables/Tables.h"
#include "tests/battle/BattleField.h"

/// A tower that hits as hard and as surely as a test wants.
struct Striker : Attacker {
    Attack attack{100, 0};
    HitChances chances{1e6, 0};
    double gained = 0;
    TowerRow row = tables().TowerCsv.at("T0101");

    Striker() { row.Type = 0; } // which counters nobody

    Attack getAtt(AttackKind, int) const override { return attack; }
    HitChances hitChances(AttackKind, bool) const override { return chances; }
    double getDamage(AttackKind, int) const override { return attack.physical + attack.magic; }
    void increasePower(double points) override { gained += points; }
    const TowerRow& csv() const override { return row; }
    double might() const override { return 0; }

    bool alive() const override { return true; }
    MapPoint getPosition() const override { return {}; }
    Rect getRect() const override { return {}; }
    Struck beAttacked(const Hit&) override { return {}; }
    Struck beAttackByHurt(Attacker*, AttackKind, double, const std::string&) override { return {}; }
};

/// A field with paths of a test's own in place of those of the map files.
class MonsterField : public BattleField {
protected:
    Ref<Striker> tower = make<Striker>();

    /// Paths are given by the cells at their corners, obstacles by the lower left one.
    Battle& lay(int level, const std::vector<std::vector<int>>& paths,
                const std::map<int, std::string>& blocks = {});

    /// Writes the file of an armature with animations of these lengths; below 0 they loop. Each has an event
    /// in its middle.
    void draw(const std::string& file, const std::map<std::string, double>& animations,
              const std::string& event = "onEffect");

    /// One that stands at the beginning of path 1 and can take a lot.
    Monster& send(const std::string& id = "M00001", double hpRate = 1000) {
        return battle->monsters->spawnMonster(id, 1, 1, {0, hpRate}, false);
    }
    /// Steps of one monster alone, without waves.
    void go(Monster& monster, double time) {
        for (int i = 0; i < std::lround(time * 60); ++i) monster.update(1 / 60.0);
    }
    void kill(Monster& monster) { monster.beAttackByHurt(nullptr, AttackKind::Obstacle, 1e9, ""); }
};
