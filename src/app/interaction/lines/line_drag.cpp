#include "app/interaction/lines/line_drag.h"

#include <algorithm>

#include "app/interaction/base/rubber_shapes.h"
#include "app/model/chart/bar_chart.h"
#include "app/views/bar_view.h"

namespace app {

PixelRange timeColumnsOf(RyBarView& view) {
  const PixelArea pane = view.getViewComponent(view.getTimeComponent()).getViewRect().inner;
  return {pane.x + 1, pane.x + pane.width - 1};
}

LineDrag::LineDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
                   LineDirection direction)
    : Drag(mouse, action, press), direction_(direction) {}

LineDrag::~LineDrag() = default;

int LineDrag::coordinateOf(Point point) const {
  return direction_ == LineDirection::vertical ? point.x : point.y;
}

std::unique_ptr<GfPhantom> LineDrag::makeLine() const {
  auto line = makeRubberShape<GfRubberLinePhantom>(chart().getGfChart());
  line->set(RubberLineAttr::direction, direction_);
  for (const RyBarChartComponent pane : getCrossedPanes()) {
    if (const GfView* const shown = view().getViewComponent(pane).getGfChildView()) {
      line->set(PhantomAttr::addView, shown);
    }
  }
  return line;
}

void LineDrag::follow(const MouseInput& input) {
  pointer_ = std::clamp<int>(coordinateOf(input.at), INT16_MIN, INT16_MAX);
  position_ = constrainPosition(pointer_);
  const GfView* const shown = view().getViewComponent(view().getTimeComponent()).getGfChildView();
  if (!shown) return;
  const std::vector<int> offsets = getLineOffsets();
  while (lines_.size() < offsets.size()) lines_.push_back(makeLine());
  for (std::size_t i = 0; i < offsets.size(); ++i) {
    Point at = pressPoint();
    (direction_ == LineDirection::vertical ? at.x : at.y) = position_ + offsets[i];
    lines_[i]->draw(*shown, at);
  }
}

void LineDrag::removeFeedback() { lines_.clear(); }

void LineDrag::noteScrollPosition() {
  undo().note([&view = view(), before = view().getScrollPosition()] { view.scrollPanes(before); });
}

}  // namespace app
