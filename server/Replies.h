#pragma once
#include "base/Sqlite.h"

/// The last replies of each session, for requests that come again because the reply was lost. Requests carry
/// a counter that only grows; a reply stays until the one that comes 64 later takes its slot.
class Replies {
public:
    explicit Replies(Database& file);

    struct Reply {
        std::string digest; ///< of the request
        std::string text;
    };
    /// Nothing for a new request. An empty one when the request is so old that nobody can tell whether it
    /// came before.
    std::optional<Reply> find(int64_t uin, int64_t counter);
    /// The day is remembered as that of the last one.
    void add(int64_t uin, int64_t counter, const Reply& reply, int64_t day);
    /// At the end of a session.
    void clear(int64_t uin) {
        mClear.bind(uin).run();
        mClearDay.bind(uin).run();
    }
    /// Some of the accounts that are silent for the longest time: others have had their last reply on seven
    /// different days since.
    std::vector<int64_t> longSilent();

private:
    Statement mFind, mAdd, mSetDay, mClear, mClearDay, mSilent;
};
