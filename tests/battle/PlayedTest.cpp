#include "src/account/Account.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/GameMap.h"
#include "src/monsters/MonsterManager.h"
#include "src/monsters/TerminalMng.h"
#include "src/monsters/WaveDelegate.h"
#include "src/obstacles/BlockMng.h"
#include "src/towers/TowerMng.h"
#include "src/towers/TowerSelect.h"
#include "tests/battle/BattleField.h"

/// Somebody who plays by touches and simple rules: casts what can be cast, calls waves early and shoots
/// obstacles for gold, strikes bosses first, raises what can be raised, and builds beside as much road as
/// possible.
class PlayedTest : public BattleField {
protected:
    void SetUp() override {
        BattleField::SetUp();
        // The figures keep the time of strikes.
        const auto data = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data";
        for (const char* art : {"armature", "plist"}) engine().files.addSearchPath(data / art);
        newAccount();
        giveOnion(1, 0);
    }
    /// The only tower of the player, with the experience of its pieces.
    void giveOnion(int level, int experience) {
        const auto piece = [=](const char* id) { return Json{id, experience}; };
        account().player.initTower(
            {{"hero",
              {{{"id", "1"},
                {"no", "T0101"},
                {"lvl", level},
                {"equipment",
                 {{{"2", piece("1B1S1T1")}}, {{"3", piece("1B2S1T1")}}, {{"4", piece("1B3S1T1")}}}}}}},
             {"select", {{{"id", "1"}, {"pos", 1}}}}});
    }

    /// How much road a tower on this cell reaches.
    int worth(const Grid& cell) {
        int road = 0;
        for (int path = 1; path <= battle->map->getPathCount(); ++path)
            for (int id : battle->map->path(path))
                road += distance(battle->map->getGrid(id)->getPosition(), cell.getPosition()) < 1.6f * CELL;
        return road;
    }
    void drag(Point from, Point to) {
        engine().touches.began(0, from);
        steps(1);
        engine().touches.moved(0, to);
        steps(1);
        engine().touches.ended(0, to);
    }
    void act() {
        Monster* boss = nullptr;
        for (Monster& monster : *battle->monsters)
            if (monster.isBoss() && monster.alive()) boss = &monster;
        for (const Ref<Tower>& tower : battle->towers->towers) {
            if (tower->getLevel() < 3 || !tower->wheatherCanUseSkill()) continue;
            for (Monster& monster : *battle->monsters)
                if (monster.alive() && (!boss || boss == &monster)
                    && distance(monster.getPosition(), tower->getPosition()) < 2 * CELL)
                    return drag(tower->getGrid().getPosition().inWindow(), monster.getPosition().inWindow());
        }
        const GameBattleMain::Display& hud = *battle->hud->display;
        if (battle->waves->state().share > 0) return tap(hud.NextWave.windowPosition());
        if (boss && battle->focus.get() != boss) return tap(boss->getPosition().inWindow());
        if (!battle->focus)
            for (const Ref<Block>& block : battle->blocks->blockList)
                for (const Ref<Tower>& tower : battle->towers->towers)
                    if (distance(block->getPosition(), tower->getPosition()) < 1.5f * CELL)
                        return tap(block->getPosition().inWindow());
        for (const Ref<Tower>& tower : battle->towers->towers) {
            if (tower->getUpgradePrice() > battle->gold) continue;
            const Point at = tower->getGrid().getPosition().inWindow();
            engine().touches.began(0, at);
            engine().touches.ended(0, at + Point{0, 60});
            return;
        }
        Grid* best = nullptr;
        for (Grid& grid : battle->map->grids())
            if (grid.type == GridType::Build && (!best || worth(grid) > worth(*best))) best = &grid;
        if (!best || battle->gold < tables().TowerCsv.at("T0101").NormalPrice) return;
        tap(best->getPosition().inWindow());
        steps(15);
        if (!battle->towerSelect->isOpened()) return;
        const Node& icon = *battle->towerSelect->towerIcon[0];
        tap(icon.toWindow({icon.size().width / 2, icon.size().height / 2}));
    }
    struct Course {
        int life, score, gold;
        uint64_t random; ///< what the rules would draw next
        bool operator==(const Course&) const = default;
    };
    Course play(int level, int64_t seed = 1) {
        build(BattleEntry{.level = level, .germ = seed});
        battle->countDown();
        for (int i = 0; i < 1200 && !battle->isOver(); ++i) {
            seconds(0.5);
            clock.time += 0.5;
            if (battle->isPlaying()) act();
        }
        EXPECT_TRUE(battle->isOver());
        return {battle->terminal->HP, battle->score, battle->gold, battle->random.bits()};
    }
};

TEST_F(PlayedTest, ANewPlayerWinsTheFirstLevelsOnly) {
    for (int level : {1, 2}) EXPECT_GT(play(level).life, 0) << level;
    EXPECT_LE(play(8).life, 0);
}

TEST_F(PlayedTest, TheFirstBossFallsToAnOnionThatHasGrown) {
    EXPECT_LE(play(3).life, 0);
    giveOnion(4, 30); // as far as three victories raise it
    EXPECT_GT(play(3).life, 0);
}

TEST_F(PlayedTest, TheSameSeedAndTouchesGiveTheSameBattle) {
    const Course course = play(4, 7);
    EXPECT_GT(course.score, 0);
    engine().looks.bits(); // what is only seen may differ
    EXPECT_EQ(play(4, 7), course);
}
