/*
 * Checks how filters parse, store and apply their conditions, and how a chart reacts when a filter
 * in use is edited. The tests build a small plan, add a filter by name and give it sub-conditions
 * through require(); passing() then asks the filter itself, while shown() asks what the chart
 * displays. Results are strings of node IDs in the order of the collection, so "23" means nodes 2
 * and 3. Filters and sub-conditions are handles onto state in the chart, so several handles see
 * the same edit, and they stop working once the filter or the chart is gone.
 */
#include <gtest/gtest.h>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;
using enum YcOperator;
using enum YcConnectionOperator;

// Asks the filter about each node directly, so the outcome doesn't depend on the filter that the
// chart itself uses.
std::string passing(YcGantt& chart, const YcFilter& filter) {
  std::string ids;
  for (const YcNode& node : chart.NodeCollection()) ids += filter.Evaluate(node) ? node.ID() : "";
  return ids;
}

// Narrows the collection to the visible nodes before joining their IDs, so unlike passing() it
// tells the effect of the chart's data filter. An empty result means that no node is in sight.
std::string shown(YcGantt& chart) {
  const YcNodeCollection nodes = chart.NodeCollection();
  nodes.SelectNodes(YcSelectionType::ycAllVisible);
  std::string ids;
  for (const YcNode& node : nodes) ids += node.ID();
  return ids;
}

// Each case is checked on the chart it was set in and on one made from that chart's configuration,
// so text and meaning must both survive the round trip. Where readsAs is left out, the text has to
// come back unchanged. Otherwise it shows the normalised form: "5abc" keeps its leading 5,
// 100000000000 stops at 2147483647, and a date gains its time.
TEST(SubCondition, ValuesReadBackAndSurviveSaving) {
  // A field in brackets is read from the same record as the field on the left, so Done is compared
  // with the Duration of each node in turn. An empty list excludes nothing, which is why the "not
  // in" case passes all three nodes.
  const struct {
    int field;
    YcOperator op;
    std::string value, passes, readsAs = value;
  } cases[] = {
      {kDuration, ycIntIn, " { 1, 5 ,7} ", "1", "{1,5,7}"},
      {kDuration, ycIntNotIn, "{}", "123"},
      {kDuration, ycIntGreater, "5abc", "2", "5"},
      {kDuration, ycIntGreater, "100000000000", "", "2147483647"},
      {kDone, ycIntGreater, "[Maindata:Duration]", "12"},
      {kDone, ycStringBeginsWith, R"("4")", "2"},
      {kId, ycIntGreaterOrEqual, "-2", "123"},
      {kName, ycStringEqual, R"("*o?er")", "3"},
      {kName, ycStringNotEqual, R"("a\\")", "123"},
      {kName, ycStringIn, R"({"Survey","a,\"b}&"})", "1"},
      {kStart, ycDateEqual, "#08.03.2027#", "2", "#08.03.2027;00:00:00;#"},
      {kStart, ycDateIn, "{#01.03.2027;09:00:00;#,[Maindata:End]}", "13"},
      {kStart, ycDateNotEqual, "##", "123"},
      {kStart, ycDateIn, "{<today>,[Maindata:Start]}", "123", "{<TODAY>,[Maindata:Start]}"},
      {-10, ycIntEqual, "0", "123"},
      {-2, ycIntEqual, "1", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.value);
    YcGantt chart = smallPlan();
    require(chart.FilterCollection().Add("F"), c.field, c.op, c.value);
    YcGantt reloaded = smallPlan(chart.ConfigurationStorage());
    for (YcGantt* const one : {&chart, &reloaded}) {
      const YcFilter filter = one->FilterCollection().FilterByName("F");
      ASSERT_TRUE(filter.IsValid());
      EXPECT_EQ(filter.SubCondition(0).DataFieldIndex(), c.field);
      EXPECT_EQ(filter.SubCondition(0).Operator(), c.op);
      EXPECT_EQ(filter.SubCondition(0).ComparisonValueAsString(), c.readsAs);
      EXPECT_EQ(passing(*one, filter), c.passes);
    }
  }
}

// Some keep them as texts.
TEST(SubCondition, ComparesDecimalsOfAllFields) {
  // Fields 1 to 3 are declared differently but get the same amounts, so a case must pass the same
  // nodes for each of them. The amounts have a decimal comma, the comparison values a point:
  // "0,75" is more than 0.5 but not more than 0.75, hence "23" in the first case and "12" in the
  // second.
  YcConfigurationStorage storage;
  storage.InterfaceDefinition =
      "CSV;Plan;1.0;ANSI\n201;Maindata;0\n1;Number;0;A32\n1;Text;1;A32\n1;Fixed;2;F20.3\n"
      "1;Floating;3;P20.3\n100;0;1;1;-1;-1\n";
  const struct {
    YcOperator op;
    std::string value, passes;
  } cases[] = {
      {ycDoubleGreater, "0.5", "23"},           {ycDoubleLessOrEqual, "0.75", "12"},
      {ycDoubleGreater, "100000000000", "3"},   {ycDoubleIn, "{300000000000,1}", "3"},
      {ycDoubleGreater, "[Maindata:Text]", ""}, {ycDoubleLessOrEqual, "[Maindata:Fixed]", "123"}};
  for (const auto& c : cases) {
    for (const int field : {1, 2, 3}) {
      YcGantt chart(storage);
      // 300000000000 is beyond a 32-bit integer, so record 3 passes the comparison with
      // 100000000000 only if nothing narrows it on the way.
      for (const char* const amount : {"0,125", "0,75", "300000000000"}) {
        // The count before the insertion plus one is the ID, so the amounts become records 1, 2
        // and 3.
        const std::string id = std::to_string(chart.NodeCollection().Count() + 1);
        chart.InsertNodeRecord({id, amount, amount, amount});
      }
      chart.EndLoading();
      const YcFilter filter = chart.FilterCollection().Add("F");
      require(filter, field, c.op, c.value);
      ASSERT_TRUE(filter.IsValid());
      EXPECT_EQ(filter.SubCondition(0).Operator(), c.op);
      EXPECT_EQ(passing(chart, filter), c.passes) << c.value << " in field " << field;
    }
  }
}

// A refused text or field index must leave no trace: the value is still 7 and the sub-condition
// still valid.
TEST(SubCondition, AFaultyValueLeavesTheOldOne) {
  YcGantt chart(testLook());
  const YcFilterSubCondition one =
      require(chart.FilterCollection().Add("F"), kDone, ycIntLess, "7");
  for (const char* value :
       {"", "x", "{1,\"a\"}", "{1,}", "{1 2}", "{{1}}", "{1", "\"a\\\"", "#1", "#31.02.2027#",
        "[Maindata:None]", "[Maindata:End", "[End]", "\"a\nb\""}) {
    EXPECT_THROW(one.SetComparisonValueAsString(value), YcSubConditionSyntaxException) << value;
  }
  EXPECT_THROW(one.SetDataFieldIndex(8), YcIndexOutOfRangeException);
  EXPECT_EQ(one.ComparisonValueAsString(), "7");
  EXPECT_TRUE(one.IsValid());

  // These are accepted and read back as written, but they don't fit an integer comparison. The
  // setter doesn't throw; the sub-condition turns invalid instead.
  for (const char* value : {"0.00000001", "-2.500000", "<INVALID>"}) {
    one.SetComparisonValueAsString(value);
    EXPECT_EQ(one.ComparisonValueAsString(), value);
    EXPECT_FALSE(one.IsValid());
  }
}

TEST(SubCondition, AllHandlesOfAFilterShareThePositions) {
  YcGantt chart(testLook());
  const YcFilter filter = chart.FilterCollection().Add("F");
  const YcFilterSubCondition first = require(filter, kDone, ycIntLess, "1");
  const YcFilterSubCondition last = require(filter, kDone, ycIntLess, "2");
  const YcFilter other = chart.FilterCollection().FilterByName("F");
  // The copy goes to position 0 and pushes first to 1 and last to 2. Removing position 1 then
  // drops first, and last moves back to 1.
  EXPECT_EQ(other.CopySubCondition(1, 0).ComparisonValueAsString(), "2");
  other.RemoveSubCondition(1);
  EXPECT_EQ(last.Index(), 1);
  EXPECT_TRUE(last == other.SubCondition(1));
  // The handle of a removed sub-condition still answers with -1 for its index, but throws when
  // asked for its content.
  EXPECT_EQ(first.Index(), -1);
  EXPECT_THROW(first.Operator(), YcFilterOutOfScopeException);
  // Two sub-conditions are left, so 2 is past the end. Reading there gives an empty handle,
  // whereas copying from 2 or adding at 3 throws.
  EXPECT_FALSE(other.SubCondition(2));
  EXPECT_THROW(other.AddSubCondition(3), YcOutOfRangeException);
  EXPECT_THROW(other.CopySubCondition(2, 0), YcOutOfRangeException);

  // The loop removes the very element it stands on, so iterating has to bear the shrinking. The
  // index is asked afresh each time because the ones behind move up.
  for (const YcFilterSubCondition& one : filter) filter.RemoveSubCondition(one.Index());
  EXPECT_EQ(filter.SubConditionCount(), 0);
  const YcFilterSubCondition orphan = filter.AddSubCondition(0);
  chart.FilterCollection().Remove("F");
  // The type of the exception tells what has gone: here the filter alone, below the whole chart.
  EXPECT_THROW(orphan.FilterName(), YcFilterOutOfScopeException);
  chart = YcGantt();
  EXPECT_THROW(orphan.Index(), YcObjectDisposedException);
}

TEST(Filter, OneThatIsUsedUnfinishedTellsWhatItLacks) {
  YcGantt chart = smallPlan();
  std::string told;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { told += error.Text + '\n'; });
  const YcFilter filter = chart.FilterCollection().Add("F");
  const YcFilterSubCondition first = require(filter, kDone, ycIntLess, "100");
  require(filter, kName, ycStringEqual, "7");
  // There are two faults now: sub-condition 0 isn't connected to the next, and 1 compares a name
  // with the number 7. Each message names just one of them, the one at the lower position first.
  first.SetConnectionOperator(YcConnectionOperator::ycInvalidConnOp);
  chart.SetDataFilter(filter);
  first.SetConnectionOperator(ycAnd);
  chart.LayerCollection().LayerByName("Task").SetFilterName("F");
  // With a text in place of the number the condition is complete, so giving the filter to another
  // layer adds no third message.
  filter.SubCondition(1).SetComparisonValueAsString("\"Roof\"");
  chart.LayerCollection().LayerByName("Done").SetFilterName("F");
  const std::string start =
      "The condition of the filter \"F\" isn't valid, and doesn't count yet: in sub-condition ";
  EXPECT_EQ(told, start + "0, the connection to the next one is missing.\n" + start +
                      "1, field, operator and value don't fit together.\n");
}

// These look the filter up in the given chart at each call instead of keeping a handle, so they
// serve whichever chart is being checked.
YcFilter tasks(YcGantt& chart) { return chart.FilterCollection().FilterByName("Tasks"); }
YcFilterSubCondition byName(YcGantt& chart) { return tasks(chart).SubCondition(0); }
YcFilterSubCondition byStart(YcGantt& chart) { return tasks(chart).SubCondition(1); }

TEST(Filter, ChangesReachTheLayersThatUseIt) {
  // The condition says "survey" in lower case while the plan has a task "Survey", so case
  // sensitivity can decide about it. The date is a midnight, which a task starting later that day
  // equals only if hours don't count.
  const Stage stage{
      .configuration = "[Filter_1]\nCondition=[1]#\"survey\"&[2]-08.03.2027;00:00:00;",
      .load = [](YcGantt& chart) {
        loadSmallPlan(chart);
        chart.SetVisibleProjectStart(march(0));
        chart.SetVisibleProjectEnd(march(30));
        chart.UpdateNodeRecord({"2", "Walls", march(8) + std::chrono::hours(8), march(9)});
      }};
  checkProperties(stage,
                  {
                      PROPERTY(tasks, StringsCaseSensitive, false, kShows),
                      PROPERTY(tasks, DatesWithHourAndMinute, true, kShows),
                      PROPERTY(byName, Operator, ycStringEqual, kShows),
                      PROPERTY(byName, ComparisonValueAsString, "\"W*\"", kShows),
                      PROPERTY(byStart, DataFieldIndex, kEnd, kShows),
                      PROPERTY(byName, ConnectionOperator, ycOr, kShows).after([](YcGantt& chart) {
                        // And differs from Or only for a node that passes one sub-condition and
                        // fails the other, so the operator for the name is changed along with the
                        // connection.
                        byName(chart).SetOperator(ycStringEqual);
                      }),
                  });
}

TEST(Filter, TheChartKeepsTheLastValidCondition) {
  YcGantt chart = smallPlan();
  const YcFilter filter = chart.FilterCollection().Add("Open");
  const YcFilterSubCondition done = require(filter, kDone, ycIntLess, "100");
  chart.SetDataFilter(filter);
  EXPECT_TRUE(chart.DataFilter() == filter);
  // Node 1 is done to 100 and drops out.
  EXPECT_EQ(shown(chart), "23");
  EXPECT_THROW(chart.FilterCollection().Remove("Open"), YcElementCannotBeDeletedException);

  require(filter, kDuration, ycIntGreater, "0");
  EXPECT_FALSE(filter.IsValid());  // nothing connects the two
  EXPECT_THROW(filter.Specification(), YcFilterInvalidException);
  // An invalid filter isn't refused here. The chart goes on deciding by its last valid condition,
  // Done below 100, so the nodes in sight stay the same.
  chart.SetDataFilter(filter);
  EXPECT_EQ(shown(chart), "23");

  // Joined by And, node 3 drops out because its duration isn't above 0. Joined by Or, node 1 comes
  // back because its duration is.
  done.SetConnectionOperator(ycAnd);
  EXPECT_EQ(shown(chart), "2");
  // A change made while updates are suspended must take effect when they resume, without the
  // filter being set again.
  chart.SuspendUpdate(true);
  done.SetConnectionOperator(ycOr);
  chart.SuspendUpdate(false);
  EXPECT_EQ(shown(chart), "123");

  // A filter belongs to the chart that made it: another one accepts neither the handle nor a node
  // from elsewhere for evaluation. The specification is a plain text and carries both
  // sub-conditions over.
  YcGantt other = smallPlan();
  EXPECT_THROW(other.SetDataFilter(filter), YcElementDoesNotExistException);
  EXPECT_THROW(filter.Evaluate(other.NodeByID("1")), YcInvalidObjectForFilterEvaluationException);
  EXPECT_THROW(filter.Evaluate(filter), YcInvalidObjectForFilterEvaluationException);
  EXPECT_EQ(other.FilterCollection().AddBySpecification(filter.Specification()).SubConditionCount(),
            2);
}

TEST(Filter, OfTheDataGoesOnDeciding) {
  for (const char* const grouping : {"", "GroupingOn=YES\n", "GroupingOn=YES\nArrangement=1\n"}) {
    SCOPED_TRACE(grouping);
    YcGantt chart = smallPlan(testLookWith(std::string("[Grouping]\n") + grouping));
    const YcFilter filter = chart.FilterCollection().Add("Open");
    require(filter, kDone, ycIntLess, "100");
    chart.SetDataFilter(filter);
    ASSERT_EQ(shown(chart), "23");
    const YcNode node = chart.NodeByID("2");
    node.SetDataField(kDone, 100);
    node.Update();
    chart.InsertNodeRecord({"4", "Done before", march(1), march(3), 2, 100});
    chart.InsertNodeRecord({"5", "To do", march(1), march(3), 2, 10});
    chart.EndLoading();
    // Node 2 has reached 100 and node 4 arrived with 100, so both are out of sight, while 5 came
    // in with 10. The filter wasn't set again in between.
    EXPECT_EQ(shown(chart), "35");

    node.SetDataField(kDone, 50);
    node.Update();
    // Node 2 returns with 50. Setting the same filter once more must not alter the picture, so the
    // chart has to put a returning node exactly where a fresh filtering would.
    const std::string picture = chart.RenderPng();
    chart.SetDataFilter(filter);
    EXPECT_TRUE(areSame(chart.RenderPng(), picture)) << "it is back in its row";
  }
}

TEST(Filter, OutlivesARefusedChangeOfTheTables) {
  YcGantt chart = smallPlan();
  chart.Reset(YcResetAction::ycEmptyAllDataTables);
  const YcFilter filter = chart.FilterCollection().Add("Masons");
  const YcFilterSubCondition team = require(filter, kTeam, ycStringEqual, "\"Masons\"");
  const auto fields =
      chart.DataTableCollection().DataTableByName("Maindata").DataTableFieldCollection();
  // Now it compares a number with a text.
  fields.DataTableFieldByName("Team").SetType(YcDataTableFieldType::ycDataTableFieldIntegerType);
  // The refused renaming must leave the filter whole, although its text value no longer fits the
  // integer type that Team has now. If going back kept only valid sub-conditions, the count would
  // be 0.
  EXPECT_THROW(fields.DataTableFieldByName("Done").SetName("Progress"),
               YcElementCannotBeDeletedNorRenamedException);
  ASSERT_EQ(filter.SubConditionCount(), 1);
  EXPECT_EQ(team.DataFieldIndex(), kTeam);
}

TEST(Filter, ThatOfTheMarkedNodesShowsThem) {
  YcGantt chart = smallPlan();
  const YcFilter marked = chart.FilterCollection().MarkedNodesFilter();
  // This filter can't be edited: the new name is ignored and adding a sub-condition gives an empty
  // handle, both without an exception.
  marked.SetName("Other");
  EXPECT_FALSE(marked.AddSubCondition(-1));
  EXPECT_EQ(marked.Name(), "");
  EXPECT_FALSE(chart.DataFilter());

  chart.NodeByID("1").SetMarked(true);
  chart.NodeByID("3").SetMarked(true);
  chart.SetDataFilter(marked);
  EXPECT_EQ(shown(chart), "13");
  EXPECT_TRUE(chart.DataFilter() == marked);
  // An empty handle takes the filter off, so the unmarked node 2 is back.
  chart.SetDataFilter({});
  EXPECT_EQ(shown(chart), "123");
}

TEST(Filter, OneForLinksCountsFromTheirTable) {
  YcGantt chart = smallPlan();
  const YcFilter filter = chart.FilterCollection().Add("From 1");
  EXPECT_THROW(filter.SetDataDefinitionTable(YcDataTableType{2}), YcOutOfRangeException);
  filter.SetDataDefinitionTable(YcDataTableType::ycRelations);
  const YcFilterSubCondition one = require(filter, 0, ycStringEqual, "\"1\"");
  // Fields of links count from 10000: the 0 given to require() reads back as 10000, and 5 is
  // refused.
  EXPECT_EQ(one.DataFieldIndex(), 10000);
  EXPECT_THROW(one.SetDataFieldIndex(5), YcIndexOutOfRangeException);
  // Once there is a sub-condition the table is fixed, and even naming the same table again throws.
  EXPECT_THROW(filter.SetDataDefinitionTable(YcDataTableType::ycRelations),
               YcFilterDataDefTableNotChangeableException);

  YcGantt reloaded = smallPlan(chart.ConfigurationStorage());
  const YcFilter read = reloaded.FilterCollection().FilterByName("From 1");
  EXPECT_TRUE(read.Evaluate(reloaded.LinkByID("1|2")));
  // A node simply fails a filter for links, whereas making that filter the data filter of the
  // chart throws.
  EXPECT_FALSE(read.Evaluate(reloaded.NodeByID("1")));
  EXPECT_THROW(reloaded.SetDataFilter(read), YcInvalidFilterTypeException);
}

TEST(Filter, ReadsRecordsThatAreNoNodes) {
  YcGantt chart(testLook());
  chart.SetExtendedDataTablesEnabled(true);
  const YcDataTable teams = chart.DataTableCollection().Add("Teams");
  const YcDataTableFieldCollection fields = teams.DataTableFieldCollection();
  fields.Add("Key").SetPrimaryKey(true);
  fields.Add("Site");
  chart.DataTableCollection().Update();

  // The filter isn't told which table it is for. The index of the field alone has to lead it to
  // the records of "Teams".
  const YcFilter filter = chart.FilterCollection().Add("North");
  const YcFilterSubCondition site = filter.AddSubCondition(-1);
  site.SetDataFieldIndex(fields.DataTableFieldByName("Site").DataFieldIndex());
  EXPECT_THROW(fields.DataTableFieldByName("Site").SetName("Place"),
               YcElementCannotBeDeletedNorRenamedException);  // though the filter is incomplete
  site.SetOperator(ycStringEqual);
  site.SetComparisonValueAsString("\"north\"");
  EXPECT_TRUE(filter.Evaluate(teams.DataRecordCollection().Add({"a", "north"})));
  EXPECT_FALSE(filter.Evaluate(teams.DataRecordCollection().Add({"b", "south"})));
}

TEST(Filter, TheBuiltInOnesTellAShortTaskFromAMilestone) {
  YcGantt chart(testLook());
  // Start and end are on one date, 8:00 and 12:00. Compared by whole days they would be equal, and
  // the task would look like a milestone.
  const YcNode morning = chart.InsertNodeRecord(
      {"1", "Meeting", march(1) + std::chrono::hours(8), march(1) + std::chrono::hours(12)});
  EXPECT_TRUE(tasks(chart).Evaluate(morning));
}

}  // namespace
}  // namespace gantt
