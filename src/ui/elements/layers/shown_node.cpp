/*
 * Walks through the data records whose nodes the chart contains and remembers the present one,
 * both as a watched pointer and as an iterator. The constructor looks up the last and the first
 * shown record once, after which canMake only compares pointers. The iterator may be used only
 * while the watched pointer isn't null. Steps need a record table, and canMake is false without
 * one.
 */
#include "ui/elements/layers/shown_node.h"

#include "app/data/data_table.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"

namespace ui {

ShownNode::ShownNode(app::RyBarChart& chart) : chart_(chart) {
  const app::RyDataTable* const table =
      chart.getProject().getRyDataTableByContext(app::TableKind::mainData);
  records_ = table ? table->getDataRecordCollection() : nullptr;
  if (!records_) return;
  // Last before first, so that the walk ends on the first shown record.
  make(Step::toLast);
  last_ = current_.get();
  make(Step::toFirst);
  first_ = current_.get();
}

ShownNode::Place ShownNode::findOnwards(Place place) const {
  while (place != records_->end() && !isShown(*place)) ++place;
  return place;
}

ShownNode::Place ShownNode::findBackwards(Place place) const {
  while (place != records_->begin()) {
    // Steps back before it tests, so end() is a valid start and the starting record itself is
    // never the result.
    if (isShown(*--place)) return place;
  }
  return records_->end();
}

bool ShownNode::isShown(app::RyNode& record) const {
  return record.getLogicNode() && chart_.nodes().contains(*record.getLogicNode());
}

const app::RyLogicNode* ShownNode::get() const {
  return current_.get() ? current_.get()->getLogicNode() : nullptr;
}

Text ShownNode::name() const { return current_.get() ? current_.get()->getIDString() : Text(); }

bool ShownNode::canMake(Step step) const {
  const bool towardsStart = step == Step::toFirst || step == Step::back;
  return current_.get() && current_.get() != (towardsStart ? first_ : last_);
}

void ShownNode::make(Step step) {
  // Once the current record has gone, place_ can't be used any more. Back and on then both start
  // again at the first shown record.
  const bool isAlive = current_.get();
  const Place next = step == Step::toLast            ? findBackwards(records_->end())
                     : step == Step::back && isAlive ? findBackwards(place_)
                     : step == Step::on && isAlive   ? findOnwards(std::next(place_))
                                                     : findOnwards(records_->begin());
  if (next != records_->end()) goTo(next);
}

void ShownNode::makeFit(const std::function<bool(const app::RyLogicNode&)>& fits) {
  if (!get() || fits(*get())) return;
  Place place = findOnwards(records_->begin());
  while (place != records_->end() && !fits(*place->getLogicNode())) {
    place = findOnwards(std::next(place));
  }
  if (place != records_->end()) goTo(place);
}

void ShownNode::goTo(Place place) {
  place_ = place;
  current_ = &*place;
}

}  // namespace ui
