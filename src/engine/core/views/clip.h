#pragma once

#include <utility>

#include "canvas/painter.h"
#include "engine/core/geometry.h"

namespace engine {

// Narrows what a painter may draw on for a scope.
class [[nodiscard]] Clip {
 public:
  Clip(KlPainter& painter, const RectWd& rect) : Clip(painter, painter.setClipRectWd(rect)) {}
  Clip(KlPainter& painter, const RectDv& rect) : Clip(painter, painter.setClipRect(rect)) {}
  // For a clip that is set already: `before` is what that answered, and may be null.
  Clip(KlPainter& painter, KlPainter::Clip before)
      : painter_(painter), before_(std::move(before)) {}
  ~Clip() {
    if (before_) painter_.restoreClip(before_);
  }
  Clip(const Clip&) = delete;
  Clip& operator=(const Clip&) = delete;

 private:
  KlPainter& painter_;
  const KlPainter::Clip before_;
};

}  // namespace engine
