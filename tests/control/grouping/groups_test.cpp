/*
 * Exercises groups of nodes in both forms, those made from field values level by level and those
 * of an outline, together with sorting and grouping over related tables. Most tests load a small
 * plan of six nodes, change it through nodes, groups, requests or settings, and compare short
 * texts: treeOf gives the groups with their subgroups in brackets, orderOf the node IDs from top
 * to bottom. Where looks matter, rendered pictures are compared instead. Saving and reopening, or
 * building a second chart from the stored configuration, shows what outlasts the chart. Group
 * handles can die when groups are rebuilt, so many tests look groups up anew after a change.
 */
#include <gtest/gtest.h>

#include <functional>

#include "support/control/property_test.h"
#include "team_plan.h"

namespace gantt {
namespace {

using namespace support;
using enum YcArrangementType;
using enum YcGroupSelectionType;
using enum YcNodeSortingOrder;

// A stage pairs a configuration with a loader. kUngrouped has the nodes of kTeams but no
// configuration, so its tests start from a plain list.
const Stage kTeams{.configuration = kTwoLevels, .load = loadTeams};
const Stage kUngrouped{.load = loadTeams};
const Stage kChapters{.configuration = kOutline, .load = loadOutline};

// Takes whichever group stands first, not one called "Red". It therefore still finds the group
// after a rename, but finds another one when a filter or a new order puts that at the top.
YcGroup red(YcGantt& chart) { return chart.GroupCollection().FirstGroup(); }
YcGroup redPlan(YcGantt& chart) { return red(chart).SubGroups().GroupByName("Plan"); }
YcGroup house(YcGantt& chart) { return chart.GroupCollection().GroupByName("1"); }

TEST(Groups, KnowTheirPlaceAndTheirNodes) {
  YcGantt chart = chartOn(kTeams);
  EXPECT_EQ(treeOf(chart), "Red(Plan Build) Blue(Build)");
  EXPECT_EQ(chart.GroupCollection().Count(), 2);
  // The lookup covers only its own level; "Plan" lies below "Red" and has to be sought among its
  // subgroups.
  EXPECT_FALSE(chart.GroupCollection().GroupByName("Plan"));
  EXPECT_TRUE(chart.NodeByID("2").SuperGroup() == redPlan(chart));
  // Node 4 belongs to no subgroup and so hangs directly below its team.
  EXPECT_TRUE(chart.NodeByID("4").SuperGroup() == red(chart));
  EXPECT_TRUE(redPlan(chart).SuperGroup() == red(chart));
  EXPECT_FALSE(red(chart).SuperGroup());
  EXPECT_EQ(redPlan(chart).GroupingLevel(), 1);
  red(chart).SetCollapsed(true);
  // Collapsing hides rows but takes no nodes from the group. Its own node 4 comes before those of
  // the subgroups, 1 and 2 of "Plan" and 3 of "Build".
  EXPECT_EQ(idsOf(red(chart).NodeCollection()), "4123");
  EXPECT_EQ(red(chart).DataField(kEnd), FieldValue(march(24)));
}

TEST(Groups, TellTheDatesOfTheirNodesAlsoWithoutSummaryBars) {
  // The dates of a group must not depend on its summary bar, neither when the bar is hidden nor
  // when its layer is gone.
  for (const bool hasLayer : {true, false}) {
    YcGantt chart = chartOn(kTeams);
    chart.SetSummaryBarsVisible(-1, false);
    if (!hasLayer) chart.LayerCollection().Remove("Summary");
    const YcNode survey = chart.NodeByID("1");
    // Only Update() hands the new value to the plan. The start of node 1 then has to reach both
    // its subgroup and the team above.
    survey.SetDataField(kStart, march(3));
    survey.Update();
    for (const YcGroup& group : {red(chart), redPlan(chart)}) {
      EXPECT_EQ(group.DataField(kStart), FieldValue(march(3)));
    }
    EXPECT_EQ(red(chart).DataField(kEnd), FieldValue(march(24)));
    // Node 4 held the team's end at the 24th. Without it the latest end among the other nodes, the
    // 19th, takes over.
    chart.NodeByID("4").Delete();
    EXPECT_EQ(red(chart).DataField(kEnd), FieldValue(march(19)));
  }
}

TEST(Groups, StandInTheOrderOfTheirDates) {
  YcGantt chart = chartOn(kTeams);
  // Level 0 is now ordered by end dates, which leaves "Red" first until its end moves.
  chart.SetGroupingOrderField(0, kEnd);
  chart.GroupLevelLayoutCollection().Update();
  EXPECT_EQ(treeOf(chart), "Red(Plan Build) Blue(Build)");
  const YcNode report = chart.NodeByID("4");
  // This takes the end of "Red" from the 24th to the 30th, behind that of "Blue". The order has to
  // follow the update of the node without another call for the layout.
  report.SetDataField(kEnd, march(30));
  report.Update();
  EXPECT_EQ(treeOf(chart), "Blue(Build) Red(Plan Build)");
}

TEST(Groups, StatesShow) {
  // Needed before NodesOptimized is tried, since packing nodes closely matters only where they
  // share a row.
  const auto inOneRow = [](YcGantt& chart) { redPlan(chart).SetNodesArrangedInOneRow(true); };
  // Forbidding modifications on level 0 must not stop a program from collapsing a group.
  const auto forbid = [](YcGantt& chart) { chart.SetGroupingModificationsAllowed(0, false); };
  // These states show but aren't stored here. The same kind of check further down, with
  // BarGroupingPersistence on, expects kShows alone.
  constexpr int shows = kShows | kNotSaved;
  checkProperties(kTeams, {
                              PROPERTY(red, Collapsed, true, shows),
                              PROPERTY(red, Collapsed, true, shows).after(forbid),
                              PROPERTY(red, NodesAndGroupsBelowCollapsed, true, shows),
                              PROPERTY(red, Visible, false, shows),
                              PROPERTY(red, Marked, true, shows),
                              PROPERTY(red, Name, "Green", shows),
                              PROPERTY(redPlan, NodesArrangedInOneRow, true, shows),
                              PROPERTY(redPlan, NodesOptimized, false, shows).after(inOneRow),
                          });
  checkProperties(kChapters, {
                                 PROPERTY(house, Collapsed, true, shows),
                                 PROPERTY(house, Visible, false, shows),
                                 PROPERTY(house, Marked, true, shows),
                                 PROPERTY(house, NodesArrangedInOneRow, true, shows),
                             });
}

TEST(Groups, HaveAnEvenSign) {
  YcGantt chart = chartOn(kChapters);
  for (const int zoom : {60, 100, 130}) {
    chart.SetZoomFactor(zoom);
    const Png picture(chart.RenderPng());
    // The search area grows with the zoom, rounded down: at 130 percent it reaches to x 24 and
    // from y 63 to 100.
    const int right = 19 * zoom / 100, top = 49 * zoom / 100, bottom = 77 * zoom / 100;
    // The box encloses the black pixels of the sign; value() throws if there are none.
    const YcRect sign = picture.boxOf(0, {2, top, right, bottom}).value();
    EXPECT_EQ(sign.Width(), sign.Height()) << zoom;
    // An odd width leaves one pixel exactly in the middle. In a sign 9 wide, for instance, it has
    // 4 on either side.
    EXPECT_EQ(sign.Width() % 2, 1) << zoom;
    EXPECT_EQ(picture.rgbAt(sign.Left + sign.Width() / 2, sign.Top + sign.Height() / 2), 0u);
    // The first column to the right of the sign has to stay white over its whole height, so that
    // the name doesn't touch it.
    for (int y = sign.Top; y < sign.Top + sign.Height(); ++y)
      EXPECT_EQ(picture.rgbAt(sign.Left + sign.Width(), y), 0xFFFFFFu)
          << "beside the name, " << zoom;
  }
}

TEST(Groups, FoldByTheSignOfARowThatIsHigherThanTheWindow) {
  // Scrolls by differing amounts, so that the window shows different parts of the one high row.
  for (const int lines : {0, 6, 12}) {
    YcGantt chart = chartOn(kTeams);
    // Adds 43 tasks with the same dates to "Red". In one row they can't stand side by side, so
    // they pile up and make it higher than the window.
    for (int id = 7; id < 50; ++id)
      chart.InsertNodeRecord({std::to_string(id), "Bricks", march(1), march(6), 5, 0, {}, "Red"});
    chart.EndLoading();
    red(chart).SetNodesArrangedInOneRow(true);
    // Puts the chart's ID before each field name, which is how a request says what chart it is
    // for.
    const auto post = [&](YcRequest fields) {
      YcRequest request;
      for (const auto& [name, value] : fields) request[chart.ID() + '.' + name] = value;
      chart.HandleRequest(request);
    };
    post({{"cmd", "scroll"}, {"pane", "2"}, {"vertical", "1"}, {"lines", std::to_string(lines)}});
    // Taken after scrolling, to search for the sign only within the visible part of the list. The
    // margins of 2 pixels keep the frame out of the search.
    const YcRect rows = chart.ComponentRect(YcComponentType::ycListComponent);
    const std::optional<YcRect> sign =
        Png(chart.RenderPng()).boxOf(0, {2, rows.Top + 2, 19, rows.Bottom - 2});
    // Stops here if no sign is in view, as the lines below read its position.
    ASSERT_TRUE(sign) << lines;
    const int y = sign->Top + sign->Height() / 2;
    // Clicks where the sign was found in the picture, so drawing and hit testing must agree about
    // its place.
    post({{"cmd", "click"}, {"x", std::to_string(sign->Left + 4)}, {"y", std::to_string(y)}});
    EXPECT_TRUE(red(chart).Collapsed()) << lines;
  }
}

// Names give way to its arrow, so a row may no longer have room for them.
TEST(Groups, PackASharedRowAnewForALinkThatComesOrGoes) {
  // Says when the link exists: not at all, before the first drawing, only after it, or added and
  // drawn and then deleted.
  enum Link { none, fromTheStart, later, noLonger };
  const auto draw = [](YcFormatFieldPosition place, int letters, Link link) {
    YcGantt chart;
    const YcLayerFormat label = chart.LayerCollection().LayerByName("Task").Format();
    label.CopyFormatField(place, 0).SetTextDataFieldIndex(kName);
    // The parent spans both children. They last from the 1st to the 4th and from the 11th to the
    // 16th, so names have a gap of seven days between the bars.
    chart.InsertNodeRecord({"1", "House", march(1), march(16), {}, {}, "1"});
    for (const auto& [id, start, end] : {std::tuple{"2", 1, 4}, {"3", 11, 16}})
      chart.InsertNodeRecord({id,
                              std::string(letters, 'n'),
                              march(start),
                              march(end),
                              {},
                              {},
                              "1." + std::string(id)});
    if (link == fromTheStart) chart.InsertLinkRecord({"2", "3"});
    chart.GroupNodes(true);
    house(chart).SetNodesArrangedInOneRow(true);
    house(chart).SetNodesOptimized(true);
    // Packs and draws the row once, so that "later" and "noLonger" have to replace an arrangement
    // that is already there.
    chart.RenderPng();
    if (link == later || link == noLonger) chart.InsertLinkRecord({"2", "3"});
    // The link is drawn before it goes; otherwise its removal would have nothing to undo. Its ID
    // joins those of its two nodes.
    if (link == noLonger) chart.RenderPng(), chart.LinkByID("2|3").Delete();
    return chart.RenderPng();
  };
  for (const auto place :
       {YcFormatFieldPosition::ycOutsideLeftOf, YcFormatFieldPosition::ycOutsideRightOf}) {
    // Several lengths are tried, because whether the bars can share a line depends on how far the
    // names reach.
    for (int letters = 8; letters < 13; ++letters) {
      // A link added late must lead to the picture of a chart that had it at first, and the next
      // line asks the same of one that has gone.
      EXPECT_TRUE(areSame(draw(place, letters, later), draw(place, letters, fromTheStart)));
      EXPECT_TRUE(areSame(draw(place, letters, noLonger), draw(place, letters, none)));
    }
  }
}

// A name moves aside for the links of its bar, and then still has room before the next one.
TEST(Groups, PackTheirBarsWithRoomForNamesBesideLinks) {
  // Of each team the second task starts a day later, and sooner or later fits beside the first.
  const auto countTeamsInOneLine = [](bool areLinked) {
    // Groups by one level and puts the nodes of each group in one row, where bars without room for
    // each other go onto separate lines.
    YcGantt chart(
        testLookWith("[Grouping]\nGroupingOn=YES\nArrangement=1\n"
                     "[GroupingLevel_1]\nNodesInOneLine=YES\n"));
    chart.LinkAppearanceCollection()
        .LinkAppearanceByName("Standard")
        .SetRoutingType(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
    chart.LayerCollection()
        .LayerByName("Task")
        .Format()
        .CopyFormatField(YcFormatFieldPosition::ycOutsideRightOf, 0)
        .SetTextDataFieldIndex(kName);
    // Hides the stage of the same name above; here it is the number of teams.
    constexpr int kTeams = 15;
    // The common target of the links starts on day 40, after the tasks of all teams, and has a
    // team of its own so that it takes no room in theirs.
    chart.InsertNodeRecord({"End", "", march(40), march(41), 1, 0, "", "End"});
    for (int i = 0; i < kTeams; ++i) {
      const std::string team = std::to_string(i);
      chart.InsertNodeRecord({"A" + team, "Foundations", march(1), march(3), 2, 0, "", team});
      // The first task ends on day 3. The second starts on day 4 for team 0 and on day 18 for team
      // 14, so the gap for the name grows from 1 to 15 days.
      chart.InsertNodeRecord({"B" + team, "", march(4 + i), march(6 + i), 2, 0, "", team});
    }
    // Without links the second condition ends this loop before its first round.
    for (int i = 0; i < kTeams && areLinked; ++i)
      chart.InsertLinkRecord({"A" + std::to_string(i), "End"});
    int count = 0;
    for (int i = 0; i < kTeams; ++i) {
      const auto topOf = [&](const char* task) {
        return chart.NodeByID(task + std::to_string(i))
            .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                               YcNodeReferencePoint::ycNRPTopLeft)
            ->Y;
      };
      // Equal tops mean that both tasks of the team found room on one line, and the comparison
      // then adds one.
      count += topOf("A") == topOf("B");
    }
    return count;
  };
  // With links the names start further right, so a wider gap is needed and fewer teams fit.
  EXPECT_LT(countTeamsInOneLine(true), countTeamsInOneLine(false));
}

TEST(Groups, StatesAreSavedWithPersistence) {
  // The configuration differs from that of kTeams by the persistence alone, and now the states
  // must come back after a reload.
  checkProperties(
      {.configuration = kTwoLevels + "[Grouping]\nBarGroupingPersistence=YES\n", .load = loadTeams},
      {PROPERTY(red, Collapsed, true, kShows),
       PROPERTY(redPlan, NodesArrangedInOneRow, true, kShows)});
}

TEST(Groups, WhoComesIntoAnOrderedOneKeepsTheRowWhenThePlanIsOpenedAgain) {
  const YcConfigurationStorage storage = testLookWith(
      "[Grouping]\nGroupingOn=YES\nArrangement=1\nBarGroupingPersistence=YES\n"
      "[GroupingLevel_1]\nGroups=Red,0101,0,4,0,1,1,2,2,3,3\n");
  // Both charts are made from the storage before the nodes move, so "opened" can learn of the
  // moves only from the saved file.
  YcGantt chart(storage), opened(storage);
  loadTeams(chart);
  EXPECT_EQ(orderOf(chart), "412356");
  // Node 6 joins "Red" before node 5. Their order must still come out as 5, 6, in the chart itself
  // and in the one that opens the file.
  for (const char* const id : {"6", "5"}) {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(kTeam, "Red");
    node.Update();
  }
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  opened.Open(folder / "plan.csv");
  EXPECT_EQ(orderOf(chart), "412356");
  EXPECT_EQ(orderOf(opened), "412356");
}

TEST(Groups, HaveTasksThatTheirSortLeavesEqualInTheOrderOfTheRecords) {
  YcGantt chart(testLookWith(
      "[Grouping]\nGroupingOn=YES\nArrangement=1\n[NodeLevel_1]\nSortGroupsBy=YES:6/A\n"));
  loadTeams(chart);
  // Node 6 comes into "Red" first, although its record is the later one, which would show if the
  // sort kept the order of arrival.
  for (const char* const id : {"6", "5"}) {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(kTeam, "Red");
    node.Update();
  }
  // The rows follow the field Code: 4, which has no subgroup elsewhere, then 3, 5 and 6 of
  // "Build", then 1 and 2 of "Plan". Equal codes stand in the order of their records.
  EXPECT_EQ(orderOf(chart), "435612");
  // Building the groups anew must not change what the single updates arrived at.
  chart.GroupNodes(true);
  EXPECT_EQ(orderOf(chart), "435612");
}

// One whose first task comes while a filter hides it, too.
TEST(Groups, StandInTheOrderInWhichTheyCameHoweverOftenRowsAreDragged) {
  YcGantt chart(testLookWith("[Grouping]\nGroupingOn=YES\nArrangement=1\n"));
  chart.SetVerticalNodeMovementViaTableAllowed(true);
  // Ends loading after each task, so that a group arises with its first task and not together with
  // others.
  const auto add = [&](const char* id, const char* team) {
    chart.InsertNodeRecord({id, id, march(1), march(6), 5, 0, "", team});
    chart.EndLoading();
  };
  for (const char* const id : {"1", "2", "3", "4", "5"}) add(id, "Roof");
  add("6", "Garden");
  // Leaves 1 and 2 in "Roof" and 6 in "Garden". The drags then work on a group that has lost rows.
  for (const char* const id : {"3", "4", "5"}) chart.DeleteNodeRecord({id});
  // Node positions count from the top of the diagram, but requests count from the top of the
  // chart, so the diagram's own offset is added.
  const auto rowOf = [&](const char* id) {
    return chart.ComponentRect(YcComponentType::ycDiagramComponent).Top +
           chart.NodeByID(id)
               .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                  YcNodeReferencePoint::ycNRPCenterCenter)
               ->Y;
  };
  const auto drag = [&](int from, int to) {
    for (const auto& [command, y] : {std::pair("mouseldown", from), std::pair("mouselup", to)})
      chart.HandleRequest(
          {{"gantt.cmd", command}, {"gantt.x", "60"}, {"gantt.y", std::to_string(y)}});
  };
  // Even rounds drop 1 below 2 and odd ones drop 2 below 1; the 6 pixels carry the pointer past
  // the middle of the target row. "Garden" with node 6 has to stay last throughout.
  for (int time = 0; time < 60; ++time) {
    const bool isOdd = time % 2;
    drag(rowOf(isOdd ? "2" : "1"), rowOf(isOdd ? "1" : "2") + 6);
    ASSERT_EQ(orderOf(chart), isOdd ? "126" : "216");
    // The record of the group follows its first row, so after an even round it bears the name "2".
    ASSERT_EQ(chart.GroupCollection().GroupByName("Roof").DataRecord().DataField(kName),
              FieldValue(isOdd ? "1" : "2"));
  }
  const YcFilter filter = chart.FilterCollection().Add("Without painters");
  require(filter, kTeam, YcOperator::ycStringNotEqual, "\"Paint\"");
  chart.SetDataFilter(filter);
  // The filter is already set, so the first task of "Paint" is hidden when it arrives. Once the
  // filter is lifted, its group must still take the place after the others.
  add("7", "Paint");
  chart.SetDataFilter({});
  EXPECT_EQ(treeOf(chart), "Roof Garden Paint");

  chart.GroupNodes(false);
  // Drops 6 above 1 while there are no groups. When they are built again, their order comes from
  // the list, so "Garden" now leads.
  drag(rowOf("6"), rowOf("1") - 6);
  chart.GroupNodes(true);
  EXPECT_EQ(treeOf(chart), "Garden Roof Paint") << "after a drag in the plain list";
}

TEST(Groups, AreSelectedByTheirStates) {
  YcGantt chart = chartOn(kTeams);
  const YcGroupCollection top = chart.GroupCollection();
  // The walk has to begin with FirstGroup().
  EXPECT_THROW(top.NextGroup(), YcNextWithoutFirstOnCollectionException);
  for (const YcGroup& group : top) group.SetMarked(true);
  red(chart).SetCollapsed(true);
  // Each case gives a selection, how many groups it finds and the name of the first, which is
  // empty where there is none. The six run on one chart, with both teams marked and only "Red"
  // collapsed.
  const struct {
    YcGroupCollection groups;
    YcGroupSelectionType selection;
    int count;
    std::string first;
  } cases[] = {
      {top, ycSelectedGroups, 2, "Red"},
      {top, ycCollapsedGroups, 1, "Red"},
      {top, ycExpandedGroups, 1, "Blue"},
      {top, YcGroupSelectionType{6}, 0, ""},
      {red(chart).SubGroups(), ycVisibleGroups, 0, ""},
      {red(chart).SubGroups(), ycInvisibleGroups, 2, "Plan"},
  };
  // SelectGroups changes which groups the collection walks, so FirstGroup() has to be asked after
  // it. Collapsing "Red" makes both its subgroups invisible, though it is itself still to be seen.
  for (const auto& c : cases) {
    EXPECT_EQ(c.groups.SelectGroups(c.selection), c.count);
    const YcGroup first = c.groups.FirstGroup();
    EXPECT_EQ(first ? first.Name() : "", c.first);
  }
}

TEST(Groups, OnlyAnEmptyOneIsDeletedAndItsHandlesGoWithIt) {
  YcGantt chart = chartOn(kTeams);
  const YcGroup plan = redPlan(chart);
  const YcGroupCollection below = plan.SubGroups();
  // A group with nodes refuses by returning false and stays usable, as its name shows.
  EXPECT_FALSE(plan.Delete());
  EXPECT_EQ(plan.Name(), "Plan");
  for (const YcNode& node : plan.NodeCollection()) node.Delete();
  EXPECT_TRUE(plan.Delete());
  EXPECT_EQ(treeOf(chart), "Red(Build) Blue(Build)");
  // The group's own handle and the collection taken from it earlier both throw from now on,
  // instead of answering as if empty.
  EXPECT_THROW(plan.Name(), YcObjectDisposedException);
  EXPECT_THROW(below.Count(), YcObjectDisposedException);

  const YcGroup team = red(chart);
  // Ending the grouping takes all groups away. The old handle then tests as false, and nodes no
  // longer report a group.
  chart.GroupNodes(false);
  EXPECT_FALSE(team);
  EXPECT_FALSE(chart.NodeByID("3").SuperGroup());
  EXPECT_EQ(chart.GroupCollection().Count(), 0);
}

TEST(Groups, TheirRecordKeepsWhatMakesTheGroupAndANewNameReachesTheNodes) {
  YcGantt chart = chartOn(kTeams);
  const YcGroup plan = redPlan(chart);
  // The team and the code decide which group this is, so its record refuses both. Other fields,
  // such as the name, belong to the group alone.
  EXPECT_FALSE(plan.SetDataField(kTeam, "Green"));
  EXPECT_FALSE(plan.SetDataField(kCode, "Think"));
  EXPECT_TRUE(plan.SetDataField(kName, "First steps"));
  EXPECT_TRUE(plan.Update());
  EXPECT_EQ(redPlan(chart).DataRecord().DataField(kName), FieldValue("First steps"));
  // The name written to the group's record must not reach its nodes.
  EXPECT_EQ(chart.NodeByID("1").DataField(kName), FieldValue("Survey"));

  // Takes the name of a group that exists already and then another. The two must not merge on the
  // way: only the nodes of the first may end up as "Green".
  red(chart).SetName("Blue");
  red(chart).SetName("Green");
  EXPECT_EQ(chart.NodeByID("2").DataField(kTeam), FieldValue("Green"));
  EXPECT_EQ(treeOf(chart), "Green(Plan Build) Blue(Build)");
}

TEST(Groups, TellWhatTheirFirstNodeDoes) {
  YcGantt chart = chartOn(kTeams);
  const auto write = [&](const char* id, int field, const FieldValue& value) {
    const YcNode node = chart.NodeByID(id);
    node.SetDataField(field, value);
    node.Update();
  };
  const YcGroup plan = redPlan(chart);
  // Gives the group a name of its own, which has to outlast the steps below although other fields
  // follow the first node.
  ASSERT_TRUE(plan.SetDataField(kName, "First steps") && plan.Update());
  // The steps build on each other, so their order matters. Each names the values of Done expected
  // for "Plan" and for "Red" after it.
  const struct {
    const char* what;
    std::function<void()> change;
    int doneOfPlan;
    int doneOfRed;
  } steps[] = {
      {"it goes on", [&] { write("1", kDone, 70); }, 70, 70},
      {"another one does", [&] { write("2", kDone, 71); }, 70, 70},
      {"it leaves the subgroup", [&] { write("1", kCode, "Build"); }, 71, 70},
      {"it comes back", [&] { write("1", kCode, "Plan"); }, 70, 70},
      {"it is deleted", [&] { chart.NodeByID("1").Delete(); }, 71, 71},
  };
  // Node 1 decides for both groups until it leaves "Plan"; then node 2 with 71 speaks for "Plan",
  // while "Red" still has node 1 and its 70. Node 4 stands first among the rows of "Red" but
  // doesn't count as the first here.
  for (const auto& step : steps) {
    step.change();
    EXPECT_EQ(redPlan(chart).DataField(kDone), FieldValue(step.doneOfPlan)) << step.what;
    EXPECT_EQ(red(chart).DataField(kDone), FieldValue(step.doneOfRed)) << step.what;
    // The code makes the groups of the level below, so "Red" tells none, even though its first
    // node has one.
    EXPECT_EQ(red(chart).DataField(kCode), FieldValue()) << step.what;
    EXPECT_EQ(redPlan(chart).DataField(kName), FieldValue("First steps")) << "its own name";
  }
}

TEST(Groups, ANewNameHasToFitTheFieldThatHasMadeThem) {
  YcGantt chart = chartOn(kTeams);
  // The groups still come from the old field until GroupNodes() builds them again. A new name
  // given meanwhile therefore leaves the end of node 1 alone.
  chart.SetGroupingField(0, kEnd);
  chart.GroupCollection().FirstGroup().SetName("2027-03-10 00:00:00");
  EXPECT_EQ(chart.NodeByID("1").DataField(kEnd), FieldValue(march(9)));

  chart.GroupNodes(true);
  const YcGroup first = chart.GroupCollection().FirstGroup();
  // The groups now come from dates, so a name that can't be read as one is refused.
  EXPECT_THROW(first.SetName("soon"), YcOutOfRangeException);
  first.SetName("2027-03-10 00:00:00");
  EXPECT_EQ(chart.NodeByID("1").DataField(kEnd), FieldValue(march(10)));
  EXPECT_EQ(first.Name(), "2027-03-10 00:00:00");
  // The group is found by its value, so several spellings of the same date lead to it.
  for (const char* name : {"2027-03-10 00:00:00", "2027-03-10", "10.03.2027;00:00:00;"})
    EXPECT_TRUE(chart.GroupCollection().GroupByName(name) == first) << name;
  // An end on the 10th brings node 2 into the renamed group. It lies two levels up, since the
  // subgroup by code stands between.
  chart.UpdateNodeRecord({"2", "Design", march(4), march(10), 4, 40, "Plan", "Red"});
  EXPECT_TRUE(chart.NodeByID("2").SuperGroup().SuperGroup() == first);
}

TEST(Groups, OfAnOutlineLastAsLongAsTheirNodeIsAParent) {
  YcGantt chart = chartOn(kChapters);
  EXPECT_EQ(treeOf(chart), "1(1.2)");
  // In an outline a parent and its group share an ID: this one is node 3, and asking node 3 itself
  // for its group gives the same one.
  const YcGroup shell = chart.NodeByID("4").SuperGroup();
  EXPECT_TRUE(chart.NodeByID("3").SuperGroup() == shell);
  // Node 6 has neither parent nor children and so belongs to no group.
  EXPECT_FALSE(chart.NodeByID("6").SuperGroup());
  EXPECT_EQ(shell.ID(), "3");

  // Node 5 moves out, which leaves 4 as the only child. The collection lists the children without
  // their parent.
  chart.NodeByID("5").OutlineOutdent();
  EXPECT_EQ(idsOf(shell.NodeCollection()), "4");
  // With its last child gone, node 3 is an ordinary node again and the handle to its group becomes
  // invalid.
  chart.NodeByID("4").Delete();
  EXPECT_THROW(shell.Collapsed(), YcObjectDisposedException);
  // Unlike a group made from field values, this one may be deleted while it has children: node 1
  // goes and the nodes below it stay.
  EXPECT_TRUE(house(chart).Delete());
  EXPECT_EQ(orderOf(chart), "2356");
}

// Also where it becomes the parent of nodes that were there before.
TEST(Grouping, ALateNodeGetsThePlaceInTheOutlineThatItWouldHaveHadAtFirst) {
  // Leaves gaps on purpose: 1.2.1 and 4.1 have no direct parent, and 2.10 must come after 2.2
  // although it would precede it as text.
  const char* const codes[] = {"1",   "1.1",  "1.2.1", "2",     "2.1",
                               "2.2", "2.10", "4.1",   "4.1.1", "10"};
  // The late codes include none at all, missing parents such as 1.2 and 4, duplicates such as 2
  // and 2.2, and 5.5, whose parent is missing.
  for (const char* const late :
       {"", "1.2", "1.1.1", "1.3", "2.3", "2.2", "2", "3", "4", "4.1", "5.5"}) {
    const auto pictureOf = [&](bool isLate) {
      YcGantt chart(testLook());
      chart.SetSize(900, 600);
      chart.GroupNodes(true);
      for (const std::string code : codes) {
        chart.InsertNodeRecord({"n" + code, code, march(5), march(9), {}, {}, code});
      }
      // The only difference between the two charts: here the outline is complete before the late
      // node arrives, otherwise all are placed together.
      if (isLate) chart.EndLoading();
      chart.InsertNodeRecord({"late", "late", march(1), march(30), {}, {}, late});
      chart.EndLoading();
      return chart.RenderPng();
    };
    EXPECT_TRUE(pictureOf(true) == pictureOf(false)) << late;
  }
}

TEST(Grouping, ATaskThatLosesItsCodeGoesLast) {
  YcGantt chart(testLook());
  chart.GroupNodes(true);
  for (const std::string code : {"1", "1.1", "2", "3"})
    chart.InsertNodeRecord({code, "Task", march(1), march(6), 5, 0, code});
  chart.EndLoading();
  const YcNode second = chart.NodeByID("2");
  // Node 3 moves up to code 2, and the node without a code is put behind it as 3.
  second.SetDataField(kCode, "");
  second.Update();
  EXPECT_EQ(second.DataField(kCode), FieldValue("3"));
}

TEST(Grouping, TheNodesOfAnOutlineAreSelectedFromTheTopDown) {
  YcGantt chart(testLookWith(kOutline));
  loadOutline(chart);
  EXPECT_EQ(orderOf(chart), "123456");
}

// Each as "id<parent".
std::string outlineOf(const YcGantt& chart) {
  // IDs must be single characters, as orderOf is read letter by letter. A parent reports the group
  // that it leads itself, so for it the step goes one group further up; the other nodes already
  // report their parent's.
  std::string text;
  for (const char id : orderOf(chart)) {
    const YcGroup own = chart.NodeByID({id}).SuperGroup();
    const YcGroup above = own && own.ID() == std::string{id} ? own.SuperGroup() : own;
    text += id + (above ? '<' + above.ID() + ' ' : " ");
  }
  return text;
}

TEST(Grouping, AnOutlineMayFollowLevelsOrTheIDsOfParents) {
  // Both cases describe one tree, 1 with children 2 and 4, 3 below 2, and 5 on its own. The first
  // does it by naming parents, the second by depth.
  const struct {
    std::string configuration;
    std::vector<std::string> values;  // of the field Code
    std::string later;                // that of node 5, which puts it below 1
  } cases[] = {
      {"[Parameter]\nStructureType=PARENT-CHILD\n"
       "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n",
       {"", "1", "2", "1", ""},
       "1"},
      {"[Parameter]\nStructureType=LEVEL\n[EncryptedDataFieldIDs]\nIF_SC2=6\n",
       {"1", "2", "3", "2", "1"},
       "2"},
  };
  const ScratchFolder folder;
  for (const auto& c : cases) {
    YcGantt chart(testLookWith(c.configuration + kOutline));
    // Puts the value into field 6, the one that the configurations name for the structure.
    const auto task = [&](int id, const std::string& value) {
      return FieldValues{std::to_string(id), "Task", march(id), march(id + 3), 3, 0, value};
    };
    for (int id = 1; id <= 5; ++id) chart.InsertNodeRecord(task(id, c.values[id - 1]));
    chart.EndLoading();
    EXPECT_EQ(outlineOf(chart), "1 2<1 3<2 4<1 5 ");
    // Node 5 now names 1 as its parent or, in the other case, takes level 2, and becomes the last
    // child of 1 either way.
    chart.UpdateNodeRecord(task(5, c.later));
    EXPECT_EQ(outlineOf(chart), "1 2<1 3<2 4<1 5<1 ");
    // Moves 3 from below 2 to below 1. Indenting 4 next puts it under the sibling before it, which
    // is then 3.
    EXPECT_TRUE(chart.NodeByID("3").OutlineOutdent());
    EXPECT_EQ(outlineOf(chart), "1 2<1 3<1 4<1 5<1 ");
    EXPECT_TRUE(chart.NodeByID("4").OutlineIndent());
    EXPECT_EQ(outlineOf(chart), "1 2<1 3<1 4<3 5<1 ");

    chart.Save(folder / "plan.csv");
    // Moves made through nodes must be written back to the field, or the reopened plan would show
    // another tree.
    YcGantt again(chart.ConfigurationStorage());
    again.Open(folder / "plan.csv");
    EXPECT_EQ(outlineOf(again), outlineOf(chart));
  }
}

// Children name their parent by another field than its ID, which a copy can't share with it.
TEST(Grouping, EachPhaseOfAnOutlineHasAnIDOfItsOwnForItsChildren) {
  YcGantt chart(testLookWith(kOutline + "[Parameter]\nStructureType=PARENT-CHILD\n"
                                        "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\n"
                                        "WBSChildNodeFieldID=7\n"));
  // Nodes 2 and 3 name "A", the own value of node 1. Node 2 holds "5", which is also the ID that
  // the first copy gets, so that copy can't simply take its ID as its own value.
  for (const auto& [id, parent, own] :
       {std::tuple("1", "", "A"), {"2", "A", "5"}, {"3", "A", "C"}, {"4", "", ""}})
    chart.InsertNodeRecord({id, "Task", march(1), march(3), 2, 0, parent, own});
  chart.EndLoading();
  // Marks exactly the given nodes and sends one key with Control and Shift held.
  const auto press = [&](const char* key, std::initializer_list<const char*> marked) {
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    for (const char* const id : marked) chart.NodeByID(id).SetMarked(true);
    chart.HandleRequest(
        {{"gantt.cmd", "key"}, {"gantt.key", key}, {"gantt.control", "1"}, {"gantt.shift", "1"}});
  };
  // Copies node 1 with its two children, then pastes them with node 4 marked. The copies 5, 6 and
  // 7 must form a tree of their own and not join the children of 1.
  press("67", {"1", "2", "3"});
  press("86", {"4"});
  EXPECT_EQ(outlineOf(chart), "1 2<1 3<1 4 5 6<5 7<5 ");
  // Makes the copy 6 a parent, for which it needs a value that its child can name. Reopening the
  // file shows whether the two are still told apart.
  EXPECT_TRUE(chart.NodeByID("7").OutlineIndent());

  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  chart.Open(folder / "plan.csv");
  EXPECT_EQ(outlineOf(chart), "1 2<1 3<1 4 5 6<5 7<6 ");
}

// Of two with one code, the later stands first and has the children.
TEST(Grouping, ALateNodeWithTheCodeOfAnotherGetsTheSamePlaceAsInANewChart) {
  // Among these codes are some that stand in the outline already and some that a deletion has just
  // moved.
  for (const char* late : {"1", "1.1", "2", "2.1"}) {
    YcGantt chart(testLookWith(kOutline));
    const auto insert = [&](const char* id, const char* code) {
      chart.InsertNodeRecord({id, id, march(1), march(9), {}, {}, code});
    };
    insert("a", "1");
    insert("b", "2.1");  // there is no "2" yet
    insert("c", "2.2");
    insert("d", "2.2.1");
    chart.EndLoading();
    // Removing the only node at the top of its branch makes the remaining codes move up before the
    // late node comes.
    chart.NodeByID("a").Delete();  // the others get new codes
    insert("e", late);
    chart.EndLoading();

    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    // The fresh chart reads all nodes at once. It has to agree in order and groups with the one
    // where "e" came last.
    YcGantt fresh(chart.ConfigurationStorage());
    fresh.Open(folder / "plan.csv");
    EXPECT_EQ(orderOf(chart) + ' ' + treeOf(chart), orderOf(fresh) + ' ' + treeOf(fresh)) << late;
  }
}

TEST(Grouping, GroupsStayFoldedWhileFiltersComeAndGo) {
  const std::string configurations[] = {kTwoLevels, kOutline};
  for (const std::string& configuration : configurations) {
    YcGantt chart(testLookWith(configuration));
    configuration == kOutline ? loadOutline(chart) : loadTeams(chart);
    // Looks the group up each time, since the handle may not last while filters take groups away
    // and bring them back.
    const auto first = [&] { return chart.GroupCollection().FirstGroup(); };
    first().SetCollapsed(true);
    // This hides some tasks, and then all.
    for (const char* const done : {"20", "200"}) {
      // Each filter bears its own limit as its name. A done value of at least 20 keeps some tasks,
      // and one of 200 keeps none.
      require(chart.FilterCollection().Add(done), kDone, YcOperator::ycIntGreaterOrEqual, done);
      chart.SetDataFilter(chart.FilterCollection().FilterByName(done));
    }
    // With 200 done, the tasks pass the second filter, which is still set. The groups come back
    // through changed data and must be folded as before.
    for (const YcNode& task : chart.NodeCollection()) {
      task.SetDataField(kDone, 200);
      task.Update();
    }
    EXPECT_TRUE(first().Collapsed());
    chart.SetDataFilter({});
    EXPECT_TRUE(first().Collapsed());
    // Only building the groups anew opens them, unlike setting or lifting a filter.
    chart.GroupNodes(true);
    EXPECT_FALSE(first().Collapsed());
  }
}

// The parents that it has hidden are still parents.
TEST(Grouping, AFilterShowsTheSameOfAnOutlineEachTime) {
  YcGantt chart(testLookWith(kOutline));
  loadOutline(chart);
  for (int time = 0; time < 3; ++time) {
    chart.SetDataFilter(chart.FilterCollection().FilterByName("Tasks"));
    // Nodes 1 and 3 are the parents and stay hidden in each round. If hiding made them forget
    // their children, a later round would give another list.
    EXPECT_EQ(orderOf(chart), "2456");
  }
}

TEST(Grouping, TheConfigurationForgetsGroupsThatHaveGone) {
  YcGantt chart(testLookWith(kTwoLevels + "[Grouping]\nBarGroupingPersistence=YES\n"));
  loadTeams(chart);
  // Searches the stored text for the group's name, which stands there only while its state is
  // kept.
  const auto isKept = [&] {
    return chart.ConfigurationStorage().Configuration.find("Painters") != std::string::npos;
  };
  chart.InsertNodeRecord({"7", "Walls", march(1), march(3), 2, 0, "Build", "Painters"});
  // Folding gives the group a state that is worth keeping.
  chart.GroupCollection().GroupByName("Painters").SetCollapsed(true);
  EXPECT_TRUE(isKept());
  // Node 7 was the only one of its group, so the group is gone when the groups are built again and
  // its entry has to go too.
  chart.NodeByID("7").Delete();
  chart.GroupNodes(true);
  EXPECT_FALSE(isKept());
}

TEST(Grouping, GroupsThatAFilterHidesAreFoldedAsBeforeUntilTheirLevelSaysOtherwise) {
  // Each change is made while "Red" is hidden by the filter; isFolded says how it must return when
  // its state isn't persistent.
  const struct {
    const char* what;
    void (*change)(YcGantt& chart);
    bool isFolded;
  } cases[] = {
      {"nothing else", [](YcGantt&) {}, true},
      {"another colour",
       [](YcGantt& chart) {
         chart.GroupLevelLayoutCollection().FirstGroupLevelLayout().SetRowBackgroundColor(
             0xFFEEEEEE);
       },
       true},
      {"another layout of rows",
       [](YcGantt& chart) {
         chart.GroupLevelLayoutCollection().FirstGroupLevelLayout().SetAllNodesInOneRow(true);
       },
       true},
      {"groups are built anew", [](YcGantt& chart) { chart.GroupNodes(true); }, false},
  };
  const auto check = [](const auto& c, bool isPersistent) {
    const std::string persistence = "[Grouping]\nBarGroupingPersistence=YES\n";
    YcGantt chart(testLookWith(kTwoLevels + (isPersistent ? persistence : "")));
    loadTeams(chart);
    red(chart).SetCollapsed(true);
    const YcFilter blue = chart.FilterCollection().Add("Blue");
    require(blue, kTeam, YcOperator::ycStringEqual, "\"Blue\"");
    chart.SetDataFilter(blue);
    // From here until the filter is lifted, the first group is "Blue". The changes must therefore
    // not look for "Red".
    EXPECT_EQ(treeOf(chart), "Blue(Build)");
    c.change(chart);
    chart.SetDataFilter({});
    // With persistence the fold survives even the rebuilding of groups, which otherwise opens
    // them.
    EXPECT_EQ(red(chart).Collapsed(), c.isFolded || isPersistent) << c.what;
    EXPECT_EQ(treeOf(chart), "Red(Plan Build) Blue(Build)") << c.what;
  };
  for (const auto& c : cases) {
    for (const bool isPersistent : {false, true}) check(c, isPersistent);
  }
}

TEST(Grouping, GroupsStayFoldedWhereThereIsNoFilterToLift) {
  YcGantt chart(testLookWith(kOutline));
  loadOutline(chart);
  chart.GroupCollection().FirstGroup().SetCollapsed(true);
  // Clearing a filter that was never set must not count as a reason to build the groups anew.
  chart.SetDataFilter({});
  EXPECT_TRUE(chart.GroupCollection().FirstGroup().Collapsed());
}

TEST(Grouping, AnOutlineIsNumberedAsAWholeWhateverAFilterShows) {
  for (const char* const filter : {"", "Milestones", "Tasks"}) {
    YcGantt chart(testLookWith("[Grouping]\nGroupingOn=YES\n"));
    for (const char* code : {"1", "1.1", "1.2", "2", "2.1"}) {
      // The children begin and end on the same day and the parents last until the 5th, which gives
      // the filters two kinds to tell apart.
      const bool isMilestone = std::string(code).ends_with(".1") || std::string(code) == "1.2";
      chart.InsertNodeRecord({code, code, march(1), march(isMilestone ? 1 : 5), 0, 0, code});
    }
    chart.EndLoading();
    chart.SetDataFilter(chart.FilterCollection().FilterByName(filter));
    // The old 1.2 has to move up to 1.1, also when the filter shows only part of the outline.
    chart.NodeByID("1.1").Delete();
    std::string codes;
    for (const YcNode& node : chart.NodeCollection())
      codes += std::get<std::string>(node.DataField(kCode)) + ' ';
    EXPECT_EQ(codes, "1 1.1 2 2.1 ") << filter;
  }
}

TEST(Grouping, AHandlerMayChangeTheOutlineWhileANodeLeavesItsParent) {
  const auto codesAfter = [](const std::function<void(YcGantt&)>& handler) {
    YcGantt chart(testLookWith(kOutline));
    loadOutline(chart);
    // The handler below changes the chart in the middle of an event, so the check is switched off
    // first.
    chart.SetEventsSecurityCheck(false);
    // Runs the handler while the outdent of node 3 is still under way, so the groups and nodes it
    // relies on can change or vanish.
    chart.YcDataRecordModifying([&](auto&) { handler(chart); });
    chart.NodeByID("3").OutlineOutdent();
    std::string codes;
    for (const YcNode& node : chart.NodeCollection()) {
      codes += std::get<std::string>(node.DataField(kCode)) + ' ';
    }
    return codes;
  };
  // Rebuilding the groups inside the handler must give the same codes as a handler that does
  // nothing.
  EXPECT_EQ(codesAfter([](YcGantt& chart) { chart.GroupNodes(true); }), codesAfter([](auto&) {}));
  EXPECT_EQ(codesAfter([](YcGantt& chart) {
              // The handler can be called more than once, so the parent may be gone already.
              // Without it, 2 becomes the first chapter, 3 the second with 4 and 5 below it, and 6
              // the third.
              if (const YcNode parent = chart.NodeByID("1")) parent.Delete();
            }),
            "1 2 2.1 2.2 3 ");
}

TEST(Grouping, IsSwitchedAndSaved) {
  YcGantt chart = chartOn(kUngrouped);
  const std::string plain = chart.RenderPng();
  // Choosing the arrangement alone makes no groups; that takes GroupNodes(true).
  chart.SetArrangement(ycArrangementTypeGroupwise);
  EXPECT_EQ(treeOf(chart), "");
  chart.SetGroupingField(1, kCode);
  chart.SetGroupingSortOrder(1, ycDescending);
  // Level 1 is ordered by code and descending, so "Plan" comes before "Build". Level 0 by team
  // puts "Blue" before "Red".
  chart.SetGroupingOrderField(1, kCode);
  chart.SetGroupingOrderField(0, kTeam);
  // The level -1 stands for all levels, as the later question about level 1 shows.
  chart.SetSummaryBarsVisible(-1, true);
  EXPECT_TRUE(chart.GroupNodes(true));
  EXPECT_EQ(treeOf(chart), "Blue(Build) Red(Plan Build)");
  EXPECT_TRUE(chart.SummaryBarsVisible(1));
  expectSameWhenReloaded(kUngrouped, chart, "grouped");

  EXPECT_TRUE(chart.GroupNodes(false));
  EXPECT_TRUE(areSame(chart.RenderPng(), plain));
  // Without a field for the first level there is nothing to group by: GroupNodes() returns false
  // and the list stays as it was.
  chart.SetGroupingField(0, -1);
  EXPECT_FALSE(chart.GroupNodes(true));
  EXPECT_TRUE(areSame(chart.RenderPng(), plain));
}

TEST(Grouping, AnOutlineGivesWayToGroupsAndEndsWithItsField) {
  YcGantt chart = chartOn(kChapters);
  const std::string outline = chart.RenderPng();
  chart.SetGroupingField(0, kDone);
  chart.SetArrangement(ycArrangementTypeGroupwise);
  // The groups bear the done values as names and stand in the order in which these first occur,
  // not by size.
  EXPECT_EQ(treeOf(chart), "0 40 20");
  chart.SetArrangement(ycArrangementTypeHierarchical);
  EXPECT_TRUE(areSame(chart.RenderPng(), outline));

  // Taking the field away ends the outline at once, and it can't be switched on again until a
  // field is set.
  chart.SetHierarchyDataFieldIndex(-1);
  EXPECT_EQ(treeOf(chart), "");
  EXPECT_FALSE(chart.GroupNodes(true));
  chart.SetHierarchyDataFieldIndex(kCode);
  EXPECT_TRUE(chart.GroupNodes(true));
  EXPECT_TRUE(areSame(chart.RenderPng(), outline));
}

TEST(Sorting, FollowsItsKeysAtOnceAndChangedDataOnRequest) {
  YcGantt chart = chartOn(kUngrouped);
  // There is no key yet, so nothing can be sorted.
  EXPECT_FALSE(chart.SortNodes());
  chart.SetSortOrder(0, ycDescending);
  chart.SetSortField(0, kDuration);
  // Setting a key sorts at once. Nodes 1, 2 and 5 last equally long and keep their order until the
  // second key, the name, makes it 2, 5, 1.
  EXPECT_EQ(orderOf(chart), "612534");
  chart.SetSortField(1, kName);
  EXPECT_EQ(orderOf(chart), "625134");
  expectSameWhenReloaded(kUngrouped, chart, "sorted");

  const YcNode report = chart.NodeByID("4");
  report.SetDataField(kDuration, 20);
  report.Update();
  // Changed data doesn't move rows by itself; node 4 comes to the top only when SortNodes() is
  // called.
  EXPECT_EQ(orderOf(chart), "625134");
  EXPECT_TRUE(chart.SortNodes());
  EXPECT_EQ(orderOf(chart), "462513");

  chart.SetArrangement(ycArrangementTypeGroupwise);
  chart.GroupNodes(true);
  // The sort now works within each group: 4, 2, 1 and 3 of "Red", then 6 and 5 of "Blue", each in
  // the order they had in the whole list.
  EXPECT_EQ(orderOf(chart), "421365");
  chart.SetSortField(0, -1);
  // With the first key gone, the name still sorts. Only without both keys do the nodes return to
  // the order of their records.
  EXPECT_EQ(orderOf(chart), "241365");
  chart.SetSortField(1, -1);
  EXPECT_EQ(orderOf(chart), "123456");
}

// The nodes refer to teams, and those to sites.
struct RelatedGroups : testing::Test {
  RelatedGroups() {
    // Has to come first, as a chart with data refuses this switch.
    chart.SetExtendedDataTablesEnabled(true);
    addTable("Teams", {"Key", "Title", "Site"});
    addTable("Sites", {"Key", "Town"});
    field("Maindata", "Team").SetRelationshipFieldIndex(indexOf("Teams", "Key"));
    field("Teams", "Site").SetRelationshipFieldIndex(indexOf("Sites", "Key"));
    records("Sites").Add({"n", "North"});
    records("Teams").Add({"Red", "Masons", "n"});
    // Site "s" doesn't exist yet, so at the start the chain from "Blue" to a town is broken.
    records("Teams").Add({"Blue", "Roofers", "s"});
    loadTeams(chart);
    chart.SetArrangement(ycArrangementTypeGroupwise);
    // Neither field belongs to the nodes. The chart must go from node to team for the title, and
    // on to the site for the town.
    chart.SetGroupingField(0, indexOf("Sites", "Town"));
    chart.SetGroupingField(1, indexOf("Teams", "Title"));
    chart.GroupNodes(true);
  }

  // Expects a field "Key" among those given, since the relations point to it. Update() at the end
  // puts the new structure into force before others refer to it.
  void addTable(const std::string& name, const std::vector<std::string>& fields) {
    const YcDataTable table = chart.DataTableCollection().Add(name);
    for (const std::string& each : fields) table.DataTableFieldCollection().Add(each);
    field(name, "Key").SetPrimaryKey(true);
    chart.DataTableCollection().Update();
  }
  YcDataTable table(const std::string& name) {
    return chart.DataTableCollection().DataTableByName(name);
  }
  YcDataTableField field(const std::string& inTable, const std::string& name) {
    return table(inTable).DataTableFieldCollection().DataTableFieldByName(name);
  }
  int indexOf(const std::string& inTable, const std::string& name) {
    return field(inTable, name).DataFieldIndex();
  }
  YcDataRecordCollection records(const std::string& name) {
    return table(name).DataRecordCollection();
  }

  YcGantt chart{testLook()};
};

TEST_F(RelatedGroups, FollowTheRecordsOfTheirTables) {
  EXPECT_EQ(treeOf(chart), "North(Masons)");
  const auto hasRow = [&](const char* id) { return chart.NodeByID(id).NodeRowInView(); };
  EXPECT_TRUE(hasRow("5"));  // though nobody knows its team's site
  // Nodes without a complete chain have no group and stand before the grouped ones.
  EXPECT_EQ(orderOf(chart), "561234");
  // Updating a record that doesn't exist adds it. That completes the chain of "Blue", and its
  // group appears without a new call to GroupNodes().
  records("Sites").Update({"s", "South"});
  EXPECT_EQ(treeOf(chart), "North(Masons) South(Roofers)");
  // The group takes its ID from the key of the team's record, while its name is the title.
  EXPECT_EQ(chart.NodeByID("5").SuperGroup().ID(), "Blue");

  records("Teams").Update({"Red", "Bricklayers", "s"});
  // "North" remains as an empty group, because its record still exists.
  EXPECT_EQ(treeOf(chart), "North South(Roofers Bricklayers)");
  EXPECT_EQ(orderOf(chart), "561234");
  // Deleting the empty group also deletes the record behind it, so of the two sites one is left.
  EXPECT_TRUE(chart.GroupCollection().GroupByName("North").Delete());
  EXPECT_EQ(records("Sites").Count(), 1);

  records("Teams").Add({"Green", "Gardeners", "s"});
  // A team without tasks gets a group as well, since the record alone makes it. The subgroups now
  // stand in the order of the team records.
  EXPECT_EQ(treeOf(chart), "South(Bricklayers Roofers Gardeners)");
  records("Teams").Update({"Red", "Bricklayers", "w"});  // there is no such site
  // The team's group disappears with its broken chain, but its nodes keep their rows.
  EXPECT_EQ(treeOf(chart), "South(Roofers Gardeners)");
  EXPECT_TRUE(hasRow("1"));
  records("Sites").Add({"w", "West"});
  EXPECT_EQ(treeOf(chart), "South(Roofers Gardeners) West(Bricklayers)");
  EXPECT_EQ(chart.NodeByID("1").SuperGroup().ID(), "Red");
}

TEST_F(RelatedGroups, NeedTablesThatLeadToEachOther) {
  // Reverses the levels. Each team has one site, so towns can't divide a team further, and both
  // ways of applying this are refused while the old groups stay.
  chart.SetGroupingField(0, indexOf("Teams", "Title"));
  chart.SetGroupingField(1, indexOf("Sites", "Town"));
  EXPECT_THROW(chart.GroupLevelLayoutCollection().Update(), YcDataStructureNotSupportedException);
  EXPECT_THROW(chart.GroupNodes(true), YcDataStructureNotSupportedException);
  EXPECT_EQ(treeOf(chart), "North(Masons)");
  // Codes belong to the nodes, which refer to the teams, so this pair works. "Roofers" appears
  // although its site is missing, as no level asks for the town now.
  chart.SetGroupingField(1, kCode);
  chart.GroupLevelLayoutCollection().Update();
  EXPECT_EQ(treeOf(chart), "Masons(Plan Build) Roofers(Build)");
}

}  // namespace
}  // namespace gantt
