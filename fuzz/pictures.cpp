// Files of pixels, of every kind.

#include "fuzz/fuzzer.h"
#include "platform/graphics/formats/image_formats.h"

using namespace platform;

std::vector<std::string> fuzz::samples() {
  std::vector<std::string> files;
  // Two formats in five kinds give ten files, and the icon below is the eleventh.
  for (const Bitmap::Format format : {Bitmap::Format::rgb, Bitmap::Format::argb}) {
    Bitmap bitmap(9, 7, format);
    bitmap.fill({1, 1, 5, 3}, 0xFF3366CC);
    for (const ImageKind kind :
         {ImageKind::png, ImageKind::jpeg, ImageKind::gif, ImageKind::tiff, ImageKind::bmp}) {
      std::string& file = files.emplace_back();
      encodeImage(bitmap, kind, [&](std::span<const std::byte> bytes) { file += textOf(bytes); });
    }
  }
  // An icon is a directory in front of a picture.
  using namespace std::string_literals;
  const std::string png = files.front();
  // The directory takes 6 bytes and its one entry 16, so the picture starts at 22, which is 0x16.
  // The entry repeats the size of 9 by 7. Only the lowest byte of the length is filled in, which
  // holds for a PNG below 256 bytes.
  files.push_back("\0\0\1\0\1\0\x09\x07\0\0\1\0\x20\0"s + char(png.size()) + "\0\0\0\x16\0\0\0"s +
                  png);
  return files;
}

void fuzz::use(std::string_view file) {
  try {
    decodePixels(std::as_bytes(std::span(file)));
  } catch (const ImageError&) {
  }
}
