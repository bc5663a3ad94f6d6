/*
 * Changes which nodes, groups and cells are marked, by click or by key, and keeps the view and the
 * events in step. Each change of nodes or groups runs inside changeMarks(), which compares the
 * marks before and after. The key functions find the next row, page, bar or cell from the present
 * mark, move the mark there, scroll to it and then mark a cell in it. That order matters: the cell
 * is derived from the new selection, and it is marked only if the application accepts it.
 */
#include "app/interaction/clicks/marking.h"

#include <algorithm>
#include <unordered_set>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/selection.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

// A copy of the marks at one moment. The pointers are only compared, and as sets, so order plays
// no part.
struct Marks {
  std::unordered_set<const RyLogicNode*> nodes;
  std::unordered_set<const RyBarGroup*> groups;
};

Marks marksOf(RyBarChart& chart) {
  const std::vector<RyLogicNode*> nodes = chart.selection().nodes();
  const auto& groups = chart.getGroupHandler().tree().selectedGroups();
  return {{nodes.begin(), nodes.end()}, {groups.begin(), groups.end()}};
}

// Adds an event only for a real difference. A plain click on the only marked node replaces the
// selection with itself, and no event is added here.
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
  // With the upper left pixel in the lower half of row 7, row 8 is tried first, and row 7 only if
  // that selects nothing.
  RyLogicNode* const whole =
      selectFirstRow(view.getChart(), top->row + (top->half == RowSide::below));
  return whole ? whole : selectFirstRow(view.getChart(), top->row);
}

void markField(RyBarView& view, const ShownField& field) {
  // Asks first, so a refused field never gets the mark.
  if (accepts(view.eventSelectField(field.describe(view, field.getMiddle(view))))) field.mark();
}

// From a group's title, these are the bars in its row.
RyLogicNode* findNextBar(RyBarChart& chart, ArrowKey key) {
  const RyGroupHandler& groups = chart.getGroupHandler();
  const auto& markedGroups = groups.tree().selectedGroups();
  if (const RyLogicNode* const node = chart.selection().getSingleSelectedNode())
    return isInSharedRow(groups, *node) ? getNeighbourNode(groups, key, *node) : nullptr;
  // With several nodes marked, or not exactly one group, there is no clear place to start from.
  if (!chart.selection().isEmpty() || markedGroups.size() != 1) return nullptr;
  return getFirstInSharedRow(groups, key, **markedGroups.begin());
}

}  // namespace

void markNode(RyBarView& view, RyLogicNode& node, KeyState keys) {
  changeMarks(view, [&](RyBarChart& chart) {
    // Shift wins over control when both are held.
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

void unmarkFolded(RyBarView& view) {
  changeMarks(view, [](RyBarChart& chart) {
    for (RyBarGroup* const group : getSelectedGroups(chart.getGroupHandler())) {
      // Only marks that no longer show are taken away: groups that are hidden, and below, nodes
      // that no row shows.
      if (!group->isShown()) deselectGroup(chart.getGroupHandler(), *group);
    }
    for (RyLogicNode* const node : chart.selection().nodes()) {
      if (!chart.placement().rowShowing(*node)) chart.selection().deselectNode(*node);
    }
  });
}

void markCell(RyBarView& view) {
  RyBarChart& chart = view.getChart();
  // Prefers the column that is marked already, so the cell stays in it from row to row. If that
  // column is hidden or there is none, the flag decides whether a text field is looked for;
  // otherwise no cell is marked.
  std::optional<ShownField> cell = ShownField::inMarkedColumn(chart);
  if (cell && cell->isInHiddenColumn(view)) cell.reset();
  if (!cell &&
      chart.getParameterData().getFlag(ParameterFlag::alwaysSelectOneFieldTogetherWithTask))
    cell = RyInPlaceEditor(view).findMarkedField(RyInPlaceEditor::Fields::texts);
  if (cell) markField(view, *cell);
}

void markNewNodes(RyBarView& view, std::vector<RyLogicNode*> nodes) {
  if (nodes.empty()) return;
  std::ranges::reverse(nodes);  // the keys go on from the first
  changeMarks(view, [&](RyBarChart& chart) { selectOnly(chart, nodes); });
  scrollRowIntoView(view, *nodes.front());
  // Scrolled to last, so the first of the new nodes wins when the view can't hold them all. Given
  // A, B and C, the reversed list scrolls to C and then to A.
  scrollRowIntoView(view, *nodes.back());
  markCell(view);
}

bool markNextRow(RyBarView& view, RowStep step, KeyState keys) {
  // Asked before the change, as selecting a row could alter the answer.
  const bool goesOn = canMoveSelection(view.getChart());
  RyLogicNode* next = nullptr;
  changeMarks(view, [&](RyBarChart& chart) {
    next = goesOn ? moveSelection(chart, step, keys.shift) : selectFirstRowInView(view);
  });
  if (next) scrollRowIntoView(view, *next);
  // With shift the selection is being extended, and no single cell is marked.
  if (next && !keys.shift) markCell(view);
  // False only when there was no selection to move and no row in view to start with.
  return goesOn || next;
}

void markNextPage(RyBarView& view, RowStep step, KeyState keys) {
  constexpr RyBarChartComponent pane = RyBarChartComponent::Diagram;
  const PixelArea area = view.getViewComponent(pane).getViewRect().inner;
  const int way = step == RowStep::up ? -area.height : area.height;
  const RyLogicNode* const current = view.getChart().selection().getCurrent();
  // Where the current row stands in the view; its top edge serves when there is no current row or
  // it has no height there.
  const int from = current ? heightOfRow(view, *current).value_or(area.y) : area.y;

  int scrolled = 0;
  if (const auto range = getScrollRange(view, pane, ScrollAxis::vertical)) {
    // Near an end of the chart this is less than a page, and the difference is what was really
    // scrolled.
    const int position = range->withinLimits(range->position + way);
    scrolled = position - range->position;
    scrollToPixel(view, pane, ScrollAxis::vertical, position);
  }
  // The view has scrolled by now, even if there is no mark to move along.
  if (!canMoveSelection(view.getChart())) return;
  // The mark keeps its place in the view. At an end of the chart it goes on alone.
  const int there = std::clamp(from, area.y, area.y + area.height - 1) + way - scrolled;
  const std::optional<PointedRow> row =
      rowAt(view, pane, {area.x, std::clamp(there, area.y, area.y + area.height - 1)});
  if (!row) return;
  RyLogicNode* next = nullptr;
  changeMarks(view,
              [&](RyBarChart& chart) { next = moveSelectionTo(chart, row->row, keys.shift); });
  if (next) scrollRowIntoView(view, *next);
  if (next && !keys.shift) markCell(view);
}

bool markNextBar(RyBarView& view, int direction) {
  RyBarChart& chart = view.getChart();
  const ArrowKey key = direction < 0 ? ArrowKey::left : ArrowKey::right;
  RyLogicNode* const next = findNextBar(chart, key);
  // False also when the search ends at the bar that is marked already.
  if (!next || next == chart.selection().getSingleSelectedNode()) return false;
  // No keys are passed on, so the new bar replaces the selection.
  markNode(view, *next, {});
  scrollBarIntoView(view, *next);
  markCell(view);
  return true;
}

bool markNextCell(RyBarView& view, int direction) {
  const std::optional<ShownField> marked = ShownField::marked(view.getChart());
  // Only a field in a table has neighbours to go to; a marked field on a bar gives false.
  if (!marked || marked->getTablePosition() == RyTablePosition::none) return false;
  std::vector<Text> names = marked->getGfFormat()->fieldNames();
  // Reversed, the names let one loop serve both directions.
  if (direction < 0) std::ranges::reverse(names);
  // Steps on before each round, so the marked field itself is skipped, and a name that is not in
  // the format ends the loop at once. With A marked and B hidden, a step to the right marks C.
  for (auto name = std::ranges::find(names, marked->getName());
       name != names.end() && ++name != names.end();) {
    const ShownField next = marked->withName(*name);
    if (next.isInHiddenColumn(view)) continue;
    // Scrolled first, as markField() describes the field by its middle in the view.
    next.scrollIntoView(view);
    markField(view, next);
    break;
  }
  // True at the last column as well, where the mark stays.
  return true;
}

}  // namespace app
