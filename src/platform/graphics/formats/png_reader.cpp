#include <png.h>

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/formats/png_writer.h"

namespace platform {
namespace {

// The chunk "pHYs" tells the resolution, for which this interface of libpng has no place.
void readResolution(std::span<const std::byte> file, Bitmap& bitmap) {
  const auto number = [&file](std::size_t at) {
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < 4; ++i)
      value = value << 8 | std::to_integer<unsigned>(file[at + i]);
    return value;
  };
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  constexpr std::size_t signatureSize = 8;
  for (std::size_t at = signatureSize; at + 21 <= file.size(); at += 12 + std::size_t{number(at)}) {
    const std::string_view type = text.substr(at + 4, 4);
    if (type == "IDAT") return;
    if (type == "pHYs" && text[at + 16] == 1 && number(at + 8) > 0 && number(at + 12) > 0) {
      bitmap.setDpi(number(at + 8) * 0.0254, number(at + 12) * 0.0254);
      return;
    }
  }
}

struct Image : png_image {
  Image() : png_image{} { version = PNG_IMAGE_VERSION; }
  ~Image() { png_image_free(this); }
  Image(const Image&) = delete;
  Image& operator=(const Image&) = delete;

  void check(int success) const {
    if (success != 0) return;
    throw ImageError(ImageError::Cause::truncated,
                     std::string("The PNG file is damaged: ") + message);
  }
};

}  // namespace

Bitmap readPng(std::span<const std::byte> file) {
  Image image;
  image.check(png_image_begin_read_from_memory(&image, file.data(), file.size()));
  checkPackedSize(image.width, image.height, file.size(), deflatedPixelsPerByte);
  const bool alpha = (image.format & PNG_FORMAT_FLAG_ALPHA) != 0;
  Bitmap bitmap(static_cast<int>(image.width), static_cast<int>(image.height),
                alpha ? Bitmap::Format::argb : Bitmap::Format::rgb);
  image.format = PNG_FORMAT_BGRA;
  image.check(png_image_finish_read(&image, nullptr, bitmap.row(0), 0, nullptr));

  if (alpha) {
    std::uint32_t* pixels = bitmap.row(0);
    const std::size_t count = std::size_t{image.width} * image.height;
    std::transform(pixels, pixels + count, pixels, premultiplied);
  }
  readResolution(file, bitmap);
  return bitmap;
}

void writePng(const Bitmap& bitmap, const ByteSink& sink) {
  const PngHeader header{bitmap.width(), bitmap.height(), bitmap.format() == Bitmap::Format::argb,
                         bitmap.dpiX(), bitmap.dpiY()};
  PngWriter writer(sink, header);
  writer.writeRows(bitmap, 0, bitmap.height());
  writer.finish();
}

}  // namespace platform
