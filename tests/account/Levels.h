#pragma once
#include "base/Json.h"
#include "src/account/PlayerAccount.h"

/// Wins the levels from the first to the last with so many stars; three plays of each are left.
inline void winLevels(int first, int last, int stars = 1) {
    Json records = Json::array();
    for (int id = first; id <= last; ++id)
        records.push_back({{"id", id},
                           {"max_score", 100},
                           {"max_star", stars},
                           {"star_seq", {0, int(stars < 2), int(stars < 3)}},
                           {"remain_times", 3},
                           {"addition_times", 3}});
    account().tollgate.update(records);
}
inline void winLevel(int level) { winLevels(level, level); }
