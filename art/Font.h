#pragma once
#include "base/Std.h"

/// One font out of a collection file, as a file of its own.
std::string fontFrom(const std::string& collection, const std::string& family);
