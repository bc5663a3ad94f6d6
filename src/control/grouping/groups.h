#pragma once

#include <span>

#include "control/base/control.h"
#include "gantt/group.h"

namespace app {
class RyBarGroup;
}

// How the handles of groups are made.
namespace gantt::detail {

// Null and the root give an empty handle.
YcGroup groupHandle(ActXBaseControl& control, const RyBarGroup* group);
YcGroupCollection theseGroups(ActXBaseControl& control, std::span<RyBarGroup* const> groups);

}  // namespace gantt::detail
