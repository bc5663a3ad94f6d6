/*
 * Checks the geometry of curves: how points become an outline, how narrow dips are bridged, how
 * the area between a curve and a reference falls into pieces, and which segment lies near a
 * position. lineOf makes outlines from points for the first three. The fill is tested by worked
 * cases and then by random pairs of lines, whose pieces areaOf measures by sign and sum.
 */
#include "engine/scales/curves/curve_shape.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ostream>
#include <random>

#include "points.h"

namespace engine {

// Stands outside the unnamed namespace so that GoogleTest can find it by the type of its argument
// and print coordinates when outlines differ.
std::ostream& operator<<(std::ostream& out, const Vertex& vertex) {
  return out << '(' << vertex.x << ", " << vertex.y << ')';
}

namespace {

Polyline lineOf(const Course& course, CurveKind kind) {
  return outlineInValues({pointsOf(course), kind});
}

// Positive where the first part of the polygon lies above the second one.
double areaOf(const Polyline& polygon) {
  // Edges to the right add the trapezoid below them, edges to the left take it away. The edge from
  // the last vertex to the first is not added, so a polygon has to repeat its first vertex or end
  // at the x where it began.
  double area = 0;
  for (std::size_t i = 1; i < polygon.size(); ++i) {
    area += (polygon[i].x - polygon[i - 1].x) * (polygon[i].y + polygon[i - 1].y) / 2;
  }
  return area;
}

TEST(CurveOutline, DependsOnTheKind) {
  // Half-way between 10 and 21 is 15, rounded down. A step between equal values keeps both its
  // vertices, so (5, 1) stands twice.
  const Course course{{0, 1}, {10, 1}, {21, 3}};
  EXPECT_EQ(lineOf(course, CurveKind::line), (Polyline{{0, 1}, {10, 1}, {21, 3}}));
  EXPECT_EQ(lineOf(course, CurveKind::capacity), (Polyline{{0, 1}, {10, 1}, {21, 1}, {21, 3}}));
  EXPECT_EQ(lineOf(course, CurveKind::step),
            (Polyline{{0, 1}, {5, 1}, {5, 1}, {15, 1}, {15, 3}, {21, 3}}));
}

TEST(CurveOutline, PassesOverNarrowDips) {
  // A dip has to be narrower than 5: one from 10 to 14 goes, one from 10 to 15 stays. It is filled
  // up to the lower of its two sides, so 2, 0, 1 becomes 2, 1. In a dip that is 6 wide the inner
  // one, 4 wide, still goes. Peaks stay however narrow they are.
  const struct {
    const char* what;
    Course steps, passed;
  } cases[] = {
      {"a night", {{0, 2}, {10, 0}, {14, 2}, {30, 0}}, {{0, 2}, {30, 0}}},
      {"a weekend", {{0, 2}, {10, 0}, {15, 2}, {30, 0}}, {{0, 2}, {10, 0}, {15, 2}, {30, 0}}},
      {"less work afterwards", {{0, 2}, {10, 0}, {14, 1}, {30, 0}}, {{0, 2}, {10, 1}, {30, 0}}},
      {"more work afterwards", {{0, 1}, {10, 0}, {14, 2}, {30, 0}}, {{0, 1}, {14, 2}, {30, 0}}},
      {"a dip in a dip", {{0, 3}, {10, 1}, {11, 0}, {12, 1}, {14, 3}, {30, 0}}, {{0, 3}, {30, 0}}},
      {"too wide in all",
       {{0, 3}, {10, 1}, {12, 0}, {14, 1}, {16, 3}, {30, 0}},
       {{0, 3}, {10, 1}, {16, 3}, {30, 0}}},
      {"a peak", {{0, 0}, {10, 5}, {11, 0}, {30, 0}}, {{0, 0}, {10, 5}, {11, 0}, {30, 0}}},
  };
  for (const auto& [what, steps, passed] : cases) {
    EXPECT_EQ(withoutNarrowDips(lineOf(steps, CurveKind::capacity), 5),
              lineOf(passed, CurveKind::capacity))
        << what;
  }
  EXPECT_EQ(withoutNarrowDips({}, 5), Polyline());
}

TEST(CurveFill, FindsWhereTheCurveIsAbove) {
  using enum CurveKind;
  // The overloads are pairs of entry and exit. The peak rises 10 in 100 and so crosses 4 at 40 and
  // 160. A corner touched from below gives no piece, one touched from above ends a piece and
  // begins another. Only the time that both lines cover counts: from 10 to 30, where the reference
  // has reached 3.
  const struct {
    const char* what;
    Polyline curve, reference, overloads;
  } cases[] = {
      {"staircases",
       lineOf({{0, 2}, {10, 6}, {20, 3}, {30, 7}, {40, 0}}, capacity),
       lineOf({{0, 4}, {25, 5}, {40, 5}}, capacity),
       {{10, 4}, {20, 4}, {30, 5}, {40, 5}}},
      {"a peak", {{0, 0}, {100, 10}, {200, 0}}, {{0, 4}, {200, 4}}, {{40, 4}, {160, 4}}},
      {"both step at once",
       lineOf({{0, 3}, {10, 9}, {20, 9}}, capacity),
       lineOf({{0, 2}, {10, 8}, {20, 8}}, capacity),
       {{0, 2}, {20, 8}}},
      {"the reference drops below it",
       {{0, 3}, {20, 3}},
       lineOf({{0, 5}, {10, 1}, {20, 1}}, capacity),
       {{10, 3}, {20, 1}}},
      {"a shared corner", {{0, 0}, {10, 5}, {20, 0}}, {{0, 9}, {10, 5}, {20, 9}}, {}},
      {"a touch parts two",
       {{0, 9}, {10, 5}, {20, 9}},
       {{0, 5}, {20, 5}},
       {{0, 5}, {10, 5}, {10, 5}, {20, 5}}},
      {"only where both are", {{0, 9}, {30, 9}}, {{10, 1}, {50, 5}}, {{10, 1}, {30, 3}}},
      {"apart", {{0, 9}, {10, 9}}, {{10, 1}, {20, 1}}, {}},
  };
  for (const auto& c : cases) {
    Polyline ends;
    for (const FillPiece& piece : fillPieces(c.curve, c.reference)) {
      if (piece.isAbove) ends.insert(ends.end(), {piece.entry, piece.exit});
    }
    EXPECT_EQ(ends, c.overloads) << c.what;
  }
}

TEST(CurveFill, PiecesLieOnTheirSideAndMakeUpTheWhole) {
  std::mt19937 random(3);
  const auto anyLine = [&] {
    Course course;
    // Small ranges make equal times, shared corners and touching lines frequent, which are the
    // hard cases.
    for (Seconds time = random() % 8; course.size() < 7; time += random() % 5) {
      course.emplace_back(time, random() % 4);
    }
    // Needs the three kinds to have consecutive numbers, with line as the lowest.
    return lineOf(course, CurveKind(int(CurveKind::line) + random() % 3));
  };
  for (int round = 0; round < 3000; ++round) {
    const Polyline curve = anyLine();
    const Polyline reference = anyLine();
    double sum = 0;
    for (const FillPiece& piece : fillPieces(curve, reference)) {
      ASSERT_EQ(areaOf(piece.polygon) > 0, piece.isAbove) << round;
      sum += areaOf(piece.polygon);
    }
    // The areas are signed, so the sum also shows gaps and overlaps between pieces.
    ASSERT_NEAR(sum, areaOf(wholeArea(curve, reference)), 1e-9) << round;
  }
}

TEST(CurveHit, IsNearASegment) {
  const PointWd line[] = {{0, 0}, {1000, 0}, {2000, 1000}};
  const auto hit = [&](int32_t x, int32_t y, int32_t size = 10) {
    return findHitSegment(line, widened({x, y, x, y}, size / 2));
  };
  // With a box of 10 the reach ends at 75 from the line; a box of 200 is still hit at 190.
  EXPECT_EQ(hit(500, 75), 0u);
  EXPECT_EQ(hit(500, 76), std::nullopt);
  EXPECT_EQ(hit(500, 190, 200), 0u);
  // The line has y = 550 at x = 1550, so the position is 100 off vertically but only about 71 at
  // right angles, and that is what counts.
  EXPECT_EQ(hit(1550, 450), 1u);
  EXPECT_EQ(hit(1560, 440), std::nullopt);
}

}  // namespace
}  // namespace engine
