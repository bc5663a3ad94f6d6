/*
 * Checks that a bitmap keeps its colours, its size limits and its notion of being plain right, by
 * changing pixels one way and reading them another. The pixel method gives straight colours, while
 * row gives the memory itself, where colours are multiplied by their alpha. Writes outside are
 * ignored, and reads there give 0.
 */
#include "platform/graphics/bitmap.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <utility>

#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

TEST(Bitmap, KeepsStraightColours) {
  Bitmap bitmap(2, 1);
  bitmap.setPixel(0, 0, 0x80FF8000);
  bitmap.setPixel(2, 0, 0xFFFFFFFF);
  EXPECT_EQ(bitmap.pixel(0, 0), 0x80FF8000);
  // In memory each channel is scaled by alpha: 0xFF * 0x80 / 0xFF = 0x80 and 0x80 * 0x80 / 0xFF =
  // 0x40.
  EXPECT_EQ(bitmap.row(0)[0], 0x80804000);
  EXPECT_EQ(bitmap.pixel(1, 0), 0u);
  EXPECT_EQ(bitmap.pixel(2, 0), 0u);

  Bitmap opaque(1, 1, Bitmap::Format::rgb);
  EXPECT_EQ(opaque.pixel(0, 0), 0xFF000000);
  // The format without alpha reads back as opaque, even if the given colour has alpha 0.
  opaque.clear(0x00123456);
  EXPECT_EQ(opaque.pixel(0, 0), 0xFF123456);
}

TEST(Bitmap, InvertsColoursButNotAlpha) {
  Bitmap bitmap(3, 1);
  bitmap.setPixel(0, 0, 0xFF102030);
  bitmap.setPixel(1, 0, 0x80FF0000);
  bitmap.setPixel(2, 0, 0xFF102030);
  // The rectangle ends before x = -5 + 7 = 2, so the third pixel must stay as it is.
  bitmap.invert({-5, -5, 7, 9});
  EXPECT_EQ(bitmap.pixel(0, 0), 0xFFEFDFCF);
  EXPECT_EQ(bitmap.pixel(1, 0), 0x8000FFFF);
  EXPECT_EQ(bitmap.pixel(2, 0), 0xFF102030);
}

// One that is plain needs no filling with its colour.
TEST(Bitmap, IsFilledWhateverHasBeenDrawnOnIt) {
  constexpr Argb kWhite = 0xFFFFFFFF, kRed = 0xFFFF0000;
  const std::pair<const char*, std::function<void(Bitmap&)>> drawings[] = {
      {"a pixel", [](Bitmap& bitmap) { bitmap.setPixel(1, 1, kRed); }},
      {"its memory", [](Bitmap& bitmap) { bitmap.row(1)[1] = kRed; }},
      {"a part",
       [](Bitmap& bitmap) {
         bitmap.fill({0, 0, 2, 2}, kRed);
       }},
      {"a slanted line",
       [](Bitmap& bitmap) {
         RasterGraphics graphics(bitmap);
         graphics.setSmoothing(true);
         graphics.drawLine({kRed, 3}, {0, 0}, {9, 7});
       }},
  };
  for (const auto& [what, draw] : drawings) {
    Bitmap bitmap(10, 10, Bitmap::Format::rgb);
    bitmap.clear(kWhite);
    draw(bitmap);
    // If the drawing missed this pixel, the check after the fill would prove nothing.
    ASSERT_NE(bitmap.pixel(1, 1), kWhite) << what;
    bitmap.fill({1, 1, 3, 3}, kWhite);
    EXPECT_EQ(bitmap.pixel(1, 1), kWhite) << what;
  }
}

TEST(Bitmap, StartsEmptyInMemoryThatWasUsedBefore) {
  for (int i = 0; i < 3; ++i) {
    Bitmap bitmap(400, 300);
    EXPECT_EQ(bitmap.pixel(399, 299), 0u);
    bitmap.clear(0xFFFFFFFF);
    const Bitmap copy = bitmap;
    const Bitmap moved = std::move(bitmap);
    moved.row(0);
    EXPECT_EQ(copy.pixel(399, 299), moved.pixel(399, 299));
  }
}

TEST(Bitmap, RefusesSizesThatNoMachineHolds) {
  EXPECT_THROW(Bitmap(-1, 5), std::length_error);
  // At four bytes a pixel this comes close to 2^64 bytes.
  EXPECT_THROW(Bitmap(0x7FFFFFFF, 0x7FFFFFFF), std::length_error);
}

}  // namespace
}  // namespace platform
