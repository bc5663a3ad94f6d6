/*
 * Finds the format of a picture by its first bytes and hands it to the matching reader; for
 * writing, the kind picks the writer. Decoding runs through decode(), which turns a lack of memory
 * into an ImageError. Metafiles are tried first, but only by decodeImage(), as decodePixels()
 * serves the pictures inside them. Saving commits the output file once the writer is through.
 */
#include "platform/graphics/formats/image_codec.h"

#include <cerrno>
#include <fstream>
#include <new>
#include <string_view>
#include <system_error>
#include <vector>

#include "platform/graphics/formats/bitmap_rows.h"
#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/metafile/metafile_picture.h"
#include "platform/output_file.h"

namespace platform {
namespace {

using namespace std::string_view_literals;

constexpr std::int64_t maximumPackedPixels = 150'000'000;  // the largest paper at 300 dpi
// Up to 1,048,576 pixels, checkPackedSize() doesn't hold the size against the file's length.
constexpr std::int64_t harmlessPixels = 1 << 20;
constexpr std::uintmax_t largestFile = std::uintmax_t{1} << 31;

Bitmap readMetafile(std::span<const std::byte> file, std::int64_t enough) {
  const MetafilePicture picture({file.begin(), file.end()});
  const Size size = picture.size();
  // The size of a drawing says nothing about the length of its file, so only the limits on the
  // size itself apply here.
  checkPackedSize(size.width, size.height, file.size(), anyPixelsPerByte);
  Bitmap bitmap = picture.toPixels(BitmapRows::sizeFor(size, enough));
  // The pixels may have been drawn smaller, so the picture's own size is noted separately.
  bitmap.setFileSize(size);
  return bitmap;
}

constexpr std::string_view jpegStart = "\xFF\xD8\xFF";

// The first match wins. The suffix sv keeps the zeros within a start: without it the one of
// readIco would end before its first byte and fit any file.
constexpr struct {
  std::string_view start;
  Bitmap (*read)(std::span<const std::byte> file, std::int64_t enough);
} readers[] = {
    {"\x89PNG\r\n\x1A\n"sv, readPng},
    {jpegStart, readJpeg},
    {"GIF8"sv, readGif},
    {"BM"sv, readBmp},
    {"II*\0"sv, readTiff},
    {"MM\0*"sv, readTiff},
    {"\0\0\1\0"sv, readIco},
};

// By ImageKind.
constexpr void (*writers[])(const Bitmap& bitmap, const ByteSink& sink) = {
    writePng, writeJpeg, writeGif, writeTiff, writeBmp};

std::string_view textOf(std::span<const std::byte> file) {
  return {reinterpret_cast<const char*>(file.data()), file.size()};
}

Bitmap readPixels(std::span<const std::byte> file, std::int64_t enough) {
  const std::string_view text = textOf(file);
  for (const auto& reader : readers) {
    if (text.starts_with(reader.start)) return reader.read(file, enough);
  }
  throw ImageError(ImageError::Cause::unsupported, "The file is no picture of a known format.");
}

Bitmap decode(Bitmap (*read)(std::span<const std::byte>, std::int64_t),
              std::span<const std::byte> file, std::int64_t enough) {
  // Both errors of memory lead to the throw below; others, ImageError among them, pass through
  // unchanged.
  try {
    return read(file, enough);
  } catch (const std::bad_alloc&) {
  } catch (const std::length_error&) {
  }
  throw ImageError(ImageError::Cause::tooLarge, "The picture is too large.");
}

}  // namespace

void checkPackedSize(std::int64_t width, std::int64_t height, std::size_t fileLength,
                     std::int64_t pixelsPerByte) {
  if (width <= 0 || height <= 0) {
    throw ImageError(ImageError::Cause::unsupported, "The picture is empty.");
  }
  // Divided, as the product could overflow. At a height of 10,000, widths up to 15,000 pass.
  if (width > maximumPackedPixels / height) {
    throw ImageError(ImageError::Cause::tooLarge, "The picture is too large.");
  }
  const std::int64_t pixels = width * height;
  if (pixels > harmlessPixels && pixels / pixelsPerByte > static_cast<std::int64_t>(fileLength)) {
    throw ImageError(ImageError::Cause::truncated, "The file is too short for its picture.");
  }
}

bool isPlainJpeg(std::span<const std::byte> file) {
  constexpr std::size_t componentCount = 9;  // its place in the segment that tells the size
  if (!textOf(file).starts_with(jpegStart)) return false;
  const auto at = [&](std::size_t place) { return std::to_integer<unsigned>(file[place]); };
  // Starts behind the two bytes FF D8. A segment's length, high byte first, includes itself but
  // not the two bytes of the marker: with 00 10 the next one is 18 bytes on. The condition keeps
  // all the places read below within the file.
  for (std::size_t segment = 2; segment + componentCount < file.size() && at(segment) == 0xFF;
       segment += 2 + at(segment + 2) * 256 + at(segment + 3)) {
    const unsigned kind = at(segment + 1);
    // C0 to CF begin a frame and tell its size, except for C4, C8 and CC, which have other uses.
    const bool tellsSize = kind / 16 == 0xC && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
    if (tellsSize) return at(segment + componentCount) <= 3;
  }
  return false;
}

Bitmap decodePixels(std::span<const std::byte> file) {
  return decode(readPixels, file, wholePicture);
}

Bitmap decodeImage(std::span<const std::byte> file, std::int64_t enough) {
  return decode(MetafilePicture::recognises(file) ? readMetafile : readPixels, file, enough);
}

std::vector<std::byte> readImageFile(const std::filesystem::path& file) {
  // Checked before the memory is taken.
  const std::uintmax_t size = std::filesystem::file_size(file);
  if (size > largestFile) {
    throw ImageError(ImageError::Cause::tooLarge, "The picture file is too large.");
  }
  std::vector<std::byte> bytes(size);
  std::ifstream stream(file, std::ios::binary);
  stream.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  // Also reached when the file could not be opened or has become shorter since its size was asked
  // for.
  if (!stream) throw std::system_error(errno, std::generic_category(), file.string());
  return bytes;
}

Bitmap loadImage(const std::filesystem::path& file, std::int64_t enough) {
  return decodeImage(readImageFile(file), enough);
}

void encodeImage(const Bitmap& bitmap, ImageKind kind, const ByteSink& sink) {
  if (bitmap.empty()) {
    throw ImageError(ImageError::Cause::unsupported, "An empty picture cannot be saved.");
  }
  // The kind is the index, so `writers` has to keep the order of ImageKind.
  writers[static_cast<int>(kind)](bitmap, sink);
}

void saveImage(const Bitmap& bitmap, ImageKind kind, const std::filesystem::path& file) {
  OutputFile output(file);
  encodeImage(bitmap, kind, [&output](std::span<const std::byte> bytes) {
    output.write(bytes.data(), bytes.size());
  });
  // Not reached if the writer or the output throws, so a half-written picture isn't committed.
  output.commit();
}

}  // namespace platform
