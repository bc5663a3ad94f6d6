#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "vocabulary/calendar.h"
#include "vocabulary/client.h"
#include "vocabulary/project.h"

namespace support {
namespace {

constexpr int32_t kJulyNoon = -713302096;  // of the 1st, in 2014

// A moment in January 2026, whose 5th is a Monday.
std::u16string january(std::u16string day, std::u16string time = u"00:00") {
  return day + u".01.2026;" + time + u":00;";
}

struct Calendars : testing::Test {
  Object<TimeAttr> moment(const std::u16string& text) {
    return project.create<TimeAttr>(TimeKind::moment).set(TimeAttr::text, text);
  }
  Object<TimeAttr> every(decltype(TimeAttr::hour) field, int value) {
    return project.create<TimeAttr>(TimeKind::recurrent).set(field, value);
  }
  Object<IntervalAttr> between(Handle start, Handle end) {
    return project.create<IntervalAttr>()
        .set(IntervalAttr::setStart, start)
        .set(IntervalAttr::setEnd, end);
  }
  Object<ProfileAttr> weekWithFreeDays(int first, int last) {
    return project.create<ProfileAttr>(ProfileKind::week)
        .set(ProfileAttr::addNonWorkInterval,
             between(every(TimeAttr::weekday, first), every(TimeAttr::weekday, last)));
  }
  std::u16string calculate(Handle by, Calculation what, const std::u16string& from,
                           int32_t count = 0, TimeUnit unit = TimeUnit::day) {
    const auto time = moment(from);
    check(ycCalcWithCalendar(client, by, int(what), time, int(unit), &count));
    return time.get(TimeAttr::text);
  }
  // One letter for noon of each day from Monday, the 5th.
  std::string week(Handle by) {
    std::string days;
    for (const char16_t* day : {u"05", u"06", u"07", u"08", u"09", u"10", u"11"}) {
      int32_t works = -1;
      check(ycCalcWithCalendar(client, by, 6, moment(january(day, u"12:00")), 8, &works));
      days += works == 1 ? 'w' : works == 0 ? '-' : '?';
    }
    return days;
  }

  Client client;
  Object<ProjectAttr> project = client.create<ProjectAttr>();
  Object<CalendarAttr> calendar = project.create<CalendarAttr>();
};

TEST_F(Calendars, HaveTheirAttributes) {
  expectAttributes(calendar, {{/*durationMode*/ 1542, 1},
                              {/*workDaySeconds*/ 1543, 28800},
                              {/*workDaySeconds*/ 1543, 86401, refused},
                              {/*workHourSeconds*/ 1544, 3601, refused},
                              {/*workHourSeconds*/ 1544, 3000},
                              {/*workMinuteSeconds*/ 1545, 0, refused},
                              {/*workMinuteSeconds*/ 1545, 50},
                              {/*roundsTimes*/ 1583, 0},
                              {/*exclusiveRanges*/ 1608, 1},
                              {/*exclusiveRanges*/ 1608, 2, refused},
                              {/*mergeMode*/ 1043, 1, unknown},
                              {/*upkeep*/ 1813, 1, refused},
                              {/*addNonWorkInterval*/ 3, project, Result::wrongClass},
                              {/*addNonWorkDay*/ 9, project, Result::wrongClass}});
  expectReadings(calendar, {{/*kind*/ 1287, 139}, {/*firstProfile*/ 1, 0}});
  const auto merged = project.create<CalendarAttr>(1);
  expectAttributes(
      merged, {{/*mergeMode*/ 1043, 1}, {/*mergeMode*/ 1043, 2}, {/*mergeMode*/ 1043, 3, refused}});
  expectReadings(merged, {{/*kind*/ 1287, 1}});

  Object<ProfileAttr> profile;
  for (int kind = 1; kind <= 5; ++kind) {
    check(project.tryCreate(kind, profile));
    expectReadings(profile, {{/*kind/addNonWorkTime*/ 1, kind},
                             {/*compensatesDaylightSaving*/ 32, 1, kind == 5 ? ok : unknown}});
  }
  EXPECT_EQ(project.create<ProfileAttr>(1).trySet(3, 12345), ok);
  EXPECT_EQ(project.tryCreate(6, profile), Result::unknownProfileKind);
}

TEST_F(Calendars, TakeProfilesAndSingleDays) {
  const auto weekends = weekWithFreeDays(6, 7);
  check(ycAddProfile(client, calendar, 0, 0, weekends));
  EXPECT_EQ(week(calendar), "wwwww--");
  EXPECT_EQ(week(0), "???????");
  EXPECT_EQ(calendar.get(CalendarAttr::firstProfile), weekends);
  EXPECT_EQ(weekends.remove(), Result::stillInUse);

  check(weekends.trySet(1, every(TimeAttr::weekday, 1)));
  check(weekends.trySet(5, every(TimeAttr::weekday, 7)));
  check(calendar.trySet(1813, 1814));
  check(calendar.trySet(9, moment(january(u"07", u"15:00"))));
  check(calendar.trySet(10, moment(january(u"10"))));
  EXPECT_EQ(week(calendar), "-w-wwww");
  check(calendar.trySet(1813, 1815));
  EXPECT_EQ(week(calendar), "wwwwwww");

  const auto holidays = between(moment(january(u"06")), moment(january(u"08")));
  const auto allFree = project.create<ProfileAttr>(ProfileKind::plain);
  check(ycAddProfile(client, calendar, 0, holidays, allFree));
  EXPECT_EQ(week(calendar), "w--wwww");
  check(ycRemoveProfile(client, calendar, 0, 0, allFree));
  EXPECT_EQ(week(calendar), "wwwwwww");
}

TEST_F(Calendars, RefuseProfilesThatDoNotFit) {
  const auto day = project.create<ProfileAttr>(ProfileKind::day);
  const auto weekends = weekWithFreeDays(6, 7);
  const auto shifts = project.create<ProfileAttr>(ProfileKind::variable);
  const struct {
    Handle target, mode, when, profile, result;
  } cases[] = {
      {calendar, 0, 0, day, Result::wrongClass},
      {calendar, 1, 0, weekends, unknown},
      {calendar, 0, every(TimeAttr::weekday, 1), weekends, Result::wrongClass},
      {calendar, 0, between(moment(january(u"01")), 0), weekends, ok},
      {weekends, 0, every(TimeAttr::weekday, 1), day, ok},
      {weekends, 0, 0, day, ok},
      {weekends, 0, 0, weekends, Result::wrongClass},
      {day, 0, 0, day, Result::wrongClass},
      {shifts, 0, 0, weekends, ok},
      {shifts, 0, 0, shifts, Result::wrongClass},
      {project, 0, 0, day, Result::wrongObject},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ycAddProfile(client, c.target, c.mode, c.when, c.profile), c.result) << &c - cases;
  }
  calendar.set(CalendarAttr::upkeep, CalendarUpkeep::recompute);
  EXPECT_EQ(week(calendar), "-wwww--");
}

TEST_F(Calendars, MergeWithoutCirclesAndLetMembersGo) {
  const auto other = project.create<CalendarAttr>();
  check(ycAddProfile(client, calendar, 0, 0, weekWithFreeDays(5, 6)));
  check(ycAddProfile(client, other, 0, 0, weekWithFreeDays(6, 7)));
  const auto merged = project.create<CalendarAttr>(CalendarKind::merge);
  merged.set(CalendarAttr::addMember, calendar).set(CalendarAttr::addMember, other);
  EXPECT_EQ(week(merged.set(CalendarAttr::mergeMode, 2)), "wwwww-w");
  EXPECT_EQ(week(merged.set(CalendarAttr::mergeMode, 1)), "wwww---");

  const auto outer =
      project.create<CalendarAttr>(CalendarKind::merge).set(CalendarAttr::addMember, merged);
  EXPECT_EQ(merged.trySet(1041, merged), refused);
  EXPECT_EQ(merged.trySet(1041, outer), refused);
  EXPECT_EQ(calendar.remove(), ok);
  EXPECT_EQ(week(merged), "wwwww--");
}

TEST_F(Calendars, Calculate) {
  check(ycAddProfile(client, calendar, 0, 0, weekWithFreeDays(6, 7)));
  using enum Calculation;
  EXPECT_EQ(calculate(calendar, addDuration, january(u"09"), 2), january(u"13"));
  EXPECT_EQ(calculate(calendar, subtractDuration, january(u"13"), 2), january(u"09"));
  EXPECT_EQ(calculate(0, addDuration, january(u"09"), 30, TimeUnit::hour),
            january(u"10", u"06:00"));
  EXPECT_EQ(calculate(calendar, startOfNextWorkTime, january(u"11")), january(u"12"));
  EXPECT_EQ(calculate(calendar, endOfPreviousWorkTime, january(u"11")), january(u"10"));
  EXPECT_EQ(calculate(calendar, nextBorder, january(u"07")), january(u"10"));
  EXPECT_EQ(calculate(calendar, previousBorder, january(u"07")), january(u"05"));
  EXPECT_EQ(calculate(0, nextBorder, january(u"07")), january(u"07"));

  int32_t length = 0;
  const auto twoWeeks = between(moment(january(u"05")), moment(january(u"19")));
  check(ycCalcWithCalendar(client, calendar, 3, twoWeeks, 5, &length));
  EXPECT_EQ(length, 10);
  twoWeeks.set(IntervalAttr::endSeconds, 1);
  EXPECT_EQ(ycCalcWithCalendar(client, 0, 3, twoWeeks, 8, &length), Result::durationTooLong);
  EXPECT_EQ(length, -2147483646);
  twoWeeks.set(IntervalAttr::setEnd, every(TimeAttr::hour, 3));
  EXPECT_EQ(ycCalcWithCalendar(client, 0, 3, twoWeeks, 8, &length), Result::wrongClass);
  EXPECT_EQ(ycCalcWithCalendar(client, 0, 7, moment(january(u"05")), 8, &length), unknown);
  EXPECT_EQ(ycScheduleProject(client, calendar, 0), Result::invalidHandle);
}

TEST_F(Calendars, IntervalsHaveTheirAttributes) {
  const auto interval = project.create<IntervalAttr>();
  expectReadings(interval, {{/*seconds*/ 1143, 0, Result::wrongTimeKind},
                            {/*startSeconds*/ 1136, 0, Result::wrongClass},
                            {/*alwaysZero*/ 1089, 0}});
  expectAttributes(interval, {{/*days*/ 1146, 2},
                              {/*seconds*/ 1143, -1, refused},
                              {/*kind*/ 2, 1},
                              {/*kind*/ 2, 2},
                              {/*kind*/ 2, 7, ok, 3},
                              {/*percentage*/ 1, 50},
                              {/*userCode*/ 6, 4}});
  expectReadings(interval, {{/*startSeconds*/ 1136, 31536000}, {/*endSeconds*/ 1140, 31708800}});
  expectAttributes(interval, {{/*startSeconds*/ 1136, kJulyNoon},
                              {/*startSeconds*/ 1136, 0, Result::noTime},
                              {/*endLocalSeconds*/ 1141, kJulyNoon + 7200},
                              {/*startText*/ 1138, u"", Result::badDateText},
                              {/*startText*/ 1138, u"31.02.2014;12:00:00;", Result::noTime},
                              {/*endText*/ 1142, u"01.07.2014;21:30:00;"}});
  expectReadings(interval, {{/*startLocalSeconds*/ 1137, kJulyNoon + 3600},
                            {/*hours*/ 1145, 9},
                            {/*minutes*/ 1144, 570}});

  // It keeps a copy of the time.
  const auto time = moment(january(u"05"));
  interval.set(IntervalAttr::setStart, time);
  time.set(TimeAttr::seconds, 1);
  EXPECT_EQ(interval.get(IntervalAttr::start, time), time);
  EXPECT_EQ(time.get(TimeAttr::text), january(u"05"));
  Value recurrent = every(TimeAttr::hour, 1);
  EXPECT_EQ(interval.tryGet(1135, recurrent), Result::wrongClass);
}

TEST_F(Calendars, TimesHaveTheirAttributes) {
  expectAttributes(project.create<TimeAttr>(1), {{/*month*/ 3, 12},
                                                 {/*month*/ 3, 13, ok, 12},
                                                 {/*dayOfMonth*/ 13, 31},
                                                 {/*weekday*/ 12, 7},
                                                 {/*weekday*/ 12, 0, refused},
                                                 {/*hour*/ 6, 24},
                                                 {/*minute*/ 7, 59},
                                                 {/*second*/ 8, 30},
                                                 {/*second*/ 8, 65536 + 5, ok, 30},
                                                 {/*year*/ 1, 2020, unknown},
                                                 {/*seconds*/ 11, 5, unknown}});
  const auto time = moment(u"01.07.2014;12:00:00;");
  expectReadings(time, {{/*kind/setToNow*/ 14, 2},
                        {/*seconds*/ 11, kJulyNoon},
                        {/*localSeconds*/ 20, -713298496},
                        {/*year*/ 1, 2014},
                        {/*month*/ 3, 7},
                        {/*weekday*/ 12, 2},
                        {/*hour*/ 6, 12},
                        {/*referenceTime*/ 1099, 0, Result::noReferenceTime}});
  expectAttributes(time, {{/*month*/ 3, 1, unknown},
                          {/*seconds*/ 11, 0, refused},
                          {/*text*/ 10, u"", Result::badDateText},
                          {/*localSeconds*/ 20, kJulyNoon},
                          {/*unit*/ 41, 4, refused},
                          {/*dateFormat*/ 33, u"hh DD"},
                          {/*shownDateFormat*/ 34, u"YYYY"},
                          {/*referenceTime*/ 1099, january(u"05")}});
  expectReadings(time, {{/*text*/ 10, u"11 01"}, {/*shownText*/ 1398, u"2014"}});
  expectAttributes(project.as<TimeAttr>(),
                   {{/*seconds*/ 11, 1, Result::wrongClass}, {/*userValue*/ 200, 5}});
}

TEST_F(Calendars, MomentsCrossTheInterfaceAsTheClientChooses) {
  const auto holder = moment(january(u"01"));
  const auto carrier = moment(u"01.07.2014;12:00:00;");
  client.set(ClientAttr::timeMode, TimeMode::object);
  expectAttributes(holder, {{/*referenceTime*/ 1099, 0, Result::noTime},
                            {/*referenceTime*/ 1099, project, Result::wrongClass}});
  holder.set(TimeAttr::referenceTime, carrier);
  carrier.set(TimeAttr::seconds, 1);
  holder.get(TimeAttr::referenceTime, carrier);
  EXPECT_EQ(carrier.get(TimeAttr::seconds), uint32_t(kJulyNoon));

  client.set(ClientAttr::timeMode, TimeMode::seconds);
  expectReadings(holder, {{/*referenceTime*/ 1099, kJulyNoon}});
  expectAttributes(
      holder, {{/*referenceTime*/ 1099, 0, Result::noSeconds}, {/*referenceTime*/ 1099, 86400}});
}

}  // namespace
}  // namespace support
