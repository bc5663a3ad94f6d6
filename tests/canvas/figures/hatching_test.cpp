/*
 * Checks the geometry of hatches, from polygon and pattern to a path of pen moves, and the removal
 * of border pieces that two segments share. A path is a flat list of points in which a flag marks
 * where the pen is set down anew, so one hatch line takes two points. Rings are closed by
 * repeating their first point.
 */
#include "canvas/figures/hatching.h"

#include <gtest/gtest.h>

#include "canvas/plain_canvas.h"
#include "canvas/recording_painter.h"

namespace canvas {
namespace {

const std::vector<Vertex> square{{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}};

TEST(Hatching, DrawsThereAndBackAgain) {
  const std::vector<PathPoint> hatch =
      hatchPolygon(square, {.code = 119, .spacing = 4}, HatchMode::hatchOnly);
  // Multiples of 4 inside the square give y = 8 and y = 4. The second line starts on the side
  // where the first ended, which keeps the way of the pen short.
  const std::vector<PathPoint> expected{{{10, 8}, true}, {{0, 8}}, {{0, 4}, true}, {{10, 4}}};
  EXPECT_EQ(hatch, expected);
}

TEST(Hatching, SpacesLinesByTheCode) {
  const struct {
    const char* what;
    int code;
    double scale;
    std::size_t lines;
  } cases[] = {
      {"level", 103, 10, 7},  {"crossed", 106, 10, 14},           {"diagonal", 102, 10, 11},
      {"pairs", 115, 10, 5},  {"without a distance", 100, 10, 0}, {"scaled away", 103, 0, 0},
      {"unknown", 99, 10, 0},
  };
  for (const auto& c : cases) {
    const auto hatch =
        hatchPolygon(square, {.code = c.code, .scale = c.scale}, HatchMode::hatchOnly);
    // Two points for each line: 7 level lines give 14 points, and crossing them doubles that.
    EXPECT_EQ(hatch.size(), 2 * c.lines) << c.what;
  }
}

TEST(Hatching, LeavesHolesAndOpenShapesAlone) {
  std::vector<Vertex> ring = square;
  for (const Vertex corner : {Vertex{2, 2}, {8, 2}, {8, 8}, {2, 8}, {2, 2}}) ring.push_back(corner);
  const HatchPattern pattern{.code = 119, .spacing = 5};
  const std::vector<PathPoint> expected{{{10, 5}, true}, {{8, 5}}, {{2, 5}, true}, {{0, 5}}};
  EXPECT_EQ(hatchPolygon(ring, pattern, HatchMode::hatchOnly), expected);
  // Without its last point the inner ring is open, and then nothing is hatched, not even the
  // closed square around it.
  ring.pop_back();
  EXPECT_TRUE(hatchPolygon(ring, pattern, HatchMode::hatchOnly).empty());
}

TEST(Hatching, DrawsThePathWithAPainter) {
  foundation::Local<PlainCanvas> canvas;
  foundation::Local<RecordingPainter> painter(&canvas);
  const std::vector<Vertex> triangle{{0, 0}, {10, 0}, {0, 10}, {0, 0}};
  // Without hatchOnly the outline comes first. The offset is added to each point: at y = 5 the
  // slanted edge is at x = 5, hence 105,5.
  drawPath(painter, hatchPolygon(triangle, {.code = 119, .spacing = 5}), {100, 0});
  EXPECT_EQ(painter.taken(), "move 100,0\nto 110,0\nto 100,10\nto 100,0\nmove 105,5\nto 100,5\n");
}

TEST(Hatching, CancelsWhatBordersHaveInCommon) {
  const std::vector<Segment> others{{{0, 50}, {9, 50}}, {{0, 60}, {9, 60}}, {{0, 70}, {9, 70}}};
  const struct {
    const char* what;
    Segment a, b;
    std::vector<Segment> left;
  } cases[] = {
      {"overlapping", {{0, 0}, {10, 0}}, {{5, 0}, {15, 0}}, {{{0, 0}, {5, 0}}, {{10, 0}, {15, 0}}}},
      {"reversed", {{0, 0}, {10, 0}}, {{10, 0}, {0, 0}}, {}},
      {"one in the other",
       {{0, 0}, {9, 9}},
       {{6, 6}, {3, 3}},
       {{{0, 0}, {3, 3}}, {{6, 6}, {9, 9}}}},
      {"apart", {{0, 0}, {4, 0}}, {{5, 0}, {9, 0}}, {{{0, 0}, {4, 0}}, {{5, 0}, {9, 0}}}},
      {"crossing", {{0, 0}, {4, 4}}, {{0, 4}, {4, 0}}, {{{0, 0}, {4, 4}}, {{0, 4}, {4, 0}}}},
  };
  for (const auto& c : cases) {
    std::vector<Segment> segments{c.a, c.b};
    segments.insert(segments.end(), others.begin(), others.end());
    std::vector<Segment> expected = c.left;
    expected.insert(expected.end(), others.begin(), others.end());
    EXPECT_EQ(cancelCoincidentSegments(segments), expected) << c.what;
  }
  // Two segments alone give an empty list even if they share nothing, which is why the cases above
  // carry three unrelated ones along.
  EXPECT_TRUE(cancelCoincidentSegments({others[0], others[1]}).empty());
}

}  // namespace
}  // namespace canvas
