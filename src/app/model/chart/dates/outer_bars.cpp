#include "app/model/chart/dates/outer_bars.h"

#include <algorithm>

#include "app/grouping/rows/logic_node.h"

namespace app {

void OuterBars::add(std::vector<DatedNode> nodes) {
  constexpr std::size_t kCount = 32;
  for (const DatedNode& bar : get()) {
    if (std::ranges::find(nodes, bar.node, &DatedNode::node) == nodes.end()) nodes.push_back(bar);
  }
  const auto count = nodes.begin() + std::min(kCount, nodes.size());
  std::ranges::partial_sort(nodes, count, [this](const DatedNode& a, const DatedNode& b) {
    return side_ == Side::first ? a.dates.start < b.dates.start : a.dates.end > b.dates.end;
  });
  bars_.clear();
  for (const auto& [node, dates] : std::span(nodes.begin(), count)) {
    bars_.push_back({dynamic_cast<RyLogicNode*>(node), dates});
  }
}

std::vector<DatedNode> OuterBars::get() const {
  std::vector<DatedNode> nodes;
  for (const auto& [node, dates] : bars_) {
    if (node.get()) nodes.push_back({node.get(), dates});
  }
  return nodes;
}

}  // namespace app
