#include "app/views/bar_view.h"

#include <algorithm>
#include <cmath>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/prolonged_scale.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/components.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/project_data.h"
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

void RyBarView::scrollPanes(ScrollPosition position) {
  position_ = position;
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

// Panes that scroll together cover the same bands and are equally long, so they get the same
// answer.
Point RyBarView::originOf(RyBarChartComponent component) const {
  using enum RyBarChartComponent;
  const auto [from, to] = *survey_[component];
  const Point shown = areaShownFrom({}, component).bottomRight;
  int32_t x = from.x;
  if (followsTime(component) && position_.leftDate) x = xOfDate(*chart_, position_.leftDate);
  const RyTablePosition table = tableOf(component);
  if (table == RyTablePosition::left) x += position_.leftTable;
  if (table == RyTablePosition::right) x += position_.rightTable;
  if (component == HistogramVerScale) x = to.x;  // its numbers stand beside the histogram
  const RyBarChartComponent leader = verticalLeaderOf(component);
  const int32_t down = leader == Diagram     ? position_.top
                       : leader == Histogram ? position_.histogramTop
                                             : 0;
  return {withinLimits(x, from.x, to.x, shown.x),
          withinLimits(int64_t{from.y} + down, from.y, to.y, shown.y)};
}

void RyBarView::layOutIfStale() {
  if (!stale_) return;
  chart_->decoration().updateObjectContainerArea();
  survey_ = surveyChart(*chart_);
  leaveRoomForLabels();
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

  parentView_->set(ViewAttr::backgroundColor, getWindowBackground(*chart_));
  parentView_->resize({0, 0, layout_.picture.width, layout_.picture.height});
  showPanes();
  stale_ = false;
  if (worldView_) worldView_->arrange(layout_.docked);
}

// One can scroll to the labels that reach behind the end of a scale.
void RyBarView::leaveRoomForLabels() {
  const QuietErrors mayBeHidden(chart_->getClient());
  const std::optional<int32_t> labels =
      project_->getProjectData().getAutoProjectEndFlag()
          ? chart_->timeRange().getLastBars().getRightEnd(chart_->getGfChart())
          : std::nullopt;
  for (int number = 0; number < kComponentCount; ++number) {
    const RyBarChartComponent component{number};
    if (!followsTime(component) || !survey_[component]) continue;
    int32_t& end = survey_[component]->bottomRight.x;
    scaleEnd_ = end;
    end = std::max(end, labels.value_or(end));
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

// For a while: whoever keeps a picture of the chart need not paint it anew.
void RyBarView::withProlongedScale(int32_t x, const std::function<void()>& work) {
  const bool isPictureCurrent = worldView_ && worldView_->chartPicture().isUpToDate();
  {
    const ProlongedScale scale(*chart_, x);
    work();
  }
  stale_ = true;
  if (isPictureCurrent) worldView_->chartPicture().ignoreChanges();
}

void RyBarView::withScaleAsPainted(int pixelX, const std::function<void()>& work) {
  const std::optional<WorldArea> shown = getVisibleArea(getTimeComponent());
  if (!shown || !project_->getProjectData().getAutoProjectEndFlag()) return work();
  const double intoPane = pixelX + 1.0 - components_[getTimeComponent()].getViewRect().inner.x;
  const auto x = static_cast<int32_t>(std::clamp<double>(
      shown->topLeft.x + intoPane / getPixelScale().x, shown->topLeft.x, shown->bottomRight.x));
  if (x <= scaleEnd_) return work();
  withProlongedScale(x, work);
}

void RyBarView::paintPanes(int64_t deviceContext) {
  const std::optional<WorldArea> shown = getVisibleArea(getTimeComponent());
  const bool hasRest = shown && project_->getProjectData().getAutoProjectEndFlag() &&
                       shown->bottomRight.x > scaleEnd_;
  int result = Result::ok;
  const auto paint = [&] { result = parentView_->repaintHDC(deviceContext); };
  const auto paintProlonged = [&] {
    const ChartSurvey longer = surveyChart(*chart_);
    const Restore asBefore(survey_);
    for (int number = 0; number < kComponentCount; ++number) {
      const RyBarChartComponent component{number};
      if (!followsTime(component)) survey_[component] = longer[component];  // a right table moves
    }
    showPanes();
    paint();
  };
  hasRest ? withProlongedScale(shown->bottomRight.x, paintProlonged) : paint();
  if (result != Result::ok) throw PaintingFailed();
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
  layOutIfStale();
  return components_[component];
}

RyBarChartComponent RyBarView::getViewComponent(Point pixel) {
  layOutIfStale();
  if (worldView_ && contains(worldView_->getWindow(), pixel)) return RyBarChartComponent::None;
  for (int number = 0; number < kComponentCount; ++number) {
    if (contains(layout_.panes[RyBarChartComponent{number}].outer, pixel)) {
      return RyBarChartComponent{number};
    }
  }
  return RyBarChartComponent::None;
}

RyBarChartComponent RyBarView::getTimeComponent() {
  using enum RyBarChartComponent;
  return getViewComponent(Diagram).getPane() ? Diagram : Histogram;
}

std::optional<WorldArea> RyBarView::getComponentArea(RyBarChartComponent component) {
  return getViewComponent(component).getPane() ? survey_[component] : std::nullopt;
}

std::optional<WorldArea> RyBarView::getVisibleArea(RyBarChartComponent component) {
  if (!getViewComponent(component).getPane()) return {};
  return areaShownFrom(originOf(component), component);
}

}  // namespace app
