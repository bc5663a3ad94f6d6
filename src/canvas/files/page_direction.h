#pragma once

#include "canvas/canvas.h"

namespace canvas {

// How a page is run through, for files that can't be mirrored as a whole: from right to left, 0 is
// at the right.
struct PageDirection {
  double start = 0;
  int way = 1;

  static PageDirection of(const KlCanvas& canvas) {
    const AreaDv area = canvas.getRectDv(KlCanvas::withoutBorders);
    return canvas.isRightToLeft() ? PageDirection{double(area.x) + area.right(), -1}
                                  : PageDirection();
  }

  double across(double x) const { return start + way * x; }
  // What is drawn into that area can be read.
  PageDirection turnedBack(const RectDv& area) const {
    return way == 1 ? *this : PageDirection{start - area.x1 - area.x2, 1};
  }
};

}  // namespace canvas
