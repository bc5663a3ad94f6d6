/*
 * Measures a table column by the larger half of its cells and keeps that in halfWidth_. Adding an
 * object can widen it at once, removing one measures anew only where the widest has gone, and
 * adjustWidth turns the half and the margins into the extent of the band.
 */
#include "engine/raster/bands/table_band.h"

#include <algorithm>

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band_contents.h"
#include "foundation/core/fields.h"

namespace engine {

YcTableBand::YcTableBand(YcChart* chart) : ListBand(chart, BandType::table) {
  look.separators = SeparatorKind::byChart;
}

int32_t YcTableBand::neededHalf(const YcGraphObject& object) const {
  // The band is measured about its middle, so the larger side counts twice: halves of 30 and 50
  // need 100.
  const Sides<int32_t> halves = object.getHalfExtents();
  return std::max(halves.left, halves.right);
}

void YcTableBand::fitObject(YcGraphObject& object) {
  if (!isTableRowIn(*this, object)) halfWidth_ = std::max(halfWidth_, neededHalf(object));
}

void YcTableBand::addGraphObj(YcGraphObject& object) {
  ListBand::addGraphObj(object);
  if (!isLayoutActive()) return;
  fitObject(object);
  if (sizesColumnsFrom(*this, object)) sizeColumnsBy(object);
}

void YcTableBand::removeGraphObj(YcGraphObject& object) {
  const bool wasWidest = isLayoutActive() && halfWidth_ > 0 && neededHalf(object) == halfWidth_;
  ListBand::removeGraphObj(object);
  if (objects_.empty()) {
    halfWidth_ = width_ / 2;
  } else if (wasWidest) {
    for (const YcGraphObject* const other : objects_) {
      // Another object that needs as much keeps the width, which spares the full measuring.
      if (neededHalf(*other) == halfWidth_) return;
    }
    calcMaxWidth();
  }
}

// With a suppressed cell it may be narrower than it is asked to be.
void YcTableBand::calcMaxWidth() {
  if (!isLayoutActive()) return;
  widthUnknown_ = false;
  halfWidth_ = 1;
  bool anySuppressed = false;
  const YcGraphObject* sizingRow = nullptr;
  for (YcGraphObject* const object : objects_) {
    anySuppressed |= object->isSuppressed();
    fitObject(*object);
    if (sizesColumnsFrom(*this, *object)) sizingRow = object;
  }
  // Only after all cells are fitted; of several such rows the last in the list decides.
  if (sizingRow) sizeColumnsBy(*sizingRow);
  if (!anySuppressed) halfWidth_ = std::max(halfWidth_, width_ / 2);
}

void YcTableBand::setHalfWidth(int32_t half) {
  // Assigned first, since setWidth only raises it: with 60 before, a half of 40 gives 40 here,
  // while setWidth(80) alone would leave 60.
  halfWidth_ = half;
  setWidth(2 * half);
}

void YcTableBand::setWidth(int32_t width) {
  halfWidth_ = std::max(halfWidth_, width / 2);
  if (std::exchange(width_, width) != width) refitTableRows(*this, width);
}

int32_t YcTableBand::adjustWidth() {
  if (isHidden()) return collapse();
  if (widthUnknown_) calcMaxWidth();
  return resizeTo(2 * (halfWidth_ + std::max(marginBefore_, marginAfter_)));
}

void YcTableBand::draw(YcView& view, Span /*painted*/, Span visible) {
  if (isSelfHidden()) return;
  for (YcGraphObject* const object : shown_) {
    if (overlaps(along(object->getBoundingBox(), Axis::y), visible)) object->draw(view, *this);
  }
}

void YcTableBand::fields(Fields& f) {
  YcBand::fields(f);
  objectFields(f);
  if (!f.loading()) return;
  // Reverses adjustWidth: an extent of 110 with margins of 3 and 5 gives a half of 50 again.
  halfWidth_ = std::max(extent() / 2 - std::max(marginBefore_, marginAfter_), 0);
  widthUnknown_ = extent() <= 0;
}

}  // namespace engine
