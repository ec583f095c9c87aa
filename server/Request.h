#pragma once
#include "base/Std.h"

/// A request to the game server carries the digest of its text, and a counter if it must not happen twice:
///
///     session_id=0a1b2c3d&tollgate_id=1&sign=74fc28361cf526075d3b135486ba649d&ts=1700000001
///
/// One without fields is only the session.
struct SignedRequest {
    std::string_view text, digest;
    std::optional<int64_t> counter;
};
/// Nothing when the digest is missing or wrong, or something else is broken.
std::optional<SignedRequest> parseRequest(std::string_view body);

/// The values of a request by name.
using Fields = std::map<std::string_view, std::string_view>;

/// Values are sent as they are and may hold "&" and "=": one runs to the next "&" that is followed by one of
/// these names and "=".
Fields splitFields(std::string_view text, const std::vector<const char*>& names);
