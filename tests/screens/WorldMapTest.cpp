#include "src/screens/WorldMap.h"

#include "src/account/DeviceSettings.h"
#include "src/common/Config.h"
#include "src/screens/Purchase.h"
#include "tests/account/Player.h"

/// The map over an account whose progress a test makes up.
class WorldMapTest : public AccountTest {
protected:
    Config before = config();

    void SetUp() override {
        AccountTest::SetUp();
        server().Session = "1";
        engine().files.addSearchPath("build/data/armature"); // one thing follows when another has played
    }
    void TearDown() override {
        config() = before;
        AccountTest::TearDown();
    }

    static Json record(int id, int stars, bool bonus = false) {
        const int flag = bonus ? 0 : 1;
        return {{"id", id},
                {"max_score", 100},
                {"max_star", stars},
                {"star_seq", {0, 1, 1}},
                {"addition", {flag, flag, flag}},
                {"remain_times", 3},
                {"addition_times", 3}};
    }
    static void win(int first, int last, int stars = 1) {
        std::vector<Json> records;
        for (int id = first; id <= last; ++id) records.push_back(record(id, stars));
        account().apply({{"update_tollgate", records}});
        account().tollgate.isJustFinishLevel();
    }
    void open(int id = 0) {
        WorldMap::show(id);
        EXPECT_TRUE(wait([] { return !all<ScrollView>(scene()).empty(); }));
        seconds(1); // until the last scene has faded
    }

    /// The number of the level whose dialog is open, 0 without one.
    static int opened() {
        for (Layout* layout : all<Layout>(scene()))
            if (layout->find("ButtonStartRaid")) return std::stoi(layout->get<Label>("Level").text());
        return 0;
    }
    static int touch(int number) {
        tap(middle(number));
        return opened();
    }

    static ScrollView& map() { return *all<ScrollView>(scene()).at(0); }
    /// A level by its number, with all that shows how far the player is.
    static Layout& level(int number) {
        for (Layout* layout : all<Layout>(map()))
            if (Node* holder = layout->find(text("Level", number)))
                for (const auto& each : holder->children())
                    if (each->visible()) return dynamic_cast<Layout&>(*each);
        throw std::runtime_error(text("no level ", number));
    }
    static bool sees(int number, const char* member) { return level(number).get<Node>(member).visible(); }
    static Point middle(int number) {
        Node& button = level(number).get<Node>("ButtonAble");
        return button.toWindow({button.size().width / 2, button.size().height / 2});
    }
};

TEST_F(WorldMapTest, LevelsShowHowFarThePlayerIs) {
    win(1, 4);
    account().apply({{"update_tollgate", {record(2, 3, true), record(3, 2)}}});
    open();
    struct Case {
        int number, stars;
        bool open, bonus;
    };
    for (const auto& [number, stars, open, bonus] :
         {Case{1, 1, true, false}, Case{2, 3, true, true}, Case{3, 2, true, false}, Case{5, 0, true, false},
          Case{6, 0, false, false}}) {
        SCOPED_TRACE(number);
        for (int i = 1; i <= 3; ++i) EXPECT_EQ(sees(number, text("Star", i).c_str()), i <= stars);
        EXPECT_EQ(sees(number, "NumberRed"), open);
        EXPECT_EQ(sees(number, "NumberGray"), !open);
        EXPECT_EQ(sees(number, "ButtonAble"), open && !bonus);
        EXPECT_EQ(sees(number, "ButtonAblesx"), bonus);
    }
}

TEST_F(WorldMapTest, OnlyOpenLevelsCanBeEntered) {
    win(1, 4);
    open();
    EXPECT_EQ(touch(6), 0);
    EXPECT_EQ(account().tollgate.getCurrentID(), 5);
    EXPECT_EQ(touch(2), 2);
    EXPECT_EQ(account().tollgate.getCurrentID(), 2);
}

/// The flags of the modes stay in their place while the map moves below them.
TEST_F(WorldMapTest, NothingCoversTheLastLevel) {
    addArt();
    win(1, 90);
    win(2001, 2089);
    for (const int last : {90, 2090}) {
        SCOPED_TRACE(last);
        account().tollgate.setTollgate(last);
        open();
        EXPECT_EQ(touch(90), 90);
    }
}

TEST_F(WorldMapTest, TheModesHaveTheirOwnLevels) {
    const auto choose = [](const char* flag) { // by its end, which always shows
        for (Layout* layout : all<Layout>(scene()))
            if (Node* button = layout->find(flag))
                return tap(button->toWindow({button->size().width * 0.8f, button->size().height / 2}));
    };
    win(1, 9);
    open();
    choose("HardButton");
    EXPECT_THAT(texts(), testing::Contains(fillText(getMessage("HintLocked"), 10)));
    press(ok());
    EXPECT_FALSE(account().tollgate.isHardMode());

    setLockTollgatePlayer(HARD_MODE_INTRODUCTION);
    win(10, 10);
    win(2001, 2002, 2);
    open();
    choose("HardButton");
    choose("NormalButton"); // too early: the clouds are closing
    EXPECT_EQ(touch(9), 0);
    seconds(3);
    EXPECT_EQ(account().tollgate.getCurrentID(), 2003);
    EXPECT_TRUE(sees(2, "Star2"));
    EXPECT_TRUE(sees(3, "NumberRed"));
    EXPECT_TRUE(sees(4, "NumberGray"));
    choose("NormalButton");
    seconds(3);
    EXPECT_EQ(account().tollgate.getCurrentID(), 11);
    EXPECT_FALSE(sees(2, "Star2"));
    EXPECT_TRUE(sees(4, "NumberRed"));
}

/// The map right after a battle that gave a level its first star.
class ArrivalTest : public WorldMapTest {
protected:
    void arriveAfter(int level) {
        win(level > 2000 ? 2001 : 1, level - 1);
        account().tollgate.setTollgate(level);
        account().apply({{"update_tollgate", {record(level, 1)}}});
        open();
    }
};

TEST_F(ArrivalTest, ThePlayerIsLedToTheNextLevel) {
    arriveAfter(14);
    EXPECT_NEAR(middle(14).y, 480, 20);
    EXPECT_TRUE(sees(15, "NumberGray"));
    seconds(4);
    EXPECT_TRUE(sees(15, "NumberRed"));
    EXPECT_EQ(account().tollgate.getCurrentID(), 15);
    EXPECT_EQ(opened(), 15);

    open();
    seconds(4);
    EXPECT_EQ(opened(), 0) << "once is enough";
}

TEST_F(ArrivalTest, ATouchCutsTheWayShort) {
    for (const double wait : {0., 0.7, 1.2}) {
        SCOPED_TRACE(wait);
        newAccount();
        arriveAfter(14);
        seconds(wait);
        tap({320, 300});
        EXPECT_TRUE(sees(15, "NumberRed"));
        EXPECT_EQ(account().tollgate.getCurrentID(), 15);
        seconds(4);
        EXPECT_EQ(opened(), 0);
        EXPECT_EQ(touch(15), 15);
    }
}

TEST_F(ArrivalTest, ANewWorldOpens) {
    setLockTollgatePlayer(HARD_MODE_INTRODUCTION);
    arriveAfter(30);
    const auto& road = dynamic_cast<const Layout&>(*level(30).parent()->parent());
    const auto clouds = [&] { return road.get<Node>("C31T1").children().size(); };
    const auto bars = [&] { return road.get<Node>("CageFG30").visible(); };
    EXPECT_TRUE(bars());
    EXPECT_EQ(clouds(), 1u);
    tap({320, 300}); // the cage opens before everything else
    seconds(9);
    EXPECT_FALSE(bars());
    EXPECT_EQ(clouds(), 0u);
    EXPECT_EQ(opened(), 31);
    EXPECT_NEAR(middle(31).y, 480, 20) << "the header would hide it";
}

TEST_F(ArrivalTest, ANewWorldIsSeenByWhoIsInAHurry) {
    setLockTollgatePlayer(HARD_MODE_INTRODUCTION);
    arriveAfter(30);
    for (int i = 0; i < 50 && !sees(31, "NumberRed"); ++i) {
        tap({320, 300});
        seconds(0.1);
    }
    seconds(4);
    const auto& road = dynamic_cast<const Layout&>(*level(30).parent()->parent());
    EXPECT_EQ(road.get<Node>("C31T1").children().size(), 0u);
    EXPECT_EQ(opened(), 0);
    EXPECT_EQ(touch(31), 31);
}

TEST_F(ArrivalTest, AHardLevelMayWaitForANormalOne) {
    setLockTollgatePlayer(HARD_MODE_INTRODUCTION);
    win(1, 10);
    arriveAfter(2010);
    seconds(4);
    EXPECT_THAT(texts(), testing::Contains(fillText(getMessage("HintHardWaits"), 11)));
    EXPECT_EQ(opened(), 0);
    EXPECT_EQ(account().tollgate.getCurrentID(), 2010);
}

TEST_F(ArrivalTest, ALevelOfTheOtherModeOpensOnItsOwnMap) {
    win(1, 16);
    win(2001, 2015);
    for (const int id : {2014, 15, 2012}) {
        open(id);
        EXPECT_EQ(opened(), id % 1000);
        EXPECT_NEAR(middle(id % 1000).y, 480, 20);
        EXPECT_EQ(account().tollgate.isHardMode(), id > 2000);
    }
}

TEST_F(ArrivalTest, TheLastWorldIsCelebrated) {
    setLockTollgatePlayer(HARD_MODE_INTRODUCTION);
    config().UnlockTollgate = 30;
    config().AllowShare = true;
    arriveAfter(30);
    const Node& bars = dynamic_cast<const Layout&>(*level(30).parent()->parent()).get<Node>("CageFG30");
    EXPECT_TRUE(bars.visible());
    seconds(5);
    EXPECT_FALSE(bars.visible()) << "its hero is free, though no level follows";
    press("Share");
    EXPECT_EQ(logged(getMessage("WorldName1")), 1);
    press(ok());
    seconds(4);
    EXPECT_EQ(opened(), 0);
    EXPECT_EQ(touch(30), 30);
}

TEST_F(ArrivalTest, TheHardLevelsIntroduceThemselvesOnce) {
    arriveAfter(10);
    seconds(6);
    EXPECT_TRUE(account().tollgate.isHardMode());
    EXPECT_TRUE(sees(1, "NumberRed"));
    EXPECT_TRUE(sees(2, "NumberGray"));
    EXPECT_EQ(opened(), 0);
    account().tollgate.setTollgate(11);
    open();
    seconds(6);
    EXPECT_FALSE(account().tollgate.isHardMode());
}

TEST_F(WorldMapTest, TheRoadEndsBeforeAWorldThatIsMissing) {
    win(1, 40);
    for (const int last : {30, 60, 90}) {
        config().UnlockTollgate = last;
        open();
        EXPECT_NO_THROW(level(last));
        EXPECT_ANY_THROW(level(last + 1)) << "with " << last;
        map().setOffset(map().smallestOffset());
        EXPECT_GT(middle(last).y, 480) << "the end of the road is far below the end of the map";
        EXPECT_LT(middle(last).y, 960 - 102) << "the header hides the last level";
    }
}

TEST_F(WorldMapTest, GroundsAreLoadedWhenTheyComeIntoView) {
    const auto name = [](int world, int part) {
        return text("level", world, "/bg/LevelSelect_Level", world, "_Basemap0", part, ".png");
    };
    const auto loaded = [&](int world, int part) { return engine().frames.exists(name(world, part)); };
    const auto art = engine().files.createFolder("art");
    for (const int world : {1, 2, 3}) {
        std::filesystem::create_directories(art / text("level", world, "/bg"));
        for (const int part : {1, 2}) writeFile(art / name(world, part), encodePng({1, 1, {0, 0, 0, 255}}));
    }
    engine().files.addSearchPath(art);
    open();
    EXPECT_TRUE(loaded(1, 1) && loaded(1, 2));
    EXPECT_FALSE(loaded(2, 2));
    map().setOffset({0, -1720});
    EXPECT_TRUE(loaded(2, 1) && loaded(2, 2));
    EXPECT_FALSE(loaded(3, 1));
}

TEST_F(WorldMapTest, HardLevelsHaveStarsAndCagesOfTheirOwn) {
    win(1, 30, 3);
    win(2001, 2029);
    account().tollgate.setTollgate(2030);
    open();
    EXPECT_TRUE(sees(29, "Star1"));
    EXPECT_FALSE(sees(29, "Star2"));
    EXPECT_FALSE(sees(30, "Star1"));
    const Node& road = *level(30).parent()->parent();
    const auto& layout = dynamic_cast<const Layout&>(road);
    EXPECT_TRUE(layout.get<Node>("CageNode2030").visible());
    EXPECT_TRUE(layout.get<Node>("CageFG2030").visible());
    EXPECT_FALSE(layout.get<Node>("CageNode30").visible());
    EXPECT_EQ(touch(30), 30);
    EXPECT_EQ(account().tollgate.getCurrentID(), 2030);
}

TEST_F(WorldMapTest, ItOffersTheEnergyPackUntilItIsBought) {
    const auto offers = [] {
        return std::ranges::any_of(all<Armature>(scene()), [](const Armature* one) {
            return one->parent()->position() == Point{640 - 45, 960 - 240} && one->shown();
        });
    };
    open();
    EXPECT_FALSE(offers());
    const auto stock = [](int count) {
        return Json{{"update_shop", {{{"id", "EnergyPackage_1"}, {"remain_count", count}}}}};
    };
    account().apply(stock(1));
    openStore();
    open();
    ASSERT_TRUE(offers());
    tap({640 - 45, 960 - 240});
    tap({640 - 45, 960 - 240}); // does not close the card again
    sent.clear();
    press("￥2");
    steps(2);
    EXPECT_THAT(sent.at(0).body, testing::HasSubstr("commodity_id=EnergyPackage_1"));
    sent[0].reply(gameReply(stock(0).dump()));
    steps(1);
    EXPECT_FALSE(offers());
    EXPECT_THAT(texts(), testing::Contains(getMessage("HintPurchaseSuccess")));
    EXPECT_THAT(texts(), testing::Not(testing::Contains("￥2")));
}

TEST_F(WorldMapTest, ThePackGoesAfterASilentDelivery) {
    const auto offers = [] {
        return std::ranges::any_of(all<Armature>(scene()), [](const Armature* one) {
            return one->parent()->position() == Point{640 - 45, 960 - 240} && one->shown();
        });
    };
    const auto stock = [](int count) {
        return Json{{"update_shop", {{{"id", "EnergyPackage_1"}, {"remain_count", count}}}}};
    };
    account().apply(stock(1));
    engine().device.settings.AppChannel = "pp";
    openStore();
    open();
    ASSERT_TRUE(offers());
    account().apply(stock(0)); // as payIosAsync() does: deliver(reply.data, {})
    steps(5);
    EXPECT_FALSE(offers()) << "the pack is sold out, and still offered";
}
