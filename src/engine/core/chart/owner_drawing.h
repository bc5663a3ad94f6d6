#pragma once

#include <array>
#include <cstdint>

#include "canvas/painter.h"
#include "engine/core/geometry.h"
#include "vocabulary/chart_kinds.h"

namespace engine {

class YcChartSystem;

// What the client's drawing callback is told about one object, before and after it is drawn.
class OwnerDrawing {
 public:
  // There is a callback, a command is painting, and the painter has a surface to lend.
  static bool isPossible(const YcChartSystem& system, const KlPainter& painter);

  OwnerDrawing(YcChartSystem& system, KlPainter& painter, KlObject* object, KlObject* context,
               const RectWd& rect);

  bool isToBeSeen() const { return clipped_[0] < clipped_[2] && clipped_[1] < clipped_[3]; }
  int32_t call(DrawPhase phase) const;  // the callback's answer

 private:
  using Box = std::array<int32_t, 4>;

  YcChartSystem& system_;
  Ref<KlPainter> painter_;
  int32_t object_;
  int32_t context_;
  float lineWidth_;
  Box box_;
  Box clip_;
  Box clipped_;
};

}  // namespace engine
