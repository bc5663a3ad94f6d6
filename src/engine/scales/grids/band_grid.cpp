/*
 * Works out which rows of a folded row band are shown, and turns row numbers into offsets and
 * back. Periods of work in the calendar become runs of rows, which getShownRuns() sorts, merges
 * and keeps until the sections or the calendar change. A run also stores how many shown rows lie
 * before it; heights, tops and the row at an offset rest on that count and rowHeight. Without a
 * calendar no row is hidden.
 */
#include "engine/scales/grids/band_grid.h"

#include <algorithm>

#include "calendar/calendar.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/axis/time_section.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

const KlTimeSection* asTimes(const Ref<KlSection>& section) {
  const bool isOfTimes = section->isA() == KlTimeSection::classId;
  return isOfTimes ? static_cast<const KlTimeSection*>(section.get()) : nullptr;
}

}  // namespace

YcBandGrid::YcBandGrid(KlSystem* system) : YcGrid(system, Axis::y) {}
YcBandGrid::~YcBandGrid() noexcept = default;

void YcBandGrid::setCalendar(calendar::GsCalendar* calendar) {
  calendar_ = calendar;
  // The basis holds the stamp of the calendar but not the calendar itself, so another one with an
  // equal stamp would go unnoticed without this.
  scanned_.reset();
}

void YcBandGrid::setBand(YcBand& band) {
  YcGrid::setBand(band);
  // Counted apart from the axis band, so that isPlaced() can stay true while other bands use the
  // grid.
  ++servedBands_;
}

void YcBandGrid::clearBand(YcBand& band) {
  YcGrid::clearBand(band);
  servedBands_ = std::max(servedBands_ - 1, 0);
}

void YcBandGrid::removeFromRaster() {
  // Keeps the grid alive to the end, as setBandGrid(nullptr) may drop the last other reference.
  const Ref<YcBandGrid> alive = this;
  auto* const band = dynamic_cast<YcGraphObjBand*>(getAxisBand());
  if (band && band->getOwnBandGrid() == this) {
    band->setBandGrid(nullptr);
    band->getRaster().remeasureBand(band);
  }
  YcGrid::removeFromRaster();
}

int YcBandGrid::getRowCount() const {
  int count = 0;
  for (const Ref<KlSection>& section : getSections()) {
    if (const auto* const times = asTimes(section))
      count = std::max(count, times->getPeriodsPerRange());
  }
  return count;
}

// Hidden rows

// One run for each period of work, or two where it goes on in the next range.
std::vector<YcBandGrid::Run> YcBandGrid::findRowsWithWork() const {
  std::vector<Run> runs;
  for (const Ref<KlSection>& section : getSections()) {
    const KlTimeSection* const times = asTimes(section);
    if (!times) continue;
    const int64_t rows = std::max(times->getPeriodsPerRange(), 1);
    const auto periodOf = [times](Seconds time) {
      return int64_t{(time - times->getStartTime()) / times->getPeriodLength()};
    };
    for (const auto& work : calendar_->getWorkPeriods(times->getStartTime(), times->getEndTime())) {
      if (work.start >= work.end) continue;
      const int64_t first = periodOf(work.start) % rows;
      // work.end is exclusive, hence the - 1. With 7 rows, work in periods 5 to 8 gives first 5
      // and end 9: rows 5 and 6, then rows 0 and 1 of the next range.
      const int64_t end = first + periodOf(work.end - 1) - periodOf(work.start) + 1;
      runs.push_back({int(first), int(std::min(end, rows))});
      if (end > rows) runs.push_back({0, int(std::min(end - rows, rows))});
    }
  }
  return runs;
}

const std::vector<YcBandGrid::Run>& YcBandGrid::getShownRuns() const {
  Basis basis{.rowCount = getRowCount(), .workStamp = calendar_ ? calendar_->getWorkStamp() : 0};
  for (const Ref<KlSection>& section : getSections()) {
    if (const KlTimeSection* const times = asTimes(section)) {
      if (!basis.start) basis.start = times->getStartTime();
      basis.end = times->getEndTime();
      if (times->isFolded()) basis.periodLength = times->getPeriodLength();
    }
  }
  if (scanned_ == basis) return shownRuns_;

  std::vector<Run> runs;
  if (basis.rowCount >= 2)
    runs = calendar_ ? findRowsWithWork() : std::vector{Run{0, basis.rowCount}};
  // Once sorted, runs that overlap or touch are neighbours, and one pass can merge them.
  std::ranges::sort(runs, {}, &Run::first);
  shownRuns_.clear();
  for (Run run : runs) {
    if (!shownRuns_.empty() && run.first <= shownRuns_.back().end) {
      shownRuns_.back().end = std::max(shownRuns_.back().end, run.end);
      continue;
    }
    // Shown rows 0, 1, 4 and 5 give the runs {0, 2, 0} and {4, 6, 2}.
    if (!shownRuns_.empty()) run.shownBefore = shownRuns_.back().shownUpTo(run.first);
    shownRuns_.push_back(run);
  }
  scanned_ = basis;
  return shownRuns_;
}

int YcBandGrid::countShownBefore(int row) const {
  const std::vector<Run>& runs = getShownRuns();
  const auto behind = std::ranges::upper_bound(runs, row, {}, &Run::first);
  // Takes the last run that begins at or before the row. With runs {0, 2, 0} and {4, 6, 2}, row 5
  // gives 2 + 5 - 4 = 3, and row 3, in the gap, gives 2.
  return behind == runs.begin() ? 0 : behind[-1].shownUpTo(row);
}

bool YcBandGrid::isRowHidden(int row) const {
  const int rows = getRowCount();
  return rows >= 2 && row >= 0 && row < rows && countShownBefore(row + 1) == countShownBefore(row);
}

// Heights and offsets

int32_t YcBandGrid::getHeight() const { return getRowTop(getRowCount()); }

int32_t YcBandGrid::getRowTop(int row) const { return heightOf(countShownBefore(row)); }

int32_t YcBandGrid::getRowHeight(int row) const {
  return heightOf(getRowCount() < 2 || isRowHidden(row) ? 0 : 1);
}

int32_t YcBandGrid::getRowCenterOffset(int row) const {
  const int rows = getRowCount();
  if (rows < 2) return 0;
  row = std::clamp(row, 0, rows - 1);
  return std::max(getRowTop(row) + getRowHeight(row) / 2, 1);
}

int YcBandGrid::getRowAtOffset(int32_t offset) const {
  if (getRowCount() < 2 || offset < 0) return 0;
  if (offset >= getHeight()) return getRowCount();
  // rowHeight is positive here, else getHeight() would be 0 and the line above would have
  // returned. With rows 0, 1, 4 and 5 shown at height 10, offset 25 has 2 shown rows before it and
  // lies in row 4.
  const int shownBefore = offset / rowHeight;
  const Run& run = std::ranges::upper_bound(getShownRuns(), shownBefore, {}, &Run::shownBefore)[-1];
  return run.first + shownBefore - run.shownBefore;
}

void YcBandGrid::copyAttributesTo(YcGridAndLineBase& other) const {
  YcGrid::copyAttributesTo(other);
  if (auto* const grid = dynamic_cast<YcBandGrid*>(&other)) grid->rowHeight = rowHeight;
}

void YcBandGrid::fields(Fields& f) {
  YcGrid::fields(f);
  f.i32(rowHeight);
  f.since(4, 12, 1997).ref(calendar_);
}

}  // namespace engine
