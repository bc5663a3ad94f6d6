/*
 * Checks tables as they stand beside the diagram of a chart: their place in the grid, the rows of
 * the nodes, widths, shared formats and group titles. Each test builds a chart from a few
 * configuration lines, changes it through the table handler, and then looks at the boxes of the
 * grid or at the whole picture. Several compare with a second chart that started with the final
 * configuration. Rows of nodes may exist only on demand, so asking for one can create it.
 */
#include <gtest/gtest.h>

#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/table_handler.h"
#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/selection/selection.h"
#include "support/app/chart_fixture.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

using enum RyTablePosition;

// A chart with two tasks of the same team and M, which starts and ends at 3 and so passes the
// filter Milestones. The changes follow the section Settings and should open a section of their
// own.
struct TablePlan : support::ChartFixture {
  explicit TablePlan(const Text& changes = {})
      : ChartFixture(u"[Settings]\nErrorHandler=1\n" + changes) {
    load({{.id = u"A", .team = u"red"}, {.id = u"B", .team = u"red"}, {u"M", 3, 3}});
  }
  // Makes a test fail if its chart has reported an error, even where the test doesn't look for
  // one.
  ~TablePlan() { EXPECT_EQ(view.errors, std::vector<std::string>()); }

  RyTableHandler& tables() const { return chart().getTableHandler(); }
  // Returns the pointer itself, so that tests can tell a shared format from an equal one.
  GfFormat* rowFormat(TextView id, RyTablePosition side = left) const {
    return tables().getRowOf(node(id), side)->get(BoxAttr::format);
  }
  // Column and row of the box in the grid of the chart, both counted from 1.
  BandNumbers cellOf(const GfBox* box) const {
    Cell cell(chart().getGfChart());
    if (box) box->fill(BoxAttr::firstPosition, cell);
    return {cell.column(), cell.row()};
  }
  std::vector<int> widths(RyTablePosition side = left) const {
    const InstalledTable& table = *tables().installedAt(side);
    std::vector<int> all;
    for (int i = 0; i < table.getNoOfColumns(); ++i)
      all.push_back(table.getColumnWidthFromChart(i));
    return all;
  }
};

// The background of these rows as one number: 255, 238 and 204 are FF, EE and CC.
constexpr uint32_t kMilestoneRow = 0xFFEECC;
// Number 3 leaves 1 and 2 to the caption and the standard list.
const Text kMilestoneRows =
    u"[Table_1_Highlight_3]\nHighlightName=Milestones\nFilterName=Milestones\n"
    u"FormatName=Milestones\nPatternBackground=RGB(255,238,204)\n"
    u"[Table_1_Format_3]\nFormatName=Milestones\nFields=1\n";

const Text kTeamsAsTree =
    u"[Table_1]\nTreeViewStyle=YES\n[Grouping]\nGroupingOn=YES\n"
    u"[GroupingLevel_1]\nName=Teams\nBarGroupBy=YES:7\nNodesInOneLine=NO\nShowCollapseFields=YES";

TEST(TableInChart, StandsOnBothSidesWithItsCaptionAndRows) {
  TablePlan plan(u"[LayoutAttributes]\nBarRightList=YES\nBarRightListTitle=YES");
  // The table is there already, so installing it again reports false.
  EXPECT_FALSE(plan.tables().installTable(left, TableTitles::top));
  // The left table takes columns 1 to 4 and the diagram column 5, hence the right one begins at 6.
  // Row 1 holds the captions.
  for (const auto& [side, column] : {std::pair(left, 1), {right, 6}}) {
    EXPECT_EQ(plan.widths(side), (std::vector{4400, 1800, 1800, 1300}));
    EXPECT_EQ(plan.cellOf(plan.tables().installedAt(side)->getTableBox(TableBox::header)),
              (BandNumbers{column, 1}));
    EXPECT_EQ(plan.cellOf(plan.tables().getRowOf(plan.node(u"B"), side)),
              (BandNumbers{column, plan.rowOf(u"B")}));
  }
}

TEST(TableInChart, MakesARowThatNobodySeesOnlyWhereItMakesADifference) {
  const struct {
    const char* what;
    Text changes;
    bool made;
  } cases[] = {
      {"a row with room for its texts", u"", false},
      {"a lower one", u"[LayoutAttributes]\nBarRowHeight=100", true},
      {"a text of several lines", u"[Table_1_Format_2]\nFieldMaxNoOfLines=3", true},
      {"a leaf of a tree", kTeamsAsTree, false},
  };
  // A node has a box of its own only if the row would differ from what the grid shows without it,
  // for example because it is lower than its texts need.
  for (const auto& c : cases) {
    TablePlan plan(c.changes);
    EXPECT_EQ(plan.node(u"A").getBandBox(left) != nullptr, c.made) << c.what;
  }

  TablePlan plan;
  // Selecting alone doesn't make the box. getRowOf does, for this node only, and the new row
  // already bears the mark of the selection.
  plan.chart().selection().selectNode(plan.node(u"A"));
  EXPECT_EQ(plan.node(u"A").getBandBox(left), nullptr);
  const RyBandBox* const row = plan.tables().getRowOf(plan.node(u"A"), left);
  EXPECT_EQ(plan.cellOf(row).row, plan.rowOf(u"A"));
  EXPECT_NE(row->get(BoxAttr::markType), MarkType::none);
  EXPECT_EQ(plan.node(u"B").getBandBox(left), nullptr);
  // Measuring needs the boxes, so B gets one as well.
  plan.chart().rows().updateRowMeasures();
  EXPECT_NE(plan.node(u"B").getBandBox(left), nullptr);
}

TEST(TableInChart, ComesBackWithoutRowsThatAreHiddenNow) {
  TablePlan plan(u"[LayoutAttributes]\nBarRightList=YES");
  // The filter changes while the right table is away. When it returns, rows must be made for the
  // nodes visible now, not for those it had before.
  plan.tables().removeTableFromChart(right);
  plan.chart().setDataFilter(u"Milestones");
  plan.tables().installTable(right, TableTitles::none);
  plan.chart().getTableHandler().fillTable(right);
  plan.tables().makeAllRows();
  EXPECT_EQ(plan.node(u"A").getBandBox(right), nullptr);
  EXPECT_NE(plan.node(u"M").getBandBox(right), nullptr);
}

TEST(TableInChart, CanStartWithTheWidthsOfItsCaption) {
  TablePlan plan(
      u"[Table_1]\nStartWithDefaults=YES\n[Table_1_Format_1]\nMinFieldWidth=3000,900,YC_OPTIMIZED");
  // A field gets a margin of 150 on both sides, so 3000 becomes a column of 3300.
  EXPECT_EQ(plan.widths()[0], 3000 + 2 * 150);
  EXPECT_NEAR(plan.widths()[2], 600 + 2 * 150, 100);  // as wide as "End"
  EXPECT_GT(plan.widths()[3], 400 + 2 * 150);         // without a width, as wide as its text too
  // Takes the widths of the chart over into the definition: 900 plus the margins is 1200 for the
  // second column.
  plan.tables().installedAt(left)->readColumnWidthsFromChart();
  EXPECT_EQ(plan.tables().at(0)->getInteractiveColumnWidth(1), 900 + 2 * 150);
}

TEST(TableInChart, RowsThatLookAlikeShareTheirFormat) {
  TablePlan plan(kMilestoneRows +
                 u"[Table_1_Format_2]\nForegroundColorFields=7\nForegroundColorFieldMaps=Teams\n"
                 u"[Map_1]\nName=Teams\n1=red,RGB(255,0,0)");
  // A and B have the same team and therefore the same color from the map, which lets them share
  // one format object.
  EXPECT_EQ(plan.rowFormat(u"A"), plan.rowFormat(u"B"));
  EXPECT_NE(plan.rowFormat(u"A"), plan.rowFormat(u"M"));
  const int oneRow = plan.picture().count(kMilestoneRow);
  EXPECT_GT(oneRow, 0);

  // B now starts and ends at 3 like M and has no team, so it changes over to M's format.
  plan.updateNode(support::Task{u"B", 3, 3});
  EXPECT_EQ(plan.rowFormat(u"B"), plan.rowFormat(u"M"));
  // Two such rows should have about twice the pixels of one. Half as many again is enough to prove
  // the second and leaves room for texts and lines.
  EXPECT_GT(plan.picture().count(kMilestoneRow), oneRow * 3 / 2);
}

TEST(TableInChart, FollowsAChangedDefinition) {
  TablePlan plan(kMilestoneRows);
  const Text changed =
      u"[Table_1_Highlight_3]\nPatternBackground=RGB(1,200,3)\n"
      u"[Table_1_Format_1]\nFieldTexts=What,From,To,%\n";
  // Both changes go straight into the elements, so the chart has to be told afterwards. The result
  // must equal a chart that read the same values at its start.
  RyTable& table = *plan.tables().at(0);
  table.getHighlight(u"Milestones")->setString(RyHighlight::kPatternBackground, u"RGB(1,200,3)");
  table.getStandardCaptionFormat()->setString(RyFormat::kFieldTexts, u"What,From,To,%");
  plan.tables().update();
  plan.tables().installedAt(left)->updateCaption();
  EXPECT_TRUE(areSame(plan.picture(), TablePlan(kMilestoneRows + changed).picture()));
}

TEST(TableInChart, AnotherTableTakesItsPlaceWithItsOwnColumns) {
  const Text narrow = u"[Table_2]\nTableName=Narrow\nInteractiveColumnWidth=2500\n";
  TablePlan plan(narrow);
  plan.tables().setCurrentTableName(left, u"Narrow");
  plan.chart().getTableHandler().updateTable(left);
  // The diagram stands right after the table, in column 2 behind a single column and in column 1
  // without a table.
  EXPECT_EQ(plan.chart().rows().getDiagramColumn(), 2);
  EXPECT_EQ(plan.widths(), std::vector{2500});

  plan.tables().setCurrentTableName(left, u"Standard");
  plan.chart().getTableHandler().updateTable(left);
  EXPECT_TRUE(areSame(plan.picture(), TablePlan().picture()));

  plan.tables().removeTableFromChart(left);
  EXPECT_EQ(plan.chart().rows().getDiagramColumn(), 1);
  EXPECT_EQ(plan.node(u"A").getBandBox(left), nullptr);
}

TEST(TableInChart, GroupRowsShowTheirTitleAndMembersHangBelowThem) {
  TablePlan plan(kTeamsAsTree);
  plan.tables().createLevelAppearances(left, 0);
  plan.tables().update();

  // The field tells by number which entry of the node it shows and which holds its level, so the
  // test reads both through the numbers it finds.
  RyLogicNode& title = *plan.chart().getGroupHandler().getGroups().at(0)->getNode();
  const AspectOf<FieldAttr> field = title.getBandBox(left)->get(BoxAttr::format)->field(u"00");
  EXPECT_EQ(title.getBandBox(left)->readEntry(field.get(FieldAttr::dataField)), u"red");
  EXPECT_TRUE(field.get(FieldAttr::showsTree));
  const int indent = field.get(FieldAttr::levelField);
  EXPECT_EQ(title.readNumberEntry(indent), 1);
  EXPECT_EQ(plan.node(u"A").readNumberEntry(indent), 1);
  // Title and member both have level 1. The offset of -1 in the member's format is what tells
  // their rows apart in the tree.
  EXPECT_EQ(plan.rowFormat(u"A")->field(u"00").get(FieldAttr::levelOffset), -1);
  EXPECT_EQ(plan.rowFormat(u"A")->field(u"00").get(FieldAttr::dataField), support::PlanField::name);
}

}  // namespace
}  // namespace app
