#pragma once
#include "base/Std.h"

/// Asks the server about another player, and shows him with his heroes and what they wear. The portrait is an
/// address, or the number of a built-in one.
void showFriendInfo(int64_t uin, const std::string& avtar, int icon);
