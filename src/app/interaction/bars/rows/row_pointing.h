#pragma once

#include <optional>

#include "app/engine_names.h"
#include "app/interaction/bars/rows/target_rows.h"
#include "app/interaction/base/actions.h"
#include "vocabulary/position.h"
#include "wrapper/core/object.h"

// From the pointer to the place among the rows that a node would get. Rows are those of the raster.
namespace app {

class RyBarChart;
class RyBarGroup;
class RyBarView;
class RyLogicNode;

struct PointedRow {
  int row;
  RowSide half;
  int32_t depth = 0;  // world units below its top
};

// By its height alone, in the diagram or a table. Nothing above and below their pane; where the
// pane goes on below the last row, that is the lower half of the last.
std::optional<PointedRow> rowAt(RyBarView& view, RyBarChartComponent pane, Point pixel);
Point pointOfRow(RyBarChart& chart, int row, CellAnchor where);  // in the diagram, in world units
// The middle of the row that shows a node, in pixels of the view.
std::optional<int32_t> heightOfRow(RyBarView& view, const RyLogicNode& node);
RyBarGroup* groupOfRow(RyBarChart& chart, int row);  // null for none, and for the root

// A place for nodes. It holds while other rows come and go.
struct RowTarget {
  int row;
  RowSide side;
  Watched<RyLogicNode> owner;  // of that row; none for an empty one
  Watched<RyBarGroup> group;   // with levels, that of nodes without a group is the root
};

// `node` is null for one that is yet to be made. Nothing where it may not go, or would stay.
std::optional<RowTarget> findRowTarget(RyBarChart& chart, const RyLogicNode* node, PointedRow at);
// The cursor that shows on which side of the row the nodes would go; else that of the action.
Cursor cursorFor(const std::optional<RowTarget>& target, Action action);

}  // namespace app
