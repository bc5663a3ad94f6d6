/*
 * Checks how GroupingLevels derives its state from configuration text, counts and hands out its
 * levels, and keeps the structure code in step with the project's parameters. The tests mostly
 * build INI text with groupedBy and give it to Levels, which reads it into a GroupingLevels bound
 * to the fixture's chart. A second text goes to the chart fixture itself and so reaches the
 * parameters.
 */
#include "app/grouping/levels/grouping_levels.h"

#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"
#include "app/settings/parameters.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using State = RyBarGroupingState;

// Levels that no chart follows.
struct Levels : support::ChartFixture {
  // The base class takes its text first, because `levels` is initialised from chart(), which must
  // exist by then.
  explicit Levels(TextView configuration, TextView changes = {}) : ChartFixture(changes) {
    KlBAIniFile ini = KlBAIniFile::scratch(configuration);
    levels.readSettings(ini);
  }
  GroupingLevels levels{chart()};
};

// Sections count from 1 while level indexes count from 0: {"YES:7", "NO:1"} gives
// [GroupingLevel_1] with YES:7, which is getLevelInfo(0), and [GroupingLevel_2] with NO:1.
Text groupedBy(std::initializer_list<TextView> fields) {
  Text text = u"[Grouping]\nGroupingOn=YES\nArrangement=1\n";
  for (int number = 1; const TextView field : fields) {
    text += u"[GroupingLevel_" + toText(number++) + u"]\nBarGroupBy=" + Text(field) + u'\n';
  }
  return text;
}

// With NO:7 before YES:1 the state is none, since a switched-off first level keeps the second from
// counting. A hierarchy section that has only a name, and no field, gives none as well.
TEST(GroupingLevels, TheStateFollowsFromSwitchArrangementAndFields) {
  const struct {
    Text configuration;
    State state;
  } cases[] = {
      {u"", State::none},
      {groupedBy({u"YES:7"}), State::grouping},
      {groupedBy({u"NO:7", u"YES:1"}), State::none},
      {u"[Grouping]\nGroupingOn=NO\nArrangement=1\n[GroupingLevel_1]\nBarGroupBy=YES:7",
       State::none},
      {u"[Grouping]\nGroupingOn=YES\nArrangement=2\n[Hierarchy_1]\nBarHierarchyBy=YES:6",
       State::hierarchy},
      {u"[Grouping]\nGroupingOn=YES\nArrangement=2\n[Hierarchy_1]\nName=H", State::none},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Levels(c.configuration).levels.getCurrentState(), c.state) << toUtf8(c.configuration);
  }
}

TEST(GroupingLevels, OnlyTheLeadingActiveLevelsCount) {
  Levels plan(groupedBy({u"YES:7", u"NO:1", u"YES:5"}));
  GroupingLevels& levels = plan.levels;
  // Level 1 is off, so counting stops after level 0 although level 2 is on.
  EXPECT_EQ(levels.getNoOfActiveLevels(), 1);
  EXPECT_EQ(levels.getLevelInfo(2)->getLevel(), 2);
  EXPECT_TRUE(levels.getLevelInfo(0)->getCreateGroupForEmptyEntry());
  EXPECT_FALSE(levels.getLevelInfo(2)->getCreateGroupForEmptyEntry());

  // This sort order lies behind the inactive level 1 and has no effect until that level is
  // switched on.
  levels.getLevelInfo(2)->setSortGroupsByText(u"5/A");
  EXPECT_FALSE(levels.isGroupSortActive());
  levels.getLevelInfo(1)->setYesNoString(RyBarGroupLevelInfo::kGroupByOn, true);
  levels.activateLevels();
  EXPECT_TRUE(levels.isGroupSortActive());
  EXPECT_FALSE(levels.isGroupSortActive(1));
  levels.setState(State::none);
  EXPECT_EQ(levels.getNoOfActiveLevels(), 0);
  // With `true` the count ignores the state of the whole and finds the three levels that are on by
  // now.
  EXPECT_EQ(levels.getNoOfActiveLevels(true), 3);
}

TEST(GroupingLevels, ProvidesOneLevelAtATimeUpToItsLimit) {
  Levels plan(groupedBy({u"YES:7"}));
  GroupingLevels& levels = plan.levels;
  EXPECT_EQ(levels.provideLevel(-1), levels.getHierarchyLevelInfo());
  // Asking for index 3 appends just one level, so the answer is level 1 and not level 3.
  EXPECT_EQ(levels.provideLevel(3)->getLevel(), 1);
  EXPECT_EQ(levels.size(), 2);
  while (levels.provideLevel(99)) continue;
  // The loop ends because provideLevel returns null once the limit is reached.
  EXPECT_EQ(levels.size(), GroupingLevels::kMostLevels);

  KlBAIniFile ini = KlBAIniFile::scratch();
  levels.writeSettings(ini);
  // Writing fewer levels into the same file must also remove the sections, highlights included, of
  // the levels that were dropped.
  levels.setNoOfGroupingLevels(2);
  levels.writeSettings(ini);
  EXPECT_TRUE(ini.existsSection(u"GroupingLevel_2Highlight"));
  EXPECT_FALSE(ini.existsSection(u"GroupingLevel_9"));
  EXPECT_FALSE(ini.existsSection(u"GroupingLevel_25Highlight"));
}

TEST(GroupingLevels, KnowInWhichTablesTheirFieldsLie) {
  const TextView extended = u"[Parameter]\nExtendedDataTables=YES";
  EXPECT_FALSE(
      Levels(groupedBy({u"YES:7"}), extended).levels.getNewDataStructureBehaviourForGrouping());
  EXPECT_FALSE(Levels(groupedBy({u"YES:20001"})).levels.getNewDataStructureBehaviourForGrouping());
  Levels related(groupedBy({u"YES:20001", u"YES:30001"}), extended);
  EXPECT_TRUE(related.levels.getNewDataStructureBehaviourForGrouping());
  // Table 3 leads to the second level, whose field is 30001, and not to the first with 20001.
  EXPECT_EQ(related.levels.findActiveLevelForTable(3), related.levels.getLevelInfo(1));
}

TEST(GroupingLevels, ShareTheStructureCodeWithTheParameters) {
  const TextView hierarchy = u"[Hierarchy_1]\nBarHierarchyBy=YES:1";
  EXPECT_EQ(Levels(hierarchy, u"[Parameter]\nStructureCodeDelimiters=::")
                .levels.getStructureCodeSeparator(),
            u'.');
  Levels plan(hierarchy, u"[Parameter]\nStructureCodeDelimiters=/\nStructureType=LEVEL");
  const RyParameterData& parameters = plan.project().getParameterData();
  EXPECT_EQ(plan.levels.getStructureCodeSeparator(), u'/');
  EXPECT_EQ(parameters.getStructureType(), StructureType::hierarchy);
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::structureCode), 1);
  // Taking the field away writes through to the parameters, just as reading field 1 replaced the
  // configured LEVEL by hierarchy.
  plan.levels.setHierarchyBy(kNoField);
  EXPECT_EQ(parameters.getStructureType(), StructureType::none);
}

TEST(GroupingLevels, FollowARenamedGridOnEveryKindOfLevel) {
  Levels plan(u"[GroupingLevel_1]\nLineGrid=Days,Weeks\n[NodeLevel_1]\nLineGrid=Weeks");
  KlBAElementUsageRenameElementDescriptor rename;
  rename.elementType = ElementType::lineGrid;
  rename.name = u"Weeks";
  rename.newName = u"Mondays";
  // Only the matching entry of the comma-separated list changes; Days keeps its place.
  plan.levels.handleElementUsage(rename);
  const auto gridsOf = [](const RyBarGroupLevelInfo* level) {
    return level->getGridAndLineBaseName(GridAndLineType::lineGrid);
  };
  EXPECT_EQ(gridsOf(plan.levels.getLevelInfo(0)), u"Days,Mondays");
  EXPECT_EQ(gridsOf(plan.levels.getNodeLevelInfo()), u"Mondays");
}

}  // namespace
}  // namespace app
