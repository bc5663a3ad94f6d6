#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/formats/byte_sink.h"
#include "platform/graphics/formats/image_codec.h"

namespace platform {

// The formats behind image_codec.h. Readers throw ImageError; writers get no empty pictures.
// `enough` is that of decodeImage().
Bitmap readBmp(std::span<const std::byte> file, std::int64_t enough);
Bitmap readGif(std::span<const std::byte> file, std::int64_t enough);
Bitmap readIco(std::span<const std::byte> file, std::int64_t enough);
Bitmap readJpeg(std::span<const std::byte> file, std::int64_t enough);
Bitmap readPng(std::span<const std::byte> file, std::int64_t enough);
Bitmap readTiff(std::span<const std::byte> file, std::int64_t enough);

void writeBmp(const Bitmap& bitmap, const ByteSink& sink);
void writeGif(const Bitmap& bitmap, const ByteSink& sink);
void writeJpeg(const Bitmap& bitmap, const ByteSink& sink);
void writePng(const Bitmap& bitmap, const ByteSink& sink);
void writeTiff(const Bitmap& bitmap, const ByteSink& sink);

// For pictures within metafiles: decodeImage() for all other formats. Metafiles within metafiles
// could go on until the stack ends.
Bitmap decodePixels(std::span<const std::byte> file);

// For readers of packed pixels, before they take memory: refuses a picture that is too large, or
// that a file of this length cannot hold. `pixelsPerByte` is what the packing can do at best.
void checkPackedSize(std::int64_t width, std::int64_t height, std::size_t fileLength,
                     std::int64_t pixelsPerByte);
constexpr std::int64_t deflatedPixelsPerByte = 8 * 1032;  // pixels of one bit
constexpr std::int64_t anyPixelsPerByte = INT64_MAX;

// What a pixel of Bitmap::row() looks like on white.
constexpr std::uint32_t onWhite(std::uint32_t pixel) {
  return pixel + (255 - (pixel >> 24)) * 0x01010101u;
}

}  // namespace platform
