/*
 * Finds out where a dragged bar would land by drawing an engine phantom and reading its bounds or
 * dates back. describeBar() draws at the press only; followPointer() draws there and then at the
 * pointer, and counts the work time between the two dates. Their phantoms end with the call, while
 * LivePhantoms keeps a list whose first entry is master of the rest. takeHoldOf() sets up the
 * phantoms in all three cases, so they share drag mode, time step and notch distance.
 */
#include "app/interaction/bars/bar_phantom.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/emphasis.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/nodes.h"
#include "wrapper/phantoms.h"

namespace app {
namespace {

// Any feedback not listed, including none, falls back to a purely horizontal drag.
DragMode dragModeOf(Action action) {
  switch (traitsOf(action).feedback) {
    case DragFeedback::wholeNode:
      return DragMode::free;
    case DragFeedback::nodeVertical:
    case DragFeedback::tableRow:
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

// The notch distance has no say yet: snapping is switched on in drawAtPointer() alone, so the
// drawing at the press is not pulled towards a target.
void takeHoldOf(GfNodePhantom& phantom, RyBarChart& chart, const GrabbedBar& grabbed) {
  phantom.set(NodePhantomAttr::node, &grabbed.bar);
  phantom.set(NodePhantomAttr::onlyLayer, grabbed.layer);
  phantom.set(PhantomAttr::mode, dragModeOf(grabbed.action));
  phantom.set(NodePhantomAttr::timeUnitCount,
              chart.getProject().getProjectData().getNoOfTimeUnitsPerStep());
  phantom.set(NodePhantomAttr::notchDistance, chart.getParameterData().getNotchingThreshold());
}

void drawAtPress(GfNodePhantom& phantom, RyBarChart& chart, const GfView& view, Point pixel) {
  GfPointPosition start(chart.getGfChart());
  start.setViaDeviceCoordinates(view, pixel);
  phantom.draw(view, start, pixel);
}

void drawAtPointer(GfNodePhantom& phantom, RyBarChart& chart, const GfView& view, Point pixel,
                   const BarSurroundings& surroundings) {
  // Set up before the emphasis begins, so that the targets are withdrawn however the function is
  // left. It runs after the drawing, which still needs them.
  const OnExit noTargets([&] { chart.emphasis().end(); });
  if (surroundings.snaps) {
    chart.emphasis().begin(SnapTargets::all, surroundings.dragged, surroundings.group);
    phantom.set(NodePhantomAttr::snapsToNotches, true);
  }
  const QuietErrors mayLackWork(chart.getClient());
  phantom.draw(view, pixel);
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
  // Relative to the pane, with both corners counted in, hence the 1. With the pane at x 100 and
  // corners at 110 and 149, the area starts at 10 and is 40 wide.
  return PhantomDescription{
      .area = {from->x - pane.x, from->y - pane.y, to->x - from->x + 1, to->y - from->y + 1},
      .modificationType = moves};
}

bool snapsToTargets(RyBarChart& chart, KeyState keys) {
  constexpr int kJumpsToSnapTargets = 0x200;  // of the arrow key mode
  const RyParameterData& parameters = chart.getParameterData();
  // Either the flag or the bit is enough; the shift key overrules both.
  return !keys.shift && (parameters.getFlag(ParameterFlag::useNotchingOnInteractions) ||
                         (parameters.getArrowKeyMode() & kJumpsToSnapTargets) != 0);
}

std::optional<DateChange> followPointer(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                                        const BarSurroundings& surroundings) {
  const GfView* const diagram = diagramViewOf(view);
  if (!diagram) return std::nullopt;
  RyBarChart& chart = view.getChart();
  GfNodePhantom phantom(chart.getGfChart());
  takeHoldOf(phantom, chart, grabbed);
  phantom.set(NodePhantomAttr::calendar, &surroundings.calendar);
  const auto datesOfPhantom = [&] {
    // A date that the phantom cannot give becomes 0, which the test further down takes as a failed
    // measurement.
    return DateSpan{phantom.getStartTime().value_or(0), phantom.getEndTime().value_or(0)};
  };
  // A bar moved as a whole is measured by its start.
  const auto grabbedPart =
      partOf(grabbed.action) == BarPart::end ? &DateSpan::end : &DateSpan::start;

  drawAtPress(phantom, chart, *diagram, grabbed.at);
  // Must be read between the two drawings, as the second one replaces the dates of the phantom.
  const uint32_t from = datesOfPhantom().*grabbedPart;
  drawAtPointer(phantom, chart, *diagram, pointer, surroundings);
  const DateSpan bar = datesOfPhantom();
  if (from == 0 || bar.*grabbedPart == 0) return std::nullopt;
  const uint32_t to = bar.*grabbedPart;
  // Counts work time only. If the unit is a day and weekends are free, Friday to Monday is 1 unit,
  // and Saturday to Monday is 0 although the date has changed.
  const int units = chart.getProject().nodeCalendars().calculateDurationWithCalendar(
      from, to, surroundings.calendar);
  return DateChange{from, to, units, bar};
}

// Those that stay to be seen

struct LivePhantoms::Shown {
  const GfDCUser* bar;
  Point grabbedAt;
  std::unique_ptr<GfNodePhantom> phantom;
};

LivePhantoms::LivePhantoms(RyBarView& view) : view_(view) {}
// The explicit clear() fixes the order: the followers refer to the leader as their master, so it
// must outlive them.
LivePhantoms::~LivePhantoms() { clear(); }

// Without their leader the others would go astray.
void LivePhantoms::letGoOf(const GfDCUser& bar) {
  // The bar is compared by address only. Without its leader the whole list goes; otherwise just
  // the entries of this bar do, and the first place stays as it was.
  if (!shown_.empty() && shown_.front().bar == &bar) return clear();
  std::erase_if(shown_, [&](const Shown& each) { return each.bar == &bar; });
}

void LivePhantoms::clear() {
  while (!shown_.empty()) shown_.pop_back();  // the leader last
}

void LivePhantoms::add(const GrabbedBar& grabbed, Look look, const GfCalendar& calendar) {
  const GfView* const diagram = diagramViewOf(view_);
  if (!diagram) return;
  RyBarChart& chart = view_.getChart();
  auto phantom = std::make_unique<GfNodePhantom>(chart.getGfChart());
  takeHoldOf(*phantom, chart, grabbed);
  phantom->set(NodePhantomAttr::calendar, &calendar);
  phantom->set(PhantomAttr::drawing, PhantomDrawing::byPainter);
  phantom->set(PhantomAttr::scrolling, PhantomScrolling::withChart);
  // Points at the phantom itself, not at its list entry, so it stays valid when the vector grows
  // and moves its entries.
  if (!shown_.empty()) phantom->set(NodePhantomAttr::master, shown_.front().phantom.get());
  // A hidden phantom is still drawn below and can therefore lead others.
  if (look == Look::none) phantom->set(PhantomAttr::visibility, PhantomVisibility::hidden);
  if (look == Look::bar) phantom->set(NodePhantomAttr::subject, &grabbed.bar);
  if (look != Look::none && !isCopyAction(grabbed.action) &&
      chart.getGlobalDataHolder().getMasterSettingsData().getBarLinksVisibleFlag()) {
    phantom->set(NodePhantomAttr::showsLinks, true);
    phantom->set(NodePhantomAttr::linksAtPorts, true);
  }
  // Gives the phantom its starting position, from which later drawings shift it.
  drawAtPress(*phantom, chart, *diagram, grabbed.at);
  shown_.push_back({&grabbed.bar, grabbed.at, std::move(phantom)});
}

void LivePhantoms::draw(Point pointer, const BarSurroundings& surroundings) {
  const GfView* const diagram = diagramViewOf(view_);
  // The test for an empty list also protects front() and subspan(1) below.
  if (shown_.empty() || !diagram) return;
  const Shown& leader = shown_.front();
  drawAtPointer(*leader.phantom, view_.getChart(), *diagram, pointer, surroundings);
  // Drawn after the leader, whose shift they take over; snapping is set for the leader alone. Each
  // keeps its distance in height: with the pointer at 210, the leader grabbed at 200 and this one
  // at 260, it is drawn at 270.
  for (const Shown& each : std::span(shown_).subspan(1)) {
    each.phantom->draw(*diagram, {pointer.x, pointer.y + each.grabbedAt.y - leader.grabbedAt.y});
  }
}

}  // namespace app
