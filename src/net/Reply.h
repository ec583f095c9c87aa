#pragma once
#include "base/Json.h"

/// How a request ended: with the data of the reply, or with the key of the message that says what went wrong.
struct Reply {
    Json data = {};         ///< null when the reply has none
    std::string error = {}; ///< empty when all went well
    explicit operator bool() const { return error.empty(); }
};
