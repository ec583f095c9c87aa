#include "tables/Rules.h"
#include "tests/account/Player.h"

TEST(InfinityRankTest, BeyondTheBestAShareTellsThePlace) {
    struct Case {
        int rank, total;
        std::string place;
    };
    for (const auto& [rank, total, place] :
         {Case{7, 1000, "7"}, Case{ENDLESS_BEST, 20, text(ENDLESS_BEST)}, Case{25, 1000, "2%"},
          Case{ENDLESS_BEST + 1, 10000, "1%"}, Case{999, 1000, "99%"}, Case{0, 0, "99%"}}) {
        InfinityRank ranking;
        ranking.take(
            {{"top20", Json::array()}, {"self", {{"score", 5}, {"rank", rank}, {"total_number", total}}}});
        EXPECT_EQ(ranking.place, place) << rank;
    }
}
