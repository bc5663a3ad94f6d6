#pragma once

#include <string_view>

#include "api/yc_api.h"

namespace api {

// AnyObjectAttr::hold, for callers in C++ that hold very many objects: takes a reference, or with a
// negative change gives one back.
int changeHold(YcClientId, YcHandle object, int32_t change);
// ycCreateTC and ycCreateNode, with the first reference.
int createHeldContainer(YcClientId, YcHandle project, int32_t kind, YcHandle* container);
int createHeldNode(YcClientId, YcHandle project, int32_t kind, YcHandle* node);
// AnyObjectAttr::id, of an object whose owner's table wants names.
int setName(YcClientId, YcHandle object, std::u16string_view id);

}  // namespace api
