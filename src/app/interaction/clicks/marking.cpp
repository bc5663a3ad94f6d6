#include "app/interaction/clicks/marking.h"

#include <unordered_set>

#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/selection.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"

namespace app {
namespace {

struct Marks {
  std::unordered_set<const RyLogicNode*> nodes;
  std::unordered_set<const RyBarGroup*> groups;
};

Marks marksOf(RyBarChart& chart) {
  const std::vector<RyLogicNode*> nodes = chart.selection().nodes();
  const auto& groups = chart.getGroupHandler().tree().selectedGroups();
  return {{nodes.begin(), nodes.end()}, {groups.begin(), groups.end()}};
}

void changeMarks(RyBarView& view, const auto& change) {
  const Marks before = marksOf(view.getChart());
  change(view.getChart());
  const Marks after = marksOf(view.getChart());
  RyEventInfoHandler& events = view.getEventInfoHandler();
  if (after.nodes != before.nodes) events.getEventInfo(EventType::nodesMarked).add();
  if (after.groups != before.groups) events.getEventInfo(EventType::groupsMarked).add();
}

// One that has lost its upper half only when there is no other.
RyLogicNode* selectFirstRowInView(RyBarView& view) {
  const RyBarChartComponent pane = view.getTimeComponent();
  const PixelArea area = view.getViewComponent(pane).getViewRect().inner;
  const std::optional<PointedRow> top = rowAt(view, pane, {area.x, area.y});
  if (!top) return nullptr;
  RyLogicNode* const whole =
      selectFirstRow(view.getChart(), top->row + (top->half == RowSide::below));
  return whole ? whole : selectFirstRow(view.getChart(), top->row);
}

}  // namespace

void markNode(RyBarView& view, RyLogicNode& node, KeyState keys) {
  changeMarks(view, [&](RyBarChart& chart) {
    if (keys.shift) return selectRowsUpTo(chart, node);
    chart.selection().selectNode(node, keys.control ? SelectMode::toggle : SelectMode::replace);
  });
}

void markGroup(RyBarView& view, RyBarGroup& group, KeyState keys) {
  changeMarks(view, [&](RyBarChart& chart) {
    selectGroup(
        chart.getGroupHandler(), group,
        {.shift = keys.shift, .control = keys.control, .deselectNodes = true, .fireEvent = true});
  });
}

void unmarkAll(RyBarView& view) {
  changeMarks(view, [](RyBarChart& chart) {
    chart.links().selection().clearLinkSelection();
    chart.selection().clearSelection();
    deselectAllGroups(chart.getGroupHandler(), /*fireEvent=*/true);
  });
}

bool markNextRow(RyBarView& view, RowStep step, KeyState keys) {
  const bool goesOn = canMoveSelection(view.getChart());
  RyLogicNode* next = nullptr;
  changeMarks(view, [&](RyBarChart& chart) {
    next = goesOn ? moveSelection(chart, step, keys.shift) : selectFirstRowInView(view);
  });
  if (next) scrollRowIntoView(view, *next);
  return goesOn || next;
}

bool markNextBar(RyBarView& view, int direction) {
  RyBarChart& chart = view.getChart();
  const RyGroupHandler& groups = chart.getGroupHandler();
  const RyLogicNode* const marked = chart.selection().getSingleSelectedNode();
  if (!marked || !isInSharedRow(groups, *marked)) return false;
  const ArrowKey key = direction < 0 ? ArrowKey::left : ArrowKey::right;
  RyLogicNode* const next = getNeighbourNode(groups, key, *marked);
  if (!next || next == marked) return false;
  markNode(view, *next, {});
  scrollBarIntoView(view, *next);
  return true;
}

}  // namespace app
