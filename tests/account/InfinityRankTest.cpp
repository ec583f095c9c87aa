#include "tests/account/Player.h"

TEST(InfinityRankTest, BeyondTheBestAShareTellsThePlace) {
    struct Case {
        int rank, total;
        const char* place;
    };
    for (const auto& [rank, total, place] :
         {Case{7, 1000, "7"}, Case{20, 20, "20"}, Case{25, 1000, "2%"}, Case{21, 10000, "1%"},
          Case{999, 1000, "99%"}, Case{0, 0, "99%"}}) {
        InfinityRank ranking;
        ranking.take(
            {{"top20", Json::array()}, {"self", {{"score", 5}, {"rank", rank}, {"total_number", total}}}});
        EXPECT_EQ(ranking.place, place) << rank;
    }
}
