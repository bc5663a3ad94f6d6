#pragma once

#include <nlohmann/json_fwd.hpp>

#include "control/base/control.h"
#include "control/web/request.h"

// A chart that runs from right to left is laid out as any other, and its picture is mirrored. So is
// what a page posts, and what it is told.
namespace gantt::detail {

bool isMirrored(const ActXBaseControl& control);

Request mirrored(Request request, ActXBaseControl& control);
void mirror(nlohmann::json& reply);

}  // namespace gantt::detail
