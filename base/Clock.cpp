#include "base/Clock.h"

#include <chrono>
#include <ctime>

Calendar toCalendar(double time) {
    const auto whole = time_t(std::floor(time));
    tm t{};
    localtime_r(&whole, &t);
    return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec, t.tm_wday};
}

double fromCalendar(const Calendar& date) {
    tm t{};
    t.tm_year = date.year - 1900, t.tm_mon = date.month - 1, t.tm_mday = date.day;
    t.tm_hour = date.hour, t.tm_min = date.minute, t.tm_sec = date.second;
    t.tm_isdst = -1;
    return double(mktime(&t));
}

double Clock::now() const {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
