/*
 * Pulls the sashes between tables, diagram and histogram with a simulated mouse and compares the
 * panes before and after. The charts are built from layout text at 1000 by 400 pixels, so one
 * percent of the width is 10 pixels and the grip points in the strokes hold for that size alone.
 * Strokes expected to work mostly run through checkDrag, which is given the pair of events that
 * belongs to the sash.
 */
#include "app/interaction/lines/sash_ratios.h"
#include "support/interaction/drag_checks.h"

namespace support {
namespace {

using namespace gantt;
using enum YcComponentType;

// The keys belong to [LayoutAttributes] because they follow its header, so other sections go in
// front and have to end with a line break.
User withLayout(const std::string& keys, const std::string& sections = "") {
  User user(testLookWith(sections + "[LayoutAttributes]\n" + keys));
  user.chart.SetSize(1000, 400);
  return user;
}

// checkDrag gets a maker instead of a chart and returns the user as the stroke left it.
User dragTableSash(const std::string& layout, Stroke stroke) {
  return checkDrag([&] { return withLayout(layout); }, stroke, &YcGantt::YcTableWidthResizing,
                   &YcGantt::YcTableWidthResized);
}

TEST(SashRatios, RoundUpUnlessTheyAreToBeExact) {
  using enum app::RatioPrecision;
  // 305 of 1000 pixels are 30.5 percent, which the coarse precision raises to 31.
  EXPECT_EQ(app::tableWidthRatio(305, 1000, wholePercent), 31);
  EXPECT_EQ(app::tableWidthRatio(305, 1000, exact), 30.5);
  EXPECT_EQ(app::histogramHeightRatio(300, 100, wholePercent), 301);
  EXPECT_EQ(app::histogramHeightRatio(300, 100, exact), 300.5);
  // One pixel of 400 is a quarter of a percent and counts as nothing. The next line has no diagram
  // height to divide by and expects the upper limit.
  EXPECT_EQ(app::histogramHeightRatio(1, 400, exact), 0);
  EXPECT_EQ(app::histogramHeightRatio(400, 0, exact), app::kGreatestHeightRatio);
}

TEST(Sashes, TheLeftOneSnapsToAWholePercentAndStaysWithinReach) {
  // The edge starts at 400 and is gripped one pixel beside it. Going 95 pixels left gives 305,
  // which is 30.5 percent: rounded up it becomes 310, with the higher precision it stays 305. A
  // release far outside the window still leaves 20 pixels.
  const struct {
    const char* layout;
    int to;
    int tableEnd;
  } cases[] = {
      {"", 306, 310},
      {"BarUseHigherTableDiagramWidthRatioPrecision=YES", 306, 305},
      {"", -500, 20},
  };
  for (const auto& c : cases) {
    const User user = dragTableSash(c.layout, {{401, 100}, {c.to, 130}});
    EXPECT_EQ(user.chart.ComponentRect(ycListComponent).Right, c.tableEnd) << c.to;
  }
  const User wider = dragTableSash("BarTableDiagramWidthRatio=20", {{202, 20}, {900, 20}});
  EXPECT_EQ(wider.chart.LeftTableDiagramWidthRatio(), 40) << "no wider than its columns";
}

TEST(Sashes, AShortMoveChangesNothing) {
  expectNoChange(withLayout(""), {{401, 100}, {396, 100}}, &YcGantt::YcTableWidthResizing);
  // This way is long enough, but the table already has the 40 percent at which its columns end.
  expectNoChange(withLayout(""), {{401, 100}, {600, 100}}, &YcGantt::YcTableWidthResizing);
}

TEST(Sashes, TheRightTableGrowsToTheLeft) {
  // At 20 percent the right table begins at 800, so 100 pixels to the left make it 30 percent and
  // 700.
  const User user = dragTableSash("BarRightList=YES\nBarRightTableDiagramWidthRatio=20",
                                  {{798, 100}, {698, 100}});
  EXPECT_EQ(user.chart.ComponentRect(ycRightListComponent).Left, 700);
}

TEST(Sashes, ThatOfTheRightTableCanBeTakenAllAlong) {
  for (const char* const above : {"NO", "YES"}) {
    for (const auto component : {ycTimeScaleComponent, ycDiagramComponent, ycHistogramComponent}) {
      User user = withLayout(
          "BarRightList=YES\nBarRightTableDiagramWidthRatio=20\n"
          "BarHistogramAboveDiagram=" +
          std::string(above));
      // The histogram has to be visible before its rectangle is asked for in the next line.
      user.chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
      const int y = user.chart.ComponentRect(component).Top + 5;
      user.drag({798, y}, {698, y});
      EXPECT_EQ(user.chart.ComponentRect(ycRightListComponent).Left, 700) << above;
    }
  }
}

TEST(Sashes, TheHistogramsEdgeFollowsThePointerBelowAndAboveTheDiagram) {
  for (const bool above : {false, true}) {
    const auto make = [&] {
      User user =
          withLayout(above ? "BarHistogramAboveDiagram=YES" : "", "[HISTOGRAM_1]\nEndValue=20\n");
      user.chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
      return user;
    };
    const YcRect before = make().chart.ComponentRect(ycHistogramComponent);
    // The sash lies on the side facing the diagram: under the histogram when that is above, over
    // it otherwise. Pulling away from the histogram therefore enlarges it in both layouts.
    const int y = above ? before.Bottom + 1 : before.Top - 2;
    const User user =
        checkDrag(make, {{600, y}, {600, above ? y + 60 : y - 60}},
                  &YcGantt::YcHistogramsHeightResizing, &YcGantt::YcHistogramsHeightResized);
    EXPECT_NEAR(user.chart.ComponentRect(ycHistogramComponent).Height(), before.Height() + 60, 1);
  }
}

TEST(Sashes, TheHistogramsGetNoMoreRoomThanTheyFill) {
  for (const char* const side : {"", "BarHistogramAboveDiagram=YES"}) {
    // With an end value of 3 the scale is already shown in full, so a pull of 200 pixels may add 2
    // at most.
    User user = withLayout(side, "[HISTOGRAM_1]\nEndValue=3\n");
    user.chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
    const YcRect before = user.chart.ComponentRect(ycHistogramComponent);
    const int y = *side ? before.Bottom + 1 : before.Top - 2;
    user.drag({600, y}, {600, *side ? y + 200 : y - 200});
    EXPECT_NEAR(user.chart.ComponentRect(ycHistogramComponent).Height(), before.Height(), 2);
  }
}

TEST(Sashes, ThatOfTheAdditionalDiagramStoresNothing) {
  User user = withLayout("BarAdditionalDiagram=YES\nBarAdditionalList=YES");
  // The whole storage is kept for comparison, so a key written by the drag would show up wherever
  // it stands.
  const YcConfigurationStorage stored = user.chart.ConfigurationStorage();
  const int top = user.chart.ComponentRect(ycAdditionalListComponent).Top;
  user.drag({600, top - 2}, {600, top - 52});
  EXPECT_EQ(user.chart.ComponentRect(ycAdditionalListComponent).Top, top - 50);
  EXPECT_EQ(user.chart.ConfigurationStorage(), stored);
}

}  // namespace
}  // namespace support
