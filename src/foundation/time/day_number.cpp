/*
 * Does the calendar arithmetic on Julian day numbers: conversion to a date, week numbers, and
 * steps to the start of a unit or over several units. Most functions turn the day into a date,
 * find the start of its year or month and go back to a day number by adding days. DayNumber is
 * unsigned, so negative distances are cast and wrap around, which still gives the right sum. The
 * week functions share firstWeekOf or the same remainder of weekdays, where 14 or 13 is added to
 * keep the dividend positive.
 */
#include "foundation/time/day_number.h"

#include <algorithm>

namespace foundation {
namespace {

DayNumber firstOfYear(DayNumber day) { return day - static_cast<DayNumber>(dayOfYear(day)) + 1; }

DayNumber firstOfNextYear(DayNumber day) {
  return firstOfYear(day) + static_cast<DayNumber>(daysInYear(dateFromJulianDay(day).year));
}

// The day on which the first week of a year starts, told by that year's 1 January.
DayNumber firstWeekOf(DayNumber january1, int firstWeekday, int minDays) {
  // Counts the days from 1 January to the first `firstWeekday`, 0 to 6. If these are at least
  // minDays, they already belong to week 1, which then began in December. With Monday and 4 days,
  // a Thursday gives 4 and the start 29 December; a Friday gives 3 and the start 4 January.
  const int daysBefore = (firstWeekday - dayOfWeek(january1) + 14) % 7;
  return january1 + static_cast<DayNumber>(daysBefore < minDays ? daysBefore : daysBefore - 7);
}

DayNumber startOfMonth(DayNumber day, int month) {
  const int start = getDayOfYearOfMonthStart(month, dateFromJulianDay(day).year);
  return firstOfYear(day) + static_cast<DayNumber>(start) - 1;
}

// 1, 4, 7 or 10.
int firstMonthOfQuarter(int month) { return quarterOf(month) * 3 - 2; }

DayNumber addMonths(const MonthDayYear& date, std::int64_t count) {
  // Counts months from the year 0: 15 November 2023 plus 3 gives 24289, which is year 2024 and
  // remainder 1, so February.
  const std::int64_t months = std::int64_t{date.year} * 12 + date.month - 1 + count;
  // Division rounds towards zero, so negative counts are lowered first to round down and keep the
  // remainder within 0 to 11.
  const std::int64_t year = (months >= 0 ? months : months - 11) / 12;
  if (year != static_cast<std::int16_t>(year)) return 0;
  return julianDayFromDate(static_cast<int>(months - year * 12) + 1, date.day,
                           static_cast<int>(year));
}

}  // namespace

MonthDayYear dateFromJulianDay(DayNumber day) {
  // Counts in years that start in March, so that the leap day comes last. 146097 days are 400
  // years, 1461 are four years and 153 are five months from March on. For 2451545, b is 67, d is
  // 99, e is 306 and m is 10, which gives 1 January 2000: m of 10 or 11 belongs to the next
  // calendar year.
  const std::int64_t a = std::int64_t{day} + 32044;
  const std::int64_t b = (4 * a + 3) / 146097;
  const std::int64_t c = a - 146097 * b / 4;
  const std::int64_t d = (4 * c + 3) / 1461;
  const std::int64_t e = c - 1461 * d / 4;
  const std::int64_t m = (5 * e + 2) / 153;
  return {static_cast<int>(m + 3 - 12 * (m / 10)), static_cast<int>(e - (153 * m + 2) / 5 + 1),
          static_cast<int>(100 * b + d - 4800 + m / 10)};
}

int getDayOfYearOfMonthStart(int month, int year) {
  constexpr int starts[] = {1, 32, 60, 91, 121, 152, 182, 213, 244, 274, 305, 335};
  if (month < 1 || month > 12) return 0;
  return starts[month - 1] + (month > 2 && isLeapYear(year) ? 1 : 0);
}

int dayOfYear(DayNumber day) {
  const MonthDayYear date = dateFromJulianDay(day);
  return getDayOfYearOfMonthStart(date.month, date.year) + date.day - 1;
}

int weekOfYear(DayNumber day, int firstWeekday, int minDays) {
  const DayNumber january1 = firstOfYear(day);
  DayNumber start = firstWeekOf(january1, firstWeekday, minDays);
  // Days before the first week belong to the last week of the year before. 1 January 2021, a
  // Friday, lies 368 days after 30 December 2019, where the first ISO week of 2020 starts, and so
  // gets week 53.
  if (day < start) {
    start = firstWeekOf(firstOfYear(january1 - 1), firstWeekday, minDays);
  } else if (const DayNumber next = firstWeekOf(firstOfNextYear(day), firstWeekday, minDays);
             day >= next) {
    // The last days of December may already be in week 1 of the next year.
    start = next;
  }
  return static_cast<int>((day - start) / 7) + 1;
}

int WeekRule::weekNumber(DayNumber day) const {
  switch (rule) {
    case withNewYear: {
      // The days by which 1 January lies behind the start of its week. If it is a Wednesday and
      // weeks start on Monday, this is 2: 5 January is still in week 1 and 6 January opens week 2.
      const int before = (dayOfWeek(firstOfYear(day)) - firstWeekday + 14) % 7;
      return (before + dayOfYear(day) - 1) / 7 + 1;
    }
    case fullWeek:
      return weekOfYear(day, firstWeekday, 7);
    case withFourDays:
      return weekOfYear(day, firstWeekday, 4);
    default:
      return 0;
  }
}

bool WeekRule::isStartOfWeek(DayNumber day) const {
  return dayOfWeek(day) == firstWeekday || (rule == withNewYear && dayOfYear(day) == 1);
}

int getComponent(DayNumber day, TimeUnit unit, const WeekRule& weeks) {
  const MonthDayYear date = dateFromJulianDay(day);
  switch (unit) {
    case TimeUnit::year:
      return date.year;
    case TimeUnit::quarter:
      return quarterOf(date.month);
    case TimeUnit::month:
      return date.month;
    case TimeUnit::week:
      return weeks.weekNumber(day);
    case TimeUnit::day:
      return date.day;
    default:
      return 0;
  }
}

DayNumber truncateToStartOf(DayNumber day, TimeUnit unit, const WeekRule& weeks) {
  switch (unit) {
    case TimeUnit::year:
      return firstOfYear(day);
    case TimeUnit::quarter:
      return startOfMonth(day, firstMonthOfQuarter(dateFromJulianDay(day).month));
    case TimeUnit::month:
      return day - static_cast<DayNumber>(dateFromJulianDay(day).day) + 1;
    case TimeUnit::week: {
      const int daysBack = (dayOfWeek(day) - weeks.firstWeekday + 14) % 7;
      const DayNumber start = day - static_cast<DayNumber>(daysBack);
      // Under this rule the week is cut at New Year, so its start may not fall into the year
      // before.
      return weeks.rule == WeekRule::withNewYear ? std::max(start, firstOfYear(day)) : start;
    }
    default:
      return day;
  }
}

DayNumber advanceToNextStartOf(DayNumber day, TimeUnit unit, const WeekRule& weeks) {
  switch (unit) {
    case TimeUnit::year:
      return firstOfNextYear(day);
    case TimeUnit::quarter: {
      // The last quarter gives 13, which is no month and stands for the next 1 January.
      const int next = firstMonthOfQuarter(dateFromJulianDay(day).month) + 3;
      return next > 12 ? firstOfNextYear(day) : startOfMonth(day, next);
    }
    case TimeUnit::month: {
      const MonthDayYear date = dateFromJulianDay(day);
      return day + static_cast<DayNumber>(daysInMonth(date.month, date.year) - date.day) + 1;
    }
    case TimeUnit::week: {
      // Yields 1 to 7, never 0: a day that starts a week moves on by a whole one.
      const int daysAhead = (weeks.firstWeekday - dayOfWeek(day) + 13) % 7 + 1;
      const DayNumber next = day + static_cast<DayNumber>(daysAhead);
      return weeks.rule == WeekRule::withNewYear ? std::min(next, firstOfNextYear(day)) : next;
    }
    case TimeUnit::day:
      return day + 1;
    default:
      return day;
  }
}

DayNumber toPreviousStartOf(DayNumber day, TimeUnit unit, const WeekRule& weeks) {
  // Going back one day first makes a day that is already a start land on the one before. TimeUnit
  // lists the units shorter than a day behind it, which the comparison relies on.
  return unit > TimeUnit::day ? day : truncateToStartOf(day - 1, unit, weeks);
}

DayNumber addUnits(DayNumber day, TimeUnit unit, std::int32_t count) {
  switch (unit) {
    case TimeUnit::year:
      // Widened before multiplying, so a large count cannot overflow. 29 February plus one year
      // gives 0.
      return addMonths(dateFromJulianDay(day), std::int64_t{count} * 12);
    case TimeUnit::quarter:
      return addMonths(dateFromJulianDay(day), std::int64_t{count} * 3);
    case TimeUnit::month:
      return addMonths(dateFromJulianDay(day), count);
    case TimeUnit::week:
      return day + 7 * static_cast<DayNumber>(count);
    case TimeUnit::day:
      return day + static_cast<DayNumber>(count);
    default:
      return day;
  }
}

}  // namespace foundation
