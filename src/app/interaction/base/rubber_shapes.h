#pragma once

#include <memory>

#include "app/engine_names.h"
#include "vocabulary/drawing.h"
#include "wrapper/phantoms.h"

namespace app {

// A rubber line or rectangle. It flips the pixels of a window, so it is in no picture that is
// painted for a browser.
template <class Phantom>
std::unique_ptr<Phantom> makeRubberShape(GfChart& chart) {
  constexpr int visibleWhenFlipped = 2;  // an index into the palette: black would flip no bits
  auto shape = std::make_unique<Phantom>(chart);
  shape->set(PhantomAttr::drawing, PhantomDrawing::flipsPixels);
  shape->set(PhantomAttr::positioning, PhantomPositioning::exact);
  shape->set(PhantomAttr::lineType, static_cast<int>(LineType::solid));
  shape->set(PhantomAttr::lineColor, visibleWhenFlipped);
  return shape;
}

}  // namespace app
