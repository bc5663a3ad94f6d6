/*
 * Strokes a histogram curve with a simulated mouse and reads it back through the chart's own
 * interface. Planner builds a curve of three points, turns a day and a value into a pixel, and
 * finds the point that governs a day. The tests then compare that point, the curve's mark or whole
 * snapshots with what the stroke should have left.
 */
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;

// A capacity of 2 from 1 March, 4 from 8 March and 1 from 15 March; a unit is 20 pixels high.
class Planner : public User {
 public:
  explicit Planner(const std::string& keys)
      : User(testLookWith("[LayoutAttributes]\nBarDiagramHistogramHeightRatio=100\n"
                          "[HISTOGRAM_1]\nEndValue=8\n[HISTOGRAM_1CURVE_1]\n" +
                          keys)) {
    chart.SetSize(1000, 500);
    chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
    curve().SetSource(YcCurveSource::ycSetCurve);
    curve().SetPointsEquidistant(false);
    for (const auto& [day, value] : {std::pair(1, "2"), {8, "4"}, {15, "1"}}) {
      curve().SetValues(march(day), value);
    }
  }

  YcCurve curve() const {
    return chart.HistogramCollection().HistogramByIndex(0).CurveCollection().FirstCurve();
  }
  Point at(int day, double value) {
    const int top = chart.ComponentRect(YcComponentType::ycHistogramComponent).Top;
    // Value 8 lies at the upper edge, so value 4 lies 20 * (8 - 4) = 80 pixels below it.
    return {xOf(march(day)), top + static_cast<int>(20 * (8 - value))};
  }
  // The point that holds on that day, to the nearest day.
  std::pair<DateTime, double> pointOn(int day) const {
    // Asks at noon, so that a point dropped some hours off midnight still counts for its day.
    const auto values = *curve().GetValuesEx(march(day) + std::chrono::hours(12));
    return {std::chrono::round<std::chrono::days>(values.LeftDate), values.LeftValue};
  }
};

TEST(CurvePoints, MoveAsTheirCurveAllows) {
  const struct {
    const char* keys;
    // AddValue=1 draws the curve one higher, so the pointer has to grab 8 March at 5 instead of 4,
    // and the value read back is 7 instead of 6.
    int shownAbove;
    int day;
    double value;
  } cases[] = {
      {"", 0, 8, 6},
      {"MoveCurvePointMode=YC_MOVE_X", 0, 11, 4},
      {"MoveCurvePointMode=YC_MOVE_X_AND_Y", 0, 11, 6},
      {"MoveCurvePointMode=YC_NO", 0, 8, 4},
      {"AddValue=1", 1, 8, 7},
  };
  for (const auto& c : cases) {
    // The result must not depend on the number of moves, nor on live updates, which come with 3.
    for (const int moves : {0, 50, 3}) {
      Planner user(c.keys);
      if (moves == 3) user.useLiveUpdates();
      user.drag(user.at(8, 4 + c.shownAbove), user.at(11, 6.2 + c.shownAbove), {}, moves);
      EXPECT_EQ(user.pointOn(12), std::pair(march(c.day), c.value)) << c.keys << ", " << moves;
    }
  }
}

TEST(CurvePoints, OfAStackedCurveChangeByAsMuchAsThePointerMoves) {
  Planner user("");
  const YcCurve below = user.curve().Histogram().CurveCollection().Copy("Load", "Below");
  below.Clear();
  below.SetValues(march(1), "1");
  user.curve().SetStackReferenceName("Below");
  // The curve's 4 stands on the 1 below, so it is grabbed at 5. Two up makes its own value 6, not
  // 7.
  user.drag(user.at(10, 5), user.at(10, 7));
  EXPECT_EQ(user.pointOn(12), std::pair(march(8), 6.0));

  Planner cumulated("AccumulateValues=YC_YES");
  // The sums are 2, 6 and 7. Lifting 6 to 7 adds 1 to the point's own 4.
  cumulated.drag(cumulated.at(10, 6), cumulated.at(10, 7));
  EXPECT_EQ(cumulated.pointOn(12), std::pair(march(8), 5.0));
}

TEST(CurvePoints, StopAtTheirNeighbours) {
  Planner user("MoveCurvePointMode=YC_MOVE_X");
  user.drag(user.at(8, 4), user.at(22, 4));
  // The point of 8 March is pushed against that of the 15th, so the first one holds until then and
  // the neighbour keeps its value.
  EXPECT_EQ(user.pointOn(14), std::pair(march(1), 2.0));
  EXPECT_EQ(user.pointOn(16), std::pair(march(15), 1.0));
}

TEST(CurvePoints, ACancelledDragLeavesAllAsItWas) {
  for (const bool live : {false, true}) {
    Planner user("MoveCurvePointMode=YC_MOVE_X_AND_Y");
    if (live) user.useLiveUpdates();
    const Snapshot before = user.snapshot();
    user.press(user.at(8, 4));
    user.hover(user.at(11, 6));
    // Only live updates may show before the button is released; the right click has to undo them.
    EXPECT_EQ(user.snapshot() != before, live);
    user.rightClick(user.at(11, 6));
    EXPECT_TRUE(areSame(user.snapshot(), before));
  }
}

TEST(Curves, AClickTogglesTheMarkUnlessItIsRefused) {
  Planner user("");
  user.click(user.at(10, 4));
  EXPECT_TRUE(user.curve().Marked());
  user.chart.YcCurveLeftClicking(
      [](auto& args) { args.ReturnStatus = YcReturnStatus::ycRetStatFalse; });
  user.click(user.at(10, 4));
  EXPECT_TRUE(user.curve().Marked());
  user.chart.YcCurveLeftClicking(nullptr);
  user.click(user.at(10, 4));
  EXPECT_FALSE(user.curve().Marked());
}

TEST(Curves, OnlyTheMarkedOneGetsNewPoints) {
  Planner user("");
  user.chart.SetInteractionMode(YcInteractionMode::ycInsertCurvePoint);
  user.click(user.at(18, 5.8));
  EXPECT_EQ(user.pointOn(19), std::pair(march(15), 1.0));
  user.curve().SetMarked(true);
  user.click(user.at(18, 5.8));
  // In this mode a drag on an existing point must leave it at 4.
  user.drag(user.at(8, 4), user.at(8, 6));
  EXPECT_EQ(user.pointOn(19), std::pair(march(18), 6.0));
  EXPECT_EQ(user.pointOn(9), std::pair(march(8), 4.0));

  const Snapshot before = user.snapshot();
  user.click({900, user.at(18, 3).y});
  EXPECT_NE(user.snapshot(), before) << "it goes on behind the project";
}

}  // namespace
}  // namespace support
