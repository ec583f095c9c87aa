#include "src/common/GameEvents.h"
#include "src/screens/RaidUI.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

/// The first level with all its stars and two tries, and sweep cards for it.
class RaidTest : public ScreenTest {
protected:
    void SetUp() override {
        ScreenTest::SetUp();
        account().tollgate.setTollgate(1);
    }
    static Json level(int stars, int tries, int extra = 0) {
        return {{"update_tollgate",
                 {{{"id", 1},
                   {"max_score", 0},
                   {"max_star", stars},
                   {"star_seq", {0, 0, 0}},
                   {"remain_times", tries},
                   {"addition_times", extra}}}}};
    }
    void open(int stars = 3, int tries = 2, int cards = 9) {
        account().apply(level(stars, tries));
        account().apply({{"update_backpack", {{"property", {{{"DJ012", cards}}}}}}});
        RaidUI::show();
        seconds(0.5);
    }
    /// What has been swept up, from the top.
    static std::vector<std::string> counts() {
        std::vector<std::string> found;
        for (const std::string& each : texts())
            if (each.starts_with("x")) found.push_back(each);
        return found;
    }
};

TEST_F(RaidTest, WhoIsLedToAnotherLevelLeavesIt) {
    open();
    EXPECT_THAT(texts(), Contains("Sweep once"));
    engine().events.send(MSG_TOLLGATE);
    EXPECT_THAT(texts(), IsEmpty());
}

TEST_F(RaidTest, ItShowsOneThingAfterTheOtherAndThenTheSum) {
    open();
    press("Sweep once");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("tollgate_sweep"));
    EXPECT_THAT(sent[0].body, HasSubstr("count=1"));
    Json reply = level(3, 1), drops = Json::array();
    for (int count = 1; count <= 6; ++count) drops.push_back({{"drop_id", "DJ012"}, {"count", count}});
    reply["drop_list"] = {drops};
    std::exchange(sent, {})[0].reply(gameReply(reply.dump()));

    const TollgateRow& row = account().tollgate.getCurrentCsv();
    const std::string gold = text("x", row.Money), experience = text("+", row.RoleExp);
    seconds(0.6);
    EXPECT_THAT(counts(), ElementsAre(gold, "x6", "x5", "x4"));
    EXPECT_THAT(texts(), Not(Contains(experience)));
    press("Sweep once");
    EXPECT_TRUE(sent.empty()) << "it is still busy";
    seconds(1);
    EXPECT_THAT(counts(), ElementsAre(gold, "x6", "x5", "x4", "x3", "x2", "x1"));
    EXPECT_THAT(texts(), Contains(experience));
    seconds(3);
    EXPECT_THAT(texts(), Not(Contains("Sweep all"))) << "one try is left";
    press("Sweep once");
    EXPECT_EQ(sent.size(), 1u);
}

TEST_F(RaidTest, NoNumberOfTriesHoldsTheGameUp) {
    open(3, INT_MAX, 0);
    const auto start = std::chrono::steady_clock::now();
    press("Sweep all");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST_F(RaidTest, AllTriesAreSweptAtOnce) {
    open();
    press("Sweep all");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("count=2"));
    Json reply = level(3, 0);
    reply["drop_list"] = {Json::array(), Json::array()};
    std::exchange(sent, {})[0].reply(gameReply(reply.dump()));
    seconds(5);
    EXPECT_THAT(texts(), Contains(text("+", 2 * account().tollgate.getCurrentCsv().RoleExp)));
    EXPECT_THAT(texts(), Contains(getMessage("HintUiRaid_3")));
}

TEST_F(RaidTest, ItSaysWhatIsMissing) {
    struct Case {
        int stars, tries, cards, stamina;
        std::string hint;
    };
    for (const auto& [stars, tries, cards, stamina, hint] :
         {Case{2, 2, 9, 100, getMessage("HintCannotSweep")},
          Case{3, 0, 9, 100, getMessage("ChallengeChance_1")},
          Case{3, 2, 1, 100, getMessage("HintDJ012NotEnough")},
          Case{3, 2, 9, 7, text("for ", staminaOffer(1)->EnergyAdd, " energy?")}}) {
        SCOPED_TRACE(hint);
        engine().director.replace(make<Node>());
        steps(1);
        account().apply(player({{"strength", stamina}}));
        open(stars, tries, cards);
        if (stars == 3 && tries) press("Sweep all");
        steps(1);
        EXPECT_THAT(texts(), Contains(HasSubstr(hint)));
        EXPECT_THAT(sent, IsEmpty());
    }
}
