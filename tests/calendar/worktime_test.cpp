/*
 * Checks how a calendar finds periods of work and counts hours and days in them, forwards and
 * backwards. The Worktime tests question a week of 8:00 to 16:00, or intervals added over it,
 * where a later interval prevails over an earlier one. Two tests fill calendars of their own to
 * see that one shift is one day, even over midnight or a change of the clocks. calcDuration takes
 * the end first and is negative if that is the earlier time.
 */
#include <gtest/gtest.h>

#include "calendar/patterns.h"
#include "foundation/error_code.h"

namespace calendar {
namespace {

using foundation::errorOf;

// Work from Monday to Friday, 8:00 to 16:00.
class Worktime : public testing::Test {
 protected:
  Seconds at(int day, int hour, int minute = 0) const {  // day 0 is Monday, 3 June 2013
    // The day may be negative: the product then wraps around, and the sum comes out right again.
    return kMonday + static_cast<Seconds>(day * 24 + hour) * kHour +
           static_cast<Seconds>(minute) * 60;
  }
  void addInterval(IntervalType type, Seconds start, Seconds end, int percentage = 100) {
    calendar->addWorkOrNonWorkInterval(*makeInterval(system.get(), start, end, percentage), type);
  }

  Ref<foundation::KlBaseSystem> system = makeSystem();
  Ref<GsCalendar> calendar = makeCalendar(system.get(), makeWeek(system.get()).get());
};

TEST_F(Worktime, AnswersDoNotDependOnEarlierQuestions) {
  EXPECT_TRUE(calendar->isWorktime(at(0, 12)));
  EXPECT_FALSE(calendar->isWorktime(3551990400));                               // midnight
  // Adding nothing still moves 21:00 on to the next start of work, at 8:00.
  EXPECT_EQ(calendar->addDuration(3551979600, 0, TimeUnit::hour), 3552019200);  // 21:00
}

TEST_F(Worktime, FindsPeriodsAndBorders) {
  const Seconds friday = at(4, 16), monday = at(7, 8);
  // A period holds its start but not its end: from Friday 16:00 on, the next work is Monday's,
  // even if the time may be kept. Looking backwards it is the other way round, so Friday 16:00 is
  // kept and Monday 8:00 goes back to Friday.
  const struct {
    Seconds time;
    Seconds nextStart, nextStartKept, previousEnd, previousEndKept, nextBorder, previousBorder;
  } cases[] = {
      {at(7, 10), at(8, 8), at(7, 10), friday, at(7, 10), at(7, 16), monday},
      {at(5, 10), monday, monday, friday, friday, monday, friday},
      {friday, monday, monday, at(3, 16), friday, monday, at(4, 8)},
      {monday, at(8, 8), monday, friday, friday, at(7, 16), friday},
      {monday + 1, at(8, 8), monday + 1, friday, monday + 1, at(7, 16), monday},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(calendar->getStartOfNextWorktime(c.time), c.nextStart) << c.time;
    EXPECT_EQ(calendar->getStartOfNextWorktime(c.time, true), c.nextStartKept) << c.time;
    EXPECT_EQ(calendar->getEndOfPreviousWorktime(c.time), c.previousEnd) << c.time;
    EXPECT_EQ(calendar->getEndOfPreviousWorktime(c.time, true), c.previousEndKept) << c.time;
    EXPECT_EQ(calendar->getNextIntervalBorder(c.time), c.nextBorder) << c.time;
    EXPECT_EQ(calendar->getPreviousIntervalBorder(c.time), c.previousBorder) << c.time;
  }
  EXPECT_EQ(calendar->getNextIntervalBorder(friday, true), friday);
}

TEST_F(Worktime, FindsTheEndsOfALongShutdown) {
  // Covers 100 days of the weekly pattern, so both searches have to pass many free days, to Monday
  // 8:00 and to Friday 16:00.
  addInterval(IntervalType::nonWork, 3547497600, 3556137600);  // 1 June to 9 September
  EXPECT_EQ(calendar->getStartOfNextWorktime(3548397600, true), 3556166400);
  EXPECT_EQ(calendar->getEndOfPreviousWorktime(3555309600, true), 3547468800);
}

TEST_F(Worktime, CountsWholeUnitsOfEachInterval) {
  addInterval(IntervalType::work, at(1, 8), at(1, 16), 50);
  // Tuesday gives 4 hours for its 8: 10 hours from Monday noon are 4 on Monday, 4 on Tuesday and 2
  // on Wednesday. From Friday 15:30 the half hour left is no whole unit and is passed over, so 2
  // hours end on Monday at 10:00.
  const struct {
    Seconds from;
    int count;
    Percentages percentages;
    Seconds to;
  } cases[] = {
      {at(0, 12), 10, Percentages::apply, at(2, 10)},
      {at(0, 12), 10, Percentages::ignore, at(1, 14)},
      {at(1, 8), 2, Percentages::apply, at(1, 12)},
      {at(4, 15), 2, Percentages::apply, at(7, 9)},
      {at(4, 15, 30), 2, Percentages::apply, at(7, 10)},
      {at(5, 10), 0, Percentages::apply, at(7, 8)},
      {at(4, 16), 0, Percentages::apply, at(4, 16)},
  };
  for (const auto& c : cases) {
    const Seconds end = calendar->addDuration(c.from, c.count, TimeUnit::hour, c.percentages);
    EXPECT_EQ(dayAndHour(end), dayAndHour(c.to)) << dayAndHour(c.from) << " + " << c.count;
  }
  EXPECT_EQ(calendar->subtractDuration(at(2, 10), 10, TimeUnit::hour), at(0, 12));
  EXPECT_EQ(calendar->subtractDuration(at(7, 9), 2, TimeUnit::hour), at(4, 15));
  // Subtracting nothing goes back to the end of the work before, not on to a start.
  EXPECT_EQ(calendar->subtractDuration(at(7, 8), 0, TimeUnit::hour), at(4, 16));
  EXPECT_EQ(calendar->calcDuration(at(2, 10), at(0, 12), TimeUnit::hour), 10);
  EXPECT_EQ(calendar->calcDuration(at(0, 12), at(2, 10), TimeUnit::hour), -10);
}

TEST_F(Worktime, CountsDaysByTheirLengthInDurationMode) {
  // No interval holds a whole day.
  EXPECT_EQ(errorOf([&] { calendar->addDuration(at(0, 8), 3, TimeUnit::day); }), 1202);
  calendar->durationMode = true;
  calendar->workDaySeconds = 8 * kHour;
  EXPECT_EQ(calendar->addDuration(at(0, 8), 3, TimeUnit::day), at(2, 16));
  EXPECT_EQ(calendar->calcDuration(at(1, 16), at(0, 8), TimeUnit::day), 2);
  calendar->roundTimes = true;
  // The work ends at 16:00, which rounds to the midnight after it.
  EXPECT_EQ(calendar->addDuration(at(0, 8), 1, TimeUnit::day), at(1, 0));
}

TEST_F(Worktime, ADaysWorkIsADayInEveryShift) {
  // The ends are midnights after the last shift: office work stops on Friday, day 4, and gives day
  // 5, but the last night goes on to Saturday at 6:00 and gives day 6. Mornings stop at 11:00 and
  // still get the whole Friday.
  const struct {
    const char* what;
    std::vector<std::pair<int, int>> hours;  // beyond 24 on the next day
    Seconds end;                             // of five days from Monday on
  } cases[] = {
      {"office", {{8, 12}, {13, 17}}, at(5, 0)},
      {"mornings", {{8, 11}}, at(5, 0)},
      {"late shift", {{14, 22}}, at(5, 0)},
      {"school bus", {{6, 9}, {17, 20}}, at(5, 0)},
      {"nights", {{22, 30}}, at(6, 0)},
      {"nights with a break at midnight", {{20, 24}, {25, 29}}, at(6, 0)},
      {"two shifts over midnight", {{12, 28}}, at(6, 0)},
  };
  for (const auto& [what, hours, end] : cases) {
    SCOPED_TRACE(what);
    calendar = make<GsCalendar>(system.get());
    calendar->durationMode = true;
    calendar->workDaySeconds = 0;
    // Blanks out the time around the shifts, so it has to be added before them.
    addInterval(IntervalType::nonWork, at(-7, 0), at(28, 0));
    for (const auto& [from, to] : hours) {
      for (int day = 0; day < 5; ++day) addInterval(IntervalType::work, at(day, from), at(day, to));
      calendar->workDaySeconds += (to - from) * kHour;
    }
    Seconds date = at(0, 0);
    // Each step starts from the midnight the last one gave, so a wrong rounding would add up.
    for (int day = 0; day < 5; ++day) date = calendar->addDuration(date, 1, TimeUnit::day);
    EXPECT_EQ(dayAndHour(date), dayAndHour(end)) << "day by day";
    EXPECT_EQ(dayAndHour(calendar->addDuration(at(0, 0), 5, TimeUnit::day)), dayAndHour(end));
    EXPECT_EQ(dayAndHour(calendar->subtractDuration(end, 5, TimeUnit::day)), "1. 0");
    for (int day = 0; day < 5; ++day) {
      EXPECT_EQ(calendar->calcDuration(at(day, hours.back().second), at(day, hours.front().first),
                                       TimeUnit::day),
                1)
          << day;
    }
  }
}

TEST_F(Worktime, ReachesToTheEndsOfTime) {
  EXPECT_TRUE(calendar->isWorktime(4265611200));  // March 2036
  // Saturday, five days after the Monday noon above, so it is false for the weekend and not for an
  // end of the calendar.
  EXPECT_FALSE(calendar->isWorktime(4266043200));
  EXPECT_TRUE(calendar->isWorktime(2 * kDay + 12 * kHour));  // Thursday, 3 January 1901

  EXPECT_EQ(errorOf([&] { calendar->isWorktime(kLastTime); }), 1201);
  EXPECT_EQ(errorOf([&] { calendar->getIntAfterRefTime(kLastTime + 1); }), 1201);
  EXPECT_EQ(errorOf([&] { calendar->addDuration(kLastTime - kDay, 100, TimeUnit::hour); }), 1202);
  EXPECT_EQ(errorOf([&] { calendar->subtractDuration(kDay, 100, TimeUnit::hour); }), 1202);
  // These searches come back empty, where the questions above raise an error.
  EXPECT_FALSE(calendar->getWorkIntAfterRefTime(kLastTime - kHour, TimeUnit::hour));
  EXPECT_FALSE(calendar->getNextNonWorktimeStart(kLastTime, ~0u));
  // A time before all intervals counts to the first one, the night before 2 January 1901.
  EXPECT_EQ(calendar->getStartOfNextWorktime(0), kFirstTime + 8 * kHour);
  for (const Seconds time : {kLastTime, ~0u}) {
    // A search with nowhere to go returns the time it was given.
    EXPECT_EQ(calendar->getStartOfNextWorktime(time), time);
    EXPECT_EQ(calendar->getNextIntervalBorder(time), time);
  }
  for (const Seconds time : {0u, kFirstTime}) {
    EXPECT_EQ(calendar->getEndOfPreviousWorktime(time), time);
    EXPECT_EQ(calendar->getPreviousIntervalBorder(time), time);
  }
}

// From a Friday to a Sunday on which the clocks change. Then there is no work for a week.
TEST(ClockChanges, LeaveADaysWorkAsLongAsOnOtherDays) {
  const auto system = makeSystem(true);
  const foundation::LocalClock& clock = system->clock;
  for (const foundation::DayNumber friday :
       {foundation::julianDayFromDate(3, 29, 2013), foundation::julianDayFromDate(10, 25, 2013)}) {
    // Goes by the clock and not by 24 hours a day, so 30 is 6:00 on the next day even when the
    // clocks change in that night.
    const auto at = [&](int hours) { return clock.secondsAt(friday + hours / 24, hours % 24); };
    for (const auto& [from, to] : {std::pair(0, 24), {22, 30}, {8, 16}}) {
      const auto calendar = make<GsCalendar>(system.get());
      calendar->durationMode = true;
      // The length by the clock: the night to Sunday has an hour less in March and one more in
      // October, and must still fill a day.
      calendar->workDaySeconds = (to - from) * 3600;
      calendar->addWorkOrNonWorkInterval(*makeInterval(system.get(), at(0), at(30 * 24)),
                                         IntervalType::nonWork);
      // Friday to Sunday, then a gap up to day 10. If an hour were missing on Sunday, the count
      // would run on over the gap.
      for (const int day : {0, 1, 2, 10, 11})
        calendar->addWorkOrNonWorkInterval(
            *makeInterval(system.get(), at(day * 24 + from), at(day * 24 + to)),
            IntervalType::work);
      const Seconds end = calendar->roundToUnit(at(2 * 24 + to), TimeUnit::day);
      EXPECT_EQ(calendar->addDuration(at(from), 3, TimeUnit::day), end) << friday << ": " << from;
      EXPECT_EQ(calendar->subtractDuration(end, 3, TimeUnit::day),
                calendar->roundToUnit(at(from), TimeUnit::day))
          << friday << ": " << from;
      EXPECT_EQ(calendar->calcDuration(at(10 * 24 + from), at(from), TimeUnit::day), 3);
    }
  }
}

}  // namespace
}  // namespace calendar
