/*
 * Lays a chart out in panes on demand and paints them into a device context. The methods that
 * change the panes set stale_, and the public getters here and paintPanes() call layOutIfStale(),
 * so several changes in a row cost one layout. That layout surveys the chart, takes the docked
 * views off the room, settles zoom and panes, moves the end of the diagram, and then makes the
 * rows in sight. It reads chart_ without a test, so showChart() has to come first.
 */
#include "app/views/bar_view.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

#include "app/appearance/tables/table_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/views/world/legend_view.h"
#include "app/views/world/world_view.h"
#include "wrapper/chart.h"

namespace app {
namespace {

bool isOneOf(RyBarChartComponent component, std::initializer_list<RyBarChartComponent> list) {
  return std::ranges::find(list, component) != list.end();
}

std::unique_ptr<RyAdditionalView> makeAdditionalView(RyBarView& view, AdditionalViewType type) {
  if (type == AdditionalViewType::world) return std::make_unique<RyWorldView>(view);
  return std::make_unique<RyLegendView>(view);
}

// Whatever lies behind the diagram moves with its end.
ChartSurvey withDiagramUntil(int32_t end, ChartSurvey survey) {
  using enum RyBarChartComponent;
  const std::optional<WorldArea>& times = survey[Diagram] ? survey[Diagram] : survey[Histogram];
  if (!times) return survey;
  // Copied, because `times` refers into the survey that the loop is changing.
  const int32_t present = times->bottomRight.x;
  for (std::optional<WorldArea>& area : survey) {
    if (!area) continue;
    for (Point* const corner : {&area->topLeft, &area->bottomRight}) {
      // A corner left of the old end stays. With an end moved from 1000 to 1200, a table from 1000
      // to 1300 goes to 1200 and 1500, while one from 0 to 300 keeps its place.
      if (corner->x >= present) corner->x += end - present;
    }
  }
  return survey;
}

}  // namespace

bool followsTime(RyBarChartComponent component) {
  using enum RyBarChartComponent;
  return isOneOf(component, {TimeScale, Diagram, AdditionalDiagram, BottomTimeScale, Histogram,
                             HistogramHorScale});
}

RyTablePosition tableOf(RyBarChartComponent component) {
  return component == RyBarChartComponent::AdditionalList ? RyTablePosition::left
                                                          : getTablePositionOfComponent(component);
}

RyBarChartComponent verticalLeaderOf(RyBarChartComponent component) {
  using enum RyBarChartComponent;
  if (isOneOf(component, {List, Diagram, RightList})) return Diagram;
  return isOneOf(component, {HistogramVerScale, Histogram}) ? Histogram : None;
}

RyBarView::RyBarView(RyGlobalDataHolder& holder) : RyView(holder) {}

RyBarView::~RyBarView() { releaseChart(); }

void RyBarView::showChart(RyBarChart& chart) {
  releaseChart();
  chart_ = &chart;
  project_ = &chart.getProject();
  unzoomed_ = measurePixelScale(chart.getGfChart());
  parentView_ = std::make_unique<GfParentView>(chart.getGfChart());
  parentView_->set(ViewAttr::window, kNoWindow);
  parentView_->set(ViewAttr::paintsBackground, true);
}

void RyBarView::releaseChart() {
  // Additional views and panes go before the parent view that the panes were shown in, and before
  // chart_ is forgotten. showChart() also calls this when no chart has been shown yet, so each
  // step must bear having nothing to release.
  getEventInfoHandler().clear();
  additionalViews_.clear();
  for (RyViewComponent& component : components_) component.destroyPane();
  parentView_ = nullptr;
  chart_ = nullptr;
  project_ = nullptr;
  stale_ = true;
}

void RyBarView::resizePanes(PixelSize picture) {
  size_ = picture;
  stale_ = true;
}

void RyBarView::zoomPanes(int32_t zoom) {
  chart_->getLayoutAttributesData().setInitialZoomFactor(
      std::clamp(zoom, kLeastZoom, kGreatestZoom));
  stale_ = true;
}

void RyBarView::setAdditionalDiagramHeight(std::optional<int> pixels) {
  additionalHeight_ = pixels;
  stale_ = true;
}

void RyBarView::offerAdditionalViews() {
  offersAdditionalViews_ = true;
  stale_ = true;
}

bool RyBarView::groupNodes(bool on) { return !chart_ || chart_->getGroupHandler().groupNodes(on); }

WorldArea RyBarView::areaShownFrom(Point origin, RyBarChartComponent component) const {
  const PixelArea pane = layout_.panes[component].inner;
  const PixelScale scale = unzoomed_.zoomed(zoom_);
  const auto beyond = [](int32_t start, double length) {
    // Far to the right the sum can pass the int32_t range: 2147483000 and a length of 1000 end at
    // INT32_MAX.
    return static_cast<int32_t>(std::min<double>(start + std::round(length), INT32_MAX));
  };
  return {origin,
          {beyond(origin.x, pane.width / scale.x), beyond(origin.y, pane.height / scale.y)}};
}

// While a print dialog is open, the chart may be as the page needs it that was painted last.
void RyBarView::takeChartFromPaper() {
  if (chart_->state().outputMode == OutputMode::printing) chart_->getGfChart().endOutput();
}

void RyBarView::layOutIfStale() {
  if (!stale_) return;
  takeChartFromPaper();
  followTimeRange();
  const ChartSurvey before = surveyChart(*chart_);
  const int32_t endOfContents = chart_->diagramEnd().getEndOfContents();
  // A forecast of the final survey, needed to size the panes before the diagram's end is really
  // moved. The true one, `before`, is kept for fillTimePane().
  survey_ = withDiagramUntil(endOfContents, before);
  provideAdditionalViews();
  room_ = size_;
  std::vector<std::pair<Docking, PixelSize>> dockings;  // each with the room that it divides
  for (const auto& view : additionalViews_) {
    const std::optional<Docking> docking = view->getDocking();
    // Each view divides the room that those before it have left. The undivided room is stored with
    // the docking, while room_ shrinks to what remains for the panes.
    if (docking) room_ = roomBeside(*docking, dockings.emplace_back(*docking, room_).second);
  }
  // The order matters: the zoom depends on the room that is left, and the wishes on the zoom.
  zoom_ = getPaneZoom(*chart_, survey_, room_, unzoomed_);
  PaneWishes wishes = getPaneWishes(*chart_, survey_, room_, unzoomed_.zoomed(zoom_));
  wishes.additionalHeight = additionalHeight_;
  layout_ = layOutPanes(wishes);
  // Backwards, from the panes outwards: the view that divided the room last lies next to them.
  for (const auto& [docking, room] : dockings | std::views::reverse)
    dockView(layout_, docking, room);

  fillTimePane(before, endOfContents);
  chart_->updates().layWaitingLinks();  // the scale has moved them
  // Comes before showPanes() and makeRowsInSight(), which take their origins from place_.
  if (isPlaceKnown()) followChart();
  chart_->decoration().updateObjectContainerArea();

  parentView_->set(ViewAttr::backgroundColor, getWindowBackground(*chart_));
  parentView_->resize({0, 0, layout_.picture.width, layout_.picture.height});
  showPanes();
  makeRowsInSight();
  if (isPlaceKnown()) {
    notePlace();
    noteMiddle();
  }
  // Cleared before the views are arranged, so that a getter called from there finds this layout
  // instead of starting another one. An exception further up leaves the layout stale.
  stale_ = false;
  // The dockings were laid out backwards, so their areas are read backwards to meet the views in
  // order. A view without docking gets a default area.
  auto docked = layout_.docked.rbegin();
  for (const auto& view : additionalViews_)
    view->arrange(view->getDocking() ? *docked++ : PixelArea());
}

void RyBarView::provideAdditionalViews() {
  for (const AdditionalViewType type : {AdditionalViewType::world, AdditionalViewType::legend}) {
    const auto present = std::ranges::find(additionalViews_, type, &RyAdditionalView::getType);
    const bool isMissing = present == additionalViews_.end();
    if (!offersAdditionalViews_ || !RyAdditionalView::settingsOf(*chart_, type).isShown()) {
      if (!isMissing) additionalViews_.erase(present);
    } else if (isMissing) {
      // Views already present are kept, and a new one goes to the end, which makes it the topmost.
      additionalViews_.push_back(makeAdditionalView(*this, type));
    }
  }
}

// An automatic time scale goes on to the edge of its pane.
void RyBarView::fillTimePane(const ChartSurvey& before, int32_t endOfContents) {
  using enum RyBarChartComponent;
  const RyBarChartComponent pane = getTimePane();
  int32_t end = endOfContents;
  if (before[pane]) {
    // The pane's width counts from the start of the surveyed area. If it reaches 10000 and the
    // contents end at 8000, the scale is asked to go on to 10000; contents up to 12000 win.
    end = std::max(end, areaShownFrom(before[pane]->topLeft, pane).bottomRight.x);
  }
  // The forecast in survey_ is replaced either way: by a new survey if moveTo() answers true, or
  // else by the one taken before.
  survey_ = chart_->diagramEnd().moveTo(end) ? surveyChart(*chart_) : before;
  // The last second of the scale may pass the edge. While the layout waits, panes may still be as
  // wide as a former scale.
  const int32_t endOfScale = std::min(xOfDate(*chart_, kLatestDate), end);
  for (const RyBarChartComponent component : kComponents) {
    std::optional<WorldArea>& area = survey_[component];
    if (area && followsTime(component)) area->bottomRight.x = endOfScale;
  }
}

void RyBarView::showPanes() {
  for (const RyBarChartComponent component : kComponents) {
    if (!layout_.panes[component].isShown()) {
      // A hidden component must lose its pane, as getComponentArea() and getVisibleArea() take a
      // missing pane for hidden.
      components_[component].destroyPane();
      continue;
    }
    components_[component].show(*chart_, *parentView_, layout_.panes[component],
                                {.component = component,
                                 .area = *survey_[component],
                                 .origin = originOf(component),
                                 .zoom = zoom_,
                                 .backgroundColor = getPaneBackground(*chart_, component),
                                 .sashColor = getSashColor(*chart_)});
  }
}

void RyBarView::makeRowsInSight() {
  const bool showsWholeChart = std::ranges::count(additionalViews_, AdditionalViewType::world,
                                                  &RyAdditionalView::getType) > 0;
  if (showsWholeChart) return chart_->getTableHandler().makeAllRows();
  using enum RyBarChartComponent;
  // Both tables scroll with the diagram.
  makeRowsInSight(layout_.panes[List].isShown() ? List : RightList);
  makeRowsInSight(AdditionalList);
}

// The outline of a row reaches into those beside it: the first row shows at the captions above the
// tables, and the last one at those below.
void RyBarView::makeRowsInSight(RyBarChartComponent table) {
  if (!layout_.panes[table].isShown()) return;
  const WorldArea shown = areaShownFrom(originOf(table), table);
  const DiagramRows& rows = chart_->rows();
  const int first = rows.getFirstDiagramRow(), last = rows.getLastDiagramRow();
  const auto rowAt = [&](int32_t y) {
    GfPointPosition place(chart_->getGfChart());
    place.setViaWorldCoordinates({shown.topLeft.x, y});
    return rowOf(place);
  };
  // One row more on each side, within the diagram. With rows 1 to 50 and 10 to 20 in sight, 9 to
  // 21 are made, then 1 and 50. Where no row is found at an edge, the first or last one is taken.
  const int from = std::max(rowAt(shown.topLeft.y).value_or(first) - 1, first);
  const int to = std::min(rowAt(shown.bottomRight.y).value_or(last) + 1, last);
  RyTableHandler& tables = chart_->getTableHandler();
  tables.makeAwaitedRows(from, to);
  if (from > first) tables.makeAwaitedRows(first, first);
  if (to < last) tables.makeAwaitedRows(last, last);
  if (!chart_->isGrouped()) return;
  // The lines of a tree lead on to the row behind each group.
  for (const RyBarGroup* group = chart_->getGroupHandler().findGroupForRow(to - first);
       group && !group->isRoot(); group = group->getParent()) {
    // Each enclosing group below the root counts: if the inner one ends at row 30 and its parent
    // at 40, rows 31 and 41 are needed.
    const int behind = group->getEndRow() + 1;
    if (behind <= last) tables.makeAwaitedRows(behind, behind);
  }
}

void RyBarView::paintPanes(int64_t deviceContext) {
  layOutIfStale();
  // Only the first painting notes the middle here; painted_ is set even if the painting then
  // fails, and releaseChart() doesn't reset it.
  if (!std::exchange(painted_, true)) noteMiddle();
  if (parentView_->repaintHDC(deviceContext) != Result::ok) throw PaintingFailed();
}

PixelSize RyBarView::getPictureSize() {
  layOutIfStale();
  return layout_.picture;
}

PixelArea RyBarView::getPaneArea() {
  layOutIfStale();
  return layout_.paneArea;
}

PixelSize RyBarView::getPaneRoom() {
  layOutIfStale();
  return room_;
}

const std::vector<std::unique_ptr<RyAdditionalView>>& RyBarView::getAdditionalViews() {
  layOutIfStale();
  return additionalViews_;
}

RyAdditionalView* RyBarView::getAdditionalView(AdditionalViewType type) {
  for (const auto& view : getAdditionalViews()) {
    if (view->getType() == type) return view.get();
  }
  return nullptr;
}

RyAdditionalView* RyBarView::getAdditionalView(Point pixel) {
  // The topmost view is last, so it is asked first.
  for (const auto& view : getAdditionalViews() | std::views::reverse) {
    if (contains(view->getWindow(), pixel)) return view.get();
  }
  return nullptr;
}

RyWorldView* RyBarView::getWorldView() {
  // The cast relies on makeAdditionalView() making a RyWorldView for this type; null stays null.
  return static_cast<RyWorldView*>(getAdditionalView(AdditionalViewType::world));
}

int32_t RyBarView::getZoom() {
  layOutIfStale();
  return zoom_;
}

PixelScale RyBarView::getPixelScale() { return unzoomed_.zoomed(getZoom()); }

const RyViewComponent& RyBarView::getViewComponent(RyBarChartComponent component) {
  // layOutIfStale() does this only for a stale layout, but here the chart has to be off the paper
  // in either case.
  takeChartFromPaper();
  layOutIfStale();
  return components_[component];
}

RyBarChartComponent RyBarView::getViewComponent(Point pixel) {
  layOutIfStale();
  // In a run of changes the panes stay as they are, and rows may have come back into them.
  if (chart_->updates().isSuspended()) makeRowsInSight();
  if (getAdditionalView(pixel)) return RyBarChartComponent::None;
  for (const RyBarChartComponent component : kComponents)
    if (contains(layout_.panes[component].outer, pixel)) return component;
  return RyBarChartComponent::None;
}

RyBarChartComponent RyBarView::getTimeComponent() {
  takeChartFromPaper();
  layOutIfStale();
  return getTimePane();
}

RyBarChartComponent RyBarView::getTimePane() const {
  using enum RyBarChartComponent;
  // Private code within the layout asks here: getTimeComponent() would start the layout again,
  // since stale_ is still set.
  return layout_.panes[Diagram].isShown() ? Diagram : Histogram;
}

std::optional<WorldArea> RyBarView::getComponentArea(RyBarChartComponent component) {
  // The condition runs first and brings survey_ up to date before it is read.
  return getViewComponent(component).getPane() ? survey_[component] : std::nullopt;
}

std::optional<WorldArea> RyBarView::getVisibleArea(RyBarChartComponent component) {
  if (!getViewComponent(component).getPane()) return {};
  return areaShownFrom(originOf(component), component);
}

}  // namespace app
