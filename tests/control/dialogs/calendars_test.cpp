/*
 * Tests the dialogs for calendars, their intervals and their profiles, above all where a name is
 * used elsewhere or the program changes something while a dialog is open. Steps are put into the
 * script first and run when AdminElements opens the dialog. Some data is entered or read through
 * the handlers of the project instead of the control. AdminElements answers whether anything
 * changed, and later checks look objects up again by name or index.
 */
#include <gtest/gtest.h>

#include "app/calendars/calendar_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace support;
using app::RyCalendar;
using app::RyInterval;
using controls::Key;

class Calendars : public InteractionTest {
 protected:
  YcCalendarCollection calendars = chart.CalendarCollection();
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script script{desktop};

  app::RyCalendarHandler& handler() const { return control().project().getCalendarHandler(); }
};

// B merges A, and a histogram shows A: it stays, and so does the merging.
TEST_F(Calendars, OneThatIsUsedStaysAndIsStillMerged) {
  // The chart already has one calendar, so "A" is in row 1 of the dialog and "B" in row 2.
  calendars.Add("A");
  calendars.Add("B");
  handler().getCalendarByName(u"B")->setString(RyCalendar::kMergeCalendarName, u"A");
  const YcHistogram load = chart.HistogramCollection().HistogramByIndex(0);
  load.SetCalendarName("A");
  // Tries to remove "A" in a dialog of its own, answers the message that must come, and tells
  // whether the calendars changed.
  const auto removeA = [&](app::TextView message, app::TextView answer) {
    script.cell(1, 1).click(u"Remove calendar").expectMessage(message, answer).click(u"OK");
    return calendars.AdminElements();
  };
  EXPECT_FALSE(removeA(u"\"A\"", u"OK"));
  EXPECT_EQ(handler().getCalendarByName(u"B")->getString(RyCalendar::kMergeCalendarName), u"A");

  // Without the histogram only the merging is left, which is a question and no refusal. After
  // "Yes" the calendar goes, and B no longer names it.
  load.SetCalendarName("");
  EXPECT_TRUE(removeA(u"used in calendar 'B' as base calendar", u"Yes"));
  EXPECT_EQ(handler().getCalendarByName(u"B")->getString(RyCalendar::kMergeCalendarName), u"");
  EXPECT_EQ(calendars.Count(), 2);
}

// The program enters a holiday, and makes another calendar the active one, while a user renames and
// copies the calendars.
TEST_F(Calendars, KeepWhatTheProgramEntersMeanwhile) {
  const DateTime wednesday = march(3);
  calendars.Add("A");
  // Makes sure that the day is worked at first, so that the checks at the end prove the holiday.
  EXPECT_TRUE(calendars.CalendarByIndex(0).IsWorktime(wednesday));
  script.cell(1, 0).key(Key::f2).key(controls::keyOf('A'), {.control = true});
  // The new name is typed but not yet applied when the program takes "Office" for a calendar of
  // its own. The user's calendar therefore becomes "Office1", and its copy "Office2".
  script.type(u"Office").key(Key::enter).look([&] {
    calendars.CalendarByIndex(0).AddNonWorkInterval(wednesday, march(4));
    calendars.SetActive(calendars.Add("Office"));
  });
  script.click(u"Apply").click(u"Copy calendar").click(u"OK");
  EXPECT_TRUE(calendars.AdminElements());

  std::vector<std::string> names;
  for (const YcCalendar& calendar : calendars) names.push_back(calendar.Name());
  EXPECT_EQ(names, (std::vector<std::string>{"Office1", "A", "Office", "Office2"}));
  EXPECT_EQ(calendars.Active().Name(), "Office");
  EXPECT_FALSE(calendars.CalendarByIndex(0).IsWorktime(wednesday));
  // The copy was made after the program entered the holiday, so it has it too.
  EXPECT_FALSE(calendars.CalendarByIndex(3).IsWorktime(wednesday));
}

TEST_F(Calendars, AnIntervalMayHaveNoEnd) {
  enum { kStart = 2, kEnd = 3 };
  const YcCalendar holidays = calendars.CalendarByIndex(0);
  holidays.Clear();
  holidays.AddNonWorkInterval(march(3), march(4));
  // Reads the grid anew at each call, as the steps run later than they are written.
  const auto shown = [&](int column) { return findGrid(desktop).getCell({column, 0}).text; };
  script.cell(1, 0).click(u"Edit calendar").cell(kStart, 0);
  // The interval runs from the 3rd to the 4th, so a start on the 5th is refused and the cell shows
  // the 3rd again.
  script.key(controls::keyOf('A'), {.control = true}).type(u"05.03.2027").key(Key::enter);
  script.expectMessage(u"is not earlier").look([&] {
    EXPECT_EQ(shown(kStart), u"03.03.27 00:00:00");
  });
  script.cell(kEnd, 0).key(Key::remove).look([&] { EXPECT_EQ(shown(kEnd), u""); });
  script.click(u"OK").click(u"OK");
  EXPECT_TRUE(calendars.AdminElements());
  // With its end removed, the interval that starts on the 3rd still covers the 20th.
  EXPECT_FALSE(calendars.CalendarByIndex(0).IsWorktime(march(20)));
}

TEST_F(Calendars, ADayEndsAtTwentyFour) {
  const YcCalendarProfile day = chart.CalendarProfileCollection().Add("Night");
  day.IntervalCollection().Add("Late");
  handler()
      .getGlobalCalendar()
      .getProfileHandler()
      .find(u"Night")
      ->getIntervalHandler()
      .at(0)
      ->setString(RyInterval::kInfo, u"22,00,00,24,00,00");
  // The end of the day has to appear as 24:00:00 and not as midnight of the next day, 00:00:00.
  script.click(u"Edit calendar profile");
  script.look([&] {
    desktop.update();
    EXPECT_EQ(findGrid(desktop).getCell({3, 0}).text, u"24:00:00");
  });
  script.click(u"Cancel").click(u"Cancel");
  EXPECT_FALSE(chart.CalendarProfileCollection().AdminElements());
}

// The intervals follow a profile of their calendar, unless its dialog is cancelled.
TEST_F(Calendars, OwnProfilesAreRenamedWithTheirDialog) {
  const YcCalendar own = calendars.Add("A");
  own.CalendarProfileCollection().Add("Early");
  own.IntervalCollection().Add("May");
  // Looked up again at each use, so that no reference is kept across a run of the dialog.
  const auto interval = [&]() -> RyInterval& {
    return *handler().getCalendarByName(u"A")->getIntervalHandler().at(0);
  };
  interval().setString(RyInterval::kProfileName, u"Early");
  // Renames the profile in the dialog behind the ellipsis button and closes that dialog with the
  // given button. The calendar and the list are confirmed either way, so the button alone decides
  // whether the interval follows.
  const auto renameAnd = [&](app::TextView button) {
    script.cell(1, 1).click(u"Edit calendar").cell(1, 0);
    // The place of the button is worked out only when the step runs, because the grid does not
    // exist before.
    script.clickAt([&] { return pointOf(findGrid(desktop), ui::CellButton::ellipsis)(); });
    script.cell(0, 0).key(Key::f2).type(u"Late").key(Key::enter).click(button);
    script.click(u"OK").click(u"OK");
    calendars.AdminElements();
    return interval().getProfileName();
  };
  // Cancel has to come first: it leaves "Early" for the second run to rename.
  EXPECT_EQ(renameAnd(u"Cancel"), u"Early");
  EXPECT_EQ(renameAnd(u"OK"), u"Late");
}

// All calendars share it.
TEST_F(Calendars, AChosenProfileThatTheProgramRemovesIsTold) {
  const YcCalendarProfileCollection profiles = chart.CalendarProfileCollection();
  profiles.Add("Night");
  const YcCalendar own = calendars.Add("A");
  own.IntervalCollection().Add("May");
  script.cell(1, 1).click(u"Edit calendar").cell(1, 0).key(Key::f4).key(Key::home).key(Key::enter);
  // The profile vanishes between the OK of the calendar and that of the list. The list reports it
  // and stays open, and after the second OK the interval has no profile.
  script.click(u"OK").look([&] { profiles.Remove("Night"); }).click(u"OK");
  script.expectMessage(u"\"Night\" does not exist").click(u"OK");
  calendars.AdminElements();
  const YcInterval may = calendars.CalendarByName("A").IntervalCollection().IntervalByIndex(0);
  EXPECT_EQ(may.CalendarProfileName(), "");
}

}  // namespace
}  // namespace gantt
