#pragma once

#include "engine/core/geometry.h"

namespace engine {

class YcBarNode;

// How far the links of a bar can reach beside it, whether or not they have been routed. Rows are
// packed by that: so it makes no difference which comes first, and names still have room when they
// move away from their bars. Where a link may leave above or below instead, that room stays free.
Sides<int32_t> getRoomForLinksToCome(const YcBarNode& node);

}  // namespace engine
