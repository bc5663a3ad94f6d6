#pragma once

#include "foundation/core/factory.h"

namespace engine {

// Formats with their partitions, fields and shapes, and highlights.
void registerFormatClasses(foundation::ClassFactory& factory);

}  // namespace engine
