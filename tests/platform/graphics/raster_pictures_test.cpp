/*
 * Draws one mixed picture in two ways that must agree and compares the results pixel by pixel.
 * `drawSample` supplies the picture, and `expectSame` holds a part of one bitmap against an
 * equally large part of another, so a moved picture needs no moving back. The two ways differ in
 * translation, in clips that split the picture, in threads or in the width of the bitmap. Images
 * are checked separately, against small text dumps and the boxes of their colours.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <thread>
#include <vector>

#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

// Some of everything, 300 x 100 pixels; `seed` makes pictures that differ.
void drawSample(Graphics& graphics, int seed = 0) {
  const Font font = Font::make(u"Arial", 12 + seed % 5);
  for (int row = 0; row < 5; ++row) {
    // For seed 0 the rows start at x = 7, 38, 69, 10 and 41. The remainder keeps x below 97, so
    // even x + 171 stays inside a width of 300.
    const double x = 7 + (31 * row + 17 * seed) % 90, y = 3 + 19 * row;
    const RectF bar{x, y, 120, 14};
    if (row % 2 == 0) {
      graphics.fillRectangle(Hatch{(seed + row) % hatchStyles, 0xFF2060A0, 0xFFE0F0FF}, bar);
    } else {
      graphics.fillRectangle(
          Gradient(bar, Gradient::Direction::vertical, {{0, 0xFFFFFFFF}, {1, 0xFF40A040}}), bar);
    }
    graphics.drawRectangle({.color = 0xFF203040}, {x, y, 119, 13});
    graphics.drawText(u"Task " + std::u16string(1, static_cast<char16_t>(u'A' + row)), font, black,
                      {x + 4, y, 112, 14});
    graphics.drawLine({.color = red, .dashes = {5, 3, 2, 3}}, {x + 120, y + 7}, {290, y + 7});
    graphics.drawLine({}, {x, y}, {x + 171, y + 13});
    const PointF curve[] = {{x, y}, {x + 30, y + 17}, {x + 51, y + 2}, {x + 170, y + 15}};
    graphics.drawLines({.color = 0xFF806000, .width = 3}, curve);
    graphics.drawEllipse({.color = 0xFF800080}, {x + 40, y, 57, 15});
    graphics.setSmoothing(true);
    // Translucent as well as smoothed, so a pixel drawn twice gets another colour than one drawn
    // once.
    graphics.drawLine({.color = 0x80008000, .width = 2}, {x, y + 14}, {x + 150, y + 19});
    graphics.setSmoothing(false);
  }
}

void expectSame(const Bitmap& a, const Rect& partOfA, const Bitmap& b, Point inB,
                const char* what) {
  for (int y = 0; y < partOfA.height; ++y) {
    const std::uint32_t* const row = a.row(partOfA.y + y) + partOfA.x;
    const std::uint32_t* const other = b.row(inB.y + y) + inB.x;
    // A failure leaves this function at the first differing row, but the calling test goes on.
    ASSERT_TRUE(std::equal(row, row + partOfA.width, other)) << what << ", row " << y;
  }
}

TEST(RasterPictures, ScrolledPicturesAreTheSamePixels) {
  Bitmap still(320, 120), moved(320, 120);
  RasterGraphics graphics(still), other(moved);
  drawSample(graphics);
  other.translate(13, 7);
  drawSample(other);
  // 307 x 113 is what 320 x 120 pixels have left to the right of and below (13, 7).
  expectSame(still, {0, 0, 307, 113}, moved, {13, 7}, "translated");
}

TEST(RasterPictures, APartDrawnThroughAClipIsThatPartOfTheWhole) {
  Bitmap whole(300, 100), parts(300, 100);
  RasterGraphics graphics(whole), other(parts);
  graphics.clear(white);
  drawSample(graphics);

  Region middle({50, 20, 120, 40});
  middle.combine({80, 30, 40, 10}, Combine::exclude);
  other.clear(white);
  {
    const SavedState saved(other);
    other.setClip(middle);
    drawSample(other);
  }
  for (int y = 0; y < 100; ++y) {
    for (int x = 0; x < 300; ++x) {
      const Argb expected = middle.contains({x, y}) ? whole.pixel(x, y) : white;
      ASSERT_EQ(parts.pixel(x, y), expected) << x << ", " << y;
    }
  }
  // A new region is the unlimited plane, so this is the exact complement of `middle`. Together the
  // two clips let each pixel through once, which keeps the translucent lines from being blended
  // twice.
  Region rest;
  rest.combine(middle, Combine::exclude);
  other.setClip(rest);
  drawSample(other);
  expectSame(whole, whole.bounds(), parts, {0, 0}, "both parts");
}

TEST(RasterPictures, EightThreadsDrawWhatOneDraws) {
  const auto drawAll = [](bool together) {
    std::vector<Bitmap> pictures;
    // The bitmaps are in place before the first thread starts, because the threads hold references
    // to them and a growing vector would move them.
    for (int i = 0; i < 8; ++i) pictures.emplace_back(300, 100);
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) {
      const auto draw = [&picture = pictures[static_cast<std::size_t>(i)], i] {
        RasterGraphics graphics(picture);
        drawSample(graphics, i);
      };
      if (together) {
        threads.emplace_back(draw);
      } else {
        draw();
      }
    }
    for (std::thread& thread : threads) thread.join();
    return pictures;
  };
  // The threaded run comes first, so the lone run cannot have prepared anything for it.
  const std::vector<Bitmap> together = drawAll(true), alone = drawAll(false);
  for (std::size_t i = 0; i < 8; ++i) {
    expectSame(together[i], together[i].bounds(), alone[i], {0, 0}, "picture");
  }
}

// Cairo's images end at 32,767 pixels.
TEST(RasterPictures, WidePicturesShowNoSeam) {
  constexpr int seam = 32000;
  Bitmap narrow(300, 100), wide(100'000, 100);
  RasterGraphics graphics(narrow), other(wide);
  drawSample(graphics);
  // Column 104 of the sample lands on 32,000 and cuts through all five bars.
  other.translate(seam - 104, 0);  // a multiple of the hatches' eight pixels
  drawSample(other);
  expectSame(narrow, narrow.bounds(), wide, {seam - 104, 0}, "across the seam");

  other.setTransform({});
  other.drawRectangle({.color = red, .dashes = {5, 3}}, {1, 1, 99'997, 97});
  EXPECT_EQ(boxOf(wide, red), (Rect{1, 1, 99'998, 98}));
  // Five red pixels, then three others, counted from x = 1: 1 to 5 are red, 6 to 8 are not, 9 is
  // red again. A pattern begun anew somewhere along the way would break the count.
  for (int x = 1; x < 99'000; ++x) {
    ASSERT_EQ(wide.pixel(x, 1) == red, (x - 1) % 8 < 5) << x;
  }
}

TEST(RasterPictures, DrawsImages) {
  Bitmap image(4, 2);
  image.fill({0, 0, 2, 2}, red);
  image.fill({2, 0, 2, 2}, white);
  image.setPixel(3, 1, 0);

  const struct {
    const char* what;
    RectF target;
    RectF source;
    ImageOptions options;
    const char* pixels;
  } cases[] = {
      {"as it is", {1, 1, 4, 2}, {0, 0, 4, 2}, {}, "......\n.rrww.\n.rrw..\n"},
      {"a part", {0, 0, 2, 2}, {1, 0, 2, 2}, {}, "rw....\nrw....\n......\n"},
      {"without a colour",
       {1, 1, 4, 2},
       {0, 0, 4, 2},
       {.transparent = red},
       "......\n...ww.\n...w..\n"},
      {"partly outside", {-1, -1, 4, 2}, {0, 0, 4, 2}, {}, "rw....\n......\n......\n"},
      {"enlarged", {0, 0, 6, 3}, {0, 0, 1, 1}, {}, "rrrrrr\nrrrrrr\nrrrrrr\n"},
      {"nothing", {0, 0, 6, 3}, {9, 9, 1, 1}, {}, "......\n......\n......\n"},
  };
  // In the case "partly outside" the image's pixel (1, 1) lands on (0, 0), so one red and one
  // white pixel show, and the transparent one after them leaves the target as it was.
  for (const auto& c : cases) {
    Bitmap bitmap(6, 3);
    RasterGraphics(bitmap).drawImage(image, c.target, c.source, c.options);
    EXPECT_EQ(dump(bitmap), c.pixels) << c.what;
  }

  Bitmap grey(4, 2);
  RasterGraphics(grey).drawImage(image, {0, 0, 4, 2}, {0, 0, 4, 2}, {.grey = true});
  // Red weighs 0.299 in the usual formula for grey: 0.299 * 255 is 76, or 0x4C.
  EXPECT_EQ(grey.pixel(0, 0), 0xFF4C4C4C);
  EXPECT_EQ(grey.pixel(2, 0), white);
}

TEST(RasterPictures, ScalesImagesOfAnyWidth) {
  Bitmap wide(80'000, 2, Bitmap::Format::rgb), small(100, 10);
  wide.fill({0, 0, 40'000, 2}, red);
  wide.fill({40'000, 0, 40'000, 2}, white);
  // Shrunk a thousandfold, each half of 40,000 columns becomes 40 columns, starting at 10 and at
  // 50.
  RasterGraphics(small).drawImage(wide, {10, 0, 80, 10}, {0, 0, 80'000, 2});
  EXPECT_EQ(boxOf(small, red), (Rect{10, 0, 40, 10}));
  EXPECT_EQ(boxOf(small, white), (Rect{50, 0, 40, 10}));

  Bitmap copy(90'000, 2);
  RasterGraphics(copy).drawImage(wide, {5, 0});
  EXPECT_EQ(boxOf(copy, red), (Rect{5, 0, 40'000, 2}));
  EXPECT_EQ(boxOf(copy, white), (Rect{40'005, 0, 40'000, 2}));
}

}  // namespace
}  // namespace platform
