#pragma once

#include <utility>

#include "platform/graphics/bitmap.h"

namespace canvas {

// A decoded picture for painters that write pixels into files.
class KlBitmap : public platform::Bitmap {
 public:
  using Bitmap::Bitmap;
  explicit KlBitmap(Bitmap picture) : Bitmap(std::move(picture)) {}
};

}  // namespace canvas
