/*
 * Checks the painter pixel by pixel, mostly by drawing on a small picture and comparing it with a
 * text dump, a bitmap built by hand, or single pixels. In the dumps a dot is an empty pixel, '#'
 * the black line, and 'g' and 'r' the two fill colors. Attributes set on a painter stay in force
 * for later calls, so a case sets fill, line or clip first and then draws. Tests that reuse one
 * picture in a loop need it empty again before each round. The last test leaves shapes aside and
 * checks how color indexes become pixel values on two kinds of canvas.
 */
#include "canvas/screen/screen_painter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "canvas/plain_canvas.h"
#include "canvas/screen_picture.h"
#include "foundation/error_code.h"

namespace canvas {
namespace {

using foundation::Local;
using platform::Argb;
using platform::Bitmap;

// Indexes of colors, not colors themselves; pixels show them as 0xFFFF0000 and 0xFF00FF00.
constexpr std::int32_t red = 3, green = 5;
constexpr KlFillAttributes filledWith(std::int32_t color) { return {FillPattern::solid, color}; }

// Slanted lines and corners then take whole pixels.
void drawPlainly(KlPainter& painter) { painter.getCanvas().setOutputType(wmfOutput); }

// Each case draws on a picture of the size of its dump.
struct PixelCase {
  const char* what;
  void (*draw)(KlPainter& painter);
  const char* pixels;
};

// The size of the picture comes from the dump: the first line break gives the width, the number of
// breaks the height. The last row therefore needs its break as well. A dump of five rows with ten
// characters each yields a picture of 10 x 5.
void check(const PixelCase& c) {
  const std::string pixels = c.pixels + 1;  // without the line break that starts the text
  const int width = static_cast<int>(pixels.find('\n'));
  const int height = static_cast<int>(std::ranges::count(pixels, '\n'));
  ScreenPicture picture(width, height);
  c.draw(*picture.painter);
  EXPECT_EQ(picture.taken(), pixels) << c.what;
}

// Compares each set of edges, at four line widths, with rectangles computed here. The world
// coordinates of the box serve as pixels unchanged, so the test relies on a picture with one pixel
// per unit.
TEST(ScreenPainter, EdgesMeetWhatLiesInside) {
  const RectWd box{6, 6, 15, 13};
  ScreenPicture picture(22, 20);
  KlPainter& painter = *picture.painter;
  painter.setFillAttributes(filledWith(red));
  for (const std::int16_t width : {1, 2, 3, 4}) {
    painter.setLineAttributes({width});
    // What the pen covers beside its coordinate.
    const int before = width / 2, behind = width - 1 - before;
    // Counting up in steps of edgeLeft reaches each combination as long as the four edge flags are
    // neighbouring bits and edgeLeft is the lowest.
    for (std::uint32_t edges = edgeLeft; edges <= allEdges; edges += edgeLeft) {
      // The fill and the edges come from separate calls. The insets keep the fill clear of the
      // lines, and noFill keeps the second call from painting over it.
      painter.drawRectWd(box, allInsets);
      painter.drawRectWd(box, edges | noFill);

      Bitmap expected(22, 20);
      // Takes both corners as part of the rectangle, like the painter does, and turns them into a
      // position and a size.
      const auto fill = [&](int x1, int y1, int x2, int y2, Argb color) {
        expected.fill({x1, y1, x2 - x1 + 1, y2 - y1 + 1}, color);
      };
      // The fill starts right behind the line. With width 4 the pen covers two pixels before its
      // coordinate and one behind, so the fill spans columns 6 + 2 = 8 to 15 - 3 = 12.
      fill(box.x1 + behind + 1, box.y1 + behind + 1, box.x2 - before - 1, box.y2 - before - 1,
           0xFFFF0000);
      // An edge that is drawn pushes the ends of its neighbours outwards, so that they close the
      // corner. Without it they stop at the box: at width 3 a lone top edge covers columns 6 to 15
      // in rows 5 to 7.
      const int left = box.x1 - (edges & edgeLeft ? before : 0);
      const int top = box.y1 - (edges & edgeTop ? before : 0);
      const int right = box.x2 + (edges & edgeRight ? behind : 0);
      const int bottom = box.y2 + (edges & edgeBottom ? behind : 0);
      if (edges & edgeLeft) fill(left, top, left + width - 1, bottom, 0xFF000000);
      if (edges & edgeTop) fill(left, top, right, top + width - 1, 0xFF000000);
      if (edges & edgeRight) fill(right - width + 1, top, right, bottom, 0xFF000000);
      if (edges & edgeBottom) fill(left, bottom - width + 1, right, bottom, 0xFF000000);
      // Nothing in the loops clears the picture, so taken() has to leave it empty for the next
      // round.
      EXPECT_EQ(picture.taken(), platform::dump(expected))
          << "width " << width << ", edges " << std::hex << edges;
    }
  }
}

TEST(ScreenPainter, Shapes) {
  const PixelCase cases[] = {
      {"round corners, with and without an outline",
       [](KlPainter& p) {
         drawPlainly(p);
         p.setFillAttributes(filledWith(green));
         // Three boxes with the same corner flags. The third lacks its left and bottom edge, and
         // there just the corner between the two drawn edges is round; the second has no edges at
         // all and is round everywhere.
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
         // Where both sides fall on one column or row, a single line of one pixel remains. Two
         // columns wide, the lines touch and leave no room for a fill.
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
         // Both dotted lines cover columns 1, 2, 6, 7, 11 and 12 although they run in opposite
         // directions. For the thick flat ones the direction does show: from 3 to 9 the ink covers
         // columns 3 to 10, from 9 to 3 columns 2 to 8.
         p.setLineAttributes({1, LineType::dotted});
         p.drawLineDv({1, 0}, {12, 0});
         p.drawLineDv({12, 2}, {1, 2});
         p.setLineAttributes({3, LineType::solid, KlLineAttributes::flat});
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
         // The second argument shifts the line off its coordinate vertically. At y = 3 and width
         // 3, -1 yields rows 1 to 3 and 1 yields rows 3 to 5, so the two share row 3.
         p.setLineAttributes({3});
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
         // The fifth point repeats the first, which closes the square and makes four sides.
         const auto square = [](int x) {
           return std::vector<PointDv>{{x, 1}, {x + 4, 1}, {x + 4, 5}, {x, 5}, {x, 1}};
         };
         p.setFillAttributes(filledWith(green));
         p.drawPolygonDv(square(1));
         p.drawPolygonDv(square(7), noOutline);
         // One entry per side in the order of the points: top, right, bottom, left. The right side
         // is hidden, and the fill does not spread into its column.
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
      {"hatches",
       [](KlPainter& p) {
         // The third value is the color between the lines; -1 leaves those pixels empty, as the
         // second box shows. The diagonal repeats after 8 pixels: row 0 has its green at column 7,
         // and so has row 8.
         p.setFillAttributes({5, green, red});
         p.drawRectDv({0, 0, 8, 8}, 0);
         p.setFillAttributes({2, green, -1});
         p.drawRectDv({10, 0, 18, 8}, 0);
         p.setFillAttributes({2040, green, red});
         p.drawRectDv({20, 0, 28, 8}, 0);
       },
       R"(
rrrrrrrgr.......g...ggggggggg
rrrrrrgrr.......g...rggrrggrr
rrrrrgrrr.......g...ggggggggg
rrrrgrrrr.......g...grrggrrgg
rrrgrrrrr.......g...ggggggggg
rrgrrrrrr.......g...rggrrggrr
rgrrrrrrr.......g...ggggggggg
grrrrrrrg.......g...grrggrrgg
rrrrrrrgr.......g...ggggggggg
)"},
      {"handles outside and inside of the corners, or one at the first; a frame",
       [](KlPainter& p) {
         // Handles here are 6 pixels wide. Outside of the box from 7 to 12 they cover 1 to 6 and
         // 13 to 18; inside of the one from 22 to 36 they cover 22 to 27 and 31 to 36.
         p.setFillAttributes(filledWith(green));
         p.drawMarkingHandlesDv({7, 7, 12, 12}, handlesOutside);
         p.drawMarkingHandlesDv({22, 3, 36, 15}, handlesInside);
         p.drawMarkingHandlesDv({43, 5, 50, 10}, singleHandle);
         // The frame keeps 4 pixels of distance: columns 43 - 4 = 39 to 50 + 4 = 54, rows 1 to 14.
         p.drawMarkingFrameDv({43, 5, 50, 10}, 4);
       },
       R"(
........................................................
.gggggg......gggggg....................################.
.gggggg......gggggg....................#..............#.
.gggggg......gggggg...gggggg...gggggg..#.ggggggg......#.
.gggggg......gggggg...gggggg...gggggg..#.ggggggg......#.
.gggggg......gggggg...gggggg...gggggg..#.ggggggg......#.
.gggggg......gggggg...gggggg...gggggg..#.ggggggg......#.
......................gggggg...gggggg..#.ggggggg......#.
......................gggggg...gggggg..#.ggggggg......#.
.......................................#.ggggggg......#.
......................gggggg...gggggg..#..............#.
......................gggggg...gggggg..#..............#.
......................gggggg...gggggg..#..............#.
.gggggg......gggggg...gggggg...gggggg..#..............#.
.gggggg......gggggg...gggggg...gggggg..################.
.gggggg......gggggg...gggggg...gggggg...................
.gggggg......gggggg.....................................
.gggggg......gggggg.....................................
.gggggg......gggggg.....................................
)"},
      {"overlays: inverted, and inverted again",
       [](KlPainter& p) {
         // The first overlay ends at column 3 and so turns part of the box to 'w' (black inverted)
         // and '?' (green inverted), while empty pixels stay empty. The second box gets the same
         // overlay twice and must look untouched.
         p.setFillAttributes(filledWith(green));
         p.drawRectDv({1, 1, 5, 3}, allEdges);
         p.drawMarkingOverlayDv({0, 0, 3, 4}, 2);
         p.drawRectDv({8, 1, 12, 3}, allEdges);
         p.drawMarkingOverlayDv({7, 0, 12, 4}, 2);
         p.drawMarkingOverlayDv({7, 0, 12, 4}, 2);
       },
       R"(
..............
.www##..#####.
.w??g#..#ggg#.
.www##..#####.
..............
)"},
      {"clips: replaced, cut further, with a hole, given back and gone",
       [](KlPainter& p) {
         const auto fill = [&p](std::int32_t color) {
           p.setFillAttributes(filledWith(color));
           p.drawRectDv({0, 0, 20, 8}, 0);
         };
         // Each call returns the clip that was in force before it, so `before` is the picture's
         // own clip and `whole` the one of this first call.
         const KlPainter::Clip before = p.setClipRect(RectDv{1, 1, 15, 7});
         fill(green);
         const KlPainter::Clip whole = p.setClipRect(RectDv{3, 2, 20, 5});
         // The new rectangle is cut with the current clip, which is why red ends at column 15 and
         // not at 20. The excluded part keeps the green from before.
         p.setClipRect(RectDv{5, 3, 8, 4}, KlPainter::excludeFromClip);
         fill(red);
         // Undoes the cut and the hole in one step, since `whole` was taken before both. Red then
         // fills row 7 between columns 1 and 15.
         p.restoreClip(whole);
         p.drawRectDv({0, 7, 20, 8}, 0);
         p.restoreClip(before);
         p.drawRectDv({17, 0, 17, 8}, 0);
       },
       R"(
.................r.
.ggggggggggggggg.r.
.ggrrrrrrrrrrrrr.r.
.ggrrggggrrrrrrr.r.
.ggrrggggrrrrrrr.r.
.ggrrrrrrrrrrrrr.r.
.ggggggggggggggg.r.
.rrrrrrrrrrrrrrr.r.
.................r.
)"},
  };
  for (const PixelCase& c : cases) check(c);
}

// Looks for gaps between a round outline and its fill, and for fill that leaks out, without a dump
// for each radius. A pixel that is not part of the line must be filled exactly if it lies inside.
TEST(ScreenPainter, RoundFramesAreFilledUpToTheirLine) {
  ScreenPicture picture(40, 30);
  KlPainter& painter = *picture.painter;
  const Bitmap& bitmap = picture.bitmap;
  drawPlainly(painter);
  painter.setFillAttributes(filledWith(green));
  // Walks from the pixel in four directions up to the edge of the bitmap; inside means that black
  // is met in each of them. This holds for the convex shapes drawn here.
  const auto isInside = [&bitmap](int x, int y) {
    const auto hasLine = [&](int dx, int dy) {
      for (int i = x, j = y; bitmap.bounds().contains({i, j}); i += dx, j += dy) {
        if (bitmap.pixel(i, j) == 0xFF000000) return true;
      }
      return false;
    };
    return hasLine(1, 0) && hasLine(-1, 0) && hasLine(0, 1) && hasLine(0, -1);
  };
  for (const std::int16_t width : {1, 2, 3, 4}) {
    painter.setLineAttributes({width});
    for (int radius = 1; radius < 9; ++radius) {
      picture.bitmap.clear(0);
      painter.drawRectDv({5, 5, 34, 19}, allEdges | allCorners, {radius, radius});
      for (int y = 0; y < 30; ++y) {
        for (int x = 0; x < 40; ++x) {
          // Pixels of the line itself belong to neither side.
          if (bitmap.pixel(x, y) == 0xFF000000) continue;
          EXPECT_EQ(bitmap.pixel(x, y) != 0, isInside(x, y))
              << "width " << width << ", radius " << radius << " at " << x << ", " << y;
        }
      }
    }
  }
}

TEST(ScreenPainter, OnlySlantedEdgesOfPolygonsAreSoft) {
  ScreenPicture picture(40, 30);
  KlPainter& painter = *picture.painter;
  // Has a level, a slanted and an upright edge; the last point closes it, as openPolyline is drawn
  // without joining the ends.
  const std::vector<PointDv> triangle{{5, 5}, {34, 5}, {5, 20}, {5, 5}};
  for (const std::int16_t width : {1, 2, 3, 4}) {
    picture.bitmap.clear(0);
    painter.setLineAttributes({width});
    painter.drawPolygonDv(triangle, openPolyline);
    // Soft pixels are neither empty nor fully black, as smoothing leaves them.
    const auto isSoft = [&](int x, int y) {
      const Argb pixel = picture.bitmap.pixel(x, y);
      return pixel != 0 && pixel != 0xFF000000;
    };
    int soft = 0;
    for (int i = 0; i < 30; ++i) {
      // The limit of 9 keeps the slanted edge out of these two checks: it crosses column 12 near
      // row 16 and row 10 near column 24. The sum below runs along the whole of row 10 and so does
      // meet it.
      EXPECT_FALSE(isSoft(12, i) && i < 9) << width << ", " << i;  // across the upper edge
      EXPECT_FALSE(isSoft(i, 10) && i < 9) << width << ", " << i;  // across the left one
      soft += isSoft(i, 10);
    }
    EXPECT_GT(soft, 0) << width;
  }
}

// Links end where they meet the outline of a rounded box.
TEST(ScreenPainter, FindsTheOutlineOfRoundedBoxes) {
  const RectWd box{4, 4, 27, 19};
  // The lower left corner stays square, so that the search has to tell the corners apart.
  const std::uint32_t flags =
      allEdges | noFill | cornerTopLeft | cornerTopRight | cornerBottomRight;
  ScreenPicture picture(32, 24);
  KlPainter& painter = *picture.painter;
  drawPlainly(painter);
  for (const std::int16_t width : {1, 2, 3}) {
    // A radius of 100 exceeds the box of 24 x 16 pixels and has to be limited in the same way for
    // drawing and for searching.
    for (const int radius : {3, 7, 100}) {
      picture.bitmap.clear(0);
      painter.setLineAttributes({width});
      painter.drawRectWd(box, flags, radius);
      // Goes from the border of the box inwards to the first pixel drawn. It has no other end, so
      // the outline must cross its path.
      const auto firstInk = [&](int x, int y, int dx, int dy) {
        while (picture.bitmap.pixel(x, y) == 0) x += dx, y += dy;
        return dx != 0 ? x : y;
      };
      // The point also selects the side: y = 6 is close to the top and 17 to the bottom, x = 6 to
      // the left and 25 to the right. takeX asks for the x coordinate on the outline instead of y.
      const auto found = [&](int x, int y, bool takeX) {
        return painter.getRoundedEdgeCoord({x, y}, takeX, box, flags, radius);
      };
      // To a pixel, so that no gap remains.
      for (int x = box.x1; x <= box.x2; ++x) {
        EXPECT_NEAR(found(x, 6, false), firstInk(x, box.y1, 0, 1), 1) << width << ", " << x;
        EXPECT_NEAR(found(x, 17, false), firstInk(x, box.y2, 0, -1), 1) << width << ", " << x;
      }
      for (int y = box.y1; y <= box.y2; ++y) {
        EXPECT_NEAR(found(6, y, true), firstInk(box.x1, y, 1, 0), 1) << width << ", " << y;
        EXPECT_NEAR(found(25, y, true), firstInk(box.x2, y, -1, 0), 1) << width << ", " << y;
      }
    }
  }
  // Without corner flags the point's own x comes back, 5, and not the 4 of the box.
  EXPECT_EQ(painter.getRoundedEdgeCoord({5, 6}, true, box, allEdges, 3), 5) << "square corners";
}

// Allows each channel, alpha included, to differ by up to 3, as gradients are rounded on their
// way. The channels are compared as int, so a difference may be negative.
bool isNear(Argb a, Argb b) {
  const auto apart = [](int one, int other) { return std::abs(one - other) > 3; };
  return !apart(platform::alphaOf(a), platform::alphaOf(b)) &&
         !apart(platform::redOf(a), platform::redOf(b)) &&
         !apart(platform::greenOf(a), platform::greenOf(b)) &&
         !apart(platform::blueOf(a), platform::blueOf(b));
}

TEST(ScreenPainter, FillsWithColorsGradientsAndHatches) {
  constexpr Argb lime = 0xFF00FF00, crimson = 0xFFFF0000, blue = 0xFF0000FF;
  // For light, 120 is added to each channel of plain, for dark 80 is taken away, both kept within
  // 0 and 255: the blue of 250 becomes 255 and 170.
  constexpr Argb plain = 0xFF0A14FA, light = 0xFF828CFF, dark = 0xFF0000AA;
  constexpr std::int32_t mixed = 17;
  const struct {
    std::uint16_t pattern;
    std::int32_t color;
    Argb first, middle, last;  // from the top to the bottom
  } cases[] = {
      {1, green, lime, lime, lime},
      {1, -1, 0, 0, 0},
      {8, green, crimson, crimson, crimson},
      {40, mixed, light, plain, light},
      {41, mixed, dark, plain, dark},
      {42, mixed, light, plain, dark},
      {43, mixed, dark, plain, light},
      {44, mixed, 0xFF9DA1FD, 0xFF3B43FB, plain},
      {62, green, lime, 0xFF7F8000, crimson},
      {63, green, lime, crimson, blue},
      {64, green, 0, 0, 0},
      {2047, green, 0, 0, 0},
  };
  ScreenPicture picture(10, 240);
  picture.system->setColorAtIndex(mixed, KlColor(10, 20, 250));
  for (const auto& c : cases) {
    picture.painter->setFillAttributes({c.pattern, c.color, red, 2});
    // The same colors at another height show that the gradient starts at the box and not at the
    // picture's edge.
    for (const int top : {0, 40}) {
      picture.bitmap.clear(0);
      picture.painter->drawRectDv({0, top, 9, top + 199}, 0, {});
      const auto at = [&](int row) { return picture.bitmap.pixel(5, top + row); };
      EXPECT_TRUE(isNear(at(0), c.first) && isNear(at(99), c.middle) && isNear(at(199), c.last))
          << c.pattern << std::hex << ": " << at(0) << ' ' << at(99) << ' ' << at(199);
    }
  }

  picture.bitmap.clear(0);
  picture.painter->setFillAttributes({52, green, red});
  picture.painter->drawRectDv({0, 0, 9, 9}, 0, {});
  // The rectangle stretches the gradient over columns -90 to 9. Column 0 is then about nine tenths
  // of the way to red, whereas in the first box it still shows the starting color.
  picture.painter->setFillAttributes({52, green, red}, {-90, 0, 9, 9});
  picture.painter->drawRectDv({0, 10, 9, 19}, 0, {});
  EXPECT_EQ(picture.bitmap.pixel(0, 5), lime);
  EXPECT_GT(platform::redOf(picture.bitmap.pixel(0, 15)), 200) << "a part of a wider gradient";
}

TEST(ScreenPainter, ShowsColorsAsTheCanvasCan) {
  ScreenPicture picture(1, 1);
  // With four values alpha comes first: 100 is the 0x64 in front, 200 the red. With three the
  // color is opaque.
  picture.system->setColorAtIndex(17, KlColor(100, 200, 0, 0));
  picture.system->setColorAtIndex(-1000, KlColor(0, 0, 200));
  const auto onScreen = [&](std::int32_t index) {
    return picture.painter->getArgbForColorIndex(index);
  };
  EXPECT_EQ(onScreen(17), 0x64C80000u);
  EXPECT_EQ(onScreen(-1000), 0xFF0000C8u);
  EXPECT_EQ(onScreen(-1), 0u);
  EXPECT_EQ(foundation::errorOf([&] { onScreen(500); }), 185);

  // Without alpha, and with the colours for printing.
  Local<PlainCanvas> paper(picture.system.get());
  const foundation::Ref<KlScreenPainter> painter = new KlScreenPainter(&paper);
  // Red lies 55 below white, of which 55 * 100 / 255 = 21 remain, so 234 or 0xEA. Green and blue
  // lose the full 100 and end at 155 or 0x9B.
  EXPECT_EQ(painter->getArgbForColorIndex(17), 0xFFEA9B9Bu) << "as it looks on white";
  picture.system->setPrintColorAtIndex(17, KlColor(0, 0, 100));
  picture.system->setPrintColorsFlag(true);
  EXPECT_EQ(painter->getArgbForColorIndex(17), 0xFF000064u);
  // With the colors for printing, an index without a color yields 0, while the screen above raises
  // error 185.
  EXPECT_EQ(painter->getArgbForColorIndex(500), 0u);
}

}  // namespace
}  // namespace canvas
