/*
 * Checks how a single RyBarGroupLevelInfo reads its keys from a section, answers questions from
 * them and writes them back. The helper puts the keys of a test below a named [Level] section and
 * loads them into a level, which may have been read before. Sort orders, grids, activity and
 * titles are tested one at a time, and the last test sends each kind of level through a write and
 * a second read.
 */
#include "app/grouping/levels/level.h"

#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"

namespace app {
namespace {

using Level = RyBarGroupLevelInfo;
using SortMethod = RyGroupSortMethodEnum;

// ASSERT_TRUE needs a function that returns void, and when it fails it leaves only this helper, so
// the calling test goes on.
void read(Level& level, TextView keys) {
  KlBAIniFile ini = KlBAIniFile::scratch(u"[Level]\nName=Teams\n" + Text(keys));
  ASSERT_TRUE(level.readSettings(ini, u"Level"));
}

TEST(Level, ReadsTheOrderOfItsGroups) {
  Level level;
  read(level, u"SortGroupsBy=YES:3/D,5\nSortOverlaidNodesBy=YES:2/d\n");
  // A field without a direction sorts ascending, so 3/D,5 comes back as 3/D,5/A; further down, a
  // small d is read as D.
  EXPECT_EQ(level.getSortInfos(), u"3/D,5/A");
  EXPECT_EQ(level.getSortMethod(0), SortMethod::descending);
  EXPECT_EQ(level.getSortMethod(1), SortMethod::ascending);
  EXPECT_EQ(level.getSortMethod(2), SortMethod::none);
  EXPECT_EQ(level.getSortInfosForNodes(SharedRow::overlaid), u"2/D");
  EXPECT_EQ(level.getSortInfosForNodes(SharedRow::optimized), u"");

  level.setSortMethod(SortMethod::byAppearance, 0);
  // Sorting by appearance holds for the whole level: set at index 0, it is also reported for index
  // 2, which has no field.
  EXPECT_EQ(level.getSortMethod(2), SortMethod::byAppearance);
  level.setSortMethod(SortMethod::none, 0);
  EXPECT_EQ(level.getSortMethod(0), SortMethod::descending) << "the direction stays";
  level.setSortGroupsBy(kNoField, SortMethod::descending, 0);
  // Without its first field the level counts as unsorted, although 5/A stood second.
  EXPECT_FALSE(level.isSorted());
}

TEST(Level, OnlyAGroupingLevelTakesTheGridOfTheScaleByDefault) {
  Level grouping(ElementType::groupingLevel);
  Level nodes(ElementType::nodeLevel);
  read(grouping, u"CalendarGrid=\n");
  read(nodes, u"");
  EXPECT_EQ(grouping.getGridAndLineBaseName(GridAndLineType::calendarGrid), kFromScale);
  EXPECT_EQ(nodes.getGridAndLineBaseName(GridAndLineType::calendarGrid), u"");
}

// Field 0 is a valid field, whereas -1 names none. setActive(true) cannot make up for a missing
// switch or field.
TEST(Level, IsActiveOnlyWithItsSwitchAndAField) {
  for (const auto& [keys, active] : {std::pair(u"BarGroupBy=YES:0", true),
                                     {u"BarGroupBy=NO:3", false},
                                     {u"BarGroupBy=YES:-1", false},
                                     {u"", false}}) {
    Level level;
    read(level, keys);
    level.setActive(true);
    EXPECT_EQ(level.isActive(), active) << toUtf8(keys);
  }
}

TEST(Level, ItsGroupsAreTitledByTheFieldThatIsNamed) {
  Level level;
  read(level, u"BarGroupBy=YES:4\nGroupTitlesBy=YES:\n");
  // An empty title field falls back to the group field, here 4.
  EXPECT_EQ(level.getGroupTitleField(false), 4);
  read(level, u"BarGroupBy=YES:4\nGroupTitlesBy=YES:7\n");
  EXPECT_EQ(level.getGroupTitleField(false), 7);
  level.setGroupTitle(kNoField, 5, {});
  // The call changed only the answer for `true`; the 7 read before stays.
  EXPECT_EQ(level.getGroupTitleField(false), 7);
  EXPECT_EQ(level.getGroupTitleField(true), 5);
  level.setGroupTitle(kNoField, kNoField, u"Team");
  EXPECT_EQ(level.getGroupTitleField(false), kNoField);
}

TEST(Level, EveryKindComesBackFromItsSection) {
  const struct {
    ElementType kind;
    TextView keys;
  } cases[] = {
      {ElementType::groupingLevel,
       u"BarGroupBy=YES:10002\nSortGroupsBy=NO:3/D\nSortGroupsByAppearance=YES\nGroups=A;1\n"
       u"BarGroupingPagebreakAfterEachGroup=YC_YES\nPlusMinusUI=ToggleNodesBelowToOverlaid\n"
       u"LineGrid=Weeks,Days\nGroupNodeMarkPreferSumbar=NO\nNodesInOneLine=YES\n"},
      {ElementType::hierarchy,
       u"BarHierarchyBy=YES:6\nBarHierarchySummaryBars=YES\nBarHierarchyInitiallyCollapsed=YES\n"
       u"MaxLevelForPagebreak=2\nSortOptimizedNodesBy=YES:4/D\nCalendarGrid=Shifts\n"},
      {ElementType::nodeLevel, u"BarNodeSeparationLines=YES:3\nSortGroupsBy=YES:1/A,2/D\n"},
  };
  for (const auto& c : cases) {
    Level level(c.kind);
    read(level, c.keys);
    level.getHighlight()->setLineThickness(4);
    KlBAIniFile ini = KlBAIniFile::scratch();
    level.writeSettings(ini, u"Saved", true);

    // A fresh level of the same kind shows that the values come from the file and not from the
    // first object.
    Level again(c.kind);
    ASSERT_TRUE(again.readSettings(ini, u"Saved"));
    // Going through the key table compares every key of the kind, including those the case leaves
    // out.
    for (const Key& key : level.getKeyTable().keys()) {
      EXPECT_EQ(again.getString(key.slot), level.getString(key.slot)) << "slot " << key.slot;
    }
    EXPECT_EQ(again.getHighlight()->getLineThickness(), 4);
    // Equal strings would not reveal a value that both levels misread alike, so typed getters are
    // checked against the text of the case. SortGroupsByAppearance=YES, for example, wins over
    // NO:3/D.
    if (c.kind == ElementType::groupingLevel) {
      EXPECT_EQ(again.getSortMethod(0), SortMethod::byAppearance);
      EXPECT_EQ(again.getPagebreakAfterEachGroup(), GroupPageBreak::hardAfter);
      EXPECT_EQ(again.getToggleMode(), ToggleMode::toOverlaid);
      EXPECT_FALSE(again.getGroupingFlags().nodesBelow);
    } else if (c.kind == ElementType::hierarchy) {
      EXPECT_TRUE(again.getSummaryBarsVisible());
      EXPECT_TRUE(again.getGroupingFlags().collapsed);
    } else {
      EXPECT_TRUE(again.getSeparationLines());
      EXPECT_EQ(again.getNoOfNodesPerSeparationLine(), 3);
    }
  }
}

}  // namespace
}  // namespace app
