#pragma once

#include "foundation/core/factory.h"

namespace engine {

// Adds the classes of data containers that can stand in an archive.
void registerDataClasses(foundation::ClassFactory& factory);

}  // namespace engine
