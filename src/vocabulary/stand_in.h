#pragma once

#include "vocabulary/node.h"

namespace vocabulary {

// A node that may have no bar of its own, while this one has: then its links are drawn here.
inline constexpr NodeAttr::Set<NodeAttr> kStandsFor{2001};

}  // namespace vocabulary
