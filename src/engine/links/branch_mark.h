#pragma once

#include <optional>

#include "engine/core/geometry.h"

namespace engine {

class YcLinkSection;

inline constexpr int32_t kBranchMarkSize = 50;  // from its middle

// In a bar chart each link has sections of its own, also where several leave or enter one end of a
// bar along the same line. A mark where they part tells that from a crossing. Answers its place, if
// there is one where this section ends.
std::optional<PointWd> findBranchBehind(YcLinkSection& section);

}  // namespace engine
