#pragma once

#include <nlohmann/json_fwd.hpp>

#include "control/base/picture.h"
#include "control/web/request.h"

// What a page posts to a chart that runs from right to left, and what it is told.
namespace gantt::detail {

Request mirrored(Request request, ActXBaseControl& control);
void mirror(nlohmann::json& reply);

}  // namespace gantt::detail
