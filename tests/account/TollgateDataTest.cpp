/*
 * Checks which levels are open, how many stars they count for, and how a level sets the strength
 * of obstacles and the factor on the team's hurt. stage() builds what a login tells and play()
 * sends single records as an update; both reach the TollgateData behind levels() through
 * account().apply(). A login replaces the progress known before, while updates change only the
 * levels they name.
 */
#include "base/Json.h"
#include "tests/account/Player.h"

class TollgateDataTest : public AccountTest {
protected:
    TollgateData& levels() { return account().tollgate; }

    // The last entry of "addition" stays 1 until there are three stars; isBonusComplete() is asked
    // about a record where all of them are 0.
    static Json record(int id, int stars) {
        return {{"id", id},
                {"max_score", 10 * stars},
                {"max_star", stars},
                {"star_seq", {0, 1, 1}},
                {"addition", {0, 0, stars == 3 ? 0 : 1}},
                {"remain_times", 2},
                {"addition_times", 1}};
    }
    static void play(const std::vector<Json>& records) { account().apply({{"update_tollgate", records}}); }

    /// What a login tells of levels and their stars.
    static Json stage(const std::map<int, int>& stars) {
        // Each level becomes an object with its id as the key and a bare list as the value, the
        // star count second. The map sorts the ids, so a test can reach a level by its index.
        Json levels = Json::array();
        for (const auto& [id, count] : stars)
            levels.push_back({{std::to_string(id), {100, count, {0, 0, 1}, {1, 1, 1}, 2, 0}}});
        return {{"stage",
                 {{"base_tollgate", levels},
                  {"activity_tollgate", {{{"20001", {0, 0, {1, 1, 1}, 3, 0, 1, 60}}}}},
                  {"endless_tollgate", {{"max_score", 77}}}}}};
    }
};

TEST_F(TollgateDataTest, LoginsOpenTheLevelAfterTheHighestStar) {
    struct Case {
        std::map<int, int> stars;
        int last, lastHard, total;
    };
    // Gaps do not matter: stars on 3 and 10 open 11, and level 4 without a star adds nothing.
    // Stars on 2001 open 2002 when level 90 is done, but not when only 10 is. All cases share one
    // account, so 11 after 91 shows that a login starts afresh.
    for (const Case& each : {Case{{}, 1, 2001, 0},
                             {{{3, 3}, {10, 1}, {4, 0}}, 11, 2001, 4},
                             {{{2, 1}, {90, 1}, {2001, 2}}, 91, 2002, 4},
                             {{{10, 1}, {2001, 3}}, 11, 2001, 4}}) {
        account().apply(stage(each.stars));
        EXPECT_EQ(levels().getLastUnlock(), each.last);
        EXPECT_EQ(levels().getLastUnlockHard(), each.lastHard);
        EXPECT_EQ(levels().getTotalStar(), each.total);
        EXPECT_EQ(levels().getInfinityManScore(), 77);
        EXPECT_TRUE(levels().find(20001)->is_open);
    }
}

TEST_F(TollgateDataTest, TheFirstStarOpensTheNextLevelOnce) {
    EXPECT_FALSE(levels().isToUnlock(1));
    EXPECT_EQ(levels().needDownloadNewWorld(), 1);
    play({record(30, 1)});
    EXPECT_TRUE(levels().isToUnlock(31));
    EXPECT_EQ(levels().needDownloadNewWorld(), 2);
    // Asking clears the answer, so the second call says no.
    EXPECT_TRUE(levels().isJustFinishLevel());
    EXPECT_FALSE(levels().isJustFinishLevel());
    // The new record replaces the old one: the total is 3, not 1 + 3, and level 31 is not opened a
    // second time.
    play({record(30, 3)});
    EXPECT_FALSE(levels().isToUnlock(31));
    EXPECT_EQ(levels().getTotalStar(), 3);
    EXPECT_TRUE(levels().isBonusComplete(30));
    // A star on an earlier level must not move the last open level back.
    play({record(7, 2)});
    EXPECT_EQ(levels().getLastUnlock(), 31);
}

TEST_F(TollgateDataTest, LevelsWaitForOthers) {
    const int event = 20001, before = tables().TollgateScv.at(event).levelsToClear().at(0);
    EXPECT_TRUE(levels().isUnlock(1));
    EXPECT_FALSE(levels().isUnlock(2001));
    EXPECT_FALSE(levels().isEventUnlocked(event));
    EXPECT_FALSE(levels().isUnlock(999));
    play({record(10, 1), record(before, 1)});
    EXPECT_TRUE(levels().isUnlock(2001));
    EXPECT_TRUE(levels().isEventUnlocked(event));
}

/// What a server tells wrongly of one level leaves the others, and lets no battle stumble.
TEST_F(TollgateDataTest, ARecordThatDoesNotFitCostsOneLevel) {
    Json told = stage({{1, 3}, {2, 1}, {3, 1}});
    // A value of the wrong type drops level 2 alone: 3 + 1 stars remain, and level 3 still opens
    // 4.
    told["stage"]["base_tollgate"][1]["2"] = "?";
    told["stage"]["base_tollgate"][2]["3"][2] = Json::array(); // no stars that would be one's own
    account().apply(told);
    EXPECT_EQ(levels().getTotalStar(), 4);
    EXPECT_EQ(levels().getLastUnlock(), 4);
    EXPECT_FALSE(levels().find(2));
    EXPECT_EQ(levels().find(3)->star_seq, (std::vector{1, 1, 1}));
    EXPECT_FALSE(levels().isToUnlock(4)) << "nothing was won just now";
}

TEST_F(TollgateDataTest, OnlyTheEventLevelsNamedLastAreThere) {
    play({record(1, 3), record(20001, 2), record(20002, 1)});
    // This list is complete, so 20001 goes because it is not named, while ordinary levels stay.
    // The star of 20002 is not in the total, which is the 3 of level 1.
    account().apply({{"activity_tollgate", {record(20002, 1)}}});
    EXPECT_TRUE(levels().find(1));
    EXPECT_FALSE(levels().find(20001));
    EXPECT_TRUE(levels().find(20002));
    EXPECT_EQ(levels().getTotalStar(), 3);
}

TEST_F(TollgateDataTest, TheCurrentLevelFollowsTheMode) {
    play({record(10, 3), record(2001, 1)});
    levels().resetSimpleTollgate();
    EXPECT_EQ(levels().getCurrentID(), 11);
    levels().switchMode();
    EXPECT_EQ(levels().getCurrentID(), levels().getLastUnlockHard());
    // An event level leaves the mode as it is, so the reset after it returns to the hard levels.
    // An ordinary level such as 10 switches the mode back.
    levels().setTollgate(20001);
    EXPECT_TRUE(levels().isHardMode());
    levels().resetSimpleTollgate();
    EXPECT_EQ(levels().getCurrentID(), levels().getLastUnlockHard());
    levels().setTollgate(10);
    EXPECT_FALSE(levels().isHardMode());
    EXPECT_TRUE(levels().canSweep());
    EXPECT_EQ(levels().getMission(), (std::vector{0, 1, 1}));
}

TEST_F(TollgateDataTest, ObstaclesAreAsStrongAsTheLevelIsFar) {
    // A hard level counts like its ordinary twin: 2007 gives 7, just as level 7 does.
    for (const auto& [level, strength] :
         {std::pair{7, 7}, {2007, 7}, {20'002, 20}, {21'001, 40}, {10'001, 0}})
        EXPECT_EQ(TollgateData::getTollgateBlockLevel(tables().TollgateScv.at(level)), strength) << level;
}

TEST_F(TollgateDataTest, WeakTeamsHurtLess) {
    levels().setTollgate(10001); // expects nothing
    // With nothing expected there is no share to work out, so even a strength of 0 gets the full
    // factor.
    EXPECT_EQ(levels().getHurtFactor(0), 1);
    levels().setTollgate(1); // expects 234
    // The results fit the square of the share, held between 0.5 and 1: 0.8 gives 0.64, 0.6 would
    // give 0.36 but stops at 0.5, and 1.2 stops at 1. The strength must keep its fraction, as 0.8
    // * 234 is 187.2.
    for (const auto& [share, factor] : {std::pair{0.8, 0.64}, {0.6, 0.5}, {1.2, 1.}})
        EXPECT_DOUBLE_EQ(levels().getHurtFactor(share * 234), factor);
}
