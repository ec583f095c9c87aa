/*
 * Opens the data folder and prepares each request. Realm's members are built in the order of their
 * declaration, and that order counts: the lock comes before the database is opened, and the tables
 * are made before the stores prepare statements on them. After that begin() sets the time which
 * the rest of a request works with.
 */
#include "server/Realm.h"

#include "server/Turns.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// The lock belongs to the open descriptor, so it lasts as long as this object. O_CLOEXEC keeps
// programs started from here from inheriting it and holding it longer.
FolderLock::FolderLock(const std::filesystem::path& folder)
    : mFile(open((folder / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600)) {
    if (mFile < 0) throw std::runtime_error(text("cannot write to ", folder.string(), ": ", strerror(errno)));
    // LOCK_NB makes a second server fail at once instead of waiting for the first to end.
    if (flock(mFile, LOCK_EX | LOCK_NB) != 0) {
        // No destructor runs for an object whose constructor throws, so the descriptor is closed
        // here.
        close(mFile);
        throw FolderInUse(text("another server works in ", folder.string()));
    }
}

// Closing gives up the lock, as the system also does when the process dies. The file stays, since
// its presence alone means nothing.
FolderLock::~FolderLock() { close(mFile); }

namespace {
/// Nobody else on the machine may read it; files that the database adds beside it follow suit.
std::string ownFile(const std::filesystem::path& path) {
    // Made before SQLite opens it, so it never exists with wider rights. The mode counts only for
    // a new file, therefore the rights of an old one are set afterwards.
    close(open(path.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600));
    std::filesystem::permissions(path,
                                 std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    return path;
}
}

RealmFile::RealmFile(const std::filesystem::path& folder) : Database(ownFile(folder / "accounts.sqlite")) {
    // Runs at each start, so each step must bear repetition. The INSERT gives accounts with kept
    // replies the current day, but only while replyDay is empty. The condition of paidPurchase
    // matches the query in Orders, which lets SQLite use that index. ladderRank is not unique,
    // because a swap puts two legions on one rank for a moment.
    run(R"(
CREATE TABLE IF NOT EXISTS account (
    uin INTEGER PRIMARY KEY,
    identity TEXT UNIQUE, -- the device or the platform's user
    name TEXT UNIQUE,
    token TEXT, tokenEnd INTEGER,
    session TEXT UNIQUE,
    data TEXT -- all the rest as JSON
);
CREATE TABLE IF NOT EXISTS reply (
    uin INTEGER, slot INTEGER, counter INTEGER, digest TEXT, reply TEXT,
    PRIMARY KEY (uin, slot)
);
CREATE TABLE IF NOT EXISTS replyDay (uin INTEGER PRIMARY KEY, day INTEGER); -- when the last one was kept
CREATE INDEX IF NOT EXISTS replyDayOrder ON replyDay (day);
INSERT INTO replyDay SELECT DISTINCT uin, strftime('%s') / 86400 FROM reply
    WHERE NOT EXISTS (SELECT 1 FROM replyDay);
CREATE TABLE IF NOT EXISTS purchase (
    number TEXT PRIMARY KEY, uin INTEGER, goods TEXT,
    paid INTEGER, -- set by whoever takes the money
    delivered INTEGER
);
CREATE TABLE IF NOT EXISTS delivery (number TEXT PRIMARY KEY, prizes TEXT); -- what a purchase has brought
CREATE INDEX IF NOT EXISTS paidPurchase ON purchase (uin) WHERE paid AND NOT delivered;
CREATE TABLE IF NOT EXISTS levelScore (
    level INTEGER, uin INTEGER, score INTEGER,
    PRIMARY KEY (level, uin)
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS endlessScore (
    week INTEGER, uin INTEGER, score INTEGER,
    PRIMARY KEY (week, uin)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS endlessOrder ON endlessScore (week, score DESC, uin);
CREATE TABLE IF NOT EXISTS ladder (
    uin INTEGER PRIMARY KEY, rank INTEGER,
    evening INTEGER, eveningRank INTEGER -- the rank that is paid
);
CREATE INDEX IF NOT EXISTS ladderRank ON ladder (rank);
CREATE TABLE IF NOT EXISTS feedback (uin INTEGER, time INTEGER, feedback TEXT);
)");
}

// Must run before anything reads the time or accounts. mTables starts as null, so the first call
// forgets accounts as well; later ones do so only when tables() returns another address.
void Realm::begin(int64_t time) {
    now = time;
    today = dayNumber(time, MIDNIGHT);
    // An update may have replaced the tables, and accounts are read by them.
    if (std::exchange(mTables, &tables()) != &tables()) accounts.forget();
}
