/*
 * Tests the dialog for data tables, which shows a grid of tables and, beside it, a grid with the
 * fields of the chosen table. The script is filled first and runs when AdminElements opens the
 * dialog. The tests cover what may change while a table has records, what is refused then, and how
 * new tables are copied, filled with fields and related to each other. The results are read back
 * from the collection of tables.
 */
#include <gtest/gtest.h>

#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

YcGantt extendedPlan() {
  YcGantt chart(testLook());
  // The switch is set before the plan is loaded, so smallPlan() cannot be used here.
  chart.SetExtendedDataTablesEnabled(true);
  loadSmallPlan(chart);
  return chart;
}

class DataTables : public InteractionTest {
 protected:
  // Both grids are in one dialog, so each cell is named with the number of its grid.
  enum Grid { kTables, kFields };
  enum TableColumn { kTableName = 0, kTableDescription = 3 };
  enum FieldColumn { kFieldName = 1, kIsKey, kType, kRelation = 7 };

  DataTables() : InteractionTest(extendedPlan()) {}

  Script user{detail::DnSessionContent::of(chart)->dialogHost().desktop};
  YcDataTableCollection tables = chart.DataTableCollection();
  // The number of tables before a test, and so also the row in which the first new one appears.
  const int count = tables.Count();

  Script& write(Grid grid, int column, int row, controls::TextView text) {
    user.cell(column, row, grid).key(Key::f2).key(controls::keyOf('A'), {.control = true});
    return user.type(text).key(Key::enter);
  }
  // Chooses an entry of the list that opens in the cell.
  Script& choose(int column, int row, int entry) {
    // Home makes the choice independent of the current entry: 0 is the first, and each step goes
    // one further down.
    user.cell(column, row, kFields).key(Key::f4).key(Key::home);
    for (int step = 0; step < entry; ++step) user.key(Key::down);
    return user.key(Key::enter);
  }
  std::vector<std::string> fieldsOf(const std::string& table) {
    std::vector<std::string> names;
    for (const YcDataTableField& field : tables.DataTableByName(table).DataTableFieldCollection()) {
      names.push_back(field.Name());
    }
    return names;
  }
};

TEST_F(DataTables, KeepTheirRecordsWhileFieldsAreRenamed) {
  const Snapshot before = snapshot();
  write(kTables, kTableDescription, 0, u"What is to be done");
  // The field is renamed twice, once with Apply and once with OK, as both write to a chart that
  // has records.
  write(kFields, kFieldName, kStart, u"Begin").click(u"Apply");
  write(kFields, kFieldName, kStart, u"First day").click(u"OK");
  EXPECT_TRUE(tables.AdminElements());

  EXPECT_EQ(fieldsOf("Maindata").at(kStart), "First day");
  EXPECT_EQ(snapshot().records, before.records);
  EXPECT_TRUE(snapshot().picture == before.picture);
  // An unchanged picture could also mean that the bars no longer read the field. A new start date
  // must therefore change it.
  const YcNode node = chart.NodeByID("2");
  node.SetDataField(kStart, march(9));
  node.Update();
  EXPECT_TRUE(snapshot().picture != before.picture) << "the bars still follow the field";
}

TEST_F(DataTables, KeepTheirStructureWhileTheyHaveRecords) {
  const Snapshot before = snapshot();
  constexpr auto kRefusal = u"already existing data";
  user.click(u"Remove data table").expectMessage(kRefusal);
  user.click(u"Add data table field").expectMessage(kRefusal);
  user.cell(kFieldName, kCode, kFields).click(u"Copy data table field").expectMessage(kRefusal);
  user.click(u"Remove data table field").expectMessage(kRefusal);
  user.click(u"Data table field one line up").expectMessage(kRefusal);
  // A click on the cell is already an attempt to change the key.
  user.cell(kIsKey, kCode, kFields).expectMessage(kRefusal);
  choose(kType, kCode, 1).expectMessage(kRefusal);
  user.click(u"Cancel");
  EXPECT_FALSE(tables.AdminElements());
  EXPECT_TRUE(areSame(snapshot(), before));
}

TEST_F(DataTables, ACopyHasTheFieldsAndNoRecords) {
  const std::vector<std::string> fields = fieldsOf("Maindata");
  user.click(u"Copy data table");
  write(kTables, kTableName, count, u"Plan B").click(u"Apply");
  // The copy is added in row count and moves up one line, so it is found at count - 1.
  user.click(u"Data table one line up").click(u"OK");
  EXPECT_TRUE(tables.AdminElements());

  const YcDataTable copy = tables.DataTableByIndex(count - 1);
  EXPECT_EQ(copy.Name(), "Plan B");
  EXPECT_EQ(fieldsOf("Plan B"), fields);
  EXPECT_EQ(copy.DataRecordCollection().Count(), 0);
  EXPECT_EQ(tables.DataTableByName("Maindata").DataRecordCollection().Count(), 3);
  // The empty copy must still be a working table that takes records of its own.
  copy.DataRecordCollection().Add({"7", "Paint"});
  EXPECT_EQ(copy.DataRecordCollection().Count(), 1);
}

// It stands behind the index, where the focus is first.
TEST_F(DataTables, ANewFieldGetsTheNameThatIsTypedAtOnce) {
  // No cell is chosen before typing: after "Add", the name must have the focus by itself.
  user.click(u"Add data table").type(u"Teams").key(Key::enter);
  for (const auto* const name : {u"ID", u"Hall"}) {
    user.click(u"Add data table field").type(name).key(Key::enter);
  }
  user.click(u"OK");
  EXPECT_TRUE(tables.AdminElements());
  EXPECT_EQ(fieldsOf("Teams"), (std::vector<std::string>{"ID", "Hall"}));
}

TEST_F(DataTables, NewOnesAreRelatedByTheirKeys) {
  user.click(u"Add data table");
  write(kTables, kTableName, count, u"Teams").click(u"Add data table field");
  // A colon is refused in a name. Escape gives up that input, so that the cell can be written
  // afresh.
  write(kFields, kFieldName, 0, u"a:b").expectMessage(u"Illegal characters").key(Key::escape);
  write(kFields, kFieldName, 0, u"ID").click(u"Add data table field");
  write(kFields, kFieldName, 1, u"Hall");
  user.cell(kTableName, count, kTables).click(u"Add data table");
  write(kTables, kTableName, count + 1, u"Halls").click(u"Add data table field");
  write(kFields, kFieldName, 0, u"Number").click(u"Add data table field");
  write(kFields, kFieldName, 1, u"Team");

  constexpr int kTeams = 3;  // behind none, Halls and Maindata
  // Relates the field "Team" of Halls to Teams. A table is not offered to itself, so in the list
  // for Halls the entry is one less: none, Maindata, Teams.
  choose(kRelation, 1, kTeams - 1);
  user.cell(kTableName, count, kTables);
  // For Teams, entry 1 is Halls, which already refers to Teams, so this relation would close a
  // circle.
  choose(kRelation, 1, 1).expectMessage(u"will generate a circle");
  user.cell(kIsKey, 1, kFields).expectMessage(u"because relationships exist");
  user.click(u"OK");
  EXPECT_TRUE(tables.AdminElements());

  const auto field = [&](const char* table, int index) {
    return tables.DataTableByName(table).DataTableFieldCollection().DataTableFieldByIndex(index);
  };
  // The script never marks a key, yet the first field of a new table is one.
  EXPECT_TRUE(field("Teams", 0).PrimaryKey());
  EXPECT_EQ(field("Halls", 1).RelationshipFieldIndex(), field("Teams", 0).DataFieldIndex());
}

}  // namespace
}  // namespace gantt
