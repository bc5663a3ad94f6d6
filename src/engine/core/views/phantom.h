#pragma once

#include "canvas/painter.h"
#include "engine/core/geometry.h"

namespace engine {

// What views need of the outlines that follow a drag. A phantom enters YcChartSystem::phantoms to
// be called by all views of its client.
class Phantom {
 public:
  // Lower ones are drawn first.
  virtual int drawingOrder() const = 0;
  virtual bool isShownWith(const KlPainter& painter) const = 0;
  virtual void paintDuringRepaint(KlPainter& painter) = 0;
  // The view has scrolled; the phantom keeps its place on the device.
  virtual void followScroll(KlPainter& painter) = 0;

  virtual void showWith(KlPainter& painter) = 0;
  virtual void eraseFrom(KlPainter& painter) = 0;
  virtual void eraseEverywhere() = 0;

 protected:
  ~Phantom() = default;
};

}  // namespace engine
