/*
 * Checks how a calendar turns profiles, marked days and single intervals into working time. The
 * fixture provides a week profile and a calendar built on it; a test stacks something on top or
 * takes something away, then compares the result, mostly as a text of hours since Monday such as
 * "8-16 32-40". Later additions lie on top of earlier ones, and time that nothing defines is work.
 * Merged calendars combine the answers of their members and show a change inside a member only
 * after resetIntervals().
 */
#include "calendar/calendar.h"

#include <gtest/gtest.h>

#include <random>

#include "calendar/merge_calendar.h"
#include "calendar/patterns.h"
#include "foundation/error_code.h"

namespace calendar {
namespace {

using foundation::errorOf;

class Calendars : public testing::Test {
 protected:
  // Hours since Monday.
  Ref<GsInterval> hours(int start, int end, int percentage = 100) const {
    // The cast comes before the multiplication, so the product is computed in Seconds and not in
    // int.
    return makeInterval(system.get(), kMonday + static_cast<Seconds>(start) * kHour,
                        kMonday + static_cast<Seconds>(end) * kHour, percentage);
  }

  // Must stay the first member: week and calendar are built from it, and members are initialised
  // in the order of their declaration.
  Ref<foundation::KlBaseSystem> system = makeSystem();
  Ref<GsWeekProfile> week = makeWeek(system.get());
  Ref<GsCalendar> calendar = makeCalendar(system.get(), week.get());
};

TEST_F(Calendars, WithoutDefinitionHaveWorkAtAllTimes) {
  calendar->clear();
  EXPECT_TRUE(calendar->isAllWorkCalendar());
  EXPECT_TRUE(calendar->isWorktime(~0u));
  EXPECT_EQ(calendar->getNextIntervalBorder(kMonday), kMonday);
  EXPECT_EQ(calendar->getStartOfNextWorktime(kMonday), kMonday);
  // Whole days count from the start of the day, so the 5 seconds are dropped from the result.
  EXPECT_EQ(calendar->addDuration(kMonday + 5, 2, TimeUnit::day), kMonday + 2 * kDay);
  // 5400 seconds are an hour and a half, of which only the full hour counts.
  EXPECT_EQ(calendar->calcDuration(kMonday + 5400, kMonday, TimeUnit::hour), 1);
  // 1,300,000 hours are 4,680,000,000 seconds, more than 32 bits can hold even without the start
  // added.
  EXPECT_EQ(errorOf([&] { calendar->addDuration(kMonday, 1'300'000, TimeUnit::hour); }), 1202);
  // The span of 4,294,967,294 seconds is beyond the largest signed 32-bit number, 2,147,483,647.
  EXPECT_EQ(errorOf([&] { calendar->calcDuration(~0u, 1, TimeUnit::second); }), 1203);
  EXPECT_EQ(calendar->getWorkPeriods(kMonday, kMonday + 5).size(), 1u);
}

TEST_F(Calendars, ShowWhatWasAddedLast) {
  // Covers the week's work from 10 on, so 8-16 shrinks to 8-10 and the half-rate work runs on to
  // 20.
  calendar->addWorkInterval(*hours(10, 20, 50));
  EXPECT_EQ(workOf(*calendar, kMonday, 2), "8-10 10-20:50% 32-40");
  calendar->addNonWorkInterval(*hours(9, 11));
  calendar->addWorkInterval(*hours(8, 12));  // replaces the one before, not the first one
  EXPECT_EQ(workOf(*calendar, kMonday, 2), "8-12 12-20:50% 32-40");
  // Any moment of a day marks the whole of it: 23:00 on Monday takes away 0-24, including the
  // intervals added above.
  calendar->addNonWorkDay(kMonday + 23 * kHour);
  calendar->addWorkDay(kMonday + kDay);
  EXPECT_EQ(workOf(*calendar, kMonday, 2), "24-48");

  // A profile that is there already keeps its place; a new one goes on top.
  calendar->addProfile(week.get());
  EXPECT_EQ(workOf(*calendar, kMonday, 2), "24-48");
  // Equal content does not make it the same profile, so this one covers the marked days. The
  // temporary Ref ends with this statement, yet the work is still expected below, so the calendar
  // has to hold a reference of its own.
  calendar->addProfile(makeWeek(system.get()).get());
  EXPECT_EQ(workOf(*calendar, kMonday, 2), "8-16 32-40");
}

// Patterns of all kinds, over changes of the clocks, whatever time is asked for first.
TEST_F(Calendars, AnswerAlikeInAnyOrderOfQuestions) {
  system->clock.daylightSaving = true;
  // The fixed seed repeats the same numbers in every run, so a failing round can be reproduced.
  std::mt19937 numbers(1);
  const auto random = [&](int low, int high) {
    return std::uniform_int_distribution(low, high)(numbers);
  };
  // The choices below depend on the round modulo 2, 3 and 4, so twelve rounds go through their
  // whole cycle once. Round 0 has neither the week nor the workday, only the intervals.
  for (int round = 0; round < 12; ++round) {
    const auto shifts = make<GsVariableProfile>(system.get());
    shifts->compensatesDaylightSaving = round % 2 == 0;
    if (round % 3 != 0) shifts->addItem(week.get());
    if (round % 4 != 0) shifts->addItem(makeWorkday(system.get()).get());
    for (int i = 0; i < 3; ++i) {
      // Only the lengths matter here: the six intervals follow one another and repeat, which gives
      // a cycle of 6 to 180 hours that need not fit into days.
      shifts->addWorkInterval(*hours(0, random(1, 30)));
      shifts->addNonWorkInterval(*hours(0, random(1, 30)));
    }
    calendar->clear();
    calendar->addProfile(shifts.get());
    calendar->addProfile(week.get(), hours(2000, 3000).get());
    calendar->addNonWorkInterval(*hours(400, 500));
    // The reference answer, read from the start onwards. Its 500 days include the range from hour
    // 2000 to 3000 and changes of the clocks in both directions.
    const std::string work = workOf(*calendar, kMonday, 500);
    for (int i = 0; i < 5; ++i) {
      // Drops what has been computed, so that the random questions decide where the calendar
      // starts anew.
      calendar->resetIntervals();
      for (int question = 0; question < 3; ++question) {
        // Reaches about 450 days to either side of kMonday (9000 * 4321 seconds), mostly at times
        // that are not full hours.
        calendar->getStartOfNextWorktime(kMonday +
                                         static_cast<Seconds>(random(-9000, 9000)) * 4321);
      }
      ASSERT_EQ(workOf(*calendar, kMonday, 500), work) << round;
    }
  }
}

TEST_F(Calendars, TellWhichIntervalOfTheUserIsBehindTheirs) {
  Ref<GsInterval> holiday = hours(24, 48);
  calendar->addNonWorkInterval(*holiday);
  const Interval found = calendar->getIntAfterRefTime(kMonday + 30 * kHour);
  EXPECT_EQ(found.origin.lock().get(), holiday.get());
  // Releases the last strong reference. That lock() then gives null shows that neither the
  // calendar nor the interval found keeps the user's object alive.
  holiday = nullptr;
  EXPECT_EQ(found.origin.lock(), nullptr);
}

TEST_F(Calendars, ApplyProfilesInRanges) {
  const auto holidays = make<GsProfile>(system.get());
  calendar->addProfile(holidays.get(), hours(24, 48).get());
  calendar->addProfile(holidays.get(), hours(72, 96).get());
  EXPECT_EQ(workOf(*calendar, kMonday, 5), "8-16 56-64 104-112");
  // Closes the gap between the two ranges, so the holidays now cover 24-96. Removing 58-80 leaves
  // 24-58 and 80-96: Wednesday's work returns from 58 on, while Thursday's 80-88 stays covered.
  calendar->addProfile(holidays.get(), hours(48, 72).get());
  calendar->removeProfile(holidays.get(), hours(58, 80).get());
  EXPECT_EQ(workOf(*calendar, kMonday, 5), "8-16 58-64 104-112");
  calendar->removeProfile(holidays.get(), hours(0, 120).get());
  EXPECT_EQ(calendar->getFirstProfile(), week.get());
  // Continues the walk begun by getFirstProfile(). Null means that no piece of the holidays is
  // left behind.
  EXPECT_EQ(calendar->getNextProfile(), nullptr);

  // From one that applies everywhere only the range is taken.
  calendar->removeProfile(week.get(), hours(24, 48).get());
  EXPECT_EQ(workOf(*calendar, kMonday, 3), "8-16 24-48 56-64");
  calendar->removeProfile(week.get());
  EXPECT_TRUE(calendar->isAllWorkCalendar());
  calendar->addProfile(week.get());
  calendar->removeProfile(week.get(), make<GsInterval>(system.get()).get());  // without dates
  EXPECT_TRUE(calendar->isAllWorkCalendar());
}

TEST_F(Calendars, GiveExclusiveRangesToOneProfile) {
  calendar->exclusiveRanges = true;
  const auto other = makeWeek(system.get(), 1);
  // The other profile works on Monday only. With exclusive ranges it alone decides 24-72, so
  // Tuesday and Wednesday are free and Thursday's 80-88 still comes from the week.
  calendar->addProfile(other.get(), hours(24, 72).get());
  EXPECT_EQ(workOf(*calendar, kMonday, 4), "8-16 80-88");
  // Without a range it takes over all time, and the week drops out of the list of profiles
  // altogether.
  calendar->addProfile(other.get());
  EXPECT_EQ(workOf(*calendar, kMonday, 4), "8-16");
  EXPECT_EQ(calendar->getFirstProfile(), other.get());
  EXPECT_EQ(calendar->getNextProfile(), nullptr);
}

TEST_F(Calendars, TakeOnlyWhatARangeUsesOfAProfile) {
  const struct {
    std::uint16_t use;
    const char* work;
  } cases[] = {
      {1, "8-16 24-48 56-64"},
      {2, "0-8:50% 8-16 16-24:50% 24-72"},
      {3, "8-16:50% 24-48 56-64"},
  };
  // Use 1 takes both work and free time from the profile, 2 only its work and 3 only its free
  // time; the rest shows what lies below. At 8-16 that is full work for 1 and 2, but the 50% of
  // the interval below for 3. Removing 24-48 splits the range, and both pieces must keep the use:
  // with use 1 in the piece 48-72, the second case would lose 48-56.
  for (const auto& c : cases) {
    calendar->clear();
    calendar->addWorkInterval(*hours(0, 24, 50));
    const Ref<GsInterval> range = hours(0, 72);
    range->rangeUse = c.use;
    calendar->addProfile(week.get(), range.get());
    calendar->removeProfile(week.get(), hours(24, 48).get());
    EXPECT_EQ(workOf(*calendar, kMonday, 3), c.work) << c.use;
  }
}

TEST_F(Calendars, RefuseMillionsOfShifts) {
  // One second of work and one of rest in turn make 43,200 shifts a day, or 15,768,000 in a year.
  const auto seconds = make<GsVariableProfile>(system.get());
  seconds->addWorkInterval(*makeInterval(system.get(), 0, 1));
  seconds->addNonWorkInterval(*makeInterval(system.get(), 0, 1));
  const std::string work = workOf(*calendar, kMonday, 5);
  for (const int days : {0, 365}) {  // at all times, or in a range
    const Ref<GsInterval> range = days ? hours(0, days * 24) : nullptr;
    EXPECT_EQ(errorOf([&] { calendar->addProfile(seconds.get(), range.get()); }), 5) << days;
    // A refused profile must leave the calendar as it was, not half changed.
    EXPECT_EQ(workOf(*calendar, kMonday, 5), work);
  }
  // A single day of such shifts is accepted, and half of its 86,400 seconds are work.
  calendar->addProfile(seconds.get(), hours(24, 48).get());
  EXPECT_EQ(calendar->calcDuration(kMonday + 2 * kDay, kMonday + kDay, TimeUnit::second), 43200);
}

TEST_F(Calendars, MarkLocalDays) {
  system->clock.daylightSaving = true;
  calendar->clear();
  const foundation::DayNumber spring = foundation::julianDayFromDate(3, 30, 2014);
  const Seconds start = system->clock.startOfDay(spring);
  // Ten hours after midnight is still inside the day, whose marked length must be 23 hours because
  // the clocks skip one.
  calendar->addNonWorkDay(start + 10 * kHour);
  const Interval day = calendar->getIntAfterRefTime(start);
  EXPECT_EQ(day.start, start);
  EXPECT_EQ(day.end, start + 23 * kHour);
  // A day that the work from Sunday on holds counts, though it is an hour short.
  EXPECT_EQ(calendar->calcDuration(start, start - kDay, TimeUnit::day), 1);
}

TEST_F(Calendars, AddsWorkOverTheChangeOfTheClocks) {
  system->clock.daylightSaving = true;
  const auto daily = makeCalendar(system.get(), makeWeek(system.get(), 7).get());
  // Eight hours on Saturday and eight on Sunday would end 32 hours after Saturday's 8:00. The
  // skipped hour makes it 31, or 111,600 seconds.
  EXPECT_EQ(daily->addDuration(3573532800, 16, TimeUnit::hour), 3573644400);

  const auto mostDays = make<GsWeekProfile>(system.get());
  mostDays->addNonWorkTime(*makeTime(system.get(), TimeField::dayInWeek, 6));
  const auto fullDays = makeCalendar(system.get(), mostDays.get());
  // The times are 82,800 seconds apart, the 23 hours of the Sunday on which the clocks change. Its
  // work starts after the free Saturday and still counts as a full day.
  EXPECT_EQ(fullDays->calcDuration(3573673200, 3573590400, TimeUnit::day), 1);
}

TEST_F(Calendars, GiveAxesTheirWorkPeriods) {
  // Periods are cut to the span asked for: 8-16 begins at 10, and 32-40 ends at 34.
  const auto periods = calendar->getWorkPeriods(kMonday + 10 * kHour, kMonday + 34 * kHour);
  ASSERT_EQ(periods.size(), 2u);
  EXPECT_EQ(periods[0].start, kMonday + 10 * kHour);
  EXPECT_EQ(periods[0].end, kMonday + 16 * kHour);
  EXPECT_EQ(periods[1].end, kMonday + 34 * kHour);
  const std::uint32_t stamp = calendar->getWorkStamp();
  // A question far away from kMonday makes the calendar look at other times, but the work itself
  // is unchanged and so is the stamp.
  calendar->isWorktime(3000000000);
  EXPECT_EQ(calendar->getWorkStamp(), stamp);
  week->clear();
  calendar->resetIntervals();
  EXPECT_NE(calendar->getWorkStamp(), stamp);
}

class MergeCalendars : public Calendars {
 protected:
  using Mode = GsMergeCalendar::Mode;

  Ref<GsMergeCalendar> merged = make<GsMergeCalendar>(system.get());
};

TEST_F(MergeCalendars, CombineTheirMembers) {
  // Without members there is no work at first, but everyMember gives work at all times, since no
  // member can object.
  EXPECT_FALSE(merged->isWorktime(kMonday));
  merged->setMergeMode(Mode::everyMember);
  EXPECT_TRUE(merged->isAllWorkCalendar());

  const auto late = makeCalendar(system.get(), week.get());
  late->addNonWorkInterval(*hours(0, 12));
  late->addWorkInterval(*hours(12, 20, 50));
  merged->addCalendar(calendar.get());
  merged->addCalendar(late.get());
  const struct {
    Mode mode;
    const char* work;
  } cases[] = {
      {Mode::everyMember, "12-16 32-40"},
      {Mode::anyMember, "8-12 12-20:50% 32-40"},
      {Mode::lastMember, "12-20:50% 32-40"},
  };
  // In 12-16 one member works at 100% and the other at 50%: everyMember shows 100%, anyMember 50%.
  // The loop ends in lastMember, which the checks after it rely on.
  for (const auto& c : cases) {
    merged->setMergeMode(c.mode);
    EXPECT_EQ(workOf(*merged, kMonday, 2), c.work);
  }

  // Changes of a member show after a reset.
  late->addNonWorkDay(kMonday + kDay);
  EXPECT_EQ(workOf(*merged, kMonday, 2), cases[2].work);
  merged->resetIntervals();
  EXPECT_EQ(workOf(*merged, kMonday, 2), "12-20:50%");
  // Unlike a change inside a member, removing one shows without a reset. The last member is now
  // the plain calendar.
  merged->removeCalendar(late.get());
  EXPECT_EQ(workOf(*merged, kMonday, 2), "8-16 32-40");
}

TEST_F(MergeCalendars, DoNotBecomeTheirOwnMembers) {
  const auto other = make<GsMergeCalendar>(system.get());
  merged->addCalendar(nullptr);
  merged->addCalendar(calendar.get());
  other->addCalendar(merged.get());
  merged->addCalendar(merged.get());
  // Here other already contains merged, so adding it would close a ring. Like null and the
  // calendar itself, it is ignored.
  merged->addCalendar(other.get());
  EXPECT_EQ(workOf(*merged, kMonday, 1), "8-16");
  EXPECT_EQ(workOf(*other, kMonday, 1), "8-16");
}

}  // namespace
}  // namespace calendar
