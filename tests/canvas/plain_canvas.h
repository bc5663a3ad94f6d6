#pragma once

#include "canvas/canvas.h"
#include "canvas/graphics_system.h"

namespace canvas {

// The graphics system of a client that has changed nothing.
inline KlTGISystem* newSystem() {
  thread_local foundation::Ref<KlTGISystem> system;
  system = new KlTGISystem;
  return system.get();
}

// A canvas without any device: one device unit for each world unit, until told otherwise.
class PlainCanvas : public KlCanvas {
 public:
  explicit PlainCanvas(KlTGISystem* system = newSystem(), std::int32_t outputType = epsOutput)
      : KlCanvas(system, outputType), holder_(system) {}

  using KlCanvas::setDeviceOrigin;
  using KlCanvas::setGraphics;
  using KlCanvas::setScale;

  // Its drawing area, as large as what it shows.
  void setSize(std::int32_t width, std::int32_t height) {
    setDeviceSize({width, height});
    recomputeExtentWd();
  }

 private:
  foundation::Ref<KlTGISystem> holder_;
};

}  // namespace canvas
