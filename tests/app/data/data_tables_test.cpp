/*
 * Checks how records of one table lead to those of another and what follows when keys, fields or
 * whole tables change. Workshop is both the test and the chart: it loads tasks, a link, a machine
 * and a hall, and its helpers read a hall's name through a task. Fields are addressed by one
 * number made of table and field, or by a combination such as Halls:Name, and the tests convert
 * between both. After each Workshop test, TearDown() expects that no error was reported, so a
 * refusal must show in a return value.
 */
#include <gtest/gtest.h>

#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "app/grouping/rows/logic_node.h"
#include "support/app/data_fixture.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

using support::DataFixture;
using Strings = std::vector<std::string>;

// Tasks name a machine by two fields, and machines a hall. The ids of Halls differ from its
// columns.
constexpr TextView kWorkshop =
    uR"(1;ID;0;A9
1;No;1;A9;0101;Machines:No
1;Plant;2;A9;0101;Machines:Plant
2;From;0;A9;0101;Tasks:ID
2;To;1;A9;0101;Tasks:ID
3;Plant;0;A9
3;No;1;A9
3;Hall;2;A9;0101;Halls:ID
4;Name;4;A9
4;ID;0;A9
102;PAIR;0;1
201;Tasks;0
202;Links;1
203;Machines;2
204;Halls;5
401;0
403;0
403;1
404;0)";
// Positions in the definition, used to get at tables and records. They are not the numbers at the
// end of the 201 to 204 lines: Halls is at position 3 but has the number 5.
enum { kTasks, kLinks, kMachines, kHalls };
// The number of the table times 10000 plus the ID of the field: 5 * 10000 + 4 for Name in Halls.
constexpr int kHallName = 50004;
// With this setting the tables may number 90, without it 2, as FieldsAreNamedInSeveralWays shows.
constexpr TextView kExtended = u"ExtendedDataTables=YES\n";

class Workshop : public testing::Test, public DataFixture {
 protected:
  // Further sections go behind the common setting, so a derived fixture can add a filter, for
  // instance.
  explicit Workshop(const Text& sections = {})
      : DataFixture(kWorkshop, Text(kExtended) + sections) {
    add(kTasks, u"A;7;North");
    // There is no machine 8 in North, so B leads nowhere until a test changes that.
    add(kTasks, u"B;8;North");
    add(kLinks, u"A;B");
    add(kMachines, u"North;7;H1");
    // Values come in the order of the definition, which has Name before ID. H1 is therefore the
    // key, although it is second.
    add(kHalls, u"First;H1");
    endLoading();
  }
  void TearDown() override { EXPECT_EQ(view.errors, Strings()); }

  // Reads a field of Halls directly at the task. The way over Machines is found by the tables, and
  // none stands for a way that ends early.
  Text hallOf(TextView task) const { return node(task).readEntry(kHallName).value_or(u"none"); }
  // The combination has to exist, as the result is dereferenced unchecked.
  RyDataTableField& field(TextView combination) const {
    return *tables().getDataTableFieldByEncryptedYcDCEntry(
        tables().getEncryptedYcDCEntryByCombination(combination));
  }
};

TEST_F(Workshop, FieldsAreNamedInSeveralWays) {
  // Names are case sensitive, a number may stand for itself, and pseudo fields have a prefix in
  // place of a table.
  const std::pair<TextView, int> combinations[] = {
      {u"Halls:Name", kHallName}, {u"halls:Name", kNoField}, {u"Halls:None", kNoField},
      {u"30004", 30004},          {u"", kNoField},           {u"PSEUDO:Nodes overlaid", 30002}};
  for (const auto& [text, entry] : combinations) {
    EXPECT_EQ(tables().getEncryptedYcDCEntryByCombination(text), entry) << toUtf8(text);
  }
  // Also numbers without a field of their own have to survive the way to a text and back.
  for (const int entry : {kHallName, 30025, -3}) {
    EXPECT_EQ(tables().getEncryptedYcDCEntryByCombination(
                  tables().getCombinationByEncryptedYcDCEntry(entry)),
              entry);
  }
  EXPECT_EQ(tables().getFieldTextByEncryptedYcDCEntry(kHallName, {.brackets = true}),
            u"[Halls:Name]");
  EXPECT_EQ(tables().getFieldTextByEncryptedYcDCEntry(30000, {true, true}), u" <Grouping level>");
  EXPECT_EQ(tables().getEncryptedYcDCEntryByFieldText(u" <Grouping level>", 0), 30000);
  // Halls has fields with the IDs 4 and 0, but none with 1.
  EXPECT_FALSE(tables().checkEncryptedYcDCEntry(50001));

  const DataFixture plain(kWorkshop);
  // A name in brackets without a table is looked up in the given one: To has the ID 1 in table
  // number 1, hence 10001.
  EXPECT_EQ(plain.tables().getEncryptedYcDCEntryByFieldText(u"[To]", 1), 10001);
  EXPECT_EQ(std::pair(plain.tables().getMaximumElementCount(), tables().getMaximumElementCount()),
            std::pair(2, 90));
}

TEST_F(Workshop, APreviewShowsTheNamesOfFields) {
  GfBoxFormat format(chart().getGfChart());
  format.set(FormatAttr::layoutDefinition, u"[[$00/$01/$02]]");
  const std::vector<Text> names = format.fieldNames();
  format.field(names.at(0)).set(FieldAttr::dataField, kHallName);
  format.field(names.at(1)).set(FieldAttr::dataField, vocabulary::PseudoField::rowNumber);
  // A field with constant text and no data field must pass both conversions unchanged, although
  // names are kept in the same attribute.
  format.field(names.at(2)).set(FieldAttr::dataField, kNoField);
  format.field(names.at(2)).set(FieldAttr::constantText, u"Total");
  const auto contents = [&] {
    Text text;
    for (const Text& name : names) {
      text += toText(format.field(name).get(FieldAttr::dataField)) +
              format.field(name).get(FieldAttr::constantText) + u' ';
    }
    return toUtf8(text);
  };
  // The name goes into the constant text and the data field becomes -1. The way back has to
  // recognise these names and restore 50004 and -2, but leave Total alone.
  tables().convertFormatFieldTexts(format, FieldConversion::toNames);
  EXPECT_EQ(contents(), "-1Halls:Name -1<Row number> -1Total ");
  tables().convertFormatFieldTexts(format, FieldConversion::toIndexes);
  EXPECT_EQ(contents(), "50004 -2 -1Total ");
}

TEST_F(Workshop, NodesShowTheRecordsThatTheyLeadTo) {
  EXPECT_EQ(hallOf(u"A"), u"First");
  EXPECT_EQ(hallOf(u"B"), u"none");
  // The failed search for the machine of B is reported once, and A, whose way is complete, causes
  // no event.
  EXPECT_EQ(view.eventsNamed("DataRecordNotFound"), Strings{"DataRecordNotFound B"});
  // No and Plant together name one machine, so either field has to lead to it. The key is North|7,
  // in the field order of Machines, although tasks have No first.
  for (const int part : {1, 2}) {
    EXPECT_EQ(tables().relationships().getRelatedDataRecord(*tables().at(kTasks),
                                                            record(kTasks, u"A"), part),
              &record(kMachines, u"North|7"));
  }
}

TEST_F(Workshop, NodesFollowChangesOfRelatedRecords) {
  // The machine becomes North|8. A has named it and follows the new key, and B, which has named
  // North and 8 all along, finds it now.
  ASSERT_TRUE(change(record(kMachines, u"North|7"), 1, u"8"));
  EXPECT_EQ(std::pair(hallOf(u"A"), hallOf(u"B")), std::pair(Text(u"First"), Text(u"First")));
  // The machine now names a hall that doesn't exist yet, so the way breaks at its second step.
  ASSERT_TRUE(update(kMachines, u"North;8;H2"));
  EXPECT_EQ(hallOf(u"B"), u"none");
  // H2 is new, and its arrival alone has to complete the way, without a change to task or machine.
  ASSERT_TRUE(update(kHalls, u"Second;H2"));
  EXPECT_EQ(hallOf(u"B"), u"Second");
  ASSERT_TRUE(change(record(kTasks, u"A"), 1, u"9"));
  EXPECT_EQ(hallOf(u"A"), u"none");
}

TEST_F(Workshop, ANewKeyReachesAllThatNameTheRecord) {
  ASSERT_TRUE(change(record(kHalls, u"H1"), 0, u"H2"));
  ASSERT_TRUE(change(record(kMachines, u"North|7"), 0, u"South"));
  // The machine had named H1, so the new key of the hall was written into it.
  EXPECT_EQ(record(kMachines, u"South|7").getText(2), u"H2");
  EXPECT_EQ(record(kTasks, u"A").getText(2), u"South");
  // B has the same plant, but with No 8 it never named this machine, so a matching part of the key
  // is not enough.
  EXPECT_EQ(record(kTasks, u"B").getText(2), u"North") << "it has named none";
  EXPECT_EQ(hallOf(u"A"), u"First");
}

TEST_F(Workshop, ARecordThatANodeShowsCannotBeDeleted) {
  // A shows the name of this hall through its machine. Once A is gone, the hall can be deleted,
  // although the machine still names it.
  EXPECT_FALSE(remove(kHalls, u";H1"));
  EXPECT_TRUE(remove(kTasks, u"A"));
  EXPECT_TRUE(remove(kHalls, u";H1"));
  EXPECT_TRUE(remove(kTasks, u"B"));
  // The link from A to B can't outlast its nodes.
  EXPECT_EQ(records(kLinks).getDataRecordCount(), 0);
}

TEST_F(Workshop, ALinkAppearsWhenANodeGetsTheIDThatItNames) {
  // No task is called C yet, so the record waits without a link in the chart.
  add(kLinks, u"A;C");
  add(kTasks, u"X");
  endLoading();
  EXPECT_EQ(links(), Strings{"A>B"});
  ASSERT_TRUE(change(record(kTasks, u"X"), 0, u"C"));
  EXPECT_EQ(links(), (Strings{"A>B", "A>C"}));
}

class FilteredWorkshop : public Workshop {
 protected:
  // The condition uses the number of Halls:Name, a field that tasks don't have themselves. The
  // filter thus depends on records of two other tables.
  FilteredWorkshop()
      : Workshop(u"[Filter_1]\nFilterName=First\nCondition=[50004]=\"First\"\nTable=Tasks") {}
};

TEST_F(FilteredWorkshop, TheFilterFollowsRelatedRecords) {
  chart().setDataFilter(u"First");
  EXPECT_EQ(rows(), Strings{"A"});
  // Only a machine is changed here, yet B has to pass the filter because it now leads to the hall
  // First.
  ASSERT_TRUE(change(record(kMachines, u"North|7"), 1, u"8"));
  EXPECT_EQ(rows(), (Strings{"A", "B"}));
}

TEST_F(Workshop, TablesMayReferToEachOtherInACircle) {
  using Reach = Relationships::Reach;
  const Relationships& relationships = tables().relationships();
  // Tasks reach Halls, number 5, over Machines, and it takes both fields, 1 and 2, to name the
  // machine. There is no direct relationship.
  EXPECT_EQ(relationships.getFieldsLeadingTo(0, 5, Reach::throughOthers), (std::vector{1, 2}));
  EXPECT_FALSE(relationships.searchRelationshipsForYcDCIndex(0, 5, Reach::direct));
  // The result is the last step of the way: 20002 is Hall, ID 2, in Machines, number 2.
  EXPECT_EQ(relationships.searchRelationshipEncryptedYcDCEntry(1, 50000, Reach::throughOthers),
            20002);

  // Closes the circle from Tasks over Machines and Halls back to Tasks.
  field(u"Halls:Name").setString(RyDataTableField::kRelationship, u"Tasks:ID");
  // Nothing refers to Links, so the search has to end without a result instead of going round and
  // round.
  EXPECT_FALSE(relationships.searchRelationshipsForYcDCIndex(0, 1, Reach::throughOthers));
  EXPECT_EQ(relationships.searchRelationshipEncryptedYcDCEntry(0, 10000, Reach::throughOthers),
            kNoField);
  ASSERT_TRUE(update(kHalls, u"B;H1"));
  EXPECT_EQ(hallOf(u"A"), u"B");
  // The circle also leads from A to the task B. A field of the node's own table must still be read
  // from the node itself.
  EXPECT_EQ(node(u"A").readEntry(0), u"A");
}

TEST_F(Workshop, KeysChangeUnlessRelationshipsNeedThem) {
  // Checks and performs in one call, so each success changes the tables for the calls after it.
  const auto toggle = [&](RyDataTableField& each) {
    return tables().checkAndPerformPrimaryKeyChanging(each, RyDataTableHandler::Perform::yes);
  };
  // Machines name a hall by its ID alone, which a second key field would make insufficient.
  EXPECT_EQ(toggle(field(u"Halls:Name")), KeyChange::relationshipsExist);
  EXPECT_EQ(toggle(field(u"Links:From")), KeyChange::done);
  EXPECT_EQ(toggle(field(u"Links:To")), KeyChange::done);
  // Both fields of Links were toggled, and To alone is the key now.
  EXPECT_EQ(tables().at(kLinks)->getPrimaryKeyFields(), std::vector{1});
  EXPECT_EQ(toggle(field(u"Machines:Hall")), KeyChange::done);
  // Plant, No and Hall make three key fields, and a fourth finds no place.
  EXPECT_EQ(toggle(tables().at(kMachines)->getDataTableFieldHandler().addWithDefaults(u"Fourth")),
            KeyChange::noFurtherKey);
}

TEST_F(Workshop, ANewTableTakesRecordsOnceItIsWritten) {
  RyDataTable& copy = tables().add(tables().cloneElementNamed(*tables().at(kHalls), u"Stores"));
  RyDataTableFieldHandler& fields = copy.getDataTableFieldHandler();
  // A copied key field must not become a second key beside the original.
  EXPECT_FALSE(fields.add(fields.cloneElementNamed(*fields.find(u"ID"), u"Other")).isPrimaryKey());
  // 40006 stands for table number 4, which the written definition confirms, and field ID 6.
  EXPECT_EQ(fields.addWithDefaults(u"Size", static_cast<int>(DataFieldType::integer))
                .getEncryptedYcDCEntry(),
            40006);
  // Has to come before add(), because the new table takes records only once it is part of the
  // definition.
  tables().writeDefinitions();

  ASSERT_TRUE(add(4, u"Cellar;S1;x;012"));
  // Size is an integer, so 012 is kept as 12.
  EXPECT_EQ(record(4, u"S1").getText(6), u"12");
  EXPECT_EQ(records(kHalls).getDataRecordCount(), 1);
  EXPECT_NE(project().getInterface().getDefinitionText().find(u"\n205;Stores;4;\n"), Text::npos);
}

TEST_F(Workshop, RenamingReachesRelationships) {
  KlBAElementUsageRenameElementDescriptor rename;
  rename.elementType = ElementType::dataTable;
  rename.name = u"Halls";
  rename.newName = u"Rooms";
  // Changes the references to the table, not the table itself, whose name is set in the next step.
  holder.handleRefElementUsage(rename);
  tables().at(kHalls)->setName(u"Rooms");
  EXPECT_EQ(field(u"Machines:Hall").getRelationship(), u"Rooms:ID");
  // Connects the node anew, as its way leads through a relationship that was rewritten.
  tables().relationships().reconnect(node(u"A"));
  EXPECT_EQ(hallOf(u"A"), u"First");
}

TEST_F(Workshop, ACopyOfTheTablesBorrowsTheirRecords) {
  const Text definition = project().getInterface().getDefinitionText();
  {
    // Lives only within this block, and its end must not take the borrowed records along, which
    // the read of the hall behind it checks.
    RyDataTableHandler copy(tables());
    EXPECT_TRUE(copy.isEqual(tables()));
    EXPECT_EQ(copy.at(kHalls)->getDataRecordCount(), 1);
    // The fields have to belong to the table of the copy and not to the one they were copied from.
    EXPECT_EQ(&copy.at(kHalls)->getDataTableField(0)->getDataTable(), copy.at(kHalls));
    copy.writeDefinitions();
  }
  EXPECT_EQ(hallOf(u"A"), u"First");
  EXPECT_EQ(project().getInterface().getDefinitionText(), definition);

  RyDataTable& successor = tables().add(tables().cloneElement(*tables().at(kHalls)));
  // Has to happen before the original is deleted, so that the records have a new owner.
  successor.takeOverDataRecordCollection();
  tables().deleteElement(*tables().at(kHalls));
  // With the original gone, the successor is at its position, and the records have to name it as
  // their table.
  EXPECT_EQ(&record(kHalls, u"H1").getDataTable(), &successor);
}

TEST(TableKinds, FollowTheParameters) {
  // The parameter makes table number 5, which is Halls, the one for relations.
  const DataFixture data(kWorkshop, u"TableDCIndexForRelation=5");
  const RyInterface& interface = data.project().getInterface();
  EXPECT_EQ(interface.getTableName(TableKind::relation), u"Halls");
  // Names of kinds are found in lower case too, but UserTable without a number names none.
  const std::pair<TextView, int> names[] = {
      {u"Halls", 3}, {u"relation", 1}, {u"usertable2", 6}, {u"UserTable", kNoTable}};
  for (const auto& [name, kind] : names) EXPECT_EQ(interface.getTableKindByName(name), kind);
}

}  // namespace
}  // namespace app
