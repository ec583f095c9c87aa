#pragma once
#include "base/Clock.h"
#include "base/Random.h"
#include "server/Accounts.h"
#include "server/Orders.h"
#include "server/Rankings.h"
#include "server/Replies.h"

/// The one file in which everything is kept.
struct RealmFile : Database {
    explicit RealmFile(const std::filesystem::path& folder);
};

/// What all players share.
struct Realm {
    Realm(const std::filesystem::path& folder, const Settings& given, uint64_t seed)
        : settings(given), random(seed), file(folder) {}

    const Settings settings;
    int64_t now = 0; ///< when the request at work began
    Random random;

    RealmFile file;
    Accounts accounts{file, settings.computerPlayers};
    Replies replies{file};
    Orders orders{file};
    LevelRanking levelRanking{file};
    EndlessRanking endlessRanking{file, settings.computerPlayers};
    Ladder ladder{file, settings.computerPlayers};
    Statement feedback{file.prepare("INSERT INTO feedback (uin, time, feedback) VALUES (?, ?, ?)")};
};
