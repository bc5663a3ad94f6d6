#pragma once

#include <cstdint>

#include "foundation/core/time_unit.h"

namespace foundation {

// A calendar day as a Julian day number; 0 means no date. Differences are days.
using DayNumber = std::uint32_t;

struct MonthDayYear {
  int month;
  int day;
  int year;
};

// The Gregorian calendar, also for days before its introduction. Weekdays are 1 Monday to 7 Sunday.
constexpr bool isLeapYear(int year) {
  return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
}
constexpr int daysInYear(int year) { return isLeapYear(year) ? 366 : 365; }
constexpr int daysInMonth(int month, int year) {
  if (month == 2) return isLeapYear(year) ? 29 : 28;
  return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}
constexpr bool isValidDate(int month, int day, int year) {
  return month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(month, year);
}

// 0 when the date does not exist. Years up to 1000 mean 1900 + year.
constexpr DayNumber julianDayFromDate(int month, int day, int year) {
  if (year <= 1000) year += 1900;
  if (!isValidDate(month, day, year)) return 0;
  const int a = (14 - month) / 12;
  const std::int64_t y = std::int64_t{year} + 4800 - a;
  const int m = month + 12 * a - 3;
  return static_cast<DayNumber>(day + (153 * m + 2) / 5 + 365 * y + y / 4 - y / 100 + y / 400 -
                                32045);
}
MonthDayYear dateFromJulianDay(DayNumber day);

constexpr int dayOfWeek(DayNumber day) { return static_cast<int>(day % 7) + 1; }
constexpr int quarterOf(int month) { return (month - 1) / 3 + 1; }
int dayOfYear(DayNumber day);  // 1 to 366
// Day of the year on which a month starts; 0 for a month outside 1 to 12.
int getDayOfYearOfMonthStart(int month, int year);

// The week of the year when weeks start on `firstWeekday` and the first week is the first one with
// at least `minDays` days in the year: 7 for full weeks, 4 for ISO 8601.
int weekOfYear(DayNumber day, int firstWeekday, int minDays);

// How a client counts weeks.
struct WeekRule {
  // Which week is the first one. With any other value, weeks have no numbers.
  enum First : std::int16_t {
    withNewYear = 0,  // and the year's end also ends a week
    fullWeek = 1,
    withFourDays = 2,
  };
  std::int16_t rule = withFourDays;
  std::int16_t firstWeekday = 1;

  int weekNumber(DayNumber day) const;
  bool isStartOfWeek(DayNumber day) const;
};

// Year, quarter (1 to 4), month, week number or day of the month; 0 for the units of a day.
int getComponent(DayNumber day, TimeUnit unit, const WeekRule& weeks);

// Steps over calendar units of a day and longer; shorter units leave the day unchanged.
// `toPreviousStartOf` moves a day that is already such a start to the one before it.
DayNumber truncateToStartOf(DayNumber day, TimeUnit unit, const WeekRule& weeks);
DayNumber advanceToNextStartOf(DayNumber day, TimeUnit unit, const WeekRule& weeks);
DayNumber toPreviousStartOf(DayNumber day, TimeUnit unit, const WeekRule& weeks);
// Months and years keep the day of the month: 0 when there is no such day, as on 31 January + 1
// month.
DayNumber addUnits(DayNumber day, TimeUnit unit, std::int32_t count);

}  // namespace foundation
