/*
 * Checks a document from loading to saving: its configuration survives a dump, its records survive
 * a file, and its modified flag tells whether there is something to save. Charts that were built
 * along different routes are compared by their pictures, so a difference in loading or dumping
 * shows as a difference in drawing. Further tests cover loading that stops half way, documents on
 * two threads, and the search for elements that are in use.
 */
#include "app/model/document/project.h"

#include <gtest/gtest.h>

#include <thread>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/path_text.h"
#include "app/data/data_table_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/scheduling.h"
#include "app/model/records/records.h"
#include "app/settings/layout_attributes.h"
#include "scratch_folder.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::ChartFixture;
using support::PlanField;
using Rows = std::vector<std::string>;

// The three nodes form a chain. C starts and ends on day 8, so it has no length.
void fill(ChartFixture& plan) {
  plan.load({{u"A", 1, 4}, {u"B", 4, 6}, {u"C", 8, 8}}, {{u"A", u"B"}, {u"B", u"C"}});
}

// The dump goes into a scratch ini, whose contents can be compared as text.
Text dumpOf(ChartFixture& plan) {
  KlBAIniFile ini = KlBAIniFile::scratch();
  plan.project().dumpConfiguration(ini);
  return ini.getContents();
}

TEST(Document, OneThatIsMadeFromADumpIsTheSame) {
  ChartFixture plan(u"[GroupingLevel_1]\nBarGroupBy=NO:7\nSortGroupsBy=YES:1/D");
  plan.project().getLayoutAttributesData().setBarLegendTitle(u"Key");
  plan.project().scheduling().setAutoSchedule(true);
  const Text dump = dumpOf(plan);
  // A second dump of the same plan shows that dumping alters nothing that is dumped.
  EXPECT_EQ(toUtf8(dumpOf(plan)), toUtf8(dump));

  ChartFixture again({.configuration = dump});
  EXPECT_EQ(toUtf8(dumpOf(again)), toUtf8(dump));
  EXPECT_EQ(again.project().getLayoutAttributesData().getBarLegendTitle(), u"Key");
  // The dump was taken before records were loaded, so both plans get the same ones here before
  // they are drawn.
  fill(plan);
  fill(again);
  EXPECT_TRUE(areSame(again.picture(), plan.picture()));
}

TEST(Document, SavedDataLoadIntoTheSameChart) {
  const ScratchFolder folder;
  const Text file = fromPath(folder / "plan.csv");
  ChartFixture plan;
  fill(plan);
  EXPECT_TRUE(plan.project().isModified());
  // This folder does not exist, so saving fails. The flag has to stay set, or the changes would
  // count as saved.
  EXPECT_FALSE(plan.project().OnSaveDocument(fromPath(folder / "missing" / "plan.csv")));
  EXPECT_TRUE(plan.project().isModified());
  // Stops the test on failure, because the second half reads this file.
  ASSERT_TRUE(plan.project().OnSaveDocument(file));
  EXPECT_FALSE(plan.project().isModified());

  ChartFixture again;
  ASSERT_TRUE(again.project().loadData(file));
  EXPECT_FALSE(again.project().isModified());
  EXPECT_EQ(again.project().getPathName(), file);
  EXPECT_TRUE(areSame(again.picture(), plan.picture()));
}

// The visitor is asked before he loses them.
TEST(Document, EachChangeOfItsRecordsHasToBeSaved) {
  const ScratchFolder folder;
  const struct {
    const char* what;
    std::function<void(ChartFixture&)> change;
  } cases[] = {
      {"a new node",
       [](ChartFixture& plan) {
         plan.load({{u"D", 1, 2}});
       }},
      {"a changed node",
       [](ChartFixture& plan) {
         plan.updateNode(support::Task{u"A", 2, 4});
       }},
      {"a deleted node", [](ChartFixture& plan) { plan.deleteNode(u"C"); }},
      {"a node that a visitor deletes",
       [](ChartFixture& plan) { plan.chart().changes().deleteNode(plan.node(u"C")); }},
      {"a new link",
       [](ChartFixture& plan) {
         plan.load({}, {{u"A", u"C"}});
       }},
  };
  for (const auto& c : cases) {
    ChartFixture plan;
    fill(plan);
    // Saving clears the flag that fill has set. Without this step the check below would pass
    // whatever the change does.
    ASSERT_TRUE(plan.project().OnSaveDocument(fromPath(folder / "plan.csv")));
    c.change(plan);
    EXPECT_TRUE(plan.project().isModified()) << c.what;
  }
}

TEST(Document, AFaultyDefinitionOpensNothing) {
  EXPECT_THROW(ChartFixture({.definition = u"no definition"}), std::runtime_error);
}

TEST(Document, LaterLoadingPhasesEndInTheSameChartWhetherPartialOrNot) {
  ChartFixture whole;
  fill(whole);
  // The limits lie below and above the three nodes of the plan. Under both, nodes and links that
  // come in separate calls must give the chart of a single load, including the link from B to C
  // that arrives last.
  for (const TextView limit : {u"0", u"5"}) {
    ChartFixture plan(u"[Parameter]\nNumberOfNodesPartialLoadUpdate=" + Text(limit));
    plan.load({{u"A", 1, 4}});
    plan.load({{u"B", 4, 6}, {u"C", 8, 8}}, {{u"A", u"B"}});
    plan.load({}, {{u"B", u"C"}});
    plan.endLoading();
    EXPECT_FALSE(plan.chart().updates().isSuspended());
    EXPECT_EQ(plan.rows(), (Rows{"A", "B", "C"}));
    EXPECT_TRUE(areSame(plan.picture(), whole.picture())) << toUtf8(limit);
  }
}

TEST(Document, EndsInTheMiddleOfLoading) {
  ChartFixture plan;
  fill(plan);
  // addNode leaves loading open and endLoading is not called, so the fixture is destroyed while
  // its updates are still suspended.
  plan.addNode(support::Task{u"D"});
  EXPECT_TRUE(plan.chart().updates().isSuspended());
}

TEST(Document, TwoWorkOnTwoThreads) {
  // Every round builds, draws and destroys a chart of its own, so these steps can overlap with
  // those of the other thread. Only the rows of the last round are kept.
  const auto work = [](Rows& rows) {
    for (int round = 0; round < 3; ++round) {
      ChartFixture plan(u"[BarMenuItems]\nAutoSchedule=YES");
      fill(plan);
      plan.deleteNode(u"B");
      plan.picture();
      rows = plan.rows();
    }
  };
  Rows mine, theirs;
  // A thread copies its arguments, so std::ref is needed for the rows to reach the variable
  // outside. It may be read only after the join.
  std::thread other(work, std::ref(theirs));
  work(mine);
  other.join();
  EXPECT_EQ(mine, (Rows{"A", "C"}));
  EXPECT_EQ(theirs, mine);
}

TEST(Document, TellsWhoUsesAnElement) {
  ChartFixture plan(
      u"[EncryptedDataFieldIDs]\nCalendarFieldID=7\n"
      u"[Filter_3]\nFilterName=Long\nCondition=[4]>2\nTable=Maindata");
  // The node writes the calendar in capitals. It still counts as a use of "Standard", in the check
  // as well as in the renaming at the end.
  plan.load({{.id = u"A", .start = 1, .end = 5, .team = u"STANDARD"}});
  plan.chart().setDataFilter(u"Long");
  // The filter condition refers to field 4 by its number. The fields are turned into names before
  // the cases look for Duration by name.
  plan.project().preserveOrRestoreDataFieldIDs(FieldConversion::toNames);
  const struct {
    ElementType type;
    TextView name;
    TextView message;  // a part of it; empty: not in use
  } cases[] = {
      {ElementType::calendar, u"Standard", u"\"Standard\" is used in nodes specifications"},
      {ElementType::filter, u"Long", u"\"Long\" is used in the active selection"},
      {ElementType::filter, u"Milestones", u"\"Milestone\""},
      {ElementType::dataTableField, u"Duration", u"is used in several specifications"},
      {ElementType::calendar, u"Nights", u""},
  };
  for (const auto& c : cases) {
    KlBAElementUsageCheckAndBreakDescriptor check;
    check.elementType = c.type;
    check.name = c.name;
    check.ownerName = u"Maindata";
    // Emptied for each case, so that a hit leaves exactly one message and a miss leaves none.
    plan.view.errors.clear();
    handleRefElementUsage(plan.project(), check, true);
    EXPECT_EQ(check.hit, !c.message.empty()) << toUtf8(c.name);
    ASSERT_EQ(plan.view.errors.size(), check.hit ? 1u : 0u);
    // A miss has no message, so reading the first one below would go past the end.
    if (!check.hit) continue;
    EXPECT_NE(plan.view.errors[0].find(toUtf8(c.message)), std::string::npos)
        << plan.view.errors[0];
  }

  KlBAElementUsageRenameElementDescriptor rename;
  rename.elementType = ElementType::calendar;
  rename.name = u"Standard";
  rename.newName = u"Office";
  handleRefElementUsage(plan.project(), rename);
  EXPECT_EQ(plan.node(u"A").readEntry(PlanField::team), u"Office");
}

}  // namespace
}  // namespace app
