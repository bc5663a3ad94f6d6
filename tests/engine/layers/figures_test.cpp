/*
 * Checks the calculations behind the drawing of bars that need no chart: outlines of shapes,
 * overlaps of spans, the sharing of a label's width, and the tint of a marking. Each works on
 * plain values alone, so the tables give inputs and exact results.
 */
#include <gtest/gtest.h>

#include "engine/layers/drawing/bar_shapes.h"
#include "engine/layers/drawing/layer_painter.h"
#include "engine/layers/labels/width_sharing.h"
#include "engine/layers/overlap.h"

namespace engine {
namespace {

TEST(BarShapes, HaveTheseCorners) {
  using enum LayerShape;
  constexpr RectWd rect{1000, 0, 2000, 400};
  // An entry in edges belongs to the side from the point of the same index to the next one, the
  // last closing the figure; 0 marks a side that is not drawn because the bar is open there. A
  // piece {1, 2, 4} shows the stretch from 1 to 2 of 4: the triangle's upper side falls from 0 to
  // 200 over the whole width, so this piece runs from 50 to 100. A total of 0 gives the whole
  // shape.
  const struct {
    const char* what;
    Outline outline;
    std::vector<PointWd> points;  // without the first one again
    std::vector<bool> edges;
  } cases[] = {
      {"tip at the top left",
       outlineOf(triangleTopLeft, rect),
       {{1000, 0}, {2000, 0}, {2000, 400}, {1000, 0}},
       {1, 1, 1, 1}},
      {"tip at the bottom right",
       outlineOf(triangleBottomRight, rect),
       {{1000, 0}, {2000, 400}, {2000, 400}, {1000, 400}},
       {1, 1, 1, 1}},
      {"the second quarter of a triangle",
       outlineOf(triangleRight, rect, {false, false}, {1, 2, 4}),
       {{1000, 50}, {2000, 100}, {2000, 300}, {1000, 350}},
       {1, 0, 1, 0}},
      {"a piece of a bar without width",
       outlineOf(triangleRight, rect, {}, {0, 0, 0}),
       {{1000, 0}, {2000, 200}, {2000, 200}, {1000, 400}},
       {1, 1, 1, 1}},
      {"feet inside",
       outlineOf(summaryBar1, rect),
       {{1000, 0}, {2000, 0}, {2000, 400}, {1800, 200}, {1200, 200}, {1000, 400}},
       {1, 1, 1, 1, 1, 1}},
      {"slanted, open on the right",
       outlineOf(summaryBar2, rect, {true, false}),
       {{800, 0}, {2000, 0}, {2000, 200}, {1100, 200}, {1000, 400}},
       {1, 0, 1, 1, 1}},
      {"narrow pointers, open on the left",
       outlineOf(summaryBar3, rect, {false, true}),
       {{1000, 0}, {2100, 0}, {2100, 200}, {2000, 400}, {1900, 200}, {1000, 200}},
       {1, 1, 1, 1, 1, 0}},
      {"wide pointers on a short bar",
       outlineOf(summaryBar4, {0, 0, 100, 400}),
       {{-50, 0}, {150, 0}, {150, 350}, {100, 400}, {50, 350}, {50, 350}, {0, 400}, {-50, 350}},
       {1, 1, 1, 1, 1, 1, 1, 1}},
  };
  for (const auto& c : cases) {
    const auto points = c.outline.points();
    EXPECT_EQ(points.back(), points.front()) << c.what;
    EXPECT_EQ(std::vector(points.begin(), points.end() - 1), c.points) << c.what;
    EXPECT_EQ(std::vector<bool>(c.outline.edges().begin(), c.outline.edges().end()), c.edges)
        << c.what;
  }
}

// Spans that only touch share nothing, and three spans over one stretch give one overlap, not
// several. The input may be unsorted; an empty span is ignored, and {60, 40} counts as 40 to 60.
TEST(Overlaps, AreWhereTwoOrMoreSpansLie) {
  const struct {
    std::vector<Span> spans, overlaps;
  } cases[] = {
      {{{0, 100}, {50, 150}, {120, 200}}, {{50, 100}, {120, 150}}},
      {{{10, 20}, {20, 30}}, {}},
      {{{30, 40}, {10, 60}, {20, 50}}, {{20, 50}}},
      {{{10, 60}, {30, 30}, {60, 40}}, {{40, 60}}},
  };
  for (const auto& c : cases) EXPECT_EQ(findOverlaps(c.spans), c.overlaps);
}

TEST(WidthSharing, ServesHighPrioritiesAndSymbolsFirst) {
  using enum LabelDistribution;
  const WidthClaim symbol{.natural = 300, .symbol = true}, text{.natural = 400, .least = 350};
  // A claim lists natural width, least width and priority. In the first case the claim of priority
  // 2 gets its 300, and the other two share the remaining 700 as 4 to 5: 311.1 and 388.9, each
  // rounded up. When symbols keep their width, the text gets what they leave, even if that is
  // below its least width of 350.
  const struct {
    const char* what;
    std::vector<WidthClaim> claims;
    int32_t total;
    LabelDistribution mode;
    std::vector<int32_t> widths;
  } cases[] = {
      {"priority",
       {{300, 300, 2}, {400, 400, 1}, {500, 500, 1}},
       1000,
       symbolsKeepWidth,
       {300, 312, 389}},
      {"proportion", {{300}, {400}, {500}}, 1000, symbolsKeepWidth, {250, 334, 417}},
      {"no more than there is", {{300, 300, 2}, {400}}, 200, symbolsKeepWidth, {200, 0}},
      {"symbols keep theirs", {symbol, text, symbol}, 700, symbolsKeepWidth, {300, 100, 300}},
      {"the last symbol goes first", {symbol, text, symbol}, 500, symbolsKeepWidth, {300, 200, 0}},
      {"symbols shrink", {symbol, text, symbol}, 500, symbolsShrink, {150, 200, 150}},
      {"texts first", {symbol, text, symbol}, 700, textsFirst, {300, 400, 0}},
  };
  for (const auto& c : cases) EXPECT_EQ(shareWidth(c.claims, c.total, c.mode), c.widths) << c.what;
}

TEST(Tint, IsAQuarterOwnAndThreeQuartersOfTheLightenedMarkingColour) {
  // The alpha of the own colour, 128, stays as it is. Red fits a marking colour lightened to 170:
  // 200 / 4 + 170 * 3 / 4 = 177.5, cut to 177.
  EXPECT_EQ(tinted(KlColor(128, 200, 100, 0), KlColor(0, 0, 255)), KlColor(128, 177, 152, 191));
}

}  // namespace
}  // namespace engine
