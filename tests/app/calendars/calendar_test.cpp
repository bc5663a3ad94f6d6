/*
 * Checks calendars from their configuration text to the working hours they answer with. Most tests
 * load two calendars, change intervals, profiles, names or merge partners, and then ask for hours
 * or dates again, so a calculation that kept an old state would show. Others save and reload, or
 * provoke bad definitions. The list of errors in the view is compared with an empty one where the
 * changes must not upset the engine. The week used throughout starts on Monday, 01.01.2024.
 */
#include "app/calendars/calendar.h"

#include <gtest/gtest.h>

#include "app/calendars/calendar_handler.h"
#include "app/settings/client.h"
#include "support/app/dated_chart.h"
#include "wrapper/calendars.h"
#include "wrapper/data.h"

namespace app {
namespace {

using support::DatedChart;

// A works from Monday to Friday from 8 to 16, by a global day; B daily from 12 to 20.
const Text kCalendars =
    uR"(
[Calendar]
CurrentCalendarName=YES:A
[Profile_1]
Name=Office
Type=YC_DAY_PROFILE
[Profile_1Interval_1]
Name=Night
ProfileName=<NONWORK>
Info=0,0,8,0
[Profile_1Interval_2]
Name=Evening
ProfileName=<NONWORK>
Info=16,00,00,00,00,00

[Calendar_1]
Name=A
Type=YC_CALENDAR
[Calendar_1Profile_1]
Name=Week
Type=YC_WEEK_PROFILE
[Calendar_1Profile_1Interval_1]
Name=Weekdays
ProfileName=Office
Info=YC_MONDAY,YC_FRIDAY
[Calendar_1Profile_1Interval_2]
Name=Weekend
ProfileName=<NONWORK>
Info=YC_SATURDAY,YC_SUNDAY
[Calendar_1Interval_1]
Name=Always
ProfileName=Week

[Calendar_2]
Name=B
[Calendar_2Profile_1]
Name=Late
Type=YC_DAY_PROFILE
[Calendar_2Profile_1Interval_1]
Name=Morning
ProfileName=<NONWORK>
Info=0,0,12,0
[Calendar_2Profile_1Interval_2]
Name=Night
ProfileName=<NONWORK>
Info=20,00,00
[Calendar_2Interval_1]
Name=Always
ProfileName=Late
)";

// The changes are appended to the text above, so a section named again there adds keys to the
// existing one or replaces their values. Lookup by name dereferences the result, so the calendar
// must exist.
struct Calendars : DatedChart {
  explicit Calendars(const Text& changes = {}) : DatedChart(kCalendars + changes) {}

  RyCalendar& operator[](TextView name) const { return *calendars().getCalendarByName(name); }
  std::string plusHours(TextView name, std::string_view start, int hours) const {
    return text((*this)[name].addDuration(at(start), hours, TimeUnit::hour));
  }
  // Covers Monday to Sunday: A alone gives 5 x 8 = 40 hours and B alone 7 x 8 = 56.
  int hoursOfFirstWeek(TextView name) const {
    return (*this)[name].calcDuration(at("01.01."), at("08.01."), TimeUnit::hour);
  }
  // Tells everyone who refers to the element about the new name before the element itself takes
  // it. The old name has to be read first, because setName overwrites it. The owner is the same
  // before and after, and distinguishes profiles of equal name in different calendars.
  void rename(ElementType type, RyAttribute& element, TextView name, TextView owner = {}) {
    KlBAElementUsageRenameElementDescriptor renaming;
    renaming.elementType = type;
    renaming.name = element.getName();
    renaming.newName = name;
    renaming.ownerName = renaming.newOwnerName = owner;
    holder.handleRefElementUsage(renaming);
    element.setName(name);
  }
};

TEST(Calendar, WithoutAConfigurationWorksFromMondayToFriday) {
  DatedChart plan;
  const RyCalendar& standard = plan.calendars().getCurrCalendar();
  EXPECT_EQ(standard.getName(), u"Standard");
  // Friday evening is working time, so the standard calendar limits days but not hours.
  EXPECT_TRUE(standard.isWorktime(plan.at("05.01. 20:00")));
  EXPECT_FALSE(standard.isWorktime(plan.at("06.01. 12:00")));
  EXPECT_TRUE(plan.calendars().getCalendarWithoutProfile().isWorktime(plan.at("06.01. 12:00")));

  // Saving and loading must keep the standard calendar, although no configuration ever described
  // it.
  DatedChart saved(support::savedText(plan.calendars()));
  EXPECT_EQ(saved.calendars().getCurrCalendar().getName(), u"Standard");
  EXPECT_FALSE(saved.calendars().getCurrCalendar().isWorktime(plan.at("06.01. 12:00")));
}

TEST(Calendar, AnswersForBordersAndDurations) {
  Calendars plan;
  const RyCalendar& a = plan[u"A"];
  // Two hours lead back to Monday 08:00, and the other two from Friday 16:00 to 14:00.
  EXPECT_EQ(plan.plusHours(u"A", "08.01. 10:00", -4), "05.01. 14:00");
  EXPECT_EQ(plan.text(a.getNextIntervalBorder(plan.at("02.01. 10:00"))), "02.01. 16:00");
  EXPECT_EQ(plan.text(a.getPreviousIntervalBorder(plan.at("02.01. 10:00"))), "02.01. 08:00");
  EXPECT_EQ(plan.text(a.getStartOfNextWorktime(plan.at("06.01."))), "08.01. 08:00");
  EXPECT_EQ(plan.text(a.getEndOfPreviousWorktime(plan.at("06.01."))), "05.01. 16:00");
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(Calendar, FollowsEachChangeOfIntervalsAndProfiles) {
  Calendars plan;
  RyCalendar& a = plan[u"A"];
  // Asks anew each time. At first, two of the four hours fit on Friday until 16:00 and two follow
  // on Monday from 08:00.
  const auto end = [&] { return plan.plusHours(u"A", "05.01. 14:00", 4); };
  EXPECT_EQ(end(), "08.01. 10:00");
  a.addInterval(RyInterval::kNonWork, u"08.01.2024", u"08.01.2024");
  EXPECT_EQ(end(), "09.01. 10:00");
  // An interval added later wins over the week profile, so Saturday takes the two hours left over
  // from Friday.
  a.addInterval(RyInterval::kWork, u"06.01.2024;09:00:00", u"06.01.2024;12:00:00");
  EXPECT_EQ(end(), "06.01. 11:00");
  a.getIntervalHandler().deleteElement(*a.getIntervalHandler().find(u"NewInterval1"));
  EXPECT_EQ(end(), "09.01. 10:00");

  RyProfile& office = *a.getProfileByName(u"Office");
  // The first interval of Office is the night. Ending it at 07:00 lets Tuesday start an hour
  // earlier, although the profile belongs to the global calendar and not to A.
  office.getIntervalHandler().at(0)->setString(RyInterval::kEnd, u"07,00,00");
  EXPECT_EQ(end(), "09.01. 09:00");
  a.getProfileHandler().addWithDefaults(u"Office", int(ProfileType::day));  // hides the global one
  EXPECT_EQ(end(), "09.01. 10:00");
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(Calendar, TakesDaysOfTheYearOff) {
  Calendars plan;
  RyProfile& year = plan[u"A"].getProfileHandler().addWithDefaults(u"Year", int(ProfileType::year));
  year.addInterval(RyInterval::kNonWork, u"YC_JANUARY,1");
  // The empty third field stands for the same month, so this is 3 to 4 January. With the 1st free
  // too, the 2nd and 5th remain: 2 x 8 = 16 hours.
  year.addInterval(RyInterval::kNonWork, u"YC_JANUARY,3,,4");
  plan[u"A"].addInterval(u"Year", u"");
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 16);
}

TEST(Calendar, AMergingOneFollowsItsPartner) {
  // A merged calendar works only where both do: 08 to 16 and 12 to 20 leave 12 to 16, or 5 x 4 =
  // 20 hours.
  Calendars plan(u"[Calendar_1]\nMergeCalendarName=B\nSecondsPerDay=14400");
  const GfCalendar* const held = plan[u"A"].getGfCalendar();
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 20);
  plan[u"B"].addInterval(RyInterval::kNonWork, u"03.01.2024", u"03.01.2024");
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 16);
  // A day of 14400 seconds has 4 hours, so the 16 hours left make 4 days.
  EXPECT_EQ(plan.calendars().calcDuration(plan[u"A"], plan.at("01.01."), plan.at("08.01.")), 4);
  // The engine's calendar is changed in place, so a pointer taken before stays usable.
  EXPECT_EQ(plan[u"A"].getGfCalendar(), held);

  // The merge partner and the current calendar are both referred to by name, so both references
  // have to follow, also into the saved text.
  plan.rename(ElementType::calendar, plan[u"B"], u"Late");
  plan.rename(ElementType::calendar, plan[u"A"], u"Both");
  EXPECT_EQ(plan.hoursOfFirstWeek(u"Both"), 16);
  const DatedChart saved(support::savedText(plan.calendars()));
  EXPECT_EQ(saved.calendars().getCurrCalendar().calcDuration(plan.at("01.01."), plan.at("08.01."),
                                                             TimeUnit::hour),
            16);

  // Without its partner the calendar falls back to its own 40 hours.
  plan.calendars().deleteElement(plan[u"Late"]);
  plan.calendars().updateChart(plan.chart());
  EXPECT_EQ(plan.hoursOfFirstWeek(u"Both"), 40);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(Calendar, BadDefinitionsEndAndAreKept) {
  // The two calendars merge with each other, the profile Week uses itself, one date is unreadable
  // and one interval ends before it starts. None of this may cause endless recursion.
  Calendars plan(
      uR"(
    [Calendar_1]
    MergeCalendarName=B
    [Calendar_2]
    MergeCalendarName=A
    [Calendar_1Profile_1Interval_3]
    Name=Itself
    ProfileName=Week
    Info=YC_MONDAY
    [Calendar_1Interval_2]
    Name=Unreadable
    ProfileName=<NONWORK>
    Info=xx,05.01.2024
    [Calendar_1Interval_3]
    Name=Backwards
    ProfileName=Office
    Info=07.01.2024,02.01.2024)");
  // The circle is cut: B answers with its own 56 hours, while A is still limited by B.
  EXPECT_EQ(plan.hoursOfFirstWeek(u"B"), 56);
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 20);
  // A text that cannot be read is saved as it was, so the user's entry is not lost.
  EXPECT_NE(support::savedText(plan.calendars()).find(u"Info=xx,05.01.2024"), Text::npos);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());

  plan[u"B"].addInterval(RyInterval::kNonWork, u"01.01.2020", u"31.12.2036");
  // At 8 hours a day this would take over 130 million days. The search gives up, returns 0 and
  // leaves the reason with the client.
  EXPECT_EQ(plan[u"B"].addDuration(plan.at("01.01."), 1 << 30, TimeUnit::hour), 0u);
  EXPECT_EQ(plan.chart().getClient().getLastErrorCode(), Result::notEnoughWorkTime);
}

TEST(Calendar, EachShiftKeepsItsOwnTextAndLook) {
  Calendars plan;
  RyCalendar& shifts = plan.calendars().addWithDefaults(u"Shifts", int(CalendarType::shifts));
  RyIntervalHandler& pattern = shifts.getProfileHandler().at(0)->getIntervalHandler();
  // The default intervals must go first, or they would remain part of the repeating pattern.
  pattern.deleteAllElements();
  shifts.addShift(RyInterval::kWork, 8, TimeUnit::hour, u"Early, A");
  shifts.addShift(RyInterval::kNonWork, 16, TimeUnit::hour, u"");
  pattern.at(1)->setYesNoString(RyInterval::kUseHighlight, true);
  shifts.registerIntervalHighlights(plan.chart());

  // Work of 8 hours and a rest of 16 fill one day, so each of the seven days has 8 hours.
  EXPECT_EQ(plan.hoursOfFirstWeek(u"Shifts"), 56);
  // The data index links an interval to its text and its highlight, which the calendar handler
  // keeps for all. The same number serves as user code, by which findInterval leads from an
  // interval of the engine back to its definition.
  const int early = pattern.at(0)->getDataIndex(), off = pattern.at(1)->getDataIndex();
  EXPECT_EQ(plan.calendars().getShiftTexts().readEntry(early), u"Early, A");
  EXPECT_EQ(plan.calendars().getShiftTexts().readEntry(off).value_or(u""), u"");
  EXPECT_EQ(plan.calendars().getIntervalHighlights().readObjectEntry(early), nullptr);
  EXPECT_NE(plan.calendars().getIntervalHighlights().readObjectEntry(off), nullptr);
  GfInterval found(plan.project());
  found.set(IntervalAttr::userCode, off);
  EXPECT_EQ(shifts.findInterval(found), pattern.at(1));

  const Calendars saved(support::savedText(plan.calendars()));
  const RyProfile& read = *saved[u"Shifts"].getProfileHandler().at(0);
  // The comma in the text must not split it when it is read again.
  EXPECT_EQ(read.getIntervalHandler().at(0)->getString(RyInterval::kShiftText), u"Early, A");
}

TEST(Calendar, AProfileIsUsedOnlyWhereItsNameLeadsToIt) {
  // B's own profile is now called Office as well and hides the global one of that name.
  Calendars plan(u"[Calendar_2Interval_1]\nProfileName=Office\n[Calendar_2Profile_1]\nName=Office");
  RyProfile& global = *plan.calendars().getGlobalCalendar().getProfileHandler().at(0);
  // A follows the renamed global profile, but B's interval means its own Office and must keep the
  // name.
  plan.rename(ElementType::calendarProfile, global, u"Early", RyGlobalCalendar::kName);
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 40);
  EXPECT_EQ(plan[u"B"].getIntervalHandler().at(0)->getProfileName(), u"Office");

  // A has a profile called Week too. Renaming B's away from that name must not touch A's interval.
  plan.rename(ElementType::calendarProfile, *plan[u"B"].getProfileHandler().at(0), u"Week", u"B");
  plan.rename(ElementType::calendarProfile, *plan[u"B"].getProfileHandler().at(0), u"Late", u"B");
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 40);
  EXPECT_EQ(plan.hoursOfFirstWeek(u"B"), 56);
}

TEST(Calendar, OlderConfigurationsAreConverted) {
  // The older form puts profiles and intervals into numbered keys of one section. The free name of
  // the second profile clashes with the first, so it becomes Profile1_1, and references by number
  // must still reach the right one.
  const DatedChart plan(
      uR"(
    [Calendar_1]
    Name=Old
    Profile1=YC_DAY_PROFILE
    Profile1Interval1=noWork,00,00,00,00
    Profile2=YC_WEEK_PROFILE
    Profile2FreeName=Profile1
    Profile2Interval1=Profile1,YC_MONDAY,YC_FRIDAY
    Profile2Interval2=noWork,YC_SATURDAY,YC_SUNDAY
    CalendarInterval1=Profile2,
    CalendarInterval2=noWork,03.01.2024
    [Calendar_2]
    Name=Open
    [Calendar_2Interval_1]
    Name=Ever
    ProfileName=<NONWORK>
    Info=03.01.2024)");
  const RyCalendar& old = *plan.calendars().getCalendarByName(u"Old");
  EXPECT_EQ(old.getProfileHandler().at(1)->getName(), u"Profile1_1");
  // The free time from 0:00 to 0:00 takes nothing away. Without the weekend and the 3rd, four full
  // days remain: 4 x 24 = 96 hours.
  EXPECT_EQ(old.calcDuration(plan.at("01.01."), plan.at("08.01."), TimeUnit::hour), 96);
  const RyCalendar& open = *plan.calendars().getCalendarByName(u"Open");
  // Free time with a start but no end goes on forever, so there is no next working time.
  EXPECT_EQ(plan.text(open.getStartOfNextWorktime(plan.at("04.01."))), "");  // none
  EXPECT_EQ(plan.calendars().getCurrCalendar().getName(), u"<WITHOUT_PROFILE>");
}

TEST(Calendar, ShortShiftsWithoutAnEndCountForYears) {
  const DatedChart plan(uR"(
    [Calendar_1]
    Name=Shifts
    Type=YC_SHIFT
    [Calendar_1Profile_1]
    Name=Turns
    Type=YC_VARIABLE_PROFILE
    [Calendar_1Profile_1Interval_1]
    Name=Work
    ProfileName=<WORK>
    Info=15,YC_MINUTES,
    [Calendar_1Profile_1Interval_2]
    Name=Rest
    ProfileName=<NONWORK>
    Info=15,YC_MINUTES,
    [Calendar_1Interval_1]
    Name=Ever
    ProfileName=Turns
    Info=01.01.2024)");
  const RyCalendar& shifts = *plan.calendars().getCalendarByName(u"Shifts");
  // A turn lasts 30 minutes, so two days hold 96 turns with 15 minutes of work each, or 24 hours.
  // The pattern must go on repeating a week after its start.
  EXPECT_EQ(shifts.calcDuration(plan.at("08.01."), plan.at("10.01."), TimeUnit::hour), 24);
}

TEST(Calendar, ComesBackFromSavingAndFromItsPortableText) {
  Calendars plan(
      u"[Calendar_2]\nMergeCalendarName=A\nSecondsPerDay=100\n"
      "[Calendar_2Interval_1]\nUseHighlight=YES\nPatternBackground=1,2,3");
  for (RyHandler* const part :
       std::vector<RyHandler*>{&plan[u"A"].getIntervalHandler(), &plan[u"A"].getProfileHandler()}) {
    EXPECT_TRUE(support::survivesPortableText(*part));
  }
  EXPECT_TRUE(support::survivesPortableText(plan.calendars()));
  EXPECT_TRUE(support::survivesSaving(plan.calendars()));
  EXPECT_EQ(plan.hoursOfFirstWeek(u"B"), 20);

  // A copy has no calendar in the engine, and clearing its profile must leave the original alone.
  RyCalendar copy(plan[u"A"]);
  copy.getProfileHandler().at(0)->clearValues();
  EXPECT_EQ(copy.getGfCalendar(), nullptr);
  EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 40);
}

TEST(Calendar, RefillingLeavesNothingInTheEngine) {
  Calendars plan(u"[Calendar_1]\nMergeCalendarName=B");
  const auto refill = [&] {
    RyCalendar& b = plan[u"B"];
    b.setDefaults();
    // The lookups that follow go by name, so B must bear its name again first.
    b.setName(u"B");
    plan[u"B"].addInterval(u"Profile1", u"02.01.2024");
    plan[u"B"].addInterval(RyInterval::kNonWork, u"03.01.2024", u"03.01.2024");
    plan[u"B"].getIntervalHandler().at(2)->setYesNoString(RyInterval::kUseHighlight, true);
    plan[u"A"].registerIntervalHighlights(plan.chart());
    // A loses just the 3rd to B: 4 x 8 = 32 hours.
    EXPECT_EQ(plan.hoursOfFirstWeek(u"A"), 32);
  };
  // One round goes ahead of the measurement, so that what is created once is not counted. If a
  // later round left something behind, the highest free handle would rise over 100 repetitions.
  refill();
  const Handle before = plan.highestFreeHandle();
  for (int i = 0; i < 100; ++i) refill();
  EXPECT_EQ(plan.highestFreeHandle(), before);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

}  // namespace
}  // namespace app
