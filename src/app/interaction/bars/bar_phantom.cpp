#include "app/interaction/bars/bar_phantom.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/nodes/emphasis.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/nodes.h"
#include "wrapper/phantoms.h"

namespace app {
namespace {

DragMode dragModeOf(Action action) {
  switch (traitsOf(action).feedback) {
    case DragFeedback::wholeNode:
      return DragMode::free;
    case DragFeedback::nodeVertical:
      return DragMode::vertical;
    case DragFeedback::nodeStart:
      return DragMode::start;
    case DragFeedback::nodeEnd:
      return DragMode::end;
    default:
      return DragMode::horizontal;
  }
}

GfView* diagramViewOf(RyBarView& view) {
  return view.getViewComponent(RyBarChartComponent::Diagram).getGfChildView();
}

void takeHoldOf(GfNodePhantom& phantom, RyBarChart& chart, const GrabbedBar& grabbed) {
  phantom.set(NodePhantomAttr::node, &grabbed.bar);
  phantom.set(NodePhantomAttr::onlyLayer, grabbed.layer);
  phantom.set(PhantomAttr::mode, dragModeOf(grabbed.action));
  phantom.set(NodePhantomAttr::timeUnitCount,
              chart.getProject().getProjectData().getNoOfTimeUnitsPerStep());
}

void drawAtPress(GfNodePhantom& phantom, RyBarChart& chart, const GfView& view, Point pixel) {
  GfPointPosition start(chart.getGfChart());
  start.setViaDeviceCoordinates(view, pixel);
  phantom.draw(view, start, pixel);
}

std::optional<DateChange> dragPhantom(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                                      const BarSurroundings& surroundings) {
  const GfView* const diagram = diagramViewOf(view);
  if (!diagram) return std::nullopt;
  RyBarChart& chart = view.getChart();
  GfNodePhantom phantom(chart.getGfChart());
  takeHoldOf(phantom, chart, grabbed);
  phantom.set(NodePhantomAttr::calendar, &surroundings.calendar);
  phantom.set(NodePhantomAttr::notchDistance, chart.getParameterData().getNotchingThreshold());
  const auto grabbedDate = [&] {
    const auto date =
        partOf(grabbed.action) == BarPart::end ? phantom.getEndTime() : phantom.getStartTime();
    return chart.timeRange().roundDateToTimeStep(date.value_or(0), Rounding::nearest,
                                                 RoundTo::unit);
  };

  drawAtPress(phantom, chart, *diagram, grabbed.at);
  const uint32_t from = grabbedDate();
  const OnExit noTargets([&] { chart.emphasis().end(); });
  if (surroundings.snaps) {
    chart.emphasis().begin(SnapTargets::all, surroundings.dragged, surroundings.group);
    phantom.set(NodePhantomAttr::snapsToNotches, true);
  }
  phantom.draw(*diagram, pointer);
  const uint32_t to = grabbedDate();
  if (from == 0 || to == 0) return std::nullopt;
  return DateChange{from, to};
}

}  // namespace

BarPart partOf(Action action) {
  if (action == Action::resizeLeft) return BarPart::start;
  return action == Action::resizeRight ? BarPart::end : BarPart::whole;
}

std::optional<PhantomDescription> describeBar(RyBarView& view, const GrabbedBar& grabbed) {
  const BrowserMoves moves = traitsOf(grabbed.action).browserMoves;
  const GfView* const diagram = diagramViewOf(view);
  if (moves == BrowserMoves::none || !diagram) return std::nullopt;

  RyBarChart& chart = view.getChart();
  GfNodePhantom phantom(chart.getGfChart());
  takeHoldOf(phantom, chart, grabbed);
  drawAtPress(phantom, chart, *diagram, grabbed.at);
  GfRect bounds(chart.getGfChart());
  GfPointPosition first(chart.getGfChart()), last(chart.getGfChart());
  phantom.getBoundingRect(bounds);
  bounds.getPositions(&first, &last);
  const std::optional<Point> from = first.getDeviceCoordinates(*diagram);
  const std::optional<Point> to = last.getDeviceCoordinates(*diagram);
  if (!from || !to) return std::nullopt;

  const PixelArea pane = view.getViewComponent(RyBarChartComponent::Diagram).getViewRect().inner;
  return PhantomDescription{
      .area = {from->x - pane.x, from->y - pane.y, to->x - from->x + 1, to->y - from->y + 1},
      .modificationType = moves};
}

bool snapsToTargets(RyBarChart& chart, KeyState keys) {
  constexpr int kJumpsToSnapTargets = 0x200;  // of the arrow key mode
  const RyParameterData& parameters = chart.getParameterData();
  return !keys.shift && (parameters.getFlag(ParameterFlag::useNotchingOnInteractions) ||
                         (parameters.getArrowKeyMode() & kJumpsToSnapTargets) != 0);
}

std::optional<DateChange> followPointer(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                                        const BarSurroundings& surroundings) {
  std::optional<DateChange> change;
  view.withScaleAsPainted(std::max(grabbed.at.x, pointer.x),
                          [&] { change = dragPhantom(view, grabbed, pointer, surroundings); });
  return change;
}

int measureShift(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                 const BarSurroundings& surroundings) {
  const std::optional<DateChange> change = followPointer(view, grabbed, pointer, surroundings);
  if (!change) return 0;
  return view.getChart().getProject().nodeCalendars().calculateDurationWithCalendar(
      change->from, change->to, surroundings.calendar);
}

}  // namespace app
