#pragma once

#include "api/yc_api.h"

namespace api {

// The natural size of a picture, in units of its own; 0 for one that gives none.
int getSizeOf(YcClientId, YcHandle graphic, int32_t* width, int32_t* height);

}  // namespace api
