/*
 * Checks how parts of drawings are packed with a palette. The pictures are made by formula with a
 * known number of colours, packed by encodeDrawing and read again by decodeImage, and the largest
 * error is compared with what that number allows. Those with too many colours must get no palette
 * and come back unchanged.
 */
#include "platform/graphics/formats/indexed_picture.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/formats/image_codec.h"

namespace platform {
namespace {

// The rarer a colour, the darker: 1,000 pixels wide, with `colors` shades of grey and blue.
Bitmap shades(int colors) {
  Bitmap bitmap(1000, 300, Bitmap::Format::rgb);
  for (int y = 0; y < bitmap.height(); ++y) {
    for (int x = 0; x < bitmap.width(); ++x) {
      // The product stays below 300,000. With 700 colours shade 300 gives 0xFFFFFFFF - 0x30 - 50 *
      // 0x010101 = 0xFFCDCD9D, so each further 250 shades take more blue away.
      const std::uint32_t shade = std::uint32_t(x) * y % 997 % colors;
      bitmap.setPixel(x, y, 0xFFFFFFFF - shade / 250 * 0x30 - shade % 250 * 0x010101);
    }
  }
  return bitmap;
}

// What became of a part of the picture when it was packed and read again.
int largestError(const Bitmap& picture, const Rect& part) {
  ByteWriter file;
  encodeDrawing(picture, part, [&file](std::span<const std::byte> bytes) { file.append(bytes); });
  const Bitmap read = decodeImage(file.take());
  EXPECT_EQ(read.size(), (Size{part.width, part.height}));
  int largest = 0;
  for (int y = 0; y < part.height; ++y) {
    for (int x = 0; x < part.width; ++x) {
      // Blue, green and red in turn; alpha is not compared.
      for (const int shift : {0, 8, 16}) {
        const int difference = int(picture.pixel(part.x + x, part.y + y) >> shift & 0xFF) -
                               int(read.pixel(x, y) >> shift & 0xFF);
        largest = std::max(largest, std::abs(difference));
      }
    }
  }
  return largest;
}

TEST(IndexedPicture, IsExactWithFewColorsAndCloseWithMore) {
  const struct {
    int colors;
    // 240 colours fit a palette of 256 and stay exact. With 700 some must share an entry, which
    // may shift a channel by 4.
    int difference;
  } cases[] = {{1, 0}, {240, 0}, {700, 4}};
  for (const auto& [colors, difference] : cases) {
    const Bitmap picture = shades(colors);
    for (const Rect& part : {picture.bounds(), Rect{40, 7, 900, 290}}) {
      EXPECT_TRUE(IndexedPicture::of(picture, part)) << colors;
      EXPECT_LE(largestError(picture, part), difference) << colors;
    }
  }
}

TEST(IndexedPicture, LeavesPicturesWithMoreColorsAsTheyAre) {
  Bitmap photograph(200, 100, Bitmap::Format::rgb);
  for (int y = 0; y < 100; ++y) {
    // Red and green alone tell all 200 * 100 = 20,000 pixels apart.
    for (int x = 0; x < 200; ++x) photograph.setPixel(x, y, 0xFF000000 | x << 16 | 2 * y << 8 | x);
  }
  for (const Rect& part : {photograph.bounds(), Rect{3, 5, 150, 90}}) {
    EXPECT_FALSE(IndexedPicture::of(photograph, part));
    EXPECT_EQ(largestError(photograph, part), 0);
  }
}

}  // namespace
}  // namespace platform
