#pragma once
#include "base/Json.h"

/// The week's best players of the endless mode, as the server has told last.
struct InfinityRank {
    struct Entry {
        int64_t uin = field("uin");
        int score = field("score");
        std::string avtar = field("avtar", ""), dis_name = field("dis_name", "");
        int icon = field("icon", 1);
    };
    std::vector<Entry> worldRank; ///< at most 20, the best first; the player may be among them

    /// The player's own place: "7", or beyond the best the part of all players that are as good, "12%".
    std::string place;
    bool isKnown() const { return !place.empty(); }
    int thisWeekHightScore = 0; ///< the player's own; a better run raises it before the server tells
    /// How the player stands on the list.
    Entry self(const struct PlayerData& player) const;

    void take(const Json& reply);
};
