#pragma once

#include <algorithm>

#include "canvas/painter.h"
#include "foundation/axis/time_section.h"

namespace engine {

// Far out, nights and weekends are narrower than a pixel. Time off of that kind is not shown then:
// some of it would meet a pixel, and some not. On paper, whose dots are finer, it would be a comb of
// hairlines. Whole days off are measured by one, so that they come and go together.
class VisibleTimeOff {
 public:
  VisibleTimeOff(const canvas::KlPainter& painter, const foundation::KlTimeSection& section)
      : pixelsPerSecond_(section.getScale() *
                         std::min(painter.getCanvas().getFactors().x, pixelsOfScreen)) {}

  bool includes(foundation::Seconds length) const {
    constexpr foundation::Seconds day = 24 * 3600, nearlyADay = 20 * 3600;
    return pixelsPerSecond_ * (length < nearlyADay ? length : day) >= 1;
  }

 private:
  static constexpr double pixelsOfScreen = 96.0 / 2540;  // in 1/100 mm

  double pixelsPerSecond_;
};

}  // namespace engine
