/*
 * Runs the grouping operations on small charts and checks their visible results: the order of
 * rows, summary bars, pictures, selection and events. Most tests start from Departments, five jobs
 * in the groups A and B with subgroups, and vary it by extra configuration text. They then call
 * free functions on the plan's group handler, or change jobs through the fixture, and compare
 * tableRows, which names group titles and nodes from top to bottom. Diagram rows count from 0,
 * titles included.
 */
#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"
#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/group_names.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "support/app/grouped_plan.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using support::GroupedPlan;
using support::JobField;
using support::PlanField;

// Unchanged, the plan shows A, 4, A/x, 1, 5, A/y, 3, B, B/x, 2 as rows 0 to 9, and the row numbers
// in the tests refer to this order. Job 4 has no second value and so lies directly in A. Only job
// 1 has a unit, "u", which matters to the tests that group by it. The two numbers are the first
// and last day.
struct Departments : GroupedPlan {
  explicit Departments(TextView changes = {}) : GroupedPlan(Grouping::byFields, changes) {
    load({{"1", "A", "x", 1, 5, "", "u"},
          {"2", "B", "x", 2, 3},
          {"3", "A", "y", 4, 10},
          {"4", "A", "", 8, 9},
          {"5", "A", "x", 6, 7}});
  }

  // A group without nodes gives an empty string.
  std::string summary(const std::string& name) const {
    return daysOf(group(name).getSummaryNode());
  }
  // rowOf counts from the top of the chart, so the rows above the diagram are taken off.
  int diagramRowOf(TextView id) const { return rowOf(id) - chart().rows().getFirstDiagramRow(); }
  template <class Name, class Value>
  std::vector<int> rowsWith(const Name& attribute, Value value) const {
    // Bands are addressed by chart row, but the result holds diagram rows, to match diagramRowOf.
    std::vector<int> found;
    const DiagramRows& rows = chart().rows();
    for (int row = 0; row < rows.getNoOfDiagramRows(); ++row) {
      if (rows.band(rows.getFirstDiagramRow() + row).get(attribute) == value) found.push_back(row);
    }
    return found;
  }
};

using Rows = std::vector<int>;

TEST(Levels, PutMembersBeforeSubgroupsAndSumThemUp) {
  const Departments plan;
  // Node 4 stands before A/x although it starts later, on day 8, since direct members come before
  // subgroups.
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, 1, 5, A/y, 3, B, B/x, 2");
  // A reaches from the start of node 1 to the end of node 3, and so includes the nodes of its
  // subgroups.
  EXPECT_EQ(plan.summary("A"), "1-10");
  EXPECT_EQ(plan.summary("A/x"), "1-7");
  EXPECT_EQ(plan.daysOf(plan.group("A").getNode()), "1-10");
  EXPECT_GT(plan.picture().count(support::kSummaryBarColor), 0);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

// Only the second level asks for such groups, so node 4 moves from A into a subgroup "A/" behind
// the others.
TEST(Levels, AnEmptyValueGetsAGroupWhereItsLevelAsks) {
  const Departments plan(u"[GroupingLevel_2]\nCreateGroupForEmptyEntry=YES");
  EXPECT_EQ(plan.tableRows(), "A, A/x, 1, 5, A/y, 3, A/, 4, B, B/x, 2");
}

// The break lies on the last row of a group. A ends on row 6 and B, the last, gets none; on the
// second level A/x ends on row 4, A/y on row 6, and B/x is the last.
TEST(Levels, BreakPagesBehindAllGroupsButTheLast) {
  const Text breaks = u"]\nBarGroupingPagebreakAfterEachGroup=YC_HARD_AFTER";
  EXPECT_EQ(
      Departments(u"[GroupingLevel_1" + breaks).rowsWith(BandAttr::pageBreak, PageBreak::forced),
      Rows({6}));
  EXPECT_EQ(
      Departments(u"[GroupingLevel_2" + breaks).rowsWith(BandAttr::pageBreak, PageBreak::forced),
      Rows({4, 6}));
}

TEST(Levels, DrawLinesBetweenGroupsAndBelowTheLast) {
  const Departments plan(
      u"[GroupingLevel_1]\nBarGroupingSeparationLine=YES\nBarGroupingFirstSeparationLine=YES\n"
      u"[GroupingLevel_2]\nBarGroupingSeparationLine=YES\n"
      u"[NodeLevel_1]\nBarNodeSeparationLines=YES:1");
  // Row 4 divides the nodes 1 and 5, row 5 begins A/y and row 7 begins B.
  EXPECT_EQ(plan.rowsWith(BandAttr::separators, SeparatorKind::atStart), Rows({4, 5, 7}));
  EXPECT_EQ(plan.rowsWith(BandAttr::separators, SeparatorKind::atEnd), Rows({9}));
}

TEST(Levels, ASubgroupStaysCollapsedWhenItsParentExpands) {
  Departments plan;
  collapseExpandGroup(plan.groups(), plan.group("A/x"), true);
  // Collapsing A hides A/x but must leave its own collapsed flag alone, as the expanded plan shows
  // below.
  collapseExpandGroup(plan.groups(), plan.group("A"), true);
  EXPECT_EQ(plan.tableRows(), "A, B, B/x, 2");
  collapseExpandGroup(plan.groups(), plan.group("A"), false);
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, A/y, 3, B, B/x, 2");
}

TEST(Levels, WhatLiesBelowAHiddenGroupStaysInvisible) {
  Departments plan(u"[GroupingLevel_3]\nName=Unit\nBarGroupBy=YES:10\nNodesInOneLine=NO");
  showGroup(plan.groups(), plan.group("A/x"), false);
  showGroup(plan.groups(), plan.group("A"), false);
  showGroup(plan.groups(), plan.group("A"), true);
  EXPECT_TRUE(plan.group("A/x/u").isChildOfInvisible());
  // Just A/x counts as invisible: A/x/u is out of sight through its parent and not by its own
  // state.
  EXPECT_EQ(getNoOfGroups(plan.groups(), GroupChoice::invisible, &plan.group("A")), 1);
  EXPECT_EQ(plan.tableRows(), "A, 4, A/y, 3, B, B/x, 2");
}

TEST(Levels, OnlyTheProgramMayCollapseWhereTheLevelForbidsIt) {
  Departments plan(u"[GroupingLevel_1]\nBarGroupingAllowCollapseExpand=NO");
  // With apiMode off the calls count as the user's, and the level's setting applies to them.
  plan.view.apiMode = false;
  EXPECT_FALSE(collapseExpandGroup(plan.groups(), plan.group("A"), true));
  EXPECT_FALSE(toggleNodesBelowInOneLine(plan.groups(), plan.group("A")));
  // A and B are passed over, but their subgroups, whose level does not forbid it, collapse.
  collapseAllGroups(plan.groups());
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, A/y, B, B/x");
  plan.view.apiMode = true;
  EXPECT_TRUE(collapseExpandGroup(plan.groups(), plan.group("A"), true));
}

TEST(Levels, AChangedNodeMovesAndLeavesItsGroupEmpty) {
  Departments plan;
  plan.updateNode(support::Job{"3", "B", "y", 4, 10});
  // The emptied A/y keeps its title row, and B/y is created for the moved node.
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, 1, 5, A/y, B, B/x, 2, B/y, 3");
  // Without node 3, node 4 ends last in A, on day 9.
  EXPECT_EQ(plan.summary("A"), "1-9");
  EXPECT_EQ(plan.summary("B"), "2-10");
  EXPECT_EQ(plan.summary("A/y"), "");
}

TEST(Levels, SummaryBarsWaitForTheEndOfASuspension) {
  Departments plan;
  plan.chart().updates().whileSuspended([&] {
    plan.updateNode(support::Job{"5", "A", "x", 6, 20});
    // Inside the suspension the bar still shows the old end; day 20 arrives when the suspension is
    // over.
    EXPECT_EQ(plan.summary("A"), "1-10");
  });
  EXPECT_EQ(plan.summary("A"), "1-20");
}

TEST(Levels, ASummaryLayerWithADurationCountsWorkTime) {
  const Departments plan(u"[Layer_4]\nDates=2,3\nDuration=4");
  // Node 3 works for six days from a Thursday, and so ends on the Friday after.
  EXPECT_EQ(plan.summary("A/y"), "4-12");
  EXPECT_EQ(plan.group("A/y").getSummaryNode()->readNumberEntry(PlanField::duration), 8);
}

TEST(Levels, NodesShareTheRowOfTheirGroup) {
  Departments plan;
  // Job 5 now overlaps job 1, which runs from day 1 to 5, so the two cannot lie side by side in
  // the shared row.
  plan.updateNode(support::Job{"5", "A", "x", 3, 7});
  toggleNodesBelowInOneLine(plan.groups(), plan.group("A/x"));
  EXPECT_EQ(plan.diagramRowOf(u"1"), 2);
  EXPECT_EQ(plan.diagramRowOf(u"5"), 2);
  // The nodes 1 and 5 share row 2 with the title of A/x, which moves B up from row 7 to row 5.
  EXPECT_EQ(plan.group("B").getDiagramRow(), 5);

  const auto subRow = [&](TextView id) {
    return plan.node(id).in(plan.chart().getGfChart()).get(ChartNodeAttr::subRowIndex);
  };
  // Overlapping bars are stacked in sub-rows; once job 5 starts on day 6, after job 1 has ended,
  // one sub-row is enough.
  EXPECT_NE(subRow(u"1"), subRow(u"5"));
  plan.updateNode(support::Job{"5", "A", "x", 6, 7});
  EXPECT_EQ(subRow(u"1"), subRow(u"5"));
}

TEST(Levels, GroupsThatStartInOneLineArePacked) {
  GroupedPlan plan(GroupedPlan::Grouping::byFields, u"[GroupingLevel_1]\nNodesInOneLine=YES");
  plan.load({{"1", "A", "", 1, 5}, {"2", "A", "", 3, 9}, {"3", "A", "", 6, 9}});
  const auto subRow = [&](TextView id) {
    return plan.node(id).in(plan.chart().getGfChart()).get(ChartNodeAttr::subRowIndex);
  };
  // Job 2, days 3 to 9, overlaps both others and needs a sub-row of its own. The packing has to
  // happen on loading, as nothing is toggled here.
  EXPECT_NE(subRow(u"2"), subRow(u"1"));
  EXPECT_NE(subRow(u"2"), subRow(u"3"));
}

TEST(Levels, ManyGroupsCollapseAndExpandAtOnceAndTheViewHearsOfIt) {
  GroupedPlan plan;
  std::vector<support::Job> jobs;
  // Each job has a department of its own, so there are 120 groups of one node.
  for (int id = 0; id < 120; ++id) jobs.push_back({std::to_string(id), std::to_string(id)});
  plan.load(jobs);
  const std::string expanded = plan.tableRows();
  // Updates sent while loading must not be counted below.
  plan.view.paneUpdates.clear();
  collapseAllGroups(plan.groups());
  EXPECT_EQ(plan.chart().rows().getNoOfDiagramRows(), 120);
  collapseExpandGroup(plan.groups(), plan.group("7"), false);
  // One update belongs to collapsing all 120 groups and one to expanding group 7, so a bulk change
  // tells the view once and not once per group.
  EXPECT_EQ(plan.view.paneUpdates, std::vector(2, PaneUpdate::rows));
  expandAllGroups(plan.groups());
  EXPECT_EQ(plan.tableRows(), expanded);
}

TEST(Levels, OverlaidBarsAreDrawnInTheOrderOfTheirLevel) {
  Departments plan(
      u"[GroupingLevel_2]\nNodesInOneLine=YES\nNodesCollapsed=YES\nSortOverlaidNodesBy=YES:2/D");
  const auto priority = [&](TextView id) {
    return plan.node(id).in(plan.chart().getGfChart()).get(ChartNodeAttr::drawingPriority);
  };
  // Descending by field 2, job 5 comes before job 1, and the priorities follow that order from 1.
  EXPECT_EQ(priority(u"5"), 1);
  EXPECT_EQ(priority(u"1"), 2);
  toggleNodesBelowInOneLine(plan.groups(), plan.group("A/x"));
  // Toggling gives the nodes their own rows again, where nothing is overlaid and the priority
  // returns to 0.
  EXPECT_EQ(priority(u"1"), 0);
}

TEST(Levels, NewGroupsAndNodesTakeTheirSortedPlaces) {
  Departments plan(u"[GroupingLevel_1]\nSortGroupsBy=YES:9/D\n[NodeLevel_1]\nSortGroupsBy=YES:2/D");
  EXPECT_EQ(plan.tableRows(), "B, B/x, 2, A, 4, A/x, 5, 1, A/y, 3");
  plan.load({{"6", "AB"}, {"7", "A", "x", 3, 4}});
  // AB falls between B and A in descending order, and job 7, starting on day 3, between job 5 on
  // day 6 and job 1 on day 1.
  EXPECT_EQ(plan.tableRows(), "B, B/x, 2, AB, 6, A, 4, A/x, 5, 7, 1, A/y, 3");

  plan.updateNode(support::Job{"1", "A", "x", 9, 10});
  // Job 1 now starts on day 9 and so moves to the front of its group.
  sortGroupOfNode(plan.groups(), plan.job("1"));
  EXPECT_EQ(plan.tableRows(), "B, B/x, 2, AB, 6, A, 4, A/x, 1, 5, 7, A/y, 3");
  // The order given here is used instead of the level's own; by field 0, descending, the nodes
  // stand as 7, 5, 1.
  sortNodesInGroups(plan.groups(), u"0/D");
  EXPECT_EQ(plan.tableRows(), "B, B/x, 2, AB, 6, A, 4, A/x, 7, 5, 1, A/y, 3");
}

TEST(Levels, ADroppedNodeTakesTheValuesOfItsGroup) {
  Departments plan;
  // Row 3 holds node 1, so job 2 lands behind it in A/x, and its department is rewritten from B to
  // A. B/x stays behind empty.
  EXPECT_EQ(dropNode(plan.groups(), plan.job("2"), {.diagramRow = 3, .after = true}),
            Regrouping::placed);
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, 1, 2, 5, A/y, 3, B, B/x");
  EXPECT_EQ(plan.job("2").readEntry(JobField::department), u"A");

  // Row 8 is by now the title of B. Job 3 takes over that department but keeps its value y, for
  // which B/y is created.
  dropNode(plan.groups(), plan.job("3"), {.diagramRow = 8});
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, 1, 2, 5, A/y, B, B/x, B/y, 3");
}

TEST(Levels, ADroppedGroupMovesOnlyAmongItsSiblings) {
  Departments plan;
  plan.load({{"6", "A", "z"}});
  // A group is dragged by its own node, so dropNode serves groups and jobs alike.
  RyLogicNode& x = *plan.group("A/x").getNode();
  dropNode(plan.groups(), x, {.diagramRow = 5, .after = true});
  EXPECT_EQ(plan.tableRows(), "A, 4, A/y, 3, A/x, 1, 5, A/z, 6, B, B/x, 2");
  // Row 10 is the title of B/x, which has another parent than A/x.
  EXPECT_EQ(dropNode(plan.groups(), x, {.diagramRow = 10}), Regrouping::refused);
}

TEST(Levels, RenamingAGroupRewritesAllBelowIt) {
  Departments plan;
  // A name already used by a sibling is refused, and so is an empty one.
  EXPECT_FALSE(setGroupString(plan.groups(), plan.group("A"), u"B"));
  EXPECT_FALSE(setGroupString(plan.groups(), plan.group("A"), u""));
  EXPECT_TRUE(setGroupString(plan.groups(), plan.group("A"), u"C"));
  EXPECT_EQ(plan.job("1").readEntry(JobField::department), u"C");
  EXPECT_EQ(plan.group("C/y").getNode()->readEntry(JobField::department), u"C");
  // Job 6 finds the renamed C/y, while department A no longer exists and is created anew at the
  // end.
  plan.load({{"6", "C", "y"}, {"7", "A"}});
  EXPECT_EQ(plan.tableRows(), "C, 4, C/x, 1, 5, C/y, 3, 6, B, B/x, 2, A, 7");
}

TEST(Levels, StatesOutlastANewLayoutAndOrderOnlyWithPersistence) {
  const auto rearrange = [](Departments& plan) {
    collapseExpandGroup(plan.groups(), plan.group("A/y"), true);
    // Row 3 holds node 1, and without `after` job 5 is put before it. Row 0 likewise takes B
    // before A.
    dropNode(plan.groups(), plan.job("5"), {.diagramRow = 3});
    dropNode(plan.groups(), *plan.group("B").getNode(), {.diagramRow = 0});
    relayoutAllNodes(plan.chart());
    return plan.tableRows();
  };
  Departments forgetful;
  // Without persistence the new layout restores the loaded order, but A/y stays collapsed.
  EXPECT_EQ(rearrange(forgetful), "A, 4, A/x, 1, 5, A/y, B, B/x, 2");

  Departments plan(u"[Grouping]\nBarGroupingPersistence=YES");
  const std::string rearranged = "B, B/x, 2, A, 4, A/x, 5, 1, A/y";
  EXPECT_EQ(rearrange(plan), rearranged);
  KlBAIniFile saved = KlBAIniFile::scratch({});
  plan.groups().writeSettings(saved);
  // This plan loads its jobs in the original order, so the rearranged rows can only come from the
  // saved text.
  EXPECT_EQ(Departments(saved.getContents()).tableRows(), rearranged);

  EXPECT_NE(plan.groups().getLevelInfo(0)->getSavedGroups(), u"");
  plan.groups().tree().savedStates().clearAllGroupStates();
  EXPECT_EQ(plan.groups().getLevelInfo(0)->getSavedGroups(), u"");
}

TEST(Levels, AForcedStateEndsAsItsLevelSays) {
  // Both levels may collapse groups automatically, but only the first asks for their state to be
  // restored.
  Departments plan(
      u"[GroupingLevel_1]\nAutoCollapseGroups=YES\nRestoreAutoCollapsedGroups=YES\n"
      u"[GroupingLevel_2]\nAutoCollapseGroups=YES");
  for (const char* name : {"A/x", "A", "B"}) {
    EXPECT_TRUE(autoCollapseExpand(plan.groups(), plan.group(name), AutoChange::collapse));
  }
  EXPECT_FALSE(autoCollapseExpand(plan.groups(), plan.group("A"), AutoChange::expand));
  // A is restored. A/x stays collapsed because its level does not ask for restoring, and B because
  // the excepted B/x lies in it.
  EXPECT_TRUE(restoreForcedStates(plan.groups(), {.except = &plan.group("B/x")}));
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, A/y, 3, B");
  EXPECT_TRUE(plan.group("A/x").flags().collapsed);

  EXPECT_FALSE(
      autoCollapseExpand(plan.groups(), plan.group("B"), AutoChange::restore, RestoreMode::keep));
  const int field =
      plan.project().getInterface().getAdditionalFieldIndex(AdditionalField::forcedState);
  EXPECT_EQ(plan.job("4").readNumberEntry(field), -1);
}

TEST(Levels, ClicksSelectGroupsUnlessTheApplicationRefuses) {
  Departments plan;
  RyGroupHandler& groups = plan.groups();
  selectGroup(groups, plan.group("B"), {.fireEvent = true});
  selectGroup(groups, plan.group("B"), {.fireEvent = true});
  // Selecting a group that is already selected fires no second event.
  EXPECT_EQ(plan.view.eventsNamed("GroupsMark").size(), 1u);
  selectGroup(groups, plan.group("A/x"), {.shift = true});
  // The list follows the order of the plan, not the order of selection.
  EXPECT_EQ(getSelectedGroups(groups), std::vector({&plan.group("A/x"), &plan.group("B")}));
  // With control, selecting B again takes it out, which leaves A/x alone.
  selectGroup(groups, plan.group("B"), {.control = true});

  plan.view.onEvent = [](const std::string&, EventStatus& status) {
    status = EventStatus::refused;
  };
  selectGroup(groups, plan.group("A"), {.fireEvent = true});
  deselectAllGroups(groups, true);
  // With groups selected, collapsing all affects just those. That only A/x collapses therefore
  // also shows that the two refused calls left the selection as it was.
  collapseAllGroups(groups);
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, A/y, 3, B, B/x, 2");
}

TEST(Levels, ArrowKeysPassOverTitlesAndGoRoundInASharedRow) {
  Departments plan;
  toggleNodesBelowInOneLine(plan.groups(), plan.group("A/x"));
  const auto from = [&](const char* id, ArrowKey key) {
    const RyLogicNode* const found = getNeighbourNode(plan.groups(), key, plan.job(id));
    return found ? plan.nameOf(*found) : "none";
  };
  EXPECT_EQ(from("4", ArrowKey::up), "none");
  // Moving down into a shared row reaches its first node, and moving up reaches its last.
  EXPECT_EQ(from("4", ArrowKey::down), "1");
  EXPECT_EQ(from("3", ArrowKey::up), "5");
  // In a shared row the key goes round from the last node to the first; node 3 has no neighbour in
  // its row, so the key leads on to the next node below.
  EXPECT_EQ(from("5", ArrowKey::right), "1");
  EXPECT_EQ(from("3", ArrowKey::right), "2");
}

TEST(Levels, LinksComeAndGoWithTheBarsOfTheirGroups) {
  const auto link = [](Departments& plan) {
    plan.addLink(u"1", u"5");
    // This link joins two subgroups of different departments, whereas the first stays within A/x.
    plan.addLink(u"2", u"3");
    plan.endLoading();
  };
  // The plan that was open from the start supplies the picture that the other must match after
  // expanding.
  Departments open;
  link(open);
  Departments plan(u"[GroupingLevel_2]\nGroupsCollapsed=YES");
  link(plan);
  EXPECT_EQ(plan.picture().count(support::PlanColor::link), 0);
  expandAllGroups(plan.groups());
  EXPECT_GT(plan.picture().count(support::PlanColor::link), 0);
  EXPECT_TRUE(areSame(plan.picture(), open.picture()));

  // Both links have an end inside A, so collapsing this one group hides them both.
  collapseExpandGroup(plan.groups(), plan.group("A"), true);
  EXPECT_EQ(plan.picture().count(support::PlanColor::link), 0);
  collapseExpandGroup(plan.groups(), plan.group("A"), false);
  EXPECT_TRUE(areSame(plan.picture(), open.picture()));
}

TEST(Levels, ALinkThatWaitsForItsRouteCanBeDeleted) {
  Departments plan;
  // While updates are suspended the new link has no route yet, and then one of its nodes moves and
  // the other is deleted. Ending the suspension has to cope with that, and a failure would show in
  // view.errors.
  plan.chart().updates().whileSuspended([&] {
    plan.addLink(u"1", u"2");
    plan.endLoading();
    plan.updateNode(support::Job{"1", "B", "y"});
    plan.deleteNode(u"2");
  });
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(Levels, FollowTheirDefinitions) {
  Departments plan;
  RyGroupHandler& groups = plan.groups();
  RyBarGroupLevelInfo& teams = *groups.getLevelInfo(1);
  // Changing the definition alone does not rearrange existing groups; the calls for the level
  // carry the flags over to them.
  teams.setGroupingFlags({.nodesBelow = false, .nodesOverlaid = true});
  toggleNodesBelowInOneLineForLevel(groups, 1);
  arrangeNodesInGroupForLevel(groups, 1);
  EXPECT_EQ(plan.group("B/x").getArrangementState(), Arrangement::overlaid);
  teams.setGroupingFlags({.collapsed = true, .nodesBelow = false, .nodesOverlaid = true});
  collapseExpandGroupForLevel(groups, 1);
  EXPECT_EQ(plan.group("B/x").getArrangementState(), Arrangement::overlaidCollapsed);
  EXPECT_EQ(plan.tableRows(), "A, 4, A/x, A/y, B, B/x");

  teams.setGroupBy(JobField::unit);
  // The flag marks the changed field as pending, and applyToChart regroups by it. Only job 1 has a
  // unit, so the others lie directly in their departments.
  teams.setAutomationUpdateFlag(PendingLevelChange::groupField, true);
  groups.applyToChart(plan.chart());
  EXPECT_EQ(plan.tableRows(), "A, 3, 4, 5, A/u, B, 2");

  // The chart objects are released while the level still exists; deleteElement comes after that,
  // and updateChart then lays out what is left, with a single level.
  groups.releaseChartObjects(teams, plan.chart());
  groups.deleteElement(teams);
  groups.updateChart(plan.chart());
  EXPECT_EQ(plan.tableRows(), "A, 1, 3, 4, 5, B, 2");
}

TEST(Levels, UngroupingLeavesAPlainChart) {
  Departments plan(u"[GroupingLevel_1]\nBarGroupingSeparationLine=YES");
  plan.chart().switchGroupingState(RyBarGroupingState::none);
  EXPECT_EQ(plan.tableRows(), "1, 2, 3, 4, 5");

  const Departments never(u"[Grouping]\nGroupingOn=NO");
  // Comparing with a plan that was never grouped shows that no title, bar or separation line is
  // left in the picture.
  EXPECT_TRUE(areSame(plan.picture(), never.picture()));
}

}  // namespace
}  // namespace app
