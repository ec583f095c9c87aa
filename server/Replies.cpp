#include "server/Replies.h"

namespace {
constexpr int64_t SLOTS = 64;
}

Replies::Replies(Database& file)
    : mFind(file.prepare("SELECT counter, digest, reply FROM reply WHERE uin = ? AND slot = ?")),
      mAdd(file.prepare(
          "INSERT OR REPLACE INTO reply (uin, slot, counter, digest, reply) VALUES (?, ?, ?, ?, ?)")),
      mClear(file.prepare("DELETE FROM reply WHERE uin = ?")) {}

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

void Replies::add(int64_t uin, int64_t counter, const Reply& reply) {
    mAdd.bind(uin, counter % SLOTS, counter, reply.digest, reply.text).run();
}
