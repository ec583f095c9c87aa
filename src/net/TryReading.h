#pragma once
#include "base/Std.h"

/// Runs what reads a reply or a part of it. Replies come from outside: what does not fit is logged and left
/// out, and the answer is false.
bool tryReading(std::string_view part, const std::function<void()>& reader);
