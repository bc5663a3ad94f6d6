/*
 * Draws lines, outlines, fills, hatches and gradients on small bitmaps and checks which pixels
 * they reach. Exact shapes are compared with text dumps, in which a dot is an empty pixel; `check`
 * derives the bitmap's size from the expected dump, draws the case and dumps the result. Where a
 * dump would say too little, the tests use the box of a colour, the sum of the ink, or a second
 * drawing that must cover the same pixels. The last tests feed in unusable and very large numbers.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <string>

#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

// Each case draws on a bitmap of the size of its dump.
struct PixelCase {
  const char* what;
  void (*draw)(Graphics& graphics);
  const char* pixels;
};

void check(const PixelCase& c) {
  const std::string pixels = c.pixels + 1;  // without the line break that starts the text
  // The first line gives the width and the number of line breaks the height, so the last line of a
  // dump needs its break, too.
  const int width = static_cast<int>(pixels.find('\n'));
  const int height = static_cast<int>(std::ranges::count(pixels, '\n'));
  Bitmap bitmap(width, height);
  RasterGraphics graphics(bitmap);
  c.draw(graphics);
  EXPECT_EQ(dump(bitmap), pixels) << c.what;
}

TEST(RasterShapes, OutlinesMeetTheFillAtEveryWidth) {
  // The outline is given one pixel less than the fill, because it runs through the corner pixels
  // at both ends. A pen of width w reaches w / 2 pixels up and left and (w - 1) / 2 down and
  // right, both rounded down: width 4 gives 2 and 1, so the box starts at 8 and its ten columns
  // become 13.
  const struct {
    double width;
    Rect box;
  } cases[] = {{1, {10, 10, 10, 5}}, {2, {9, 9, 11, 6}}, {3, {9, 9, 12, 7}}, {4, {8, 8, 13, 8}}};
  for (const auto& c : cases) {
    Bitmap bitmap(30, 30);
    RasterGraphics graphics(bitmap);
    graphics.fillRectangle(red, {10, 10, 10, 5});
    EXPECT_EQ(boxOf(bitmap, red), (Rect{10, 10, 10, 5}));
    graphics.drawRectangle({.color = black, .width = c.width}, {10, 10, 9, 4});
    EXPECT_EQ(boxOf(bitmap, black), c.box) << c.width;
    // An empty pixel inside the outer edge would be a gap between outline and fill.
    EXPECT_EQ(dump(bitmap, c.box).find('.'), std::string::npos) << c.width;
  }
}

TEST(RasterShapes, LinesAndPolygons) {
  const PixelCase cases[] = {
      {"one-pixel lines include both ends, whatever the cap and direction",
       [](Graphics& g) {
         g.drawLine({.startCap = Cap::flat, .endCap = Cap::round}, {1, 0}, {6, 0});
         g.drawLine({.startCap = Cap::square}, {6, 1}, {1, 1});
         g.drawLine({}, {1, 2}, {1, 2});
         g.drawLine({}, {6, 5}, {3, 2});
         // A width of 0 still draws a line of one pixel.
         g.drawLine({.width = 0}, {0, 5}, {0, 4});
       },
       R"(
.######.
.######.
.#.#....
....#...
#....#..
#.....#.
)"},
      {"caps of wide lines",
       [](Graphics& g) {
         // Unlike one-pixel lines, wide ones leave out their end: 3 to 7 covers the four columns 3
         // to 6. A square cap adds half the width, 1.5 pixels, which brings in column 2 at the
         // start; with caps at both ends the line covers columns 2 to 8.
         g.drawLine({.width = 3}, {3, 1}, {7, 1});
         g.drawLine({.width = 3, .startCap = Cap::square}, {3, 5}, {7, 5});
         g.drawLine({.width = 3, .startCap = Cap::square, .endCap = Cap::square}, {7, 9}, {3, 9});
       },
       R"(
...####...
...####...
...####...
..........
..#####...
..#####...
..#####...
..........
..#######.
..#######.
..#######.
)"},
      {"dashes count from the first pixel on, in both directions, anew for each line",
       [](Graphics& g) {
         // The line has 12 pixels, two periods of 5 and one more dash of 2, so it looks the same
         // from either end. An offset of 1 leaves one pixel of the first dash, and the next dash
         // starts at 5 instead of 6.
         const Pen pen{.dashes = {2, 3}};
         g.drawLine(pen, {1, 0}, {12, 0});
         g.drawLine(pen, {12, 1}, {1, 1});
         g.drawLine({.dashes = {2, 3}, .dashOffset = 1}, {1, 2}, {12, 2});
       },
       R"(
.##...##...##.
.##...##...##.
.#...##...##..
)"},
      {"dashes in pen widths, with caps at the ends of the line only",
       [](Graphics& g) {
         // With a width of 2 the dashes are 4 pixels long and the gaps 2. The caps add column 1 at
         // the start and column 17 at the end; the dashes in between stay at 4, from 8 to 11.
         g.drawLine({.width = 2, .startCap = Cap::square, .endCap = Cap::square, .dashes = {2, 1}},
                    {2, 1}, {17, 1});
       },
       R"(
.#####..####..####.
.#####..####..####.
)"},
      {"a polygon is filled up to its outline",
       [](Graphics& g) {
         const std::array<PointF, 4> diamond{{{4, 0}, {8, 4}, {4, 8}, {0, 4}}};
         g.fillPolygon(green, diamond);
         g.drawPolygon({}, diamond);
       },
       R"(
....#....
...#g#...
..#ggg#..
.#ggggg#.
#ggggggg#
.#ggggg#.
..#ggg#..
...#g#...
....#....
)"},
      {"overlapping figures leave a hole",
       [](Graphics& g) {
         // The area that both rectangles cover counts as outside.
         Path path;
         path.addRectangle({0, 0, 6, 4});
         path.addRectangle({2, 1, 2, 2});
         g.fillPath(red, path);
       },
       R"(
rrrrrr
rr..rr
rr..rr
rrrrrr
)"},
  };
  for (const PixelCase& c : cases) check(c);
}

TEST(RasterShapes, MirroredDrawingIsTheMirrorImage) {
  const auto draw = [](Graphics& graphics) {
    const std::array<PointF, 3> triangle{{{3, 3}, {18, 3}, {3, 11}}};
    graphics.clipTo({2, 2, 30, 20});
    graphics.fillPolygon(green, triangle);
    // Even widths have one pixel more on one side, and mirroring must move it to the other side.
    for (int width = 1; width <= 4; ++width) {
      graphics.drawRectangle({.width = 1.0 * width}, {20.0 - width, 5, 9, 4});
      graphics.drawLine({.color = red, .width = 1.0 * width, .dashes = {2, 1}},
                        {0, 12.0 + 3 * width}, {30, 12.0 + 3 * width});
    }
    graphics.fillRectangle(red, {22, 1, 5, 3});
  };
  Bitmap plain(40, 30), mirrored(40, 30);
  RasterGraphics graphics(plain), other(mirrored);
  draw(graphics);
  // Coordinates number the pixels, so the mirror is 39 - x, not 40 - x: column 0 goes to 39, the
  // last of 40.
  other.translate(39, 0);
  other.scale(-1, 1);
  draw(other);
  EXPECT_EQ(other.clipBounds(), (RectF{2, 2, 30, 20}));
  for (int y = 0; y < 30; ++y) {
    std::reverse(mirrored.row(y), mirrored.row(y) + 40);
  }
  EXPECT_EQ(dump(plain), dump(mirrored));
}

// Opaque bars and thin lines are filled pixel by pixel, translucent ones by Cairo.
TEST(RasterShapes, CoverTheSamePixelsInEveryColor) {
  // The lowest bit of `turn` mirrors and turn / 2 counts quarter turns, so 0 to 7 are the eight
  // ways to lay the picture on the pixel grid. A pixel counts as covered when it is not zero,
  // whatever its colour.
  const auto covered = [](Argb color, int turn, double first, double second, const Dashes& dashes) {
    Bitmap bitmap(30, 30);
    RasterGraphics graphics(bitmap);
    graphics.translate(15, 15);
    graphics.scale(turn % 2 == 0 ? 1 : -1, 1);
    graphics.setTransform(graphics.transform() * Matrix::rotation(90 * (turn / 2)));
    const Pen pen{.color = color, .dashes = dashes, .dashOffset = 1};
    graphics.fillRectangle(color, {first, -14, second - first, 3});
    graphics.drawRectangle({.color = color}, {first, -9, second - first, 4});
    graphics.drawLine(pen, {first, -2}, {second, -2});
    graphics.drawLine(pen, {second, 1}, {first, 1});
    graphics.clipTo({-8, 2, 14, 9});
    graphics.clipTo({-2, 3, 2, 5}, Combine::exclude);
    const std::array<PointF, 4> steps{{{first, 4}, {0, 4}, {0, 7}, {second, 7}}};
    graphics.drawLines({.color = color}, steps);
    std::string pixels;
    for (int y = 0; y < 30; ++y) {
      for (int x = 0; x < 30; ++x) pixels += bitmap.pixel(x, y) == 0 ? '.' : '#';
      pixels += '\n';
    }
    return pixels;
  };
  for (int turn = 0; turn < 8; ++turn) {
    // The starts lie far outside the bitmap, on a whole number and between two; the end at 9.5 is
    // halfway. Alpha 0xFE is one short of opaque, enough to take the other way of drawing.
    for (const double first : {-1e6, -12.0, -3.75}) {
      for (const Dashes& dashes : {Dashes(), Dashes{2, 3}, Dashes{5, 1, 2}}) {
        EXPECT_EQ(covered(black, turn, first, 9.5, dashes),
                  covered(0xFE000000, turn, first, 9.5, dashes))
            << turn << ", from " << first;
      }
    }
  }
}

TEST(RasterShapes, SmoothedShapesCoverTheirArea) {
  // Alpha divided by 255 is the covered share of a pixel, so the sum is an area in pixels.
  const auto inkOf = [](const Bitmap& bitmap) {
    double ink = 0;
    for (int y = 0; y < bitmap.height(); ++y) {
      for (int x = 0; x < bitmap.width(); ++x) ink += alphaOf(bitmap.pixel(x, y)) / 255.0;
    }
    return ink;
  };
  // The areas follow from geometry: the ellipse has pi * 20 * 10 = 628.3, the line is 50 long and
  // 3 wide, and a quarter of a circle of radius 20 is 31.4 long and 2 wide.
  const struct {
    const char* what;
    void (*draw)(Graphics& graphics);
    double area;
    Rect touched;
  } cases[] = {
      {"ellipse",
       [](Graphics& g) {
         g.fillEllipse(black, {10, 10, 40, 20});
       },
       628.3,
       {10, 10, 41, 21}},
      {"diagonal line",
       [](Graphics& g) {
         g.drawLine({.width = 3}, {10, 10}, {50, 40});
       },
       150,
       {9, 8, 43, 35}},
      {"arc",
       [](Graphics& g) {
         g.drawArc({.width = 2}, {10, 10, 40, 40}, 0, 90);
       },
       62.8,
       {30, 30, 22, 22}},
  };
  for (const auto& c : cases) {
    Bitmap bitmap(60, 60);
    RasterGraphics graphics(bitmap);
    graphics.setSmoothing(true);
    c.draw(graphics);
    EXPECT_NEAR(inkOf(bitmap), c.area, c.area * 0.02) << c.what;
    // Clearing through this clip must remove all ink; anything left over was drawn outside the
    // box.
    graphics.clipTo(
        RectF{1.0 * c.touched.x, 1.0 * c.touched.y, 1.0 * c.touched.width, 1.0 * c.touched.height});
    graphics.clear(0);
    EXPECT_EQ(inkOf(bitmap), 0) << c.what;
  }
}

TEST(RasterShapes, HatchesStartAtTheirOriginAndNotAtTheShape) {
  for (const int shift : {0, 3}) {
    Bitmap bitmap(30, 20);
    RasterGraphics graphics(bitmap);
    // Moving the shape to column 3 must not move the pattern: its first full column of black is
    // then 8, not 3.
    graphics.fillRectangle(Hatch{4, black, white}, {1.0 * shift, 0, 20, 20});
    for (int y = 0; y < 20; ++y) {
      for (int x = shift; x < shift + 20; ++x) {
        EXPECT_EQ(bitmap.pixel(x, y), x % 8 == 0 || y % 8 == 0 ? black : white) << x << ", " << y;
      }
    }
  }
  Bitmap bitmap(16, 1);
  RasterGraphics graphics(bitmap);
  graphics.translate(1, 0);
  // The origin goes through the transform: 2 + 1 puts the black pixels at 3 and, eight further on,
  // at 11.
  graphics.setHatchOrigin({2, 0});
  graphics.fillRectangle(Hatch{1, black, white}, {-1, 0, 16, 1});
  // `hatchStyles` is one past the last style, and such a fill must leave the picture alone.
  graphics.fillRectangle(Hatch{hatchStyles, red, red}, {-1, 0, 16, 1});
  EXPECT_EQ(dump(bitmap), "www#wwwwwww#wwww\n");
}

TEST(RasterShapes, GradientsGoOnAsTheirMirrorImage) {
  Bitmap bitmap(1, 44);
  RasterGraphics graphics(bitmap);
  const Gradient gradient({0, 2, 1, 20}, Gradient::Direction::vertical, {{0, black}, {1, white}});
  graphics.fillRectangle(gradient, {0, 0, 1, 44});
  for (int y = 0; y < 44; ++y) {
    // The gradient takes 20 pixels from y = 2 on and turns back at each end. At y = 32, t is 1.5
    // and the value 127.5, as at y = 12; at y = 0, t is -0.1 and the value 25.5. From t = 2 on,
    // the second `abs` turns it around once more.
    const double t = (y - 2) / 20.0;
    const double expected = 255 * (t <= 1 ? std::abs(t) : 2 - t);
    EXPECT_NEAR(redOf(bitmap.pixel(0, y)), std::abs(expected), 1.5) << y;
  }
}

TEST(RasterShapes, SenselessNumbersDoNotStopWhatFollows) {
  const double infinite = std::numeric_limits<double>::infinity();
  Bitmap bitmap(4, 1);
  RasterGraphics graphics(bitmap);
  graphics.clipTo({1, 0, 2, 1});
  graphics.drawLine({.dashes = {0, 0}}, {0, 0}, {9, 0});
  graphics.fillRectangle(red, {0, 0, infinite, std::nan("")});
  {
    const SavedState saved(graphics);
    graphics.scale(0, 1);
    graphics.fillRectangle(red, {0, 0, 4, 1});
    graphics.scale(infinite, 1e-300);
    graphics.fillRectangle(Gradient({}, Gradient::Direction::vertical, {{0, red}, {1, red}}),
                           {0, 0, 4, 1});
  }
  // Green in columns 1 and 2 shows that drawing still works, that the clip set at the start holds,
  // and that `saved` has brought back the transform from before the scaling by zero.
  graphics.fillRectangle(green, {0, 0, 4, 1});
  EXPECT_EQ(dump(bitmap), ".gg.\n");
}

// Coordinates come from callers, zoomed as far as they like.
TEST(RasterShapes, ShapesMayReachFarBeyondThePicture) {
  const double far = 1e9;
  Bitmap bitmap(20, 12);
  RasterGraphics graphics(bitmap);
  graphics.fillRectangle(red, {-far, 2, 2 * far, 1});
  graphics.drawLine({}, {-far, 4}, {far, 4});
  // 1e9 is a multiple of the period 5, so a dash begins exactly at column 0. Counting must stay
  // exact over that distance for the dump to match.
  graphics.drawLine({.dashes = {2, 3}}, {-far, 6}, {far, 6});
  graphics.drawRectangle({.color = green}, {3, -far, far, far + 8});
  graphics.drawLine({}, {-far, -far}, {-far, far});
  EXPECT_EQ(dump(bitmap), R"(...g................
...g................
rrrgrrrrrrrrrrrrrrrr
...g................
###g################
...g................
##.g.##...##...##...
...g................
...ggggggggggggggggg
....................
....................
....................
)");
}

}  // namespace
}  // namespace platform
