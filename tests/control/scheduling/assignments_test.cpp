/*
 * Checks that the scheduler can plan on a chart whose nodes are assignments instead of operations.
 * MachineView builds the tables, joins them by relationships, tells the scheduler which field
 * holds what, and adds two operations that may run on either of two machines. The tests then
 * change capacities, call Process again on the same view and compare the text of rows(), which
 * reads the operations through the nodes. The tables must stand before describeTables and
 * addRecords, as these look them up by name.
 */
#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace gantt {
namespace {

using support::march;

// The view by resources: the assignments are the nodes, they show the dates of their operations,
// and they are grouped by their machines. The scheduler finds all tables through relationships.
// "M1" and "M2" make up the group "G", to which the operations "A" and "B" are assigned.
struct MachineView {
  // Positions of the fields in the lists that addTables passes to add. The ID of an operation is
  // field 0, so kStart is 1; a field put in between there shifts the numbers here.
  enum Operation { kStart = 1, kEnd, kLoad, kRelease, kDue, kQuantity };
  enum Assignment { kOperation, kMachine, kGroup, kIsResult, kIsVisible, kID };
  enum class Key { id, operationAndResource };

  explicit MachineView(Key key) {
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(29));
    addTables(key);
    describeTables();
    addRecords();
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    chart.SetGroupingField(0, field("Assignments", "Machine").DataFieldIndex());
    chart.GroupNodes(true);
  }

  YcDataTable table(const char* name) const {
    return chart.DataTableCollection().DataTableByName(name);
  }
  YcDataTableField field(const char* ofTable, const char* name) const {
    return table(ofTable).DataTableFieldCollection().DataTableFieldByName(name);
  }

  void addTables(Key key) {
    using enum YcDataTableFieldType;
    const auto add = [&](const char* name, std::initializer_list<const char*> fields) {
      const YcDataTable added = chart.DataTableCollection().Add(name);
      for (const char* const each : fields) added.DataTableFieldCollection().Add(each);
    };
    // Looks up both fields by name, so both tables must have been added before.
    const auto relate = [&](const char* from, const char* name, const char* to) {
      field(from, name).SetRelationshipFieldIndex(field(to, "ID").DataFieldIndex());
    };
    chart.SetExtendedDataTablesEnabled(true);
    add("Groups", {"ID", "Efficiency"});
    add("Machines", {"ID", "Group"});
    add("Operations", {"ID", "Start", "End", "Load", "Release", "Due", "Quantity"});
    add("Assignments", {"Operation", "Machine", "Group", "IsResult", "IsVisible", "ID"});
    for (const char* const name : {"Groups", "Machines", "Operations"}) {
      field(name, "ID").SetPrimaryKey(true);
    }
    for (const char* const name : {"Start", "End", "Release", "Due"}) {
      field("Operations", name).SetType(ycDataTableFieldDateTimeType);
    }
    field("Groups", "Efficiency").SetType(ycDataTableFieldIntegerType);
    // With the key of three fields, the assignment to the group, whose machine is empty, and the
    // one to a machine stay two different records of the same operation.
    if (key == Key::id) {
      field("Assignments", "ID").SetPrimaryKey(true);
    } else {
      table("Assignments").SetMultiplePrimaryKeysAllowed(true);
      for (const char* const name : {"Operation", "Machine", "Group"}) {
        field("Assignments", name).SetPrimaryKey(true);
      }
    }
    relate("Machines", "Group", "Groups");
    relate("Assignments", "Operation", "Operations");
    relate("Assignments", "Machine", "Machines");
    relate("Assignments", "Group", "Groups");
    chart.SetNodesDataTableName("Assignments");
  }

  void describeTables() const {
    scheduler.SetAssignmentDataTableName("Assignments");
    scheduler.SetAssignmentOperationIDFieldIndex(kOperation);
    scheduler.SetAssignmentResourceIDFieldIndex(0, kMachine);
    scheduler.SetAssignmentResourceIDFieldIndex(1, kGroup);
    scheduler.SetAssignmentIsResultFieldIndex(kIsResult);
    scheduler.SetAssignmentIsVisibleFieldIndex(kIsVisible);
    scheduler.SetResourceGroupIDFieldIndex(0, field("Machines", "Group").Index());
    scheduler.SetTaskReleaseDateFieldIndex(kRelease);
    scheduler.SetTaskDueDateFieldIndex(kDue);
    scheduler.SetTaskQuantityFieldIndex(kQuantity);
    scheduler.SetOperationLoadPerItemFieldIndex(kLoad);
    scheduler.SetOperationResultStartDateFieldIndex(kStart);
    scheduler.SetOperationResultEndDateFieldIndex(kEnd);
    scheduler.SetResourceSelectionStrategy(
        YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSFirstAvailable);
  }

  void addRecords() {
    table("Groups").DataRecordCollection().Add({"G", 50});
    for (const char* const id : {"M1", "M2"}) {
      table("Machines").DataRecordCollection().Add({id, "G"});
      // The ID of the machine names both the histogram and its curve, and setCapacity finds them
      // by it.
      chart.HistogramCollection().CreateHistogram(id).CurveCollection().Add(id);
      setCapacity(id, "1");
    }
    for (const char* const id : {"A", "B"}) {
      // One item with a load of two days, so an operation takes two days at full efficiency.
      table("Operations").DataRecordCollection().Add({id, {}, {}, "2", {}, {}, "1"});
      // Only the group is named, which leaves the choice of the machine to the scheduler.
      table("Assignments").DataRecordCollection().Add({id, {}, "G", {}, {}, id});
    }
    chart.EndLoading();
  }

  void setCapacity(const char* machine, const char* value) const {
    const YcHistogram histogram = chart.HistogramCollection().HistogramByName(machine);
    histogram.CurveCollection().CurveByName(machine).SetValues(march(1), value);
  }

  // "M1: A1 B3": each group, with the operations of its nodes and the days on which they start.
  std::string rows() const {
    std::string rows;
    for (const YcGroup& group : chart.GroupCollection()) {
      // The assignments to the group have no machine, so they fall into a group without a name and
      // are passed over. A machine without nodes is too, or "M1:" would stand there with nothing
      // behind it.
      if (group.Name().empty() || group.NodeCollection().Count() == 0) continue;
      rows += (rows.empty() ? "" : " ") + group.Name() + ":";
      for (const YcNode& node : group.NodeCollection()) {
        const YcDataRecord operation = node.RelatedDataRecord(kOperation);
        const DateTime start = std::get<DateTime>(operation.DataField(kStart));
        rows += " " + operation.ID() + std::to_string((start - march(0)) / std::chrono::days(1));
      }
    }
    return rows;
  }

  YcGantt chart{support::testLook()};
  // Initialized from chart, so it has to be declared after it.
  YcResourceScheduler2 scheduler = chart.ResourceScheduler2();
};

TEST(AssignmentsAsNodes, FollowTheMachineThatEachRunChooses) {
  for (const auto key : {MachineView::Key::id, MachineView::Key::operationAndResource}) {
    MachineView view(key);
    ASSERT_TRUE(view.scheduler.Process());
    // B would have to wait for M1 until the 3rd, so it takes M2, which is free at once.
    EXPECT_EQ(view.rows(), "M1: A1 M2: B1");

    view.setCapacity("M1", "0");
    ASSERT_TRUE(view.scheduler.Process());
    // Only M2 has room now: A takes the 1st and 2nd, and B follows on the 3rd.
    EXPECT_EQ(view.rows(), "M2: A1 B3");
    // Two assignments to the group and one result for each operation. More would mean that results
    // of the run before had been left in the table.
    EXPECT_EQ(view.chart.NodeCollection().Count(), 4);

    view.setCapacity("M2", "0");
    EXPECT_FALSE(view.scheduler.Process());
    EXPECT_EQ(view.rows(), "");
    // When nothing can be planned, the earlier results have to go as well, so just the assignments
    // to the group remain.
    EXPECT_EQ(view.chart.NodeCollection().Count(), 2);
  }
}

TEST(AssignmentsAsNodes, AConnectionReachesIntoRelatedTables) {
  constexpr int kResourceArray = 2;
  constexpr int kEfficiencyColumn = 5;
  constexpr int kIntegerField = 0;
  MachineView view(MachineView::Key::id);
  view.setCapacity("M1", "0");
  view.scheduler.SetInternalConnection(kResourceArray, 0,
                                       view.field("Groups", "Efficiency").DataFieldIndex(),
                                       kEfficiencyColumn, kIntegerField);
  ASSERT_TRUE(view.scheduler.Process());
  // At 50 percent, two days of load take four: A fills the 1st to the 4th, and B starts on the 5th
  // instead of the 3rd.
  EXPECT_EQ(view.rows(), "M2: A1 B5");
}

}  // namespace
}  // namespace gantt
