/*
 * Keeps three kinds of ranking in the database: a short list for each level, weekly endless
 * scores, and a ladder where each legion holds one rank. Endless scores are also counted in blocks
 * in a temporary table, which is built from the stored scores at the start and must change
 * together with them. Computer players have no rows among the endless scores, as theirs are
 * calculated and merged in when asked for; in the ladder they have rows like accounts.
 */
#include "server/Rankings.h"

#include "server/Computers.h"

#include <bit>
#include <ranges>

namespace {
// Expects a statement that is already bound and selects uin and score in this order.
std::vector<RankedScore> scores(Statement& statement) {
    std::vector<RankedScore> list;
    while (statement.next()) list.push_back({statement.integer(0), statement.integer(1)});
    return list;
}

// Holds the scores from first up to, but not including, end.
struct ScoreBlock {
    int64_t first, end;
};
// Keeps the six leading bits and clears the rest. 1000 has ten bits, so the size is 1 << 4 = 16
// and the block runs from 992 to 1008. Below 64 each score is a block of its own. Scores must not
// be negative.
ScoreBlock blockOf(int64_t score) {
    const int64_t size = int64_t(1) << std::max(0, int(std::bit_width(uint64_t(score))) - 6);
    const int64_t first = score / size * size;
    return {first, first + size};
}
}

LevelRanking::LevelRanking(Database& file)
    : mBest(file.prepare("SELECT uin, score FROM levelScore WHERE level = ? ORDER BY score DESC, uin")),
      mAdd(file.prepare("INSERT OR REPLACE INTO levelScore (level, uin, score) VALUES (?, ?, ?)")),
      mRemove(file.prepare("DELETE FROM levelScore WHERE level = ? AND uin = ?")) {}

// Has no limit of its own: the list is short because add() removes the fourth.
std::vector<RankedScore> LevelRanking::best(int level) { return scores(mBest.bind(level)); }

void LevelRanking::add(int level, int64_t uin, int64_t score) {
    const std::vector<RankedScore> before = best(level);
    // With three kept, a tie with the third is not enough: after 90, 80, 70 another 70 is dropped.
    if (before.size() == 3 && score <= before[2].score) return;
    mAdd.bind(level, uin, score).run();
    // Only an account that was not in the list makes it four long; one that was there has replaced
    // its own row.
    if (const std::vector<RankedScore> after = best(level); after.size() > 3)
        mRemove.bind(level, after[3].uin).run();
}

/// Of those that are kept. Only the last two are needed, but a clock that was wrong for a while has made
/// others.
constexpr const char* OLDEST_WEEK =
    "(SELECT week FROM endlessBlock GROUP BY week ORDER BY week DESC LIMIT 1 OFFSET 4)";

/// They live as long as the connection, and are taken back with everything else that is.
EndlessRanking::Blocks::Blocks(Database& file) {
    file.run(R"(
CREATE TEMP TABLE endlessBlock (
    week INTEGER, first INTEGER, -- lowest score
    players INTEGER,
    PRIMARY KEY (week, first)
) WITHOUT ROWID)");
    // Counted in memory first, so that each block is written once and not once for each player.
    std::map<std::pair<int64_t, int64_t>, int64_t> blocks;
    Statement all = file.prepare("SELECT week, score FROM endlessScore");
    while (all.next()) ++blocks[{all.integer(0), blockOf(all.integer(1)).first}];
    Statement add = file.prepare("INSERT INTO endlessBlock VALUES (?, ?, ?)");
    for (const auto& [block, players] : blocks) add.bind(block.first, block.second, players).run();
}

// mBlocks is declared before the statements and so is built first: they name endlessBlock, and
// preparing them would fail without that table.
EndlessRanking::EndlessRanking(Database& file, int computers)
    : mComputers(computers), mBlocks(file),
      mAdd(file.prepare("INSERT OR REPLACE INTO endlessScore (week, uin, score) VALUES (?, ?, ?)")),
      mForget(file.prepare(text("DELETE FROM endlessScore WHERE week < ", OLDEST_WEEK).c_str())),
      mForgetBlocks(file.prepare(text("DELETE FROM endlessBlock WHERE week < ", OLDEST_WEEK).c_str())),
      mScore(file.prepare("SELECT score FROM endlessScore WHERE week = ? AND uin = ?")),
      mGrow(file.prepare("INSERT INTO endlessBlock VALUES (?, ?, ?) "
                         "ON CONFLICT DO UPDATE SET players = players + excluded.players")),
      mBetter(file.prepare(
          "SELECT (SELECT coalesce(sum(players), 0) FROM endlessBlock WHERE week = ?1 AND first >= ?4) "
          "+ (SELECT count(*) FROM endlessScore WHERE week = ?1 AND score >= ?2 AND score < ?4 "
          "AND (score > ?2 OR uin < ?3))")),
      mCount(file.prepare("SELECT coalesce(sum(players), 0) FROM endlessBlock WHERE week = ?")),
      mBest(file.prepare(
          "SELECT uin, score FROM endlessScore WHERE week = ? ORDER BY score DESC, uin LIMIT ?")) {}

void EndlessRanking::add(int64_t week, int64_t uin, int64_t score) {
    // Read before mAdd replaces the row, since the old score tells which block the player leaves.
    const std::optional<int64_t> before = mScore.bind(week, uin).number();
    // Only a better score changes anything; an equal one would move nobody.
    if (before && *before >= score) return;
    // The player moves from one block to the other, which keeps the sum at one for each player.
    // Going from 1000 to 1010 takes one from block 992 and adds one to block 1008.
    if (before) mGrow.bind(week, blockOf(*before).first, -1).run();
    mGrow.bind(week, blockOf(score).first, 1).run();
    mAdd.bind(week, uin, score).run();
    // Both deletions keep the five newest weeks that have blocks. With fewer than five the inner
    // query gives NULL, the comparison is not true for any row, and nothing goes.
    mForget.run();
    mForgetBlocks.run();
}

// Without a score this week the rank stays 0, but the total is still given, computer players
// included.
EndlessRanking::Place EndlessRanking::place(int64_t week, int64_t uin) {
    Place place{0, mCount.bind(week).number().value() + mComputers, 0};
    const std::optional<int64_t> score =
        uin <= mComputers ? computerScore(int(uin), mComputers) : mScore.bind(week, uin).number();
    if (!score) return place;
    const auto computers = std::views::iota(1, mComputers + 1);
    // A binary search, which works because computer scores never rise with the number. It finds
    // the first computer player that is not better than this score.
    const auto worse = std::ranges::partition_point(
        computers, [&](int number) { return computerScore(number, mComputers) > *score; });
    place.score = *score;
    // One more than the number of those who are better. For a score of 1000 the blocks from 1008
    // on are summed, and only the scores from 1000 to 1007 are counted row by row; among equal
    // accounts the lower uin comes first. Computer players with an equal score do not count as
    // better.
    place.rank = 1 + (worse - computers.begin())
                 + mBetter.bind(week, *score, uin, blockOf(*score).end).number().value();
    return place;
}

std::vector<RankedScore> EndlessRanking::best(int64_t week, size_t count) {
    std::vector<RankedScore> best = scores(mBest.bind(week, int64_t(count)));
    // The first numbers are the best ones, so more than count of them could not get into the list.
    for (int number = 1; number <= std::min(mComputers, int(count)); ++number)
        best.push_back({number, computerScore(number, mComputers)});
    // Stable, so accounts stay ahead of computer players with the same score.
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
      mSettle(file.prepare(
          "UPDATE ladder SET evening = ?1, eveningRank = rank WHERE uin = ?2 AND evening <> ?1")),
      mEvening(file.prepare("SELECT evening, eveningRank FROM ladder WHERE uin = ?")) {
    // The settings may have changed how many computer players there are.
    Statement count = file.prepare("SELECT count(*) FROM ladder WHERE uin < ?");
    const int64_t before = count.bind(FIRST_ACCOUNT).number().value();
    // Accounts below FIRST_ACCOUNT are computer players, numbered without gaps, so their count
    // alone tells whether something must change.
    if (before == computers) return;
    // Until the commit the ranks have gaps, which must not stay in the file if a step fails.
    Transaction transaction(file);
    file.prepare("DELETE FROM ladder WHERE uin > ? AND uin < ?").bind(computers, FIRST_ACCOUNT).run();
    std::vector<int64_t> players;
    Statement all = file.prepare("SELECT uin FROM ladder ORDER BY rank");
    while (all.next()) players.push_back(all.integer(0));
    // Closes the gaps and keeps the order: if ranks 1, 3 and 5 are left, they become 1, 2 and 3.
    for (size_t i = 0; i < players.size(); ++i) mMove.bind(int64_t(i) + 1, players[i]).run();
    // Runs only when there are more than before; the new ones start behind the last legion,
    // accounts included.
    for (int64_t number = before + 1; number <= computers; ++number) enter(number, 0);
    transaction.commit();
}

// The evening is stored with rank 0, so a newcomer has no rank to be paid for it. settle() leaves
// the row alone until a different evening comes.
void Ladder::enter(int64_t uin, int64_t evening) { mEnter.bind(uin, last() + 1, evening).run(); }

// settle() writes only once for an evening, so the first swap after it fixes the rank to be paid
// and later swaps do not alter it.
void Ladder::swap(int64_t uin, int64_t other, int64_t evening) {
    // Until now both ranks were those of the last evening.
    settle(uin, evening);
    settle(other, evening);
    // Both ranks are read before either is written; after the first move the two legions share
    // one.
    const int64_t mine = rank(uin), theirs = rank(other);
    mMove.bind(theirs, uin).run();
    mMove.bind(mine, other).run();
}

Ladder::Evening Ladder::lastEvening(int64_t uin, int64_t evening) {
    // A legion that has not swapped since then still holds its evening rank as its current one, so
    // it is settled now. Who is not in the ladder gets zeros.
    settle(uin, evening);
    if (!mEvening.bind(uin).next()) return {};
    const Evening found{mEvening.integer(0), mEvening.integer(1)};
    // The columns are copied before the statement is bound again; a SELECT left standing on its
    // row would keep a read open in SQLite.
    mEvening.bind();
    return found;
}
