#pragma once

#include <cstdint>
#include <vector>

#include "calendar/scheduling/activities.h"

// What the wrapper uses beside gsExecuteCommand, since they may have very many activities: one
// call does what takes several there, and dates are seconds. The answers are the same.
namespace calendar {

// The attributes of these names; the kind has none.
struct GsActivitySetup {
  GsNode::Kind kind{};
  std::int32_t calendar = 0;
  TimeUnit timeUnit = TimeUnit::day;
  std::int32_t duration = 0;
  Seconds actualStart = 0;
  Seconds actualEnd = 0;
  Seconds startNotEarlierThan = 0;
  Seconds endNotLaterThan = 0;
};
std::int32_t gsSetUpActivity(std::int32_t client, std::int32_t node, const GsActivitySetup& setup);

struct GsActivityResults : GsSchedulObject::Results {
  TimeUnit timeUnit{};  // of the floats
};
std::int32_t gsGetResults(std::int32_t client, std::int32_t node, GsActivityResults* results);

// What GsProjectAttr::firstChangedNode and nextChangedNode tell one by one.
std::int32_t gsGetChangedNodes(std::int32_t client, std::int32_t project,
                               std::vector<std::int32_t>* nodes);

}  // namespace calendar
