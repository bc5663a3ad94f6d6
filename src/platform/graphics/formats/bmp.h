#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/formats/byte_reader.h"
#include "platform/graphics/formats/byte_sink.h"
#include "platform/graphics/formats/image_codec.h"

namespace platform {

// The head of a bitmap as BMP files, icons and metafiles hold it. The pixels may lie elsewhere.
struct DibHeader {
  // Leaves the reader behind the colours. Throws ImageError.
  static DibHeader read(ByteReader& reader);
  // Throws ImageError when there are too few bytes for the picture. `enough` is that of
  // decodeImage().
  Bitmap readPixels(std::span<const std::byte> bytes, std::int64_t enough = wholePicture) const;

  std::int64_t rowBytes() const { return (std::int64_t{width} * bits + 31) / 32 * 4; }

  std::int32_t width = 0;
  std::int32_t height = 0;
  bool topDown = false;
  int bits = 0;  // of a pixel
  std::uint32_t packing = 0;
  std::array<std::uint32_t, 4> masks{};  // which bits are red, green, blue and alpha
  bool multiplied = false;               // 32 bits as in Bitmap::row()
  std::vector<Argb> colors;              // by the pixels' value, up to 8 bits
  double dpiX = 96;
  double dpiY = 96;
};

// The head and the pixels: 24 bits, as on white.
void writeDib(const Bitmap& bitmap, const ByteSink& sink);

}  // namespace platform
