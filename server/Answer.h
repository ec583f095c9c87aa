#pragma once
#include "base/Std.h"

struct Realm;

struct Answer {
    std::string text;
    int64_t uin = 0;               ///< whose request it was; 0 when nobody knows
    const char* refusal = nullptr; ///< key of the hint
};
Answer refuse(const char* key, int64_t uin = 0);

/// Carries out one request: "enter_tollgate" and its body. Afterwards all that it changes is in the realm's
/// file, or nothing.
Answer answer(Realm& realm, const std::string& endpoint, const std::string& body);
