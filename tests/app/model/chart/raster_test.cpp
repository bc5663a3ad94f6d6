#include <gtest/gtest.h>

#include "app/appearance/tables/table_handler.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/chart_sizes.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/layout_attributes.h"
#include "support/app/chart_fixture.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using enum RyBarChartComponent;
using support::ChartFixture;
using support::PlanColor;
using Texts = std::vector<std::string>;

const std::vector<support::Task> kThreeTasks{{u"A", 1, 4}, {u"B", 4, 6}, {u"C", 8, 13}};
constexpr TextView kWithHistogram =
    u"[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n";

TEST(DiagramRows, LieBetweenTheirDummyRows) {
  const struct {
    Text changes;
    int first;
    int last;
  } cases[] = {
      {u"", 4, 6},
      {u"[LayoutAttributes]\nBarNoOfInitialRows=5", 4, 8},
      {u"[LayoutAttributes]\nBarNoOfInitialRows=0", 4, 6},
      {u"[LayoutAttributes]\nBarTopTitle=YES", 5, 7},
      {u"[LayoutAttributes]\nBarTimeScale=NO\nBarListTitle=NO", 3, 5},
      {Text(kWithHistogram), 4, 6},
      {Text(kWithHistogram) + u"BarHistogramAboveDiagram=YES", 7, 9},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(toUtf8(c.changes));
    ChartFixture plan(c.changes);
    plan.load(kThreeTasks);
    const DiagramRows& rows = plan.chart().rows();
    EXPECT_EQ(rows.getFirstDiagramRow(), c.first);
    EXPECT_EQ(rows.getLastDiagramRow(), c.last);
    EXPECT_EQ(rows.getAllDiagramDummyRow(RyBarDiagramTBLR::top), c.first - 1);
    EXPECT_EQ(rows.getAllDiagramDummyRow(RyBarDiagramTBLR::bottom), c.last + 1);
    EXPECT_EQ(plan.rowOf(u"A"), c.first);
    EXPECT_EQ(plan.rowOf(u"C"), c.first + 2);
    EXPECT_EQ(plan.view.errors, Texts{});
  }
}

TEST(DiagramRows, AreToppedUpAndTrimmedButNeverTakenFromANode) {
  ChartFixture plan(u"[LayoutAttributes]\nBarNoOfInitialRows=5");
  plan.load(kThreeTasks);
  DiagramRows& rows = plan.chart().rows();
  plan.deleteNode(u"A");
  EXPECT_EQ(plan.rows(), (Texts{"B", "C", "", "", ""}));

  plan.chart().getLayoutAttributesData().setBarNoOfInitialRows(1);
  EXPECT_EQ(rows.setDiagramRowsToInitialNo({.remove = false}), 0);
  EXPECT_EQ(rows.setDiagramRowsToInitialNo({.add = false}), -3);
  EXPECT_EQ(rows.deleteDiagramRows(1, 100), 0);
  rows.insertDiagramRows(5, 2);
  rows.topUpRows();
  EXPECT_EQ(plan.rows(), (Texts{"B", "", "", "C"}));
  EXPECT_EQ(rows.getFirstFreeRow(), 8);
}

TEST(Components, StandInStripes) {
  Components components;
  EXPECT_EQ(components.getComponentInStripe(Diagram, StripeEnd::first, Stripe::vertical), None);
  for (const auto component : {TimeScale, Diagram, Histogram, List})
    components.setComponent(component, true);
  EXPECT_EQ(components.getStripeComponents(AdditionalList, Stripe::horizontal),
            (std::vector{AdditionalList, AdditionalDiagram}));
  EXPECT_EQ(components.getComponentInStripe(RightList, StripeEnd::first, Stripe::horizontal), List);
  EXPECT_EQ(components.getComponentInStripe(Diagram, StripeEnd::last, Stripe::vertical), Histogram);
  components.setHistogramsAboveDiagram(true);
  EXPECT_EQ(components.getComponentInStripe(Diagram, StripeEnd::first, Stripe::vertical),
            Histogram);
  EXPECT_EQ(components.getComponentInStripe(Diagram, StripeEnd::last, Stripe::vertical), Diagram);
  EXPECT_EQ(components.getComponentInStripe(TopTitle, StripeEnd::last, Stripe::vertical), None);
}

TEST(ChartAreas, GiveEachComponentItsCells) {
  ChartFixture plan(Text(kWithHistogram) +
                    u"BarRightList=YES\nBarRightListTitle=YES\nBarBottomTimeScale=YES");
  plan.load(kThreeTasks);
  const struct {
    RyBarChartComponent component;
    std::optional<CellArea> area;
    AreaOptions options = {};
  } cases[] = {
      {ListTitle, CellArea{{1, 1}, {4, 1}}},
      {List, CellArea{{1, 2}, {4, 8}}},
      {Diagram, CellArea{{5, 2}, {5, 8}}},
      {Diagram, CellArea{{5, 3}, {5, 7}}, {.wholeDiagram = true}},
      {Diagram, CellArea{{5, 1}, {5, 8}}, {.withTimeScale = true}},
      {RightList, CellArea{{6, 2}, {9, 8}}},
      {BottomTimeScale, CellArea{{5, 9}, {5, 9}}},
      {HistogramVerScale, CellArea{{1, 10}, {4, 12}}},
      {Histogram, CellArea{{5, 10}, {5, 12}}},
      {HistogramHorScaleTitle, std::nullopt},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(plan.chart().areas().getComponentArea(c.component, c.options), c.area)
        << int(c.component);
  }
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(ChartSizes, AreThoseOfTheComponentsThatAreOn) {
  ChartFixture plan;
  plan.load(kThreeTasks);
  const ChartSizes sizes = getChartSizes(plan.chart());
  EXPECT_NEAR(sizes.diagramWidth, 95 * 250, 20);
  EXPECT_NEAR(sizes.diagramHeight, 3 * 600, 8);
  EXPECT_NEAR(sizes.leftTableWidth, 4400 + 1800 + 1800 + 1300, 4);
  EXPECT_NEAR(sizes.timeScaleHeight, 550 + 500, 4);
  EXPECT_EQ(sizes.rightTableWidth + sizes.histogramHeight + sizes.bottomTimeScaleHeight +
                sizes.legendHeight,
            0);
  plan.chart().updates().whileSuspended(
      [&] { EXPECT_EQ(getChartSizes(plan.chart()), ChartSizes{}); });
}

TEST(TableHandler, TablesComeAndGoWithTheirComponents) {
  ChartFixture plan;
  plan.load(kThreeTasks);
  for (const auto component : {RightList, RightListTitle})
    plan.chart().components().setComponent(component, true);
  plan.chart().getTableHandler().updateTable(RyTablePosition::right);
  ChartFixture configured(u"[LayoutAttributes]\nBarRightList=YES\nBarRightListTitle=YES");
  configured.load(kThreeTasks);
  EXPECT_TRUE(areSame(plan.picture(1700), configured.picture(1700)));

  plan.chart().components().setComponent(RightList, false);
  EXPECT_TRUE(plan.chart().getTableHandler().fillTable(RyTablePosition::right));
  plan.chart().getTableHandler().updateTable(RyTablePosition::right);
  EXPECT_FALSE(plan.chart().getTableHandler().fillTable(RyTablePosition::right));
}

TEST(ChartHistograms, NeedTheirScaleAndCanBeSwitchedLater) {
  ChartFixture plan(u"[LayoutAttributes]\nBarHistogram=YES");
  plan.load(kThreeTasks);
  RyBarChart& chart = plan.chart();
  EXPECT_EQ(chart.getHistogramHandler(), nullptr);
  chart.histograms().createHistogram();
  EXPECT_GT(measureChart(chart).histogramHeight, 0);
  chart.histograms().destroyHistogram();
  EXPECT_EQ(measureChart(chart).histogramHeight, 0);
  EXPECT_FALSE(chart.components().hasComponent(HistogramVerScale));
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(ChartAreas, HideTheDiagramAndShowItAgain) {
  ChartFixture shown(kWithHistogram);
  shown.load(kThreeTasks);
  ChartFixture plan(Text(kWithHistogram) + u"BarDiagramVisible=NO");
  plan.load(kThreeTasks);
  EXPECT_FALSE(plan.chart().components().hasComponent(List));
  EXPECT_EQ(plan.picture().count(PlanColor::task), 0);

  plan.chart().areas().showDiagram();
  EXPECT_TRUE(areSame(plan.picture(), shown.picture()));
  plan.chart().areas().hideDiagram();
  EXPECT_EQ(plan.picture().count(PlanColor::task), 0);
  EXPECT_FALSE(plan.chart().getLayoutAttributesData().getBarDiagramVisibleFlag());
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(ChartDecoration, KeepsABoxInTheCornerOfAGrowingDiagram) {
  constexpr uint32_t kMagenta = 0xFF00FF;
  ChartFixture plan(
      u"[BOX_OC_FORMAT_1]\nFormatName=Note\nLayoutString=[[$00]]\nMinFieldWidth=2000\n"
      u"FieldColors=RGB(255,0,255)\nFieldFillPatterns=YC_NO_PATTERN\n"
      u"[BAR_OC_1]\nName=Note\nFormatName=Note\nVisible=YES\n"
      u"Origin=YC_BOTTOM_RIGHT\nRefPoint=YC_BOTTOM_RIGHT");
  const auto bottomInRows = [&] {
    const auto box = plan.picture().boxOf(kMagenta);
    return box ? (box->bottom * 2540 / 96.0 - 1050) / 600 : 0;
  };
  plan.load(kThreeTasks);
  EXPECT_NEAR(bottomInRows(), 3, 0.2);
  plan.load({{u"X"}});
  EXPECT_NEAR(bottomInRows(), 4, 0.2);
  plan.deleteNode(u"X");
  EXPECT_NEAR(bottomInRows(), 3, 0.2);
}

TEST(ChartDecoration, TakesFrameColoursAndSymbolsFromTheConfiguration) {
  ChartFixture plan(
      u"[RylixSettings]\nBarChartBorder=YC_SOLID,2,RGB(255,0,0)\n"
      u"[LayoutAttributes]\nBarPaneAlternateColor=RGB(1,200,3)\n"
      u"[PlusSymbolHighlight]\nHighlightName=Plus\nLineThickness=3");
  plan.load(kThreeTasks);
  EXPECT_EQ(plan.chart().getGfChart().get(ChartAttr::frameLineWidth), 66);
  const auto stripe = plan.picture().boxOf(0x01C803);
  ASSERT_TRUE(stripe);
  EXPECT_NEAR(stripe->bottom - stripe->top, 22, 2) << "the second of three rows";

  const auto lookOf = [&](TreeSymbol kind) {
    return plan.chart().decoration().getPlusMinusSymbol(kind)->get(SymbolAttr::hilite);
  };
  EXPECT_EQ(lookOf(TreeSymbol::plus)->get(HighlightAttr::lineThickness), 3);
  EXPECT_EQ(lookOf(TreeSymbol::minus)->get(HighlightAttr::lineColor), Color::black);
  EXPECT_EQ(lookOf(TreeSymbol::leaf), nullptr);
}

}  // namespace
}  // namespace app
