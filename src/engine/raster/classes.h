#pragma once

#include "foundation/core/factory.h"

namespace engine {

// The raster, its bands, frames and positions.
void registerRasterClasses(foundation::ClassFactory& factory);

}  // namespace engine
