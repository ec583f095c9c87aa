#include "src/account/InfinityRank.h"

#include "src/account/PlayerAccount.h"
#include "src/net/Endpoints.h"

namespace {
constexpr int BEST = 20;

struct Self {
    int score = field("score"), rank = field("rank"); ///< rank 0: none yet
    int total_number = field("total_number");
};
}

void InfinityRank::take(const Json& reply) {
    worldRank = read<std::vector<Entry>>(reply.at("top20"));
    const Self self = read<Self>(reply.at("self"));
    score = self.score;
    const int percent = self.rank ? int(100LL * self.rank / std::max(self.total_number, 1)) : 99;
    place = self.rank >= 1 && self.rank <= BEST ? text(self.rank) : text(std::clamp(percent, 1, 99), '%');
}

InfinityRank::Entry InfinityRank::self() const {
    return {.uin = server().Uin,
            .score = score,
            .avtar = server().thirdParty.extra("avtar"),
            .dis_name = account().player.playerName,
            .icon = account().player.playerIcon};
}

void InfinityRank::updateMyWorldRank(int newScore) {
    if (!isKnown() || newScore <= score) return;
    score = newScore;
    const auto better =
        std::ranges::find_if(worldRank, [=](const Entry& each) { return each.score <= newScore; });
    if (better == worldRank.end() && std::ssize(worldRank) >= BEST) return;
    const auto rank = better - worldRank.begin();
    std::erase_if(worldRank, [](const Entry& each) { return each.uin == server().Uin; });
    worldRank.insert(worldRank.begin() + rank, self());
    if (worldRank.size() > BEST) worldRank.pop_back();
    place = text(rank + 1);
}
