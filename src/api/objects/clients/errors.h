#pragma once

#include "api/yc_api.h"

namespace api {

// ClientAttr::reportsAllErrors, for callers in C++ that switch it all the time. `before` gets what
// held until now.
int setReportsAllErrors(YcClientId, bool on, bool* before);

}  // namespace api
