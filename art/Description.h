#pragma once
#include "base/Std.h"

#include <filesystem>

/// A line of a description: its words, and the lines that are indented below it. "#" at the beginning of a
/// word begins a comment, unless a colour follows ("#ff8800").
struct Line {
    std::vector<std::string> words;
    std::vector<Line> below;
    std::string place; ///< file and line number

    /// The word, or an error that names the place.
    const std::string& word(size_t i) const;
    double number(size_t i) const;
    [[noreturn]] void fail(std::string_view message) const;
};

std::vector<Line> readDescription(const std::filesystem::path& file);

/// Every text that "Basic{,_LT,_LB}" stands for: all, in order.
std::vector<std::string> unfold(const std::string& pattern);
