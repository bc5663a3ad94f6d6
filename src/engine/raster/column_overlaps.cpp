#include "engine/raster/column_overlaps.h"

#include <algorithm>
#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

void setExtentCaches(const BandList& bands, bool on) {
  for (YcBand* band : bands) {
    if (auto* const graph = dynamic_cast<YcGraphObjBand*>(band)) graph->setExtentCache(on);
  }
}

}  // namespace

void ColumnOverlaps::noteChange(YcBand& band, RecalcState state) {
  if (!areAllowedIn(band.getOrientation())) return;
  band.setRecalcNeeded(state);
  if (state == RecalcState::needed) changed_ = true;
}

void ColumnOverlaps::resolve() {
  if (!areAllowed || resolved_) return;
  const BandList& columns = raster_.bands(Axis::column);
  for (int index = 1; index < columns.size(); ++index) {
    YcBand& column = *columns.at(index);
    YcBand& before = *columns.at(index - 1);
    if (column.getOverlap() == 0) continue;
    column.setRecalcNeeded(RecalcState::needed);
    if (before.to() > column.from()) raster_.shiftBandsAfter(before, before.to() - column.from());
  }
  resolved_ = true;
}

void ColumnOverlaps::update() {
  if (!areAllowed || !(resolved_ || changed_)) return;
  const BandList& columns = raster_.bands(Axis::column);
  setExtentCaches(columns, true);
  const OnExit uncached([&] { setExtentCaches(columns, false); });
  // A column takes its followers along. Each of them makes up for all that when its turn comes.
  int32_t drift = 0;
  std::optional<int32_t> firstMove;
  std::vector<int32_t> reaches;  // for each column, the last end of it and all before
  for (YcBand* column : columns) {
    const int32_t oldStart = column->from();
    if (drift != 0) column->moveBy(drift);
    if (column->getRecalcState() != RecalcState::done) {
      drift += updateOne(*column, drift, reaches);
    }
    reaches.push_back(std::max(column->to(), reaches.empty() ? 0 : reaches.back()));
    if (column->from() == oldStart) continue;
    firstMove = std::min({firstMove.value_or(oldStart), oldStart, column->from()});
  }
  raster_.bandsHaveMoved(Axis::column, firstMove);
  resolved_ = changed_ = false;
}

// Answers its move. The bands that it reaches, or has reached, are looked at again; they have yet
// to follow by the drift.
int32_t ColumnOverlaps::updateOne(YcBand& band, int32_t drift,
                                  const std::vector<int32_t>& reaches) {
  const int32_t oldEnd = band.to();
  YcBand* const predecessor = raster_.getNeighbor(band, Edge::start, BandType::any);
  const int32_t move = predecessor ? slide(band, *predecessor, reaches) : 0;
  // Behind one that overlaps, a change of an earlier band may still tell.
  if (!predecessor || move != 0 || band.getOverlap() > 0 ||
      band.getRecalcState() == RecalcState::needed) {
    const int32_t reach = std::max(oldEnd, band.to()) - drift - move;
    YcBand* follower = raster_.getNeighbor(band, Edge::end, BandType::any);
    for (bool first = true; follower && (first || follower->from() <= reach); first = false) {
      if (follower->getRecalcState() != RecalcState::needed) {
        follower->setRecalcNeeded(RecalcState::recheck);
      }
      follower = raster_.getNeighbor(*follower, Edge::end, BandType::any);
    }
  }
  band.setRecalcNeeded(RecalcState::done);
  return move;
}

// Puts the band behind its predecessor, and lets it slide back as far as it may. Answers its move.
int32_t ColumnOverlaps::slide(YcBand& band, YcBand& predecessor,
                              const std::vector<int32_t>& reaches) {
  const int32_t gap = predecessor.to() - band.from();
  if (gap != 0) band.moveBy(gap);

  const int percent = band.isSelfHidden() ? 0 : band.getOverlap();
  int32_t limit = predecessor.to() - limited(int64_t{predecessor.extent()} * percent / 100);
  // Each column of a list is indented, also where no trunk runs before it.
  if (band.isVerticalAligned() && !band.isSelfHidden() && !predecessor.isSelfHidden()) {
    limit =
        std::max(limit, predecessor.getInnerRange().from + raster_.getChart().getLinkTrackWidth() -
                            band.getMargin(Edge::start));
  }
  int32_t slide = band.from() - limit;
  // A wide column may reach beyond the narrow ones that have slid into it.
  for (YcBand* other = &predecessor; other && reaches[raster_.getBandIndex(*other)] >= limit;
       other = raster_.getNeighbor(*other, Edge::start, BandType::any)) {
    YcBand::OverlapRoom free{band.from() - other->to()};
    if (slide > free.room) {
      if (band.getOverlap() > 0) free = band.getOverlapRoom(*other);
      slide = std::min(slide, free.room);
    }
    if (!free.goesOn || other->getOverlap() == 0) break;
  }
  if (slide != 0) band.moveBy(-slide);
  return gap - slide;
}

}  // namespace engine
