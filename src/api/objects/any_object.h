#pragma once

#include "api/yc_api.h"

namespace api {

// AnyObjectAttr::hold, for callers in C++ that hold very many objects: takes a reference, or with a
// negative change gives one back.
int changeHold(YcClientId, YcHandle object, int32_t change);

}  // namespace api
