#pragma once

#include "app/views/picture.h"
#include "control/base/control.h"
#include "gantt/values.h"

// The public classes speak of places in the picture, and the view behind it has its own.
namespace gantt::detail {

inline PictureMap pictureOf(ActXBaseControl& control) { return PictureMap::of(control.view()); }

inline YcPoint describe(PicturePoint point) { return {point.x, point.y}; }
inline YcRect describe(const PictureArea& area) {
  return {area.x, area.y, area.right(), area.bottom()};
}

}  // namespace gantt::detail
