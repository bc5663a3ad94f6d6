#pragma once

#include <cstdint>

#include "engine/core/geometry.h"

namespace engine {

class YcChart;
class YcView;

// What views and charts need of the outlines that follow a drag; see engine/feedback/. A phantom
// enters YcChartSystem::phantoms to be called by all views of its client.
class Phantom {
 public:
  // Lower ones are drawn first.
  virtual int drawingOrder() const = 0;
  virtual bool isShownIn(const YcView& view) const = 0;
  virtual void paintDuringRepaint(YcView& view) = 0;
  // The view has scrolled, and has moved its pixels that far.
  virtual void followScroll(YcView& view, PointDv moved) = 0;
  // A figure that was flipped into a window has to be out of it while the pixels change.
  virtual void setFlipsShown(int64_t window, bool shown) = 0;

  // They are about to end, and cannot be painted any more.
  virtual void forget(YcView& view) = 0;
  virtual void forget(YcChart& chart) = 0;
  // It ends itself, or the chart that owns it: what it is to show may hold either.
  virtual void letGo() = 0;

 protected:
  ~Phantom() = default;
};

}  // namespace engine
