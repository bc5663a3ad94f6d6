/*
 * Turns the height of the pointer into a place among the rows. rowAt() finds the row and the half
 * of it, and findRowTarget() describes the groups at both ends to checkVerticalTarget(), which
 * picks a side or refuses. Two ways of counting meet here: raster rows, and diagram rows, which
 * the group handler takes and which start at getFirstDiagramRow(), so that offset has to come off
 * before its lookups.
 */
#include "app/interaction/bars/rows/row_pointing.h"

#include <algorithm>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline_moves.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "wrapper/places.h"

namespace app {
namespace {

// A node of a group by values would come back from the title of one above that.
bool leadsBack(const RyBarGroup& above, const RyBarGroup* group) {
  // Beyond this, the climb from the group goes on while ownsGroupNode() holds. The first group
  // without that ends it, and whatever lies higher is not a way back.
  if (&above == group) return false;
  while (group && group != &above && group->ownsGroupNode()) group = group->getParent();
  return group == &above;
}

std::optional<GroupShape> shapeOf(const RyGroupHandler& groups, const RyBarGroup* group,
                                  const RyBarGroup* from) {
  if (!group) return std::nullopt;
  const int titleRow = group->isRoot() ? RyBarGroup::kNoRow : group->getStartRow();
  return GroupShape{titleRow, group->getNoOfRows(), group->areNodesBelow(), group->isCollapsed(),
                    mayTakeNodeIntoGroup(groups, *group) && !leadsBack(*group, from)};
}

Kinship kinshipOf(const RyBarGroup* other, const RyBarGroup* own) {
  if (!own || !other) return Kinship::unrelated;
  if (other == own) return Kinship::same;
  if (other->isDescendantOf(*own)) return Kinship::descendant;
  // An ancestor of the own group ends up here as unrelated, because its parent is another one.
  // Past this line both are siblings, and adjoining entries decide which kind.
  if (other->getParent() != own->getParent()) return Kinship::unrelated;
  if (other->entry() == own->entry()->previous()) return Kinship::previousSibling;
  return other->entry() == own->entry()->next() ? Kinship::nextSibling : Kinship::otherSibling;
}

RyBarGroup* ancestorAtLevel(RyBarGroup* group, int level) {
  while (group && group->getLevel() > level) group = group->getParent();
  return group;
}

}  // namespace

std::optional<PointedRow> rowAt(RyBarView& view, RyBarChartComponent pane, Point pixel) {
  const RyViewComponent& component = view.getViewComponent(pane);
  const PixelArea area = component.getViewRect().inner;
  // The lower bound belongs to the pane and the upper one does not: with y 100 and height 50,
  // pixels 100 to 149 count.
  if (!component.getGfChildView() || pixel.y < area.y || pixel.y >= area.y + area.height) return {};

  RyBarChart& chart = view.getChart();
  const int first = chart.rows().getFirstDiagramRow();
  // Keeps the range valid for a diagram without rows: with first 3 and no rows, 3 - 1 would give
  // 2, below first, and std::clamp() needs ordered bounds.
  const int last = std::max(first, first + chart.rows().getNoOfDiagramRows() - 1);
  GfPointPosition pointer(chart.getGfChart());
  pointer.setViaDeviceCoordinates(*component.getGfChildView(), {area.x, pixel.y});
  const int32_t y = pointer.getWorldCoordinates().value_or(Point{}).y;
  const std::optional<WorldArea> rows = view.getComponentArea(pane);
  const bool isBelowAll = !rows || y >= rows->bottomRight.y;
  const int row = isBelowAll ? last : std::clamp(rowOf(pointer).value_or(first), first, last);
  // The middle itself belongs to the lower half. The row has been clamped by now, so a pointer
  // past the last row is compared with the middle of that row and comes out as below.
  const bool isAbove = y < pointOfRow(chart, row, CellAnchor::center).y;
  return PointedRow{row, isAbove ? RowSide::above : RowSide::below,
                    y - pointOfRow(chart, row, CellAnchor::start).y};
}

Point pointOfRow(RyBarChart& chart, int row, CellAnchor where) {
  Cell cell = chart.rows().cell(row);
  cell.set(PositionAttr::anchor, where);
  return cell.getWorldCoordinates().value_or(Point{});
}

std::optional<int32_t> heightOfRow(RyBarView& view, const RyLogicNode& node) {
  const std::optional<int> row = view.getChart().placement().rowShowing(node);
  if (!row) return std::nullopt;
  const Point middle = pointOfRow(view.getChart(), *row, CellAnchor::center);
  const std::optional<Point> pixel = pixelOfDiagramPoint(view, middle);
  return pixel ? std::optional(pixel->y) : std::nullopt;
}

RyBarGroup* groupOfRow(RyBarChart& chart, int row) {
  RyBarGroup* const group =
      chart.getGroupHandler().findGroupForRow(row - chart.rows().getFirstDiagramRow());
  return group && !group->isRoot() ? group : nullptr;
}

std::optional<RowTarget> findRowTarget(RyBarChart& chart, const RyLogicNode* node, PointedRow at) {
  const RyGroupHandler& groups = chart.getGroupHandler();
  const RyBarGroupingState grouping = chart.getGroupingState();
  const bool headsGroup = node && chart.placement().isSummaryNode(*node);
  const bool byLevels = grouping == RyBarGroupingState::grouping;
  const int diagramRow = at.row - chart.rows().getFirstDiagramRow();
  // Nodes without a group of a level stand in the root.
  const RyBarGroup* const from = node ? groups.getMappedGroupForNode(node, byLevels) : nullptr;
  RyBarGroup* to = byLevels ? groups.findGroupForRow(diagramRow) : groupOfRow(chart, at.row);
  // A node that heads a group moves for the whole group, so the target is raised to the same
  // level: over a row of level 2, a group of level 1 aims at the ancestor on level 1.
  if (headsGroup && byLevels) to = ancestorAtLevel(to, from->getLevel());

  const std::optional<RowSide> side =
      checkVerticalTarget({.grouping = grouping,
                           .fromRow = node ? chart.placement().rowShowing(*node) : std::nullopt,
                           .toRow = at.row,
                           .half = at.half,
                           .headsGroup = headsGroup,
                           .from = shapeOf(groups, from, from),
                           .to = shapeOf(groups, to, from),
                           .kinship = kinshipOf(to, from)});
  const RowDrop drop{.diagramRow = diagramRow, .after = side != RowSide::above};
  // With no side, the drop above is meaningless, so that is tested first. A node yet to be made is
  // not put to mayTakeDrop().
  if (!side || (node && !mayTakeDrop(groups, drop))) return std::nullopt;
  const std::vector<RyLogicNode*> owners = chart.placement().getOwnersOfRow(at.row);
  return RowTarget{at.row, *side, owners.empty() ? nullptr : owners.front(), to};
}

Cursor cursorFor(const std::optional<RowTarget>& target, Action action) {
  // Within a row there is no line to insert at, so the cursor of the action stays, just as it does
  // without a target.
  if (!target || target->side == RowSide::within) return traitsOf(action).cursor;
  return target->side == RowSide::above ? Cursor::insertAbove : Cursor::insertBelow;
}

}  // namespace app
