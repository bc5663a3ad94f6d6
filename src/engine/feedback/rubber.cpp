#include "engine/feedback/rubber.h"

#include "engine/core/views/view.h"

namespace engine {
namespace {

// From the start to the pointer, or between the middles of their cells.
RectWd stretchOf(YcPhantom& rubber) {
  const RectWd ends = rubber.getRect();
  if (rubber.positioning == PhantomPositioning::exact) return ends;
  const PointWd from = getCellCentre(*rubber.getChart(), {ends.x1, ends.y1});
  const PointWd to = getCellCentre(*rubber.getChart(), {ends.x2, ends.y2});
  return {from.x, from.y, to.x, to.y};
}

}  // namespace

Figure YcRubberRect::buildFigure(YcView& view) {
  Figure figure;
  figure.addOutline({view.getCanvas().rectWdToDv(stretchOf(*this))});
  return figure;
}

RectWd YcRubberLine::acrossView(const YcView& view, Axis axis) const {
  Span run = along(view.getCanvas().getRectWd(), axis);
  const int32_t from = along(lineStart, axis), to = along(lineEnd, axis);
  if (from != along(atEdge, axis)) run.from = std::max(run.from, from);
  if (to != along(atEdge, axis)) run.to = std::min(run.to, to);
  const int32_t pointer = along(current_.world, across(axis));
  return rectOf(axis, run, {pointer, pointer});
}

Figure YcRubberLine::buildFigure(YcView& view) {
  const RectWd ends = direction == LineDirection::free || isInCells()
                          ? stretchOf(*this)
                          : acrossView(view, direction == LineDirection::horizontal ? Axis::x : Axis::y);
  const KlCanvas& canvas = view.getCanvas();
  Figure figure;
  figure.addStroke(
      clipLineToClip({canvas.wdToDv({ends.x1, ends.y1}), canvas.wdToDv({ends.x2, ends.y2})}));
  return figure;
}

}  // namespace engine
