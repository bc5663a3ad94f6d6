/*
 * Checks the arithmetic on day numbers, which count days without a time of day, and the names of
 * months and weekdays. Conversions are compared with the calendar of the standard library, the
 * rest with tables of dates. Day 0 means that there is no such day, and functions return it
 * instead of moving to a day nearby. Weeks depend on a rule that is passed along with each call.
 */
#include "foundation/time/day_number.h"

#include <gtest/gtest.h>

#include <chrono>

#include "foundation/time/names.h"

#include "foundation/time/days.h"

namespace foundation {
namespace {

// The first number is the rule for week 1, the second the weekday on which weeks begin, 1 for
// Monday to 7 for Sunday. Rule 2 wants four days of the new year in week 1, rule 1 a full week,
// and rule 0 starts week 1 on 1 January and cuts weeks at the turn of the year.
constexpr WeekRule kIso{2, 1}, kFullWeeks{1, 1}, kCutWeeks{0, 1};

TEST(DayNumber, AgreesWithTheStandardLibrary) {
  using namespace std::chrono;
  // The range holds 1900, 2100 and 2200, which are no leap years, and 2000, which is one.
  for (sys_days date = 1801y / 1 / 1; date < sys_days(2205y / 1 / 1); date += days(1)) {
    // 2440588 is the Julian day number of 1 January 1970, where the system clock of the library
    // starts to count.
    const auto number = static_cast<DayNumber>(date.time_since_epoch().count() + 2440588);
    const year_month_day expected(date);
    const MonthDayYear split = dateFromJulianDay(number);
    ASSERT_EQ(year(split.year) / split.month / split.day, expected);
    ASSERT_EQ(julianDayFromDate(split.month, split.day, split.year), number);
    ASSERT_EQ(dayOfWeek(number), static_cast<int>(weekday(date).iso_encoding()));
    ASSERT_EQ(dayOfYear(number), (date - sys_days(expected.year() / 1 / 1)).count() + 1);
  }
}

TEST(DayNumber, ImpossibleDatesAreNone) {
  EXPECT_EQ(day(29, 2, 1900), 0u);
  EXPECT_NE(day(29, 2, 2000), 0u);
  EXPECT_EQ(day(31, 4, 2014), 0u);
  EXPECT_EQ(day(1, 13, 2014), 0u);
  EXPECT_EQ(day(0, 1, 2014), 0u);
  // A year of two digits is taken as one of the 1900s; 1001 below is left alone.
  EXPECT_EQ(day(15, 3, 99), day(15, 3, 1999));
  EXPECT_EQ(dateFromJulianDay(day(15, 3, 1001)).year, 1001);
}

TEST(DayNumber, NumbersWeeksByRule) {
  // With kCutWeeks 2012 has 54 weeks: 1 January, a Sunday, is week 1 by itself, week 2 begins on
  // the 2nd, and 31 December, a Monday, is 52 weeks later. The unknown rule 3 gives 0.
  const struct {
    DayNumber day;
    WeekRule rule;
    int week;
  } cases[] = {
      {day(1, 1, 2010), kIso, 53},        {day(31, 12, 2012), kIso, 1},
      {day(29, 12, 2014), kIso, 1},       {day(28, 12, 2014), kIso, 52},
      {day(3, 1, 2016), kIso, 53},        {day(4, 1, 2016), kIso, 1},
      {day(1, 1, 2012), kFullWeeks, 52},  {day(2, 1, 2012), kFullWeeks, 1},
      {day(31, 12, 2012), kCutWeeks, 54}, {day(2, 1, 2012), kCutWeeks, 2},
      {day(1, 1, 2016), kCutWeeks, 1},    {day(1, 1, 2016), {3, 1}, 0},
      {day(5, 1, 2014), {1, 7}, 1},       {day(4, 1, 2014), {1, 7}, 52},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(getComponent(c.day, TimeUnit::week, c.rule), c.week)
        << "day " << c.day << " rule " << c.rule.rule;
  }
}

TEST(DayNumber, StepsFromStartToStart) {
  // The next start is later than the day even if the day is a start itself. The previous one is
  // the start of the running unit, or one unit back if the day is a start: 15 August 2012 gives 1
  // January 2012, and so does 1 January 2013. Cut weeks also stop at New Year, and units below a
  // day change nothing.
  const struct {
    TimeUnit unit;
    WeekRule weeks;
    DayNumber from, start, next, previous;
  } cases[] = {
      {TimeUnit::year, kIso, day(15, 8, 2012), day(1, 1, 2012), day(1, 1, 2013), day(1, 1, 2012)},
      {TimeUnit::year, kIso, day(1, 1, 2013), day(1, 1, 2013), day(1, 1, 2014), day(1, 1, 2012)},
      {TimeUnit::quarter, kIso, day(31, 12, 2014), day(1, 10, 2014), day(1, 1, 2015),
       day(1, 10, 2014)},
      {TimeUnit::quarter, kIso, day(1, 4, 2012), day(1, 4, 2012), day(1, 7, 2012), day(1, 1, 2012)},
      {TimeUnit::month, kIso, day(1, 3, 2012), day(1, 3, 2012), day(1, 4, 2012), day(1, 2, 2012)},
      {TimeUnit::month, kIso, day(29, 2, 2012), day(1, 2, 2012), day(1, 3, 2012), day(1, 2, 2012)},
      // 29 December 2014 is a Monday.
      {TimeUnit::week, kIso, day(30, 12, 2014), day(29, 12, 2014), day(5, 1, 2015),
       day(29, 12, 2014)},
      {TimeUnit::week, kIso, day(5, 1, 2015), day(5, 1, 2015), day(12, 1, 2015), day(29, 12, 2014)},
      {TimeUnit::week, kCutWeeks, day(30, 12, 2014), day(29, 12, 2014), day(1, 1, 2015),
       day(29, 12, 2014)},
      {TimeUnit::week, kCutWeeks, day(2, 1, 2015), day(1, 1, 2015), day(5, 1, 2015),
       day(1, 1, 2015)},
      {TimeUnit::week, kCutWeeks, day(1, 1, 2015), day(1, 1, 2015), day(5, 1, 2015),
       day(29, 12, 2014)},
      // A Sunday late in the year: a whole week follows before the year ends.
      {TimeUnit::week, kCutWeeks, day(26, 12, 2010), day(20, 12, 2010), day(27, 12, 2010),
       day(20, 12, 2010)},
      {TimeUnit::day, kIso, day(31, 12, 2014), day(31, 12, 2014), day(1, 1, 2015),
       day(30, 12, 2014)},
      {TimeUnit::hour, kIso, day(31, 12, 2014), day(31, 12, 2014), day(31, 12, 2014),
       day(31, 12, 2014)},
  };
  for (const auto& c : cases) {
    const std::string what =
        "unit " + std::to_string(static_cast<int>(c.unit)) + " from " + std::to_string(c.from);
    EXPECT_EQ(truncateToStartOf(c.from, c.unit, c.weeks), c.start) << what;
    EXPECT_EQ(advanceToNextStartOf(c.from, c.unit, c.weeks), c.next) << what;
    EXPECT_EQ(toPreviousStartOf(c.from, c.unit, c.weeks), c.previous) << what;
  }
}

TEST(DayNumber, AddsMonthsAndYearsThatHaveTheDay) {
  // The result is not moved to the end of a shorter month: there is no 31 February, so it is 0.
  EXPECT_EQ(addUnits(day(31, 1, 2014), TimeUnit::month, 1), 0u);
  EXPECT_EQ(addUnits(day(29, 2, 2012), TimeUnit::year, 1), 0u);
  EXPECT_EQ(addUnits(day(29, 2, 2012), TimeUnit::year, 4), day(29, 2, 2016));
  EXPECT_EQ(addUnits(day(15, 1, 2000), TimeUnit::month, -1), day(15, 12, 1999));
  EXPECT_EQ(addUnits(day(15, 1, 2000), TimeUnit::month, -12), day(15, 1, 1999));
  // Five quarters are fifteen months, which carries the year over twice.
  EXPECT_EQ(addUnits(day(15, 11, 2000), TimeUnit::quarter, 5), day(15, 2, 2002));
  EXPECT_EQ(addUnits(day(15, 1, 2000), TimeUnit::week, -3), day(25, 12, 1999));
  // The sum must not wrap round into a year that looks possible.
  EXPECT_EQ(addUnits(day(15, 1, 2000), TimeUnit::year, INT32_MAX), 0u);
}

TEST(DateNames, AreFoundByTheirStart) {
  // June and July both begin like this, and July is the answer. Case counts, so "may" is not
  // found, and Mrz is no beginning of März.
  EXPECT_EQ(monthFromName(u"Ju"), 7);
  EXPECT_EQ(monthFromName(u"Mär"), 3);
  EXPECT_EQ(monthFromName(u"Mrz"), 0);
  EXPECT_EQ(monthFromName(u"may"), 0);
  EXPECT_EQ(weekdayFromName(u"Mitt"), 3);
  EXPECT_TRUE(getMonthName(13, Language::english).empty());
  EXPECT_TRUE(getDayName(0, Language::german).empty());

  const DayNumber wednesday = day(24, 12, 2014);
  // The same weekday means a week later, never the day itself. Names of both languages are
  // understood.
  EXPECT_EQ(nextWeekday(wednesday, u"Wednesday"), wednesday + 7);
  EXPECT_EQ(nextWeekday(wednesday, u"Donnerstag"), wednesday + 1);
  EXPECT_EQ(previousWeekday(wednesday, u"Thursday"), wednesday - 6);
  EXPECT_EQ(previousWeekday(wednesday, u"Someday"), 0u);
}

}  // namespace
}  // namespace foundation
