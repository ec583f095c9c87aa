#include "base/Json.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"
#include "tests/account/Levels.h"
#include "tests/battle/TowerField.h"

/// The menus of a player who has an onion and a peach, which cannot fight yet.
class TowerMenuTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        account().player.initTower(*parseJson(R"({"hero": [{"id": "2", "no": "T0101", "equipment": []}],
                                                   "select": [{"id": "2", "pos": 2}]})"));
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
    }
    void tap(Point place) {
        engine().touches.began(0, place);
        engine().touches.ended(0, place);
        steps(1);
    }
    void tap(const Node& node) { tap(node.windowPosition()); }
    Grid& cell(int id) { return *battle->map->getGrid(id); }
    size_t built() { return battle->towers->towers.size(); }
};

TEST_F(TowerMenuTest, BuildsForGold) {
    TowerSelect& menu = *battle->towerSelect;
    TowerIcon& icon = *menu.towerIcon.at(0);

    cell(84).pricePercent = 55;
    const int price = TowerMng::priceOn(cell(84), icon.tower->csv->NormalPrice);
    battle->gold = price - 1;
    menu.showTowerSelect(cell(84));
    EXPECT_EQ(icon.Price2.text(), text(price));
    EXPECT_TRUE(icon.Price2.visible() && icon.Mask.visible());
    tap(icon);
    EXPECT_TRUE(menu.isOpened());
    EXPECT_EQ(built(), 0u);
    battle->gold = price;
    steps(1);
    EXPECT_TRUE(icon.Price1.visible() && !icon.Mask.visible()) << "as soon as the gold is there";
    tap(icon);
    EXPECT_FALSE(menu.isOpened());
    ASSERT_EQ(built(), 1u);
    EXPECT_EQ(cell(84).getTower(), battle->towers->towers[0].get());
    EXPECT_EQ(battle->gold, 0);
    EXPECT_EQ(account().game.jelly_consume_count, price);
}

TEST_F(TowerMenuTest, ABuildCoolsDown) {
    TowerSelect& menu = *battle->towerSelect;
    TowerIcon& icon = *menu.towerIcon[0];
    const double wait = icon.tower->csv->TowerCD;
    battle->gold = 1000;
    const auto tryAt = [&](int id) {
        menu.showTowerSelect(cell(id));
        tap(icon);
        menu.hideTowerSelect();
        return cell(id).getTower() != nullptr;
    };
    EXPECT_TRUE(tryAt(82));
    EXPECT_FALSE(tryAt(84));
    battle->gamePause();
    seconds(wait + 1);
    battle->gameResume();
    EXPECT_FALSE(tryAt(84)) << "it stands still with the battle";
    menu.clickNextWave(40); // 10 seconds less
    seconds(wait - 10.5);
    EXPECT_FALSE(tryAt(84));
    seconds(1);
    EXPECT_TRUE(tryAt(84));
    menu.endCoolDowns();
    EXPECT_TRUE(tryAt(86));

    menu.endCoolDowns();
    menu.showTowerSelect(cell(87));
    cell(87).setTower(battle->towers->towers[0].get()); // someone has been quicker
    const int gold = battle->gold;
    tap(icon);
    EXPECT_EQ(battle->gold, gold);
    EXPECT_EQ(built(), 3u);
}

TEST_F(TowerMenuTest, AnEarlyWaveShortensTheWait) {
    BattleField::build(1).startGame();
    battle->gold = 1000;
    const auto free = std::ranges::find(battle->map->grids(), GridType::Build, &Grid::type);
    battle->towerSelect->showTowerSelect(*free);
    TowerIcon& icon = *battle->towerSelect->towerIcon[0];
    tap(icon);
    for (int i = 0; i < 600 && !battle->waves->state().canCall; ++i) steps(1);
    const double before = icon.coolDown;
    ASSERT_GT(before, 0);
    EXPECT_GT(battle->waves->setNextWave(), 0);
    EXPECT_LT(icon.coolDown, before - 1);
}

TEST_F(TowerMenuTest, RaisesAndSells) {
    TowerSell& menu = *battle->towerSell;
    Tower &hero = build(), &other = build(1, 86);
    battle->gold = hero.getUpgradePrice() - 1;
    seconds(0.5);
    menu.showTowerSell(hero);
    EXPECT_EQ(menu.tower(), &hero);
    EXPECT_FALSE(menu.upBtn->TowerUpgradeButton.enabled());
    ++battle->gold;
    steps(1);
    tap(menu.upBtn->TowerUpgradeButton);
    EXPECT_EQ(hero.getLevel(), 2);
    EXPECT_FALSE(menu.isOpened());

    // The sale asks first, and again after the menu was closed.
    winLevel(1);
    const int gold = battle->gold;
    for (const bool again : {false, true}) {
        menu.showTowerSell(hero);
        seconds(0.3);
        const Point button = hero.getPosition().inWindow() + Point{0, -120};
        tap(button);
        EXPECT_EQ(battle->gold, gold);
        if (again) tap(button);
        menu.hideTowerSell();
    }
    EXPECT_GT(battle->gold, gold);
    EXPECT_TRUE(hero.isTaken());

    Tower& third = build(1, 82);
    menu.showTowerSell(third);
    menu.showTowerSell(other);
    EXPECT_EQ(menu.tower(), &other);
    menu.showTowerSell(other);
    EXPECT_FALSE(menu.isOpened()) << "the second tap closes it";
    menu.showTowerSell(other);
    other.beginThrow();
    EXPECT_EQ(menu.tower(), nullptr);
    steps(1);
    EXPECT_FALSE(menu.isOpened()) << "nobody is there any more";
}

TEST_F(TowerMenuTest, ButtonsStayOnTheScreen) {
    struct Case {
        int column, row;
        Point raise, sell; ///< the side on which they stand
    };
    const Point above{0, 1}, below{0, -1}, left{-1, 0}, right{1, 0};
    for (const auto& [column, row, raise, sell] :
         {Case{2, 2, above, right}, Case{7, 3, above, left}, Case{4, 5, above, below},
          Case{4, 10, right, below}, Case{5, 11, left, below}}) {
        Tower& hero = build(1, column + 10 * row);
        battle->towerSell->showTowerSell(hero);
        seconds(0.3);
        const auto side = [&](Node& button) {
            const Point way = button.windowPosition() - hero.getPosition().inWindow();
            return Point{std::round(way.x / 100), std::round(way.y / 100)};
        };
        const Node& upgrade = *battle->towerSell->upBtn;
        EXPECT_EQ(side(*upgrade.parent()), raise) << column << ", " << row;
        const Point reach = upgrade.parent()->windowPosition() - hero.getPosition().inWindow();
        const float half = battle->towerSell->upBtn->TowerUpgradeButton.size().width / 2;
        EXPECT_GT(std::abs(reach.x + reach.y), CELL + half) << "it covers the tower beside this one";
        bool sells = false;
        for (const auto& place : upgrade.parent()->parent()->children())
            sells |= !place->children().empty() && place.get() != upgrade.parent() && side(*place) == sell;
        EXPECT_TRUE(sells) << column << ", " << row;
    }
}

/// Each objective hears of the deeds that it counts.
TEST_F(TowerMenuTest, StarsFollowWhatThePlayerDoes) {
    struct Case {
        const char *id, *prop;
        std::function<void()> happens;
        MissionFlag flag;
    };
    using enum MissionFlag;
    for (const auto& [id, prop, happens, flag] :
         {Case{"TG005", "1", [&] { battle->fever->increase(150), battle->fever->clickFeverButton(); },
               Achieved},
          Case{"TG008", "", [&] { battle->terminal->onHurt(1); }, Failed},
          Case{"TG013", "T0101",
               [&] {
                   battle->towerSelect->showTowerSelect(cell(84));
                   tap(*battle->towerSelect->towerIcon[0]);
               },
               Failed},
          Case{"TG017", "1", [&] { build().upGrade(); }, Achieved},
          Case{"TG019", "1", [&] { battle->kills->fallen(); }, Achieved},
          Case{"TG021", "1",
               [&] {
                   Tower& hero = build(3);
                   fillPower(hero);
                   place({280, 680});
                   hero.useSkill({280, 680});
               },
               Achieved}}) {
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        battle->gold = 1000;
        TollgateRow level = battle->level;
        level.Mission[0] = id;
        level.MissionProp1[0] = prop;
        level.MissionProp2[0] = "";
        const auto own = std::exchange(battle->mission, std::make_unique<Mission>(*battle, level));
        happens();
        EXPECT_EQ(battle->mission->missions()[0].flag, flag) << id;
    }
}
