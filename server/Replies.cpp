#include "server/Replies.h"

namespace {
constexpr int KEPT = 64;
}

Replies::Replies(Database& file)
    : mFind(file.prepare("SELECT digest, reply FROM reply WHERE uin = ? AND counter = ?")),
      mRecent(file.prepare("SELECT counter FROM reply WHERE uin = ? ORDER BY counter DESC LIMIT 1 OFFSET ?")),
      mAdd(file.prepare("INSERT INTO reply (uin, counter, digest, reply) VALUES (?, ?, ?, ?)")),
      mTrim(file.prepare("DELETE FROM reply WHERE uin = ? AND counter < ?")),
      mClear(file.prepare("DELETE FROM reply WHERE uin = ?")) {}

std::optional<Replies::Reply> Replies::find(int64_t uin, int64_t counter) {
    if (counter > mRecent.bind(uin, 0).number().value_or(-1)) return {};
    std::optional<Reply> reply;
    mFind.bind(uin, counter);
    while (mFind.next()) reply = Reply{mFind.text(0), mFind.text(1)};
    if (!reply && counter < mRecent.bind(uin, KEPT - 1).number().value_or(0)) reply.emplace();
    return reply;
}

void Replies::add(int64_t uin, int64_t counter, const Reply& reply) {
    mAdd.bind(uin, counter, reply.digest, reply.text).run();
    if (counter % 16) return; // now and then is enough
    if (const auto oldest = mRecent.bind(uin, KEPT - 1).number()) mTrim.bind(uin, *oldest).run();
}
