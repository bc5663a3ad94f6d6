#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/graphics/graphics.h"

namespace platform {

// An EMF or WMF that is drawn again in any size.
class MetafilePicture {
 public:
  // Whether the bytes start like a metafile.
  static bool recognises(std::span<const std::byte> file);

  // Throws ImageError. Records that are not known are skipped.
  explicit MetafilePicture(std::vector<std::byte> file);

  // On the display, in pixels.
  Size size() const { return size_; }
  std::size_t bytes() const { return file_.size(); }
  void draw(Graphics& graphics, const RectF& target) const;
  // On a transparent ground of that size.
  Bitmap toPixels(Size size) const;

 private:
  std::vector<std::byte> file_;
  Size size_;
};

}  // namespace platform
