#pragma once

#include <memory>

#include "app/interaction/base/drag.h"

namespace app {

class RyCurveHandler;

// How far above its own value a point is drawn: by its curve's addend, the values that a cumulated
// curve has had before, and the curves below.
double getBaseValue(const RyCurveHandler& curves, const RyCurve& curve, uint32_t time);

// The drag of the curve's point at or next to the press; null where there is none. The point stays
// between its neighbours, and its value snaps to the lines of the histogram's grid.
std::unique_ptr<Drag> beginCurvePointDrag(RyMouseHandler& mouse, Action action,
                                          const MouseInput& press, RyHistogram& histogram,
                                          RyCurve& curve);

}  // namespace app
