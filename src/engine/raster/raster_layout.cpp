#include <algorithm>
#include <unordered_set>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/command_system.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// How far the overlapping columns of a tree reach beyond its adjust band.
int32_t overhangOfColumns(const BandList& columns, const YcBand& adjust) {
  int32_t end = adjust.to();
  for (int i = columns.indexOf(adjust) - 1; i >= 0; --i) {
    const YcBand& column = *columns.at(i);
    if (column.extent() == 0) continue;
    if (column.getOverlap() == 0 || column.to() < adjust.from()) break;
    end = std::max(end, column.to());
  }
  return end - adjust.to();
}

// A rank and its centre band count as one.
int32_t adjustOneBand(YcBand& band) {
  auto* const rank = kindCast<YcRankBand>(&band);
  if (!rank || !rank->getCenterBand()) return band.adjustWidth();
  const int32_t centerExtent = rank->getCenterBand()->extent();
  const int32_t change = rank->adjustWidth();
  rank->fitCenterBand();
  return change + rank->getCenterBand()->extent() - centerExtent;
}

void setExtentCaches(const BandList& bands, bool on) {
  for (YcBand* band : bands) {
    if (auto* const graph = dynamic_cast<YcGraphObjBand*>(band)) graph->setExtentCache(on);
  }
}

}  // namespace

void YcRaster::moveBandsFrom(Axis axis, int index, int32_t delta) {
  if (delta == 0) return;
  BandList& list = of(axis).bands;
  // The rows of bar charts can be very many, and none of them has to hear of a move.
  if (axis == Axis::row && chart_->isBarChart()) return list.driftFrom(index, delta);
  // Nor do the bands of nets, unless centre bands have to follow them.
  if (chart_->isNetChart() && !chart_->settings.links.hasLinkBands) {
    return list.driftFrom(index, delta);
  }
  for (; index < list.size(); ++index) list.at(index)->moveBy(delta);
}

// True when that changes it.
bool YcRaster::takeExtent(Axis axis) {
  const int32_t end = bands(axis).last()->to();
  return std::exchange(of(axis).extent, end) != end;
}

void YcRaster::reportExtent(Axis axis) {
  if (!chart_->getChartSystem().callbacks.extentChanged) return;
  const ExtentChange which = axis == Axis::row ? ExtentChange::height : ExtentChange::width;
  YcCmdSystem::of(chart_->getSystem()).noteNewExtent(chart_->getHandle(), which);
}

void YcRaster::invalidateFrom(Axis axis, int32_t coordinate) {
  chart_->invalidateRectWd(rectOf(axis, {coordinate, INT32_MAX}, {0, getExtent(across(axis))}), 0,
                           true);
}

void YcRaster::shiftBandsAfter(YcBand& band, int32_t delta) {
  const Axis axis = band.getOrientation();
  int index = bands(axis).indexOf(band);
  if (index < 0) return;
  if (auto* const rank = kindCast<YcRankBand>(&band); rank && rank->getCenterBand()) {
    rank->getCenterBand()->followPartner();
  }
  const bool moves = delta != 0;
  if (chart_->isTreeChart() && delta < 0) {
    // The followers of an overlapping column come no nearer than to its start.
    while (YcBand* const follower = bands(axis).at(++index)) {
      delta = std::max(delta, band.from() - follower->from());
      if (delta == 0) break;
      follower->moveBy(delta);
    }
  } else {
    moveBandsFrom(axis, index + 1, delta);
  }
  if (takeExtent(axis)) reportExtent(axis);
  if (moves) invalidateFrom(axis, band.from());
}

int32_t YcRaster::adjustBandWidth(YcBand* band) {
  if (!band) return 0;
  const Ref<YcBand> root = band->getRootBand();
  const Axis axis = root->getOrientation();
  int32_t change = adjustOneBand(*root);
  if (change != 0 && chart_->isBarChart() && !root->is(BandType::time)) {
    chart_->advanceChangeStamp();
  }
  if (root->is(BandType::content)) setBandRecalcNeeded(*root, RecalcState::needed);
  if (root->is(BandType::adjust) && axis == Axis::column && chart_->isTreeChart()) {
    const int32_t overhang = overhangOfColumns(bands(axis), *root);
    root->setExtent(root->extent() + overhang);
    change += overhang;
  }
  if (change != 0) shiftBandsAfter(*root, change);
  return change;
}

void YcRaster::followChange(Axis axis) {
  if (chart_->isLayoutSuspended()) return;  // resuming does it
  adjustBandWidth(&getAdjustBand(axis));
  chart_->relayoutBorderBoxes();
}

int32_t YcRaster::updateBandWidth(YcBand* band) {
  if (!band || chart_->isLayoutSuspended() || band->is(BandType::center)) return 0;
  const Ref<YcBand> held = band;
  const int32_t change = adjustBandWidth(band);
  if (change != 0 && !chart_->isLayoutLocked()) {
    followChange(band->getOrientation());
    chart_->invalidateLinkTracksAtBand(*band);
  }
  return change;
}

int32_t YcRaster::remeasureBand(YcBand* band) {
  if (!band || chart_->isLayoutSuspended()) return 0;
  band->calcMaxWidth();
  return updateBandWidth(band);
}

int32_t YcRaster::setBandMargin(YcBand& band, std::optional<Edge> edge, int32_t margin) {
  const int32_t change = edge ? band.setMargin(*edge, margin) : band.setMargins(margin);
  if (change == 0) return 0;
  chart_->advanceChangeStamp();
  shiftBandsAfter(band, change);
  const int32_t further = updateBandWidth(&band);
  if (further == 0 && !chart_->isLayoutLocked()) followChange(band.getOrientation());
  return further;
}

void YcRaster::recalcBands(Axis axis, bool full) {
  chart_->noteTableChanged();
  const BandList& list = bands(axis);
  const bool keepsOverlaps = of(axis).overlapping && !full;
  const int32_t oldExtent = getExtent(axis);
  std::optional<int32_t> firstChange;
  int32_t oldEnd = 0;  // of the band before

  for (int index = 0; index < list.size(); ++index) {
    const Ref<YcBand> band = list.at(index);
    const Span old = band->span();
    const int32_t start = index > 0 ? list.at(index - 1)->to() : 0;
    if (full && old.from < oldEnd) setBandRecalcNeeded(*band, RecalcState::needed);
    band->moveBy(start - (keepsOverlaps ? oldEnd : old.from));
    if (!band->is(BandType::adjust)) {
      if (full) band->calcMaxWidth();
      if (!chart_->isLayoutSuspended()) adjustOneBand(*band);
      if (auto* const center = kindCast<YcCenterBand>(band.get())) center->followPartner();
    }
    if (!firstChange && band->span() != old) firstChange = std::min(old.from, band->from());
    oldEnd = old.to;
  }

  takeExtent(axis);
  YcBand& adjust = getAdjustBand(axis);
  if (const int32_t change = adjust.adjustWidth()) {
    moveBandsFrom(axis, list.indexOf(adjust) + 1, change);
    takeExtent(axis);
    firstChange = firstChange.value_or(adjust.from());
  }
  if (getExtent(axis) != oldExtent && !chart_->isOutputActive()) reportExtent(axis);
  if (firstChange) {
    if (chart_->isBarChart()) chart_->advanceChangeStamp();
    invalidateFrom(axis, *firstChange);
  }
}

void YcRaster::recalcLayout(std::optional<Axis> axis) {
  if (axis != Axis::row) {
    updateOverlaps();
    adjustBandWidth(&getAdjustBand(Axis::column));
  }
  if (axis != Axis::column) adjustBandWidth(&getAdjustBand(Axis::row));
  chart_->relayoutBorderBoxes(axis);
  adjustFrameBands();
}

void YcRaster::adjustFrameBands() {
  if (chart_->isSuspended(Updates::frames) || chart_->isBarChart()) return;
  std::unordered_set<const YcBand*> measured;
  for (const YcFrame* frame : getSortedFrames()) {
    if (frame->getBox() && frame->hasAnchorContainer()) {
      for (YcBand* band : frame->getAllBands()) {
        if (!measured.insert(band).second) continue;
        band->calcMaxWidth();
        adjustBandWidth(band);
      }
      continue;
    }
    const auto [overhang, band] = frame->getBoxOverhang(Axis::column);
    if (overhang == 0 || band->isHidden()) continue;
    auto* const widened = dynamic_cast<YcGraphObjBand*>(band->getNodeBand());
    if (!widened) fail(Result::wrongObject, nullptr, "");
    widened->widenHalfWidths((widened->extent() + overhang) / 2);
    adjustBandWidth(widened);
  }
}

// Overlapping columns.

void YcRaster::noteOverlapChange(Axis axis) { overlapsChanged_ |= of(axis).overlapping; }

void YcRaster::setBandRecalcNeeded(YcBand& band, RecalcState state) {
  if (!of(band.getOrientation()).overlapping) return;
  band.setRecalcNeeded(state);
  if (state == RecalcState::needed) overlapsChanged_ = true;
}

void YcRaster::resolveColumnOverlaps() {
  if (!of(Axis::column).overlapping || overlapsChecked_) return;
  const BandList& columns = bands(Axis::column);
  for (int index = 1; index < columns.size(); ++index) {
    YcBand& column = *columns.at(index);
    YcBand& before = *columns.at(index - 1);
    if (column.getOverlap() == 0) continue;
    column.setRecalcNeeded(RecalcState::needed);
    if (before.to() > column.from()) shiftBandsAfter(before, before.to() - column.from());
  }
  overlapsChecked_ = true;
}

void YcRaster::updateOverlaps() {
  if (!of(Axis::column).overlapping || !(overlapsChecked_ || overlapsChanged_)) return;
  const BandList& columns = bands(Axis::column);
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
      drift += updateOverlap(*column, drift, reaches);
    }
    reaches.push_back(std::max(column->to(), reaches.empty() ? 0 : reaches.back()));
    if (column->from() == oldStart) continue;
    firstMove = std::min({firstMove.value_or(oldStart), oldStart, column->from()});
  }
  if (takeExtent(Axis::column)) reportExtent(Axis::column);
  if (firstMove) invalidateFrom(Axis::column, *firstMove);
  overlapsChecked_ = overlapsChanged_ = false;
}

// Answers its move. The bands that it reaches, or has reached, are looked at again; they have yet
// to follow by the drift.
int32_t YcRaster::updateOverlap(YcBand& band, int32_t drift, const std::vector<int32_t>& reaches) {
  const Axis axis = band.getOrientation();
  const int32_t oldEnd = band.to();
  YcBand* const predecessor = getPrevBand(axis, &band, BandType::any);
  const int32_t move = predecessor ? resolveOverlap(band, *predecessor, reaches) : 0;
  // Behind one that overlaps, a change of an earlier band may still tell.
  if (!predecessor || move != 0 || band.getOverlap() > 0 ||
      band.getRecalcState() == RecalcState::needed) {
    const int32_t reach = std::max(oldEnd, band.to()) - drift - move;
    YcBand* follower = getNextBand(axis, &band, BandType::any);
    for (bool first = true; follower && (first || follower->from() <= reach); first = false) {
      if (follower->getRecalcState() != RecalcState::needed) {
        follower->setRecalcNeeded(RecalcState::recheck);
      }
      follower = getNextBand(axis, follower, BandType::any);
    }
  }
  band.setRecalcNeeded(RecalcState::done);
  return move;
}

// Puts the band behind its predecessor, and lets it slide back as far as it may. Answers its move.
int32_t YcRaster::resolveOverlap(YcBand& band, YcBand& predecessor,
                                 const std::vector<int32_t>& reaches) {
  const int32_t gap = predecessor.to() - band.from();
  if (gap != 0) band.moveBy(gap);

  const int percent = band.isSelfHidden() ? 0 : band.getOverlap();
  int32_t limit = predecessor.to() - limited(int64_t{predecessor.extent()} * percent / 100);
  // Each column of a list is indented, also where no trunk runs before it.
  if (band.isVerticalAligned() && !band.isSelfHidden() && !predecessor.isSelfHidden()) {
    limit = std::max(limit, predecessor.getInnerRange().from + chart_->getLinkTrackWidth() -
                                band.getMargin(Edge::start));
  }
  int32_t slide = band.from() - limit;
  // A wide column may reach beyond the narrow ones that have slid into it.
  for (YcBand* other = &predecessor; other && reaches[getBandIndex(*other)] >= limit;
       other = getPrevBand(band.getOrientation(), other, BandType::any)) {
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
