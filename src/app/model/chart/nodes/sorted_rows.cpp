/*
 * Puts the few nodes that were placed or changed since the last sort back among rows that are
 * otherwise still in order. noteSorted() sets the order and empties the list of strays,
 * noteStray() adds to it, and restore() takes them from its end, finds a row for each by binary
 * search and moves it there with its links. A stray stays listed until it has its row, because the
 * search passes over whatever is listed.
 */
#include "app/model/chart/nodes/sorted_rows.h"

#include <algorithm>
#include <utility>

#include "app/data/data_table_handler.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"

namespace app {
namespace {

constexpr std::size_t kMostStrays = 64;  // with more it is cheaper to sort all

}  // namespace

void SortedRows::noteSorted(RySortHandler order) {
  order_ = std::move(order);
  strays_.clear();
  hasManyStrays_ = false;
}

void SortedRows::noteStray(RyLogicNode& node, const GfDCUser* before) {
  if (!order_ || hasManyStrays_ || isStray(node)) return;
  const RyDataTableHandler& tables = chart_.getProject().getDataTableHandler();
  // Equal to its former data in this order, so the change cannot have moved it.
  if (before && order_->compare(tables, node, *before) == 0) return;
  // 64 strays fit; the 65th is not stored and sets the flag instead.
  hasManyStrays_ = strays_.size() == kMostStrays;
  if (!hasManyStrays_) strays_.emplace_back(&node);
}

bool SortedRows::isStray(const RyLogicNode& node) const {
  return std::ranges::any_of(strays_, [&](const auto& stray) { return stray.get() == &node; });
}

bool SortedRows::restore(const RySortHandler& order) {
  if (order_ != order || hasManyStrays_ || chart_.isGrouped()) return false;
  while (!strays_.empty()) {
    RyLogicNode* const stray = strays_.back().get();
    const std::optional<int> present = stray ? chart_.placement().positionOf(*stray) : std::nullopt;
    if (present) {
      const std::optional<int> row = rowFor(*stray);
      if (!row) return false;
      // The row is one to go before, counted while the stray still has its own. A node in row 5
      // stays there for a result of 5 as well as 6.
      if (*row != *present && *row != *present + 1) {
        chart_.placement().moveNodeToRow(*stray, *row, Placement::before);
        chart_.links().routeLinksOfNode(*stray);
      }
    }
    // rowFor() reads the order without a check, so the loop must not go on once it is gone.
    if (!order_) return false;
    strays_.pop_back();
  }
  return true;
}

// Before that row it stands right among those that have not strayed. Nothing when a row is empty.
std::optional<int> SortedRows::rowFor(const RyLogicNode& stray) const {
  const RyDataTableHandler& tables = chart_.getProject().getDataTableHandler();
  const auto goesBefore = [&](const RyLogicNode& node) {
    const int compared = order_->compare(tables, node, stray);
    if (compared != 0) return compared < 0;
    return node.getRecord()->getRank() < stray.getRecord()->getRank();
  };
  int begin = chart_.rows().getFirstDiagramRow(), end = chart_.rows().getFirstFreeRow();
  while (begin < end) {
    const int middle = begin + (end - begin) / 2;
    // A stray in the middle tells nothing about the order, so the next settled node is asked.
    // Without one before `end`, the rows from the middle on are cut off.
    int row = middle;
    const RyLogicNode* node = nullptr;
    for (; row < end; ++row) {
      node = chart_.placement().getNodeAtRasterPosition(row);
      if (!node) return std::nullopt;
      if (!isStray(*node)) break;
    }
    if (row < end && goesBefore(*node)) {
      begin = row + 1;
    } else {
      end = middle;
    }
  }
  return begin;
}

}  // namespace app
