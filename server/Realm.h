#pragma once
#include "base/Clock.h"
#include "base/Random.h"
#include "server/Accounts.h"
#include "server/Orders.h"
#include "server/Rankings.h"
#include "server/Replies.h"

/// Thrown where another server works already.
struct FolderInUse : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Keeps a second server out of the folder: the two would overwrite each other's accounts.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int mFile;
};

/// The one file in which everything is kept.
struct RealmFile : Database {
    explicit RealmFile(const std::filesystem::path& folder);
};

/// Ends with everything as it was at the beginning, or keeps it.
struct AttemptStatements {
    explicit AttemptStatements(Database& file)
        : begin(file.prepare("SAVEPOINT attempt")), undo(file.prepare("ROLLBACK TO attempt")),
          end(file.prepare("RELEASE attempt")) {}
    Statement begin, undo, end;
};

/// What all players share.
struct Realm {
    Realm(const std::filesystem::path& folder, const Settings& given, uint64_t seed)
        : settings(given), random(seed), lock(folder), file(folder) {}

    /// Called before each request.
    void begin(int64_t time);

    const Settings settings;
    int64_t now = 0;   ///< when the request at work began
    int64_t today = 0; ///< number of the day
    Random random;

    const FolderLock lock;
    RealmFile file;
    Accounts accounts{file, settings.computerPlayers, settings.language};
    Replies replies{file};
    Orders orders{file};
    LevelRanking levelRanking{file};
    EndlessRanking endlessRanking{file, settings.computerPlayers};
    Ladder ladder{file, settings.computerPlayers};
    AttemptStatements attempt{file};
    Statement feedback{file.prepare("INSERT INTO feedback (uin, time, feedback) VALUES (?, ?, ?)")};

private:
    const Tables* mTables = nullptr;
};
