#pragma once

#include "foundation/core/factory.h"

namespace canvas {

// Adds every class of this library that can stand in an archive.
void registerCanvasClasses(foundation::ClassFactory& factory);

}  // namespace canvas
