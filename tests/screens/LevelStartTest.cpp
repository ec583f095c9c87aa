#include "src/screens/LevelStartUI.h"
#include "tests/account/Player.h"

using testing::Contains, testing::HasSubstr, testing::Not;

/// The dialog of a level, with a team that is strong enough for the first one.
class LevelStartTest : public AccountTest {
protected:
    void SetUp() override {
        AccountTest::SetUp();
        server().Session = "1";
        giveTowers({hero("a", "T0101", 9), hero("b", "T0201", 9)});
        account().apply(player());
        engine().director.replace(make<Node>());
        steps(1);
    }
    void show(int level, const Json& changes = Json::object()) {
        Json record{{"id", level},           {"max_score", 0},        {"max_star", 2},
                    {"star_seq", {0, 1, 0}}, {"addition", {1, 0, 1}}, {"remain_times", 2},
                    {"addition_times", 3}};
        record.update(changes);
        account().apply({{"update_tollgate", {record}}});
        LevelStartUI::show(level);
        steps(1);
    }
    static Layout& dialog() {
        for (Layout* layout : all<Layout>(scene()))
            if (layout->find("ButtonStartRaid")) return *layout;
        throw std::runtime_error("no dialog");
    }
    static bool sees(const char* member) { return dialog().get<Node>(member).shown(); }
    std::string asked() const { return sent.empty() ? "" : sent.back().address; }
    /// Whether the server was asked to let the player in, which it does not do.
    bool enters() {
        if (asked().find("enter_tollgate") == std::string::npos) return false;
        sent.back().reply(refusal("HintNetError"));
        sent.clear();
        press(ok());
        return true;
    }
};

TEST_F(LevelStartTest, ItShowsWhatIsEarnedAndWhatIsLeft) {
    show(1);
    EXPECT_TRUE(sees("P3Star1") && sees("P3Star3"));
    EXPECT_FALSE(sees("P3Star2"));
    EXPECT_TRUE(sees("Yes2") && sees("Jiangli1"));
    EXPECT_FALSE(sees("Yes1") || sees("Jiangli2") || sees("GoldIcon2") || sees("DiamondIcon2"));
    EXPECT_EQ(dialog().get<Label>("LeftNumber").text(), "2/3");
    EXPECT_TRUE(dialog().get<Button>("T02Button").enabled());
    EXPECT_FALSE(dialog().get<Button>("T03Button").enabled());
    EXPECT_FALSE(sees("ChangeCharacter"));

    // Another day begins.
    Json record{{"id", 1}, {"max_score", 0}, {"max_star", 2}, {"star_seq", {0, 1, 0}}};
    record.update({{"remain_times", 3}, {"addition_times", 3}});
    account().apply({{"update_tollgate", {record}}});
    EXPECT_EQ(dialog().get<Label>("LeftNumber").text(), "3/3");
}

TEST_F(LevelStartTest, AHeroIsLootOfTheFirstVictoryOnly) {
    const auto loot = [](int place) { return dialog().get<Node>(text("Drop", place)).children().size(); };
    show(1, {{"max_star", 0}}); // a hero, who lies in the middle
    EXPECT_EQ(std::tuple(loot(1), loot(2), loot(3)), std::tuple(0, 1, 0));
    EXPECT_FALSE(dialog().get<Button>("Item1").enabled());
    EXPECT_FALSE(sees("NoDrop"));
    show(1);
    EXPECT_EQ(loot(2), 0u);
    EXPECT_TRUE(sees("NoDrop"));
    EXPECT_FALSE(dialog().get<Button>("Item2").enabled());
    show(30); // a hero and a hat
    EXPECT_EQ(std::tuple(loot(1), loot(2), loot(3)), std::tuple(0, 1, 0));
}

TEST_F(LevelStartTest, TheWayIntoBattleAsksForWhatIsMissing) {
    show(1);
    press("Battle");
    EXPECT_TRUE(enters());
    EXPECT_ANY_THROW(dialog());

    show(30);
    press("Battle");
    EXPECT_THAT(texts(), Contains(getMessage("HintTollgateChallenge")));
    press("Cancel");
    EXPECT_EQ(asked(), "");
    press("Battle");
    press(ok());
    EXPECT_TRUE(enters());

    account().apply(player({{"strength", 0}}));
    show(1);
    press("Battle");
    const EnergyPriceRow& offer = *tables().EnergyPrice.begin();
    EXPECT_THAT(texts(),
                Contains(fillText(getMessage("HintNotEnoughStamina"), offer.Price, offer.EnergyAdd)));
    press(ok());
    EXPECT_THAT(asked(), HasSubstr("fast_purchase"));
    Json bought = player();
    bought["strength_buy_times"] = 1;
    sent.back().reply(gameReply(bought.dump()));
    EXPECT_THAT(texts(), Contains("Energy served! Purchases left today: 7."));
    press(ok());
    press("Battle");
    EXPECT_TRUE(enters());
}

TEST_F(LevelStartTest, TriesCanBeBoughtAnew) {
    show(1, {{"remain_times", 0}});
    EXPECT_TRUE(sees("useout"));
    EXPECT_FALSE(sees("LeftNumber"));
    for (const char* way : {"Sweep", "Battle"}) {
        press(way);
        EXPECT_THAT(texts(), Contains(getMessage("HintRaidRefresh_1")));
        press("Cancel");
    }
    press("Battle");
    press(ok());
    EXPECT_THAT(sent.back().body, HasSubstr("type=3&value=1"));
    const Json record{{"id", 1},           {"max_score", 0},     {"max_star", 1}, {"star_seq", {0, 1, 1}},
                      {"remain_times", 3}, {"addition_times", 3}};
    sent.back().reply(gameReply(Json{{"update_tollgate", {record}}}.dump()));
    press(ok());
    EXPECT_FALSE(sees("useout"));
    EXPECT_EQ(dialog().get<Label>("LeftNumber").text(), "3/3");
}

TEST_F(LevelStartTest, TheRankingIsFetchedOnce) {
    show(1);
    const auto choose = [](int tab) {
        const Node& place = dialog().get<Node>(text("P0", tab)).children().at(0).operator*();
        tap(place.toWindow({place.size().width / 2, place.size().height / 2}));
    };
    choose(3);
    EXPECT_FALSE(sees("P03Node"));
    const auto answer = [&](const Json& best) {
        sent.back().reply(
            gameReply(Json{{"tollgate", {{"max_score", 900}}}, {"tollgate_rank_with_atk", best}}.dump()));
    };
    answer(Json::array());
    EXPECT_TRUE(sees("P03Node"));
    choose(1);
    sent.clear();
    choose(3);
    answer({{{"dis_name", "Ben"}, {"score", 1200}}});
    EXPECT_THAT(texts(), testing::IsSupersetOf({"Ben", "1200", "900"}));
    EXPECT_TRUE(sees("CCNode1"));
    EXPECT_FALSE(sees("CCNode2"));
    choose(1);
    sent.clear();
    choose(3);
    EXPECT_TRUE(sees("P03Node"));
    EXPECT_EQ(asked(), "");
}
