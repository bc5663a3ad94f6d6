#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/formats/byte_sink.h"

namespace platform {

// A picture file that is refused.
class ImageError : public std::runtime_error {
 public:
  enum class Cause { unsupported, truncated, tooLarge, tooCostly };
  ImageError(Cause cause, const std::string& message)
      : std::runtime_error(message), cause_(cause) {}
  Cause cause() const { return cause_; }

 private:
  Cause cause_;
};

// Reads BMP, ICO, PNG, JPEG, GIF (its first frame), TIFF, EMF and WMF; the content decides, not the
// name. The bitmap's format tells whether the file has alpha.
//
// Files may come from strangers, and a small one may claim to be huge. So every size is checked
// before memory is taken, and a picture with more than `enough` pixels is shrunk while it is read:
// Bitmap::fileSize() tells its own size. Compressed formats end at 150 million pixels, those that
// can't be shrunk, and whole pictures, at 33 million.
//
// Throws ImageError, and loadImage also std::system_error when the file cannot be read.
constexpr std::int64_t wholePicture = INT64_MAX;
Bitmap loadImage(const std::filesystem::path& file, std::int64_t enough = wholePicture);
Bitmap decodeImage(std::span<const std::byte> file, std::int64_t enough = wholePicture);
// One in grey or in colours of light. Files with four inks are not: what embeds them as they are
// shows them inverted.
bool isPlainJpeg(std::span<const std::byte> file);
// For decodeImage, or for a MetafilePicture.
std::vector<std::byte> readImageFile(const std::filesystem::path& file);

enum class ImageKind { png, jpeg, gif, tiff, bmp };

// JPEG, GIF and BMP have no alpha: transparent parts become white. Throws std::system_error, and
// ImageError for a picture that is empty or too large for its kind.
void saveImage(const Bitmap& bitmap, ImageKind kind, const std::filesystem::path& file);
void encodeImage(const Bitmap& bitmap, ImageKind kind, const ByteSink& sink);
// A PNG of a part that lies within the bitmap, for screens and less than half as long: its pixels
// are indexes where that is possible, and colours may then be off by 4 of 255.
void encodeDrawing(const Bitmap& bitmap, const Rect& part, const ByteSink& sink);

}  // namespace platform
