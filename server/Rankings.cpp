#include "server/Rankings.h"

#include "server/Computers.h"

#include <ranges>

namespace {
std::vector<RankedScore> scores(Statement& statement) {
    std::vector<RankedScore> list;
    while (statement.next()) list.push_back({statement.integer(0), statement.integer(1)});
    return list;
}
}

LevelRanking::LevelRanking(Database& file)
    : mBest(file.prepare("SELECT uin, score FROM levelScore WHERE level = ? ORDER BY score DESC, uin")),
      mAdd(file.prepare("INSERT OR REPLACE INTO levelScore (level, uin, score) VALUES (?, ?, ?)")),
      mRemove(file.prepare("DELETE FROM levelScore WHERE level = ? AND uin = ?")) {}

std::vector<RankedScore> LevelRanking::best(int level) { return scores(mBest.bind(level)); }

void LevelRanking::add(int level, int64_t uin, int64_t score) {
    const std::vector<RankedScore> before = best(level);
    if (before.size() == 3 && score <= before[2].score) return;
    mAdd.bind(level, uin, score).run();
    if (const std::vector<RankedScore> after = best(level); after.size() > 3)
        mRemove.bind(level, after[3].uin).run();
}

EndlessRanking::EndlessRanking(Database& file, int computers)
    : mComputers(computers),
      mAdd(file.prepare("INSERT INTO endlessScore (week, uin, score) VALUES (?, ?, ?) "
                        "ON CONFLICT DO UPDATE SET score = max(score, excluded.score)")),
      mForget(file.prepare("DELETE FROM endlessScore WHERE week < ?")),
      mScore(file.prepare("SELECT score FROM endlessScore WHERE week = ? AND uin = ?")),
      mBetter(file.prepare("SELECT count(*) FROM endlessScore WHERE week = ?1 AND score >= ?2 "
                           "AND (score > ?2 OR uin < ?3)")),
      mCount(file.prepare("SELECT count(*) FROM endlessScore WHERE week = ?")),
      mBest(file.prepare(
          "SELECT uin, score FROM endlessScore WHERE week = ? ORDER BY score DESC, uin LIMIT ?")) {}

void EndlessRanking::add(int64_t week, int64_t uin, int64_t score) {
    mAdd.bind(week, uin, score).run();
    mForget.bind(week - 1).run(); // the last one is still to be paid
}

EndlessRanking::Place EndlessRanking::place(int64_t week, int64_t uin) {
    Place place{0, mCount.bind(week).number().value() + mComputers, 0};
    const std::optional<int64_t> score =
        uin <= mComputers ? computerScore(int(uin), mComputers) : mScore.bind(week, uin).number();
    if (!score) return place;
    const auto computers = std::views::iota(1, mComputers + 1);
    const auto worse = std::ranges::partition_point(
        computers, [&](int number) { return computerScore(number, mComputers) > *score; });
    place.score = *score;
    place.rank = 1 + (worse - computers.begin()) + mBetter.bind(week, *score, uin).number().value();
    return place;
}

std::vector<RankedScore> EndlessRanking::best(int64_t week, size_t count) {
    std::vector<RankedScore> best = scores(mBest.bind(week, int64_t(count)));
    for (int number = 1; number <= std::min(mComputers, int(count)); ++number)
        best.push_back({number, computerScore(number, mComputers)});
    std::ranges::stable_sort(best, std::greater(), &RankedScore::score);
    best.resize(std::min(best.size(), count));
    return best;
}

Ladder::Ladder(Database& file, int computers)
    : mLast(file.prepare("SELECT max(rank) FROM ladder")),
      mAt(file.prepare("SELECT uin FROM ladder WHERE rank = ?")),
      mRank(file.prepare("SELECT rank FROM ladder WHERE uin = ?")),
      mEnter(file.prepare("INSERT INTO ladder (uin, rank, evening, eveningRank) VALUES (?, ?, ?, 0)")),
      mMove(file.prepare("UPDATE ladder SET rank = ? WHERE uin = ?")),
      mSettle(
          file.prepare("UPDATE ladder SET evening = ?1, eveningRank = rank WHERE uin = ?2 AND evening < ?1")),
      mEvening(file.prepare("SELECT evening, eveningRank FROM ladder WHERE uin = ?")) {
    if (last()) return;
    Transaction transaction(file);
    for (int number = 1; number <= computers; ++number) mEnter.bind(number, number, 0).run();
    transaction.commit();
}

void Ladder::enter(int64_t uin, int64_t evening) { mEnter.bind(uin, last() + 1, evening).run(); }

void Ladder::swap(int64_t uin, int64_t other, int64_t evening) {
    // Until now both ranks were those of the last evening.
    settle(uin, evening);
    settle(other, evening);
    const int64_t mine = rank(uin), theirs = rank(other);
    mMove.bind(theirs, uin).run();
    mMove.bind(mine, other).run();
}

Ladder::Evening Ladder::lastEvening(int64_t uin, int64_t evening) {
    settle(uin, evening);
    if (!mEvening.bind(uin).next()) return {};
    const Evening found{mEvening.integer(0), mEvening.integer(1)};
    mEvening.bind();
    return found;
}
