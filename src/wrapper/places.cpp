/*
 * Gives positions, rectangles, frames and areas their wrappers, each through a family of engine
 * calls. Coordinates of every kind enter and leave a position by one setter and one getter, told
 * apart by the kind that goes along. A rectangle takes its corners from two positions, and can
 * fill two others with them.
 */
#include "wrapper/places.h"

#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/view.h"

namespace wrapper {
namespace {

// The text goes along with either form. It points into `access`, which outlives the call.
int writePosition(YcClientId client, Handle position, const Access& access) {
  const YcText text = access.text.c_str();
  return access.form == Access::Form::real
             ? ycSetPositionDoubleAttr(client, position, access.id, 0, text, access.real)
             : ycSetPositionAttr(client, position, access.id, access.value, text);
}

// A real is read without text, so the buffer stays untouched in that case.
int readPosition(YcClientId client, Handle position, Access& access, Buffer buffer) {
  return access.form == Access::Form::real
             ? ycGetPositionDoubleAttr(client, position, access.id, nullptr, 0, nullptr,
                                       &access.real)
             : ycGetPositionAttr(client, position, access.id, &access.value, buffer.size,
                                 buffer.units);
}

// Supplies the start value for a read, by attribute. A number that isn't filled in then shows as
// kUnreadable and not as 0, which could be a real coordinate.
int32_t startOfPositionValue(int32_t id) {
  if (id == PositionAttr::addressing) return 0;
  const bool isKind =
      id == PositionAttr::kind || id == PositionAttr::rowKind || id == PositionAttr::columnKind;
  return isKind ? -1 : GfPosition::kUnreadable;
}

constexpr Family kPositions{.type = ObjectType::position,
                            .create = ycCreatePosition,
                            .remove = ycDeletePosition,
                            .write = writePosition,
                            .read = readPosition,
                            .startValue = startOfPositionValue,
                            .staysWithParent = true};
constexpr Family kRects{ObjectType::rect, ycCreateRect, ycDeleteRect, ycSetRectAttr, ycGetRectAttr};
constexpr Family kFrames{ObjectType::frame, ycCreateFrame, ycDeleteFrame, ycSetFrameAttr,
                         ycGetFrameAttr};
constexpr Family kAreas{ObjectType::area, ycCreateArea, ycDeleteArea, ycSetAreaAttr, ycGetAreaAttr};

}  // namespace

GfPosition::GfPosition(GfChart& chart, PositionKind kind)
    : Typed(kPositions, chart, int32_t(kind)) {}
GfPosition::GfPosition(GfClient& client, Handle handle)
    : Typed(kPositions, client, handle, Ownership::refers) {}

int GfPosition::setCoordinates(Coordinates kind, Point point, const GfView* view) {
  return call(ycSetPosition, handleOf(view), getHandle(), int32_t(kind), point.x, point.y);
}

std::optional<Point> GfPosition::getCoordinates(Coordinates kind, const GfView* view) const {
  return askForPoint([&](int32_t* x, int32_t* y) {
    return call(ycGetPosition, handleOf(view), getHandle(), int32_t(kind), x, y);
  });
}

// The pair comes back as a point, with the column in x and the row in y, just as setViaBandNumbers
// sends it: column 3 and row 8 travel as {3, 8}.
std::optional<BandNumbers> GfPosition::getBandNumbers() const {
  const std::optional<Point> numbers = getCoordinates(Coordinates::bandNumbers);
  return numbers ? std::optional(BandNumbers{numbers->x, numbers->y}) : std::nullopt;
}

GfRect::GfRect(GfChart& chart, RectKind kind) : Typed(kRects, chart, int32_t(kind)) {}
GfRect::GfRect(GfClient& client, Handle handle)
    : Typed(kRects, client, handle, Ownership::refers) {}

// The second corner is set even when the first has failed. If both fail, the first result is the
// one returned.
int GfRect::setPositions(const GfPosition& from, const GfPosition& to) {
  const int first = set(RectAttr::setFirstCorner, &from);
  const int second = set(RectAttr::setSecondCorner, &to);
  return first != Result::ok ? first : second;
}

// A position that isn't given counts as ok, so with two nulls the answer is ok without any
// question to the engine.
int GfRect::getPositions(GfPosition* from, GfPosition* to) const {
  const int first = from ? fill(RectAttr::firstCorner, *from) : Result::ok;
  const int second = to ? fill(RectAttr::secondCorner, *to) : Result::ok;
  return first != Result::ok ? first : second;
}

GfFrame::GfFrame(GfChart& chart, FrameKind kind) : Typed(kFrames, chart, int32_t(kind)) {}
GfFrame::GfFrame(GfClient& client, Handle handle)
    : Typed(kFrames, client, handle, Ownership::refers) {}

GfArea::GfArea(GfChart& chart) : Typed(kAreas, chart, 0) {}
GfArea::GfArea(GfClient& client, Handle handle)
    : Typed(kAreas, client, handle, Ownership::refers) {}

}  // namespace wrapper
