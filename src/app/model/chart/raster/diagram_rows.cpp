/*
 * Lays out the rows of a Gantt chart and keeps count of those between the two all-diagram dummy
 * rows. Row numbers are worked out from these markers, so `buildDiagramRows` must run before the
 * other methods that need them. `count_` is the number of diagram rows and `inUse_` how many of
 * them, from the first, may hold something. Inserting and deleting adjust both by what the engine
 * really did, which can be less than was asked.
 */
#include "app/model/chart/raster/diagram_rows.h"

#include <algorithm>

#include "app/appearance/tables/table_handler.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/client.h"
#include "app/settings/layout_attributes.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

constexpr int kTopTitleRowHeight = 300;

}  // namespace

// They are made in this order.
struct DiagramRows::Markers {
  explicit Markers(GfChart& chart) : top(chart), allTop(chart), allBottom(chart), bottom(chart) {}

  // Members are initialized in the order of their declaration, so moving one of these fields would
  // move its row in the chart.
  DummyRow top;
  DummyRow allTop;
  DummyRow allBottom;
  DummyRow bottom;
};

DiagramRows::DiagramRows(RyBarChart& chart) : chart_(chart) {}
DiagramRows::~DiagramRows() = default;

void DiagramRows::buildDiagramRows() {
  using enum RyBarChartComponent;
  GfChart& chart = chart_.getGfChart();
  const auto any = [&](auto... component) {
    return (chart_.components().hasComponent(component) || ...);
  };

  GfBand(chart, BandKind::timeColumn, Placement::atEnd).set(BandAttr::deleteEmptiedColumn, false);
  if (any(TopTitle)) chart.band(DummyRow(chart)).set(BandAttr::rowHeight, kTopTitleRowHeight);
  // One row serves all three components, so it is made as soon as one of them is on.
  if (any(ListTitle, TimeScale, RightListTitle)) DummyRow{chart};
  markers_ = std::make_unique<Markers>(chart);
  if (any(BottomListTitle, BottomTimeScale, BottomRightListTitle)) DummyRow{chart};

  if (const GfHighlight* const trackingSpace = chart_.decoration().getTrackingSpaceHighlight()) {
    chart.band(markers_->top).set(BandAttr::overlaidHilite, trackingSpace);
    chart.band(markers_->bottom).set(BandAttr::overlaidHilite, trackingSpace);
  }
  chart.band(markers_->top).set(BandAttr::striped, false);
  chart.band(markers_->allTop).set(BandAttr::striped, false);
  // Comes last, since the new rows go between markers that must already exist.
  appendDiagramRows(chart_.getLayoutAttributesData().getBarNoOfInitialRows());
}

// Numbers

int DiagramRows::getFirstDiagramRow() const { return markers_->allTop.row() + 1; }

// A configuration with another offset than the usual one has counted those rows itself.
int DiagramRows::getRowsAboveFirst() const {
  // If the first diagram row is 4, the usual offset gives 3, while an offset of 5 gives 5.
  constexpr int usualOffset = 2;
  const int offset = chart_.getLayoutAttributesData().getBarRowNumberOffset();
  return offset == usualOffset ? getFirstDiagramRow() - 1 : offset;
}

int DiagramRows::getLastDiagramRow() const {
  const bool additional = chart_.components().hasComponent(RyBarChartComponent::AdditionalDiagram);
  // With the marker in row 24 the last row is 23, or 24 itself with an additional diagram.
  return markers_->allBottom.row() - (additional ? 0 : 1);
}

int DiagramRows::getAllDiagramDummyRow(RyBarDiagramTBLR which) const {
  // This is the inner pair of markers, next to the diagram rows; `getDiagramRowBound` gives the
  // outer pair.
  return (which == RyBarDiagramTBLR::top ? markers_->allTop : markers_->allBottom).row();
}

const Cell& DiagramRows::dummyRow(RyBarDiagramTBLR which) const {
  return which == RyBarDiagramTBLR::top ? markers_->top : markers_->bottom;
}

int DiagramRows::getDiagramRowBound(RyBarDiagramTBLR which) const { return dummyRow(which).row(); }

int DiagramRows::getDiagramColumn() const { return markers_->top.column(); }

Cell DiagramRows::cell(int row) const { return {chart_.getGfChart(), getDiagramColumn(), row}; }

RowBand DiagramRows::band(int row) const { return {chart_.getGfChart(), getDiagramColumn(), row}; }

bool DiagramRows::isRowEmpty(int row) const { return band(row).get(BandAttr::rowIsEmpty); }

// Rows come and go

void DiagramRows::insertDiagramRows(int row, int count) {
  if (count <= 0) return;
  const int first = getFirstDiagramRow();
  // With the first row 4 and 10 rows, 4 to 14 are accepted, and 14 appends.
  row = std::clamp(row, first, first + count_);
  const int inserted = [&] {
    const QuietErrors areMany(chart_.getClient());  // `tellOfMissingRows` sums them up
    return chart_.getGfChart().insertRows(row, count);
  }();
  if (inserted < count) {
    lacksRows_ = true;
    // Rows missing at the end change nothing for those already there, so just a place before the
    // end counts. `count_` must still be the old number here.
    hasChangedWhileFull_ |= row < first + count_;
  }
  shapeDiagramRows(row, inserted);
  count_ += inserted;
  // With rows 4 to 8 in use, two rows inserted at 8 make seven in use, but at 9 they come behind
  // and it stays five.
  if (row - first < inUse_) inUse_ += inserted;
  chart_.areas().renewDiagramCover();
}

void DiagramRows::shapeDiagramRows(int first, int count) const {
  const RyLayoutAttributesData& layout = chart_.getLayoutAttributesData();
  chart_.getGfChart().setRowShape(first, count,
                                  {.height = layout.getBarRowHeight(),
                                   .margins = std::max(layout.getBarRowMargins(), 0),
                                   .deleteEmptied = false,
                                   .separatorsInTimeArea = true,
                                   .markType = MarkType::markedRow});
}

void DiagramRows::appendDiagramRows(int count) {
  insertDiagramRows(getFirstDiagramRow() + count_, count);
}

void DiagramRows::ensureDiagramRow(int row) {
  // With the first row 4 and 10 rows, row 15 lacks 15 - 4 + 1 - 10 = 2 rows.
  const int missing = row - getFirstDiagramRow() + 1 - count_;
  if (missing > 0) appendDiagramRows(missing);
}

int DiagramRows::deleteDiagramRows(int row, int count) {
  const int first = getFirstDiagramRow();
  // Worked out before `row` is raised, so that the range keeps its end. With the first row 4, five
  // rows from 2 on become rows 4 to 6.
  const int last = std::min(row + count, first + count_) - 1;
  row = std::max(row, first);
  if (last < row) return 0;

  // Rows that aren't empty stay, so the numbers below go by the result and not by the request.
  const int deleted = chart_.getGfChart().deleteEmptyRows(row, last - row + 1);
  count_ -= deleted;
  lacksRows_ &= count_ > 0;  // else all are laid out anew
  hasChangedWhileFull_ = lacksRows_ && (hasChangedWhileFull_ || deleted > 0);
  // A range that reaches beyond the rows in use leaves the number too high at worst, and
  // `getFirstFreeRow` lowers it again.
  if (last - first < inUse_) inUse_ -= deleted;
  inUse_ = std::min(inUse_, count_);
  // False without stale lines, as an empty optional is less than any number. Three rows deleted at
  // row 5 move 12 to 9, but 6 just to 5.
  if (staleLines_ > row) staleLines_ = std::max(*staleLines_ - deleted, row);  // they move up
  return deleted;
}

// Not each time that one more has none.
void DiagramRows::tellOfMissingRows(int nodes) {
  lacksRows_ = nodes > 0;
  // After a message about 3 nodes, 6 are passed over and 7 are told again. Zero resets this, so
  // the next lack is told at once.
  if (nodes > 2 * toldOfNodes_) {
    KlBAMessenger::showError(formatText(
        u"The chart can't have more than %1 rows. %2 task(s) have no bar until others are deleted.",
        {toText(count_), toText(nodes)}));
  }
  if (nodes == 0 || nodes > 2 * toldOfNodes_) toldOfNodes_ = nodes;
}

// Rows in use

void DiagramRows::noteRowInUse(int row) {
  // This just raises the number; `getFirstFreeRow` takes back what has become empty.
  inUse_ = std::max(inUse_, row - getFirstDiagramRow() + 1);
}

// They may want more than there are.
int DiagramRows::rowsOfGroups() const {
  return chart_.isGrouped() ? std::min(chart_.getGroupHandler().getNoOfRows(), count_) : 0;
}

int DiagramRows::getFirstFreeRow() {
  // Trims empty rows off the end of those in use, but not rows that belong to groups. With the
  // first row 4, six in use, three of groups and rows 8 and 9 empty, the result is 8. Empty rows
  // further up stay counted.
  const int first = getFirstDiagramRow();
  const int ofGroups = rowsOfGroups();
  while (inUse_ > ofGroups && isRowEmpty(first + inUse_ - 1)) --inUse_;
  return first + std::max(inUse_, ofGroups);
}

void DiagramRows::removeRowIfEmpty(int row) {
  // Rows of groups stay even when empty, and `deleteDiagramRows` leaves a row that still holds
  // something.
  if (row - getFirstDiagramRow() >= rowsOfGroups()) deleteDiagramRows(row, 1);
}

int DiagramRows::setDiagramRowsToInitialNo(RowAdjustment allowed) {
  if (chart_.updates().defer(Update::diagramRows)) return 0;
  const int initial = std::max(chart_.getLayoutAttributesData().getBarNoOfInitialRows(), 0);
  const int before = count_;
  if (count_ < initial && allowed.add) {
    appendDiagramRows(initial - count_);
    // The rows from here on are the new ones, as `before` is the old count.
    updateNodeSeparationLines(chart_, getFirstDiagramRow() + before);
  } else if (count_ > initial && allowed.remove) {
    // Passing `count_` means up to the end, since the range is cut there. With the first row 4, 15
    // rows and 10 wanted, rows 14 to 18 go; if 17 is the first free row, just 17 and 18 go.
    deleteDiagramRows(std::max(getFirstFreeRow(), getFirstDiagramRow() + initial), count_);
  }
  // Negative when rows were deleted.
  return count_ - before;
}

void DiagramRows::updateRowMeasures() {
  chart_.updates().whileSuspended([&] {
    shapeDiagramRows(getFirstDiagramRow(), count_);
    chart_.getTableHandler().makeAllRows();  // lower rows may need them
  });
}

// The look of rows

void DiagramRows::resetRow(int row, RowReset what) {
  // Each flag in `what` clears its own attributes and leaves the others as they are.
  RowBand one = band(row);
  if (has(what, RowReset::packing)) one.set(BandAttr::packRow, RowPacking::unpack);
  if (has(what, RowReset::formats)) {
    one.set(BandAttr::hilite, nullptr);
    one.set(BandAttr::overlaidHilite, nullptr);
  }
  if (has(what, RowReset::lines)) {
    one.set(BandAttr::startSeparatorHilite, nullptr);
    one.set(BandAttr::endSeparatorHilite, nullptr);
    one.set(BandAttr::separators, SeparatorKind::none);
  }
  if (has(what, RowReset::pageBreak)) one.set(BandAttr::pageBreak, PageBreak::none);
}

void DiagramRows::resetRowsFrom(int row, RowReset what) {
  // A start behind the last row resets nothing.
  for (const int end = getFirstDiagramRow() + count_; row < end; ++row) resetRow(row, what);
}

void DiagramRows::resetDiagramRows(RowReset what) { resetRowsFrom(getFirstDiagramRow(), what); }

}  // namespace app
