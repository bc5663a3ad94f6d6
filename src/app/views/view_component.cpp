/*
 * Puts one component of the chart into a pane of the engine and tells where its edges and scroll
 * bars lie on the picture. The first show makes the pane, and later ones only bring its place,
 * colours, cells and limits up to date. The place is kept here because the edge lines, the edge
 * bands and the scroll bars are all worked out from its sashes. Once the pane is destroyed, the
 * getters for pane, child view and scroll bar give nothing until the next show.
 */
#include "app/views/view_component.h"

#include "app/model/chart/bar_chart.h"
#include "wrapper/chart.h"

namespace app {

RyViewComponent::RyViewComponent() = default;
RyViewComponent::~RyViewComponent() = default;

GfView* RyViewComponent::getGfChildView() const { return pane_ ? pane_->getView() : nullptr; }

void RyViewComponent::createPane(GfChart& chart, GfView& parentView) {
  pane_ = std::make_unique<GfPane>(chart, parentView);
  pane_->set(PaneAttr::coordinates, Coordinates::world);
  pane_->set(PaneAttr::barThickness, kScrollBarThickness);
  // The view keeps all panes within their limits, by one rule, so that they stay aligned.
  pane_->set(PaneAttr::alwaysKeepsWithinLimits, false);
  pane_->getView()->set(ViewAttr::bordersCrossMargins, true);
}

void RyViewComponent::destroyPane() {
  pane_ = nullptr;
  // Emptied along with the pane, so that getViewRect doesn't go on telling where it was.
  place_ = {};
}

void RyViewComponent::show(RyBarChart& chart, GfView& parentView, const PanePlace& place,
                           const PaneContent& content) {
  if (!pane_) createPane(chart.getGfChart(), parentView);
  // Has to come before setEdgeLines, which takes the sashes from here and not from its argument.
  place_ = place;
  pane_->getView()->set(ViewAttr::backgroundColor, content.backgroundColor);
  setEdgeLines(content.sashColor);
  pane_->setScrollBars(HorizontalBarSide::bottom, VerticalBarSide::none, place.horizontalBar);
  pane_->setScrollBars(HorizontalBarSide::none, VerticalBarSide::right, place.verticalBar);
  pane_->setRect(place.outer);
  showCellRange(chart, content);
}

void RyViewComponent::setEdgeLines(int color) {
  GfView& view = *pane_->getView();
  const auto [left, top, right, bottom] = place_.sashes;
  constexpr int flatBorder = 2;
  int side = 0;
  // The index side runs along with this list, so the order left, top, right, bottom has to stay
  // that of the engine's border attributes. A thickness of 0 also takes the border style away.
  for (const int thickness : {left, top, right, bottom}) {
    view.set(ViewAttr::borderShown[side], thickness > 0 ? flatBorder : 0);
    view.set(ViewAttr::borderWidth[side++], thickness);
  }
  view.set(ViewAttr::borderColor, color);
}

void RyViewComponent::showCellRange(RyBarChart& chart, const PaneContent& content) {
  GfView& view = *pane_->getView();
  Cell first(chart.getGfChart());
  Cell last(chart.getGfChart());
  chart.areas().setCellPositionsToComponentArea(content.component, &first, &last);
  view.set(ViewAttr::startAt, &first);
  view.set(ViewAttr::endBands, &last);
  view.set(ViewAttr::zoomTo, content.zoom);
  view.set(ViewAttr::left, content.origin.x);
  view.set(ViewAttr::top, content.origin.y);

  pane_->set(PaneAttr::leftLimit, content.area.topLeft.x);
  pane_->set(PaneAttr::rightLimit, content.area.bottomRight.x);
  pane_->set(PaneAttr::topLimit, content.area.topLeft.y);
  pane_->set(PaneAttr::bottomLimit, content.area.bottomRight.y);
  // Comes after the four limits, so that the scrolling is worked out from the new ones.
  pane_->scrollByOption(PaneScroll::recalculate);
}

RyViewComponent::EdgeBand RyViewComponent::getEdgeBand(ComponentSide side) const {
  constexpr int reach = 5;
  const auto band = [](int edge, int sash, int inwards) {
    // Without a sash, an edge at 200 can be held from 195 to 205.
    if (sash < 1) return EdgeBand{edge - reach, edge + reach};
    // The sash lies inside the pane, and both ends count. A right edge at 149 with a sash of 4
    // goes inwards to 149 - 3, which gives the band from 146 to 149.
    const int other = edge + inwards * (sash - 1);
    return EdgeBand{std::min(edge, other), std::max(edge, other)};
  };
  const auto [x, y, width, height] = place_.outer;
  switch (side) {
    case ComponentSide::left:
      return band(x, place_.sashes.left, 1);
    case ComponentSide::top:
      return band(y, place_.sashes.top, 1);
    case ComponentSide::right:
      // The last pixel that belongs to the pane is one less than the sum of start and length.
      return band(x + width - 1, place_.sashes.right, -1);
    default:
      return band(y + height - 1, place_.sashes.bottom, -1);
  }
}

std::optional<GfPane::ScrollBar> RyViewComponent::getScrollBar(ScrollAxis axis) const {
  std::optional<GfPane::ScrollBar> bar = pane_ ? pane_->getScrollBar(axis) : std::nullopt;
  if (!bar) return bar;
  // The engine lays it over the sash, which is the outermost part.
  Edges& place = bar->place;
  // A vertical bar stands at the right, so it moves left by the right sash; a horizontal one lies
  // at the bottom and moves up by the bottom sash. Both of its edges move alike, which keeps its
  // thickness.
  if (axis == ScrollAxis::vertical) {
    place.left -= place_.sashes.right;
    place.right -= place_.sashes.right;
  } else {
    place.top -= place_.sashes.bottom;
    place.bottom -= place_.sashes.bottom;
  }
  return bar;
}

}  // namespace app
