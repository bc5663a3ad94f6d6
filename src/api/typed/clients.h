#pragma once

#include <string_view>

#include "api/yc_api.h"

namespace api {

// SystemAttr::openTrace for the calls of this client alone, whatever SystemAttr::tracePerClient
// says. Clients that name the same file share it.
int openOwnTrace(YcClientId, std::u16string_view fileName);

}  // namespace api
