/*
 * Keeps up to 32 bars with the latest end dates, and asks the chart for their present corners each
 * time, so that only the choice of bars is stored and not their places.
 */
#include "app/model/chart/dates/last_bars.h"

#include <algorithm>

#include "app/grouping/rows/logic_node.h"
#include "wrapper/chart.h"

namespace app {

void LastBars::add(std::vector<DatedNode> nodes) {
  constexpr std::size_t kCount = 32;
  // A kept bar that is passed in again gives way to the new entry with its new date. The others
  // join with a start of 0, as only ends are compared.
  for (const Bar& bar : bars_) {
    RyLogicNode* const node = bar.node.get();
    if (node && std::ranges::find(nodes, node, &DatedNode::node) == nodes.end())
      nodes.push_back({node, {0, bar.end}});
  }
  const auto last = nodes.begin() + std::min(kCount, nodes.size());
  std::ranges::partial_sort(nodes, last, std::greater(),
                            [](const DatedNode& node) { return node.dates.end; });
  bars_.clear();
  for (const DatedNode& node : std::span(nodes.begin(), last)) {
    bars_.push_back({dynamic_cast<RyLogicNode*>(node.node), node.dates.end});
  }
}

std::optional<int32_t> LastBars::getRightEnd(const GfChart& chart) const {
  std::optional<int32_t> right;
  for (const Bar& bar : bars_) {
    const RyLogicNode* const node = bar.node.get();
    const auto corner = node ? node->getCoord(chart, BoxMeasure::bottomRight) : std::nullopt;
    if (corner) right = std::max(right.value_or(corner->x), corner->x);
  }
  return right;
}

}  // namespace app
