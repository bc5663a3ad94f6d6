/*
 * Turns the dates of a bar into the stretches that appear on the chart. A calendar first trims the
 * bar or splits it into work and non-work; BarParts then walks one such piece through the grid
 * rows of its row band, and the spot functions turn times into x positions and row numbers. Dates
 * are half-open, which is why ends are looked up differently from starts.
 */
#include "engine/layers/bar_pieces.h"

#include <algorithm>

#include "calendar/calendar.h"
#include "engine/raster/bands/graph_band.h"

namespace engine {

const YcGraphObjBand* withGridRows(const YcBand* row) {
  if (!row || !row->isKindOf(YcGraphObjBand::classId)) return nullptr;
  const auto* const band = static_cast<const YcGraphObjBand*>(row);
  return band->getNumberOfGridRows() >= 2 ? band : nullptr;
}

TimeSpot spotOf(const BarSite& site, Seconds time) {
  const auto [x, place] = site.timeBand.timeToWorld(time, YcTimeBand::Outside::tolerated);
  const YcGraphObjBand* const grid = withGridRows(site.row);
  // The period number serves as the grid row. With 3 grid rows, period 2 lies in row 2, but period
  // 3 has no row and falls back to 0.
  const int gridRow = grid ? site.timeBand.getPeriodIndex(time) : 0;
  return {x, place, grid && gridRow < grid->getNumberOfGridRows() ? gridRow : 0};
}

TimeSpot spotOfEnd(const BarSite& site, LayerDates dates) {
  // With folded periods of 100 seconds, an end at 100 would already belong to the second row; 99
  // keeps it in the first. An empty bar has no earlier second of its own and is looked up as it
  // is.
  const bool folded = dates.end > dates.start && withGridRows(site.row) &&
                      site.timeBand.getTimeAxis()->isFoldedAt(dates.end - 1);
  return spotOf(site, folded ? dates.end - 1 : dates.end);
}

std::optional<LayerDates> trimmedToWork(calendar::GsCalendar& calendar, LayerDates bar) {
  const bool startsInWork = calendar.isWorktime(bar.start);
  if (bar.start == bar.end) {
    // A single moment also counts as work when work ends right there.
    return startsInWork || calendar.isWorktime(bar.start - 1) ? std::optional(bar) : std::nullopt;
  }
  const Seconds start = startsInWork ? bar.start : calendar.getStartOfNextWorktime(bar.start);
  // A start outside of work that the calendar cannot move means that no work follows. With work
  // from 8 to 17, a bar from 6 to 20 becomes 8 to 17.
  if (start >= bar.end || (!startsInWork && start == bar.start)) return std::nullopt;
  return LayerDates{start, calendar.getEndOfPreviousWorktime(bar.end, true)};
}

std::vector<BarPiece> splitAtNonWork(calendar::GsCalendar& calendar, LayerDates bar,
                                     LayerDates window) {
  const Seconds from = std::max(bar.start, window.start), to = std::min(bar.end, window.end);
  if (from > to) return {};
  if (calendar.isAllWorkCalendar()) return {{bar}};
  if (bar.start == bar.end)
    return {{.dates = bar, .work = trimmedToWork(calendar, bar).has_value()}};

  std::vector<BarPiece> pieces;
  // The window only selects the intervals; the dates are cut to the bar. A bar from 10 to 40 with
  // a break from 20 to 30 gives 10 to 20, 20 to 30 and 30 to 40, closed at 10 and at 40.
  // Neighbours of the same kind are joined.
  for (const calendar::Interval& interval : calendar.getIntervals(from, to)) {
    const LayerDates dates{std::max(interval.start, bar.start), std::min(interval.end, bar.end)};
    if (dates.start >= dates.end) continue;
    const bool work = interval.type == calendar::IntervalType::work;
    if (pieces.empty() || pieces.back().work != work) {
      pieces.push_back({dates, {.left = dates.start == bar.start}, work});
    }
    pieces.back().dates.end = dates.end;
    pieces.back().ends.right = dates.end == bar.end;
  }
  return pieces;
}

// Keeps a reference to the site, which must outlive the walk. The inner maximum keeps the clamp's
// bounds in order even if the band ends before it starts.
BarParts::BarParts(const BarSite& site, const BarPiece& piece, LayerDates window)
    : site_(site), grid_(withGridRows(site.row)), piece_(piece) {
  const Seconds first = site.timeBand.getStartTime(), last = site.timeBand.getEndTime();
  const auto [start, end] = piece.dates;
  done_ = std::max(start, end) < first || std::min(start, end) > last;
  from_ = std::clamp(start, first, std::max(first, last));
  until_ = std::clamp(end, first, std::max(first, last));
  if (grid_) {
    done_ |= until_ < window.start || from_ > window.end;
    from_ = std::max(from_, window.start);
    until_ = std::min(until_, window.end);
  }
}

// The first second that lies in another grid row.
Seconds BarParts::endOfRow(Seconds time) const {
  // Looking one second ahead assigns a time on a border to the section after it.
  const KlTimeSection* const section = site_.timeBand.getTimeAxis()->getSection(time + 1);
  if (!section) return until_;
  return section->isFolded() ? site_.timeBand.moveToEndOfPeriod(time) + 1 : section->getEndTime();
}

std::optional<BarPart> BarParts::next() {
  while (!done_) {
    const Seconds rowEnd = grid_ ? endOfRow(from_) : until_;
    // A row end that does not advance stops the walk too, or it would loop forever. Folded periods
    // of 100 seconds cut 50 to 250 into 50 to 100, 100 to 200 and 200 to 250.
    done_ = rowEnd >= until_ || rowEnd <= from_;
    const LayerDates dates{from_, done_ ? until_ : rowEnd};
    // Moves on before the test for hidden rows, so that skipping one continues with the next.
    from_ = rowEnd;

    const TimeSpot start = spotOf(site_, dates.start);
    if (grid_ && grid_->isGridRowHidden(start.gridRow)) continue;
    return BarPart{{start.x, spotOfEnd(site_, dates).x},
                   start.gridRow,
                   dates,
                   {piece_.ends.left && dates.start == piece_.dates.start,
                    piece_.ends.right && dates.end == piece_.dates.end}};
  }
  return std::nullopt;
}

}  // namespace engine
