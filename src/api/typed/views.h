#pragma once

#include "api/yc_api.h"

namespace api {

// The node whose bar lies at a pixel, also where a line or a link lies over it; 0 for none.
int identifyNode(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle* node);

}  // namespace api
