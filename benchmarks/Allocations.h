#pragma once
#include <cstddef>

/// How often memory was taken since the program began.
std::size_t allocations();
