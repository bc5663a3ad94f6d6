#include "app/views/place_in_rows.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// They tell a row that was moved from one above which others have come.
constexpr int kRowsAboveView = 10;

int32_t topOfDiagram(RyBarChart& chart) {
  return areaOfRow(chart, chart.rows().getFirstDiagramRow()).topLeft.y;
}

// Nothing for a member of a folded group, whose bar lies in the group's row.
std::optional<int> ownRowOf(RyBarChart& chart, const RyLogicNode& node) {
  const std::optional<int> row = chart.placement().rowShowing(node);
  if (!row || !chart.isGrouped()) return row;
  const int diagramRow = *row - chart.rows().getFirstDiagramRow();
  return chart.getGroupHandler().getNodeOfRow(diagramRow) == &node ? row : std::nullopt;
}

bool headsFoldedGroup(RyBarChart& chart, const RyLogicNode& node) {
  const RyBarGroup* const group = chart.placement().getHeadedGroup(node);
  return group && group->isCollapsed();
}

WorldArea areaOf(Cell& cell) {
  const auto corner = [&](CellAnchor anchor) {
    cell.set(PositionAttr::anchor, anchor);
    return cell.getWorldCoordinates().value_or(Point{});
  };
  return {corner(CellAnchor::start), corner(CellAnchor::end)};
}

// Without groups one query for all rows costs a fraction of one for each.
std::vector<std::pair<int, RyLogicNode*>> ownersOfRows(RyBarChart& chart, int first, int count) {
  const NodePlacement& placement = chart.placement();
  std::vector<std::pair<int, RyLogicNode*>> owners;
  if (chart.isGrouped()) {
    for (int row = first; row < first + count; ++row)
      for (RyLogicNode* const node : placement.getOwnersOfRow(row)) owners.emplace_back(row, node);
    return owners;
  }
  for (RyLogicNode* const node : placement.getOwnersOfRows(first, first + count - 1))
    owners.emplace_back(*placement.positionOf(*node), node);
  return owners;
}

// For each number, how many up to there can be picked so that none is less than the one before it.
std::vector<int> countInOrder(const std::vector<int>& numbers) {
  std::vector<int> counts;
  std::vector<int> ends;  // for each count, the least number with which it can end
  for (const int number : numbers) {
    const auto end = std::ranges::upper_bound(ends, number);
    counts.push_back(static_cast<int>(end - ends.begin()) + 1);
    if (end == ends.end()) {
      ends.push_back(number);
    } else {
      *end = number;
    }
  }
  return counts;
}

// Which of the rows have these numbers because others came and went. As few as possible have moved;
// where it can have been either of two, both have.
std::vector<std::size_t> findUnmoved(const std::vector<int>& numbers) {
  std::vector<int> backwards(numbers.rbegin(), numbers.rend());
  for (int& number : backwards) number = -number;
  const std::vector<int> upTo = countInOrder(numbers), from = countInOrder(backwards);
  const int most = numbers.empty() ? 0 : std::ranges::max(upTo);
  std::vector<std::vector<std::size_t>> choices(most);
  for (std::size_t i = 0; i < numbers.size(); ++i)
    if (upTo[i] + from[numbers.size() - 1 - i] == most + 1) choices[upTo[i] - 1].push_back(i);
  std::vector<std::size_t> unmoved;
  for (const std::vector<std::size_t>& choice : choices)
    if (choice.size() == 1) unmoved.push_back(choice.front());
  return unmoved;
}

}  // namespace

WorldArea areaOfRow(RyBarChart& chart, int row) {
  Cell cell = chart.rows().cell(row);
  return areaOf(cell);
}

void PlaceInRows::noteRow(RyBarChart& chart, RyLogicNode& node, int32_t top, int32_t bottom) {
  staysAtTop_ = false;
  rows_ = {{&node, top, bottom, headsFoldedGroup(chart, node)}};
}

void PlaceInRows::noteRows(RyBarChart& chart, int32_t height) {
  rows_.clear();
  staysAtTop_ = distance_ == 0;
  const int first = chart.rows().getFirstDiagramRow(), last = chart.rows().getLastDiagramRow();
  const int32_t top = topOfDiagram(chart) + distance_;
  Cell cell = chart.rows().cell(first);
  const auto areaAt = [&, column = cell.column()](int row) {
    cell.moveTo(column, row);
    return areaOf(cell);
  };
  const int firstInView = *std::ranges::partition_point(
      std::views::iota(first, last + 1), [&](int row) { return areaAt(row).bottomRight.y <= top; });
  const int from = std::max(firstInView - kRowsAboveView, first);
  std::vector<WorldArea> areas;
  for (int row = from; row <= last; ++row) {
    const WorldArea area = areaAt(row);
    if (area.topLeft.y >= top + height) break;
    areas.push_back(area);
  }
  for (const auto& [row, node] : ownersOfRows(chart, from, static_cast<int>(areas.size())))
    rows_.push_back({node, areas[row - from].topLeft.y - top, areas[row - from].bottomRight.y - top,
                     headsFoldedGroup(chart, *node)});
}

bool PlaceInRows::isFirstRowHidden(RyBarChart& chart) const {
  if (staysAtTop_) return false;
  const auto first =
      std::ranges::find_if(rows_, [](const Row& row) { return row.isInView() && row.node.get(); });
  return first != rows_.end() && !ownRowOf(chart, *first->node.get());
}

const RyLogicNode* PlaceInRows::findToggledGroup(RyBarChart& chart) const {
  const auto toggled = std::ranges::find_if(rows_, [&](const Row& row) {
    return row.isInView() && row.node.get() &&
           headsFoldedGroup(chart, *row.node.get()) != row.isFolded;
  });
  return toggled == rows_.end() ? nullptr : toggled->node.get();
}

void PlaceInRows::followRows(RyBarChart& chart) {
  if (staysAtTop_) return;
  std::vector<const Row*> found;
  std::vector<int> numbers;
  for (const Row& row : rows_) {
    const RyLogicNode* const node = row.node.get();
    const std::optional<int> number = node ? ownRowOf(chart, *node) : std::nullopt;
    if (!number) continue;
    found.push_back(&row);
    numbers.push_back(*number);
  }
  if (std::ranges::none_of(found, &Row::isInView)) {
    if (const std::optional<int> group = findFoldedGroup(chart)) {
      distance_ = areaOfRow(chart, *group).topLeft.y - topOfDiagram(chart);
      return;
    }
  }
  const std::vector<std::size_t> stayed = findUnmoved(numbers);
  if (stayed.size() * 2 <= found.size()) return;  // all have been sorted anew
  const auto first =
      std::ranges::find_if(stayed, [&](std::size_t i) { return found[i]->isInView(); });
  if (first == stayed.end()) {
    // What follows those above the view has taken the place of those in it.
    distance_ = areaOfRow(chart, numbers[stayed.back()]).bottomRight.y;
  } else {
    const WorldArea row = areaOfRow(chart, numbers[*first]);
    distance_ = row.topLeft.y - found[*first]->top;
    // A high row that is folded below its top would go out of view.
    if (row.bottomRight.y - distance_ <= kLeastVisible) distance_ = row.topLeft.y;
  }
  distance_ -= topOfDiagram(chart);
}

bool PlaceInRows::shows(RyBarChart& chart, const RyLogicNode& node, int32_t height) const {
  const std::optional<int> row = ownRowOf(chart, node);
  if (!row) return false;
  const WorldArea area = areaOfRow(chart, *row);
  const int32_t top = topOfDiagram(chart) + distance_;
  return area.topLeft.y >= top && area.bottomRight.y <= top + height;
}

// The group in which the rows in view have been folded.
std::optional<int> PlaceInRows::findFoldedGroup(RyBarChart& chart) const {
  if (!chart.isGrouped()) return {};
  for (const Row& row : rows_) {
    const RyLogicNode* const node = row.isInView() ? row.node.get() : nullptr;
    const RyBarGroup* group = node ? chart.getGroupHandler().getMappedGroupForNode(node) : nullptr;
    while (group && !group->isRoot() && !group->isShown()) group = group->getParent();
    if (group && !group->isRoot()) return group->getStartRow();
  }
  return {};
}

PlaceInRows PlaceInRows::among(const SameNodes& same) const {
  PlaceInRows place = *this;
  for (Row& row : place.rows_) row.node = same[row.node.get()];
  return place;
}

}  // namespace app
