/*
 * Draws and moves the rubber lines of a one-coordinate drag. Each input goes through follow, which
 * stores the pointer, lets the subclass constrain it and builds the lines anew from the panes now
 * shown.
 */
#include "app/interaction/lines/line_drag.h"

#include <algorithm>

#include "app/interaction/base/rubber_shapes.h"
#include "app/model/chart/bar_chart.h"
#include "app/views/bar_view.h"

namespace app {

PixelRange timeColumnsOf(RyBarView& view) {
  const PixelArea pane = view.getViewComponent(view.getTimeComponent()).getViewRect().inner;
  // The first column is left out: a pane at 100 that is 50 wide gives 101 to 149.
  return {pane.x + 1, pane.x + pane.width - 1};
}

LineDrag::LineDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
                   LineDirection direction)
    : Drag(mouse, action, press), direction_(direction) {}

LineDrag::~LineDrag() = default;

int LineDrag::coordinateOf(Point point) const {
  return direction_ == LineDirection::vertical ? point.x : point.y;
}

std::vector<const GfView*> LineDrag::getCrossedViews() const {
  std::vector<const GfView*> views;
  for (const RyBarChartComponent pane : getCrossedPanes()) {
    if (const GfView* const shown = view().getViewComponent(pane).getGfChildView()) {
      views.push_back(shown);
    }
  }
  return views;
}

void LineDrag::follow(const MouseInput& input) {
  const std::vector<const GfView*> views = getCrossedViews();
  if (views.empty()) return cancel();
  // The coordinate is kept within 16 bits before subclasses calculate with it.
  pointer_ = std::clamp<int>(coordinateOf(input.at), INT16_MIN, INT16_MAX);
  position_ = constrainPosition(pointer_);

  // The panes may be others after each input.
  lines_.clear();
  for (const int offset : getLineOffsets()) {
    auto line = makeRubberShape<GfRubberLinePhantom>(chart().getGfChart());
    line->set(RubberLineAttr::direction, direction_);
    for (const GfView* const shown : views) line->set(PhantomAttr::addView, shown);
    Point at = pressPoint();
    (direction_ == LineDirection::vertical ? at.x : at.y) = position_ + offset;
    // Drawn through the first view, with the others added before; views is not empty here.
    line->draw(*views.front(), at);
    lines_.push_back(std::move(line));
  }
}

void LineDrag::removeFeedback() { lines_.clear(); }

void LineDrag::noteScrollPosition() {
  // The place is copied now, so later scrolling does not alter what undo returns to.
  undo().note([&view = view(), before = view().getPlace()] { view.returnTo(before); });
}

}  // namespace app
