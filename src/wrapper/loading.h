#pragma once

#include <memory>
#include <vector>

#include "wrapper/core/typed.h"

// Objects that come from a file get wrappers, so that their handles lead somewhere.
namespace wrapper {

using Wrappers = std::vector<std::unique_ptr<GfObject>>;

// One of the right class for each object that has none yet. They refer to their objects.
Wrappers wrapObjectsOf(GfProject& project);  // also of its charts
Wrappers wrapObjectsOf(GfChart& chart);

}  // namespace wrapper
