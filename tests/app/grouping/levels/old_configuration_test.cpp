/*
 * Checks convertOldGroupingSettings, which rewrites old grouping keys in place into the sections
 * [Grouping], [GroupingLevel_n], [Hierarchy_1] and [NodeLevel_1]. Each case pairs an old text with
 * some entries expected afterwards and, where needed, with settings handed over beside the file.
 * The loop converts a scratch file, looks up those entries and converts the result once more,
 * which must change nothing.
 */
#include "app/grouping/levels/old_configuration.h"

#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"

namespace app {
namespace {

// A case lists only the entries it is about; other keys in the converted file are not compared.
struct Expected {
  TextView section;
  TextView key;
  TextView value;  // empty: the key is gone
};

TEST(OldGroupingConfiguration, MovesItsKeysIntoTheSectionsOfTheLevels) {
  // Two cases differ in the meaning of the prefix. Without an Arrangement key, NO:2 and NO:3 turn
  // GroupingOn to NO and become YES:2 and YES:3. With Arrangement=1 the file is left as it is, and
  // NO:2 switches off just that level.
  const struct {
    const char* what;
    // An old value may depend on another section: the hierarchy field -1 is replaced by
    // StructureCodeFieldID, so YES:-1 becomes YES:6.
    TextView old;
    // Default level names count from 0 but sections from 1, so GroupingLevel_2 is called
    // GroupingLevel1. Old row highlights count from 1: GroupLevel2 moves to
    // GroupingLevel_2Highlight. Marked belongs to no level and closes up from RowHighlight_3 to
    // RowHighlight_1.
    std::vector<Expected> expected;
    // These values do not stand in the old text; hierarchyCollapsed, for instance, ends up as
    // BarHierarchyInitiallyCollapsed=YES. Cases that need none may leave the member out.
    OldGroupingSettings settings = {};
  } cases[] = {
      {"nothing at all",
       u"",
       {{u"Grouping", u"GroupingOn", u"NO"},
        {u"GroupingLevel_1", u"Name", u"GroupingLevel0"},
        {u"GroupingLevel_1", u"BarGroupingSeparationLine", u"YES"},
        {u"Hierarchy_1", u"Name", u"Hierarchy_1"},
        {u"NodeLevel_1", u"Name", u"NodeLevel_1"}}},
      {"a group field",
       u"[LayoutAttributes]\nBarGroupBy=YES:2\n",
       {{u"Grouping", u"GroupingOn", u"YES"},
        {u"Grouping", u"Arrangement", u"1"},
        {u"GroupingLevel_1", u"BarGroupBy", u"YES:2"},
        {u"GroupingLevel_1", u"NodesInOneLine", u"YES"},
        {u"LayoutAttributes", u"BarGroupBy", u""}}},
      {"the prefix told whether grouping was on",
       u"[Grouping]\nGroupingOn=YES\n[GroupingLevel_1]\nBarGroupBy=NO:2\nNoOfGroupTitleLines=3\n"
       u"[GroupingLevel_2]\nBarGroupBy=NO:3\n",
       {{u"Grouping", u"GroupingOn", u"NO"},
        {u"Grouping", u"NoOfGroupTitleLines", u"3"},
        {u"GroupingLevel_1", u"BarGroupBy", u"YES:2"},
        {u"GroupingLevel_2", u"BarGroupBy", u"YES:3"},
        {u"GroupingLevel_2", u"Name", u"GroupingLevel1"}}},
      {"today it switches one level off",
       u"[Grouping]\nGroupingOn=YES\nArrangement=1\n[GroupingLevel_1]\nBarGroupBy=NO:2\n",
       {{u"Grouping", u"GroupingOn", u"YES"}, {u"GroupingLevel_1", u"BarGroupBy", u"NO:2"}}},
      {"one arrangement for all levels",
       u"[LayoutAttributes]\nBarInitialPositioningInGroup=RY_BP_COLLAPSED\n[GroupingLevel_1]\n"
       u"BarGroupingPagebreakAfterEachGroup=yes\n[GroupingLevel_2]\nName=Teams\n",
       {{u"GroupingLevel_1", u"BarGroupingPagebreakAfterEachGroup", u"YC_YES"},
        {u"GroupingLevel_2", u"NodesInOneLine", u"NO"},
        {u"GroupingLevel_2", u"GroupsCollapsed", u"YES"},
        {u"GroupingLevel_2", u"Name", u"Teams"}}},
      {"a hierarchy by the field of the parameters",
       u"[Parameter]\nStructureCodeFieldID=6\n[Hierarchy]\nBarHierarchyBy=YES:-1\n",
       {{u"Grouping", u"Arrangement", u"2"},
        {u"Grouping", u"GroupingOn", u"YES"},
        {u"Hierarchy_1", u"BarHierarchyBy", u"YES:6"},
        {u"Hierarchy_1", u"BarHierarchyInitiallyCollapsed", u"YES"},
        {u"Hierarchy", u"BarHierarchyBy", u""}},
       {.hierarchyCollapsed = true}},
      {"a hierarchy among the layout attributes",
       u"[LayoutAttributes]\nBarHierarchyBy=YES:4\n",
       {{u"Grouping", u"Arrangement", u"2"}, {u"Hierarchy_1", u"BarHierarchyBy", u"YES:4"}}},
      {"sorted nodes with lines",
       u"[LayoutAttributes]\nBarSortNodesBy=NO:3/D\nBarNodeSeparationLines=NO:5\n",
       {{u"NodeLevel_1", u"SortGroupsBy", u"YES:3/D"},
        {u"NodeLevel_1", u"BarNodeSeparationLines", u"YES:5"}}},
      {"grids among the parameters",
       u"[BarParameter]\nGroupwiseCalendarGrids=YES\n",
       {{u"GroupingLevel_1", u"CalendarGrid", u"FromScale"},
        {u"GroupingLevel_1", u"CalendarGridVisible", u"YES"},
        {u"GroupingLevel_1", u"MoveVerticallyInDiagram", u"NO"},
        {u"BarParameter", u"GroupwiseCalendarGrids", u""}},
       {.calendarGridsFromScale = true, .nodesChangeRows = false}},
      {"row highlights",
       u"[RowHighlight_1]\nHighlightName=GroupLevel2\n[RowHighlight_2]\nHighlightName=GroupLevel0\n"
       u"[RowHighlight_3]\nHighlightName=Marked\n[RowHighlight_4]\nHighlightName=NodeSepLines\n"
       u"[RowHighlight_5]\nHighlightName=HierarchySepLines0\n",
       {{u"GroupingLevel_2Highlight", u"HighlightName", u"GroupingLevel1"},
        {u"NodeLevel_1Highlight", u"HighlightName", u"NodeLevel"},
        {u"Hierarchy_1Highlight", u"HighlightName", u"Hierarchy"},
        {u"RowHighlight_1", u"HighlightName", u"Marked"},
        {u"RowHighlight_2", u"HighlightName", u""},
        {u"RowHighlight_3", u"HighlightName", u""}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    KlBAIniFile ini = KlBAIniFile::scratch(c.old);
    convertOldGroupingSettings(ini, c.settings);
    for (const Expected& expected : c.expected) {
      // readString takes only a key, so the section has to be chosen first.
      ini.setSection(expected.section);
      EXPECT_EQ(toUtf8(ini.readString(expected.key)), toUtf8(expected.value))
          << toUtf8(expected.section) << " " << toUtf8(expected.key);
    }
    const Text converted = ini.getContents();
    // The second run gets default settings on purpose: what c.settings contributed must now be
    // held by the file itself and may not be reset. Comparing the whole contents also catches keys
    // that no case lists.
    convertOldGroupingSettings(ini, {});
    EXPECT_EQ(toUtf8(ini.getContents()), toUtf8(converted)) << "converted twice";
  }
}

}  // namespace
}  // namespace app
