#pragma once

#include <optional>

#include "app/planning/context.h"

namespace app::RyResourceScheduler {

// A record of the table of assignments, with the records that it names.
struct Assignment {
  RyNode* record;
  bool isResult;            // an earlier run has made it
  std::optional<int> type;  // the first whose field names a resource
  RyNode* resource = nullptr;
  bool namesOperation = false;
  RyNode* operation = nullptr;
};

std::vector<Assignment> readAssignments(const Context& context);

}  // namespace app::RyResourceScheduler
