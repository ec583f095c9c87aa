#pragma once
#include "base/Sqlite.h"

/// The replies of the sessions, for requests that come again because the reply was lost. Requests carry a
/// counter that only grows.
class Replies {
public:
    explicit Replies(Database& file);

    struct Reply {
        std::string digest; ///< of the request
        std::string text;
    };
    std::optional<Reply> find(int64_t uin, int64_t counter);
    /// Whether the request is older than all that are kept, so that nobody can tell if it came before.
    bool isForgotten(int64_t uin, int64_t counter);
    void add(int64_t uin, int64_t counter, const Reply& reply);
    /// At the end of a session.
    void clear(int64_t uin) { mClear.bind(uin).run(); }

private:
    Statement mFind, mOldest, mAdd, mTrim, mClear;
};
