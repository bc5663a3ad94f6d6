/*
 * Draws lines and period markings in folded time, where a time has a row as well as an x. Every
 * drawing function goes through paintedRowsOf, which yields the row bands in view as GridRows, and
 * looks up the row of a FoldedPlace there. Markings are closed outlines whose corners run
 * clockwise; the pieces for first and last range are built apart and joined in that order.
 */
#include "engine/scales/grids/period_marking.h"

#include <vector>

#include "canvas/painter.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

using Corners = std::vector<PointWd>;

// A row band with the rows of its band grid. Without a grid every row is the whole band.
class GridRows {
 public:
  explicit GridRows(const YcBand& band)
      : band_(band.span()), graph_(dynamic_cast<const YcGraphObjBand*>(&band)) {
    // A single row counts as no grid, and a null graph_ then makes every row the whole band.
    if (graph_ && graph_->getNumberOfGridRows() < 2) graph_ = nullptr;
  }

  Span band() const { return band_; }
  bool hasGrid() const { return graph_ != nullptr; }
  bool isLast(int row) const { return !graph_ || row >= graph_->getNumberOfGridRows() - 1; }
  Span operator[](int row) const {
    if (!graph_) return band_;
    const int32_t height = graph_->getGridRowHeight(row);
    const int32_t top = graph_->getGridRowCenter(row) - height / 2;
    // Adding the full height to the top keeps odd heights whole: centre 50 and height 21 give 40
    // to 61.
    return {top, top + height};
  }

 private:
  Span band_;
  const YcGraphObjBand* graph_;
};

std::vector<GridRows> paintedRowsOf(const YcGridAndLineBase& object, const GridPass& pass) {
  std::vector<GridRows> rows;
  for (const YcGridAndLineBase::Area& area : object.getAreas()) {
    const Span own{area.from->from(), area.to->to()};
    const Span painted{std::max(own.from, pass.clip.y1), std::min(own.to, pass.clip.y2)};
    if (painted.length() < 0) continue;
    for (const YcBand* const band : area.from->getRaster().getBandsIn(Axis::row, painted)) {
      // Collapsed bands are left out, as are those that do not overlap the area itself.
      if (band->extent() > 0 && overlaps(band->span(), own)) rows.emplace_back(*band);
    }
  }
  return rows;
}

// Taken by value because the first corner is added again to close the outline; there must be at
// least one.
void fillCorners(KlPainter& painter, Corners corners) {
  corners.push_back(corners.front());
  painter.drawPolylineWd(corners);
}

void fillRect(KlPainter& painter, Span x, Span y) {
  fillCorners(painter, {{x.from, y.from}, {x.to, y.from}, {x.to, y.to}, {x.from, y.to}});
}

void markWithinRange(KlPainter& painter, const GridRows& rows, const FoldedPlace& start,
                     const FoldedPlace& end, bool marksHiddenRows) {
  const Span first = rows[start.row];
  const Span last = rows[end.row];
  const auto [left, right] = start.period;
  const auto markHiddenRows = [&] {
    if (marksHiddenRows) painter.drawLineWd({start.x, first.to}, {end.x, first.to});
  };

  // Start and end lie in rows without height at the same place, so at most a line can show them.
  if (rows.hasGrid() && first == last && first.length() == 0) {
    markHiddenRows();
  } else if (start.row == end.row) {
    fillRect(painter, {start.x, end.x}, first);
  } else if (start.x <= end.x || first.to < last.from) {
    // One outline with a step at each end: the first row from the start to the right edge, all
    // rows between, and the last row from the left edge to the end.
    fillCorners(painter, {{start.x, first.from},
                          {right, first.from},
                          {right, last.from},
                          {end.x, last.from},
                          {end.x, last.to},
                          {left, last.to},
                          {left, first.to},
                          {start.x, first.to}});
  } else {
    // The rows meet and the start lies right of the end, so the parts have no x in common. In a
    // range from 0 to 700, a start at 500 and an end at 200 give 500 to 700 and 0 to 200. Rows
    // between them can only be hidden ones, for which the line stands.
    fillRect(painter, {start.x, right}, first);
    fillRect(painter, {left, end.x}, last);
    if (start.row < end.row - 1) markHiddenRows();
  }
}

// The rest of the first range, clockwise from its lower to its upper right corner.
Corners restOfRange(const GridRows& rows, const FoldedPlace& start) {
  const Span y = rows[start.row];
  const auto [left, right] = start.period;
  Corners corners{{right, y.to}};
  // Rows below the start belong to the marking in full width, down to the bottom of the band.
  if (!rows.isLast(start.row)) {
    corners = {{right, rows.band().to}, {left, rows.band().to}, {left, y.to}};
  }
  corners.insert(corners.end(), {{start.x, y.to}, {start.x, y.from}, {right, y.from}});
  return corners;
}

// The beginning of the last range, clockwise from its upper to its lower left corner.
Corners beginningOfRange(const GridRows& rows, const FoldedPlace& end) {
  const Span y = rows[end.row];
  const auto [left, right] = end.period;
  Corners corners{{left, y.from}};
  // Rows above the end belong to it in full width, from the top of the band.
  if (end.row > 0) corners = {{left, rows.band().from}, {right, rows.band().from}, {right, y.from}};
  corners.insert(corners.end(), {{end.x, y.from}, {end.x, y.to}, {left, y.to}});
  return corners;
}

void markAcrossRanges(KlPainter& painter, const GridRows& rows, const FoldedPlace& start,
                      const FoldedPlace& end) {
  Corners corners = restOfRange(rows, start);
  const Corners last = beginningOfRange(rows, end);
  const Span between{start.period.to, end.period.from};
  // Tells a gap that holds whole ranges from the seam between neighbours: with ranges 700 wide, a
  // gap of 700 counts and one of 1 does not.
  const bool hasWholeRanges = between.length() > std::min(100, start.period.length());
  // In neighbouring ranges, a start in row 4 and an end in row 1 share no row, so the parts do not
  // touch and need an outline each.
  if (!hasWholeRanges && start.row > end.row) {
    fillCorners(painter, corners);
    fillCorners(painter, last);
    return;
  }
  const auto [top, bottom] = rows.band();
  if (hasWholeRanges) corners.insert(corners.end(), {{between.from, top}, {between.to, top}});
  corners.insert(corners.end(), last.begin(), last.end());
  // The top edge goes in before the last part and the bottom edge after it, from right to left; in
  // another order the outline would cross itself.
  if (hasWholeRanges) corners.insert(corners.end(), {{between.to, bottom}, {between.from, bottom}});
  fillCorners(painter, corners);
}

}  // namespace

FoldedPlace::FoldedPlace(const YcTimeBand& band, Seconds time)
    : x(band.timeToWorld(time, YcTimeBand::Outside::tolerated).x),
      row(band.getPeriodIndex(time)),
      period(band.getEndOfPeriod(time)) {}

void drawLineInRow(const YcGridAndLineBase& object, const GridPass& pass, const FoldedPlace& at) {
  for (const GridRows& rows : paintedRowsOf(object, pass)) {
    const Span y = rows[at.row];
    // Hidden rows have no height and get no line.
    if (y.length() > 0) pass.painter.drawLineWd({at.x, y.from}, {at.x, y.to});
  }
}

void drawLineAboveRow(const YcGridAndLineBase& object, const GridPass& pass,
                      const FoldedPlace& at) {
  for (const GridRows& rows : paintedRowsOf(object, pass)) {
    const int32_t y = rows[at.row].from;
    // Runs along the upper edge of the row over the whole width of its range, whatever the x of
    // the time.
    pass.painter.drawLineWd({at.period.from, y}, {at.period.to + 1, y});
  }
}

void drawPeriodMarking(const YcGridAndLineBase& object, const GridPass& pass,
                       const FoldedPlace& start, const FoldedPlace& end, bool marksHiddenRows) {
  for (const GridRows& rows : paintedRowsOf(object, pass)) {
    // The same stretch of x means the same folded range, where only the rows differ. The start
    // must not come after the end, since the shapes are built from one to the other.
    if (start.period == end.period) {
      markWithinRange(pass.painter, rows, start, end, marksHiddenRows);
    } else {
      markAcrossRanges(pass.painter, rows, start, end);
    }
  }
}

}  // namespace engine
