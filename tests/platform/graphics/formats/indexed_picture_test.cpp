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
      const std::uint32_t shade = std::uint32_t(x) * y % 997 % colors;
      bitmap.setPixel(x, y, 0xFFFFFFFF - shade / 250 * 0x30 - shade % 250 * 0x010101);
    }
  }
  return bitmap;
}

int largestError(const Bitmap& a, const Bitmap& b) {
  int largest = 0;
  for (int y = 0; y < a.height(); ++y) {
    for (int x = 0; x < a.width(); ++x) {
      for (const int shift : {0, 8, 16}) {
        const int difference =
            int(a.pixel(x, y) >> shift & 0xFF) - int(b.pixel(x, y) >> shift & 0xFF);
        largest = std::max(largest, std::abs(difference));
      }
    }
  }
  return largest;
}

TEST(IndexedPicture, IsExactWithFewColorsAndCloseWithMore) {
  const struct {
    int colors;
    bool isIndexed;
    int difference;
  } cases[] = {{1, true, 0}, {240, true, 0}, {700, true, 4}};
  for (const auto& [colors, isIndexed, difference] : cases) {
    const Bitmap picture = shades(colors);
    EXPECT_EQ(IndexedPicture::of(picture).has_value(), isIndexed) << colors;
    ByteWriter file;
    encodeDrawing(picture, [&file](std::span<const std::byte> bytes) { file.append(bytes); });
    const Bitmap read = decodeImage(file.take());
    ASSERT_EQ(read.width(), picture.width());
    EXPECT_LE(largestError(picture, read), difference) << colors;
  }
}

TEST(IndexedPicture, LeavesPicturesWithMoreColorsAsTheyAre) {
  Bitmap photograph(200, 100, Bitmap::Format::rgb);
  for (int y = 0; y < 100; ++y) {
    for (int x = 0; x < 200; ++x) photograph.setPixel(x, y, 0xFF000000 | x << 16 | 2 * y << 8 | x);
  }
  EXPECT_FALSE(IndexedPicture::of(photograph));
  ByteWriter file;
  encodeDrawing(photograph, [&file](std::span<const std::byte> bytes) { file.append(bytes); });
  EXPECT_EQ(largestError(photograph, decodeImage(file.take())), 0);
}

}  // namespace
}  // namespace platform
