#pragma once

#include "foundation/core/factory.h"

namespace foundation {

// Adds every class of this library that can stand in an archive.
void registerFoundationClasses(ClassFactory& factory);

}  // namespace foundation
