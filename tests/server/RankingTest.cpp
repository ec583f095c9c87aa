#include "base/Random.h"
#include "base/TemporaryFolder.h"
#include "server/Realm.h"

#include <gmock/gmock.h>

/// Places come from sums that are kept; here they are counted one by one.
TEST(Rankings, EndlessPlacesAreCountedRight) {
    const TemporaryFolder folder;
    RealmFile file(folder);
    Random random(1);
    std::map<int64_t, int64_t> best;
    std::optional<EndlessRanking> ranking(std::in_place, file, 0);
    for (int i = 0; i < 600; ++i) {
        const int64_t uin = random.range(1, 200), score = random.range(0, i % 2 ? 90 : 100'000);
        ranking->add(5, uin, score);
        best[uin] = std::max(best[uin], score);
    }
    const auto check = [&] {
        for (const auto& [uin, score] : best) {
            const auto better = std::ranges::count_if(best, [&](const auto& other) {
                return std::pair(-other.second, other.first) < std::pair(-score, uin);
            });
            const EndlessRanking::Place place = ranking->place(5, uin);
            EXPECT_EQ(place.rank, better + 1) << score;
            EXPECT_EQ(place.total, int64_t(best.size()));
        }
    };
    check();
    ranking.reset();
    file.run("DROP TABLE endlessBlock"); // as if the server was started anew
    ranking.emplace(file, 0);
    check();
}
