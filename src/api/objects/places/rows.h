#pragma once

#include "api/yc_api.h"

namespace api {

// Sets an attribute of all rows that a rectangle touches, for callers in C++. ycSetBandAttr takes
// most attributes for the columns too.
int setRowsAttr(YcClientId, YcHandle rect, int32_t attribute, int32_t value, YcText text);

}  // namespace api
