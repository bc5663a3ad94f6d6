#pragma once

#include "api/objects/scales/chart_objects.h"

namespace api {

// The attributes that grids and value lines share: the base of the tables of both.
extern const Attributes kGridAndLine;

}  // namespace api
