#pragma once

#include <cstdint>

namespace vocabulary {

enum class StructureKind : int32_t { tree = 1, net = 2 };

}  // namespace vocabulary
