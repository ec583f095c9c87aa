#include "tests/account/Player.h"

/// The best of the endless mode, with the player as number 1000.
class InfinityRankTest : public AccountTest {
protected:
    InfinityRank ranking;

    void SetUp() override {
        AccountTest::SetUp();
        server().Uin = 1000;
    }
    /// Players 1, 2, 3 ... with these scores; the player himself stands at `rank` of `total`.
    void take(const std::vector<int>& scores, int rank, int total, int score) {
        Json best = Json::array();
        for (size_t i = 0; i < scores.size(); ++i)
            best.push_back({{"uin", rank == int(i) + 1 ? 1000 : i + 1},
                            {"score", scores[i]},
                            {"rank", i + 1},
                            {"icon", 1},
                            {"avtar", ""},
                            {"dis_name", "x"}});
        ranking.take(
            {{"top20", best}, {"self", {{"score", score}, {"rank", rank}, {"total_number", total}}}});
    }
    int placeInList() const {
        const auto own = std::ranges::find(ranking.worldRank, 1000, &InfinityRank::Entry::uin);
        return own == ranking.worldRank.end() ? 0 : int(own - ranking.worldRank.begin()) + 1;
    }
};

TEST_F(InfinityRankTest, BeyondTheBestAShareTellsThePlace) {
    struct Case {
        int rank, total;
        const char* place;
    };
    for (const auto& [rank, total, place] :
         {Case{7, 1000, "7"}, Case{20, 20, "20"}, Case{25, 1000, "2%"}, Case{21, 10000, "1%"},
          Case{999, 1000, "99%"}, Case{0, 0, "99%"}}) {
        take({}, rank, total, 5);
        EXPECT_EQ(ranking.place, place) << rank;
    }
}

TEST_F(InfinityRankTest, ABetterRunMovesThePlayerUp) {
    std::vector<int> twenty;
    for (int i = 0; i < 20; ++i) twenty.push_back(200 - 10 * i);
    struct Case {
        const char* what;
        std::vector<int> scores;
        int rank, score, run;
        int listed;
        const char* place;
        size_t size;
    };
    for (const Case& each : {Case{"into the best", twenty, 150, 5, 65, 15, "15", 20},
                             {"first among equals", twenty, 150, 5, 60, 15, "15", 20},
                             {"no better than before", twenty, 150, 5, 5, 0, "15%", 20},
                             {"still below the best", twenty, 150, 5, 8, 0, "15%", 20},
                             {"further up", twenty, 10, 110, 135, 8, "8", 20},
                             {"better in his place", twenty, 10, 110, 115, 10, "10", 20},
                             {"few are ranked", {50, 40, 30, 20, 10}, 0, 0, 35, 3, "3", 6},
                             {"last of few", {50, 40, 30}, 0, 0, 20, 4, "4", 4},
                             {"alone", {}, 0, 0, 20, 1, "1", 1}}) {
        SCOPED_TRACE(each.what);
        take(each.scores, each.rank, 1000, each.score);
        ranking.updateMyWorldRank(each.run);
        EXPECT_EQ(placeInList(), each.listed);
        EXPECT_EQ(ranking.place, each.place);
        EXPECT_EQ(ranking.score, each.run);
        EXPECT_EQ(ranking.worldRank.size(), each.size);
        EXPECT_TRUE(std::ranges::is_sorted(ranking.worldRank, std::greater(), &InfinityRank::Entry::score));
    }
}
