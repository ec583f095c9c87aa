#pragma once
#include "base/Json.h"

/// The week's best players of the endless mode, as far as the player knows. It is fetched once; from then on
/// only the player's own runs change it.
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
    int score = 0;
    bool isKnown() const { return !place.empty(); }
    Entry self() const;

    /// Best score of the week in this login.
    int thisWeekHightScore = 0;

    void take(const Json& reply);
    /// A run of the player has ended. Of equal scores his comes first.
    void updateMyWorldRank(int newScore);
};
