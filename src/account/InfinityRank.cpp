#include "src/account/InfinityRank.h"

#include "src/account/PlayerData.h"
#include "src/net/Endpoints.h"
#include "tables/Rules.h"

namespace {
struct Self {
    int score = field("score"), rank = field("rank"); ///< rank 0: none yet
    int total_number = field("total_number");
};
}

void InfinityRank::take(const Json& reply) {
    worldRank = read<std::vector<Entry>>(reply.at("top20"));
    const Self self = read<Self>(reply.at("self"));
    thisWeekHightScore = self.score;
    const int percent = self.rank ? int(100LL * self.rank / std::max(self.total_number, 1)) : 99;
    place =
        self.rank >= 1 && self.rank <= ENDLESS_BEST ? text(self.rank) : text(std::clamp(percent, 1, 99), '%');
}

InfinityRank::Entry InfinityRank::self(const PlayerData& player) const {
    return {.uin = server().Uin,
            .score = thisWeekHightScore,
            .avtar = server().thirdParty.extra("avtar"),
            .dis_name = player.playerName,
            .icon = player.playerIcon};
}
