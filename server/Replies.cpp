/*
 * Stores replies in a ring of slots for each account, so that a repeated request can be answered
 * without being carried out again. find() comes before the work and add() after it. The day of the
 * last reply is kept beside them, and longSilent() picks from it the accounts whose replies can be
 * cleared.
 */
#include "server/Replies.h"

namespace {
// Counters 5 and 69 share slot 5, so the later one replaces the earlier.
constexpr int64_t SLOTS = 64;

/// A clock that was wrong for a while has made one more day, and not all others old.
constexpr const char* SILENT = R"(
WITH RECURSIVE played(day, number) AS (
    SELECT max(day), 1 FROM replyDay
    UNION ALL SELECT (SELECT max(day) FROM replyDay WHERE day < played.day), number + 1 FROM played WHERE number < 7
)
SELECT uin FROM replyDay WHERE day < (SELECT min(day) FROM played) LIMIT 5)";
}

Replies::Replies(Database& file)
    : mFind(file.prepare("SELECT counter, digest, reply FROM reply WHERE uin = ? AND slot = ?")),
      mAdd(file.prepare(
          "INSERT OR REPLACE INTO reply (uin, slot, counter, digest, reply) VALUES (?, ?, ?, ?, ?)")),
      mSetDay(file.prepare("INSERT INTO replyDay (uin, day) VALUES (?, ?) "
                           "ON CONFLICT DO UPDATE SET day = excluded.day WHERE day <> excluded.day")),
      mClear(file.prepare("DELETE FROM reply WHERE uin = ?")),
      mClearDay(file.prepare("DELETE FROM replyDay WHERE uin = ?")), mSilent(file.prepare(SILENT)) {}

// The kept counter decides. If it is equal, this is a repetition and the reply comes back; if it
// is lower, the request is new and nothing is returned; if it is higher, as with 69 kept and 5
// asked for, the reply was overwritten and an empty one says so.
std::optional<Replies::Reply> Replies::find(int64_t uin, int64_t counter) {
    std::optional<Reply> reply;
    mFind.bind(uin, counter % SLOTS);
    while (mFind.next()) {
        const int64_t kept = mFind.integer(0);
        if (kept == counter) reply = Reply{mFind.text(1), mFind.text(2)};
        if (kept > counter) reply.emplace();
    }
    return reply;
}

void Replies::add(int64_t uin, int64_t counter, const Reply& reply, int64_t day) {
    mAdd.bind(uin, counter % SLOTS, counter, reply.digest, reply.text).run();
    // Writes the day only when it differs, so most replies of a busy day leave this row alone.
    mSetDay.bind(uin, day).run();
}

// Gives five accounts at most in one call. While replies fall on seven different days or fewer,
// nobody is silent for long enough and the list is empty.
std::vector<int64_t> Replies::longSilent() {
    std::vector<int64_t> silent;
    mSilent.bind();
    while (mSilent.next()) silent.push_back(mSilent.integer(0));
    return silent;
}
