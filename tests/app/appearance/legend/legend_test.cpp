/*
 * Covers the legend and the border areas around a chart, from the layout strings up to the drawn
 * pixels. The layout tests call plain functions with tables of rows and columns. The others use
 * LegendPlan, which loads three records and shows the legend; they then change the settings, call
 * build and read fields of the boxes or count colors in the picture. Every plan also checks at its
 * end that nothing was reported as an error.
 */
#include "app/appearance/legend/legend.h"

#include <gtest/gtest.h>

#include "app/appearance/box.h"
#include "app/appearance/legend/border_area.h"
#include "app/appearance/legend/border_layout.h"
#include "app/model/chart/decoration.h"
#include "app/settings/border/text_plot_data.h"
#include "support/app/chart_fixture.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

// In these strings "/" puts things side by side and "-" puts them below each other. Three items in
// at most two rows need two columns, and the unused fourth place is still laid out; five items in
// two by two leave the fifth without a place. A limit of 0 rows still gives one.
TEST(LegendLayout, FillsRowsAndColumns) {
  using enum LegendStyle;
  const struct {
    int items;
    // Without a value there is no limit in that direction.
    std::optional<int> maxRows, maxColumns;
    LegendStyle style;
    const char* inner;
  } cases[] = {
      {1, 0, {}, textAboveSample, "(($T1-&L1)/$A)"},
      {2, 5, {}, classical, "(&L1/$T1)-(&L2/$T2)-$A"},
      {2, {}, 1, textAboveSample, "$T1-&L1-$T2-&L2"},
      {2, {}, 9, classical, "(&L1/$T1/&L2/$T2)"},
      {3, 2, {}, textAboveSample, "(($T1-&L1)/($T2-&L2)/$A1)-(($T3-&L3)/($T4-&L4)/$A2)"},
      {5, 2, 2, classical, "(&L1/$T1/&L2/$T2/$A1)-(&L3/$T3/&L4/$T4/$A2)"},
  };
  for (const auto& c : cases) {
    const LegendGrid grid = arrangeLegendItems(c.items, c.maxRows, c.maxColumns);
    EXPECT_EQ(toUtf8(makeLegendLayout(grid, c.style, false)),
              "%F1/(%F2-" + std::string(c.inner) + "-%F3)/%F4");
  }
}

// Boxes without content are dropped, and if nothing is left the layout is empty, without even its
// brackets. A left and a right box stay apart by a double slash, as in $a1//$c1, and rows are
// joined by a double dash.
TEST(BorderLayout, SeparatesTheBoxesThatShowSomething) {
  const struct {
    std::vector<BorderRow> rows;
    BorderStyle style;
    const char* layout;
  } cases[] = {
      {{{}, {}}, {}, ""},
      {{{u"", u"($b1-$b2)"}}, {true, false}, "[[%V1/($b1-$b2)/%V2]]"},
      {{{u"($a1)", u"", u"($c1)"}}, {false, true}, "[[$a1//$c1]]"},
      {{{u"$d1"}, {u"$g1", u"$h1", u"$i1"}},
       {true, true},
       "[[($d1/%V1)--($g1//%V4/$h1/%V5//$i1)]]"},
  };
  for (const auto& c : cases) EXPECT_EQ(toUtf8(makeBorderLayout(c.rows, c.style)), c.layout);
}

struct LegendPlan : support::ChartFixture {
  // The changes come last because a later value of the same key wins; that is how a test can turn
  // a layer's VisibleInLegend back to NO.
  explicit LegendPlan(const Text& changes)
      : ChartFixture(
            u"[Settings]\nErrorHandler=1\n[TextPlotBox4]\nContents=LEGEND\n"
            u"[Layer_1]\nVisibleInLegend=YES\n[Layer_2]\nVisibleInLegend=YES\n"
            u"[Layer_3]\nVisibleInLegend=YES\n" +
            changes) {
    // One milestone, one task with the team "red" and one without a team. They are loaded before
    // the legend is shown, since its items depend on what the records display.
    load({{u"M", 3, 3}, {.id = u"A", .team = u"red"}, {.id = u"B"}});
    chart().decoration().showTextPlotLegend();
  }
  // Runs for each plan, so every test here also fails on an unexpected message, even where it
  // checks something else.
  ~LegendPlan() { EXPECT_EQ(view.errors, std::vector<std::string>()); }

  RyTextPlotLegend& area() const { return *chart().decoration().getTextPlotLegend(); }
  std::string items() const {
    std::string all;
    for (const Text& text : area().getLegend()->getItemTexts()) all += toUtf8(text) + ";";
    return all;
  }
};

// Layers of one group share an item with the text of the first. Mapped looks get items of their
// own in the order of the map, so B comes before A, and "Task" stays only while some bar is
// unmapped. Two maps at once join their texts to "red A". A mapped height changes no item.
TEST(Legend, ExplainsTheLayersThatAreShown) {
  const std::pair<TextView, const char*> cases[] = {
      {u"", "Task;Done;Milestone;"},
      {u"[Layer_1]\nLegendgroup=7\nLegendtext=Work\n[Layer_2]\nLegendgroup=7\nLegendtext=Progress",
       "Work;Milestone;"},
      {u"[Layer_2]\nVisibleInLegend=NO\n[Layer_3]\nSymbol=101000", "Task;"},
      {u"[Layer_Highlight_1]\nPatternBackgroundField=7\nPatternBackgroundFieldMap=Teams\n"
       u"[Map_1]\nName=Teams\n1=red,RGB(255,0,0),Late",
       "Task;Late;Done;Milestone;"},
      {u"[Layer_Highlight_1]\nPatternBackgroundField=0\nPatternBackgroundFieldMap=Tasks\n"
       u"[Map_1]\nName=Tasks\n1=B,RGB(0,255,0)\n2=A,RGB(255,0,0)",
       "B;A;Done;Milestone;"},
      {u"[Layer_Highlight_1]\nPatternBackgroundField=7\nPatternBackgroundFieldMap=Teams\n"
       u"FillPatternField=0\nFillPatternFieldMap=Tasks\n"
       u"[Map_1]\nName=Teams\n1=red,RGB(255,0,0)\n"
       u"[Map_2]\nName=Tasks\nType=PatternMap\n1=A,3\n2=B,4",
       "B;red A;Done;Milestone;"},
      {u"[Layer_1]\nHeight=300,400\nHeightField=7\nHeightFieldMap=Sizes\n"
       u"[Map_1]\nName=Sizes\nType=MillimeterMap\n1=red,300",
       "Task;Done;Milestone;"},
  };
  for (const auto& [changes, items] : cases) EXPECT_EQ(LegendPlan(Text(changes)).items(), items);
}

TEST(Legend, IsDrawnBelowTheChartAndCanBeBuiltAgain) {
  LegendPlan plan({});
  const support::Picture with = plan.picture();
  // Updating the chart and showing the legend a second time must replace the old legend; a second
  // one or a shifted one would change the picture.
  plan.chart().update();
  EXPECT_TRUE(areSame(plan.picture(), with));
  plan.chart().decoration().showTextPlotLegend();
  EXPECT_TRUE(areSame(plan.picture(), with));

  plan.chart().decoration().destroyTextPlotLegend();
  const uint32_t gold = support::PlanColor::milestone;
  // The lowest gold with the legend is the milestone's sample, and without it the milestone in the
  // chart, which lies more than 50 pixels higher.
  EXPECT_GT(with.boxOf(gold)->bottom, plan.picture().boxOf(gold)->bottom + 50);
}

// Both colors must be found far down in the picture, so the common sample shows the two layers
// together and not just the first.
TEST(Legend, TheSampleOfAGroupLooksLikeItsBars) {
  LegendPlan plan(u"[Layer_1]\nLegendgroup=7\n[Layer_2]\nLegendgroup=7\nHeight=100");
  const support::Picture picture = plan.picture();
  EXPECT_GT(picture.boxOf(support::PlanColor::done)->bottom, 120);
  EXPECT_GT(picture.boxOf(support::PlanColor::task)->bottom, 120);
}

TEST(BorderArea, ShowsALogoOfTheGivenHeight) {
  // Otherwise the color of the first pixel would count as transparent, and this logo has only that
  // one color.
  LegendPlan plan(u"[GraphicAttributes]\nCHABitmapTransparencyAutoDetect=YC_NO");
  platform::Bitmap logo(8, 8);
  for (int i = 0; i < 64; ++i) logo.setPixel(i % 8, i / 8, 0xFF11CC22);
  plan.holder.defineImageResource(u"logo", &logo);
  RyTextPlotEditData& box = *plan.project().getTextPlotData().getTextPlotEditData(2);
  box.setContents(TextPlotContents::graphics);
  box.setGraphicsFile(u"logo");
  box.setObjectHeight(1270);
  plan.area().build();
  const std::optional<support::Picture::Box> shown = plan.picture().boxOf(0x11CC22);
  ASSERT_TRUE(shown);
  // 1270 hundredths of a millimeter are half an inch, or 48 pixels at 96 to the inch; the 8 leave
  // room for rounding and scaling.
  EXPECT_NEAR(shown->bottom - shown->top, 48, 8);
}

// The graphics box names no file and the second text line is empty, so both vanish from the layout
// and "Third" moves up to a2. The two remaining boxes share 95% of the 10000: 9500 / 2 = 4750
// each.
TEST(BorderArea, ScalesEachRowToTheWidth) {
  LegendPlan plan(
      u"[BarLegend]\nLegendFont=Arial,400,0,10\nMinimalFieldWidth=4000\n"
      u"[TextPlotBox1]\nContents=TEXT\nTextLine1=Plan\nTextLine3=Third\n"
      u"[TextPlotBox2]\nContents=GRAPHICS\n[TextPlotBox3]\nContents=TEXT\nAlignment="
      u"RIGHT\nTextLine1=Page");
  plan.area().build(10000);
  const RyBox& top = plan.area().getBox(BorderSide::top);
  EXPECT_EQ(top.getFormat().get(FormatAttr::layoutDefinition), u"[[($a1-$a2)//$c1]]");
  EXPECT_EQ(top.getFormat().field(u"c1").get(FieldAttr::width), 4750);
  EXPECT_EQ(top.getFormat().field(u"c1").get(FieldAttr::horizontalAlignment),
            HorizontalAlignment::right);
  EXPECT_EQ(top.readEntry(top.getFormat().field(u"a2").get(FieldAttr::dataField)), u"Third");
}

// Of a paper 6000 wide, 5700 can be used: two titles without a size get 2850 each, and beside a
// given 3000 the other gets 2700. A given 7000 does not fit at all; it stays, and the other title
// keeps 16000 as if there were room.
TEST(BorderArea, ObservedSizesStayAndTheOthersShareTheRest) {
  const struct {
    const char* what;
    int given, width;  // of the first title, and of the paper
    int first, second;
  } cases[] = {
      {"there is room", 3000, 20000, 3000, 16000},
      {"neither has a size", 0, 6000, 2850, 2850},
      {"one has a size", 3000, 6000, 3000, 2700},
      {"the size alone is too much", 7000, 6000, 7000, 16000},
  };
  for (const auto& c : cases) {
    LegendPlan plan(
        u"[TextPlotBox]\nUseBoxWidth=YES\n"
        u"[TextPlotBox1]\nContents=TEXT\nTextLine1=Plan\n"
        u"[TextPlotBox3]\nContents=TEXT\nTextLine1=Page");
    // Set before build, which works out the widths. A width of 0 means that none is given, and
    // UseBoxWidth makes the others count.
    plan.project().getTextPlotData().getTextPlotEditData(0)->setObjectWidth(c.given);
    plan.area().build(c.width);
    const GfFormat& titles = plan.area().getBox(BorderSide::top).getFormat();
    EXPECT_EQ(titles.field(u"a1").get(FieldAttr::width), c.first) << c.what;
    EXPECT_EQ(titles.field(u"c1").get(FieldAttr::width), c.second) << c.what;
  }
}

}  // namespace
}  // namespace app
