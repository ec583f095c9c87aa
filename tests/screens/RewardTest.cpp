#include "src/screens/AllScreens.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::Not;

/// The rewards screen over an empty scene.
class RewardTest : public ScreenTest {
protected:
    void open(int tab) { ScreenTest::open(makeRewardUI(), tab); }
    /// The first visible layout that has a part of this name.
    const Layout& with(const char* part) {
        for (const Layout* one : all<Layout>(scene()))
            if (one != panel.get() && one->find(part)) return *one;
        throw std::runtime_error(part);
    }
    bool shows(const Layout& layout, const std::string& part) { return layout.get<Node>(part).visible(); }
    void succeed(const Json& data = Json::object()) {
        sent.back().reply(gameReply(data.dump()));
        steps(1);
    }
    /// Captions of the rows from top to bottom.
    std::vector<std::string> titles() {
        std::vector<std::pair<float, std::string>> rows;
        for (const Layout* one : all<Layout>(scene()))
            if (const auto* title = dynamic_cast<Label*>(one->find("Title")))
                rows.emplace_back(-title->windowPosition().y, title->text());
        std::ranges::sort(rows);
        std::vector<std::string> found;
        for (const auto& row : rows) found.push_back(row.second);
        return found;
    }
};

TEST_F(RewardTest, ClaimedTasksStayInPlaceUntilTheTabIsShownAgain) {
    account().apply(
        {{"update_mission", {{"mission_list", {{"101", {7, 1, 1, 0}}, {"102", {100, 1, 2, 0}}}}}}});
    const std::string open101 = getMessage("TaskName_101"), done102 = getMessage("TaskName_102");
    open(1);
    EXPECT_THAT(titles(), testing::ElementsAre(done102, open101));
    EXPECT_EQ(panel->get<Label>("TipDailiesNumber").text(), "1");

    press("Claim");
    EXPECT_THAT(sent.back().address, HasSubstr("get_mission_reward"));
    EXPECT_THAT(sent.back().body, HasSubstr("mission_id=102"));
    sent.back().reply(refusal("HintMissionUnfinish"));
    EXPECT_THAT(texts(), Contains(getMessage("HintMissionUnfinish")));
    press(ok());
    steps(1);

    press("Claim");
    succeed();
    EXPECT_THAT(texts(), Contains("Claimed"));
    EXPECT_THAT(texts(), Not(Contains("Claim")));
    EXPECT_FALSE(shows(*panel, "TipDailies"));
    EXPECT_THAT(titles(), testing::ElementsAre(done102, open101));
    press("Daily");
    steps(1);
    EXPECT_THAT(titles(), testing::ElementsAre(open101, done102));
}

/// The player left it open in the evening.
TEST_F(RewardTest, ANewDayIsSeenAtOnce) {
    account().apply({{"update_mission", {{"mission_list", {{"102", {100, 1, 2, 0}}}}}},
                     {"login_reward", {{"login_times", 7}, {"reward_list", Json::array()}}}});
    open(1);
    EXPECT_THAT(texts(), Contains("Claim"));
    account().apply({{"update_mission", {{"mission_list", {{"102", {0, 1, 1, 0}}}}}}});
    EXPECT_THAT(texts(), Not(Contains("Claim")));

    panel->parent()->remove();
    open(4);
    EXPECT_THAT(texts(), Not(Contains("Claim")));
    account().apply({{"login_reward", {{"login_times", 8}, {"reward_list", {8}}}}});
    steps(1);
    press("Claim");
    EXPECT_THAT(sent.back().body, HasSubstr("login_times=8"));
    EXPECT_THAT(texts(), Contains(text("+", tables().DailyRewardCsv.at(8).reward.count)));
}

TEST_F(RewardTest, TheNextChestThatCanBeClaimedIsChosen) {
    const auto chests = [](int second, int fifth) {
        return Json{{"update_mission",
                     {{"activity",
                       {{"activity_value", 100},
                        {"reward_list",
                         {{{"id", 20}, {"status", 3}},
                          {{"id", 40}, {"status", second}},
                          {{"id", 100}, {"status", fifth}}}}}}}}};
    };
    account().apply(chests(2, 2));
    open(2);
    const Layout& header = with("RewardButton");
    EXPECT_TRUE(shows(header, "Choice2"));
    press("Claim");
    EXPECT_THAT(sent.back().body, HasSubstr("activity_id=40"));
    succeed(chests(3, 2));
    EXPECT_TRUE(shows(header, "Choice5"));
    press("Claim");
    EXPECT_THAT(sent.back().body, HasSubstr("activity_id=100"));
    succeed(chests(3, 3));
    EXPECT_TRUE(shows(header, "Choice5"));
    EXPECT_TRUE(shows(header, "alreadyreceive"));
}

TEST_F(RewardTest, ATaskOfALockedPlaceTellsItsLevel) {
    const auto& tasks = tables().TaskCsv;
    for (const auto& [place, told] : {std::pair{JumpTarget::EventStages, "Opens at adventure level 21"},
                                      {JumpTarget::EndlessRanking, "Opens at adventure level 6"},
                                      {JumpTarget::Treasure, ""}}) { // the hunt is open to all
        const auto task = std::ranges::find(tasks, place, &TaskRow::JumpMap);
        ASSERT_NE(task, tasks.end());
        account().apply({{"update_mission", {{"mission_list", {{text(task->TaskID), {0, 3, 1, 0}}}}}}});
        open(2);
        press("Go");
        std::string heard;
        for (const std::string& each : texts())
            if (each.starts_with("Opens at")) heard = each;
        EXPECT_EQ(heard, told);
        scene().removeChildren();
        account().player.mMission.clear();
    }
}

TEST_F(RewardTest, StaminaBoughtForATaskCountsThereAtOnce) {
    const auto& tasks = tables().TaskCsv;
    const std::string task = text(std::ranges::find(tasks, JumpTarget::Stamina, &TaskRow::JumpMap)->TaskID);
    const auto mission = [&](int bought, int state) {
        return Json{{"mission_list", {{task, {bought, 3, state, 0}}}},
                    {"activity", {{"activity_value", 20 * bought}}}};
    };
    account().apply({{"update_mission", mission(0, 1)}});
    open(2);
    EXPECT_THAT(texts(), Contains("0/1"));
    press("Go");
    press(ok());
    succeed({{"update_mission", mission(1, 2)}});
    EXPECT_THAT(texts(), Contains("1/1"));
    EXPECT_EQ(dynamic_cast<const Label&>(with("RewardButton").get<Node>("NumberUp")).text(), "20");
}

TEST_F(RewardTest, AchievementsAreClaimedLevelByLevel) {
    const auto group = [](int second, int third) {
        return Json{{"update_achievement",
                     {{{"group_id", 1000},
                       {"1", {{9, 5, 5, 3}}},
                       {"2", {{9, 9, 9, second}}},
                       {"3", {{9, 20, 9, third}}}}}}};
    };
    account().apply(group(2, 1));
    open(3);
    const Layout& first = with("SendPhysical"); // what can be claimed is on top
    EXPECT_TRUE(shows(first, "star1"));
    EXPECT_FALSE(shows(first, "star2"));
    press("Claim");
    EXPECT_THAT(sent.back().body, HasSubstr("achievement_id=1002"));
    succeed(group(3, 1));
    EXPECT_TRUE(shows(first, "star2"));
    EXPECT_FALSE(shows(first, "star3"));
    EXPECT_FALSE(shows(first, "SendPhysical"));
    EXPECT_EQ(first.get<Label>("BarNumber").text(), "9/20");

    account().apply(group(3, 3));
    press("Trophies");
    steps(1);
    EXPECT_TRUE(shows(with("SendPhysical"), "finish")) << "the order stays while the screen is open";
    EXPECT_TRUE(shows(with("SendPhysical"), "star3"));
}

TEST_F(RewardTest, EveryDayOfTheWeekIsClaimedByItself) {
    struct Case {
        int times;
        std::vector<int> claimable;
        int slot, day;
    };
    for (const auto& [times, claimable, slot, day] :
         {Case{3, {3}, 3, 3}, {7, {7}, 7, 7}, {9, {5, 8}, 1, 8}, {14, {14}, 7, 14}}) {
        SCOPED_TRACE(times);
        account().apply({{"login_reward", {{"login_times", times}, {"reward_list", claimable}}}});
        open(4);
        const Layout& week = with("CCControlButton7");
        for (int each = 1; each <= 7; ++each)
            EXPECT_EQ(shows(week, text("CCControlButton", each)), each == slot) << each;
        press("Claim");
        EXPECT_THAT(sent.back().body, HasSubstr(text("login_times=", day)));
        succeed();
        EXPECT_TRUE(shows(week, text("Select", slot)));
        EXPECT_FALSE(account().player.mRewardList.contains(day));
        panel->parent()->remove();
        steps(1);
    }
}

TEST_F(RewardTest, TheFirstDayEndsItsLesson) {
    account().apply({{"login_reward", {{"login_times", 2}, {"reward_list", {1, 2}}}}});
    open(4);
    press("Claim"); // the topmost is the second day
    succeed();
    EXPECT_EQ(account().guideSteps.count("Tollgate1005"), 0u);
    press("Claim");
    succeed();
    EXPECT_EQ(account().guideSteps["Tollgate1005"], 1);
}
