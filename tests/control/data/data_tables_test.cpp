/*
 * Checks the tables in which a chart keeps its records: their fields, keys and date formats, the
 * relationships between tables, and the nodes and links that come from the records. Most tests
 * define tables and fields first, then add records, and then look at the chart through nodes,
 * related records or pictures. The helpers extend the chart's own tables for tasks and links by
 * two more, so that a task leads to its team and a team to its site. Several tests repeat their
 * checks in a chart built from the saved configuration.
 */
#include <gtest/gtest.h>

#include "support/control/property_test.h"

namespace support {
namespace {

using namespace gantt;

// Looks the table up anew on each call, so it must be given the name that the table has at that
// moment.
YcDataTable tableOf(const YcGantt& chart, const std::string& name) {
  return chart.DataTableCollection().DataTableByName(name);
}
YcDataTableField fieldOf(const YcGantt& chart, const std::string& table, const std::string& name) {
  return tableOf(chart, table).DataTableFieldCollection().DataTableFieldByName(name);
}
YcDataRecordCollection recordsOf(const YcGantt& chart, const std::string& table) {
  return tableOf(chart, table).DataRecordCollection();
}

// The first field is the key.
YcDataTable addTable(const YcGantt& chart, const std::string& name,
                     const std::vector<std::string>& fields) {
  const YcDataTable table = chart.DataTableCollection().Add(name);
  for (const std::string& field : fields) table.DataTableFieldCollection().Add(field);
  // Takes whichever field was added first, so the list must hold at least one name.
  table.DataTableFieldCollection().FirstDataTableField().SetPrimaryKey(true);
  return table;
}

// A task names its team, and a team its site.
void addTeamsAndSites(YcGantt& chart) {
  // Must come first, because without it the chart refuses a third table.
  chart.SetExtendedDataTablesEnabled(true);
  addTable(chart, "Teams", {"Key", "Title", "Site"});
  addTable(chart, "Sites", {"Key", "Town", "Owner"});
  // A relationship is stored as the number of the key field it points to. That number identifies a
  // field across all tables, unlike its position within its own table.
  fieldOf(chart, "Maindata", "Team")
      .SetRelationshipFieldIndex(fieldOf(chart, "Teams", "Key").DataFieldIndex());
  fieldOf(chart, "Teams", "Site")
      .SetRelationshipFieldIndex(fieldOf(chart, "Sites", "Key").DataFieldIndex());
}

void loadTeams(YcGantt& chart) {
  recordsOf(chart, "Maindata").Add({"1", "Survey", march(1), march(6), 5, 0, "1", "a"});
  // No team b is loaded, so this task's relationship leads nowhere until a test adds that record.
  recordsOf(chart, "Maindata").Add({"2", "Roof", march(8), march(12), 4, 0, "2", "b"});
  recordsOf(chart, "Relation").Add({"1", "2"});
  // The teams come after the tasks that name them, and the sites after the teams, so relationships
  // can't depend on the order of loading.
  recordsOf(chart, "Teams").Add({"a", "Surveyors", "n"});
  recordsOf(chart, "Sites").Add({"n", "North"});
  chart.EndLoading();
}

YcGantt teamPlan() {
  YcGantt chart(support::testLook());
  addTeamsAndSites(chart);
  loadTeams(chart);
  return chart;
}

YcDataTable sites(YcGantt& chart) { return tableOf(chart, "Sites"); }
YcDataTableField siteKey(YcGantt& chart) { return fieldOf(chart, "Sites", "Key"); }
// Found by position because the property test renames this field, after which its old name would
// find nothing.
YcDataTableField town(YcGantt& chart) {
  return sites(chart).DataTableFieldCollection().DataTableFieldByIndex(1);
}
YcDataTableField taskStart(YcGantt& chart) { return fieldOf(chart, "Maindata", "Start"); }
YcDataTableField linkType(YcGantt& chart) { return fieldOf(chart, "Relation", "Type"); }
YcDataTableField teamOfTask(YcGantt& chart) { return fieldOf(chart, "Maindata", "Team"); }
YcDataDefinitionTable nodeFields(YcGantt& chart) {
  return chart.DataDefinition().DataDefinitionTable(YcDataTableType::ycMaindata);
}
// By index for the same reason: the name of the start field can be changed through the data
// definition, though not through the table.
YcDataDefinitionField definedStart(YcGantt& chart) {
  return nodeFields(chart).DataDefinitionFieldByIndex(kStart);
}
YcDataDefinitionField definedCode(YcGantt& chart) {
  return nodeFields(chart).DataDefinitionFieldByIndex(kCode);
}

const Stage kTeams{.shape = addTeamsAndSites};  // only nodes and links have records

TEST(DataTables, Properties) {
  // The type of town can be changed here because Sites has no records. The index -1 cuts a
  // relationship.
  checkProperties(
      kTeams,
      {
          PROPERTY(sites, Description, "Where; \"exactly\"", kInvisible),
          PROPERTY(sites, MultiplePrimaryKeysAllowed, true, kInvisible | kNotSaved),
          PROPERTY(town, Name, "City, or village", kInvisible),
          PROPERTY(town, Type, YcDataTableFieldType::ycDataTableFieldDoubleType, kInvisible),
          PROPERTY(town, Type, YcDataTableFieldType::ycDataTableFieldDateTimeType, kInvisible),
          PROPERTY(town, Type, YcDataTableFieldType{3}, kInvisible),
          PROPERTY(town, Hidden, true, kInvisible),
          PROPERTY(town, Editable, false, kInvisible),
          PROPERTY(taskStart, DateFormat, "DD.MM.YY;hh", kInvisible),
          PROPERTY(teamOfTask, RelationshipFieldIndex, -1, kInvisible),
          PROPERTY(definedStart, Name, "Begin", kInvisible),
          PROPERTY(definedStart, DateFormat, "MM/DD/YYYY", kInvisible),
          PROPERTY(definedStart, Hidden, true, kInvisible),
          PROPERTY(definedStart, Editable, false, kInvisible),
          PROPERTY(definedCode, Type, YcDataDefinitionFieldType::ycDefFieldIntegerType, kInvisible),
      });
}

TEST(DataTables, Refusals) {
  // Makes a step that points one field at another, looking both up when it runs. They are captured
  // by copy since the lambda has returned by then.
  const auto relate = [](auto from, auto to) -> Step {
    return
        [=](YcGantt& chart) { from(chart).SetRelationshipFieldIndex(to(chart).DataFieldIndex()); };
  };
  const auto taskKey = [](YcGantt& chart) { return fieldOf(chart, "Maindata", "ID"); };
  const auto tasks = [](YcGantt& chart) { return tableOf(chart, "Maindata"); };
  // The circle would run from Maindata over Teams and Sites back to Maindata. Names are compared
  // without regard to case, as owner collides with Owner, but date formats are not: MM/DD/YYYY is
  // accepted in the test above and MM/dd/yyyy is refused. A new field is refused for Maindata
  // because it already has records. Of the indexes, -2 lies just below the -1 for no relationship,
  // and 8 just behind the task fields 0 to 7.
  checkRefusals(
      kTeams,
      {
          REFUSED(town, Type, YcDataTableFieldType{0}, YcDataTableFieldTypeOutOfRangeException),
          REFUSED(definedCode, Type, YcDataDefinitionFieldType{7},
                  YcDefFieldTypeOutOfRangeException),
          REFUSED(taskStart, DateFormat, "D-MMM-YY", YcNoValidDateFormatException),
          REFUSED(taskStart, DateFormat, "MM/dd/yyyy", YcNoValidDateFormatException),
          REFUSED(definedStart, DateFormat, "%Y-%m-%d", YcNoValidDateFormatException),
          REFUSED(town, Name, "a:b", YcIllegalCharsFoundException),
          REFUSED(town, Name, "owner", YcElementNameAlreadyInSpecificationException),
          REFUSED(siteKey, Name, "Other", YcElementCannotBeDeletedNorRenamedException),
          REFUSED(taskStart, Name, "Other", YcElementCannotBeDeletedNorRenamedException),
          REFUSED(tasks, Name, "Other", YcElementCannotBeDeletedNorRenamedException),
          REFUSED(sites, Name, "Other", YcElementCannotBeDeletedNorRenamedException),
          REFUSED(sites, Name, "PSEUDO", YcElementNameAlreadyInSpecificationException),
          REFUSED(siteKey, PrimaryKey, false, YcPrimaryKeyCannotBeChangedException),
          REFUSED(town, PrimaryKey, true, YcPrimaryKeyCannotBeChangedException),
          REFUSED(linkType, PrimaryKey, true, YcAlreadyExistingDataException),
          REFUSED(town, RelationshipFieldIndex, 8, YcIndexOutOfRangeException),
          REFUSED(town, RelationshipFieldIndex, -2, YcIndexOutOfRangeException),
          refusalRow<YcSpecifiedFieldIsNotPrimaryKeyException>("no key", relate(linkType, town)),
          refusalRow<YcOwnPrimaryKeyCannotBeUsedException>("own key", relate(town, siteKey)),
          refusalRow<YcRelationshipGeneratesCircleException>("circle", relate(town, taskKey)),
          refusalRow<YcAlreadyExistingDataException>(
              "new field",
              [=](YcGantt& chart) { tasks(chart).DataTableFieldCollection().Add("Cost"); }),
          refusalRow<YcElementExistsException>(
              "field again",
              [](YcGantt& chart) { nodeFields(chart).CreateDataDefinitionField("Team"); }),
          refusalRow<YcTableIndexOutOfRangeException>("third kind",
                                                      [](YcGantt& chart) {
                                                        chart.DataDefinition().DataDefinitionTable(
                                                            YcDataTableType{2});
                                                      }),
          refusalRow<YcOnlyAvailableForInitializingException>(
              "nodes' table", [](YcGantt& chart) { chart.SetNodesDataTableName("Teams"); }),
      });
}

TEST(DataTables, AThirdOneNeedsExtendedTables) {
  YcGantt chart(support::testLook());
  const YcDataTableCollection tables = chart.DataTableCollection();
  // Tasks and links already fill the two places that a chart has without extended tables, and a
  // copy counts like a new one.
  EXPECT_THROW(tables.Add("Third"), YcMaxCountReachedException);
  EXPECT_THROW(tables.Copy("Maindata", "Third"), YcMaxCountReachedException);
  chart.SetExtendedDataTablesEnabled(true);
  chart.InsertNodeRecord({"1", "Survey"});

  const YcDataTable copy = tables.Copy("Maindata", "Third");
  // Copying takes over the fields but not the records.
  EXPECT_EQ(copy.DataRecordCollection().Count(), 0);
  // The ID 1 is free here although the tasks have used it, since keys need to be unique only
  // within their table.
  EXPECT_EQ(copy.DataRecordCollection().Add({"1", "Plan B", march(2)}).DataField(kStart),
            FieldValue(march(2)));
  copy.SetName("Baseline");
  EXPECT_EQ(fieldOf(chart, "Baseline", "End").DataTableName(), "Baseline");
  EXPECT_EQ(chart.NodeByID("1").DataField(kName), FieldValue("Survey"));
  // A record can't be identified without a key, so the table refuses it until one of its fields is
  // the key.
  EXPECT_THROW(tables.Add("Keyless").DataRecordCollection().Add({}),
               YcPrimaryKeyDefinitionMissingException);
  // Reading the definition and writing it again has to give the same text, including the renamed
  // copy.
  EXPECT_EQ(YcGantt(chart.ConfigurationStorage()).ConfigurationStorage().InterfaceDefinition,
            chart.ConfigurationStorage().InterfaceDefinition);
}

TEST(DataTables, AKeyMovesOrHasUpToThreeFields) {
  YcGantt chart(support::testLook());
  // Fetches the field anew each time, so every check sees the present state of the table.
  const auto field = [&](const char* name) { return fieldOf(chart, "Maindata", name); };
  const YcDataTable tasks = tableOf(chart, "Maindata");
  // With a single key allowed, setting another moves it, and ID loses it without being asked to.
  field("Name").SetPrimaryKey(true);
  EXPECT_FALSE(field("ID").PrimaryKey());
  // The copy of a key field doesn't become a second key.
  EXPECT_FALSE(tasks.DataTableFieldCollection().Copy("Name", "Title").PrimaryKey());

  // From here on keys add up instead of moving. Name, Team and Title make three, so ID is one too
  // many, and the permission can't be withdrawn while there are several.
  tasks.SetMultiplePrimaryKeysAllowed(true);
  field("Team").SetPrimaryKey(true);
  field("Title").SetPrimaryKey(true);
  EXPECT_THROW(field("ID").SetPrimaryKey(true), YcNoFurtherPrimaryKeyAllowedException);
  EXPECT_THROW(tasks.SetMultiplePrimaryKeysAllowed(false),
               YcMultiplePrimaryKeysSpecifiedYetException);
  field("Title").SetPrimaryKey(false);

  YcGantt reloaded(chart.ConfigurationStorage());
  for (YcGantt* const each : {&chart, &reloaded}) {
    // The ID joins the values of the key fields with a bar, here Name and Team. The first value no
    // longer counts, so the next record may repeat both 1 and Roof as long as its team differs.
    EXPECT_EQ(each->InsertNodeRecord({"1", "Roof", {}, {}, {}, {}, {}, "x"}).ID(), "Roof|x");
    each->InsertNodeRecord({"1", "Roof", {}, {}, {}, {}, {}, "y"});
    EXPECT_TRUE(each->InsertLinkRecord({"Roof|x", "Roof|y"}));
  }
  field("Team").SetPrimaryKey(true);  // as it is
}

TEST(DataTables, FieldsThatComeLateAreEmptyInOlderRecords) {
  YcGantt chart = smallPlan();
  chart.YcErrorOccurred([](auto& error) { ADD_FAILURE() << error.Text; });
  // Goes through the data definition, which adds a field even though the nodes are already loaded.
  const YcDataDefinitionField due = nodeFields(chart).CreateDataDefinitionField("Due");
  EXPECT_EQ(due.Type(), YcDataDefinitionFieldType::ycDefFieldIntegerType);
  due.SetType(YcDataDefinitionFieldType::ycDefFieldDateTimeType);
  due.SetDateFormat("");
  EXPECT_EQ(due.DateFormat(), "DD.MM.YYYY;hh:mm:ss;");
  const YcNode node = chart.NodeByID("2");
  // The node was made before the field, and reading must give an empty value instead of failing.
  EXPECT_EQ(node.DataField(due.Index()), FieldValue());
  // The text is read by the field's format with the day first, so it becomes 9 March and not 3
  // September.
  node.SetDataField(due.Index(), "09.03.2027");
  node.Update();

  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  // The file holds only data, so the chart that opens it needs the configuration with the new
  // field first.
  YcGantt reloaded(chart.ConfigurationStorage());
  reloaded.Open(folder / "plan.csv");
  EXPECT_EQ(reloaded.NodeByID("2").DataField(due.Index()), FieldValue(march(9)));
  due.SetType(YcDataDefinitionFieldType::ycDefFieldStringType);
  EXPECT_EQ(due.DateFormat(), "");
}

TEST(DataTables, RelationshipsFollowARenamedDefinitionField) {
  YcGantt chart(support::testLook());
  chart.SetExtendedDataTablesEnabled(true);
  // Set before the records are loaded, so that the links are related to their tasks from the
  // start.
  fieldOf(chart, "Relation", "Successor").SetRelationshipFieldIndex(kId);
  loadSmallPlan(chart);
  // The relationship refers to a field that now has another name, and has to hold both here and in
  // the saved configuration.
  nodeFields(chart).DataDefinitionFieldByName("ID").SetName("Number");
  // Field 1 of the link is its successor, which leads to the record of task 2.
  EXPECT_EQ(chart.LinkByID("1|2").RelatedDataRecord(1).DataField(kName), FieldValue("Foundations"));
  const YcGantt reloaded(chart.ConfigurationStorage());
  EXPECT_EQ(fieldOf(reloaded, "Relation", "Successor").RelationshipFieldIndex(), kId);
  EXPECT_TRUE(chart.NodeByID("2").Delete());  // though the link has held its record
  // The link goes with its node, so no record is left that refers to the deleted one.
  EXPECT_EQ(recordsOf(chart, "Relation").Count(), 0);
}

TEST(DataTables, AnyTableCanHoldTheNodes) {
  YcGantt chart(support::testLook());
  chart.SetExtendedDataTablesEnabled(true);
  chart.DataTableCollection().Copy("Maindata", "Jobs");
  EXPECT_THROW(chart.SetNodesDataTableName("None"), YcElementNotExistsException);
  // Has to happen before any records are loaded, as the choice is refused afterwards.
  chart.SetNodesDataTableName("Jobs");
  // A bar reads its dates from numbered fields, and the copied table has numbers of its own. This
  // layer points at those, and its colour proves that the nodes are drawn from Jobs.
  const YcLayer bar = chart.LayerCollection().Add("Job");
  bar.SetStartDataFieldIndex(fieldOf(chart, "Jobs", "Start").DataFieldIndex());
  bar.SetEndDataFieldIndex(fieldOf(chart, "Jobs", "End").DataFieldIndex());
  bar.SetBackgroundColor(0xFF123456);
  chart.LayerCollection().Update();

  YcGantt reloaded(chart.ConfigurationStorage());
  for (YcGantt* const each : {&chart, &reloaded}) {
    loadSmallPlan(*each);
    // Maindata is an ordinary table now: its record makes no node, and the count below stays at
    // three.
    recordsOf(*each, "Maindata").Add({"4", "No node"});
    EXPECT_EQ(each->NodesDataTableName(), "Jobs");
    EXPECT_TRUE(Png(each->RenderPng())
                    .boxOf(0x123456, each->ComponentRect(YcComponentType::ycDiagramComponent)));
    EXPECT_EQ(each->NodeCollection().Count(), 3);
    EXPECT_EQ(each->LinkByID("1|2").SuccessorNode().DataRecord().DataTableName(), "Jobs");
  }
  EXPECT_TRUE(areSame(chart.RenderPng(), reloaded.RenderPng()));

  // Files needn't name that table.
  const ScratchFolder folder;
  // Eight values for each task, then the line of asterisks, then one link. No table is named, so
  // the tasks have to go to the one that holds the nodes.
  const std::string plan = "a;Survey;;;;;;;\r\nb;Roof;;;;;;;\r\n****\r\na;b;;;\r\n";
  writeBytes(folder / "plan.csv", plan);
  reloaded.Open(folder / "plan.csv");
  EXPECT_EQ(reloaded.NodeCollection().Count(), 2);
  EXPECT_EQ(reloaded.LinkByID("a|b").SuccessorNode().DataRecord().DataTableName(), "Jobs");
  reloaded.Save(folder / "saved.csv");
  // Saving must not add the name of the table either, so the file comes out byte for byte as it
  // was read.
  EXPECT_EQ(readBytes(folder / "saved.csv"), plan);
}

TEST(DataTables, TheTableOfTheLinksStopsBeingThatWhenItHoldsTheNodes) {
  YcGantt chart(support::testLook());
  // The nodes take their ID from this field once the table is theirs.
  fieldOf(chart, "Relation", "Predecessor").SetPrimaryKey(true);
  chart.SetNodesDataTableName("Relation");
  // The chart has no table for links any more, so their definition is empty and inserting a link
  // below is refused without an exception.
  EXPECT_FALSE(chart.DataDefinition().DataDefinitionTable(YcDataTableType::ycRelations));
  EXPECT_TRUE(chart.InsertNodeRecord({"a"}));
  EXPECT_FALSE(chart.InsertLinkRecord({"a", "a"}));
  chart.RenderPng();
  EXPECT_EQ(chart.NodeCollection().Count(), 1);
  EXPECT_EQ(chart.LinkCollection().Count(), 0);
}

TEST(TableRecords, BecomeNodesAndLinks) {
  for (const bool extended : {false, true}) {
    // Three charts get the same data, by inserting nodes and links, by adding records and by
    // updating records that don't exist yet. The pictures must not tell them apart.
    YcGantt inserted, added, updated;
    for (YcGantt* const chart : {&inserted, &added, &updated}) {
      chart->SetExtendedDataTablesEnabled(extended);
      // A fixed range makes the pictures comparable, whatever a chart would choose for itself.
      chart->SetVisibleProjectStart(march(1));
      chart->SetVisibleProjectEnd(march(30));
    }
    for (const FieldValues& task : {FieldValues{"1", "Survey", march(1), march(6)},
                                    FieldValues{"2", "Roof", march(8), march(12)}}) {
      inserted.InsertNodeRecord(task);
      recordsOf(added, "Maindata").Add(task);
      // Update adds the record when its key is unknown.
      recordsOf(updated, "Maindata").Update(task);
    }
    inserted.InsertLinkRecord({"1", "2"});
    recordsOf(added, "Relation").Add({"1", "2"});
    recordsOf(updated, "Relation").Update({"1", "2"});
    EXPECT_TRUE(areSame(added.RenderPng(), inserted.RenderPng())) << extended;
    EXPECT_TRUE(areSame(updated.RenderPng(), inserted.RenderPng())) << extended;

    // Removing the record takes the node and its link along. The second attempt finds nothing and
    // answers false.
    EXPECT_TRUE(recordsOf(added, "Maindata").Remove({"2"}));
    EXPECT_FALSE(recordsOf(added, "Maindata").Remove({"2"}));
    EXPECT_EQ(added.LinkCollection().Count(), 0);
  }
}

TEST(TableRecords, HaveUniqueIDs) {
  YcGantt chart(support::testLook());
  const YcDataRecordCollection tasks = recordsOf(chart, "Maindata");
  for (const char* const id : {"7", "12", "A99"}) tasks.Add({id});
  // The highest numeric ID is 12, which makes 13; A99 isn't a number and doesn't count. The next
  // call gives 14 although 13 was never used, so a number is handed out only once.
  EXPECT_EQ(tasks.GetNewUniqueID(), 13);
  EXPECT_EQ(tasks.GetNewUniqueID(), 14);
  // Add refuses a key that exists, where Update would change the record that has it.
  EXPECT_THROW(tasks.Add({"7", "Again"}), YcPrimaryKeyNotUniqueException);
  EXPECT_FALSE(tasks.DataRecordByID("none"));
  EXPECT_EQ(tasks.Add({"8"}).DataField(kName), FieldValue());

  // In this mode a value goes into the table when it is set. The duplicate key is therefore
  // refused by SetDataField itself, and the record is found under 9 before Update is called.
  chart.SetDirectDataWritingModeEnabled(true);
  const YcDataRecord record = tasks.DataRecordByID(7);
  EXPECT_THROW(record.SetDataField(kId, "12"), YcPrimaryKeyNotUniqueException);
  record.SetDataField(kId, 9);
  record.SetDataField(kName, "At once");
  EXPECT_EQ(tasks.DataRecordByID(9).DataField(kName), FieldValue("At once"));
  EXPECT_TRUE(record.Update());
}

TEST(TableRecords, LeadToRelatedOnesWhichStayWhileTheyAreShown) {
  YcGantt chart = teamPlan();
  const YcNode survey = chart.NodeByID("1"), roof = chart.NodeByID("2");
  // Two steps: field kTeam of the task leads to team a, whose field 2 leads to site n, whose field
  // 1 is the town.
  EXPECT_EQ(survey.RelatedDataRecord(kTeam).RelatedDataRecord(2).DataField(1), FieldValue("North"));
  // The name is no relationship, and the roof's team has no record yet. Both give an empty record
  // and no exception.
  EXPECT_FALSE(survey.RelatedDataRecord(kName));
  EXPECT_FALSE(roof.RelatedDataRecord(kTeam));

  const YcDataRecord roofers = recordsOf(chart, "Teams").Update({"b", "Roofers"});
  EXPECT_EQ(roof.RelatedDataRecord(kTeam), roofers);
  // The roof task still refers to this team, just as team a refers to the site, so neither can be
  // deleted.
  EXPECT_FALSE(roofers.Delete());
  EXPECT_FALSE(recordsOf(chart, "Sites").Remove({"n"}));
  roof.SetDataField(kTeam, "a");
  // The old relationship ends with Update, and then nothing holds the record any longer.
  roof.Update();
  EXPECT_TRUE(roofers.Delete());
  // Once the relationship itself is cut, the site can go although the team still has its key as a
  // value.
  fieldOf(chart, "Teams", "Site").SetRelationshipFieldIndex(-1);
  EXPECT_TRUE(recordsOf(chart, "Sites").Remove({"n"}));
}

TEST(TableRecords, GiveTheirTasksAnotherCalendar) {
  // Built only to learn the number of the field Title. The configuration of the real chart needs
  // it before that chart exists, and adding the same tables in the same order gives the same
  // number.
  YcGantt example = teamPlan();
  const std::string title = std::to_string(fieldOf(example, "Teams", "Title").DataFieldIndex());
  YcGantt chart(support::testLookWith("[EncryptedDataFieldIDs]\nCalendarFieldID=" + title));
  addTeamsAndSites(chart);
  chart.LayerCollection().LayerByName("Task").SetDurationDataFieldIndex(kDuration);
  const YcCalendar shorter = chart.CalendarCollection().CreateCalendar("Shorter");
  // The only free days are the 2nd and 3rd. Weekends are worked in this calendar.
  shorter.AddNonWorkInterval(march(2), march(4));
  loadTeams(chart);
  // The team's title now names a calendar, and its task is computed again without being touched.
  // Five days from 1 March are the 1st and the 4th to 7th, so the task ends on the 8th.
  recordsOf(chart, "Teams").Update({"a", "Shorter"});
  EXPECT_EQ(chart.NodeByID("1").DataField(kEnd), FieldValue(march(8)));
}

// Rules and filters of the configuration are read before the program adds their field.
TEST(TableRecords, KeepTheRulesForAFieldThatIsAdded) {
  // Both entries refer to field 8, while the chart itself starts with the fields 0 to 7. They have
  // to be kept until the field is added.
  YcGantt chart(support::testLookWith(
      "[Consistency]\nDateOrder2=[8]-[3]\n"
      "[Filter_4]\nFilterName=Ready\nCondition=[8]=[3]^DD.MM.YYYY;hh:mm$\nTable=Maindata\n"));
  const YcDataTableField ready = chart.DataTableCollection()
                                     .DataTableByName("Maindata")
                                     .DataTableFieldCollection()
                                     .Add("Ready");
  ready.SetType(YcDataTableFieldType::ycDataTableFieldDateTimeType);
  // If the new field got another number, the rule and the filter would mean some other field, and
  // the rest would prove nothing.
  ASSERT_EQ(ready.Index(), 8);
  const YcNode node =
      chart.InsertNodeRecord({"1", "Gear", march(1), march(9), 8, 0, "", "", march(5)});
  chart.EndLoading();
  const YcFilter isReady = chart.FilterCollection().FilterByName("Ready");
  // The date in Ready is the 5th and may not be later than the end. Ends on the 7th and the 5th
  // both pass, but the filter asks for equal dates and accepts only the 5th.
  for (const int day : {7, 5}) {
    node.SetDataField(kEnd, march(day));
    EXPECT_TRUE(node.Update());
    EXPECT_EQ(isReady.Evaluate(node), day == 5);
  }
  // Now the end lies before the 5th. Setting the value is still accepted, and the rule is checked
  // by Update.
  node.SetDataField(kEnd, march(4));
  EXPECT_THROW(node.Update(), YcOutOfRangeException);
}

TEST(TableRecords, ComeBackFromTheirFile) {
  YcGantt chart = teamPlan();
  // The key looks like the line that divides the parts of a file, and the town holds a semicolon,
  // a line break, quotes, letters outside ASCII and a trailing blank. Each of these would break or
  // change the file if it weren't escaped.
  recordsOf(chart, "Sites").Add({"****", "Łódź;\n\"old\" town "});
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  YcGantt reloaded(chart.ConfigurationStorage());
  // The second round opens the file over records that are already there. They must be replaced, or
  // the counts would double or the keys collide.
  for (int round = 0; round < 2; ++round) {
    reloaded.Open(folder / "plan.csv");
    for (const YcDataTable& table : chart.DataTableCollection()) {
      const YcDataRecordCollection records = recordsOf(reloaded, table.Name());
      EXPECT_EQ(records.Count(), table.DataRecordCollection().Count());
      for (const YcDataRecord& record : table.DataRecordCollection()) {
        EXPECT_EQ(records.DataRecordByID(record.ID()).AllData(), record.AllData());
      }
    }
    EXPECT_TRUE(areSame(reloaded.RenderPng(), chart.RenderPng()));
  }
}

}  // namespace
}  // namespace support
