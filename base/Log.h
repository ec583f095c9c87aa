#pragma once
#include "base/Text.h"

/// Writes one line to the console, the date and time in front.
void writeLog(std::string_view line);
void writeLogOnce(const std::string& line);

/// Logs texts and numbers, separated by tabs.
template <class First, class... Rest> void logLine(const First& first, const Rest&... rest) {
    std::string line = text(first);
    (line.append(1, '\t').append(text(rest)), ...);
    writeLog(line);
}

/// The same, but a line that has been logged so before is left out; for what is missing and asked for at
/// every turn.
template <class First, class... Rest> void logOnce(const First& first, const Rest&... rest) {
    std::string line = text(first);
    (line.append(1, '\t').append(text(rest)), ...);
    writeLogOnce(line);
}

/// Sends every log line to this function instead, for tests and tools; returns the one before.
/// An empty function means the console.
std::function<void(std::string_view)> redirectLog(std::function<void(std::string_view)> sink);
