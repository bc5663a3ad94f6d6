#pragma once

#include "engine/core/geometry.h"
#include "foundation/axis/notches.h"

namespace canvas {
class KlCanvas;
}

namespace engine {

class YcTimeBand;

// The notches of a chart's time axis, looked for by their distance on the screen.
class YcTimeNotchHandler : public KlTimeNotchHandler {
  KL_CLASS(1621, 1621, KlTimeNotchHandler::classId, 120)

 public:
  using KlTimeNotchHandler::KlTimeNotchHandler;

  // The next notch on one side of a time, if it is at most `pixels` away. When it is too far, and
  // with `otherSideToo`, the one on the other side gets its turn. Null when the side has no notch,
  // and for times outside the band.
  const Notch* findNotchNear(Direction direction, Seconds time, int pixels, const YcTimeBand& band,
                             const KlCanvas& canvas, bool otherSideToo = true);
};

}  // namespace engine
