/*
 * Checks how the scheduler treats phases, the rows that the outline turns into summaries of the
 * tasks below their code: their dates, floats and links. A test builds its chart with phases() or
 * from records of ID, name, start, end, duration, done and code. GroupNodes(true) makes the
 * outline, ScheduleProject or a change under automatic scheduling sets the dates, and daysOf or
 * DataField reads them back. The later tests keep to a second rule: a phase has dates of its own
 * behind those that it shows, and they return when the outline, its summary bar or its last task
 * goes.
 */
#include <gtest/gtest.h>

#include <utility>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

// The phases 1 (tasks 2 and 3) and 4 (task 5, and the phase 6 with task 7), without links. Done is
// the total float.
YcGantt phases(const YcConfigurationStorage& look = testLook()) {
  YcGantt chart(look);
  // The scheduler writes the total float over the 0 that each record brings, so in these charts
  // kDone reads as days of float and not as progress.
  chart.Scheduler().SetTotalFloatDataFieldIndex(kDone);
  const auto task = [&](const char* id, const char* code, int duration) {
    chart.InsertNodeRecord({id, code, {}, {}, duration, 0, code});
  };
  task("1", "1", 40);  // which says nothing
  task("2", "1.1", 3);
  task("3", "1.2", 5);
  task("4", "2", 0);
  task("5", "2.1", 2);
  task("6", "2.2", 1);
  task("7", "2.2.1", 4);
  chart.EndLoading();
  // Only now do 1, 4 and 6 become summaries of the rows whose codes begin with theirs.
  chart.GroupNodes(true);
  return chart;
}

// The days of start and end, as "1-6".
std::string daysOf(const YcGantt& chart, const char* id) {
  std::string text;
  for (const int field : {kStart, kEnd}) {
    const FieldValue value = chart.NodeByID(id).DataField(field);
    const auto* const date = std::get_if<DateTime>(&value);
    // Day 1 is 1 March, and an end is the start of the day after the last one: three days from the
    // 1st read as 1-4. A field without a date adds nothing, so a task that was never scheduled
    // reads as a lone dash.
    text += date ? std::to_string((*date - march(1)) / std::chrono::days(1) + 1) : "";
    if (field == kStart) text += '-';
  }
  return text;
}

// Phase 1 lasts until the 6th, the end of task 3. The 6th and 7th are days off, so a plain link
// sends tasks 5 and 7 to the 8th, and two days of lag send them to the 10th. From there the four
// days of task 7 cross the 13th and 14th and end on the 16th. Finish to finish binds only the end
// of the phase: task 7 moves to 2-6, while task 5 stays at 1-3. A link from phase 4 to its own
// task 7 changes nothing.
TEST(Phases, LinksOfAPhaseBindItsTasksAlsoWhereAFilterHidesThem) {
  const struct {
    const char* what;
    FieldValues link;
    const char* first;   // the tasks 2 and 3
    const char* second;  // the tasks 5 and 7
  } cases[] = {
      {"none", {}, "1-4 1-6", "1-3 1-5"},
      {"finish to start", {"1", "4"}, "1-4 1-6", "8-10 8-12"},
      {"finish to start, and two days", {"1", "4", "", 2}, "1-4 1-6", "10-12 10-16"},
      {"a task before a phase", {"2", "4"}, "1-4 1-6", "4-6 4-10"},
      {"a phase before a task", {"1", "7"}, "1-4 1-6", "1-3 8-12"},
      {"start to start", {"1", "4", "SS", 1}, "1-4 1-6", "2-4 2-6"},
      {"finish to finish", {"1", "4", "FF"}, "1-4 1-6", "1-3 2-6"},
      {"a phase and its own task", {"4", "7"}, "1-4 1-6", "1-3 1-5"},
  };
  for (const auto& c : cases) {
    // Both runs expect the same days, as a task out of view has to move like one in view.
    for (const char* const filter : {"", "Milestones"}) {
      SCOPED_TRACE(std::string(c.what) + ", " + filter);
      YcGantt chart = phases();
      if (!c.link.empty()) chart.InsertLinkRecord(c.link);
      // The filter has to be set before the schedule runs. Otherwise the dates would come from a
      // run with all rows in view.
      chart.SetDataFilter(chart.FilterCollection().FilterByName(filter));
      chart.Scheduler().ScheduleProject(march(1), kNoDate);
      EXPECT_EQ(daysOf(chart, "2") + ' ' + daysOf(chart, "3"), c.first);
      EXPECT_EQ(daysOf(chart, "5") + ' ' + daysOf(chart, "7"), c.second);
      EXPECT_LT(chart.Scheduler().ScheduledProjectEndDate(), march(20));
    }
  }
}

// Phase 1 ends on the 6th, and eight working days later it is the 18th: the 8th to the 12th and
// the 15th to the 17th. The link binds only the end of phase 4, so task 7, which ends last, moves
// to 12-18. Task 5 keeps the start that was written into it.
TEST(Phases, LeaveTasksWhereTheyAreThatNoLinkMoves) {
  YcGantt chart = phases();
  for (const auto& [id, day] : {std::pair{"5", 3}, {"7", 6}}) {
    const YcNode task = chart.NodeByID(id);
    task.SetDataField(kStart, march(day));
    task.Update();
  }
  chart.InsertLinkRecord({"1", "4", "FF", 8});
  chart.Scheduler().SetScheduleSuccessorsOnlyEnabled(true);
  chart.Scheduler().ScheduleProject(march(1), kNoDate);
  EXPECT_EQ(daysOf(chart, "5"), "3-5");
  EXPECT_EQ(daysOf(chart, "7"), "12-18");
}

// Task 8 takes the 1st to the 5th, and both tasks of the leading phase wait for it, so that phase
// starts on the 8th, after two days off. The link has to hand on this day and not the start of the
// project. Each phase leads once, with the same days expected for tasks 2 and 5.
TEST(Phases, StartWithWhatReallyStartsFirst) {
  const struct {
    const char* phase;
    std::vector<const char*> tasks;
    const char* follower;
  } cases[] = {{"1", {"2", "3"}, "4"}, {"4", {"5", "7"}, "1"}};
  for (const auto& c : cases) {
    YcGantt chart = phases();
    chart.InsertNodeRecord({"8", "Before", {}, {}, 5, 0, "3"});
    for (const char* const task : c.tasks) chart.InsertLinkRecord({"8", task});
    chart.InsertLinkRecord({c.phase, c.follower, "SS"});
    chart.Scheduler().ScheduleProject(march(1), kNoDate);
    EXPECT_EQ(daysOf(chart, "2"), "8-11") << c.phase;
    EXPECT_EQ(daysOf(chart, "5"), "8-10") << c.phase;
  }
}

// The task 7 takes longest; it starts with phase 1.
TEST(Phases, TheFirstTaskOfAPhaseMaySlipNoFurtherThanWhatStartsWithIt) {
  // Task 7 takes ten days and decides the end of the project. Task 3 may slip 10 - 5 = 5 days
  // beside task 2, but only 10 - 3 - 5 = 2 days behind it. Task 2 gets 0 in each case, though its
  // own three days would leave more, because the start of phase 1 holds task 7 through the link.
  const struct {
    const char* what;
    std::vector<FieldValues> links;
    const char* floats;  // of the tasks 2, 3 and 7
  } cases[] = {
      {"one after the other", {{"2", "3"}}, "0 2 0"},
      {"side by side", {}, "0 5 0"},
      {"side by side, but moved by the first", {{"2", "3", "SS"}}, "0 5 0"},
  };
  for (const auto& c : cases) {
    YcGantt chart = phases();
    const YcNode longest = chart.NodeByID("7");
    longest.SetDataField(kDuration, 10);
    longest.Update();
    chart.InsertLinkRecord({"1", "7", "SS"});
    for (const FieldValues& link : c.links) chart.InsertLinkRecord(link);
    chart.Scheduler().ScheduleProject(march(1), kNoDate);
    std::string floats;
    for (const char* const id : {"2", "3", "7"}) {
      floats += (floats.empty() ? "" : " ") +
                std::to_string(std::get<int>(chart.NodeByID(id).DataField(kDone)));
    }
    EXPECT_EQ(floats, c.floats) << c.what;
  }
}

// Phase 1 takes the five days of task 3 and phase 4 the four days of task 7, which leaves phase 4
// a float of 1. With five days for task 7 both have 0. Without task 3, phase 1 needs only the
// three days of task 2 and has 5 - 3 = 2.
TEST(Phases, HaveTheFloatsOfTheirTasksAfterEachChange) {
  for (const char* const forced : {"YES", "NO"}) {
    YcGantt chart = phases(testLookWith("[Scheduler]\nForcedSchedule=" + std::string(forced)));
    chart.Scheduler().ScheduleProject(march(1), kNoDate);
    // From here on the changes themselves have to bring new floats, as no further call of
    // ScheduleProject follows.
    chart.Scheduler().SetAutomaticSchedulingEnabled(true);
    EXPECT_EQ(chart.NodeByID("4").DataField(kDone), FieldValue(1));
    const YcNode longest = chart.NodeByID("7");
    longest.SetDataField(kDuration, 5);
    longest.Update();
    EXPECT_EQ(chart.NodeByID("4").DataField(kDone), FieldValue(0)) << forced;
    EXPECT_EQ(chart.NodeByID("1").DataField(kDone), FieldValue(0)) << forced;
    chart.NodeByID("3").Delete();
    EXPECT_EQ(chart.NodeByID("1").DataField(kDone), FieldValue(2)) << forced;
  }
}

// The phase takes four days and what is behind it five. FS and SS leave no room. With FF the phase
// may end a day later, 5 - 4 = 1, and with SF it may start as late as the other ends, after 5
// days.
TEST(Phases, TellHowFarTheyCanSlipWithoutMovingOthersAlsoWhenSomebodyEmptiesThat) {
  const struct {
    const char* type;  // of the link from the phase to what is behind
    int days;
  } cases[] = {{"FS", 0}, {"SS", 0}, {"FF", 1}, {"SF", 5}};
  for (const auto& c : cases) {
    YcGantt chart(testLook());
    chart.Scheduler().SetFreeFloatDataFieldIndex(kDone);
    chart.InsertNodeRecord({"1", "Phase", {}, {}, {}, {}, "1"});
    chart.InsertNodeRecord({"2", "Its task", {}, {}, 4, {}, "1.1"});
    chart.InsertNodeRecord({"3", "Behind", {}, {}, 5, {}, "2"});
    // These ten days tell the free float from the total float: with FS the latter would be 10 - 4
    // - 5 = 1, and not 0.
    chart.InsertNodeRecord({"4", "Longest", {}, {}, 10, {}, "3"});
    chart.InsertLinkRecord({"1", "3", c.type});
    chart.EndLoading();
    chart.GroupNodes(true);
    chart.Scheduler().SetAutomaticSchedulingEnabled(true);
    chart.Scheduler().ScheduleProject(march(1), kNoDate);
    EXPECT_EQ(chart.NodeByID("1").DataField(kDone), FieldValue(c.days)) << c.type;
    // The record comes with an empty float field, and no date changes with it. The phase has to
    // show its float again all the same.
    chart.UpdateNodeRecord({"1", "Renamed", {}, {}, {}, {}, "1"});
    EXPECT_EQ(chart.NodeByID("1").DataField(kDone), FieldValue(c.days)) << c.type;
  }
}

// The link would send task 5 behind phase 1, to the 8th. The handler moves it into phase 1 while
// the schedule is being written, so it has to end up at the start of the project, at 1-3.
TEST(Phases, FollowWhenAHandlerOfTheirScheduleGivesThemAnotherTask) {
  YcGantt chart = phases();
  chart.InsertLinkRecord({"1", "4"});
  chart.EndLoading();
  bool isMoved = false;
  chart.YcNodeModifying([&](const auto&) {
    // The flag is set before the change is made, so a call that the Update below brings about
    // returns here, and the task is moved just once.
    if (std::exchange(isMoved, true)) return;
    const YcNode task = chart.NodeByID("5");
    task.SetDataField(kCode, "1.3");
    task.Update();
  });
  chart.Scheduler().ScheduleProject(march(1), kNoDate);
  EXPECT_EQ(daysOf(chart, "5"), "1-3");
}

// Afterwards phase 1 has tasks 2 and 7, with four days at most, and phase 4 has 5, 6 and 3, with
// five, hence the floats 1 and 0. Row 6 has lost its only task, so its own duration of one day
// counts.
TEST(Phases, FollowWhenARunOfChangesTakesTheirTasksElsewhere) {
  YcGantt chart = phases();
  chart.Scheduler().ScheduleProject(march(1), kNoDate);
  chart.Scheduler().SetAutomaticSchedulingEnabled(true);
  // Both moves have to take effect together when updates resume, and not one by one.
  chart.SuspendUpdate(true);
  for (const auto& [id, code] : {std::pair("3", "2.3"), std::pair("7", "1.3")}) {
    const YcNode task = chart.NodeByID(id);
    task.SetDataField(kCode, code);
    task.Update();
  }
  chart.SuspendUpdate(false);
  EXPECT_EQ(daysOf(chart, "6"), "1-2") << "a task now";
  EXPECT_EQ(chart.NodeByID("1").DataField(kDone), FieldValue(1));
  EXPECT_EQ(chart.NodeByID("4").DataField(kDone), FieldValue(0));
}

// Task 5 may not start before phase 1 does, and phase 1 starts with its first task, but both of
// its tasks wait for the end of task 5. If one of them didn't, the phase could still start with
// that one. The schedule fails with a single error and writes no dates.
TEST(Phases, WhoseTasksWaitForWhatStartsWithThemAreACircle) {
  YcGantt chart = phases();
  std::string errors;
  chart.YcErrorOccurred([&](const auto& error) { errors += error.Text; });
  chart.InsertLinkRecord({"1", "5", "SS"});
  for (const char* const task : {"2", "3"}) chart.InsertLinkRecord({"5", task});
  EXPECT_FALSE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
  EXPECT_EQ(errors, "Project has cycled links!");
  EXPECT_EQ(daysOf(chart, "2"), "-");
}

// Levels tell the parent by the row above, which a filter can hide.
TEST(Phases, AFilterMakesNoneOfATask) {
  // The codes are levels here. Once the filter hides row 2, whose 100 isn't below 100, row 3 with
  // level 2 stands right below row 1 with level 1. Taken for its task, it would give row 1 its own
  // four days, 8-12, in place of 8-10.
  YcGantt chart(
      testLookWith("[Parameter]\nStructureType=LEVEL\n"
                   "[EncryptedDataFieldIDs]\nIF_SC2=6\n"));
  chart.InsertNodeRecord({"1", "Task", {}, {}, 2, 0, "1"});
  chart.InsertNodeRecord({"2", "Phase", {}, {}, {}, 100, "1"});
  chart.InsertNodeRecord({"3", "Its task", {}, {}, 4, 0, "2"});
  chart.EndLoading();
  chart.GroupNodes(true);
  chart.Scheduler().ScheduleProject(march(1), kNoDate);
  const YcFilter open = chart.FilterCollection().Add("Open");
  require(open, kDone, YcOperator::ycIntLess, "100");
  chart.SetDataFilter(open);
  ASSERT_EQ(daysOf(chart, "1"), "1-3");
  chart.Scheduler().ScheduleProject(march(8), kNoDate);
  chart.SetDataFilter({});
  EXPECT_EQ(daysOf(chart, "1"), "8-10");
  EXPECT_EQ(daysOf(chart, "3"), "8-12");
  EXPECT_EQ(chart.NodeByID("1").DataField(kDuration), FieldValue(2));
}

TEST(Phases, KeepTheirOwnDatesBesideThoseOfTheirTasks) {
  YcGantt chart(testLook());
  chart.InsertNodeRecord({"1", "Roof", march(1), march(6), 5, 60, "1"});
  chart.InsertNodeRecord({"2", "Garden", march(15), march(27), 10, 0, "2"});
  chart.InsertNodeRecord({"3", "Idea", {}, {}, {}, 0, "3"});
  chart.EndLoading();
  chart.GroupNodes(true);
  const YcNode garden = chart.NodeByID("2"), idea = chart.NodeByID("3");
  // The second round shows that the phase still has its own dates after it has shown others once.
  for (int time = 0; time < 2; ++time) {
    ASSERT_TRUE(garden.OutlineIndent());
    EXPECT_EQ(daysOf(chart, "1"), "15-27");
    ASSERT_TRUE(garden.OutlineOutdent());
    EXPECT_EQ(daysOf(chart, "1"), "1-6");
  }
  ASSERT_TRUE(idea.OutlineIndent());
  EXPECT_EQ(daysOf(chart, "2"), "15-27") << "the idea has no dates";
  ASSERT_TRUE(garden.OutlineIndent());
  EXPECT_EQ(daysOf(chart, "1"), "15-27");
  // Whatever becomes of the idea below the garden, it has no dates, so the roof is back at its
  // own.
  garden.Delete();
  EXPECT_EQ(daysOf(chart, "1"), "1-6");
}

TEST(Phases, KeepTheirOwnDatesWhenAutomaticSchedulingMeetsTheirFirstTask) {
  YcGantt chart(testLook());
  chart.InsertNodeRecord({"1", "Roof", march(1), march(6), 5, 0, "1"});
  chart.GroupNodes(true);
  chart.Scheduler().SetAutomaticSchedulingEnabled(true);
  chart.InsertNodeRecord({"2", "Tiles", march(1), march(2), 1, 0, "1.1"});
  chart.EndLoading();
  EXPECT_EQ(daysOf(chart, "1"), "1-2");
  // Automatic scheduling goes off before the task does, so that the 1-6 below are the dates that
  // the phase has kept and not those of a new schedule.
  chart.Scheduler().SetAutomaticSchedulingEnabled(false);
  chart.NodeByID("2").Delete();
  EXPECT_EQ(daysOf(chart, "1"), "1-6");
}

// Programs send what they know of a phase: its own values, or those that it shows.
TEST(Phases, ChangeTheirOwnDatesWhileTheyShowThoseOfTheirTasks) {
  // The phase shows 8-13 with five days, those of its task. A sent value counts as new if it is
  // neither its own nor the one shown. In "a start" only the 2nd is new, so its own five days run
  // from there, over the 6th and 7th, to the 9th. In "an end" the 9th is new and its own start
  // stays, which makes six days. If the new end lies before its own start, the shown start is
  // taken: 8-11 with three days.
  const FieldValue none;
  const struct {
    const char* what;
    FieldValues own, sent, after;
  } cases[] = {
      {"its own record", {march(1), march(6), 5}, {march(1), march(6), 5}, {march(1), march(6), 5}},
      {"what it shows", {march(1), march(6), 5}, {march(8), march(13), 5}, {march(1), march(6), 5}},
      {"its own, ending with the task",
       {march(1), march(13), 10},
       {march(1), march(13), 10},
       {march(1), march(13), 10}},
      {"its own, without a duration",
       {march(1), march(13), none},
       {march(1), march(13), none},
       {march(1), march(13), none}},
      {"a start", {march(1), march(6), 5}, {march(2), march(13), 5}, {march(2), march(9), 5}},
      {"an end", {march(1), march(6), 5}, {march(8), march(9), 5}, {march(1), march(9), 6}},
      {"a duration", {march(1), march(6), 3}, {march(8), march(13), 6}, {march(1), march(9), 6}},
      {"a start behind its own end",
       {march(1), march(6), 5},
       {march(15), march(13), 5},
       {march(15), march(20), 5}},
      {"new dates with the start that it shows",
       {march(1), march(6), 5},
       {march(8), march(11), 3},
       {march(8), march(11), 3}},
      {"an end behind the start that it shows",
       {march(15), march(20), 5},
       {march(8), march(11), 5},
       {march(8), march(11), 3}},
  };
  for (const auto& c : cases) {
    YcGantt chart(testLook());
    const auto phase = [](const char* name, const FieldValues& dates) {
      return FieldValues{"1", name, dates[0], dates[1], dates[2], 0, "1"};
    };
    const auto datesOf = [&](const char* id) {
      // Start, end and duration, the three fields before kDone.
      const FieldValues values = chart.NodeByID(id).AllData();
      return FieldValues(values.begin() + kStart, values.begin() + kDone);
    };
    chart.InsertNodeRecord(phase("Roof", c.own));
    chart.InsertNodeRecord({"2", "Tiles", march(8), march(13), 5, 0, "1.1"});
    chart.EndLoading();
    chart.GroupNodes(true);
    chart.UpdateNodeRecord(phase("Renamed", c.sent));
    EXPECT_EQ(chart.NodeByID("1").DataField(kName), FieldValue("Renamed"));
    // Without a duration of its own the phase shows none, though its task has one.
    const FieldValue shown = c.own[2] == none ? none : FieldValue(5);
    EXPECT_EQ(datesOf("1"), (FieldValues{march(8), march(13), shown})) << c.what;

    // Three ways to see its own dates follow: no outline, no summary bar, and no task below it.
    chart.GroupNodes(false);
    EXPECT_EQ(datesOf("1"), c.after) << c.what << ", outline switched off";
    chart.GroupNodes(true);
    chart.SetSummaryBarsVisible(-1, false);
    EXPECT_EQ(datesOf("1"), c.after) << c.what << ", without a summary bar";
    chart.SetSummaryBarsVisible(-1, true);
    EXPECT_EQ(datesOf("1"), (FieldValues{march(8), march(13), shown})) << c.what;
    ASSERT_TRUE(chart.NodeByID("2").OutlineOutdent());
    EXPECT_EQ(datesOf("1"), c.after) << c.what << ", without a task";
  }
}

// Here the 13th is written field by field and counts as a new end, though the phase shows the same
// day. If it were passed over as in a whole record, five days from the 9th would end on the 16th.
TEST(Phases, TakeANewStartThatIsWrittenWithTheEndThatTheyShow) {
  for (const FieldValue& duration : {FieldValue(), FieldValue(5)}) {
    YcGantt chart(testLook());
    chart.InsertNodeRecord({"1", "Roof", march(1), march(6), duration, 0, "1"});
    chart.InsertNodeRecord({"2", "Tiles", march(8), march(13), 5, 0, "1.1"});
    chart.GroupNodes(true);
    const YcNode phase = chart.NodeByID("1");
    phase.SetDataField(kStart, march(9));
    phase.SetDataField(kEnd, march(13));
    phase.Update();
    EXPECT_EQ(daysOf(chart, "1"), "8-13");
    chart.GroupNodes(false);
    EXPECT_EQ(daysOf(chart, "1"), "9-13");
  }
}

}  // namespace
}  // namespace gantt
