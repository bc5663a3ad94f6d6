/*
 * Checks resource scheduling and time scheduling by the dates that they write into the nodes. The
 * first tests plan nodes on the histograms of NodePlan and compare the text of plan() or the
 * warnings; each Run plans anew, so a test can change a setting or a link and run again. The later
 * tests work out dates from durations, links and calendars, by ScheduleProject or automatically
 * after a change. The expected days count on 1 March being a Monday and on free weekends, unless a
 * calendar says otherwise, and an end is the midnight after the last day of work.
 */
#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

// The loads are the durations, the resources stand in the field Team, and Done is the priority. The
// field Name gets the chosen resource, and Code the status.
struct NodePlan {
  NodePlan() {
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(29));
    scheduler.SetResourceNameNodeDataField(kTeam);
    scheduler.SetVariableTimeNodeDataField(kDuration);
    scheduler.SetPriorityNodeDataField(kDone);
    scheduler.SetResultStartDateNodeDataField(kStart);
    scheduler.SetResultEndDateNodeDataField(kEnd);
    scheduler.SetResultResourceNameNodeDataField(kName);
    scheduler.SetResultStatusNodeDataField(kCode);
    for (const char* const name : {"M1", "M2", "Oil"}) {
      const YcCurveCollection curves =
          chart.HistogramCollection().CreateHistogram(name).CurveCollection();
      // M1 and M2 can be used from the 1st on, Oil only from the 4th.
      curves.Add(name).SetValues(march(name[0] == 'M' ? 1 : 4), "1");
      // Receives the load that a run puts on the resource; the first test reads it.
      curves.Add(std::string("Load_") + name);
    }
  }

  void add(int load, const char* resources, int priority = 0) {
    // IDs count up from 1 in the order of the calls, and the links in the tests name them.
    chart.InsertNodeRecord({std::to_string(++count), {}, {}, {}, load, priority, {}, resources});
  }
  void addAt(const char* code, const char* id, int load, const char* resource) {
    // A code such as 1.2 puts the node below 1 once the nodes are grouped. It stands in the field
    // that otherwise gets the status, so a run writes over it unless the status is sent elsewhere.
    chart.InsertNodeRecord({id, {}, {}, {}, load, {}, code, resource});
  }

  // "M1 1-3": resource and days of March; or the status of one that is not planned.
  std::string plan() const {
    std::string plan;
    for (const YcNode& node : chart.NodeCollection()) {
      // std::get throws for a field without a date, so this is called only for nodes with the
      // status 0.
      const auto dayIn = [&](int field) {
        return std::to_string((std::get<DateTime>(node.DataField(field)) - march(0)) /
                              std::chrono::days(1));
      };
      const auto textIn = [&](int field) {
        const FieldValue value = node.DataField(field);
        const auto* const text = std::get_if<std::string>(&value);
        // A milestone that has no resource is shown with "-".
        return text ? *text : "-";
      };
      const std::string status = textIn(kCode);
      plan += plan.empty() ? "" : ", ";
      plan += status != "0" ? status : textIn(kName) + " " + dayIn(kStart) + "-" + dayIn(kEnd);
    }
    return plan;
  }

  YcGantt chart{testLook()};
  YcResourceScheduler1 scheduler = chart.ResourceScheduler1();
  int count = 0;
};

TEST(NodeScheduling, MaterialsStayWithTheirNodesWhenThoseAreSorted) {
  NodePlan nodes;
  nodes.add(2, "M1");
  nodes.add(3, "M2,,M1,Oil", 5);
  nodes.scheduler.SetPostTimeNodeDataField(kDuration);
  ASSERT_TRUE(nodes.scheduler.Run());
  // The second node also needs Oil, so it can't start before the 4th; it takes the 4th, the 5th
  // and the 8th. The empty name between the commas is passed over, and the time after the work
  // doesn't show in its end.
  EXPECT_EQ(nodes.plan(), "M1 1-3, M2 4-9");  // over a weekend

  const YcHistogram histogram = nodes.chart.HistogramCollection().HistogramByName("M2");
  histogram.SetVisible(true);
  const YcCurve load = histogram.CurveCollection().CurveByName("Load_M2");
  EXPECT_EQ(load.GetValues(march(5))->LeftValue, 1);
  // The 7th is a Sunday in the midst of the work, and nothing is loaded on it.
  EXPECT_EQ(load.GetValues(march(7))->LeftValue, 0);
}

TEST(NodeScheduling, GroupsAreNamedInParentheses) {
  NodePlan nodes;
  // From the 4th, when Oil begins, 17 working days are left up to the 29th, so 20 don't fit.
  nodes.add(20, "M1,Oil", -1);
  nodes.add(19, "(M1,Oil,M2)");
  // Still read as a group without the closing parenthesis. M1 is taken up to the 26th, so the node
  // gets M2.
  nodes.add(2, "(M1,M2");
  nodes.add(1, "");
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(nodes.plan(), "1000, M1 1-26, M2 1-3, 1000");
}

TEST(NodeScheduling, FollowsTheLinksOfTheChartUnlessTheyAreSwitchedOff) {
  NodePlan nodes;
  nodes.add(1, "M1");
  nodes.add(2, "M2");
  // The first ID is that of the predecessor, so node 1 waits for node 2.
  nodes.chart.InsertLinkRecord({"2", "1"});
  ASSERT_TRUE(nodes.scheduler.Run());
  EXPECT_EQ(nodes.plan(), "M1 3-4, M2 1-3");

  nodes.scheduler.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
  ASSERT_TRUE(nodes.scheduler.Run());
  // Counted back from the 29th, the last working day is Friday the 26th. Node 1 takes it, and node
  // 2 the two days before.
  EXPECT_EQ(nodes.plan(), "M1 26-27, M2 24-26");

  // Each node now waits for the other.
  nodes.chart.InsertLinkRecord({"1", "2"});
  EXPECT_EQ(messageOf<YcResourceSchedulingCyclicStructureException>([&] { nodes.scheduler.Run(); }),
            "Data are cyclic! (1,2)");
  nodes.scheduler.SetLinksEnabled(false);
  ASSERT_TRUE(nodes.scheduler.Run());
  // With the links off, the cycle doesn't matter, and both nodes end with the last working day.
  EXPECT_EQ(nodes.plan(), "M1 26-27, M2 25-27");
}

TEST(NodeScheduling, MilestonesMoveWithTheirLinksAndNeedNoResource) {
  NodePlan nodes;
  nodes.add(2, "M1");
  nodes.add(0, "M1");
  nodes.add(0, "");
  nodes.add(1, "M2");
  for (const char* const id : {"1", "2", "3"}) {
    // Joins each node to the next: 1 to 2, 2 to 3 and 3 to 4.
    nodes.chart.InsertLinkRecord({id, std::to_string(id[0] - '0' + 1)});
  }
  ASSERT_TRUE(nodes.scheduler.Run());
  // Both milestones start and end on the 3rd, where node 1 is done, and node 4 starts there too.
  EXPECT_EQ(nodes.plan(), "M1 1-3, M1 3-3, - 3-3, M2 3-4");
}

TEST(NodeScheduling, LinksPassThroughWhatHasNoResource) {
  NodePlan nodes;
  nodes.add(2, "M1");
  nodes.add(5, "");
  nodes.add(1, "M2");
  nodes.chart.InsertLinkRecord({"1", "2"});
  nodes.chart.InsertLinkRecord({"2", "3"});
  EXPECT_FALSE(nodes.scheduler.Run());
  // Node 2 can't be planned, yet node 3 still waits for node 1, to which it is joined only through
  // node 2. The five days in between aren't added.
  EXPECT_EQ(nodes.plan(), "M1 1-3, 1000, M2 3-4");
}

TEST(NodeScheduling, WhatIsDoneShortensTheWork) {
  NodePlan nodes;
  // Done holds the progress here, so it can't give the priority as well.
  nodes.scheduler.SetPriorityNodeDataField(-1);
  nodes.scheduler.SetWorkInProcessNodeDataField(kDone);
  for (const int done : {0, 25, 50, 99, 100}) nodes.add(4, "M1", done);
  ASSERT_TRUE(nodes.scheduler.Run());
  // Of four days, 4, 3, 2 and a small part of one are left, and the part takes a whole day. The
  // three days from the 5th on are the 5th, 8th and 9th. Finished work has the status 1, which
  // plan() shows in place of its dates.
  EXPECT_EQ(nodes.plan(), "M1 1-5, M1 5-10, M1 10-12, M1 12-13, 1");
}

TEST(NodeScheduling, APersonHasOneJobAtATime) {
  for (const bool ownJobFirst : {true, false}) {
    NodePlan nodes;
    if (ownJobFirst) nodes.add(2, "M2");
    nodes.add(3, "M1,M2");
    if (!ownJobFirst) nodes.add(2, "M2");
    EXPECT_TRUE(nodes.scheduler.Run());
    // M2 can help on M1 or do its own job, but not both at once. So the node added second waits
    // for the first, until the 3rd or until the 4th.
    EXPECT_EQ(nodes.plan(), ownJobFirst ? "M2 1-3, M1 3-6" : "M1 1-4, M2 4-6");
  }
}

TEST(NodeScheduling, WorkRestsWhileOneOfThoseThatItNeedsHasADayOff) {
  for (const char* const own : {"", "M2"}) {
    NodePlan nodes;
    nodes.chart.CalendarCollection().CreateCalendar("M1");  // also on weekends
    nodes.add(7, "M1,M2");
    nodes.add(0, own);  // with it, M2 is a person
    EXPECT_TRUE(nodes.scheduler.Run());
    // M1 alone would be done on the 8th, but M2 is off on the 6th and 7th, so the last two of the
    // seven days are the 8th and 9th.
    EXPECT_TRUE(nodes.plan().starts_with("M1 1-10")) << nodes.plan();
  }
}

// Two phases, and a third that links lead through.
TEST(NodeScheduling, PlansTheTasksOfPhases) {
  for (const bool backward : {false, true}) {
    NodePlan nodes;
    nodes.scheduler.SetPriorityNodeDataField(-1);
    if (backward) {
      nodes.scheduler.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
    }
    // Code holds the outline here, so the status goes to Done, which no longer gives the priority.
    nodes.scheduler.SetResultStatusNodeDataField(kDone);
    nodes.scheduler.SetResultResourceNameNodeDataField(-1);
    nodes.addAt("1", "1", 9, "");
    nodes.addAt("1.1", "2", 2, "M1");
    nodes.addAt("1.2", "3", 3, "M2");
    nodes.addAt("2", "4", 9, "M1");
    nodes.addAt("2.1", "5", 1, "M1");
    nodes.addAt("2.2", "6", 4, "M2");
    nodes.chart.InsertLinkRecord({"1", "4"});
    nodes.chart.InsertLinkRecord({"4", "6"});  // its own task
    nodes.chart.EndLoading();
    nodes.chart.GroupNodes(true);
    EXPECT_TRUE(nodes.scheduler.Run());
    std::string days;
    for (const char* const id : {"2", "3", "5", "6"}) {
      const YcNode node = nodes.chart.NodeByID(id);
      for (const int field : {kStart, kEnd}) {
        days += std::to_string((std::get<DateTime>(node.DataField(field)) - march(0)) /
                               std::chrono::days(1)) +
                " ";
      }
    }
    // The nine days of the phases themselves take no time, nor do they occupy M1. Forward, phase 2
    // starts on the 4th, when the longer task of phase 1 is done. Backward, node 6 needs the 23rd
    // to the 26th, so both tasks of phase 1 have to end by the 23rd.
    EXPECT_EQ(days, backward ? "19 23 18 23 26 27 23 27 " : "1 3 1 4 4 5 4 10 ");
  }
}

TEST(NodeScheduling, TellsWhyEachNodeIsNotPlanned) {
  NodePlan nodes;
  std::string reasons;
  nodes.chart.YcResourceSchedulingWarning([&](const auto& event) {
    using enum YcResourceSchedulingWarningType;
    // The text names the record up to the first colon, and the reason follows from there. Without
    // a colon, substr would throw.
    if (event.WarningType == ycResSchedOperationNotPlanned)
      reasons += event.DataRecord.ID() + event.Text.substr(event.Text.find(':')) + '\n';
  });
  // Twice the 20 working days between the 1st and the 29th.
  nodes.add(40, "M1");
  nodes.add(1, "M2");
  nodes.add(1, "");
  // There is no histogram for Gas, so the node can't be planned although M2 has room.
  nodes.add(1, "M2,Gas");
  nodes.chart.InsertLinkRecord({"1", "2"});
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(reasons,
            "1: Its resource has no room for it up to 29.03.27.\n"
            "2: It waits for \"1\", which isn't planned.\n"
            "3: It names no resource.\n"
            "4: \"Gas\", which it needs beside its resource, isn't free while that has room up to "
            "29.03.27.\n");
}

TEST(NodeScheduling, NamesTheTaskForWhichAPhaseWaits) {
  NodePlan nodes;
  std::string reasons;
  nodes.chart.YcResourceSchedulingWarning([&](const auto& event) {
    using enum YcResourceSchedulingWarningType;
    if (event.WarningType == ycResSchedOperationNotPlanned) reasons += event.Text + '\n';
  });
  nodes.scheduler.SetPriorityNodeDataField(-1);
  nodes.scheduler.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
  nodes.addAt("1", "Floors", 0, "");
  nodes.addAt("1.1", "Concrete", 10, "M1");
  nodes.addAt("2", "Roof", 0, "");
  nodes.addAt("2.1", "Tiles", 1, "M2");
  nodes.addAt("3", "Painting", 0, "");
  nodes.addAt("3.1", "Walls", 15, "M2");  // leaves no time for the concrete
  // Concrete and then Walls need 25 working days, but the window has 20. The links join phases,
  // while the message has to name the tasks that wait and are waited for.
  for (const char* const phase : {"Painting", "Roof"})
    nodes.chart.InsertLinkRecord({"Floors", phase});
  nodes.chart.EndLoading();
  nodes.chart.GroupNodes(true);
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(reasons, "Maindata \"Walls\": It waits for \"Concrete\", which isn't done in time.\n");
}

// Between several tasks on both sides stands a milestone, of which nobody is told.
TEST(NodeScheduling, TellsNoTaskToWaitForItsOwnPhase) {
  NodePlan nodes;
  std::string reasons;
  nodes.chart.YcResourceSchedulingWarning([&](const auto& event) {
    using enum YcResourceSchedulingWarningType;
    if (event.WarningType == ycResSchedOperationNotPlanned) reasons += event.Text + '\n';
  });
  const YcDataTableFieldCollection fields =
      nodes.chart.DataTableCollection().DataTableByName("Maindata").DataTableFieldCollection();
  fields.Add("Due").SetType(YcDataTableFieldType::ycDataTableFieldDateTimeType);
  // The index is known only after the field has been added. The values below are lengthened up to
  // it, since the other fields end before it.
  const int due = fields.DataTableFieldByName("Due").DataFieldIndex();
  nodes.scheduler.SetDueDateNodeDataField(due);
  nodes.scheduler.SetPriorityNodeDataField(-1);
  nodes.scheduler.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
  const auto add = [&](const char* id, const char* code, int load, const char* resource) {
    FieldValues values{id, {}, {}, {}, load, {}, code, resource};
    values.resize(due + 1);
    // Holds for the second phase and its tasks, which must be done with Friday the 5th.
    if (code[0] == '2') values[due] = march(6);
    nodes.chart.InsertNodeRecord(values);
  };
  add("Floors", "1", 0, "");
  add("Concrete", "1.1", 4, "M1");
  add("Drains", "1.2", 1, "M1");
  add("Painting", "2", 0, "");
  add("Walls", "2.1", 2, "M2");
  add("Doors", "2.2", 1, "M2");
  nodes.chart.InsertLinkRecord({"Floors", "Painting"});
  nodes.chart.EndLoading();
  nodes.chart.GroupNodes(true);
  // The tasks of Floors need five days on M1, and those of Painting three more on M2 after them,
  // but there are only five working days before the 6th.
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(reasons,
            "Maindata \"Concrete\": Its resource has no room for it up to 04.03.27.\n"
            "Maindata \"Drains\": Its resource has no room for it up to 05.03.27.\n"
            "Maindata \"Walls\": It waits for \"Drains\", which isn't planned.\n"
            "Maindata \"Doors\": It waits for \"Drains\", which isn't planned.\n");
}

TEST(NodeScheduling, PlansPhasesJustInTimeLikeTheDayBeforeWhenOneOfTheirTasksHasBegun) {
  NodePlan nodes;
  nodes.scheduler.SetPriorityNodeDataField(-1);
  nodes.scheduler.SetWorkInProcessNodeDataField(kDone);
  nodes.scheduler.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
  nodes.addAt("1", "Floors", 0, "");
  nodes.addAt("1.1", "Above", 1, "M1");
  nodes.addAt("1.2", "Below", 4, "M1");
  nodes.addAt("2", "Roof", 0, "");
  nodes.addAt("2.1", "Tiles", 2, "M2");
  nodes.addAt("3", "Rooms", 0, "");
  nodes.addAt("3.1", "Doors", 1, "M2");
  nodes.addAt("3.2", "Walls", 3, "M1");
  for (const char* const phase : {"Roof", "Rooms"}) nodes.chart.InsertLinkRecord({"Floors", phase});
  // The second run would otherwise find statuses where the codes of the outline were.
  nodes.scheduler.SetResultStatusNodeDataField(-1);
  nodes.chart.EndLoading();
  nodes.chart.GroupNodes(true);
  const auto startOf = [&](const char* id) {
    const FieldValue start = nodes.chart.NodeByID(id).DataField(kStart);
    return (std::get<DateTime>(start) - march(0)) / std::chrono::days(1);
  };
  const auto starts = [&] {
    // Below comes first, so before[0] is its start.
    return std::vector{startOf("Below"), startOf("Above"), startOf("Tiles"), startOf("Doors"),
                       startOf("Walls")};
  };
  ASSERT_TRUE(nodes.scheduler.Run());
  const auto before = starts();
  const YcNode below = nodes.chart.NodeByID("Below");
  // One of its four days, which is just the time that passes until the new start of planning.
  below.SetDataField(kDone, 25);
  below.Update();
  nodes.chart.ResourceScheduler2().SetPlanningStartDate(march(static_cast<int>(before[0]) + 1));
  EXPECT_TRUE(nodes.scheduler.Run());
  // Below has to keep its start too, though that now lies before the start of planning.
  EXPECT_EQ(starts(), before);
}

TEST(NodeScheduling, AToleranceWidensTheWindow) {
  constexpr int kToleranceOnDueDates = 3002;
  NodePlan nodes;
  // One day more than the window has room for.
  nodes.add(21, "M1");
  EXPECT_FALSE(nodes.scheduler.Run());
  nodes.scheduler.SetInternalParam(kToleranceOnDueDates, 1);
  EXPECT_TRUE(nodes.scheduler.Run());
  // A tolerance of 1 adds Monday the 29th as the 21st working day, so the work ends on the 30th.
  EXPECT_EQ(nodes.plan(), "M1 1-30");
}

TEST(NodeScheduling, ANodeMayNameTheHistogramAndTheCurveOfItsResource) {
  NodePlan nodes;
  // The names of the histogram and the curve are read from Name and Code, so no results may be
  // written there.
  nodes.scheduler.SetResultResourceNameNodeDataField(-1);
  nodes.scheduler.SetResultStatusNodeDataField(-1);
  nodes.scheduler.SetResourceCapacityHistogramNameNodeDataField(kName);
  nodes.scheduler.SetResourceCapacityCurveNameNodeDataField(kCode);
  const YcCurveCollection curves =
      nodes.chart.HistogramCollection().HistogramByName("M1").CurveCollection();
  curves.Add("Late").SetValues(march(8), "1");
  nodes.chart.InsertNodeRecord({"1", "Oil", {}, {}, 1, {}, {}, "Saw"});
  nodes.chart.InsertNodeRecord({"2", "M1", {}, {}, 1, {}, "Late", "Mill"});
  ASSERT_TRUE(nodes.scheduler.Run());
  // Saw and Mill have no histograms of their own. The first node follows Oil, which starts on the
  // 4th; the second follows the curve Late and not the curve M1, which would let it start on the
  // 1st.
  EXPECT_EQ(nodes.chart.NodeByID("1").DataField(kStart), FieldValue(march(4)));
  EXPECT_EQ(nodes.chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));
}

// As its histogram shows it.
TEST(NodeScheduling, AnEquidistantCurveOffersWhatEachOfItsStepsHolds) {
  NodePlan nodes;
  const YcCurve capacity =
      nodes.chart.HistogramCollection().HistogramByName("M1").CurveCollection().CurveByName("M1");
  // Takes away the value set by the constructor, which offers M1 from the 1st on.
  capacity.Clear();
  capacity.SetPointsEquidistant(true);
  capacity.SetValues(march(1), "0;0;1;0;1");
  nodes.add(2, "M1");
  ASSERT_TRUE(nodes.scheduler.Run());
  // The five values stand for the 1st to the 5th, so there is room on the 3rd and the 5th. The
  // work takes both days and rests on the 4th.
  EXPECT_EQ(nodes.plan(), "M1 3-6");
  nodes.add(1, "M1");
  EXPECT_FALSE(nodes.scheduler.Run()) << "behind the last step";
}

TEST(NodeScheduling, AllLoadsCanBeHeldToOneLimit) {
  constexpr int kMostItemsInStep = 3872;
  NodePlan nodes;
  const YcHistogram large = nodes.chart.HistogramCollection().HistogramByName("M1");
  large.CurveCollection().CurveByName("M1").SetValues(march(1), "6");
  nodes.scheduler.SetVariableTimeNodeDataField(-1);
  // The field Duration now gives a number of items and no longer days.
  nodes.scheduler.SetQuantityNodeDataField(kDuration);
  nodes.add(6, "M1");
  nodes.add(2, "M2");
  nodes.scheduler.SetInternalParam(kMostItemsInStep, 2);
  ASSERT_TRUE(nodes.scheduler.Run());
  // M1 could take all six items in one day, but the limit of 2 spreads them over three. M2 has
  // room for one item a day, which is below the limit, so its two items take two days.
  EXPECT_EQ(nodes.plan(), "M1 1-4, M2 1-3");
}

TEST(NodeScheduling, TellsWhichFieldIsMissing) {
  using NotSet = YcResourceSchedulingDataFieldIndexNotSetException;
  NodePlan nodes;
  const auto run = [&] { nodes.scheduler.Run(); };
  // One more than the last field, as the fields of the nodes run from 0 to 7.
  nodes.scheduler.SetDueDateNodeDataField(8);
  EXPECT_EQ(messageOf<YcResourceSchedulingDataFieldIndexOutOfRangeException>(run),
            "One or more data field indices are set higher the count of data fields! (8, where the "
            "last one of \"Maindata\" is 7)");
  const std::string notSet = "One or more required data field indices are not set unequal to -1! ";
  nodes.scheduler.SetDueDateNodeDataField(-1);
  nodes.scheduler.SetResultEndDateNodeDataField(-1);
  // Of the three result fields only the start is left, and a run needs two of them.
  EXPECT_EQ(messageOf<NotSet>(run),
            notSet + "(two of ResultStartDate-, ResultEndDate- and ResultDurationNodeDataField)");
  nodes.scheduler.SetResourceNameNodeDataField(-1);
  // The field for the end is still missing too, but the one for the resource is told first.
  EXPECT_EQ(messageOf<NotSet>(run), notSet + "(ResourceNameNodeDataField)");
}

TEST(NodeScheduling, TellsWhoeverHearsNoReasonsThatNotAllIsPlanned) {
  NodePlan nodes;
  nodes.add(1, "Nobody");
  int told = 0;
  nodes.chart.YcErrorOccurred([&](auto&) { ++told; });
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(told, 0) << "the status tells it";
  // Now neither a status nor a handler for warnings tells of the node that isn't planned, so the
  // run raises one error.
  nodes.scheduler.SetResultStatusNodeDataField(-1);
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(told, 1);
  // A handler is enough to keep the error away, even if it does nothing.
  nodes.chart.YcResourceSchedulingWarning([](auto&) {});
  EXPECT_FALSE(nodes.scheduler.Run());
  EXPECT_EQ(told, 1);
}

// Time scheduling

void addUndatedChain(YcGantt& chart) {
  // The indices have to be set before the records come: with nodes in the chart the setter throws,
  // as the first test shows for the duration. The nodes get no dates, so those that the tests read
  // come from scheduling.
  chart.Scheduler().SetEarlyStartDateDataFieldIndex(kStart);
  chart.Scheduler().SetEarlyEndDateDataFieldIndex(kEnd);
  chart.Scheduler().SetDurationDataFieldIndex(kDuration);
  chart.InsertNodeRecord({"1", "Survey", {}, {}, 5});
  chart.InsertNodeRecord({"2", "Walls", {}, {}, 2});
  chart.InsertLinkRecord({"1", "2"});
}

TEST(TimeScheduling, WorksOutDatesOnceOrAfterEachChange) {
  YcGantt chart(testLook());
  const YcScheduler scheduler = chart.Scheduler();
  addUndatedChain(chart);
  EXPECT_EQ(scheduler.ScheduledProjectEndDate(), kNoDate);
  EXPECT_TRUE(scheduler.ScheduleProject(march(1), kNoDate));
  // Survey takes the 1st to the 5th, so Walls has to wait for Monday the 8th.
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));
  EXPECT_EQ(scheduler.ScheduledProjectStartDate(), march(1));
  EXPECT_EQ(scheduler.ScheduledProjectEndDate(), march(10));
  EXPECT_EQ(scheduler.StartDateForAutomaticScheduling(), march(1));
  // Three days are kept free on each side of the project: 1 - 3 is -2, which is 26 February, and
  // 10 + 3 is 13.
  EXPECT_EQ(chart.VisibleProjectStart(), march(-2));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(13));

  scheduler.SetAutomaticSchedulingEnabled(true);
  scheduler.SetStartDateForAutomaticScheduling(march(2));
  chart.UpdateNodeRecord({"1", "Survey", {}, {}, 1});
  // Survey now takes only the 2nd, the new start for automatic scheduling.
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(3)));
  EXPECT_THROW(scheduler.SetDurationDataFieldIndex(kDone), YcOnlyAvailableForInitializingException);

  scheduler.SetAutomaticSchedulingEnabled(false);
  chart.UpdateNodeRecord({"1", "Survey", {}, {}, 4});
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(3)));
  scheduler.SetAutomaticSchedulingEnabled(true);
  chart.UpdateNodeRecord({"2", "Walls", {}, {}, 3});
  // The four days entered while scheduling was off count now: Survey takes the 2nd to the 5th, and
  // Walls starts after the weekend.
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(8))) << "behind both changes";
}

TEST(TimeScheduling, FollowsAChangedCalendarAndATaskAheadOfAllOthers) {
  YcGantt chart(testLook());
  chart.InsertNodeRecord({"1", "A", march(8), march(13), 5});
  chart.InsertNodeRecord({"2", "B", march(8), march(13), 5});
  chart.InsertLinkRecord({"1", "2"});
  chart.EndLoading();
  chart.Scheduler().SetAutomaticSchedulingEnabled(true);
  const YcCalendar calendar = chart.CalendarCollection().Active();
  calendar.AddNonWorkInterval(march(9), march(11));
  calendar.Update();
  // The changed calendar alone has to move B, without a call of ScheduleProject. A loses the 9th
  // and 10th and works on the 8th, 11th, 12th, 15th and 16th, so B starts on the 17th.
  EXPECT_EQ(chart.NodeByID("2").DataField(kStart), FieldValue(march(17)));
  chart.InsertNodeRecord({"3", "C", march(1), march(3), 2});
  chart.EndLoading();
  // C lies a week before the other tasks and must not be pushed to their start.
  EXPECT_EQ(chart.NodeByID("3").DataField(kStart), FieldValue(march(1)));
}

TEST(TimeScheduling, WhatHandlersCorrectMovesWhatFollows) {
  using Handler = void (*)(YcNodeModifyingEventArgs&);
  // Left alone, Survey fills the first week, Walls takes the 8th and 9th, and Roof starts on the
  // 10th. Either handler moves the end of Walls to the 11th, by its duration or by the date
  // itself, and Roof has to follow.
  const struct {
    const char* what;
    Handler correct;
    int start;  // of the last task
  } cases[] = {
      {"nothing", nullptr, 10},
      {"at least three days for each",
       [](auto& event) {
         const YcNode& node = event.Node;
         if (std::get<int>(node.DataField(kDuration)) < 3) node.SetDataField(kDuration, 3);
       },
       11},
      {"no end on a Wednesday",
       [](auto& event) {
         const YcNode& node = event.Node;
         if (node.DataField(kEnd) == FieldValue(march(10))) node.SetDataField(kEnd, march(11));
       },
       11},
  };
  for (const auto& c : cases) {
    for (const bool automatic : {false, true}) {
      SCOPED_TRACE(std::string(c.what) + (automatic ? ", automatically" : ""));
      YcGantt chart(testLook());
      addUndatedChain(chart);
      chart.InsertNodeRecord({"3", "Roof", {}, {}, 1});
      chart.InsertLinkRecord({"2", "3"});
      chart.EndLoading();
      const YcScheduler scheduler = chart.Scheduler();
      scheduler.SetStartDateForAutomaticScheduling(march(1));
      scheduler.SetAutomaticSchedulingEnabled(automatic);
      // In the first case this is null, so nothing is corrected.
      chart.YcNodeModifying(c.correct);
      if (automatic) {
        // Sets off the automatic scheduling. The new duration of the last task has no influence on
        // its own start.
        chart.UpdateNodeRecord({"3", "Roof", {}, {}, 4});
      } else {
        scheduler.ScheduleProject(march(1), kNoDate);
      }
      EXPECT_EQ(chart.NodeByID("3").DataField(kStart), FieldValue(march(c.start)));
    }
  }
}

TEST(TimeScheduling, EndsWithAHandlerThatGoesOnCorrecting) {
  YcGantt chart(testLook());
  addUndatedChain(chart);
  int asked = 0;
  // Asks for 6, 7, 8 days and so on, a new duration at each call, so the dates never settle and
  // the scheduler has to stop by itself.
  chart.YcNodeModifying([&](auto& event) { event.Node.SetDataField(kDuration, 5 + ++asked); });
  EXPECT_TRUE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
  EXPECT_LT(asked, 100);
}

// Days of 8 hours end at midnight, though work ends at 16:00.
TEST(TimeScheduling, AMilestoneStandsAtTheEndOfTheLastDay) {
  using namespace std::chrono_literals;
  YcGantt chart(testLook());
  const YcCalendar office = chart.CalendarCollection().Add("Office");
  const YcWorkday day = office.WorkdayCollection().CreateWorkday("Day");
  // Runs over midnight, from 16:00 to 8:00, and leaves eight hours of work.
  day.AddNonWorkInterval(16h, 8h);
  office.AddWorkday(day, march(1), march(31));
  // A day of duration then stands for these eight hours and not for 24.
  office.SetSecondsPerWorkday(8 * 3600);
  chart.CalendarCollection().SetActive(office);
  addUndatedChain(chart);
  chart.InsertNodeRecord({"3", "Handover"});
  chart.InsertLinkRecord({"2", "3"});
  ASSERT_TRUE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
  // The workday holds for weekends too: Survey takes the 1st to the 5th, and Walls the 6th and
  // 7th.
  EXPECT_EQ(chart.NodeByID("2").DataField(kEnd), FieldValue(march(8)));
  EXPECT_EQ(chart.NodeByID("3").DataField(kStart), FieldValue(march(8)));
  EXPECT_EQ(chart.NodeByID("3").DataField(kEnd), FieldValue(march(8)));
}

TEST(TimeScheduling, AnswersWhetherAnythingHasChangedAndTellsWhyNot) {
  YcGantt chart(testLook());
  std::string messages;
  chart.YcErrorOccurred([&](auto& error) { messages += error.Text; });
  addUndatedChain(chart);
  {
    YcGantt refused(testLook());
    addUndatedChain(refused);
    refused.YcNodeModifying(
        [](auto& event) { event.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
    EXPECT_FALSE(refused.Scheduler().ScheduleProject(march(1), kNoDate));
    // The handler has refused the new dates, so the node still has none.
    EXPECT_EQ(refused.NodeByID("1").DataField(kStart), FieldValue());
  }
  chart.UpdateNodeRecord({"2", "Walls", {}, {}, 30000});
  chart.InsertNodeRecord({"3", "Roof", {}, {}, 1});
  // Roof has no link, yet the call as a whole answers false because of Walls. Once Walls is
  // corrected, Roof gets its date.
  EXPECT_FALSE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
  EXPECT_EQ(
      messages,
      "The activity \"2\" (Walls) cannot be scheduled. Check its duration, dates and calendar.");
  chart.UpdateNodeRecord({"2", "Walls", {}, {}, 3});
  EXPECT_TRUE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
  EXPECT_EQ(chart.NodeByID("3").DataField(kStart), FieldValue(march(1)));
}

TEST(TimeScheduling, TakesNoPartOfAValueThatAFileHasLeftUnreadable) {
  const struct {
    // What follows the first node in the file: the second node, a line of stars, and the link
    // between the two.
    const char* lines;
    const char* message;
  } cases[] = {
      {"2;Walls;2027-03-08;2027-03-10;5,5\r\n****\r\n1;2",
       "The activity \"2\" cannot be scheduled. "
       "The field \"Duration\" takes a whole number, not \"5,5\"."},
      {"2;Walls;3/14/2027;;5\r\n****\r\n1;2",
       "The activity \"2\" cannot be scheduled. "
       "The field \"Start\" takes a date such as 2027-03-08, not \"3/14/2027\"."},
      {"2;Walls;;;5\r\n****\r\n1;2;;a day",
       "The link \"1|2\" cannot be scheduled. "
       "The field \"Lag\" takes a whole number, not \"a day\"."},
  };
  for (const auto& c : cases) {
    const support::ScratchFolder folder;
    support::writeBytes(folder / "plan.csv",
                        "1;Ground;2027-03-01;2027-03-04;3\r\n" + std::string(c.lines) + "\r\n");
    YcGantt chart;
    std::string message;
    chart.YcErrorOccurred([&](auto& error) { message = error.Text; });
    chart.Open(folder / "plan.csv");
    const FieldValues before = chart.NodeByID("2").AllData();
    EXPECT_FALSE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
    EXPECT_EQ(message, c.message);
    // Nothing may be worked out from a readable part, such as the 5 in "5,5", so the node has to
    // stay as it was read.
    EXPECT_EQ(chart.NodeByID("2").AllData(), before);
  }
}

TEST(TimeScheduling, RefusesWhatItCannotDo) {
  // With this setting, ScheduleProject has to throw instead of answering false.
  YcGantt chart(testLookWith("[Settings]\nTimeSchedulingEnabled=NO\n"));
  EXPECT_THROW(chart.Scheduler().ScheduleProject(march(1), kNoDate),
               YcSchedulingNotEnabledException);
  EXPECT_THROW(chart.Scheduler().SetFreeFloatDataFieldIndex(99), YcIndexOutOfRangeException);
}

}  // namespace
}  // namespace gantt
