/*
 * Checks groups that stand for records of related tables: projects on the first level, their
 * phases on the second, and jobs placed through the phase they name. Most tests start from the
 * Projects fixture, change a record, a job or a setting, and compare the rows, where a group
 * appears with its path, such as House/Plan. Others look at the keys that a drop writes back and
 * at the fields that may be edited.
 */
#include "app/grouping/operations/related_tables.h"

#include <gtest/gtest.h>

#include "app/data/data_table_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "support/app/grouped_plan.h"

namespace app {
namespace {

using support::GroupedPlan;
using support::JobField;
using support::PhaseField;

// The job t3 names a phase that is not there, and the phase "lost" such a project.
struct Projects : GroupedPlan {
  explicit Projects(TextView changes = {}) : GroupedPlan(Grouping::byRecords, changes) {
    addProject("P1", "House");
    addProject("P2", "Shed");
    addPhase("a", "Plan", "P1");
    addPhase("b", "Build", "P1");
    addPhase("lost", "Sell", "P9");
    load({{.id = "t1", .start = 1, .end = 3, .phase = "a"},
          {.id = "t2", .start = 4, .end = 8, .phase = "b"},
          {.id = "t3", .phase = "z"}});
  }

  // Null when the table has no such record, which the last test relies on after removing one.
  RyNode* record(TextView table, TextView id) const {
    return project().getDataTableHandler().getDataTableByName(table)->getDataRecordByIDString(id);
  }
};

TEST(RelatedTables, EveryRecordIsAGroupAndNodesFollowTheirRelationships) {
  const Projects plan;
  // t3 has no group to go to and stands before the groups. Shed gets a row although nothing is in
  // it.
  EXPECT_EQ(plan.tableRows(), "t3, House, House/Plan, t1, House/Build, t2, Shed");
  EXPECT_EQ(plan.group("House").getNode()->getRecord(), plan.record(u"Projects", u"P1"));
  // From t1 on days 1-3 and t2 on days 4-8, across both phases.
  EXPECT_EQ(plan.daysOf(plan.group("House").getSummaryNode()), "1-8");
  EXPECT_EQ(plan.record(u"Phases", u"lost")->getGfDCUser(), nullptr);
}

TEST(RelatedTables, RecordsOfOneNameAreGroupsOfTheirOwn) {
  Projects plan;
  plan.addPhase("z", "Plan", "P1");
  // t3 has named the phase "z" from the start and moves below it now that the record is there.
  plan.endLoading();
  EXPECT_EQ(plan.tableRows(), "House, House/Plan, t1, House/Build, t2, House/Plan, t3, Shed");
  RyBarGroup& house = plan.group("House");
  // Of two groups with one name the first is found. After its removal Build is at 0 and the second
  // Plan at 1, so the search has to move on to that one.
  EXPECT_EQ(house.findSubgroup(u"Plan"), house.getSubgroupAt(0));
  removeGroup(plan.groups(), *house.getSubgroupAt(0));
  EXPECT_EQ(house.findSubgroup(u"Plan"), house.getSubgroupAt(1));
}

TEST(RelatedTables, ALevelOfTheNodesOwnTableCanFollow) {
  Projects plan(u"[GroupingLevel_3]\nName=Team\nBarGroupBy=YES:7\nNodesInOneLine=NO");
  // t2 leaves Build empty and opens the group x below Plan, while t1 has no team and stays
  // directly in Plan.
  plan.updateNode(support::Job{.id = "t2", .team = "x", .phase = "a"});
  EXPECT_EQ(plan.tableRows(), "t3, House, House/Plan, t1, House/Plan/x, t2, House/Build, Shed");
}

TEST(RelatedTables, ADropWritesTheKeyOfAGroupThatNodesCanReferTo) {
  Projects plan;
  // Row 6 is Shed, a project, and a job's key can only name a phase.
  EXPECT_EQ(dropNode(plan.groups(), plan.job("t1"), {.diagramRow = 6}), Regrouping::refused);
  // Row 5 is t2 in Build, so t1 goes before it and takes the phase "b"; the name of the phase is
  // then read through the relationship.
  EXPECT_EQ(dropNode(plan.groups(), plan.job("t1"), {.diagramRow = 5}), Regrouping::placed);
  EXPECT_EQ(plan.tableRows(), "t3, House, House/Plan, House/Build, t1, t2, Shed");
  EXPECT_EQ(plan.job("t1").readEntry(JobField::phase), u"b");
  EXPECT_EQ(plan.job("t1").readEntry(PhaseField::name), u"Build");
  // Row 0 is t3, outside all groups, so the key is emptied.
  EXPECT_EQ(dropNode(plan.groups(), plan.job("t1"), {.diagramRow = 0}), Regrouping::placed);
  EXPECT_EQ(plan.tableRows(), "t1, t3, House, House/Plan, House/Build, t2, Shed");
  EXPECT_EQ(plan.job("t1").readEntry(JobField::phase), u"");
}

TEST(RelatedTables, NodesStandOnAnUpperLevelOnlyWhereThatIsAllowed) {
  const auto rowsWith = [](TextView allowed) {
    GroupedPlan plan(GroupedPlan::Grouping::byRecords,
                     u"[Parameter]\nExtendedGroupingNodesOnSubLevelsAllowed=" + Text(allowed));
    RyDataTableHandler& tables = plan.project().getDataTableHandler();
    // Lets a job refer to a project directly, one level above the phases. Where that is not
    // allowed, t2 stands before the groups.
    tables.getDataTableFieldByEncryptedYcDCEntry(JobField::unit)
        ->setString(RyDataTableField::kRelationship, u"Projects:ID");
    plan.addProject("P1", "House");
    plan.addPhase("a", "Plan", "P1");
    plan.load({{.id = "t1", .phase = "a"}, {.id = "t2", .unit = "P1"}});
    return plan.tableRows();
  };
  EXPECT_EQ(rowsWith(u"YES"), "House, t2, House/Plan, t1");
  EXPECT_EQ(rowsWith(u"NO"), "t2, House, House/Plan, t1");
}

TEST(RelatedTables, WhereLevelsShareATableARecordStandsOnTheLastThatItHasAValueFor) {
  GroupedPlan plan(GroupedPlan::Grouping::byRecords,
                   u"[GroupingLevel_1]\nBarGroupBy=YES:" + toText(PhaseField::project));
  // Both levels now read the table of the phases. "all" has no name for the second level, so it
  // becomes the group P1 itself and t2 stands right below that.
  plan.addPhase("a", "Plan", "P1");
  plan.addPhase("all", "", "P1");
  // No record stands for P2 on the first level, so this phase gets no row.
  plan.addPhase("orphan", "Sell", "P2");
  plan.load({{.id = "t1", .phase = "a"}, {.id = "t2", .phase = "all"}});
  EXPECT_EQ(plan.tableRows(), "P1, t2, P1/Plan, t1");
}

TEST(RelatedTables, TheTieToTheLevelAboveIsProtected) {
  const Projects plan;
  const auto mayChange = [&](int field, bool checkKey) {
    // The field that names the project is locked either way, the phase's own ID only when checkKey
    // is set.
    return isGroupDataModificationAllowed(plan.groups(), *plan.record(u"Phases", u"a"),
                                          fieldOfEntry(field), checkKey);
  };
  EXPECT_TRUE(mayChange(PhaseField::name, true));
  EXPECT_FALSE(mayChange(PhaseField::project, false));
  EXPECT_FALSE(mayChange(PhaseField::id, true));
  EXPECT_TRUE(mayChange(PhaseField::id, false));
}

TEST(RelatedTables, AnEmptyGroupCanGoWithItsRecord) {
  Projects plan;
  // The last argument takes the record away together with its group.
  removeGroup(plan.groups(), plan.group("Shed"), true);
  EXPECT_EQ(plan.record(u"Projects", u"P2"), nullptr);
  EXPECT_EQ(plan.tableRows(), "t3, House, House/Plan, t1, House/Build, t2");
}

}  // namespace
}  // namespace app
