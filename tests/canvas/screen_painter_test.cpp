/*
 * Draws small figures with the screen painter and compares the pixels with expected pictures. A
 * PixelCase pairs a drawing function with a text dump; check makes a ScreenPicture of the dump's
 * size, passes its painter to the function and compares what taken returns. The edge test computes
 * its pictures instead, filling a second bitmap by plain arithmetic for several pen widths and
 * combinations of edges. Since taken also clears the bitmap, one ScreenPicture serves all rounds
 * of that test.
 */
#include "canvas/screen_painter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "foundation/error_code.h"
#include "plain_canvas.h"
#include "screen_picture.h"

namespace canvas {
namespace {

using platform::Argb;
using platform::Bitmap;

// These are color numbers, not ARGB values: a fill with 3 is expected as 0xFFFF0000 below, and a
// fill with 5 appears as g in the dumps.
constexpr std::int32_t red = 3, green = 5;
constexpr KlFillAttributes filledWith(std::int32_t color) {
  return {KlFillAttributes::solid, color};
}

// Each case draws on a picture of the size of its dump.
struct PixelCase {
  const char* what;
  void (*draw)(KlPainter& painter);
  const char* pixels;
};

void check(const PixelCase& c) {
  const std::string pixels = c.pixels + 1;  // without the line break that starts the text
  // The first line break gives the width and the count of line breaks the height, so the last row
  // must end with a break too. The dump of the box without width gives 10 by 5.
  const int width = static_cast<int>(pixels.find('\n'));
  const int height = static_cast<int>(std::ranges::count(pixels, '\n'));
  ScreenPicture picture(width, height);
  c.draw(*picture.painter);
  EXPECT_EQ(picture.taken(), pixels) << c.what;
}

TEST(ScreenPainter, EdgesMeetWhatLiesInside) {
  const RectWd box{6, 6, 15, 13};
  ScreenPicture picture(22, 20);
  KlPainter& painter = *picture.painter;
  painter.setFillAttributes(filledWith(red));
  for (const std::int16_t width : {1, 2, 3, 4}) {
    // An even pen reaches one pixel further left and up than right and down: width 4 covers 2
    // pixels before its coordinate and 1 behind it, width 3 covers 1 on both sides.
    painter.setLineAttributes({width});
    // What the pen covers beside its coordinate.
    const int before = width / 2, behind = width - 1 - before;
    // Counting up by edgeLeft passes through every combination only as long as edgeLeft is the
    // lowest edge bit and the other three follow it directly.
    for (std::uint32_t edges = edgeLeft; edges <= allEdges; edges += edgeLeft) {
      // The first call fills and leaves room for all four edges without drawing them; the second
      // draws the chosen edges and leaves the fill alone.
      painter.drawRectWd(box, allInsets);
      painter.drawRectWd(box, edges | noFill);

      Bitmap expected(22, 20);
      const auto fill = [&](int x1, int y1, int x2, int y2, Argb color) {
        expected.fill({x1, y1, x2 - x1 + 1, y2 - y1 + 1}, color);
      };
      // With width 4 the left edge covers x 4 to 7 and the right one 13 to 16, so the fill must go
      // from 8 to 12, with neither a gap nor an overlap.
      fill(box.x1 + behind + 1, box.y1 + behind + 1, box.x2 - before - 1, box.y2 - before - 1,
           0xFFFF0000);
      // Edges that meet run to the outer side of their corner; towards a missing edge they end at
      // the box's own coordinate. With width 3 the top edge starts at 5 beside a left edge,
      // otherwise at 6.
      const int left = box.x1 - (edges & edgeLeft ? before : 0);
      const int top = box.y1 - (edges & edgeTop ? before : 0);
      const int right = box.x2 + (edges & edgeRight ? behind : 0);
      const int bottom = box.y2 + (edges & edgeBottom ? behind : 0);
      if (edges & edgeLeft) fill(left, top, left + width - 1, bottom, 0xFF000000);
      if (edges & edgeTop) fill(left, top, right, top + width - 1, 0xFF000000);
      if (edges & edgeRight) fill(right - width + 1, top, right, bottom, 0xFF000000);
      if (edges & edgeBottom) fill(left, bottom - width + 1, right, bottom, 0xFF000000);
      EXPECT_EQ(picture.taken(), platform::dump(expected))
          << "width " << width << ", edges " << std::hex << edges;
    }
  }
}

TEST(ScreenPainter, Shapes) {
  const PixelCase cases[] = {
      {"round corners, with and without an outline",
       [](KlPainter& p) {
         p.setFillAttributes(filledWith(green));
         p.drawRectDv({1, 1, 9, 7}, allEdges | allCorners, {3, 3});
         p.drawRectDv({11, 1, 19, 7}, allCorners, {3, 3});
         p.drawRectDv({21, 1, 29, 7}, edgeTop | edgeRight | allCorners, {3, 3});
       },
       R"(
...............................
...#####.....ggggg...#######...
..#ggggg#...ggggggg..ggggggg#..
.#ggggggg#.ggggggggg.gggggggg#.
.#ggggggg#.ggggggggg.gggggggg#.
.#ggggggg#.ggggggggg.gggggggg#.
..#ggggg#...ggggggg..gggggggg#.
...#####.....ggggg...gggggggg#.
...............................
)"},
      {"a box without width is a line",
       [](KlPainter& p) {
         p.drawRectDv({1, 1, 1, 3}, allEdges, {});
         p.drawRectDv({3, 1, 4, 3}, allEdges, {});
         p.drawRectDv({6, 2, 8, 2}, allEdges, {});
       },
       R"(
..........
.#.##.....
.#.##.###.
.#.##.....
..........
)"},
      {"level and upright lines start their dashes at the same end, and keep their caps",
       [](KlPainter& p) {
         p.setLineAttributes({1, KlLineAttributes::dotted});
         p.drawLineDv({1, 0}, {12, 0});
         p.drawLineDv({12, 2}, {1, 2});
         p.setLineAttributes({3, KlLineAttributes::solid, KlLineAttributes::flat});
         // A flat pen does not cover the same columns in both directions: from 3 to 9 it marks
         // columns 3 to 10, from 9 back to 3 it marks 2 to 8.
         p.drawLineDv({3, 5}, {9, 5});
         p.drawLineDv({9, 9}, {3, 9});
       },
       R"(
.##...##...##.
..............
.##...##...##.
..............
...########...
...########...
...########...
..............
..#######.....
..#######.....
..#######.....
)"},
      {"lines beside their coordinates",
       [](KlPainter& p) {
         p.setLineAttributes({3});
         // With -1 the pen of width 3 lies on rows 1 to 3, with 1 on rows 3 to 5; row 3, the
         // coordinate itself, belongs to both.
         p.setLineAlignmentDirections(0, -1);
         p.drawPolygonDv(std::vector<PointDv>{{1, 3}, {5, 3}}, openPolyline);
         p.setLineAlignmentDirections(0, 1);
         p.drawPolygonDv(std::vector<PointDv>{{8, 3}, {12, 3}}, openPolyline);
       },
       R"(
..............
#######.......
#######.......
##############
.......#######
.......#######
..............
)"},
      {"polygons: closed, filled only, with hidden edges",
       [](KlPainter& p) {
         const auto square = [](int x) {
           return std::vector<PointDv>{{x, 1}, {x + 4, 1}, {x + 4, 5}, {x, 5}, {x, 1}};
         };
         p.setFillAttributes(filledWith(green));
         p.drawPolygonDv(square(1));
         p.drawPolygonDv(square(7), noOutline);
         // One flag for each side, in the order of the points. The second side runs from (17, 1)
         // to (17, 5), so column 17 stays empty in rows 2 to 4.
         const bool edges[] = {true, false, true, true};
         p.drawPolygonDv(square(13), 0, edges);
       },
       R"(
...................
.#####.gggg..#####.
.#ggg#.gggg..#ggg..
.#ggg#.gggg..#ggg..
.#ggg#.gggg..#ggg..
.#####.gggg..#####.
...................
)"},
  };
  for (const PixelCase& c : cases) check(c);
}

}  // namespace
}  // namespace canvas
