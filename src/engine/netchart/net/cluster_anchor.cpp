// The box of a cluster's frame, and the room that frame and box take.

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/views/view.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

constexpr uint8_t kNoAnchor = 1;

constexpr Side sideAt(Axis axis, Edge edge) {
  if (axis == Axis::row) return edge == Edge::start ? Side::top : Side::bottom;
  return edge == Edge::start ? Side::left : Side::right;
}

// For Axis::x the column of the nine points, else their row: 0 to 2.
int stepOf(NinePoint point, Axis axis) { return axis == Axis::x ? columnOf(point) : rowOf(point); }

// As near to `wanted` as it can get without leaving `limits`, unless it lies outside of them
// anyway.
Span slideInto(Span box, Span wanted, Span limits) {
  const int32_t forwards = std::clamp(wanted.from - box.from, 0, std::max(limits.to - box.to, 0));
  const int32_t backwards = std::clamp(box.to - wanted.to, 0, std::max(box.from - limits.from, 0));
  const int32_t shift = forwards > 0 ? forwards : -backwards;
  return {box.from + shift, box.to + shift};
}

}  // namespace

bool YcClusterFrame::hasAnchorContainer() const {
  return clusterOptions.anchorPosition != kNoAnchor;
}

Crossing YcClusterFrame::nearestCellInside(Crossing cell) const {
  return getOwnArea().nearestCellInside(cell);
}

void YcClusterFrame::setBox(YcBox* box) {
  if (box && hasAnchorContainer()) box->removeFromRaster();
  YcFrame::setBox(box);
  remeasureBands();
}

// In a corner, a box that lies in rows takes the top or the bottom, any other one the left or
// right.
std::optional<Side> YcClusterFrame::getAnchorSide() const {
  const NinePoint point{clusterOptions.anchorPosition};
  if (!isValid(point)) return {};
  const Axis first = getBox() && getBox()->getMode() == BoxMode::inRow ? Axis::row : Axis::column;
  for (const Axis axis : {first, across(first)}) {
    const int step = stepOf(point, axis);
    if (step != 1) return sideAt(axis, step == 0 ? Edge::start : Edge::end);
  }
  return {};
}

SizeWd YcClusterFrame::getAnchorSize() const {
  const YcBox* const box = getBox();
  if (!box || !hasAnchorContainer() || box->bandObject().isHidden()) return {};
  return {box->getWidth(), box->getHeight()};
}

int32_t YcClusterFrame::getSpaceInBand(const YcBand& border) const {
  if (isHidden()) return 0;
  const Axis axis = border.getOrientation();
  const YcBand* const opening = getBand(axis, Edge::start);
  const Side side = sideAt(axis, &border == opening ? Edge::start : Edge::end);
  const int32_t anchor = along(getAnchorSize(), axis);
  if (getAnchorSide() == side) return margins[side] + anchor;
  if (!opening || &border == opening) return margins[side];

  // The closing band makes up for what the box is longer than the frame.
  const int32_t inside = border.from() - opening->from() - margins[sideAt(axis, Edge::start)] / 2;
  return std::max(margins[side], anchor - inside + margins[side] / 2);
}

RectWd YcClusterFrame::getBoundingBox() const {
  RectWd rect = YcFrame::getBoundingBox();
  const std::optional<Side> side = clusterOptions.anchorOutside ? getAnchorSide() : std::nullopt;
  if (!side || !hasAllBands()) return rect;
  Sides<int32_t> room{};
  const SizeWd size = getAnchorSize();
  room[*side] = *side == Side::left || *side == Side::right ? size.width : size.height;
  return narrowed(rect, room);
}

// A sticky box stays in sight for as long as its frame does: in the view that is painted, or that
// looks for what lies under the mouse.
RectWd YcClusterFrame::getBoxBoundingBox() const {
  if (!hasAnchorContainer()) return YcFrame::getBoxBoundingBox();
  const SizeWd size = getAnchorSize();
  if (!hasAllBands() || size == SizeWd{}) return {};
  const YcView* const view = clusterOptions.stickyAnchor && !getChart()->isOutputActive()
                                 ? getChart()->getChartSystem().getCurrentView()
                                 : nullptr;
  const auto spanOn = [&](Axis axis) {
    const Span frame = along(YcFrame::getBoundingBox(), axis);
    const int32_t spare = frame.length() - along(size, axis);
    const int32_t from =
        frame.from + spare * stepOf(NinePoint{clusterOptions.anchorPosition}, axis) / 2;
    const Span own{from, from + along(size, axis)};
    return view ? slideInto(own, along(view->getCanvas().getRectWd(), axis), frame) : own;
  };
  return rectOf(Axis::x, spanOn(Axis::x), spanOn(Axis::y));
}

// Of a box in cells, beyond the last band inside of the frame.
YcFrame::Overhang YcClusterFrame::getBoxOverhang(Axis axis) const {
  if (!getBox() || !getBox()->isPlaced() || !hasAllBands()) return {};
  const YcBand& closing = *getBand(axis, Edge::end);
  YcBand* const last = closing.getRaster().getPrevBand(axis, &closing, BandType::nodesOrLinks);
  if (!last) return {};
  return {std::max(along(getBoxBoundingBox(), axis).to - last->to(), 0), last};
}

UpdateBox YcClusterFrame::getUpdateBox() const {
  return {YcFrame::getBoundingBox(), YcFrame::getUpdateBox().lineWidth};
}

KlObject* YcClusterFrame::identify(const RectWd& rect) {
  if (isHidden() || !hasAllBands()) return nullptr;
  if (getAnchorSize() != SizeWd{} && touches(getBoxBoundingBox(), rect)) return getBox();
  return touches(getBoundingBox(), rect) ? this : nullptr;
}

void YcClusterFrame::drawTitle(YcView& view) {
  if (isHidden() || !hasAllBands() || getAnchorSize() == SizeWd{}) return;
  getBox()->bandObject().drawIn(view, getBoxBoundingBox());
}

// Files keep the anchor position in a container for the box.
void YcClusterFrame::anchorFields(Fields& f) {
  Ref<YcFreeRectOC> container;
  if (!f.loading() && hasAnchorContainer()) {
    container = make<YcFreeRectOC>(getSystem(), PointWd{}, getAnchorSize());
    container->setFreeObject(getBox());
    container->originCode = container->referencePointCode =
        NinePoint{clusterOptions.anchorPosition};
  }
  constexpr Sides<int8_t> sideCodes{-3, 1, -2, 2};
  int8_t side = !f.loading() && getAnchorSide() ? sideCodes[*getAnchorSide()] : 0;
  int32_t unused = 0;
  f.since(15, 9, 1997).ref(container).i8(side).i32(unused).i32(clusterOptions.anchorOutside);
  if (!f.loading() || !container) return;
  f.archive().whenLoaded([this, container] {
    clusterOptions.anchorPosition = static_cast<uint8_t>(container->referencePointCode);
    container->detachFromReference();
  });
}

}  // namespace engine
