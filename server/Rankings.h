#pragma once
#include "base/Sqlite.h"

/// Who is how good. Where every rank needs an owner, computer players fill the places; they are numbered from
/// 1, the best.

struct RankedScore {
    int64_t uin, score;
};

/// The three best accounts of each level.
class LevelRanking {
public:
    explicit LevelRanking(Database& file);
    void add(int level, int64_t uin, int64_t score);
    std::vector<RankedScore> best(int level);

private:
    Statement mBest, mAdd, mRemove;
};

/// The best scores in endless battles, week by week.
///
/// A place is found by counting the better ones. So that nobody has to count them all, scores that begin with
/// the same six bits are a block, whose size is known: some 180 blocks hold any number of players.
class EndlessRanking {
public:
    EndlessRanking(Database& file, int computers);
    void add(int64_t week, int64_t uin, int64_t score);

    struct Place {
        int64_t rank = 0; ///< 0 is none
        int64_t total, score = 0;
        /// The part of all players that are as good, as the game shows it.
        int percent() const { return std::max(1, int(100 * rank / total)); }
    };
    Place place(int64_t week, int64_t uin);
    std::vector<RankedScore> best(int64_t week, size_t count);

private:
    const int mComputers;
    const struct Blocks { explicit Blocks(Database& file); } mBlocks;
    Statement mAdd, mForget, mForgetBlocks, mScore, mGrow, mBetter, mCount, mBest;
};

/// The ranks of the legions, from 1 on. Whoever is new gets the last one.
class Ladder {
public:
    Ladder(Database& file, int computers);

    int64_t last() { return mLast.bind().number().value_or(0); }
    int64_t at(int64_t rank) { return mAt.bind(rank).number().value(); }
    /// 0 for none.
    int64_t rank(int64_t uin) { return mRank.bind(uin).number().value_or(0); }

    /// Ranks are paid as they stand in the evening, which is given by its number.
    void enter(int64_t uin, int64_t evening);
    void swap(int64_t uin, int64_t other, int64_t evening);
    struct Evening {
        int64_t number, rank; ///< rank 0 is none
    };
    /// The last evening up to this one, and the rank that the legion had.
    Evening lastEvening(int64_t uin, int64_t evening);

private:
    void settle(int64_t uin, int64_t evening) { mSettle.bind(evening, uin).run(); }

    Statement mLast, mAt, mRank, mEnter, mMove, mSettle, mEvening;
};
