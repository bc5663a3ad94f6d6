#pragma once

#include <optional>
#include <vector>

#include "app/data/sort_handler.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLogicNode;

// Remembers by what the rows of a chart without groups were sorted, and which nodes may have
// strayed from that since. These find their places among the others, so that one new node doesn't
// cost a sort of all.
class SortedRows {
 public:
  explicit SortedRows(RyBarChart& chart) : chart_(chart) {}

  // Each node has a row to itself, in this order. Those that stray later don't end that.
  void noteSorted(RySortHandler order);
  void forget() { order_.reset(); }
  bool areSorted() const { return order_.has_value(); }
  // It has been placed, or got other data than `before`.
  void noteStray(RyLogicNode& node, const GfDCUser* before = nullptr);

  // False when all nodes have to be sorted for this order.
  bool restore(const RySortHandler& order);

 private:
  std::optional<int> rowFor(const RyLogicNode& stray) const;
  bool isStray(const RyLogicNode& node) const;

  RyBarChart& chart_;
  std::optional<RySortHandler> order_;
  std::vector<Watched<RyLogicNode>> strays_;
  bool hasManyStrays_ = false;  // more than it remembers
};

}  // namespace app
