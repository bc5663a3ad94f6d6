/*
 * Checks which work results from day, week, year and shift profiles once a calendar applies them.
 * A test edits a profile, lets a calendar work it out and compares the hours as text, counted from
 * the first midnight asked for. Day profiles are entries of weeks and years, or items of a shift
 * pattern, and edits to them show through the profile that holds them. Where one calendar is asked
 * again after a profile has changed, its intervals are reset in between.
 */
#include "calendar/profiles.h"

#include <gtest/gtest.h>

#include "calendar/patterns.h"
#include "foundation/error_code.h"

namespace calendar {
namespace {

class Profiles : public testing::Test {
 protected:
  Seconds date(int day, int month, int year) const {
    // The day comes first in the tests, but julianDayFromDate takes the month first.
    return system->clock.startOfDay(foundation::julianDayFromDate(month, day, year));
  }
  // What a calendar makes of the profile.
  std::string workOf(GsProfile* profile, Seconds from, int days) const {
    // Makes a new calendar for each call, so edits since the last one count without a reset. The
    // qualified name is needed because this method hides the function of the same name.
    return calendar::workOf(*makeCalendar(system.get(), profile), from, days);
  }
  Ref<GsInterval> hours(int start, int end) const {
    return makeInterval(system.get(), static_cast<Seconds>(start) * kHour,
                        static_cast<Seconds>(end) * kHour);
  }

  Ref<foundation::KlBaseSystem> system = makeSystem();
};

TEST_F(Profiles, DaysAreOffUntilEdited) {
  const auto week = make<GsWeekProfile>(system.get());
  const auto day = make<GsDayProfile>(system.get());
  week->addDayProfileTime(*makeTime(system.get(), TimeField::dayInWeek, 1), day.get());
  EXPECT_EQ(workOf(week.get(), kMonday, 1), "");
  day->addWorkTime(*makeTime(system.get(), TimeField::hour, 24));  // no hour of the day
  EXPECT_EQ(workOf(week.get(), kMonday, 1), "");
  // The first valid edit turns the whole day into work, not just the hour from 10 to 11.
  day->addWorkTime(*makeTime(system.get(), TimeField::hour, 10));
  EXPECT_EQ(workOf(week.get(), kMonday, 1), "0-24");
  day->addNonWorkInterval(*hours(12, 13));
  // A single time stands for its whole hour: 13 takes away 13 to 14, next to the 12 to 13 above.
  day->addNonWorkTime(*makeTime(system.get(), TimeField::hour, 13));
  EXPECT_EQ(workOf(week.get(), kMonday, 1), "0-12 14-24");
  day->resetIntervals();
  EXPECT_EQ(workOf(week.get(), kMonday, 1), "0-12 14-24");
  // Clearing leaves a day full of work, not the day off that a new profile is.
  day->clear();
  EXPECT_EQ(workOf(week.get(), kMonday, 1), "0-24");
}

TEST_F(Profiles, HoursCanLeadOverMidnight) {
  const auto night = make<GsDayProfile>(system.get());
  night->addNonWorkInterval(*hours(0, 24));
  // Wraps round within the same day, giving 0 to 6 and 22 to 24. So Monday starts with work, and
  // Tuesday's night ends at 48 instead of leading into Wednesday.
  night->addWorkInterval(*hours(22, 6));
  const auto week = make<GsWeekProfile>(system.get());
  week->addDayProfileInterval(*makeDays(system.get(), TimeField::dayInWeek, 1, 2), night.get());
  week->addNonWorkInterval(*makeDays(system.get(), TimeField::dayInWeek, 3, 3));
  EXPECT_EQ(workOf(week.get(), kMonday, 3), "0-6 22-30 46-48");
}

// Bounds of a day keep their place on the clocks. On 30 March 2014 these skip 2:00 to 3:00, on 26
// October that hour comes twice.
TEST_F(Profiles, DaysFollowTheClocks) {
  system->clock.daylightSaving = true;
  const auto day = make<GsDayProfile>(system.get());
  day->addNonWorkInterval(*hours(0, 24));
  for (const int start : {1, 8}) day->addWorkInterval(*hours(start, start + 1));
  day->addWorkInterval(*makeInterval(system.get(), 9000, 3 * kHour + 1800));  // 2:30 to 3:30
  const auto week = make<GsWeekProfile>(system.get());
  week->addDayProfileInterval(*makeDays(system.get(), TimeField::dayInWeek, 1, 7), day.get());
  EXPECT_EQ(workOf(week.get(), date(29, 3, 2014), 1), "1-2 2.5-3.5 8-9");
  // 2:30 does not exist, so that work starts when the clocks jump to 3:00, two hours after
  // midnight, and joins the work from 1 to 2. From then on, each clock time comes an hour sooner:
  // 8:00 is hour 7.
  EXPECT_EQ(workOf(week.get(), date(30, 3, 2014), 1), "1-2.5 7-8");
  // 2:30 means its first occurrence, and 3:30 comes 4.5 hours after midnight. The work therefore
  // lasts two hours.
  EXPECT_EQ(workOf(week.get(), date(26, 10, 2014), 1), "1-2 2.5-4.5 9-10");
}

TEST_F(Profiles, WeeksHaveAnEntryForEachWeekday) {
  const auto week = make<GsWeekProfile>(system.get());
  EXPECT_EQ(workOf(week.get(), kMonday, 7), "0-168");
  // Friday to Monday are off, which leaves Tuesday to Thursday, hours 24 to 96.
  week->addNonWorkInterval(*makeDays(system.get(), TimeField::dayInWeek, 5, 1));  // over Sunday
  EXPECT_EQ(workOf(week.get(), kMonday, 7), "24-96");
  const auto day = makeWorkday(system.get());
  week->addDayProfileInterval(*makeDays(system.get(), TimeField::dayInWeek, 3, 6), day.get());
  EXPECT_EQ(workOf(week.get(), kMonday, 7), "24-48 56-64 80-88 104-112 128-136");
  // Without its entry, Wednesday is all work again. Monday holds another profile than the one
  // named, so the second call changes nothing.
  week->removeDayProfileTime(*makeTime(system.get(), TimeField::dayInWeek, 3), day.get());
  week->removeDayProfileTime(*makeTime(system.get(), TimeField::dayInWeek, 1), day.get());
  EXPECT_EQ(workOf(week.get(), kMonday, 7), "24-72 80-88 104-112 128-136");
  // Takes the profile from all weekdays that still have it. Sunday and Monday keep their days off.
  week->removeDayProfile(day.get());
  EXPECT_EQ(workOf(week.get(), kMonday, 7), "24-144");
  week->addNonWorkTime(*makeTime(system.get(), TimeField::hour, 5));  // names no weekday
  week->clear();
  EXPECT_EQ(workOf(week.get(), kMonday, 7), "0-168");
}

TEST_F(Profiles, YearsHaveEntriesForSomeDays) {
  const auto dayOf = [&](int day, int month) {
    const auto time = makeTime(system.get(), TimeField::dayInMonth, day);
    time->setComponent(TimeField::month, month);
    return time;
  };
  const auto year = make<GsYearProfile>(system.get());
  const auto days = make<GsInterval>(system.get());
  // Both bounds count: 31 January, 1 and 2 February are off, hours 24 to 96 from 30 January.
  days->setTime(Bound::start, dayOf(31, 1).get());
  days->setTime(Bound::end, dayOf(2, 2).get());
  year->addNonWorkInterval(*days);
  year->addDayProfileTime(*dayOf(29, 2), makeWorkday(system.get()).get());
  year->addNonWorkTime(*dayOf(30, 2));  // no such day

  EXPECT_EQ(workOf(year.get(), date(30, 1, 2013), 5), "0-24 96-120");
  // 2012 has a 29 February, with work from 8 to 16, hours 32 to 40. In 2013 the entry applies to
  // no day.
  EXPECT_EQ(workOf(year.get(), date(28, 2, 2012), 3), "0-24 32-40 48-72");
  EXPECT_EQ(workOf(year.get(), date(28, 2, 2013), 3), "0-72");

  // About other days it says nothing: what was there before stays.
  const auto calendar = makeCalendar(system.get(), makeWeek(system.get()).get());
  calendar->addProfile(year.get());
  EXPECT_EQ(calendar::workOf(*calendar, date(30, 1, 2013), 3), "8-16");

  // This day profile is also a day off, but not the one that was entered, so the entry stays.
  year->removeDayProfileTime(*dayOf(1, 2), make<GsDayProfile>(system.get()).get());
  EXPECT_EQ(workOf(year.get(), date(1, 2, 2013), 1), "");
  year->clear();
  EXPECT_EQ(workOf(year.get(), date(1, 2, 2013), 1), "0-24");
}

TEST_F(Profiles, ShiftsRepeatFromTheStartOfTheirRange) {
  const auto shifts = make<GsVariableProfile>(system.get());
  EXPECT_EQ(workOf(shifts.get(), kMonday, 1), "0-24");
  shifts->addWorkInterval(*hours(8, 8));
  EXPECT_EQ(workOf(shifts.get(), kMonday, 1), "0-24");  // takes no time
  // Only the lengths matter in a pattern: 8 hours of work, then 20 off, repeated every 28 hours.
  shifts->addWorkInterval(*hours(8, 16));
  shifts->addNonWorkInterval(*hours(0, 20));

  const auto calendar = make<GsCalendar>(system.get());
  calendar->addProfile(shifts.get(), makeInterval(system.get(), kMonday, kMonday + 9 * kDay).get());
  // Seven days are 168 hours or six full rounds, so a shift starts right at this midnight and the
  // next at 28. The range ends at hour 48, and beyond it everything is work.
  EXPECT_EQ(calendar::workOf(*calendar, kMonday + 7 * kDay, 3), "0-8 28-36 48-72");
  EXPECT_EQ(calendar::workOf(*calendar, kMonday - kDay, 3), "0-32 52-60");

  // Without a range, the same day is the same for whoever asks first.
  calendar->addProfile(shifts.get());
  const std::string days = calendar::workOf(*calendar, kMonday, 3);
  for (const int earlier : {1, 13, 77, 5000}) {
    calendar->resetIntervals();
    // Makes the calendar begin at an earlier day, which must not shift the pattern.
    calendar->isWorktime(kMonday - static_cast<Seconds>(earlier) * kDay);
    EXPECT_EQ(calendar::workOf(*calendar, kMonday, 3), days) << earlier;
  }
}

TEST_F(Profiles, ShiftsStartAtTheSameHourInSummer) {
  system->clock.daylightSaving = true;
  const auto shifts = make<GsVariableProfile>(system.get());
  shifts->addNonWorkInterval(*hours(0, 6));
  shifts->addWorkInterval(*hours(0, 18));
  const Seconds winter = date(1, 1, 2014), summer = date(1, 7, 2014);
  const auto range = makeInterval(system.get(), winter, date(1, 1, 2015));
  const auto calendar = make<GsCalendar>(system.get());
  calendar->addProfile(shifts.get(), range.get());
  EXPECT_EQ(calendar::workOf(*calendar, winter, 1), "6-24");
  EXPECT_EQ(calendar::workOf(*calendar, summer, 1), "6-24");
  // The clocks jump at 2:00, so 6:00 is 5 hours after midnight, and this day ends after 23.
  EXPECT_EQ(calendar::workOf(*calendar, date(30, 3, 2014), 1), "5-23");
  shifts->compensatesDaylightSaving = false;
  calendar->resetIntervals();
  // Rounds are now exactly 24 hours long, so in summer they start at 1:00: the first hour still
  // belongs to the round before.
  EXPECT_EQ(calendar::workOf(*calendar, summer, 1), "0-1 7-24");

  // Where January is summer, also that of 1901.
  shifts->compensatesDaylightSaving = true;
  system->clock.setDaylightRules({10, 1, 7, 2, 0}, {4, 1, 7, 3, 0});
  calendar->addProfile(shifts.get());
  EXPECT_EQ(calendar::workOf(*calendar, date(9, 1, 2014), 2), "6-24 30-48");
}

TEST_F(Profiles, PatternsCanHoldDaysAndWeeks) {
  const auto pattern = make<GsVariableProfile>(system.get());
  const auto day = makeWorkday(system.get());
  const auto week = makeWeek(system.get(), 2);
  // A week as an item lasts until the end of the current week, a day until midnight, wherever in
  // them the pattern arrives.
  pattern->addItem(week.get());
  pattern->addNonWorkInterval(*hours(0, 12));
  pattern->addItem(day.get());
  // From Wednesday: the rest of the week, half a day off, the rest of Monday, then a week again.
  const auto calendar = make<GsCalendar>(system.get());
  calendar->addProfile(pattern.get(),
                       makeInterval(system.get(), kMonday + 2 * kDay, kMonday + 60 * kDay).get());
  // Monday is off until 12, then has the rest of a workday, 12 to 16. The week item starts on
  // Tuesday with 32 to 40 and ends on Sunday; the next Monday repeats the half day at 180.
  EXPECT_EQ(calendar::workOf(*calendar, kMonday + 7 * kDay, 8), "12-16 32-40 180-184");
  pattern->removeItem(week.get());
  calendar->resetIntervals();
  // Without the week, half a day off and the rest of a workday fill 24 hours, so all days are
  // alike.
  EXPECT_EQ(calendar::workOf(*calendar, kMonday + 7 * kDay, 2), "12-16 36-40");
}

// Where February is summer, the last hour of all belongs to a day that is cut short.
TEST_F(Profiles, ReachTheEndOfTimeInSummer) {
  system->clock.daylightSaving = true;
  system->clock.setDaylightRules({10, 1, 7, 2, 0}, {4, 1, 7, 3, 0});
  const auto day = makeWorkday(system.get());
  const auto week = make<GsWeekProfile>(system.get());
  week->addDayProfileInterval(*makeDays(system.get(), TimeField::dayInWeek, 1, 7), day.get());
  const auto shifts = make<GsVariableProfile>(system.get());
  shifts->addItem(day.get());
  // The clocks read 1:00 where these two days begin, so work from 8:00 starts 7 hours later.
  EXPECT_EQ(workOf(week.get(), kLastTime - 2 * kDay, 2), "7-15 31-39");
  EXPECT_EQ(workOf(shifts.get(), kLastTime - 2 * kDay, 2), "7-15 31-39");
}

TEST_F(Profiles, RefuseWhatTheyCannotDo) {
  const auto plain = make<GsProfile>(system.get());
  const auto day = make<GsDayProfile>(system.get());
  // A plain profile yields no work, whereas empty weeks and shift patterns yield nothing but work.
  EXPECT_EQ(workOf(plain.get(), kMonday, 1), "");
  EXPECT_EQ(foundation::errorOf([&] { plain->addWorkInterval(*hours(8, 16)); }), 1004);
  EXPECT_EQ(foundation::errorOf([&] { day->removeDayProfile(day.get()); }), 1004);
}

}  // namespace
}  // namespace calendar
