#include "control/web/seen_mark.h"

#include "app/grouping/rows/logic_node.h"
#include "app/interaction/clicks/marking.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/selection/selection.h"

namespace gantt::detail {

SeenMark SeenMark::of(RyBarChart& chart) {
  SeenMark mark;
  mark.row_ = chart.selection().getCurrent();
  mark.cell_ = ShownField::marked(chart);
  mark.isCellMarked_ = mark.cell_.has_value();
  if (!mark.isCellMarked_) mark.cell_ = ShownField::inSelectedRow(chart);
  if (mark.cell_ && mark.cell_->getName().empty()) mark.cell_.reset();  // no column was ever chosen
  return mark;
}

bool SeenMark::operator==(const SeenMark& other) const {
  return row_.get() == other.row_.get() && cell_ == other.cell_ &&
         isCellMarked_ == other.isCellMarked_;
}

bool SeenMark::isStillShown(RyBarChart& chart) const {
  const RyLogicNode* const row = row_.get();
  return row && chart.placement().rowShowing(*row);
}

// A row that is marked without a cell stays in the column of the one that was marked before.
void SeenMark::markAgain(RyBarView& view) const {
  if (cell_) cell_->mark();
  markNode(view, *row_.get(), {});
  if (isCellMarked_) cell_->mark();
}

}  // namespace gantt::detail
