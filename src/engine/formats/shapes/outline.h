#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/geometry.h"

namespace engine {

// The corners of a closed figure that does not cross itself, in either direction. The first one is
// not repeated.
using Outline = std::vector<PointWd>;

Outline cornersOf(const RectWd& rect);
RectWd boundsOf(const Outline& outline);
Outline shifted(Outline outline, PointWd by);
// With every edge moved outwards by a distance; inwards by a negative one.
Outline grown(const Outline& outline, int32_t distance);

// What is to be seen of a figure behind another one. Nothing when that would be a ring.
std::vector<Outline> visiblePartsOf(const Outline& back, const Outline& front);

}  // namespace engine
