/*
 * Checks how group levels, the outline and node rows take their settings: whether a new value
 * alters the picture, survives saving and reloading, or is refused. Small accessors fetch a layout
 * from the chart, and macros combine an accessor, a property name and a value into a table row,
 * with after() naming the steps that must come first. checkProperties and checkRefusals work
 * through such tables on a chart prepared by a Stage. The tests further down drive a chart by hand
 * instead and compare its group tree or its pixels. Added levels and new sort keys reach the
 * groups only once the level collection is updated.
 */
#include <gtest/gtest.h>

#include <tuple>

#include "support/control/property_test.h"
#include "team_plan.h"

namespace gantt {
namespace {

using namespace support;
using enum YcNodeSortingOrder;

// Fetches the layout anew at each call, so a value set through one result is read back through the
// next. Index 0 has to exist even for kPlain, whose setup calls this although its text leaves out
// kTwoLevels.
YcGroupLevelLayout team(YcGantt& chart) {
  return chart.GroupLevelLayoutCollection().GroupLevelLayoutByIndex(0);
}
// Goes by position, not by name, and is used only with kGrouped. Once the level Team is removed,
// Phase moves to index 0 and this would return whatever follows it.
YcGroupLevelLayout phase(YcGantt& chart) {
  return chart.GroupLevelLayoutCollection().GroupLevelLayoutByIndex(1);
}
YcHierarchyLevelLayout outline(YcGantt& chart) { return chart.HierarchyLevelLayout(); }
YcNodeLevelLayout rows(YcGantt& chart) { return chart.NodeLevelLayout(); }
void updateLevels(YcGantt& chart) { chart.GroupLevelLayoutCollection().Update(); }

// The rows of groups show no dates: those stay as a summary bar has left them.
const std::string kGridsAndLines = R"([Table_1_Format_3]
Fields=<GROUP_TITLE>,-1,-1,-1
[GroupingDateLineGrid_1]
Name=Weeks
Unit=YC_WEEK
Visible=YES
[GroupingDateLineGrid_2]
Name=Days
Unit=YC_DAY
Visible=YES
[GroupingCalendarGrid_1]
Name=Rest
Visible=YES
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(255,200,200)
[DateLine_2]
Name=Due
DateField=3
Visible=YES
LineType=YC_SOLID
LineColor=RGB(0,160,0)
[Calendar_2]
Name=Red
)";

// Runs as a setup step of kGrouped and kPlain, before their nodes are loaded. The property rows
// refer to both maps by name, so "Colors" and "Patterns" must keep their names and their types.
void addMapsAndPatternColors(YcGantt& chart) {
  const auto entryOfRed = [&](const std::string& name, YcMapType type) {
    const YcMap map = chart.MapCollection().Add(name);
    map.SetType(type);
    const YcMapEntry entry = map.CreateEntry();
    entry.SetDataFieldValue("Red");
    return entry;
  };
  // Red is the only value with an entry. A node whose team is Blue finds no match, so a mapping by
  // kTeam treats the two teams differently.
  entryOfRed("Colors", YcMapType::ycColorMap).SetColor(0xFFFF8080);
  entryOfRed("Patterns", YcMapType::ycPatternMap).SetPattern(YcFillPattern::ycCrossPattern);
  chart.MapCollection().Update();
  // This starting colour has to differ from the 0xFF00C000 that the RowPatternColor row sets
  // later, or that row would find no change in the picture.
  team(chart).SetRowPatternColor(0xFF808080);
  rows(chart).SetRowPatternColor(0xFF808080);
}

// These are initialised in the order of their definition, so kGridsAndLines has to stay above
// them. Only kGrouped ends with updateLevels, because its groups are to be in place before a test
// begins.
const Stage kGrouped{kTwoLevels + kGridsAndLines, addMapsAndPatternColors, loadTeams, updateLevels};
const Stage kPlain{kGridsAndLines, addMapsAndPatternColors, loadTeams};
const Stage kOutlined{kOutline, {}, loadOutline};

// A step that sets a property.
#define SET(way, Name, value) [](YcGantt& chart) { way(chart).Set##Name(value); }

// Runs the steps strictly in the given order. They are captured by copy because the returned step
// outlives the parameters; nesting calls chains more than two.
Step both(Step first, Step second) {
  return [=](YcGantt& chart) { first(chart), second(chart); };
}

// What the rows of groups and those of nodes both have.
#define ROW_PROPERTIES(way, Back)                                                                  \
  PROPERTY(way, RowBackgroundColor, 0x80FFFF00, kShows),                                           \
      PROPERTY(way, Back##MapName, "Colors", kShows).after(SET(way, Back##DataFieldIndex, kTeam)), \
      PROPERTY(way, Back##DataFieldIndex, kTeam, kShows).after(SET(way, Back##MapName, "Colors")), \
      PROPERTY(way, RowPattern, YcFillPattern::ycCrossPattern, kShows),                            \
      PROPERTY(way, RowPatternMapName, "Patterns", kShows)                                         \
          .after(SET(way, RowPatternDataFieldIndex, kTeam)),                                       \
      PROPERTY(way, RowPatternDataFieldIndex, kTeam, kShows)                                       \
          .after(SET(way, RowPatternMapName, "Patterns")),                                         \
      PROPERTY(way, RowPatternColor, 0xFF00C000, kShows)                                           \
          .after(SET(way, RowPattern, YcFillPattern::ycCrossPattern)),                             \
      PROPERTY(way, RowPatternColorMapName, "Colors", kShows)                                      \
          .after(both(SET(way, RowPattern, YcFillPattern::ycCrossPattern),                         \
                      SET(way, RowPatternColorDataFieldIndex, kTeam))),                            \
      PROPERTY(way, RowPatternColorDataFieldIndex, kTeam, kInvisible),                             \
      PROPERTY(way, CalendarGridName, "Rest", kShows).after(SET(way, CalendarGridsVisible, true)), \
      PROPERTY(way, CalendarGridsVisible, true, kShows).after(SET(way, CalendarGridName, "Rest")), \
      PROPERTY(way, DateLineGridName, "Weeks, Days", kShows)                                       \
          .after(SET(way, DateLineGridsVisible, true)),                                            \
      PROPERTY(way, DateLineGridsVisible, true, kShows)                                            \
          .after(SET(way, DateLineGridName, "Weeks")),                                             \
      PROPERTY(way, DateLineName, "Due", kShows).after(SET(way, DateLinesVisible, true)),          \
      PROPERTY(way, DateLinesVisible, true, kShows).after(SET(way, DateLineName, "Due"))

// None of these rows has a preparing step, so they suit only layouts whose separation lines are
// already on in the stage. That holds for team, outline and rows, but phase has to switch its
// lines on first and therefore gets rows of its own.
#define LINE_PROPERTIES(way)                              \
  PROPERTY(way, SeparationLineColor, 0xFFFF0000, kShows), \
      PROPERTY(way, SeparationLineThickness, 3, kShows),  \
      PROPERTY(way, SeparationLineType, YcLineType::ycDotted, kShows)

// What grouping levels and the outline both have.
#define GROUP_PROPERTIES(way)                                                               \
  PROPERTY(way, SummaryBarsVisible, false, kShows), PROPERTY(way, Collapsed, true, kShows), \
      PROPERTY(way, Collapsed, true, kShows).after(SET(way, AllNodesInOneRow, true)),       \
      PROPERTY(way, AllNodesInOneRow, true, kShows),                                        \
      PROPERTY(way, AllNodesInOneRow, true, kShows)                                         \
          .after(SET(way, NodesArrangedOptimized, false)),                                  \
      PROPERTY(way, NodesArrangedOptimized, false, kShows)                                  \
          .after(SET(way, AllNodesInOneRow, true)),                                         \
      PROPERTY(way, PagebreakMode, YcPagebreakMode::ycPagebreakOnPageFull, kShows),         \
      PROPERTY(way, AutoCollapseGroups, true, kInvisible),                                  \
      PROPERTY(way, RestoreAutoCollapsedGroups, true, kInvisible),                          \
      PROPERTY(way, AutoExpandTargetGroup, true, kInvisible),                               \
      PROPERTY(way, RestoreAutoExpandedGroups, true, kInvisible)

TEST(GroupLevelLayout, WhatMakesTheGroupsShowsAfterUpdateAndIsSaved) {
  // All but the name decide which groups exist, so they are held to kShowsAfterUpdate, where the
  // look of existing groups is held to kShows.
  checkProperties(kGrouped, {
                                PROPERTY(team, Name, "Crew", kInvisible),
                                PROPERTY(team, GroupDataFieldIndex, kName, kShowsAfterUpdate),
                                PROPERTY(team, Visible, false, kShowsAfterUpdate),
                                PROPERTY(phase, GroupDataFieldIndex, -1, kShowsAfterUpdate),
                                PROPERTY(phase, Visible, false, kShowsAfterUpdate),
                                PROPERTY(phase, CreateGroupsOnEmptyEntry, true, kShowsAfterUpdate),
                            });
}

TEST(GroupLevelLayout, ArrangementsShowAndAreSaved) {
  // The steps build on each other: packed puts the nodes of a group into one row and leaves the
  // optimized arrangement on, while overlaid also turns that off. The sort settings for optimized
  // nodes need the first state, those for overlaid nodes the second.
  const Step packed = SET(phase, AllNodesInOneRow, true);
  const Step overlaid = both(packed, SET(phase, NodesArrangedOptimized, false));
  // A sort order can show only once there is a field to sort by, so both order rows set kName as
  // the field beforehand.
  checkProperties(
      kGrouped, {
                    GROUP_PROPERTIES(team),
                    PROPERTY(phase, SummaryBarsVisible, false, kShows),
                    PROPERTY(phase, NodesArrangedOptimized, false, kShows).after(packed),
                    PROPERTY(phase, OverlaidNodesSortDataFieldIndex, kName, kShows).after(overlaid),
                    PROPERTY(phase, OverlaidNodesSortOrder, ycDescending, kShows)
                        .after(both(overlaid, SET(phase, OverlaidNodesSortDataFieldIndex, kName))),
                    PROPERTY(phase, OptimizedNodesSortDataFieldIndex, kStart, kShows).after(packed),
                    PROPERTY(phase, OptimizedNodesSortOrder, ycDescending, kShows)
                        .after(both(packed, SET(phase, OptimizedNodesSortDataFieldIndex, kName))),
                    PROPERTY(team, ModificationsAllowed, false, kShows),
                    PROPERTY(team, GroupNodesVisible, false, kInvisible),
                    PROPERTY(team, MovingGroupsVerticallyViaTableAllowed, true, kInvisible),
                    PROPERTY(team, MovingGroupsVerticallyViaDiagramAllowed, false, kInvisible),
                });
}

TEST(GroupLevelLayout, RowsAndLinesShowAndAreSaved) {
  // A calendar grid appears only when it is both named and switched on, so the rows about what the
  // grid covers need both steps.
  const Step rest =
      both(SET(team, CalendarGridName, "Rest"), SET(team, CalendarGridsVisible, true));
  // A row marked kShows must set a value other than the one in force. CalendarGridsWithChildGroups
  // is therefore tested with false, and its two date line counterparts with true.
  checkProperties(
      kGrouped,
      {
          ROW_PROPERTIES(team, RowBackColor),
          LINE_PROPERTIES(team),
          PROPERTY(team, SeparationLinesVisible, false, kShows),
          PROPERTY(phase, SeparationLinesVisibleAtTop, true, kShows)
              .after(SET(phase, SeparationLinesVisible, true)),
          PROPERTY(phase, SeparationLineColorMapName, "Colors", kShows)
              .after(both(SET(phase, SeparationLinesVisible, true),
                          SET(phase, SeparationLineColorDataFieldIndex, kTeam))),
          PROPERTY(phase, SeparationLineColorDataFieldIndex, kTeam, kInvisible),
          PROPERTY(team, CalendarNameDataFieldIndex, kTeam, kShows).after(rest),
          PROPERTY(team, CalendarGridsWithChildGroups, false, kShows).after(rest),
          PROPERTY(team, DateLineGridsWithChildGroups, true, kShows)
              .after(both(SET(team, DateLineGridName, "Weeks"),
                          SET(team, DateLineGridsVisible, true))),
          PROPERTY(team, DateLinesWithChildGroups, true, kShows)
              .after(both(SET(team, DateLineName, "Due"), SET(team, DateLinesVisible, true))),
      });
}

TEST(HierarchyLevelLayout, PropertiesShowAndAreSaved) {
  // Node separation lines would hide the effect of SeparationLinesVisible here, so that row turns
  // them off first.
  checkProperties(kOutlined, {
                                 GROUP_PROPERTIES(outline),
                                 LINE_PROPERTIES(outline),
                                 PROPERTY(outline, NodeSeparationLinesVisible, false, kShows),
                                 PROPERTY(outline, SeparationLinesVisible, false, kShows)
                                     .after(SET(outline, NodeSeparationLinesVisible, false)),
                                 PROPERTY(outline, LevelMaximumForPagebreaks, 1, kInvisible),
                             });
}

TEST(NodeLevelLayout, PropertiesShowAndAreSavedWithAndWithoutGroups) {
  // The second macro argument is the stem of the mapped colour's property names. Node rows spell
  // it RowBackGroundColor, giving RowBackGroundColorMapName, where group levels have RowBackColor.
  const std::vector<PropertyRow> properties = {
      ROW_PROPERTIES(rows, RowBackGroundColor),
      LINE_PROPERTIES(rows),
      PROPERTY(rows, SeparationLinesVisible, false, kShows),
      PROPERTY(rows, SeparationLineInterval, 2, kShows),
  };
  {
    // The braces end the trace before the grouped run, so a failure there is not reported as
    // "without groups".
    SCOPED_TRACE("without groups");
    checkProperties(kPlain, properties);
  }
  checkProperties(kGrouped, properties);
  checkProperties(kGrouped, {PROPERTY(rows, SeparationLinesVisibleAtTop, true, kShows)});
}

TEST(GroupLevelLayout, ANewOneLooksLikeTheOneAbove) {
  YcGantt chart;
  const YcGroupLevelLayoutCollection levels = chart.GroupLevelLayoutCollection();
  const YcGroupLevelLayout above = levels.FirstGroupLevelLayout();
  // Returns a tuple of plain values, so a look taken earlier does not change with the layout.
  // Names are left out, as they differ between levels.
  const auto look = [](const YcGroupLevelLayout& level) {
    return std::tuple(level.SummaryBarsVisible(), level.RowBackgroundColor(), level.RowPattern(),
                      level.RowPatternColor(), level.SeparationLinesVisible(),
                      level.SeparationLineType(), level.SeparationLineColor());
  };
  // Two values are set by hand so that the comparison does not rest on defaults alone. The handle
  // is const, yet the layout behind it can still be changed.
  above.SetRowPattern(YcFillPattern::ycCrossPattern);
  above.SetRowPatternColor(0xFF808080);
  const auto before = look(above);
  EXPECT_EQ(look(levels.Add("Phase")), before);
}

TEST(LevelLayouts, OneThatIsNotInUseChangesNothing) {
  // Even a data field for the outline must not displace the grouping that is in force; the second
  // table checks the reverse, a group level in an outlined chart.
  checkProperties(kGrouped, {PROPERTY(outline, SummaryBarsVisible, false, kInvisible),
                             PROPERTY(outline, Collapsed, true, kInvisible),
                             PROPERTY(outline, HierarchyDataFieldIndex, kName, kInvisible)});
  checkProperties(kOutlined, {PROPERTY(team, Collapsed, true, kInvisible),
                              PROPERTY(team, GroupDataFieldIndex, kName, kInvisible)});
}

TEST(LevelLayouts, RefuseWhatDoesNotFit) {
  using OutOfRange = YcIndexOutOfRangeException;
  // A record holds eight fields, so 8 is the first index past the end, while -1 is accepted
  // elsewhere as "no field". The name "phase" collides with "Phase", so case does not count. In
  // "Weeks, Rest" the first name is valid, but Rest is a calendar grid and not a date line grid,
  // so one bad entry refuses the whole list.
  checkRefusals(
      kGrouped,
      {
          REFUSED(team, Name, "phase", YcElementNameAlreadyInSpecificationException),
          REFUSED(team, Name, "two\nlines", YcIllegalCharsFoundException),
          REFUSED(team, GroupDataFieldIndex, 8, OutOfRange),
          REFUSED(team, RowPatternDataFieldIndex, -5, OutOfRange),
          REFUSED(team, RowPatternMapName, "Colors", YcInvalidMapTypeException),
          REFUSED(team, SeparationLineThickness, 0, YcOutOfRangeException),
          REFUSED(team, DateLineGridName, "Weeks, Rest", YcElementDoesNotExistException),
          REFUSED(rows, CalendarGridName, "Weeks", YcElementDoesNotExistException),
          REFUSED(outline, HierarchyDataFieldIndex, 8, OutOfRange),
          refusalRow<OutOfRange>("key 1",
                                 [](YcGantt& chart) { team(chart).SortDataFieldIndex(1); }),
          refusalRow<OutOfRange>("key 3",
                                 [](YcGantt& chart) { chart.SetSortOrder(3, ycAscending); }),
          refusalRow<OutOfRange>("level 25", [](YcGantt& chart) { chart.SetGroupingField(25, 1); }),
          refusalRow<OutOfRange>("field 8", [](YcGantt& chart) { chart.SetGroupingField(4, 8); }),
      });
}

TEST(LevelLayouts, TakeSomeValuesInTheirOwnWay) {
  YcGantt chart = chartOn(kGrouped);
  // Unlike the refused values above, these are replaced without an exception: -3 becomes 1.
  rows(chart).SetSeparationLineInterval(-3);
  EXPECT_EQ(rows(chart).SeparationLineInterval(), 1);
  team(chart).SetCalendarGridName("");
  EXPECT_EQ(team(chart).CalendarGridName(), "FromScale");
  // A mode other than ycPagebreakNone is set first. Otherwise the check could not tell a fallback
  // to it from an unknown value, 7, that was merely ignored.
  team(chart).SetPagebreakMode(YcPagebreakMode::ycPagebreakAfterEachGroup);
  team(chart).SetPagebreakMode(YcPagebreakMode{7});
  EXPECT_EQ(team(chart).PagebreakMode(), YcPagebreakMode::ycPagebreakNone);
  team(chart).SetOverlaidNodesSortOrder(YcNodeSortingOrder{0});
  EXPECT_EQ(team(chart).OverlaidNodesSortOrder(), ycDescending);
}

TEST(LevelLayouts, ChangesDuringASuspensionShowAtItsEnd) {
  // The node row settings below apply in both stages, so the picture has to change even where
  // nothing is grouped.
  for (const Stage* stage : {&kGrouped, &kPlain}) {
    YcGantt chart = chartOn(*stage);
    const std::string before = chart.RenderPng();
    chart.SuspendUpdate(true);
    team(chart).SetSummaryBarsVisible(false);
    rows(chart).SetSeparationLineInterval(2);
    rows(chart).SetRowBackGroundColorMapName("Colors");
    rows(chart).SetRowBackGroundColorDataFieldIndex(kTeam);
    chart.SuspendUpdate(false);
    // EXPECT_TRUE keeps a failure from printing the bytes of both pictures, as EXPECT_NE would.
    EXPECT_TRUE(chart.RenderPng() != before);
    expectSameWhenReloaded(*stage, chart, "suspendedLevels");
  }
}

TEST(NodeLevelLayout, AMappedRowColorFollowsTheNodeAndGoesWithIt) {
  YcGantt chart = chartOn(kPlain);
  rows(chart).SetRowBackGroundColorMapName("Colors");
  rows(chart).SetRowBackGroundColorDataFieldIndex(kTeam);
  // Measures from the top of the first red row to the bottom of the last, so rows of another
  // colour in between count too. Each call renders again and thus sees the current nodes. The
  // colour is that of the map entry without its alpha byte.
  const auto heightOfRedRows = [&] {
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const std::optional<YcRect> box = Png(chart.RenderPng()).boxOf(0xFF8080, diagram);
    // Adding 15 before dividing by 30 rounds to the nearest row: a box 118 pixels high gives 133 /
    // 30 = 4. With no red at all the result is 0.
    return box ? (box->Bottom - box->Top + 15) / 30 : 0;
  };
  EXPECT_EQ(heightOfRedRows(), 4);
  const YcNode last = chart.NodeByID("6");
  last.SetDataField(kTeam, "Red");
  last.Update();
  // One more red node adds two rows, because the row before it is not red but lies inside the box.
  EXPECT_EQ(heightOfRedRows(), 6);
  last.Delete();
  EXPECT_EQ(heightOfRedRows(), 4);
}

TEST(GroupLevels, ComeAndGo) {
  YcGantt chart = chartOn(kGrouped);
  const YcGroupLevelLayoutCollection levels = chart.GroupLevelLayoutCollection();
  // Taken while the level still exists, as it is needed after Phase has been removed.
  const std::string specification = phase(chart).Specification();
  // The copy goes to the end and levels count from 0, so behind Team and Phase it gets 2.
  const YcGroupLevelLayout copy = levels.Copy("Team", "Again");
  EXPECT_EQ(copy.Level(), 2);
  // Changing a node does not bring the new level into the tree: the copy has its number already,
  // but its groups appear only after levels.Update().
  chart.UpdateNodeRecord({"3", "Walls", march(12), march(19), 5, 10, "Build", "Red"});
  EXPECT_EQ(treeOf(chart), "Red(Plan Build) Blue(Build)");
  levels.Update();
  EXPECT_EQ(treeOf(chart), "Red(Plan(Red) Build(Red)) Blue(Build(Blue))");

  // Removal needs no Update: the copy moves up to level 1 and the groups are rebuilt at once.
  EXPECT_TRUE(levels.Remove("Team"));
  EXPECT_EQ(copy.Level(), 1);
  // The last group has no name and holds the nodes without a phase. It appears now that Phase is
  // the top level; below Team, no such group was made.
  EXPECT_EQ(treeOf(chart), "Plan(Red) Build(Red Blue) (Red)");
  expectSameWhenReloaded(kGrouped, chart, "levelRemoved");

  levels.Remove("Again");
  levels.Remove("Phase");
  EXPECT_EQ(treeOf(chart), "");
  // Grouping cannot be switched on without a level to group by, and the call reports that by
  // returning false.
  EXPECT_FALSE(chart.GroupNodes(true));
  expectSameWhenReloaded(kGrouped, chart, "noLevels");

  // A level added from its text also waits for Update. The trailing space in the expected tree
  // belongs to the nameless group again.
  levels.AddBySpecification(specification);
  levels.Update();
  EXPECT_EQ(treeOf(chart), "Plan Build ");
  expectSameWhenReloaded(kGrouped, chart, "levelImported");
}

TEST(GroupLevels, SortTheirGroupsAtUpdateWhichKeepTheirStates) {
  YcGantt chart = chartOn(kGrouped);
  const YcGroup red = chart.GroupCollection().GroupByName("Red");
  red.SetCollapsed(true);
  // Key 0 is the first sort key. Red stays ahead of Blue until the update, which then sorts by
  // team name in ascending order.
  team(chart).SetSortDataFieldIndex(0, kTeam);
  EXPECT_EQ(treeOf(chart), "Red(Plan Build) Blue(Build)");
  updateLevels(chart);
  EXPECT_EQ(treeOf(chart), "Blue(Build) Red(Plan Build)");
  // The handle was fetched before sorting and still reaches the same group, so the update reorders
  // groups and does not replace them.
  EXPECT_TRUE(red.Collapsed());

  // Setting -1 takes the sort key away, and the next update brings back the order from before
  // sorting.
  team(chart).SetSortDataFieldIndex(0, -1);
  updateLevels(chart);
  EXPECT_EQ(treeOf(chart), "Red(Plan Build) Blue(Build)");
}

}  // namespace
}  // namespace gantt
