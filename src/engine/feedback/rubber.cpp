/*
 * Turns the start and the pointer of a drag into an outline or a single stroke in device
 * coordinates, which the base class then draws in each view. The ends come from stretch, except
 * for a horizontal or vertical line outside of cell mode, which acrossView lays through the
 * pointer.
 */
#include "engine/feedback/rubber.h"

#include "engine/core/views/view.h"

namespace engine {

RectWd Rubber::stretch() {
  if (!isInCells()) return getRect();
  const PointWd from = getCellCentre(*getChart(), start_.world);
  const PointWd to = getCellCentre(*getChart(), current_.world);
  return {from.x, from.y, to.x, to.y};
}

Figure YcRubberRect::buildFigure(YcView& view) {
  Figure figure;
  figure.addOutline({view.getCanvas().rectWdToDv(stretch())});
  return figure;
}

RectWd YcRubberLine::acrossView(const YcView& view, Axis axis) const {
  Span run = along(view.getCanvas().getRectWd(), axis);
  const int32_t from = along(lineStart, axis), to = along(lineEnd, axis);
  // The value -1 leaves an end at the edge of the view. In a view from 0 to 1000 a start of 200
  // gives a line from 200 to 1000, and a start before the view gives one from 0.
  if (from != along(atEdge, axis)) run.from = std::max(run.from, from);
  if (to != along(atEdge, axis)) run.to = std::min(run.to, to);
  const int32_t pointer = along(current_.world, across(axis));
  return rectOf(axis, run, {pointer, pointer});
}

Figure YcRubberLine::buildFigure(YcView& view) {
  const RectWd ends =
      direction == LineDirection::free || isInCells()
          ? stretch()
          : acrossView(view, direction == LineDirection::horizontal ? Axis::x : Axis::y);
  const KlCanvas& canvas = view.getCanvas();
  Figure figure;
  figure.addStroke(
      clippedLine({canvas.wdToDv({ends.x1, ends.y1}), canvas.wdToDv({ends.x2, ends.y2})}));
  return figure;
}

}  // namespace engine
