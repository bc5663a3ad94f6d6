/*
 * Builds calendars from times, intervals and profiles purely through commands, then calculates
 * with them. The fixture's helpers wrap the steps for a moment, a dated interval and a recurring
 * pattern, each giving back a handle. Profiles are filled first, then put into a week or a
 * calendar, and gsCalcWithCalendar works on the result. It takes the amount from its last argument
 * or writes the answer there, and stores a moved time in the time object itself. Other tests cover
 * calculation without a calendar and members that do not fit.
 */
#include "calendar/command/session.h"
#include "calendar/patterns.h"

namespace calendar {
namespace {

class CalendarCommands : public testing::Test {
 protected:
  int makeMoment(Seconds seconds) const {
    const int time = session.make(gsCreateTime, 2);
    // Seconds of these years exceed a signed int. The cast keeps the bits, and the tests cast back
    // to Seconds before they compare.
    EXPECT_EQ(gsSetTimeAttr(client, time, 13, static_cast<int>(seconds)), 0);
    return time;
  }
  int makeInterval(Seconds start, Seconds end) const {
    const int interval = session.make(gsCreateInterval);
    EXPECT_EQ(gsSetIntervalAttr(client, interval, 1136, static_cast<int>(start)), 0);
    EXPECT_EQ(gsSetIntervalAttr(client, interval, 1140, static_cast<int>(end)), 0);
    return interval;
  }
  // An interval from one time of a recurrent kind to another.
  int makePattern(int attribute, int first, int last) const {
    const int interval = session.make(gsCreateInterval);
    // One time object serves both ends. This works only because the interval takes over the value
    // when attribute 12 is set; otherwise the change to the last time would move the start as
    // well.
    const int time = session.make(gsCreateTime, 1);
    EXPECT_EQ(gsSetTimeAttr(client, time, attribute, first), 0);
    EXPECT_EQ(gsSetIntervalAttr(client, interval, 12, time), 0);
    EXPECT_EQ(gsSetTimeAttr(client, time, attribute, last), 0);
    EXPECT_EQ(gsSetIntervalAttr(client, interval, 13, time), 0);
    return interval;
  }

  // Must be declared before client, which is copied from it.
  const Session session;
  const int client = session.client;
};

// Work from 8:00 to 16:00 on weekdays, but not on Tuesday, 4 June 2013.
TEST_F(CalendarCommands, MakeACalendar) {
  const int day = session.make(gsCreateProfile, 4);
  // Only free time is stated: 0-8 here and 16-24 in the next line. What remains is the work from 8
  // to 16.
  ASSERT_EQ(gsSetProfileAttr(client, day, 7, makePattern(6, 0, 8)), 0);
  ASSERT_EQ(gsSetProfileAttr(client, day, 12, makePattern(6, 16, 24)), 0);
  const int week = session.make(gsCreateProfile, 3);
  // The qualifier says where the member applies: days 1 to 5, Monday to Friday, use the day
  // profile. The weekend is made free in the next line.
  ASSERT_EQ(gsAddMember(client, week, 0, makePattern(11, 1, 5), day), 0);
  ASSERT_EQ(gsSetProfileAttr(client, week, 7, makePattern(11, 6, 7)), 0);
  // Left without any definition, this profile has no work, so it frees whatever range it is
  // applied to.
  const int holidays = session.make(gsCreateProfile, 11);
  const int calendar = session.make(gsCreateCalendar);
  ASSERT_EQ(gsAddMember(client, calendar, 0, 0, week), 0);
  // Kept in a variable because the removal below passes the same range again.
  const int tuesday = makeInterval(kMonday + kDay, kMonday + 2 * kDay);
  ASSERT_EQ(gsAddMember(client, calendar, 0, tuesday, holidays), 0);

  const int friday = makeMoment(kMonday + 4 * kDay + 15 * kHour);
  int hours = 2;
  // One hour is left on Friday from 15:00 to 16:00. The second falls on the next Monday, from 8:00
  // to 9:00.
  EXPECT_EQ(gsCalcWithCalendar(client, calendar, 1, friday, 6, &hours), 0);
  EXPECT_EQ(static_cast<Seconds>(session.number(gsGetTimeAttr, friday, 13)),
            kMonday + 7 * kDay + 9 * kHour);
  EXPECT_EQ(
      gsCalcWithCalendar(client, calendar, 5, makeInterval(kMonday, kMonday + 3 * kDay), 6, &hours),
      0);
  // Monday and Wednesday give 8 hours each; Tuesday is covered by the holidays. After their
  // removal it adds its 8 and makes 24.
  EXPECT_EQ(hours, 16);
  ASSERT_EQ(gsRemoveMember(client, calendar, 0, tuesday, holidays), 0);
  EXPECT_EQ(
      gsCalcWithCalendar(client, calendar, 5, makeInterval(kMonday, kMonday + 3 * kDay), 6, &hours),
      0);
  EXPECT_EQ(hours, 24);
  // Starts at 1, so that a command that writes nothing cannot pass for the expected 0.
  int isWorktime = 1;
  EXPECT_EQ(gsCalcWithCalendar(client, calendar, 6, makeMoment(kMonday), 0, &isWorktime), 0);
  EXPECT_EQ(isWorktime, 0);

  EXPECT_EQ(session.number(gsGetCalendarAttr, calendar, 1), week);
  // Attribute 1 starts a walk over the profiles and 2 goes on. Zero shows that the holidays are no
  // longer listed.
  EXPECT_EQ(session.number(gsGetCalendarAttr, calendar, 2), 0);
}

TEST_F(CalendarCommands, ComputeWithoutACalendar) {
  const int time = makeMoment(kMonday + 10 * kHour + 1800);
  int amount = 1;
  // Handle 0 stands for no calendar, so all time counts as work. Adding a day to Monday 10:30
  // gives Tuesday 0:00, as the time of day is dropped.
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 1, time, 5, &amount), 0);
  EXPECT_EQ(static_cast<Seconds>(session.number(gsGetTimeAttr, time, 13)), kMonday + kDay);
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 2, time, 7, &amount), 0);
  EXPECT_EQ(static_cast<Seconds>(session.number(gsGetTimeAttr, time, 13)), kMonday + kDay - 60);
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 1, time, 4, &amount), 1100);
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 7, time, 5, &amount), 5);

  const Seconds morning = kMonday + 8 * kHour;
  const Seconds evening = kMonday + 17 * kHour + 1800;
  // From 8:00 to 17:30 are nine and a half hours. Both directions round towards zero, so the
  // reverse gives -9 and not -10.
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 5, makeInterval(morning, evening), 6, &amount), 0);
  EXPECT_EQ(amount, 9);
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 5, makeInterval(evening, morning), 6, &amount), 0);
  EXPECT_EQ(amount, -9);

  const int interval = session.make(gsCreateInterval);
  // An interval without ends has nothing to measure and is refused. Once attribute 1146 is set,
  // its 2 is the answer.
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 5, interval, 5, &amount), 4);
  EXPECT_EQ(gsSetIntervalAttr(client, interval, 1146, 2), 0);
  EXPECT_EQ(gsCalcWithCalendar(client, 0, 5, interval, 5, &amount), 0);
  EXPECT_EQ(amount, 2);
}

TEST_F(CalendarCommands, RefuseMembersThatDoNotFit) {
  const int calendar = session.make(gsCreateCalendar);
  const int year = session.make(gsCreateProfile, 1);
  const int week = session.make(gsCreateProfile, 3);
  const int day = session.make(gsCreateProfile, 4);
  const int shifts = session.make(gsCreateProfile, 5);
  const int plain = session.make(gsCreateProfile, 11);
  const int weekday = session.make(gsCreateTime, 1);
  const int moment = makeMoment(kMonday);
  const struct {
    const char* what;
    int container, qualifier, member;
    int added, removed;
  } cases[] = {
      {"a day to a calendar", calendar, 0, day, 4, 4},
      {"a week to a calendar", calendar, 0, week, 0, 0},
      {"a year to a week", week, weekday, year, 4, 4},
      {"a day to a week", week, weekday, day, 0, 0},
      {"a day to no weekday", week, 0, day, 2, 0},
      {"a day to a moment", week, moment, day, 4, 4},
      {"a week to shifts", shifts, 0, week, 0, 4},
      {"a year to shifts", shifts, 0, year, 4, 4},
      {"a day to a plain profile", plain, weekday, day, 4, 4},
  };
  // Each row adds a member and then removes it, and the two results can differ. A week can be
  // added to shifts but not removed this way (4), while a day without a weekday cannot be added
  // (2) although removing it gives 0.
  for (const auto& c : cases) {
    EXPECT_EQ(gsAddMember(client, c.container, 0, c.qualifier, c.member), c.added) << c.what;
    EXPECT_EQ(gsRemoveMember(client, c.container, 0, c.qualifier, c.member), c.removed) << c.what;
  }
  // Attribute 32 exists for shifts but not for a week, which answers 5 for an unknown attribute.
  EXPECT_EQ(gsSetProfileAttr(client, shifts, 32, 1), 0);
  EXPECT_EQ(gsSetProfileAttr(client, week, 32, 1), 5);
  EXPECT_EQ(gsSetProfileAttr(client, plain, 5, weekday), 4);
  EXPECT_EQ(session.number(gsGetProfileAttr, shifts, 1), 5);
}

}  // namespace
}  // namespace calendar
