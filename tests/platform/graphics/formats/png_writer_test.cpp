/*
 * Checks that a PNG does not depend on how its rows are handed over, and that pngcheck, a tool of
 * its own, accepts the result.
 */
#include "platform/graphics/formats/png_writer.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/graphics/formats/byte_writer.h"
#include "platform/output_file.h"
#include "scratch_folder.h"

namespace platform {
namespace {

Bitmap noise(int width, int height) {
  Bitmap bitmap(width, height, Bitmap::Format::rgb);
  std::uint32_t random = 1;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // Random colours hardly shrink when packed, so the data stays large.
      random = random * 1664525 + 1013904223;
      bitmap.setPixel(x, y, random >> 8);
    }
  }
  return bitmap;
}

TEST(PngWriter, WritesTheSameFileInPiecesAndAtOnce) {
  const Bitmap bitmap = noise(333, 210);  // more than one chunk of pixels
  // The number must divide the height, or the last rectangle would reach below the bitmap.
  const auto write = [&bitmap](int rowsAtOnce) {
    ByteWriter file;
    PngWriter writer([&file](std::span<const std::byte> bytes) { file.append(bytes); },
                     {bitmap.width(), bitmap.height()});
    for (int y = 0; y < bitmap.height(); y += rowsAtOnce) {
      writer.writeRows(bitmap, {0, y, bitmap.width(), rowsAtOnce});
    }
    // Completes the file, so it has to come before the bytes are taken.
    writer.finish();
    return file.take();
  };
  const std::vector<std::byte> whole = write(bitmap.height());
  // Seven calls with 30 rows each.
  EXPECT_EQ(write(bitmap.height() / 7), whole);

  const ScratchFolder folder;
  OutputFile file(folder / "noise.png");
  file.write(whole.data(), whole.size());
  // Has to come before pngcheck opens the file by its name.
  file.commit();
  EXPECT_EQ(std::system(("pngcheck -q " + (folder / "noise.png").string()).c_str()), 0);
}

}  // namespace
}  // namespace platform
