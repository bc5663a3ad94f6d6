/*
 * Tests the dialog for grouping and sorting nodes. A Planner has a small plan of teams and records
 * steps, which are played when open() shows the dialog; its result tells whether anything was
 * changed. A list of changes is run twice, once with Cancel, which must leave no trace, and once
 * with OK, where the picture must equal that of a new control with the same configuration and
 * file. Single tests cover refusals, changes by the program meanwhile and the default direction of
 * sorting.
 */
#include <gtest/gtest.h>

#include "app/grouping/levels/level.h"
#include "app/model/chart/bar_chart.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"
#include "ui/elements/grouping/edited_grouping.h"
#include "ui/elements/grouping/levels.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;
using controls::TextView;

// The tables of the dialog.
enum Table { kOutline, kLevels, kNodeRows };

// Four nodes with "Masons" twice, "Carpenters" once and one node without a team, which makes three
// groups by team. The codes put "Walls" and "Roof" below "House".
YcGantt teams(const YcConfigurationStorage& storage = testLook()) {
  YcGantt chart(storage);
  chart.SetVisibleProjectStart(march(-3));
  chart.SetVisibleProjectEnd(march(40));
  chart.SetSize(1000, 400);
  const struct {
    const char *name, *code, *team;
  } nodes[] = {{"House", "1", ""},
               {"Walls", "1.1", "Masons"},
               {"Roof", "1.2", "Carpenters"},
               {"Garden", "2", "Masons"}};
  int day = 1;
  for (const auto& [name, code, team] : nodes) {
    // The day serves as ID and as start: "House" is node 1 from 1 to 6 March, "Walls" node 2 from
    // 2 to 7 March.
    chart.InsertNodeRecord(
        {std::to_string(day), name, march(day), march(day + 5), 5, 20, code, team});
    ++day;
  }
  // Comes after the last record, when the chart has all nodes to arrange.
  chart.EndLoading();
  return chart;
}

// Somebody with that dialog.
struct Planner : User {
  explicit Planner(const YcConfigurationStorage& storage = testLook()) : User(teams(storage)) {}

  // Has to stay before the script, which is built from it.
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script script{desktop};

  // Finds the column by its heading and not by a number. The place is worked out when the step is
  // played, so it also fits rows and dialogs that earlier steps have brought up.
  Script& cell(Table table, TextView heading, int row = 0) {
    return script.clickAt(cellUnder(desktop, heading, row, table));
  }
  // The fields are listed by name, so that the team is the last.
  void chooseLast(Table table, TextView heading, int row = 0) {
    cell(table, heading, row).key(Key::f4).key(Key::end).key(Key::enter);
  }
  bool open() { return chart.GroupLevelLayoutCollection().AdminElements(); }
  std::string pictureOfNewControl() {
    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    // The new control gets its configuration first, then the size and the file. The size is that
    // of teams(), since the pictures are compared.
    YcGantt fresh(chart.ConfigurationStorage());
    fresh.SetSize(1000, 400);
    fresh.Open(folder / "plan.csv");
    return fresh.RenderPng();
  }
};

struct Change {
  const char* name;
  // A plain function pointer, so the lambdas in the list must not capture anything.
  void (*make)(Planner& planner);
};
void PrintTo(const Change& change, std::ostream* out) { *out << change.name; }

// A change records its steps but leaves the dialog open, as the tests add Cancel or OK themselves.
// The names become parts of test names, so they have to be unique and without spaces.
const Change kChanges[] = {
    {"Outline",
     [](Planner& planner) {
       planner.script.click(u"On");
       planner.cell(kOutline, u"Summary Bar");
       planner.cell(kOutline, u"Node Separation lines visible");
     }},
    {"SortedGroups",
     [](Planner& planner) {
       planner.script.click(u"On").click(u"Groupwise");
       planner.chooseLast(kLevels, u"Sort groups by ");
       planner.chooseLast(kLevels, u"Sort order ");
     }},
    {"SecondLevel",
     [](Planner& planner) {
       // The added level is the second row of the table, hence row 1 in the two steps below.
       planner.script.click(u"On").click(u"Groupwise").click(u"Add grouping level");
       planner.chooseLast(kLevels, u"Group by ", 1);
       planner.cell(kLevels, u"Create group for empty entry", 1);
     }},
    {"SortedNodesWithoutGroups",
     [](Planner& planner) {
       planner.chooseLast(kNodeRows, u"Sort by 1");
       planner.chooseLast(kNodeRows, u"Sort order 1");
     }},
    {"NewGridForNodes",
     [](Planner& planner) {
       planner.cell(kNodeRows, u"Line grids visible");
       // Space opens the dialog with the grids. The OK in the next line closes that one only, and
       // the outer dialog goes on.
       planner.cell(kNodeRows, u"Line grids").key(Key::space).click(u"Add line grid");
       planner.script.clickAt(cellUnder(planner.desktop, u"Selected")).click(u"OK");
     }},
    {"NoSeparationLines",
     [](Planner& planner) {
       planner.script.click(u"On").click(u"Groupwise");
       // Opens the list of the cell and takes its first entry.
       planner.cell(kLevels, u"Separation line").key(Key::space).key(Key::home).key(Key::enter);
     }},
    {"DateLineForGroups",
     [](Planner& planner) {
       planner.script.click(u"On").click(u"Groupwise");
       planner.cell(kLevels, u"Date lines visible");
       planner.cell(kLevels, u"Date lines").key(Key::space);
       planner.script.clickAt(cellUnder(planner.desktop, u"Selected")).click(u"OK");
     }},
};

// The user only sorts the nodes.
TEST(Grouping, StaysOnWhenTheProgramHasSwitchedItOnMeanwhile) {
  Planner planner;
  YcGantt& chart = planner.chart;
  planner.chooseLast(kNodeRows, u"Sort by 1");
  planner.script.look([&] {
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    chart.GroupNodes(true);
  });
  planner.script.click(u"OK");
  // Nothing has been played yet, so the plan is still without groups. They can only come from the
  // look() step inside open().
  EXPECT_FALSE(chart.GroupCollection().FirstGroup());
  EXPECT_TRUE(planner.open());
  // OK writes the sorting that the user has chosen but must not bring back the state of grouping
  // from when the dialog was opened.
  EXPECT_TRUE(chart.GroupCollection().FirstGroup());
}

// Gets the chart and the script from Planner, so that a change can be given the test itself.
class GroupingChange : public testing::TestWithParam<Change>, public Planner {};
INSTANTIATE_TEST_SUITE_P(, GroupingChange, testing::ValuesIn(kChanges),
                         testing::PrintToStringParamName());

TEST_P(GroupingChange, IsGoneAfterCancel) {
  const Snapshot before = snapshot();
  GetParam().make(*this);
  // Follows the steps of the change, because the order of recording is the order of playing.
  script.click(u"Cancel");
  EXPECT_FALSE(open());
  EXPECT_TRUE(areSame(snapshot(), before));
}

TEST_P(GroupingChange, ShowsAsInANewControlAfterOk) {
  const std::string before = chart.RenderPng();
  GetParam().make(*this);
  script.click(u"OK");
  EXPECT_TRUE(open());
  const std::string after = chart.RenderPng();
  // Makes sure that the change can be seen at all; otherwise the comparison below would prove
  // little.
  EXPECT_TRUE(after != before);
  EXPECT_TRUE(areSame(after, pictureOfNewControl()));
}

TEST(Grouping, GivesNewLooksAlsoToRowsThatAreShown) {
  Planner planner(
      testLookWith("[Table_1_Highlight_5]\nHighlightID=\nFilterName=<NEVER>\n"
                   "[Table_1_Highlight_6]\nHighlightID=\nFilterName=<NEVER>\n"));
  planner.chart.GroupLevelLayoutCollection().Add("Name").SetGroupDataFieldIndex(kName);
  planner.chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  // Grouping is on before the first picture is taken, so the rows are already drawn when the new
  // level arrives.
  planner.chart.GroupNodes(true);
  const std::string before = planner.chart.RenderPng();
  planner.script.click(u"Add grouping level").click(u"OK");
  EXPECT_TRUE(planner.open());
  const std::string after = planner.chart.RenderPng();
  EXPECT_TRUE(after != before);
  EXPECT_TRUE(after == planner.pictureOfNewControl());
}

TEST(Grouping, StaysOpenUntilThereIsSomethingToGroupBy) {
  Planner planner;
  // Hides the only level. OK is then refused and the dialog stays open, until the same click
  // further down shows the level again.
  planner.cell(kLevels, u"Visible");
  planner.script.click(u"On").click(u"Groupwise").click(u"OK").expectMessage(u"has to be visible");
  planner.cell(kLevels, u"Visible");
  planner.script.click(u"OK");
  EXPECT_TRUE(planner.open());
  // One group each for "Masons", "Carpenters" and the node without a team.
  EXPECT_EQ(planner.chart.GroupCollection().Count(), 3);
}

TEST(Grouping, AlwaysHasAGroupForNodesThatNameNone) {
  Planner planner;
  planner.script.click(u"On").click(u"Groupwise");
  // Clicks the box, yet after OK the level must still report that it creates such groups.
  planner.cell(kLevels, u"Create group for empty entry");
  planner.script.click(u"OK");
  EXPECT_TRUE(planner.open());
  const YcGroupLevelLayoutCollection levels = planner.chart.GroupLevelLayoutCollection();
  EXPECT_TRUE(levels.GroupLevelLayoutByIndex(0).CreateGroupsOnEmptyEntry());
}

// As long as a level names it, even if that has not been written yet.
TEST(Grouping, KeepsAGridThatIsUsed) {
  Planner planner;
  planner.cell(kNodeRows, u"Line grids").key(Key::space).click(u"Add line grid");
  planner.script.clickAt(cellUnder(planner.desktop, u"Selected")).click(u"OK");
  // The new grid is chosen in the outer dialog only, which has not been confirmed. Removing it
  // must already be refused there.
  planner.cell(kNodeRows, u"Line grids").key(Key::space).click(u"Remove line grid");
  // The first Cancel leaves the dialog with the grids, the second the one for grouping, so nothing
  // has been changed.
  planner.script.expectMessage(u"\"NewGrid\" is used in").click(u"Cancel").click(u"Cancel");
  EXPECT_FALSE(planner.open());
}

TEST(Grouping, SortsAscendingWithoutADirection) {
  Planner planner;
  app::RyBarChart& model = planner.control().chart();
  const ui::DialogContext dialog{planner.desktop, planner.control().holder()};
  // Builds what the dialog edits without showing a window. The context refers to the dialog data
  // and the model, so both have to outlive it.
  ui::EditContext context(dialog, model);
  ui::EditedGrouping grouping(context);
  grouping.nodeRows.setString(app::RyBarGroupLevelInfo::kSortDirection, u"");
  // Ties the columns to a row of data. The function ignores its index, as there is only one set of
  // settings for the nodes.
  const auto columns = ui::bound<app::RyBarGroupLevelInfo>(
      levelColumns(context, app::ElementType::nodeLevel, grouping.grids),
      [&](int) { return &grouping.nodeRows; });
  const auto direction = std::ranges::find(
      columns, u"Sort order 1", [](const ui::BoundColumn& one) { return one.look.heading; });
  const ui::ColumnCell cell = direction->at(0);
  // Compares the text that the user would see, not the stored value.
  EXPECT_EQ(cell.show(cell.get()), u"Ascending");
}

}  // namespace
}  // namespace gantt
