#include "src/account/Account.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/towers/TowerMng.h"
#include "tests/battle/BattleField.h"

/// Whole levels in which all sorts of things happen to monsters and towers. ENDS=31-90x3 plays these levels
/// with three seeds each; without it a few are drawn.
class EndTest : public BattleField {
protected:
    Random dice{1};

    void SetUp() override {
        BattleField::SetUp();
        addArt();
        newAccount();
    }
    bool chance(double part) { return dice.real() < part; }

    void happen(Monster& monster) {
        const auto give = [&](StatusKind kind, double value, double time) {
            monster.propertyChange({.kind = kind, .value = value, .duration = time, .tag = "x"},
                                   AttackKind::Active);
        };
        switch (dice.range(0, 9)) {
        case 0: return give(StatusKind::Freeze, 0, 1);
        case 1: return give(StatusKind::Dizzy, 0, 1);
        case 2: return give(StatusKind::MorphCrit, 0, 1);
        case 3: return give(StatusKind::SlowByPercent, -0.5, 2);
        case 4: return give(StatusKind::Fear, 40, 2);
        case 5: return monster.bounce(100, AttackKind::Trigger);
        case 6: return monster.moveup(0.3, 100);
        case 7: return monster.pushBack(50);
        default: monster.beAttackByHurt(nullptr, AttackKind::Tool, monster.mMaxHp * dice.real(), "Arrow_Hit");
        }
    }
    void buildSomewhere() {
        static const TowerRecord onion("T0101", 1, {Equip("1B1S1T1"), Equip("1B2S1T1"), Equip("1B3S1T1")});
        std::vector<Grid>& grids = battle->map->grids();
        Grid& grid = grids[size_t(dice.range(0, int64_t(grids.size()) - 1))];
        if (grid.type == GridType::Build) battle->towers->createTower(onion, grid, 1);
    }

    /// Seconds until its end, or nothing.
    std::optional<double> play(int level, int seed) {
        constexpr double LONGEST = 3600;
        dice = Random(uint64_t(seed));
        build(BattleEntry{.level = level, .germ = seed, .bt = chance(0.5) ? "ExM10101" : ""});
        battle->startGame();
        battle->terminal->HP = 1'000'000;
        double time = 0;
        for (; !battle->isOver(); time += 0.25) {
            if (time > LONGEST) return {};
            seconds(0.25);
            if (chance(0.1)) buildSomewhere();
            if (chance(0.01)) battle->gamePause(), seconds(0.5), battle->gameResume();
            for (Monster& monster : *battle->monsters)
                if (monster.alive() && chance(0.05)) happen(monster);
        }
        return time;
    }
};

TEST_F(EndTest, EveryBattleEnds) {
    int from = 31, to = 90, seeds = 0;
    if (const char* wish = std::getenv("ENDS")) std::sscanf(wish, "%d-%dx%d", &from, &to, &seeds);
    std::vector<std::pair<int, int>> games;
    for (int level = from; level <= to; ++level)
        for (int seed = 1; seed <= seeds; ++seed) games.push_back({level, seed});
    const int today = int(std::chrono::system_clock::now().time_since_epoch().count() % 1'000'000);
    Random draw{uint64_t(today)};
    while (games.size() < 3) games.push_back({int(draw.range(from, to)), today});
    for (const auto& [level, seed] : games) {
        const std::optional<double> time = play(level, seed);
        EXPECT_TRUE(time) << "level " << level << " with seed " << seed << " has "
                          << battle->monsters->mNormalNumber + battle->monsters->mBossNumber
                          << " monsters and " << battle->monsters->mSpawnNumber << " to hatch";
        if (seeds) std::cout << level << ' ' << seed << ": " << time.value_or(0) << " s\n";
    }
}
