/*
 * Converts between inner and total sizes, places ports, finds the pile copy at a point, and stores
 * and creates shapes. Sizes and ports share one scheme: roomBehind gives the margin for pile or
 * shadow, and the box that is left goes to boxAround, areaWithin or portOn of the kind. Pile room
 * lies at the top and right, shadow room at the right and bottom, so only a pile shifts the box
 * down.
 */
#include "engine/formats/shapes/shape.h"

#include "canvas/figures/polygon.h"
#include "engine/formats/shapes/rectangular.h"
#include "engine/formats/shapes/rounded.h"
#include "engine/formats/shapes/slanted.h"
#include "engine/formats/shapes/triangles.h"
#include "engine/formats/stored_values.h"

namespace engine {

SizeWd FrameStyle::getLabelExtent() const {
  constexpr int64_t widthPerCharacter = 130;
  constexpr int32_t besideTitle = 490, withoutTitle = 890, height = 455;
  if (!title) return {withoutTitle, height};
  // Five characters give 130 * 5 + 490 = 1140. The product has 64 bits, so a long title does not
  // overflow before boundedLength sees it.
  return {boundedLength(widthPerCharacter * int64_t(title->size()) + besideTitle), height};
}

SizeWd YcShape::calcMinimalExt(SizeWd inner) {
  innerExtent_ = inner;
  const SizeWd box = boxAround(inner);
  const Sides<int32_t> room = roomBehind(style.shadow == 1);
  return {boundedLength(int64_t(box.width) + room.right),
          boundedLength(int64_t(box.height) + room.top + room.bottom)};
}

InnerArea YcShape::adjustExtension(SizeWd total) {
  const Sides<int32_t> room = roomBehind(style.shadow == 1);
  const InnerArea area =
      areaWithin({total.width - room.right, total.height - room.top - room.bottom});
  return {{boundedLength(area.offset.x), boundedLength(int64_t(area.offset.y) + room.top)},
          {boundedLength(area.size.width), boundedLength(area.size.height)}};
}

// A pile takes precedence over a shadow: three copies with a step of 120 need 360 at the top and
// right, whatever withShadow says. A negative pileDepth gets no room at all.
Sides<int32_t> YcShape::roomBehind(bool withShadow) const {
  const int64_t copies = style.pileDepth;
  if (copies > 0) {
    const SizeWd step = copyStep();
    return {.top = boundedLength(copies * step.height),
            .right = boundedLength(copies * step.width)};
  }
  if (copies == 0 && withShadow) return {.right = style.pileOffset, .bottom = style.pileOffset};
  return {};
}

PointWd YcShape::getPortPosition(SizeWd total, PortCode port) const {
  // A code counts as having a side only if its side and offset rebuild the same code.
  if (port.withoutTolerance() != PortCode(port.side(), port.offset())) {
    return {total.width, total.height};
  }
  const Sides<int32_t> room = roomBehind(style.shadow == 1);
  const SizeWd box{total.width - room.right, total.height - room.top - room.bottom};
  const PointWd point = portOn(box, port.side(), port.offset());
  return {point.x, point.y + room.top};
}

PointWd YcShape::portOn(SizeWd box, Side side, int offset) const {
  // Offsets from -maxOffset to maxOffset map to 0 up to length, so offset 0 gives the middle.
  const auto on = [offset](int64_t length) {
    return limited(length * (offset + PortCode::maxOffset) / (2 * PortCode::maxOffset));
  };
  return Sides<PointWd>{.left = {0, on(box.height)},
                        .top = {on(box.width), 0},
                        .right = {box.width, on(box.height)},
                        .bottom = {on(box.width), box.height}}[side];
}

// This reaches the near edge of the inner line, and draw goes another halfLine to its middle. A
// thickness of 40 gives 20 + 100, then 20 more: 140, the value of secondFrame.
RectWd YcShape::insideOuterFrame(const RectWd& rect) const {
  return widened(rect, -(halfLine() + frameGap));
}

RectWd YcShape::mitredInside(const RectWd& rect) const {
  return intersect(rect, boundsOf(grown(outlineOn(rect), -(halfLine() + frameGap))));
}

Outline YcShape::shadowOutlineOn(const RectWd& rect) const {
  const SizeWd step = copyStep();
  return shifted(copyOutlineOn(rect), {step.width, step.height});
}

std::array<PointWd, 7> YcShape::getPilePoints(const RectWd& rect) const {
  if (!rules().hasPileHitTest) notImplemented("YcShape::getPilePoints");
  const RectWd copy = moved(rect, {style.pileOffset, -style.pileOffset});
  // The band of the copy that the rectangle leaves uncovered, with the first point repeated at the
  // end. Rectangle 0, 0, 1000, 500 and offset 100 put the copy at 100, -100, 1100, 400, and the
  // band starts at 1000, 400.
  return {{{rect.x2, copy.y2},
           {rect.x2, rect.y1},
           {copy.x1, rect.y1},
           {copy.x1, copy.y1},
           {copy.x2, copy.y1},
           {copy.x2, copy.y2},
           {rect.x2, copy.y2}}};
}

int YcShape::identifyPile(PointWd point, const RectWd& rect) const {
  if (!rules().hasPileHitTest) notImplemented("YcShape::identifyPile");
  // Each round moves the rectangle to the copy before, so round 0 tests the band of copy 1. The
  // nearest copy wins.
  for (int copy = 0; copy < style.pileDepth; ++copy) {
    const int32_t way = boundedLength(copy * style.pileOffset);
    const auto band = getPilePoints(moved(rect, {way, -way}));
    if (isPointInPolygon(std::span(band).first<6>(), point)) return copy + 1;
  }
  return 0;
}

void YcShape::fields(Fields& f) {
  // The order of these calls is the stored layout, so it must stay even where the since conditions
  // are not in ascending order.
  f.i32(style.doubleFrame).i16(style.lineThickness).i32(style.shadow);
  f.since(21, 4, 1994).i16(style.pileDepth).i16(style.pileSeparationColor);
  f.i16(style.shadowColor);
  storedLengths(f, innerExtent_.width, innerExtent_.height);
  f.since(24, 7, 1992).i16(style.effect3D);
  style.labelFields(f.since(2, 7, 1993));
  f.since(17, 10, 1994).i16(style.shadowForm).i16(style.pileOffset);
}

void FrameStyle::labelFields(Fields f) {
  f.i32(labelled);
  storedObject<KlString>(
      f, [this] { return title ? make<KlString>(std::u16string_view(*title)) : nullptr; },
      [this](const KlString& loaded) { title = loaded.view(); });
}

Ref<YcShape> createFrameShape(FrameShape type) {
  switch (type) {
    case FrameShape::none:
      return make<YcNoShape>();
    case FrameShape::rectangle:
      return make<YcRectShape>();
    case FrameShape::rounded:
      return make<YcRoundedShape>();
    case FrameShape::oval:
      return make<YcRoundedShape>(YcRoundedShape::ovalRatio);
    case FrameShape::hexagon:
      return make<YcIfShape>();
    case FrameShape::parallelogram:
      return make<YcParallelogram>();
    case FrameShape::pointedLeft:
      return make<YcTriangleLeft>();
    case FrameShape::circle:
    case FrameShape::ellipse:
      return make<YcCircleShape>(type == FrameShape::ellipse);
    case FrameShape::triangleUp:
      return make<YcTriangle>(Side::top);
    case FrameShape::triangleDown:
      return make<YcTriangle>(Side::bottom);
    case FrameShape::triangleLeft:
      return make<YcTriangle>(Side::left);
    case FrameShape::triangleRight:
      return make<YcTriangle>(Side::right);
    case FrameShape::arrowLeft:
      return make<YcArrow>(Side::left);
    case FrameShape::arrowRight:
      return make<YcArrow>(Side::right);
    case FrameShape::file:
      return make<YcFileShape>();
    case FrameShape::listing:
      return make<YcListingShape>();
    case FrameShape::rhombus:
      return make<YcRhombusShape>();
  }
  fail(Result::unknownShape, nullptr, "");
}

}  // namespace engine
