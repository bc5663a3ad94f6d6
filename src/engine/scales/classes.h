#pragma once

#include "foundation/core/factory.h"

namespace engine {

// Scales, their sections and ribbons, grids, value lines, curves and the engine's date format.
void registerScaleClasses(foundation::ClassFactory& factory);

}  // namespace engine
