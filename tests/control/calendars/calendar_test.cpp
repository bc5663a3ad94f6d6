/*
 * Checks work-time calendars in two ways: by asking them directly for durations, borders and work
 * time, and by looking at the ends of bars and at pictures that depend on them. Calendars apply
 * profiles over date intervals, and profiles in turn hold intervals by weekday, time of day, day
 * of the year or shift. Direct queries see a change at once, while bars follow only after the
 * calendar's Update. Helpers build an office week and a shift cycle, and the later tests combine
 * them in one stage that has an interval of each type.
 */
#include <gtest/gtest.h>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;
using namespace std::chrono_literals;

// With this unit the durations passed and returned are hours of work, not days.
const std::string kInHours = "[ProjectData]\nTimeUnit=YC_HOUR";

YcCalendar standard(YcGantt& chart) {
  return chart.CalendarCollection().CalendarByName("Standard");
}
YcCalendar office(YcGantt& chart) { return chart.CalendarCollection().CalendarByName("Office"); }
YcCalendar shifts(YcGantt& chart) { return chart.CalendarCollection().CalendarByName("Shifts"); }
YcCalendarProfile officeDay(YcGantt& chart) {
  return office(chart).CalendarProfileCollection().CalendarProfileByName("Day");
}

// Monday to Friday from 8 to 16, in 2027.
YcCalendar addOffice(YcGantt& chart) {
  const YcCalendar calendar = chart.CalendarCollection().CreateCalendar("Office");
  const YcWorkday day = calendar.WorkdayCollection().CreateWorkday("Day");
  day.AddNonWorkInterval(0h, 8h);
  // As an end, 0h stands for the midnight that closes the day.
  day.AddNonWorkInterval(16h, 0h);
  const YcWorkday off = calendar.WorkdayCollection().CreateWorkday("Off");
  off.AddNonWorkInterval(0h, 24h);
  const YcWorkweek week = calendar.WorkweekCollection().CreateWorkweek("Week");
  week.AddWorkday(day, YcWeekday::ycMonday, YcWeekday::ycFriday);
  week.AddWorkday(off, YcWeekday::ycSaturday, YcWeekday::ycSunday);
  // The day number may leave March in both directions: -58 is 1 January 2027 and 307 is 1 January
  // 2028. The end is exclusive, so the week covers that one year and leaves other years without a
  // rule.
  calendar.AddWorkweek(week, march(-58), march(307));
  return calendar;
}

void addShifts(const YcCalendar& calendar) {
  calendar.AddValidityInterval(march(1), kNoDate);  // too early
  // A shift of duration 0 is dropped. What remains is a cycle of three days of work and two of
  // rest, whose two entries a later test counts.
  calendar.AddShift(0, YcTimeUnit::ycDay, YcWorkNoWork::ycWork, "Never");
  calendar.AddShift(3, YcTimeUnit::ycDay, YcWorkNoWork::ycWork, "Early, A");
  calendar.AddShift(2, YcTimeUnit::ycDay, YcWorkNoWork::ycNoWork, "Rest");
  // Only this call leaves an interval behind, because now there are shifts to apply. kNoDate keeps
  // its end open.
  calendar.AddValidityInterval(march(1), kNoDate);
}

// std::get throws if the field holds no date, so a missing end can't pass for some default value.
DateTime endOf(YcGantt& chart, const std::string& id) {
  return std::get<DateTime>(chart.NodeByID(id).DataField(kEnd));
}

TEST(Calendar, ComputesWithWorkTimeAndSeesEachChangeAtOnce) {
  YcGantt chart(testLookWith(kInHours));
  const YcCalendar calendar = addOffice(chart);
  // 5 March is a Friday: two hours are left from 14:00 to 16:00, and the other two run on Monday
  // from 8:00 to 10:00. The negative duration takes the same way back.
  EXPECT_EQ(calendar.AddDuration(march(5) + 14h, 4), march(8) + 10h);
  EXPECT_EQ(calendar.AddDuration(march(8) + 10h, -4), march(5) + 14h);
  // Five days of eight hours; swapping the arguments only turns the sign.
  EXPECT_EQ(calendar.CalcDuration(march(1), march(8)), 40);
  EXPECT_EQ(calendar.CalcDuration(march(8), march(1)), -40);
  EXPECT_EQ(calendar.GetStartOfInterval(march(2) + 10h), march(2) + 8h);
  // A moment on a border belongs to the interval that begins there, so 8:00 answers itself. The
  // previous border is strictly earlier, at 16:00 of the day before.
  EXPECT_EQ(calendar.GetStartOfInterval(march(2) + 8h), march(2) + 8h);
  EXPECT_EQ(calendar.GetPreviousIntervalBorder(march(2) + 8h), march(1) + 16h);
  EXPECT_EQ(calendar.GetNextIntervalBorder(march(2) + 10h), march(2) + 16h);
  // The 6th and 7th are a weekend, so the search goes to Monday 8:00 in one direction and to
  // Friday 16:00 in the other.
  EXPECT_EQ(calendar.GetStartOfNextWorktime(march(6)), march(8) + 8h);
  EXPECT_EQ(calendar.GetEndOfPreviousWorktime(march(7)), march(5) + 16h);
  // A missing date passes through instead of being counted from.
  EXPECT_EQ(calendar.AddDuration(kNoDate, 4), kNoDate);

  // With Monday the 8th free, the two hours left after Friday fall on Tuesday, which ends the span
  // on the 9th at 10:00.
  calendar.AddNonWorkInterval(march(8), march(9));
  EXPECT_EQ(calendar.AddDuration(march(5) + 14h, 4), march(9) + 10h);
  // Changes a workday that the week already applies, and the calendar has to notice: five days of
  // seven hours are 35.
  calendar.WorkdayCollection().WorkdayByName("Day").AddNonWorkInterval(12h, 13h);
  EXPECT_EQ(calendar.CalcDuration(march(1), march(8)), 35);
  calendar.AddWorkInterval(march(6) + 9h, march(6) + 12h);
  EXPECT_TRUE(calendar.IsWorktime(march(6) + 10h));

  YcGantt second(chart.ConfigurationStorage());
  // Five days of seven hours, three hours on Saturday the 6th, none on the free Monday and seven
  // on Tuesday the 9th make 35 + 3 + 0 + 7 = 45.
  EXPECT_EQ(office(second).CalcDuration(march(1), march(10)), 45);
  YcGantt third(testLookWith(kInHours));
  // The specification alone must carry the profiles along with the intervals, since the third
  // chart knows nothing of the office.
  third.CalendarCollection().AddBySpecification(calendar.Specification());
  EXPECT_EQ(office(third).CalcDuration(march(1), march(10)), 45);

  calendar.Clear();
  // Without intervals all time is work time, so one day counts 24 hours.
  EXPECT_EQ(calendar.CalcDuration(march(1), march(2)), 24);
  EXPECT_EQ(calendar.CalendarProfileCollection().Count(), 0);
}

TEST(Calendar, AWeekThatIsAddedAgainGoesOverWhatCameBetween) {
  YcGantt chart(testLookWith(kInHours));
  const YcCalendar calendar = addOffice(chart);
  calendar.AddNonWorkInterval(march(1), march(15));
  EXPECT_EQ(calendar.CalcDuration(march(1), march(15)), 0);
  // What is added later wins over what was there before. The week returns for the 9th and 10th
  // only, as the end is exclusive, which gives 2 * 8 = 16 hours.
  calendar.AddWorkweek(calendar.WorkweekCollection().FirstWorkweek(), march(9), march(11));
  EXPECT_EQ(calendar.CalcDuration(march(1), march(15)), 16);
}

TEST(Calendar, AWeekWithoutAnEndGoesOnForGood) {
  YcGantt chart(testLookWith(kInHours));
  const YcCalendar calendar = addOffice(chart);
  const DateTime saturday = march(6 + 7 * 3000) + 12h;  // in 2084
  // The office week ends with 2027, and beyond it nothing is excluded, not even a Saturday.
  EXPECT_TRUE(calendar.IsWorktime(saturday));
  const YcInterval open = calendar.IntervalCollection().Add("Open");
  open.SetCalendarProfileName("Week");
  // No end is set, so the week applies from here on, even decades later: that Saturday is free and
  // the Friday before it is not.
  open.SetStartDateTime(march(1));
  EXPECT_FALSE(calendar.IsWorktime(saturday));
  EXPECT_TRUE(calendar.IsWorktime(saturday - 24h));
}

TEST(Calendar, AHolidayWithoutTimeIsReported) {
  YcGantt chart(testLook());
  int errors = 0;
  chart.YcErrorOccurred([&](auto&) { ++errors; });
  standard(chart).AddNonWorkInterval(march(3), march(4));
  EXPECT_EQ(errors, 0);
  // Start and end are the same, so the holiday is reported through the error event instead of an
  // exception, and the day remains work time.
  standard(chart).AddNonWorkInterval(march(4), march(4));
  EXPECT_EQ(errors, 1);
  EXPECT_TRUE(standard(chart).IsWorktime(march(4)));
}

TEST(Calendar, OneWithoutWorkTimeReportsThat) {
  YcGantt chart(testLook());
  std::vector<std::string> errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors.push_back(error.Text); });
  const YcCalendar never = chart.CalendarCollection().Add("Never");
  // From 0h to 0h is the whole day, as the end means the following midnight.
  never.WorkdayCollection().CreateWorkday("Off").AddNonWorkInterval(0h, 0h);
  // Neither start nor end is set, so the day off applies to all dates and a search for work time
  // can't succeed.
  never.IntervalCollection().Add("Always").SetCalendarProfileName("Off");
  EXPECT_EQ(never.AddDuration(march(1), 1), kNoDate);
  EXPECT_EQ(never.GetStartOfNextWorktime(march(1)), kNoDate);
  EXPECT_EQ(never.GetEndOfPreviousWorktime(march(1)), kNoDate);
  const std::string error = "The calendar \"Never\" has not enough work time.";
  // Each of the three queries reports the failure once, with the same text.
  EXPECT_EQ(errors, std::vector(3, error));

  const YcCalendar always = chart.CalendarCollection().Add("Always");
  // A calendar without any rule is all work time, so the search stops where it starts.
  EXPECT_EQ(always.GetStartOfNextWorktime(march(1)), march(1));
}

TEST(Calendar, BarsFollowAtUpdateAlsoThoseOfACalendarThatMergesIt) {
  // The ends of the bars are computed from field 4, the duration, and the first calendar takes
  // over the free days of Holidays.
  YcGantt chart =
      smallPlan(testLookWith("[Layer_1]\nDuration=4\n[Calendar_1]\nMergeCalendarName=Holidays\n["
                             "Calendar_2]\nName=Holidays"));
  const YcCalendar holidays = chart.CalendarCollection().CalendarByName("Holidays");
  holidays.AddNonWorkInterval(march(2), march(3));
  // The holiday has been added but not yet announced by Update, so the bar keeps its old end.
  EXPECT_EQ(endOf(chart, "1"), march(6));
  holidays.Update();
  // The five days of work are now 1, 3, 4, 5 and 8 March, since the 2nd and the weekend are free.
  // The bar ends at the midnight that begins the 9th.
  EXPECT_EQ(endOf(chart, "1"), march(9));

  // While updates are suspended, the calendar's Update is put off. Resuming makes up for it, and
  // the second free day moves the end on to the 10th.
  chart.SuspendUpdate(true);
  standard(chart).AddNonWorkInterval(march(3), march(4));
  standard(chart).Update();
  EXPECT_EQ(endOf(chart, "1"), march(9));
  chart.SuspendUpdate(false);
  EXPECT_EQ(endOf(chart, "1"), march(10));

  // The new active calendar has no free time, so five days from 1 March end on the 6th, and no
  // Update is needed for that.
  chart.CalendarCollection().SetActive(chart.CalendarCollection().Add("Always"));
  EXPECT_EQ(endOf(chart, "1"), march(6));
  // Possible only now that another calendar is active.
  EXPECT_TRUE(chart.CalendarCollection().Remove("Standard"));
  EXPECT_TRUE(chart.CalendarCollection().Remove("Holidays"));
  // The picture must still come out after both calendars are gone.
  chart.RenderPng();
}

TEST(Calendar, TasksThatAFilterHidesFollowToo) {
  YcGantt chart = smallPlan(testLookWith("[Layer_1]\nDuration=4"));
  // The filter shows tasks that are less than 100 percent done.
  support::require(chart.FilterCollection().Add("Open"), kDone, YcOperator::ycIntLess, "100");
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Open"));
  const YcNode foundations = chart.NodeByID("2");
  foundations.SetDataField(kDone, 100);  // so it leaves while the others stay
  foundations.Update();
  standard(chart).AddNonWorkInterval(march(2), march(3));
  standard(chart).AddNonWorkInterval(march(9), march(10));
  standard(chart).Update();
  // The visible task loses the 2nd and ends on the 9th. The hidden one works on the 8th, 10th to
  // 12th, 15th to 19th and 22nd, which are its ten days, and so ends on the 23rd.
  EXPECT_EQ(endOf(chart, "1"), march(9));
  EXPECT_EQ(endOf(chart, "2"), march(23));
}

TEST(Calendar, CollapsedTimesAndInterruptedBarsFollowToo) {
  // In the first case the time scale leaves out free time, in the second the bars break there.
  // Both read the calendar while drawing, so a new holiday must change the picture.
  for (const char* const keys : {"[TimeScale_1Section_1]\nCollapseCalendarName=YES:Standard",
                                 "[LayoutAttributes]\nBarNodeCalendarInterruption=YES"}) {
    const Stage stage{.configuration = keys, .load = [](YcGantt& chart) {
                        chart.SetSize(1000, 240);
                        chart.InsertNodeRecord({"1", "Survey", march(1), march(20)});
                        chart.EndLoading();
                      }};
    YcGantt chart = chartOn(stage);
    const std::string before = chart.RenderPng();
    standard(chart).AddNonWorkInterval(march(9), march(12));
    standard(chart).Update();
    EXPECT_TRUE(chart.RenderPng() != before) << keys;
    // The second character of the keys, T or L, gives each case a name of its own.
    expectSameWhenReloaded(stage, chart, std::string("holiday") + keys[1]);
  }
}

TEST(Calendar, TheActiveOneStaysActiveUnderAnotherName) {
  YcGantt chart = smallPlan();
  const std::string before = chart.RenderPng();
  // Whatever refers to the active calendar by name has to follow, in this chart as well as in the
  // saved configuration.
  standard(chart).SetName("Weekdays");
  EXPECT_EQ(chart.CalendarCollection().Active().Name(), "Weekdays");
  EXPECT_TRUE(areSame(chart.RenderPng(), before));
  YcGantt second = smallPlan(chart.ConfigurationStorage());
  EXPECT_EQ(second.CalendarCollection().Active().Name(), "Weekdays");
  EXPECT_TRUE(areSame(second.RenderPng(), before));
}

TEST(Calendar, ASharedProfileCountsUntilAnOwnOneHidesIt) {
  YcGantt chart(testLook());
  const YcCalendarProfile shared = chart.CalendarProfileCollection().Add("Closed");
  const YcCalendar calendar = chart.CalendarCollection().Add("Shop");
  // The calendar has no profile of this name itself, so the one shared by the whole chart applies.
  calendar.IntervalCollection().Add("Always").SetCalendarProfileName("Closed");
  EXPECT_FALSE(calendar.IsWorktime(march(1) + 12h)) << "an untouched day is off";

  // Each of the two has only one of its times.
  const YcInterval evening = shared.IntervalCollection().Add("Evening");
  evening.SetCalendarProfileName("<NONWORK>");
  // Without an end the evening lasts until midnight, and the morning below begins at midnight
  // because it has no start. Between 10:00 and 18:30:15 the profile now leaves work time.
  evening.SetStartTime(18h + 30min + 15s);
  const YcInterval morning = shared.IntervalCollection().Add("Morning");
  morning.SetCalendarProfileName("<NONWORK>");
  morning.SetEndTime(10h);
  YcGantt second(chart.ConfigurationStorage());
  for (const YcCalendar& shop : {calendar, second.CalendarCollection().CalendarByName("Shop")}) {
    EXPECT_EQ(shop.GetStartOfNextWorktime(march(1) + 9h), march(1) + 10h);
    EXPECT_EQ(shop.GetNextIntervalBorder(march(1) + 11h), march(1) + 18h + 30min + 15s);
  }

  EXPECT_THROW(chart.CalendarProfileCollection().Remove("Closed"),
               YcElementCannotBeDeletedException);
  // An own profile of the same name takes the place of the shared one. It is empty and makes the
  // whole day free again, and the shared one, no longer in use, can be removed.
  calendar.CalendarProfileCollection().Add("Closed");
  EXPECT_FALSE(calendar.IsWorktime(march(1) + 12h));
  EXPECT_TRUE(chart.CalendarProfileCollection().Remove("Closed"));
  // Handles to the intervals of a removed profile turn empty.
  EXPECT_FALSE(morning);
}

TEST(Calendar, ListsItsProfilesByType) {
  YcGantt chart(testLook());
  const YcCalendar calendar = addOffice(chart);
  EXPECT_EQ(calendar.SecondsPerWorkday(), 0);
  EXPECT_EQ(calendar.WorkdayCollection().Count(), 2);
  EXPECT_EQ(calendar.WorkweekCollection().FirstWorkweek().Name(), "Week");
  // A week is not found among the workdays, although both are profiles of the same calendar.
  EXPECT_FALSE(calendar.WorkdayCollection().WorkdayByName("Week"));

  const YcCalendarProfileCollection profiles = calendar.CalendarProfileCollection();
  // Returns the number of matches, none so far, and also decides the type that Add gives to new
  // profiles: the interval added below is one of a year profile.
  EXPECT_EQ(profiles.SelectCalendarProfiles(YcCalendarProfileType::ycYearProfile), 0);
  const YcCalendarProfile year = profiles.Add("Year");
  year.IntervalCollection().Add("Any");
  EXPECT_EQ(year.IntervalCollection().FirstInterval().Type(),
            YcIntervalType::ycYearProfileInterval);
  // Intervals of a year mean nothing in a week, so changing the type drops them. The profile then
  // counts as a workweek beside the first one.
  year.SetType(YcCalendarProfileType::ycWeekProfile);
  EXPECT_EQ(year.IntervalCollection().Count(), 0);
  EXPECT_EQ(calendar.WorkweekCollection().Count(), 2);

  chart.CalendarCollection().Add("Shifts").SetType(YcCalendarType::ycShiftCalendar);
  addShifts(shifts(chart));
  // addShifts asks for two validity intervals, but the one that came before the shifts leaves
  // nothing.
  EXPECT_EQ(shifts(chart).IntervalCollection().Count(), 1);
  EXPECT_EQ(shifts(chart).IntervalCollection().FirstInterval().Type(),
            YcIntervalType::ycCalendarInterval);
  EXPECT_EQ(
      shifts(chart).CalendarProfileCollection().FirstCalendarProfile().IntervalCollection().Count(),
      2);
  // Setting the type that the calendar already has is accepted, whereas a change is refused in a
  // later test.
  EXPECT_NO_THROW(standard(chart).SetType(YcCalendarType::ycNormalCalendar));
}

// Intervals

YcInterval holiday(YcGantt& chart) {
  return standard(chart).IntervalCollection().IntervalByName("Holiday");
}
// The index follows the order in which the profiles were added, so a new profile placed before the
// others would make the helpers below pick the wrong ones.
YcInterval firstOfProfile(const YcCalendar& calendar, int index) {
  return calendar.CalendarProfileCollection()
      .CalendarProfileByIndex(index)
      .IntervalCollection()
      .FirstInterval();
}
YcInterval night(YcGantt& chart) { return firstOfProfile(standard(chart), 0); }
YcInterval weekend(YcGantt& chart) {
  return standard(chart)
      .CalendarProfileCollection()
      .CalendarProfileByIndex(1)
      .IntervalCollection()
      .IntervalByIndex(1);
}
// Index 2 is the year profile that addIntervalsOfEachType adds behind the two that the calendar
// already has.
YcInterval feast(YcGantt& chart) { return firstOfProfile(standard(chart), 2); }
YcInterval early(YcGantt& chart) { return firstOfProfile(shifts(chart), 0); }

void addIntervalsOfEachType(YcGantt& chart) {
  const YcCalendar calendar = standard(chart);
  const auto add = [&](const std::string& name, const std::string& applied, int first, int end) {
    const YcInterval interval = calendar.IntervalCollection().Add(name);
    interval.SetCalendarProfileName(applied);
    interval.SetStartDateTime(march(first));
    interval.SetEndDateTime(march(end));
  };
  // The year profile has to exist before an interval can apply it by name, since unknown names are
  // refused.
  const YcCalendarProfileCollection profiles = calendar.CalendarProfileCollection();
  profiles.SelectCalendarProfiles(YcCalendarProfileType::ycYearProfile);
  const YcInterval day = profiles.Add("Year").IntervalCollection().Add("Feast");
  day.SetCalendarProfileName("<NONWORK>");
  day.SetStartMonth(YcMonth::ycMarch);
  // 17 March is a Wednesday within the span from 15 to 20 March, over which the profile is applied
  // below. Moving or widening the feast therefore changes days that would otherwise be worked.
  day.SetDayInStartMonth(17);
  day.SetEndMonth(YcMonth::ycMarch);
  day.SetDayInEndMonth(17);

  // The three lie apart, on 1 to 3, on 10 and on 15 to 19 March, so that a change to one is not
  // covered by another.
  add("Holiday", "<NONWORK>", 10, 11);
  add("Short days", "Profile1", 1, 4);
  add("Feasts", "Year", 15, 20);
  // The fixed range keeps the time scale from depending on the dates of the tasks.
  chart.SetVisibleProjectStart(march(-2));
  chart.SetVisibleProjectEnd(march(60));
  addOffice(chart);
  addShifts(shifts(chart));
}

// The bars have no calendars, so that only grid and ribbon show them.
const Stage kIntervals{
    .configuration =
        "[LayoutAttributes]\nAssignCalendarToNode=NO\n[Calendar_2]\nName=Shifts\nType=YC_SHIFT\n"
        "[TimeScale_1Section_1CalendarGrid_1]\nUseHighlight=YES\n"
        "[TimeScale_1Section_1Ribbon_2]\nType=YC_SHIFT\nCalendarName=Shifts",
    .shape = addIntervalsOfEachType};

TEST(Interval, PropertiesShowAndAreSaved) {
  // An interval's colours count only while it uses its own look. The same colour is therefore
  // expected to stay invisible without this step and to show after it.
  const auto ownLook = [](YcGantt& chart) { holiday(chart).SetUseGraphicalAttributes(true); };
  const auto red = [](YcGantt& chart) { holiday(chart).SetBackgroundColor(0xFFFF0000); };
  // Pattern colour and line attributes need a pattern and a line before they can be seen. The copy
  // capture keeps ownLook usable when this runs later.
  const auto hatchedAndFramed = [=](YcGantt& chart) {
    ownLook(chart);
    holiday(chart).SetPattern(YcFillPattern::ycCrossPattern);
    holiday(chart).SetPatternColor(0xFF000000);
    holiday(chart).SetLineType(YcLineType::ycSolid);
  };
  checkProperties(
      kIntervals,
      {
          PROPERTY(holiday, CalendarProfileName, "<WORK>", kShows),
          PROPERTY(holiday, CalendarProfileName, "Profile1", kShows),
          PROPERTY(holiday, StartDateTime, march(9), kShows),
          PROPERTY(holiday, EndDateTime, march(12), kShows),
          PROPERTY(holiday, EndDateTime, kNoDate, kShows),
          PROPERTY(feast, StartMonth, YcMonth::ycFebruary, kShows),
          PROPERTY(feast, DayInStartMonth, 16, kShows),
          PROPERTY(feast, EndMonth, YcMonth::ycApril, kShows),
          PROPERTY(feast, DayInEndMonth, 18, kShows),
          PROPERTY(weekend, StartWeekday, YcWeekday::ycSunday, kShows),
          PROPERTY(weekend, EndWeekday, YcWeekday::ycSaturday, kShows),
          PROPERTY(night, StartTime, 5h, kShows),
          PROPERTY(night, EndTime, 24h, kShows),
          PROPERTY(early, Duration, 6, kShows),
          PROPERTY(early, TimeUnit, YcTimeUnit::ycHour, kShows),
          PROPERTY(early, Text, "\"C\"", kShows),
          PROPERTY(early, Text, "B, \"x\"", kShows),
          PROPERTY(holiday, UseGraphicalAttributes, true, kShows).after(red),
          PROPERTY(holiday, BackgroundColor, 0x8000FF00, kInvisible),
          PROPERTY(holiday, BackgroundColor, 0x8000FF00, kShows).after(ownLook),
          PROPERTY(holiday, Pattern, YcFillPattern::ycVerticalPattern, kShows)
              .after(hatchedAndFramed),
          PROPERTY(holiday, PatternColor, 0xFF0000FF, kShows).after(hatchedAndFramed),
          PROPERTY(holiday, LineColor, 0xFFFF0000, kShows).after(hatchedAndFramed),
          PROPERTY(holiday, LineType, YcLineType::ycDotted, kShows).after(hatchedAndFramed),
          PROPERTY(holiday, LineThickness, 3, kShows).after(hatchedAndFramed),
          PROPERTY(office, SecondsPerWorkday, 8 * 3600, kInvisible).after([](YcGantt& chart) {
            office(chart).SetSecondsPerWorkday(86400);
          }),
      });
}

TEST(Interval, IgnoresDaysAndDurationsThatCannotBe) {
  YcGantt chart = chartOn(kIntervals);
  feast(chart).SetDayInStartMonth(32);
  feast(chart).SetDayInEndMonth(0);
  early(chart).SetDuration(0);
  // Both impossible days were ignored without an exception, so the feast is still from 17 to 17
  // March, and 17 + 17 = 34. The duration of 0 likewise leaves the 3 from addShifts.
  EXPECT_EQ(feast(chart).DayInStartMonth() + feast(chart).DayInEndMonth(), 34);
  EXPECT_EQ(early(chart).Duration(), 3);
  // A time of day has no date, so even reading one is refused.
  EXPECT_THROW(night(chart).StartDateTime(), YcInvalidElementSubTypeException);

  EXPECT_TRUE(standard(chart).IntervalCollection().Remove("Holiday"));
  // The 10th is worked again at once, without a call to Update.
  EXPECT_TRUE(standard(chart).IsWorktime(march(10) + 9h));
  expectSameWhenReloaded(kIntervals, chart, "removed interval");
}

TEST(Calendar, RefusesWhatDoesNotFit) {
  // Owner of the foreign handles that the rows below capture; it has to outlive checkRefusals.
  YcGantt other(testLook());
  addOffice(other);
  const YcCalendar foreign = office(other);
  const YcCalendar elsewhere = other.CalendarCollection().Add("Elsewhere");
  const YcWorkday foreignDay = foreign.WorkdayCollection().CreateWorkday("Foreign");
  using WrongType = YcInvalidElementSubTypeException;
  // Several rows sit right beside an accepted value: 86401 seconds next to 86400, and one second
  // past 24h. Shifts, which a ribbon of the stage names, and Day, which the office week applies,
  // can't be renamed.
  checkRefusals(
      kIntervals,
      {
          REFUSED(office, SecondsPerWorkday, 0, YcOutOfRangeException),
          REFUSED(office, SecondsPerWorkday, 86401, YcOutOfRangeException),
          REFUSED(shifts, SecondsPerWorkday, 3600, WrongType),
          REFUSED(shifts, Name, "Rota", YcElementCannotBeDeletedNorRenamedException),
          REFUSED(standard, Type, YcCalendarType::ycShiftCalendar,
                  YcElementTypeCannotBeChangedException),
          REFUSED(office, Type, YcCalendarType{7}, WrongType),
          REFUSED(officeDay, Type, YcCalendarProfileType::ycYearProfile,
                  YcElementTypeCannotBeChangedException),
          REFUSED(officeDay, Name, "Weekday", YcElementCannotBeDeletedNorRenamedException),
          REFUSED(holiday, CalendarProfileName, "Day", YcElementDoesNotExistException),
          REFUSED(weekend, CalendarProfileName, "Profile2", WrongType),
          REFUSED(night, CalendarProfileName, "Profile1", WrongType),
          REFUSED(night, StartDateTime, march(1), WrongType),
          REFUSED(holiday, Text, "Easter", WrongType),
          REFUSED(night, EndTime, 24h + 1s, YcOutOfRangeException),
          REFUSED(holiday, StartDateTime, march(100'000), YcOutOfRangeException),
          refusalRow<WrongType>("a shift in a normal calendar",
                                [](YcGantt& chart) {
                                  office(chart).AddShift(8, YcTimeUnit::ycHour,
                                                         YcWorkNoWork::ycWork, "");
                                }),
          refusalRow<WrongType>("a query of shifts",
                                [](YcGantt& chart) { shifts(chart).IsWorktime(march(1)); }),
          refusalRow<YcElementDoesNotExistException>(
              "a foreign day",
              [=](YcGantt& chart) { office(chart).AddWorkday(foreignDay, march(1), march(2)); }),
          refusalRow<YcElementDoesNotExistException>(
              "a foreign calendar",
              [=](YcGantt& chart) { chart.CalendarCollection().SetActive(elsewhere); }),
          refusalRow<YcElementCannotBeDeletedException>(
              "the active one",
              [](YcGantt& chart) { chart.CalendarCollection().Remove("Standard"); }),
      });
}

}  // namespace
}  // namespace gantt
