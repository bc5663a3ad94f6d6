/*
 * Keeps widths and positions of bands in step after changes. For a single band, its root is
 * measured, its followers are shifted and the new extent is reported; then the adjust band and the
 * border boxes follow. A whole direction is instead laid out in one pass from its start, with the
 * adjust band measured last. After a layout, overlaps are settled before the adjust bands, and
 * frames come at the end because they may widen bands once more.
 */
#include <algorithm>
#include <unordered_set>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/command_system.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// How far the overlapping columns of a tree reach beyond its adjust band.
int32_t overhangOfColumns(const BandList& columns, const YcBand& adjust) {
  // Starting from the adjust band's own end keeps the result from falling below 0. With an adjust
  // band from 500 to 520 and an overlapping column before it that ends at 560, the result is 40.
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
  // Read before the rank is adjusted, because fitting changes it. If the rank grows by 20 and its
  // centre band shrinks from 50 to 40, the followers have to move by 10.
  const int32_t centerExtent = rank->getCenterBand()->extent();
  const int32_t change = rank->adjustWidth();
  rank->fitCenterBand();
  return change + rank->getCenterBand()->extent() - centerExtent;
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
  // Whatever lies behind a moved band may have moved too, so the area is open towards the end.
  chart_->invalidateRectWd(rectOf(axis, {coordinate, INT32_MAX}, {0, getExtent(across(axis))}), 0,
                           true);
}

// Expects the band to have its new width already, as delta moves only what comes behind it. A band
// outside the list is ignored.
void YcRaster::shiftBandsAfter(YcBand& band, int32_t delta) {
  const Axis axis = band.getOrientation();
  int index = bands(axis).indexOf(band);
  if (index < 0) return;
  if (auto* const rank = kindCast<YcRankBand>(&band); rank && rank->getCenterBand()) {
    rank->getCenterBand()->followPartner();
  }
  // Noted now, because the loop below can bring delta to 0 after it has moved some columns.
  const bool moves = delta != 0;
  if (chart_->isTreeChart() && delta < 0) {
    // The followers of an overlapping column come no nearer than to its start.
    while (YcBand* const follower = bands(axis).at(++index)) {
      // What is left of delta also holds for the columns after this one. If the band starts at 100
      // and its follower at 130, a delta of −50 becomes −30.
      delta = std::max(delta, band.from() - follower->from());
      if (delta == 0) break;
      follower->moveBy(delta);
    }
  } else {
    moveBandsFrom(axis, index + 1, delta);
  }
  bandsHaveMoved(axis, moves ? std::optional(band.from()) : std::nullopt);
}

void YcRaster::bandsHaveMoved(Axis axis, std::optional<int32_t> from) {
  if (takeExtent(axis)) reportExtent(axis);
  if (from) invalidateFrom(axis, *from);
}

int32_t YcRaster::adjustBandWidth(YcBand* band) {
  if (!band) return 0;
  const Ref<YcBand> root = band->getRootBand();
  const Axis axis = root->getOrientation();
  int32_t change = adjustOneBand(*root);
  if (change != 0 && chart_->isBarChart() && axis == Axis::column && !root->is(BandType::time)) {
    chart_->advanceChangeStamp();  // bars follow their rows by themselves
  }
  if (root->is(BandType::content)) overlaps.noteChange(*root, RecalcState::needed);
  if (root->is(BandType::adjust) && axis == Axis::column && chart_->isTreeChart()) {
    // Measured once the adjust band has its new width. The overhang counts as part of the change,
    // so that the fixed column behind starts beyond the overlapping ones.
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
  // A centre band has no update of its own, since it is fitted along with its rank.
  if (!band || chart_->isLayoutSuspended() || band->is(BandType::center)) return 0;
  const Ref<YcBand> held = band;
  const int32_t change = adjustBandWidth(band);
  // While layout is locked, the band and its followers still move, but the adjust band, the border
  // boxes and the link tracks are left alone.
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

void YcRaster::setBandSize(YcBand& band, int32_t least) {
  band.setWidth(least);
  remeasureBand(&band);
}

int32_t YcRaster::setBandMargin(YcBand& band, std::optional<Edge> edge, int32_t margin) {
  const int32_t change = edge ? band.setMargin(*edge, margin) : band.setMargins(margin);
  if (change == 0) return 0;
  chart_->advanceChangeStamp();
  shiftBandsAfter(band, change);
  // Only what measuring adds to the change of the margins, which the followers have already made.
  // This is also the result, so a margin that grows by 10 can well answer 0.
  const int32_t further = updateBandWidth(&band);
  // updateBandWidth passes a change on only when it finds one. The margins alone have moved bands
  // too, so the adjust band and the boxes must follow here.
  if (further == 0 && !chart_->isLayoutLocked()) followChange(band.getOrientation());
  return further;
}

void YcRaster::recalcBands(Axis axis, bool full) {
  chart_->noteTableChanged();
  const BandList& list = bands(axis);
  const bool keepsOverlaps = overlaps.areAllowedIn(axis) && !full;
  const int32_t oldExtent = getExtent(axis);
  std::optional<int32_t> firstChange;
  int32_t oldEnd = 0;  // of the band before

  for (int index = 0; index < list.size(); ++index) {
    const Ref<YcBand> band = list.at(index);
    const Span old = band->span();
    const int32_t start = index > 0 ? list.at(index - 1)->to() : 0;
    if (full && old.from < oldEnd) overlaps.noteChange(*band, RecalcState::needed);
    // With overlaps kept, a band moves as far as the end before it did; otherwise it goes right to
    // that end. If that end went from 200 to 220, a band at 180 moves to 200 in the first case and
    // to 220 in the second.
    band->moveBy(start - (keepsOverlaps ? oldEnd : old.from));
    // The adjust band is only moved here. It is measured after the loop, when the others have
    // their places, and the bands behind it are then shifted.
    if (!band->is(BandType::adjust)) {
      if (full) band->calcMaxWidth();
      if (!chart_->isLayoutSuspended()) adjustOneBand(*band);
      if (auto* const center = kindCast<YcCenterBand>(band.get())) center->followPartner();
    }
    // The smaller of the old and the new start, so that the place the band has left is drawn again
    // too.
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
  // Compared with the extent from before the loop, so two changes on the way make one report.
  if (getExtent(axis) != oldExtent && !chart_->isOutputActive()) reportExtent(axis);
  if (firstChange) {
    if (chart_->isBarChart()) chart_->advanceChangeStamp();
    invalidateFrom(axis, *firstChange);
  }
}

void YcRaster::recalcLayout(std::optional<Axis> axis) {
  // An empty axis differs from both, so both branches run. Overlaps come first because the adjust
  // band of a tree is measured against the columns' ends.
  if (axis != Axis::row) {
    overlaps.update();
    adjustBandWidth(&getAdjustBand(Axis::column));
  }
  if (axis != Axis::column) adjustBandWidth(&getAdjustBand(Axis::row));
  chart_->relayoutBorderBoxes(axis);
  adjustFrameBands();
}

void YcRaster::adjustFrameBands() {
  if (chart_->isSuspended(Updates::frames) || chart_->isBarChart()) return;
  std::unordered_set<const YcBand*> measured;
  for (const YcFrame* frame : getSortedFrames(*chart_)) {
    if (frame->getBox() && frame->hasAnchorContainer()) {
      for (YcBand* band : frame->getAllBands()) {
        // Frames can share bands, and measuring each one once is enough.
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
    // Each half gets half of the whole new width: an extent of 100 with an overhang of 30 gives
    // 65. An odd sum is rounded down.
    widened->widenHalfWidths((widened->extent() + overhang) / 2);
    adjustBandWidth(widened);
  }
}

}  // namespace engine
