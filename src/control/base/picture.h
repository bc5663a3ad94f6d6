#pragma once

#include "control/base/control.h"
#include "gantt/values.h"
#include "vocabulary/nine_point.h"
#include "wrapper/view.h"

// The picture of a chart that runs from right to left is mirrored, and the view behind it lies as
// any other. Pages and programs mean the picture.
namespace gantt::detail {

bool isMirrored(const ActXBaseControl& control);

// From the picture to the view, or back.
Point acrossPicture(const ActXBaseControl& control, Point pixel);
NinePoint acrossPicture(const ActXBaseControl& control, NinePoint place);
YcRect rectInPicture(const ActXBaseControl& control, const PixelArea& ofView);

}  // namespace gantt::detail
