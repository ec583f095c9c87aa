#pragma once
#include "base/Std.h"

/// A date and time of day in the local calendar.
struct Calendar {
    int year, month, day; ///< month and day from 1
    int hour, minute, second;
    int weekday; ///< 0 is Sunday
};
Calendar toCalendar(double time);
/// Seconds since 1970 of a local date; days and hours beyond their range count on ("the 32nd").
double fromCalendar(const Calendar& date);

/// Tells the time. Program, server and tests each hand their own to whoever needs one.
class Clock {
public:
    virtual ~Clock() = default;
    /// Seconds since 1970 with their fraction.
    virtual double now() const;
    int64_t seconds() const { return int64_t(std::floor(now())); }
    Calendar calendar() const { return toCalendar(now()); }
};

/// Stands still until it is set.
class ManualClock : public Clock {
public:
    explicit ManualClock(double start = 1'700'000'000) : time(start) {}
    double now() const override { return time; }
    double time;
};
