/*
 * Works out how much room a graph band needs on each side of its centre line and turns that into
 * its extent. calcMaxWidth measures the half widths from nothing, while addObjectExtent, setWidth
 * and widenHalfWidths only let them grow. adjustWidth then adds the margins, arranges the
 * sub-bands, makes room for them and resizes the band. Tracks and port bands come last, because
 * they depend on the final centre line.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/links/link_section.h"
#include "engine/raster/bands/band_contents.h"
#include "engine/raster/bands/graph_band_extras.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/scales/numeric_scale.h"
#include "foundation/core/kind_cast.h"

namespace engine {

// What the sub-bands that take room have come to.
struct YcGraphObjBand::SubBandRoom {
  std::optional<Span> span;  // nothing without any
  bool changed = false;      // the width of one of them
};

HalfWidths HalfWidths::of(const YcGraphObject& object, Axis axis) {
  const Sides<int32_t> halves = object.getHalfExtents();
  return axis == Axis::row ? HalfWidths{halves.top, halves.bottom}
                           : HalfWidths{halves.left, halves.right};
}

int32_t YcGraphObjBand::getCenter() const {
  // The line is stored relative to the band and so moves with it. If it falls outside the span,
  // the middle takes its place.
  const int32_t line = toWorld(centerLine_);
  return span().contains(line) ? line : halfway(span());
}

void YcGraphObjBand::moveBy(int32_t delta) {
  YcBand::moveBy(delta);
  // The remembered extents are absolute coordinates, so they no longer hold after a move.
  if (extras_ && extras_->extentCache) extras_->extentCache->extents.clear();
}

int32_t YcGraphObjBand::getWidth() const {
  return extras_ ? std::max(width_, extras_->sectionExtent) : width_;
}

void YcGraphObjBand::setWidth(int32_t width) {
  // A new width that equals the present extent is no change, so table rows are not fitted again
  // for it.
  const bool changes = std::exchange(width_, width) != width && extent() != width;
  // This only widens. A smaller width takes effect on the half widths when calcMaxWidth or
  // setHalfWidths sets them anew.
  halves_.widen(width / 2);
  if (changes && !isRow() && is(BandType::content)) refitTableRows(*this, width);
}

void YcGraphObjBand::widenHalfWidths(int32_t half) {
  halves_.widen(half);
  if (symmetric_) halves_.equalize();
}

void YcGraphObjBand::setHalfWidths(int32_t half) {
  // Replacing the halves first lets the band get narrower: for 30 it asks for a width of 60, and
  // the widening in setWidth then adds nothing.
  halves_ = {half, half};
  setWidth(2 * half);
}

void YcGraphObjBand::setAlignment(BandAlignment alignment) {
  if (std::exchange(alignment_, alignment) != alignment) calcMaxWidth();
}

void YcGraphObjBand::addObjectExtent(YcGraphObject& object) {
  if (isSlanted(object)) {
    // The sections have to be measured first, as getWidth includes the extent that they need.
    measureSections();
    halves_.widen(getWidth() / 2);
  }
  // A numeric scale that does not span the column band leaves the width alone, as does a table row
  // in this band.
  const bool takesNoRoom = object.isKindOf(YcNumericScale::classId) &&
                           !static_cast<YcNumericScale&>(object).spansColumnBand;
  if (!takesNoRoom && !isTableRowIn(*this, object)) {
    halves_.widen(HalfWidths::of(object, getOrientation()));
  }
  if (symmetric_) halves_.equalize();
}

// With a suppressed object it may be narrower than it is asked to be.
void YcGraphObjBand::calcMaxWidth() {
  if (!isLayoutActive()) return;
  widthUnknown_ = false;
  halves_ = {};
  // At least one unit on each side remains even without objects, unless the chart system's
  // defaults drop it.
  halves_.widen(chart_->getChartSystem().defaults.dropsLeastHalfWidth ? 0 : 1);
  measureSections();
  bool anySuppressed = false;
  const YcGraphObject* sizingRow = nullptr;
  for (YcGraphObject* object : objects_) {
    if (sizesColumnsFrom(*this, *object)) sizingRow = object;
    anySuppressed |= object->isSuppressed();
    // Slanted sections are left out here because measureSections has already covered them all, and
    // getWidth brings in their extent below.
    if (!isSlanted(*object)) addObjectExtent(*object);
  }
  // Done once after the loop, so the last row that sizes columns decides.
  if (sizingRow) sizeColumnsBy(*sizingRow);
  if (!anySuppressed) halves_.widen(getWidth() / 2);
  for (const Ref<YcBand>& subBand : subBands()) subBand->calcMaxWidth();
}

// An object that needed this much has left. Nothing changes if it was not among the widest, or if
// another one needs the same.
void YcGraphObjBand::shrinkWithout(HalfWidths needed) {
  // With halves of 10 and 12, an object that needed 8 and 12 was among the widest on one side, so
  // the band is measured again unless another object needs exactly 8 and 12.
  if (needed.before != halves_.before && needed.after != halves_.after) return;
  for (const YcGraphObject* object : objects_) {
    if (!isSlanted(*object) && HalfWidths::of(*object, getOrientation()) == needed) return;
  }
  calcMaxWidth();
}

void YcGraphObjBand::measureSections() {
  if (extras_) extras_->sectionExtent = computeSectionExtent();
}

int32_t YcGraphObjBand::computeSectionExtent() const {
  // The extras must exist here, which measureSections has checked.
  if (extras_->slantedSections == 0) return 0;
  const Axis crossAxis = across(getOrientation());
  int64_t longest = 0;
  for (const YcGraphObject* object : objects_) {
    if (!isSlanted(*object)) continue;
    const Line line = static_cast<const YcLinkSection*>(object)->getEndPoints();
    const Span stretch{along(line.start, crossAxis), along(line.end, crossAxis)};
    longest = std::max(longest, std::abs(int64_t{stretch.to} - stretch.from));
    // Measuring also repaints the band along each slanted section.
    chart_->invalidateRectWd(
        rectOf(getOrientation(), span(),
               {std::min(stretch.from, stretch.to), std::max(stretch.from, stretch.to)}));
  }
  const LinkSettings& links = chart_->settings.links;
  // The clamp keeps the tangent away from 0 and from huge values. At 45 degrees a section over a
  // stretch of 400 needs a width of 400, or the greatest track width if that is less.
  const double slope = std::tan(std::clamp(links.slantAngle, 1, 89) * std::numbers::pi / 180);
  return static_cast<int32_t>(std::min<double>(longest / slope, links.maxTrackWidth));
}

void YcGraphObjBand::measureIfUnknown() {
  if (widthUnknown_ && !isHidden()) calcMaxWidth();
}

bool YcGraphObjBand::holdsBarRows() const {
  // The first sub-band speaks for all of them.
  return is(BandType::content) && getFirstSubBand() && getFirstSubBand()->is(BandType::content);
}

int32_t YcGraphObjBand::adjustWidth() {
  measureIfUnknown();
  const bool hidden = isHidden();
  const auto* const rank = kindCast<YcRankBand>(getParentBand());
  if (!hidden && rank && !rank->keepFlag) halves_.widen(getWidth() / 2);

  const HalfWidths halves = hidden ? HalfWidths{} : halves_;
  const int32_t start = hidden ? from() : from() + marginBefore_;
  Span inner{start, start + halves.sum()};
  setCenterLine(start + halves.before);
  const SubBandRoom room = arrangeSubBands(inner);
  if (room.span && !hidden) inner.to += makeRoomFor(*room.span, inner);
  const int32_t change = resizeTo(inner.to - from() + (hidden ? 0 : marginAfter_));

  placeTracks();
  // The extent stayed the same although a sub-band changed, so the repaint is asked for here.
  if (room.changed && change == 0) chart_->invalidateBand(*getRootBand());
  return change;
}

// Border boxes and sub-rows are stacked; other sub-bands stay where they are.
YcGraphObjBand::SubBandRoom YcGraphObjBand::arrangeSubBands(Span inner) {
  SubBandRoom room;
  // Else the room that was made last time would be mirrored once more.
  const int32_t mirrored = extras_ ? std::exchange(extras_->mirrorShift, 0) : 0;
  for (const Ref<YcBand>& subBand : subBands()) subBand->moveBy(-mirrored);
  // The first bar row goes to the start of the inner range. Each one after it also moves by what
  // those before it have grown: after changes of 5 and 3, the third moves 8 further than the
  // first.
  int32_t shift = holdsBarRows() ? inner.from - getFirstSubBand()->from() : 0;
  for (const Ref<YcBand>& subBand : subBands()) {
    if (is(BandType::fixed) || (is(BandType::content) && subBand->is(BandType::content))) {
      subBand->moveBy(shift);
    }
    // These take no room, and placeTracks sets them once the band has its size.
    if (hasTrackOffset(*subBand) || subBand->isA() == YcPortBand::classId) continue;
    const int32_t change = subBand->adjustWidth();
    shift += change;
    room.changed |= change != 0;
    room.span = unite(room.span.value_or(subBand->span()), subBand->span());
  }
  return room;
}

bool YcGraphObjBand::hasTrackOffset(const YcBand& subBand) {
  return subBand.isKindOf(YcGraphObjBand::classId) &&
         static_cast<const YcGraphObjBand&>(subBand).getTrackOffset() != noTrackOffset;
}

// Answers by how much the inner range has to grow to hold the sub-bands, and moves them into it.
int32_t YcGraphObjBand::makeRoomFor(Span taken, Span inner) {
  // Negative values mean room to spare. For an inner range of 104 to 126 and sub-bands from 98 to
  // 130 this gives 6 and 4: they move by 6 and the range grows by 10, or by 12 if the band is
  // symmetric.
  HalfWidths beyond{inner.from - taken.from, taken.to - inner.to};
  if (symmetric_ && !holdsBarRows()) {
    beyond.equalize();
    if (beyond.before > 0) extras().mirrorShift = beyond.before;
  }
  int32_t shift = std::max(beyond.before, 0);
  centerLine_ += shift;
  // Bar rows that leave room behind them are centred: 20 to spare move them 10 further.
  if (beyond.after < 0 && holdsBarRows()) shift -= beyond.after / 2;
  for (const Ref<YcBand>& subBand : subBands()) subBand->moveBy(shift);
  return std::max(beyond.before, 0) + std::max(beyond.after, 0);
}

// Port bands follow their ports and tracks the centre line; temporary ones go when nothing needs
// them.
void YcGraphObjBand::placeTracks() {
  // Runs backwards because removeSubBand takes entries out of the list on the way.
  for (size_t i = subBands().size(); i-- > 0;) {
    YcBand& subBand = *subBands()[i];
    if (!hasTrackOffset(subBand)) {
      if (subBand.isA() == YcPortBand::classId) subBand.adjustWidth();
      continue;
    }
    auto& track = static_cast<YcGraphObjBand&>(subBand);
    if (track.getTrackOffset() != temporaryTrack) {
      const int32_t line = isHidden() ? from() : getCenter() + track.getTrackOffset();
      if (isHidden()) {
        // A hidden track loses its extent here; in a bar chart the branch below restores it once
        // the band shows again.
        track.setExtent(0);
      } else if (track.extent() == 0 && chart_->isBarChart()) {  // it was hidden before
        track.setExtent(chart_->getLinkTrackWidth());
      }
      track.moveBy(line - halfway(track.span()));
      track.setCenterLine(line);
    } else if (track.goesWhenEmptied() && track.isEmpty(Depth::withSubBands)) {
      removeSubBand(track);
    }
  }
}

}  // namespace engine
