/*
 * Flips points, anchor places and rectangles left to right where the view is mirrored, and
 * otherwise keeps their horizontal position.
 */
#include "control/base/picture.h"

#include "app/views/bar_view.h"
#include "app/views/picture.h"

namespace gantt::detail {

bool isMirrored(const ActXBaseControl& control) { return app::isMirrored(control.view()); }

Point acrossPicture(const ActXBaseControl& control, Point pixel) {
  if (!isMirrored(control)) return pixel;
  return {control.view().getPictureSize().width - 1 - pixel.x, pixel.y};
}

NinePoint acrossPicture(const ActXBaseControl& control, NinePoint place) {
  const int fromMiddle = columnOf(place) - 1;
  // In column 0 fromMiddle is -1, so the number grows by 2, to column 2 of the same row; column 1
  // stays.
  return isMirrored(control) ? NinePoint(int(place) - 2 * fromMiddle) : place;
}

YcRect rectInPicture(const ActXBaseControl& control, const PixelArea& ofView) {
  const auto [x, y, width, height] = ofView;
  const int left = isMirrored(control) ? control.view().getPictureSize().width - x - width : x;
  return {left, y, left + width, y + height};
}

}  // namespace gantt::detail
