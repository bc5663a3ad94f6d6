#pragma once

#include "foundation/core/factory.h"

namespace engine {

// Projects with their nodes, links and structures.
void registerProjectClasses(foundation::ClassFactory& factory);

}  // namespace engine
