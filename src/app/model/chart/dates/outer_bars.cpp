#include "app/model/chart/dates/outer_bars.h"

#include <algorithm>
#include <functional>

#include "app/grouping/rows/logic_node.h"

namespace app {
namespace {

constexpr std::size_t kFirstOnes = 32;
constexpr std::size_t kShareInReserve = 64;

}  // namespace

int64_t OuterBars::reachOf(DateSpan dates) const {
  return side_ == Side::first ? -int64_t{dates.start} : int64_t{dates.end};
}

void OuterBars::clear() {
  bars_.clear();
  limit_ = kNoLimit;
  areTrusted_ = true;
}

bool OuterBars::add(std::vector<DatedNode> nodes) {
  const auto reach = [this](const DatedNode& bar) { return reachOf(bar.dates); };
  // Summary bars reach no further than those that they stand for.
  std::erase_if(nodes, [&](const DatedNode& bar) {
    return reach(bar) < limit_ || !dynamic_cast<const RyLogicNode*>(bar.node);
  });
  if (nodes.empty()) return false;
  const std::vector<DatedNode> outermost = get();
  const bool isAnyOutermost =
      outermost.size() < kFirstOnes || std::ranges::any_of(nodes, [&](const DatedNode& bar) {
        return reach(bar) >= reach(outermost.back());
      });
  std::ranges::copy(presentBars(), std::back_inserter(nodes));
  if (limit_ == kNoLimit) most_ = std::max(2 * kFirstOnes, nodes.size() / kShareInReserve);
  const std::size_t kept = std::min(nodes.size(), most_);
  std::ranges::partial_sort(nodes, nodes.begin() + kept, std::greater(), reach);
  if (kept < nodes.size()) limit_ = reach(nodes[kept - 1]);
  nodes.resize(kept);
  bars_.clear();
  for (const auto& [node, dates] : nodes) {
    bars_.push_back({dynamic_cast<RyLogicNode*>(node), dates});
  }
  return isAnyOutermost;
}

bool OuterBars::removeThose(const std::function<bool(const GfNode&)>& isMeant) {
  std::size_t place = 0;
  bool isAnyOutermost = false;
  std::erase_if(bars_, [&](const Bar& bar) {
    const bool leaves = !bar.node.get() || isMeant(*bar.node.get());
    isAnyOutermost |= place++ < kFirstOnes && leaves;
    return leaves;
  });
  return isAnyOutermost;
}

std::vector<DatedNode> OuterBars::presentBars(std::size_t most) const {
  std::vector<DatedNode> nodes;
  for (const auto& [node, dates] : bars_) {
    if (nodes.size() == most) break;
    if (node.get()) nodes.push_back({node.get(), dates});
  }
  return nodes;
}

std::vector<DatedNode> OuterBars::get() const { return presentBars(kFirstOnes); }

bool OuterBars::areOutermost() const {
  return areTrusted_ && (limit_ == kNoLimit || get().size() == kFirstOnes);
}

bool OuterDates::add(const std::vector<DatedNode>& nodes) {
  const bool isAnyFirst = first.add(nodes);
  return last.add(nodes) || isAnyFirst;
}

std::optional<DateSpan> OuterDates::range() const {
  const std::optional<DateSpan> starts = rangeOf(first.get()), ends = rangeOf(last.get());
  return starts && ends ? std::optional(DateSpan{starts->start, ends->end}) : std::nullopt;
}

}  // namespace app
