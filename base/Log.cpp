/*
 * Writes log lines to the console or hands them to the function set by redirectLog(). One mutex
 * guards that function, the remembered lines and the output. The function runs with the mutex
 * held, so it must not log or redirect by itself.
 */
#include "base/Log.h"

#include <ctime>
#include <mutex>
#include <unordered_set>

namespace {
std::mutex mutex;
std::function<void(std::string_view)> redirected;
std::unordered_set<std::string> logged; ///< by writeLogOnce
}

void writeLog(std::string_view line) {
    std::lock_guard lock(mutex);
    if (redirected) return redirected(line);
    char date[40];
    const time_t now = time(nullptr);
    tm local{};
    strftime(date, sizeof date, "%a %b %e %H:%M:%S %Y", localtime_r(&now, &local));
    fprintf(stderr, "%s: %.*s\n", date, int(line.size()), line.data());
}

void writeLogOnce(const std::string& line) {
    {
        // Released before writeLog(), which locks the same mutex again.
        std::lock_guard lock(mutex);
        if (!logged.insert(line).second) return;
    }
    writeLog(line);
}

std::function<void(std::string_view)> redirectLog(std::function<void(std::string_view)> sink) {
    std::lock_guard lock(mutex);
    logged.clear(); // who listens from now on has heard nothing yet
    return std::exchange(redirected, std::move(sink));
}
