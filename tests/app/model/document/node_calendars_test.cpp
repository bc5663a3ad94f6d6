/*
 * Checks which calendar a node counts by, and that dates and durations follow it. The fixture
 * loads three nodes that differ in the calendar they name, and the tests ask the project's
 * NodeCalendars, while the calendars themselves are held by the handler. After a calendar is
 * altered or exchanged in the handler, the tests call calendarChanged or changeAllNodeCalendars
 * before they read the ends again.
 */
#include "app/model/document/node_calendars.h"
#include "app/base/texts/path_text.h"

#include <gtest/gtest.h>

#include <fstream>

#include "app/calendars/calendar_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "scratch_folder.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::PlanField;

// "Standard" works from Monday to Friday. Tasks end as their duration says, and name their calendar
// in the place of a team.
struct Calendars : support::ChartFixture {
  // Field 7 holds the team, so that text is read as a calendar name. The handler member is already
  // bound when this body runs. The default intervals of Always are removed, which leaves it
  // without free days.
  Calendars() : ChartFixture(u"[EncryptedDataFieldIDs]\nCalendarFieldID=7\n[Layer_1]\nDuration=4") {
    handler.addWithDefaults(u"Always").getIntervalHandler().deleteAllElements();
    load({{.id = u"own", .start = 4, .end = 7, .team = u"Always"},
          {.id = u"unknown", .start = 4, .end = 7, .team = u"always"},
          {.id = u"none", .start = 4, .end = 7}});
  }
  Text calendarOf(TextView id) { return calendars.getEffectiveCalendar(&node(id))->getName(); }
  uint32_t endOf(TextView id) { return *node(id).readSecondsEntry(PlanField::end); }

  NodeCalendars& calendars = project().nodeCalendars();
  RyCalendarHandler& handler = project().getCalendarHandler();
};

TEST(NodeCalendars, ANodeHasTheCalendarThatItNamesOrTheCurrentOne) {
  Calendars plan;
  EXPECT_EQ(plan.calendarOf(u"own"), u"Always");
  // The node says "always", which differs from "Always" in case alone. It is not found, and the
  // current calendar stands in.
  EXPECT_EQ(plan.calendarOf(u"unknown"), u"Standard");
  EXPECT_EQ(plan.calendarOf(u"none"), u"Standard");
  plan.project().getLayoutAttributesData().setAssignCalendarToNodeFlag(false);
  // With the flag off, the name in the node no longer counts. Addresses are compared, so it has to
  // be this very calendar and not one of equal content.
  EXPECT_EQ(plan.calendars.getEffectiveCalendar(&plan.node(u"own")),
            &plan.handler.getCalendarWithoutProfile());
}

TEST(NodeCalendars, CountWorkTimeInBothDirections) {
  Calendars plan;
  // Day 1 is Monday, 1 March 2027, so these are a Friday and the Tuesday after it. Two days of
  // work are Friday and Monday, as the weekend between them is free.
  const uint32_t friday = plan.seconds(5);
  const uint32_t tuesday = plan.seconds(9);
  EXPECT_EQ(plan.calendars.addDuration(friday, 2, nullptr), tuesday);
  EXPECT_EQ(plan.calendars.subtractDuration(tuesday, 2, nullptr), friday);
  EXPECT_EQ(plan.calendars.calculateDuration(friday, tuesday, nullptr), 2);
  EXPECT_EQ(plan.calendars.calculateDuration(tuesday, friday, nullptr), -2);
  // Always has no weekend: four whole days of 24 hours make 96.
  EXPECT_EQ(plan.calendars.calculateDuration(friday, tuesday, &plan.node(u"own"), TimeUnit::hour),
            96);
}

TEST(NodeCalendars, EndsFollowAChangeOfTheCalendar) {
  Calendars plan;
  RyCalendar& always = *plan.handler.getCalendarByName(u"Always");
  // With the 5th closed, three days of work from day 4 fall on the 4th, 6th and 7th, so the end
  // moves from 7 to 8.
  always.addInterval(RyInterval::kNonWork, u"05.03.2027", u"05.03.2027");
  EXPECT_FALSE(plan.calendars.calendarChanged(always)) << "no grid shows it";
  EXPECT_EQ(plan.endOf(u"own"), plan.seconds(8));
  EXPECT_EQ(plan.endOf(u"none"), plan.seconds(7)) << "has another calendar";

  EXPECT_TRUE(plan.calendars.calendarChanged(plan.handler.getCurrCalendar()));
  // Standard counts Thursday, Friday and Monday, which gives day 9 in place of the loaded 7.
  EXPECT_EQ(plan.endOf(u"none"), plan.seconds(9));
  plan.handler.setCurrCalendar(u"Always");
  plan.calendars.changeAllNodeCalendars();
  EXPECT_EQ(plan.endOf(u"none"), plan.seconds(8));
}

TEST(NodeCalendars, TheCalendarFileWinsOverTheConfiguration) {
  const ScratchFolder folder;
  // The stream is a temporary that closes at the end of the statement, so the file is complete
  // before a project reads it.
  std::ofstream(folder / "calendar.qdc") << "[Calendar]\nCurrentCalendarName=YES:Plant\n"
                                            "[Calendar_1]\nName=Plant\n";
  support::ChartFixture plan;
  plan.holder.getMasterSettingsData().setStringValue(SettingId::calendarDirectory,
                                                     fromPath(folder / ""));
  // A second project is needed, as the first was made before the directory was set.
  RyMultiProject other(plan.holder);
  EXPECT_EQ(other.getCalendarHandler().getCurrCalendar().getName(), u"Plant");
}

}  // namespace
}  // namespace app
