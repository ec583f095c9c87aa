#include "src/account/PlayerAccount.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "tests/battle/BattleField.h"

/// Real levels, and a player with three fingers who touches and drags everything at any time. Other battles
/// are played each time: BATTLES=500 plays so many, and SEED=1234 begins with that one.
class RandomBattlesTest : public BattleField {
protected:
    Random dice;
    std::array<bool, 3> fingers{}; ///< those that are down

    void SetUp() override {
        BattleField::SetUp();
        addArt();
    }
    int upTo(int most) { return int(dice.range(1, most)); }
    bool chance(double part) { return dice.real() < part; }
    template <class List> auto& oneOf(List& list) { return *(list.begin() + upTo(int(list.size())) - 1); }

    // --- What the player has ---

    Json hero(int type, int id) {
        Json pieces = Json::array();
        for (int slot = 1; slot <= 3; ++slot) {
            const int star = upTo(4);
            const std::string piece = text(type, 'B', slot, 'S', star, 'T', star < 3 ? 1 : upTo(2));
            pieces.push_back({{text(slot), {piece, 0}}});
        }
        return {{"id", text(id)}, {"no", towerID(type, upTo(10))}, {"lvl", upTo(60)}, {"equipment", pieces}};
    }
    void prepare() {
        newAccount();
        std::vector<int> types(15);
        std::iota(types.begin(), types.end(), 1);
        Json heroes = Json::array(), team = Json::array();
        for (int i = 1; i <= 5; ++i) {
            int& type = oneOf(types);
            heroes.push_back(hero(type, i));
            team.push_back({{"id", text(i)}, {"pos", i}});
            std::swap(type, types.back());
            types.pop_back();
        }
        account().player.initTower({{"hero", heroes}, {"select", team}});
        account().player.updateBackpack({{"property", {{"DJ202", 1000}, {"DJ003", 1000}}}});
        for (const char* lesson : {"Tollgate6", "Tollgate14"}) account().guideSteps[lesson] = 1;
    }

    // --- What happens ---

    Point somewhere() {
        const auto middle = [](const Node& node) {
            return node.toWindow({node.size().width / 2, node.size().height / 2});
        };
        const auto& gifts = battle->gifts->layer->children();
        std::vector<Target*> targets;
        switch (upTo(7)) {
        case 1:
            if (!gifts.empty()) return oneOf(gifts)->position();
            break;
        case 2:
        case 3: {
            std::vector<Button*> buttons = all<Button>(*battle->top);
            std::erase_if(buttons, [](const Button* button) { return !button->shown(); });
            return middle(*oneOf(buttons));
        }
        case 4:
            for (const Ref<Tower>& tower : battle->towers->towers) targets.push_back(tower.get());
            break;
        case 5:
            for (const Ref<Block>& block : battle->blocks->blockList) targets.push_back(block.get());
            break;
        case 6:
            for (Monster& monster : *battle->monsters) targets.push_back(&monster);
            break;
        default: break;
        }
        return targets.empty() ? oneOf(battle->map->grids()).getPosition().inWindow()
                               : oneOf(targets)->getPosition().inWindow();
    }
    void touch() {
        const int finger = upTo(int(fingers.size())) - 1;
        bool& down = fingers[size_t(finger)];
        Touches& touches = engine().touches;
        if (!down)
            touches.began(finger, somewhere());
        else if (chance(0.5))
            return touches.moved(finger, somewhere());
        else if (chance(0.1))
            touches.cancelled(finger);
        else
            touches.ended(finger, somewhere());
        down = !down;
    }
    /// What makes a battle lively.
    void happen() {
        switch (upTo(14)) {
        case 1: battle->gold += 500; return;
        case 2: battle->gifts->createItemBlock(oneOf(tables().KillPropCsv)); return;
        case 3: battle->fever->increase(30); return;
        case 4: battle->gamePause(); return;
        case 5: battle->guildPause(); return;
        case 6:
            battle->monsters->spawnMonster(oneOf(tables().MonsterCsv).ID, 1, 1, {upTo(60), 1}, false);
            return;
        case 7:
        case 8:
        case 9:
        case 10: {
            const auto team = account().player.getMainTowerTeam();
            Grid& cell = oneOf(battle->map->grids());
            if (cell.type == GridType::Build) battle->towers->createTower(*oneOf(team), cell, upTo(3));
            return;
        }
        default:
            for (const Ref<Tower>& tower : battle->towers->towers) tower->increasePower(Tower::MAX_POWER);
        }
    }

    // --- What holds ---

    void check() {
        int monsters = 0;
        for (const Monster& monster : *battle->monsters) {
            ++monsters;
            const MapPoint at = monster.getPosition();
            ASSERT_TRUE(std::isfinite(monster.getHp()) && std::isfinite(at.x) && std::isfinite(at.y))
                << monster.csv.ID;
        }
        ASSERT_EQ(monsters, battle->monsters->mNormalNumber + battle->monsters->mBossNumber);
        ASSERT_GE(battle->gold, 0);
        // A cell only holds addresses, so whoever goes must have left it.
        const auto isAmong = [](const auto& list, const auto* one) {
            return std::ranges::any_of(list, [one](const auto& other) { return other.get() == one; });
        };
        for (const Grid& cell : battle->map->grids()) {
            const bool hasTower = cell.type == GridType::Tower || cell.type == GridType::TowerOnRoad;
            const bool hasBlock = cell.type == GridType::Block || cell.type == GridType::BlockOnRoad;
            // Whoever rides a cart still holds the cell that he has left.
            ASSERT_TRUE(cell.getTower() ? isAmong(battle->towers->towers, cell.getTower()) : !hasTower)
                << cell.getID();
            ASSERT_EQ(hasBlock, isAmong(battle->blocks->blockList, cell.getBlock())) << cell.getID();
        }
    }
    std::vector<double> course() const {
        std::vector<double> all = {double(battle->terminal->HP), double(battle->score)};
        for (const Monster& monster : *battle->monsters)
            if (monster.alive()) all.push_back(monster.getHp());
        return all;
    }

    void play(uint64_t seed) {
        constexpr double LONGEST = 3600;
        dice = Random(seed);
        fingers = {};
        prepare();
        std::vector<int> levels;
        for (const TollgateRow& row : tables().TollgateScv)
            if (!tables().WaveCsv.find(row.ID).empty()) levels.push_back(row.ID);
        const int level = oneOf(levels);
        SCOPED_TRACE(text("SEED=", seed, ", level ", level));
        build(BattleEntry{.level = level, .germ = int64_t(seed), .bt = chance(0.5) ? "ExM10101" : ""});
        battle->startGame();
        // A goal that walks gets slower with everyone whom she meets, and so many would stop her for good.
        if (!battle->isInfinite() && !battle->isOnionGirl() && chance(0.5)) battle->terminal->HP = 1'000'000;
        const double broken = chance(0.3) ? upTo(300) : LONGEST;

        for (double time = 0; !battle->isOver() && time < broken; time += 0.1) {
            seconds(0.1);
            clock.time += 0.1;
            if (chance(0.5)) touch();
            if (chance(0.1)) happen();
            if (chance(0.1)) battle->isShowMonster ? battle->gameResume() : battle->guildResume();
            check();
            ASSERT_FALSE(engine().halted() || HasFatalFailure());
        }
        EXPECT_TRUE(battle->isOver() || broken < LONGEST)
            << battle->monsters->mNormalNumber + battle->monsters->mBossNumber << " monsters, and "
            << battle->monsters->mSpawnNumber << " to hatch";
        if (chance(0.7)) {
            battle->gameOver(chance(0.5));
            const std::vector<double> end = course();
            for (int i = 0; i < 50; ++i) {
                seconds(0.1);
                touch();
            }
            EXPECT_EQ(course(), end) << "something strikes after the end";
        }
        for (int finger = 0; finger < int(fingers.size()); ++finger) engine().touches.cancelled(finger);
        battle->root->remove();
        const Weak<Battle> left = battle.get();
        battle = nullptr;
        seconds(1);
        EXPECT_FALSE(left);
        EXPECT_FALSE(engine().halted());
    }
};

TEST_F(RandomBattlesTest, EndAndLeaveNothingBehind) {
    const auto wish = [](const char* name, uint64_t otherwise) {
        const char* const value = std::getenv(name);
        return value ? std::stoull(value) : otherwise;
    };
    const auto now = uint64_t(std::chrono::system_clock::now().time_since_epoch().count());
    const uint64_t first = wish("SEED", now % 1'000'000'000), count = wish("BATTLES", 8);
    for (uint64_t seed = first; seed < first + count && !engine().halted(); ++seed) play(seed);
}
