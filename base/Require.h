#pragma once
#include "base/Text.h"

/// Throws the message, joined from texts and numbers, when something does not hold that always must:
///
///     require(grid, "no cell at ", x, ", ", y);
template <class... Parts> void require(bool holds, const Parts&... message) {
    if (!holds) throw std::logic_error(text(message...));
}
