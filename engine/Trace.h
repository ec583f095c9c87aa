#pragma once
#include <string>

/// Where this thread last threw an exception: a line for each function, the innermost first. Functions of the
/// standard library are left out.
std::string traceOfThrow();
