/*
 * Converts between the values of a numeric axis and y positions in a row, and keeps the objects
 * placed there in sorted order. World positions on the axis grow with the value while y grows
 * downwards, so conversions measure from to(), where min_ lies. adjustWidth derives the height
 * from the same conversion, and drawing limits itself to the part of the range that the view
 * shows.
 */
#include "engine/raster/bands/numeric_band.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/views/view.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/band_contents.h"
#include "engine/scales/grids/numeric_grid.h"
#include "engine/scales/grids/value_lines.h"
#include "foundation/core/fields.h"

namespace engine {

YcNumericBand::YcNumericBand(YcChart* chart) : YcBand(chart, Axis::row, BandType::numeric) {}

const KlNumericAxis& YcNumericBand::needAxis() const {
  if (!numericAxis_) fail(Result::noNumericAxis, nullptr, "");
  return *numericAxis_;
}

int32_t YcNumericBand::valueToWorld(double value) const {
  const KlNumericAxis& axis = needAxis();
  constexpr double tolerance = std::numeric_limits<double>::epsilon();
  // The condition is negated as a whole so that NaN, for which both comparisons are false, is
  // refused too.
  if (!(value - min_ >= -tolerance && value - max_ <= tolerance)) {
    fail(Result::valueOutsideBand, nullptr, "");
  }
  // With to() at 1000, and the axis placing min_ at 0 and the value at 400, y is 600.
  return to() - (axis.nValueToWorld(value) - axis.nValueToWorld(min_));
}

int32_t YcNumericBand::toAxis(int32_t y) const {
  const KlNumericAxis& axis = needAxis();
  if (!span().contains(y)) fail(Result::valueOutsideBand, nullptr, "");
  // The inverse of valueToWorld: y = 600 below a to() of 1000 gives 400 behind the axis position
  // of min_.
  return axis.nValueToWorld(min_) + (to() - y);
}

double YcNumericBand::worldToValue(int32_t y) const {
  // This runs even for the lower edge, because it checks the axis and y. The edge itself then
  // yields exactly min_, without a rounding on the axis.
  const int32_t onAxis = toAxis(y);
  return y == to() ? min_ : numericAxis_->nWorldToValue(onAxis);
}

YcNumericBand::SnapPositions YcNumericBand::getSnapPositions(int32_t y) const {
  const int32_t onAxis = toAxis(y);
  const KlNumericAxis::Cell cell = numericAxis_->nWorldToCell(onAxis);
  // For y = 570 at axis position 430, in a cell from 400 to 500, firstY is 570 + 30 = 600 and
  // secondY is 500. The cell is not cut to the band's range, so either may lie outside it.
  const int32_t firstY = y + (onAxis - numericAxis_->nValueToWorld(cell.valueFrom));
  return {firstY, firstY - (cell.worldTo - cell.worldFrom), cell.valueFrom, cell.valueTo};
}

// What the view shows of the values, rounded outwards. The band may be higher than its range, until
// it has adjusted its width.
Span YcNumericBand::getVisibleSpan(const YcView& view) const {
  if (!isComplete()) return span();
  const RectWd shown = view.getCanvas().getRectWd();
  const int32_t top = std::max(from(), valueToWorld(max_));
  const auto valueAt = [&](int32_t y) {
    // At the lower edge or below it, and for a range without height, the answer is min_ without a
    // conversion that could raise.
    if (y >= to() || top >= to()) return static_cast<double>(min_);
    return std::clamp<double>(worldToValue(std::max(y, top)), min_, max_);
  };
  // The upper edge of the canvas has the greater value, hence the ceiling there: 12.3 to 47.6
  // becomes 12 to 48. As min_ and max_ are whole numbers, the rounded values stay in range and
  // convert without failing.
  return {valueToWorld(static_cast<int32_t>(std::ceil(valueAt(shown.y1)))),
          valueToWorld(static_cast<int32_t>(std::floor(valueAt(shown.y2))))};
}

void YcNumericBand::addGraphObj(YcGraphObject& object) {
  enter(*this, object, [&] { objects_.add(object); });
  noteObjectAdded();
}

void YcNumericBand::removeGraphObj(YcGraphObject& object) {
  // The returned reference keeps the object alive while it is told.
  if (const Ref<YcGraphObject> leaving = objects_.remove(object)) object.clearBand(*this);
  if (objects_.empty()) noteLastObjectLeft();
}

void YcNumericBand::removeGraphObjects() {
  for (YcGraphObject* object : std::exchange(objects_, {})) object->clearBand(*this);
}

Hit YcNumericBand::identify(const RectWd& rect) {
  if (isHidden()) return {};
  for (YcGraphObject* object : objects_) {
    if (isGuestIn(*this, *object)) continue;
    if (const Hit hit = hitOf(*object, rect)) return hit;
  }
  return {};
}

int32_t YcNumericBand::adjustWidth() {
  if (isHidden()) return collapse();
  if (!numericAxis_) return resizeTo(getWidth() + marginBefore_ + marginAfter_ + 1);
  // The height is the distance of max_ from the lower edge, without margins. While min_ exceeds
  // max_ the band keeps its extent and reports no change.
  return isComplete() ? resizeTo(std::max(to() - valueToWorld(max_), 0)) : 0;
}

bool YcNumericBand::allowsPlacement(int32_t width) {
  // This also guards the division below. A width of 300 for an extent of 200 asks the axis for a
  // factor of 1.5.
  if (!numericAxis_ || extent() == 0) return true;
  return numericAxis_->scaleSectionWidths(static_cast<double>(width) / extent());
}

void YcNumericBand::draw(YcView& view, Span painted, Span visible) {
  if (isSelfHidden()) return;
  const Span shown = getVisibleSpan(view);
  for (YcGraphObject* object : objects_) {
    const ClassId id = object->isA();
    const bool needsValues = id != YcBandObj::classId;
    if (id == YcNumericLineGrid::classId || id == YcNumericLine::classId) continue;
    // Only a YcBandObj can be drawn without a usable range.
    if (needsValues && !isComplete()) continue;
    drawIfVisible(view, *this, *object, rectOf(Axis::y, shown, painted), visible);
  }
}

void YcNumericBand::fields(Fields& f) {
  YcBand::fields(f);
  objects_.fields(f, [](const YcGraphObject&) { return false; });
  f.i32(min_).i32(max_).ref(numericAxis_);
  oldMarkAndSeparatorFields(f);
}

}  // namespace engine
