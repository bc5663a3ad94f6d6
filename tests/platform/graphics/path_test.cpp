/*
 * Asks a path for single points and turns it into polylines, with no drawing in between, so edges
 * and joins can be checked exactly.
 */
#include "platform/graphics/path.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace platform {
namespace {

TEST(Path, ContainsTheSamePointsAsAFilledShapeCovers) {
  Path path;
  path.addRectangle({0, 0, 10, 10});
  // The point (5, 5) lies in both shapes, and an area covered twice counts as a hole.
  path.addEllipse({3, 3, 4, 4});
  const struct {
    const char* what;
    PointF point;
    bool inside;
  } cases[] = {
      {"first corner", {0, 0}, true},    {"right edge", {10, 5}, false},
      {"lower edge", {5, 10}, false},    {"hole", {5, 5}, false},
      {"beside the hole", {2, 5}, true}, {"far away", {5, 1e9}, false},
  };
  for (const auto& c : cases) EXPECT_EQ(path.contains(c.point), c.inside) << c.what;
}

TEST(Path, JoinsWhatIsAddedToOneFigure) {
  Path path;
  path.addLine({0, 0}, {10, 0});
  // The centre is (10, 5) and the radius 5, so 270 degrees is (10, 0), where the line ended, and
  // the arc ends at (15, 5).
  path.addArc({5, 0, 10, 10}, 270, 90);
  path.addLine({15, 20}, {0, 20});
  path.closeFigure();
  path.addLine({30, 30}, {40, 30});

  const std::vector<Polyline> figures = flattened(path);
  ASSERT_EQ(figures.size(), 2u);
  EXPECT_TRUE(figures[0].closed);
  EXPECT_FALSE(figures[1].closed);
  for (const PointF corner : {PointF{0, 0}, {10, 0}, {15, 5}, {15, 20}, {0, 20}}) {
    EXPECT_NE(std::ranges::find(figures[0].points, corner), figures[0].points.end())
        << corner.x << ", " << corner.y;
  }
}

}  // namespace
}  // namespace platform
