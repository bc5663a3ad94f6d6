/*
 * Finds the box of a label from its point, anchor and format, and paints it there, upright or
 * turned by a quarter. The box is built in a fixed order: the format fits its widths to the data,
 * the box is set at the anchor, turned, and last pushed inside of the limits. Drawing starts from
 * that same box.
 */
#include "engine/raster/areas/annotation.h"

#include "engine/core/views/view.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/nine_points.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

constexpr int32_t kQuarterTurn = 90;

}  // namespace

DataRecord* YcFreeAnnotation::ownersData() const {
  auto* const carrier = dynamic_cast<DataCarrier*>(getOwner());
  return carrier ? &carrier->dataRecord() : nullptr;
}

const DataRecord& YcFreeAnnotation::getDC() const {
  const DataRecord& own = YcAreaObject::getDC();
  const DataRecord* const owners = own.size() == 0 ? ownersData() : nullptr;
  return owners ? *owners : own;
}

YcDataContainer* YcFreeAnnotation::getDCAtIndex(int index) const {
  // Decided for each index: a label with some data of its own still gets the owner's at an index
  // that it lacks, whereas getDC then keeps to its own record.
  if (YcDataContainer* const own = YcAreaObject::getDCAtIndex(index)) return own;
  const DataRecord* const owners = ownersData();
  return owners ? owners->at(index) : nullptr;
}

// At the right and at the bottom the point is the last one inside of the box.
RectWd YcFreeAnnotation::getAnchoredBox() const {
  const YcFormat* const format = getFormat();
  if (!format) return {};
  return boxAt({point.x + columnOf(anchor) / 2, point.y + rowOf(anchor) / 2}, anchor,
               {format->getTotalWidth(), format->getTotalHeight()});
}

// The anchor stays where it is while the sides change places: 40 by 10 becomes 10 by 40.
RectWd YcFreeAnnotation::turnBox(const RectWd& box) const {
  return boxAt(pointOf(box, anchor), anchor, {heightOf(box), widthOf(box)});
}

RectWd YcFreeAnnotation::clampBox(RectWd box) const {
  // Each step moves the box and keeps its size, so the later one wins. With limits 10 and 50, a
  // box from 0 to 60 goes to 10 to 70, then by −20 to −10 to 50.
  if (limits.left > noLimit) box = moved(box, {std::max(limits.left - box.x1, 0), 0});
  if (limits.top > noLimit) box = moved(box, {0, std::max(limits.top - box.y1, 0)});
  if (limits.right > noLimit) box = moved(box, {std::min(limits.right - box.x2, 0), 0});
  if (limits.bottom > noLimit) box = moved(box, {0, std::min(limits.bottom - box.y2, 0)});
  return box;
}

RectWd YcFreeAnnotation::getBoundingBox() const {
  if (YcFormat* const format = getFormat()) {
    format->updateContentDrivenWidths(&getDC(), const_cast<YcFreeAnnotation*>(this));
  }
  return clampBox(turned ? turnBox(getAnchoredBox()) : getAnchoredBox());
}

void YcFreeAnnotation::drawWithHilite(YcView& view, YcHilite* hilite) {
  if (view.showsOutlines) drawOutline(view, Color::grey, Color::green);
  const RectWd box = getBoundingBox();
  if (!turned) return drawIn(view, box, hilite);

  // It is drawn unturned from the box's top left corner, which the painter takes to the bottom
  // left.
  KlPainter& painter = view.getPainter();
  const PointWd corner{box.x1, box.y1};
  painter.setRotation({kQuarterTurn, corner, {0, heightOf(box)}});
  // Takes the rotation back on each way out, also when drawing throws.
  const OnExit upright([&] { painter.setRotation({}); });
  drawIn(view, boxAt(corner, NinePoint::topLeft, {heightOf(box), widthOf(box)}), hilite);
}

void YcFreeAnnotation::fields(Fields& fields) {
  YcAreaObject::fields(fields);
  fields.i32(point.x).i32(point.y).i32(anchor);
  fields.since(3, 4, 1998).i32(limits.left).i32(limits.top).i32(limits.right).i32(limits.bottom);
  int32_t rotation = turned ? kQuarterTurn : 0;
  fields.since(13, 5, 1998).i32(rotation);
  // Any number but 90 is read as not turned.
  turned = rotation == kQuarterTurn;
}

}  // namespace engine
