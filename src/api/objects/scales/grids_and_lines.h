#pragma once

#include "api/objects/scales/chart_objects.h"

namespace engine {
class YcGridAndLineBase;
}

namespace api {

// The attributes that grids and value lines share: the base of the tables of both.
extern const Attributes kGridAndLine;

// After a change: repaints it. A band grid draws nothing, but gives its bands their height.
void followGridOrLine(YcGridAndLineBase& object);

}  // namespace api
