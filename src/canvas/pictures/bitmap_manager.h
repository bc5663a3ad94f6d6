#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "canvas/geometry.h"
#include "foundation/core/text.h"

namespace canvas {

class KlPainter;

// One picture from a file or from memory: keeps it decoded, and draws it into a box.
class KlBmManager {
 public:
  KlBmManager();
  ~KlBmManager();
  KlBmManager(const KlBmManager&) = delete;
  KlBmManager& operator=(const KlBmManager&) = delete;

  enum Status : std::int32_t {
    success = 16,
    unsupported = 17,
    truncated = 18,
    outOfMemory = 19,
    emptyTarget = 20,
  };
  Status getStatus() const { return status_; }

  void setFileName(const foundation::KlString& name);
  // Takes a copy of a bitmap, by the handle of its device context, in place of the file; 0 goes
  // back to the file. False, and no change, when there is no such bitmap.
  bool setImage(std::int64_t handle);
  std::int64_t getImage() const { return image_; }

  // False when the picture cannot be read; getStatus tells why.
  bool load();
  std::optional<SizeDv> getSize();  // in pixels

  // Which colour becomes transparent: red * 1000000 + green * 1000 + blue, or one of these.
  static constexpr std::int32_t opaque = 333444555;
  static constexpr std::int32_t likeFirstPixel = 666777888;  // for pictures without alpha
  // False when nothing is drawn.
  bool draw(KlPainter& painter, PointWd corner, SizeWd size, std::int32_t transparentColor);

 private:
  struct Picture;

  foundation::KlString fileName_;
  std::int64_t image_ = 0;
  Status status_ = success;
  std::unique_ptr<Picture> picture_;
};

}  // namespace canvas
