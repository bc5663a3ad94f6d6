#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <vector>

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLogicNode;
class RyNode;

// The record of a node that is yet to be made.
struct NewNode {
  std::unique_ptr<RyNode> record;
  std::optional<std::size_t> parent = {};  // in an outline, among those before it
};

// From the top down, the order in which `nodes` stand afterwards. Each goes below the nearest one
// above it that is copied, too.
std::vector<NewNode> copyNodes(const RyBarChart& chart, std::vector<RyLogicNode*>& nodes);

}  // namespace app
