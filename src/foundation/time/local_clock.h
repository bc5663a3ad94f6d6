#pragma once

#include <array>
#include <cstdint>

#include "foundation/core/time_unit.h"
#include "foundation/time/day_number.h"

namespace foundation {

struct TimeZone;

// The moment of a year at which daylight saving starts or ends.
struct DaylightRule {
  std::int16_t month;      // 13: the month that was usual in Europe in that year
  std::int16_t week;       // 1 to 4; 5 is the last one of the month
  std::int16_t dayOfWeek;  // 1 Monday to 7 Sunday
  std::int16_t hour;       // by the clocks that people read before the change
  std::int16_t minute;
};

// Turns times, which are seconds counted from the time origin, into local dates and hours, and
// back. A plain value: whoever needs other rules for a while changes a copy.
class LocalClock {
 public:
  LocalClock();

  // The count of a local day and time of day. Where the clocks skip 2:30 it is that of 3:30; where
  // they show it twice, of the second time. Days that 32 bits do not reach become the first or last
  // that they do; day 0 gives 0.
  Seconds secondsAt(DayNumber day, int hour = 0, int minute = 0, int second = 0) const;
  // The first moment of a day at which the clocks show a time of day or, where they skip it, a
  // later one. Days are limited in the same way.
  Seconds firstMomentAt(DayNumber day, Seconds timeOfDay) const;
  Seconds startOfDay(DayNumber day) const { return firstMomentAt(day, 0); }
  // Without the correction for daylight saving.
  Seconds getSecondsAtHour(DayNumber day, int hour) const;

  // Local seconds since the time origin: modulo 86400 they are the time of day.
  Seconds getLocalSeconds(Seconds time) const;
  DayNumber dayOf(Seconds time) const;  // 0 for time 0
  int getHour(Seconds time) const { return static_cast<int>(getLocalSeconds(time) % 86400 / 3600); }
  int getMinute(Seconds time) const { return static_cast<int>(getLocalSeconds(time) % 3600 / 60); }

  // The start of the `count` units that hold a time, counted from year 0, January, or the first
  // week. Days and shorter units are counted in plain seconds, not in local ones; quarters leave
  // the time unchanged.
  Seconds truncateToUnit(Seconds time, int count, TimeUnit unit) const;

  bool isDaylightSavingTime(Seconds time) const;
  // Since daylight saving started; −1 outside it.
  std::int32_t getDaylightSavingSeconds(Seconds time) const;

  // The year that the count starts with. A change forgets the moments that were set.
  void setTimeOrigin(int year);
  int getOriginYear() const { return originYear_; }
  int getLastYear() const { return originYear_ + static_cast<int>(years_.size()) - 1; }
  DayNumber getOriginDayNumber() const { return originDay_; }
  DayNumber getLastDayNumber() const { return originDay_ + 49709; }  // the last one in 32 bits

  const DaylightRule& daylightStart() const { return startRule_; }
  const DaylightRule& daylightEnd() const { return endRule_; }
  void setDaylightRules(const DaylightRule& start, const DaylightRule& end);
  // Takes rules and biases from a time zone, and forgets the moments that were set.
  void setTimeZone(const TimeZone& zone);

  // Daylight saving of one year, in seconds of standard time: the moment that was set, else the
  // one of the rule; 0 in a zone without daylight saving. When the start lies behind the end, the
  // period spans the new year. Years outside the count cannot be set; 0 returns to the rule.
  Seconds getDaylightSavingStart(int year) const;
  Seconds getDaylightSavingEnd(int year) const;
  void setDstStart(int year, Seconds moment);
  void setDstEnd(int year, Seconds moment);

  bool daylightSaving = true;
  std::int32_t daylightBias = -60;  // minutes; 0: the zone has no daylight saving
  std::int32_t timeZoneBias = 60;   // minutes
  std::int32_t offset = 0;          // seconds that local time is ahead of the count
  WeekRule weeks;

 private:
  // Moments in seconds of standard time since the origin; 0 is none.
  struct Moments {
    Seconds start = 0;
    Seconds end = 0;
  };
  struct Year {
    Seconds firstSecond = 0;
    Moments set;        // for this year alone
    Moments effective;  // those, else the ones of the rules
  };
  void applyRules();
  Seconds standardSecondsAt(DayNumber day, int hour) const;
  Seconds momentOf(const DaylightRule& rule, int usualMonth, int year) const;
  Moments byRule(int year) const;
  Moments momentsOf(int year) const;
  void setMoment(int year, Seconds Moments::*which, Seconds moment);
  bool isCounted(int year) const { return year >= originYear_ && year <= getLastYear(); }
  const Year& yearOf(Seconds standard) const;
  bool isDaylight(Seconds standard) const;

  int originYear_ = 1901;
  DayNumber originDay_ = 0;
  DaylightRule startRule_{13, 5, 7, 2, 0};
  DaylightRule endRule_{13, 5, 7, 3, 0};
  std::array<Year, 137> years_;  // as many as 32 bits of seconds reach
};

}  // namespace foundation
