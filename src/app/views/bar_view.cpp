#include "app/views/bar_view.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "app/appearance/tables/table_handler.h"
#include "app/filters/filter.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/project_data.h"
#include "app/views/histogram_commands.h"
#include "app/views/scrolling.h"
#include "app/views/view_commands.h"
#include "app/views/world/world_view.h"
#include "wrapper/chart.h"

namespace app {
namespace {

bool isOneOf(RyBarChartComponent component, std::initializer_list<RyBarChartComponent> list) {
  return std::ranges::find(list, component) != list.end();
}

// The end of the content never comes further in than to the end of the pane.
int32_t withinLimits(int64_t start, int32_t from, int32_t to, int32_t shown) {
  return static_cast<int32_t>(std::max<int64_t>(from, std::min<int64_t>(start, to - shown)));
}

// Whatever lies behind the diagram moves with its end.
ChartSurvey withDiagramUntil(int32_t end, ChartSurvey survey) {
  using enum RyBarChartComponent;
  const std::optional<WorldArea>& times = survey[Diagram] ? survey[Diagram] : survey[Histogram];
  if (!times) return survey;
  const int32_t present = times->bottomRight.x;
  for (std::optional<WorldArea>& area : survey) {
    if (!area) continue;
    for (Point* const corner : {&area->topLeft, &area->bottomRight}) {
      if (corner->x >= present) corner->x += end - present;
    }
  }
  return survey;
}

// In which directions a window shows more or less than before. What isn't shown has any length.
ScrollDirections changesOfLength(const ChartSurvey& before, const ChartSurvey& now) {
  using enum RyBarChartComponent;
  constexpr struct {
    ScrollDirections direction;
    RyBarChartComponent component;
    int32_t (WorldArea::*length)() const;
  } lengths[] = {{ScrollDirections::time, Diagram, &WorldArea::width},
                 {ScrollDirections::time, Histogram, &WorldArea::width},
                 {ScrollDirections::rows, Diagram, &WorldArea::height},
                 {ScrollDirections::values, Histogram, &WorldArea::height},
                 {ScrollDirections::leftTable, List, &WorldArea::width},
                 {ScrollDirections::rightTable, RightList, &WorldArea::width}};
  ScrollDirections changed = ScrollDirections::none;
  for (const auto& [direction, component, length] : lengths) {
    const std::optional<WorldArea>&then = before[component], &area = now[component];
    if (then && area && ((*then).*length)() != ((*area).*length)()) changed |= direction;
  }
  return changed;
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
  getEventInfoHandler().clear();
  worldView_ = nullptr;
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

void RyBarView::returnTo(ViewPlace place) {
  place_ = std::move(place);
  stale_ = true;
}

void RyBarView::scrollPanes(const ScrollPosition& position, ScrollDirections directions) {
  place_.takeOver({.position = position, .chosen = position, .scale = place_.scale}, directions);
  if (std::exchange(stale_, true)) return;
  if (isPlaceKnown()) notePlace();  // while the chart is as it was when somebody chose that place
  noteMiddle();
}

void RyBarView::takeOver(const RyBarView& former, const SameNodes& same) {
  place_ = former.place_.among(same);
  leads_ = former.leads_;
  painted_ = former.painted_;
  stale_ = true;
}

void RyBarView::setAdditionalDiagramHeight(std::optional<int> pixels) {
  additionalHeight_ = pixels;
  stale_ = true;
}

void RyBarView::offerWorldView() {
  offersWorldView_ = true;
  stale_ = true;
}

bool RyBarView::groupNodes(bool on) { return !chart_ || handleGroupingOnOff(*chart_, on); }

WorldArea RyBarView::areaShownFrom(Point origin, RyBarChartComponent component) const {
  const PixelArea pane = layout_.panes[component].inner;
  const PixelScale scale = unzoomed_.zoomed(zoom_);
  const auto beyond = [](int32_t start, double length) {
    return static_cast<int32_t>(std::min<double>(start + std::round(length), INT32_MAX));
  };
  return {origin,
          {beyond(origin.x, pane.width / scale.x), beyond(origin.y, pane.height / scale.y)}};
}

// Curves begin at the foot of a histogram, and the top of its scale is empty.
int32_t RyBarView::histogramTop(int32_t start, int32_t heightInView) const {
  if (place_.position.histogramTop) return *place_.position.histogramTop;
  return std::max(getFootOfHistograms(*chart_).value_or(0) - start - heightInView, 0);
}

// Panes that scroll together cover the same bands and are equally long, so they get the same
// answer.
Point RyBarView::originOf(RyBarChartComponent component) const {
  using enum RyBarChartComponent;
  const auto [from, to] = *survey_[component];
  const Point shown = areaShownFrom({}, component).bottomRight;
  int32_t x = from.x;
  if (followsTime(component) && place_.position.leftDate)
    x = xOfDate(*chart_, place_.position.leftDate);
  const RyTablePosition table = tableOf(component);
  if (table == RyTablePosition::left) x += place_.position.leftTable;
  if (table == RyTablePosition::right) x += place_.position.rightTable;
  if (component == HistogramVerScale) x = to.x;  // its numbers stand beside the histogram
  const RyBarChartComponent leader = verticalLeaderOf(component);
  const int32_t down = leader == Diagram     ? place_.position.top.distance()
                       : leader == Histogram ? histogramTop(from.y, shown.y)
                                             : 0;
  return {withinLimits(x, from.x, to.x, shown.x),
          withinLimits(int64_t{from.y} + down, from.y, to.y, shown.y)};
}

// While a print dialog is open, the chart may be as the page needs it that was painted last.
void RyBarView::takeChartFromPaper() {
  if (chart_->state().outputMode == OutputMode::printing) chart_->getGfChart().endOutput();
}

void RyBarView::layOutIfStale() {
  if (!stale_) return;
  takeChartFromPaper();
  chart_->timeRange().followLabels();
  const ChartSurvey before = surveyChart(*chart_);
  const int32_t endOfContents = chart_->diagramEnd().getEndOfContents();
  survey_ = withDiagramUntil(endOfContents, before);
  if (!offersWorldView_ || !RyWorldView::settingsOf(*chart_).isShown()) {
    worldView_ = nullptr;
  } else if (!worldView_) {
    worldView_ = std::make_unique<RyWorldView>(*this);
  }
  const std::optional<Docking> docking = worldView_ ? worldView_->getDocking() : std::nullopt;
  room_ = docking ? roomBeside(*docking, size_) : size_;
  zoom_ = getPaneZoom(*chart_, survey_, room_, unzoomed_);
  PaneWishes wishes = getPaneWishes(*chart_, survey_, room_, unzoomed_.zoomed(zoom_));
  wishes.additionalHeight = additionalHeight_;
  layout_ = layOutPanes(wishes);
  if (docking) dockView(layout_, *docking, size_);

  fillTimePane(before, endOfContents);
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
  stale_ = false;
  if (worldView_) worldView_->arrange(layout_.docked);
}

// In a run of changes rows come and go, and an empty chart may wait for those that it had.
bool RyBarView::isPlaceKnown() const {
  return !chart_->updates().isSuspended() && !chart_->nodes().isEmpty();
}

void RyBarView::followChart() {
  using enum ScrollDirections;
  ViewPlace& place = place_;
  const ChartSurvey window = getWindow();
  ScrollDirections changed = changesOfLength(std::exchange(place.window, window), window);
  ViewPlace::RowChoice rowsNow = getRowChoice();
  if (rowsNow.showsOthersThan(place.rows)) changed |= time | rows;
  place.rows = std::move(rowsNow);
  if (followScale()) changed |= time;

  if (place.chosen.top.isFirstRowHidden(*chart_)) {
    place.notReached |= changed & rows;
    changed &= ~rows;
  }
  place.position.takeOver(place.chosen, place.notReached & changed);
  for (PlaceInRows* const top : {&place.position.top, &place.chosen.top}) top->followRows(*chart_);
}

// Whether the time scale is another one.
bool RyBarView::followScale() {
  const Text scale = chart_->getTimeScaleHandler().getCurrScaleName();
  const Text former = std::exchange(place_.scale, scale);
  if (scale == former) return false;
  // What nobody has seen yet needs no middle: the first picture begins where it would anyway.
  if (!place_.middle) return true;
  place_.leftDates[former] = place_.chosen.leftDate;
  const auto known = place_.leftDates.find(scale);
  if (known != place_.leftDates.end()) {
    place_.chosen.leftDate = known->second;
  } else if (const RyBarChartComponent pane = getTimePane(); layout_.panes[pane].isShown()) {
    const int32_t width = areaShownFrom({}, pane).width();
    const int32_t left = xOfDate(*chart_, *place_.middle) - (width + 1) / 2;
    place_.chosen.leftDate =
        left <= survey_[pane]->topLeft.x ? 0 : dateWithinUnit(*chart_, left);
  }
  place_.notReached |= ScrollDirections::time;
  return true;
}

ViewPlace::RowChoice RyBarView::getRowChoice() const {
  const NodeCollections& nodes = chart_->nodes();
  const RyFilter* const filter = project_->getFilterHandler().find(nodes.getDataFilterName());
  const RyBarGroup* const groups = chart_->getGroupHandler().getRoot();
  return {.filter = nodes.getDataFilterName(),
          .condition = filter ? filter->getCondition() : Text(),
          .manual = nodes.getManualSelectionFlag(),
          .folded = groups ? groups->entries().totals().folded : 0};
}

// So much of each component as its pane has room for.
ChartSurvey RyBarView::getWindow() const {
  ChartSurvey window{};
  for (int number = 0; number < kComponentCount; ++number) {
    const RyBarChartComponent component{number};
    if (layout_.panes[component].isShown()) window[component] = areaShownFrom({}, component);
  }
  return window;
}

// A place that has come within reach, without the view having gone there, is forgotten.
void RyBarView::notePlace() {
  const bool isHidden = has(place_.notReached, ScrollDirections::rows) &&
                        place_.chosen.top.isFirstRowHidden(*chart_);
  const ScrollPosition shown = std::exchange(place_.position, place_.chosen);
  limitPosition();
  place_.notReached = place_.chosen.differencesFrom(place_.position);
  if (isHidden) place_.notReached |= ScrollDirections::rows;
  place_.position = shown;
  limitPosition();
  place_.chosen.takeOver(place_.position, ~place_.notReached);
  if (!layout_.panes[RyBarChartComponent::Diagram].isShown()) return;
  const int32_t height = areaShownFrom({}, RyBarChartComponent::Diagram).height();
  place_.position.top.noteRows(*chart_, height);
  if (!has(place_.notReached, ScrollDirections::rows)) {
    place_.chosen.top = place_.position.top;
  } else if (!isHidden) {
    place_.chosen.top.noteRows(*chart_, height);
  }
}

void RyBarView::noteMiddle() {
  const RyBarChartComponent pane = getTimePane();
  const bool hasSeen = painted_ && !chart_->nodes().isEmpty() && layout_.panes[pane].isShown();
  if (!hasSeen || !place_.leftDates.empty()) return;
  const WorldArea shown = areaShownFrom(originOf(pane), pane);
  // A short time scale ends before its pane does.
  const int32_t end = std::min(shown.bottomRight.x, survey_[pane]->bottomRight.x);
  place_.middle = dateAtX(*chart_, std::midpoint(end, shown.topLeft.x));
}

void RyBarView::limitPosition() {
  using enum RyBarChartComponent;
  ScrollPosition& position = place_.position;
  const auto isShown = [&](RyBarChartComponent pane) { return layout_.panes[pane].isShown(); };
  const auto scrolledIn = [&](RyBarChartComponent pane) {
    const Point origin = originOf(pane), start = survey_[pane]->topLeft;
    return Point{origin.x - start.x, origin.y - start.y};
  };
  const RyBarChartComponent time = getTimePane();
  if (position.leftDate && isShown(time)) {
    const int32_t left = originOf(time).x;
    const bool isAtStart = left == survey_[time]->topLeft.x;
    if (isAtStart || left != xOfDate(*chart_, position.leftDate))
      position.leftDate = dateWithinUnit(*chart_, left);
  }
  if (isShown(List)) position.leftTable = scrolledIn(List).x;
  if (isShown(RightList)) position.rightTable = scrolledIn(RightList).x;
  if (isShown(Histogram) && position.histogramTop) position.histogramTop = scrolledIn(Histogram).y;
  if (isShown(Diagram)) position.top = scrolledIn(Diagram).y;
}

// An automatic time scale goes on to the edge of its pane.
void RyBarView::fillTimePane(const ChartSurvey& before, int32_t endOfContents) {
  using enum RyBarChartComponent;
  const RyBarChartComponent pane = getTimePane();
  int32_t end = endOfContents;
  if (before[pane]) {
    end = std::max(end, areaShownFrom(before[pane]->topLeft, pane).bottomRight.x);
  }
  survey_ = chart_->diagramEnd().moveTo(end) ? surveyChart(*chart_) : before;
  for (int number = 0; number < kComponentCount; ++number) {
    std::optional<WorldArea>& area = survey_[RyBarChartComponent{number}];
    if (!area || !followsTime(RyBarChartComponent{number})) continue;
    area->bottomRight.x = std::min(area->bottomRight.x, end);  // its last second may pass the edge
  }
}

void RyBarView::showPanes() {
  for (int number = 0; number < kComponentCount; ++number) {
    const RyBarChartComponent component{number};
    if (!layout_.panes[component].isShown()) {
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

// Both tables scroll with the diagram. The outline of a row reaches into those beside it: the first
// row shows at the captions above the tables, and the last one at those below.
void RyBarView::makeRowsInSight() {
  if (worldView_) return chart_->getTableHandler().makeAllRows();  // it shows the whole chart
  using enum RyBarChartComponent;
  const RyBarChartComponent table = layout_.panes[List].isShown() ? List : RightList;
  if (!layout_.panes[table].isShown()) return;
  const WorldArea shown = areaShownFrom(originOf(table), table);
  const DiagramRows& rows = chart_->rows();
  const int first = rows.getFirstDiagramRow(), last = rows.getLastDiagramRow();
  const auto rowAt = [&](int32_t y) {
    GfPointPosition place(chart_->getGfChart());
    place.setViaWorldCoordinates({shown.topLeft.x, y});
    return rowOf(place);
  };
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
    const int behind = group->getEndRow() + 1;
    if (behind <= last) tables.makeAwaitedRows(behind, behind);
  }
}

void RyBarView::paintPanes(int64_t deviceContext) {
  layOutIfStale();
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

RyWorldView* RyBarView::getWorldView() {
  layOutIfStale();
  return worldView_.get();
}

int32_t RyBarView::getZoom() {
  layOutIfStale();
  return zoom_;
}

PixelScale RyBarView::getPixelScale() { return unzoomed_.zoomed(getZoom()); }

const RyViewComponent& RyBarView::getViewComponent(RyBarChartComponent component) {
  takeChartFromPaper();
  layOutIfStale();
  return components_[component];
}

RyBarChartComponent RyBarView::getViewComponent(Point pixel) {
  layOutIfStale();
  // In a run of changes the panes stay as they are, and rows may have come back into them.
  if (chart_->updates().isSuspended()) makeRowsInSight();
  if (worldView_ && contains(worldView_->getWindow(), pixel)) return RyBarChartComponent::None;
  for (int number = 0; number < kComponentCount; ++number) {
    if (contains(layout_.panes[RyBarChartComponent{number}].outer, pixel)) {
      return RyBarChartComponent{number};
    }
  }
  return RyBarChartComponent::None;
}

RyBarChartComponent RyBarView::getTimeComponent() {
  takeChartFromPaper();
  layOutIfStale();
  return getTimePane();
}

RyBarChartComponent RyBarView::getTimePane() const {
  using enum RyBarChartComponent;
  return layout_.panes[Diagram].isShown() ? Diagram : Histogram;
}

std::optional<WorldArea> RyBarView::getComponentArea(RyBarChartComponent component) {
  return getViewComponent(component).getPane() ? survey_[component] : std::nullopt;
}

std::optional<WorldArea> RyBarView::getVisibleArea(RyBarChartComponent component) {
  if (!getViewComponent(component).getPane()) return {};
  return areaShownFrom(originOf(component), component);
}

}  // namespace app
