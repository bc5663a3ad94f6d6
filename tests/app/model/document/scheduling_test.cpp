/*
 * Runs the scheduler on a small net and checks the dates, floats and messages that it leaves. Net
 * loads its nodes unscheduled; run then forces a pass from day 1, and daysOf turns the resulting
 * dates back into day numbers. With automatic scheduling, a pass follows from loading or changing
 * records instead, and waits while updates are suspended. Day 1 is Monday, 1 March 2027, and an
 * end is the day after the last one worked, so 1 to 4 means three days.
 */
#include "app/model/document/scheduling.h"

#include <gtest/gtest.h>

#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/model/selection/selection.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::PlanField;
using Days = std::pair<int, int>;

constexpr TextView kAllTimeIsWork =
    u"[Calendar]\nCurrentCalendarName=YES:Always\n[Calendar_1]\nName=Always\n";
// The text ends inside the Scheduler section, so a key that is appended without a heading belongs
// to that section.
constexpr TextView kAutomatic =
    u"[BarMenuItems]\nAutoSchedule=YES\n[Scheduler]\nScheduleStart=01.03.2027;00:00:00;\n";

// A, of 3 days, precedes B, of 2, and C, of 5. All start on the first day until they are scheduled.
struct Net : support::ChartFixture {
  // The calendar comes first in the configuration and the changes follow. Events from loading are
  // cleared, so that a test sees those of its own steps.
  explicit Net(TextView changes = {}, TextView calendar = kAllTimeIsWork)
      : ChartFixture(Text(calendar) + Text(changes)) {
    load({{u"A", 1, 4}, {u"B", 1, 3}, {u"C", 1, 6}}, {{u"A", u"B"}, {u"A", u"C"}});
    view.events.clear();
  }
  // The result is false when nothing changes, and also when a cycle prevents the run.
  bool run() {
    return project().scheduling().scheduleProject({.force = true, .start = seconds(1)});
  }
  Days daysOf(TextView id) const {
    const auto day = [&](int field) {
      // The difference is taken in signed 64 bits, as unsigned seconds would wrap for a date
      // before day 1. A missing date counts as 0 seconds.
      return 1 + int((int64_t{node(id).readSecondsEntry(field).value_or(0)} - seconds(1)) / 86400);
    };
    return {day(PlanField::start), day(PlanField::end)};
  }
};

TEST(Scheduling, WritesDatesAndFloatsAndMovesTheBars) {
  Net net;
  std::vector<Watched<RyLogicNode>> changed;
  EXPECT_TRUE(net.project().scheduling().scheduleProject(
      {.force = true, .start = net.seconds(1), .changed = &changed}));
  // A ends on day 4, where both successors start. C ends last, on day 9, so B, which is done on
  // day 6, has a float of 3, and A, which C waits for, has none.
  EXPECT_EQ(net.daysOf(u"B"), Days(4, 6));
  EXPECT_EQ(net.daysOf(u"C"), Days(4, 9));
  EXPECT_EQ(net.node(u"B").readEntry(PlanField::totalFloat), u"3");
  EXPECT_EQ(net.node(u"A").readEntry(PlanField::totalFloat), u"0") << "was empty";
  // A keeps its dates but counts as changed too, because its empty float is filled with 0.
  EXPECT_EQ(changed.size(), 3u);
  EXPECT_EQ(net.view.statusLines.back(),
            "Project start: 01.03.2027;00:00:00; - Project end 09.03.2027;00:00:00;");
  net.view.getEventInfoHandler().throwEvents();
  EXPECT_EQ(net.view.eventsNamed("NodeModifyComplete").size(), 3u);
  EXPECT_FALSE(net.run()) << "nothing changes a second time";

  support::ChartFixture fresh(kAllTimeIsWork);
  fresh.load({{u"A", 1, 4}, {u"B", 4, 6}, {u"C", 4, 9}}, {{u"A", u"B"}, {u"A", u"C"}});
  EXPECT_TRUE(areSame(net.picture(), fresh.picture()));
}

TEST(Scheduling, CountsByTheCalendarOfEachNode) {
  // With no calendar configured the weekend is free: C works on the 4th, 5th, 8th, 9th and 10th
  // and ends on day 11.
  Net weekdays({}, {});
  weekdays.run();
  EXPECT_EQ(weekdays.daysOf(u"C"), Days(4, 11));

  // Standard is closed on the 5th and 6th but works on the 7th, so C uses the 4th and the 7th to
  // 10th and ends on day 11. B counts by Always and is done on day 6, where Standard would make it
  // 8.
  Net own(
      u"[Calendar_1]\nName=Standard\n[Calendar_2]\nName=Always\n"
      u"[Calendar_1Interval_1]\nName=Closed\nProfileName=<NONWORK>\nInfo=05.03.2027,06.03.2027\n"
      u"[EncryptedDataFieldIDs]\nCalendarFieldID=7\n",
      u"[Calendar]\nCurrentCalendarName=YES:Standard\n");
  own.updateNode(support::Task{.id = u"B", .start = 1, .end = 3, .team = u"Always"});
  own.run();
  EXPECT_EQ(own.daysOf(u"B"), Days(4, 6));
  EXPECT_EQ(own.daysOf(u"C"), Days(4, 11));
}

TEST(Scheduling, HeedsTheTypeAndLagOfLinks) {
  // D takes 2 days and follows C, which runs from 4 to 9. An empty type acts as finish to start.
  // SS with lag 1 starts D on 4 + 1 = 5. FF makes D end on 9 and so start on 7. SF with lag 3
  // makes it end on 4 + 3 = 7 and so start on 5.
  const struct {
    TextView type;
    int lag;
    Days days;
  } cases[] = {{u"", 0, {9, 11}},
               {u"FS", 2, {11, 13}},
               {u"SS", 1, {5, 7}},
               {u"FF", 0, {7, 9}},
               {u"SF", 3, {5, 7}}};
  for (const auto& c : cases) {
    Net net;
    net.addNode(support::Task{u"D", 1, 3});
    net.addLink(u"C", u"D", c.type, c.lag);
    net.endLoading();
    net.run();
    EXPECT_EQ(net.daysOf(u"D"), c.days) << toUtf8(c.type);
  }
}

TEST(Scheduling, ATaskWithoutADurationStaysAsLongAsItIs) {
  Net net;
  net.run();
  // The first run has put B behind A. If the empty duration were taken as 0, B would move back to
  // day 1.
  net.node(u"A").writeEntry(PlanField::duration, u"");
  net.run();
  EXPECT_EQ(net.daysOf(u"B"), Days(4, 6));
}

TEST(Scheduling, ACycleIsReportedAndSelectedAndChangesNothing) {
  Net net;
  // Closes a ring of A and C. B depends on A but lies outside the ring, so it is not selected, and
  // it keeps the dates it was loaded with.
  net.addLink(u"C", u"A");
  net.endLoading();
  EXPECT_FALSE(net.run());
  EXPECT_EQ(net.view.errors, std::vector<std::string>{"Project has cycled links!"});
  const Selection& selection = net.chart().selection();
  EXPECT_TRUE(selection.isSelected(net.node(u"A")) && selection.isSelected(net.node(u"C")));
  EXPECT_EQ(selection.size(), 2u);
  EXPECT_EQ(net.daysOf(u"B"), Days(1, 3));
}

TEST(Scheduling, LeavesOutLinksThatAreToBeIgnored) {
  Net net;
  net.run();
  // The lag field serves here as the mark for links to ignore. If the 1 were read as a lag, B
  // would go to day 5; with the link ignored, B is free to start on day 1.
  net.project().getScheduleData().setFieldIndex(ScheduleEntry::ignoreLink,
                                                support::RelationField::lag);
  net.project().records().getLinkByID(u"A", u"B")->writeEntry(support::RelationField::lag, 1);
  net.run();
  EXPECT_EQ(net.daysOf(u"B"), Days(1, 3));
}

TEST(Scheduling, WithoutAWindowStartsAtTheEarliestNode) {
  // B and C start on day 1, so the run begins there and pulls A back from 3 to 1, with B after it
  // on day 4. With successors only, A stays at 3 to 6 and B follows on day 6.
  for (const bool successorsOnly : {false, true}) {
    Net net;
    net.updateNode(support::Task{u"A", 3, 6});
    net.project().scheduling().setScheduleSuccessorsOnly(successorsOnly);
    net.project().scheduling().scheduleProject({.force = true});
    EXPECT_EQ(net.daysOf(u"B"), successorsOnly ? Days(6, 8) : Days(4, 6));
  }
}

TEST(Scheduling, WidensTheTimeScaleWhenAskedTo) {
  Net net(u"[Scheduler]\nExpandTimeScale=YES\n[ProjectData]\nProjectEnd=05.03.2027;00:00:00;");
  net.run();
  const RyProjectData& dates = net.project().getProjectData();
  // The schedule runs from day 1 to day 9, and the scale gets 10 more days at both ends: 1 - 10 =
  // -9 and 9 + 10 = 19.
  EXPECT_EQ(dates.getUnifiedVisibleProjectStart(), net.seconds(-9));
  EXPECT_EQ(dates.getUnifiedVisibleProjectEnd(), net.seconds(19));
}

TEST(Scheduling, AutomaticRunsFollowChangesAndWaitForASuspension) {
  Net net(kAutomatic);
  EXPECT_EQ(net.daysOf(u"C"), Days(4, 9)) << "at the end of loading";
  net.view.statusLines.clear();
  // Two links go, yet a single run must follow when the suspension ends. Until then C keeps its
  // old dates, as the check inside shows.
  net.chart().updates().whileSuspended([&] {
    Records& records = net.project().records();
    records.deleteLink(*records.getLinkByID(u"A", u"B"), false);
    records.deleteLink(*records.getLinkByID(u"A", u"C"), false);
    EXPECT_EQ(net.daysOf(u"C"), Days(4, 9));
  });
  EXPECT_EQ(net.daysOf(u"C"), Days(1, 6));
  EXPECT_EQ(net.view.statusLines.size(), 1u) << "one run";

  net.project().scheduling().setAutoSchedule(false);
  // With automatic runs off, the restored link does not move C behind A.
  net.load({}, {{u"A", u"C"}});
  EXPECT_EQ(net.daysOf(u"C"), Days(1, 6));
}

TEST(Scheduling, AutomaticRunsGoOnFromTheLastOne) {
  Net net(Text(kAutomatic) + u"ForcedSchedule=YES\n");
  // Counts the status lines since the last call and empties the list. The first call thus drops
  // those that loading has left.
  const auto runs = [&] { return std::exchange(net.view.statusLines, {}).size(); };
  runs();
  // nodeChanged is given the record as it was, so the copy must be taken before the entry is
  // written.
  const std::shared_ptr<GfDCUser> before = copyRecords(net.project(), net.node(u"B"));
  net.node(u"B").writeEntry(PlanField::name, u"Walls");
  net.chart().changes().nodeChanged(net.node(u"B"), before.get());
  EXPECT_EQ(runs(), 0u) << "scheduling reads no names";

  // The steps build on one another, so their order matters. A change of C by hand is undone, as C
  // has to follow A on day 5. Once C precedes B, B starts where C ends: on 10 at first, on 6 when
  // A is gone and C falls back to day 1, and on 8 when a new A of two days pushes C to day 3.
  const struct {
    const char* what;
    std::function<void()> change;
    Days a, b, c;
  } steps[] = {
      {"a longer task",
       [&] {
         net.updateNode(support::Task{u"A", 1, 5});
       },
       {1, 5},
       {5, 7},
       {5, 10}},
      {"a date by hand",
       [&] {
         net.updateNode(support::Task{u"C", 2, 7});
       },
       {1, 5},
       {5, 7},
       {5, 10}},
      {"a link goes",
       [&] {
         Records& records = net.project().records();
         records.deleteLink(*records.getLinkByID(u"A", u"B"), false);
       },
       {1, 5},
       {1, 3},
       {5, 10}},
      {"another comes",
       [&] {
         net.load({}, {{u"C", u"B"}});
       },
       {1, 5},
       {10, 12},
       {5, 10}},
      {"a predecessor goes", [&] { net.deleteNode(u"A"); }, {}, {6, 8}, {1, 6}},
      {"a new one comes",
       [&] {
         net.load({{u"A", 1, 3}}, {{u"A", u"C"}});
       },
       {1, 3},
       {8, 10},
       {3, 8}},
  };
  for (const auto& step : steps) {
    SCOPED_TRACE(step.what);
    step.change();
    // One step deletes A, and its empty pair of days is then not compared.
    if (net.findNode(u"A")) {
      EXPECT_EQ(net.daysOf(u"A"), step.a);
    }
    EXPECT_EQ(net.daysOf(u"B"), step.b);
    EXPECT_EQ(net.daysOf(u"C"), step.c);
  }
}

TEST(Scheduling, AnAutomaticRunFollowsATaskToAnotherCalendar) {
  Net net(Text(kAutomatic) +
              u"[Calendar_1]\nName=Standard\n[Calendar_2]\nName=Always\n"
              u"[Calendar_1Interval_1]\nName=Closed\nProfileName=<NONWORK>\n"
              u"Info=05.03.2027,06.03.2027\n[EncryptedDataFieldIDs]\nCalendarFieldID=7\n",
          u"[Calendar]\nCurrentCalendarName=YES:Standard\n");
  // By Standard, B works on the 4th and the 7th, as the two days between are closed. Always lets
  // it use the 4th and 5th, so it ends two days earlier.
  EXPECT_EQ(net.daysOf(u"B"), Days(4, 8));
  const std::shared_ptr<GfDCUser> before = copyRecords(net.project(), net.node(u"B"));
  net.node(u"B").writeEntry(PlanField::team, u"Always");
  net.chart().changes().nodeChanged(net.node(u"B"), before.get());
  EXPECT_EQ(net.daysOf(u"B"), Days(4, 6));
}

TEST(Scheduling, AnAutomaticRunAppliesNewSettingsToAllTasks) {
  Net net(kAutomatic);
  // Reports C alone as changed, so B moves only if the run also looks beyond the node that was
  // touched.
  const auto run = [&] { net.updateNode(support::Task{u"C", 2, 7}); };
  run();  // this one reads again what the first has changed
  net.project().getScheduleData().setFieldIndex(ScheduleEntry::ignoreLink,
                                                support::RelationField::lag);
  net.project().records().getLinkByID(u"A", u"B")->writeEntry(support::RelationField::lag, 1);
  run();
  EXPECT_EQ(net.daysOf(u"B"), Days(1, 3));
}

TEST(Scheduling, TheApplicationMayRefuseOrDeleteNodesMeanwhile) {
  Net net;
  // Set after loading, so it sees the events of the run. A is written for its float, and B
  // vanishes during that event. The new dates of C are refused, so it stays at 1 to 6. The run
  // still returns true, although one node is gone and another is unchanged.
  net.view.onEvent = [&](const std::string& event, EventStatus& status) {
    if (event == "DataRecordModify A") net.deleteNode(u"B");
    if (event == "DataRecordModify C") status = EventStatus::refused;
  };
  EXPECT_TRUE(net.run());
  EXPECT_EQ(net.rows(), (std::vector<std::string>{"A", "C"}));
  EXPECT_EQ(net.daysOf(u"C"), Days(1, 6));
}

}  // namespace
}  // namespace app
