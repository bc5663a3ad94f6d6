#pragma once

#include <vector>

#include "api/yc_api.h"

namespace api {

// The handles in a collection, or of all that a selector finds, for callers in C++. Those of a
// collection may name nothing any more.
int getMembersOf(YcClientId, YcHandle object, std::vector<YcHandle>* members);

}  // namespace api
