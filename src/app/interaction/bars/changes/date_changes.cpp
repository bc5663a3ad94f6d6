/*
 * Turns a drag of a bar, or of one of its edges, into new dates in the node's record. A bar shift
 * gathers the layers that go along and hands them to the chart's dates; an edge drag first finds
 * out whether the bar would be emptied, then shifts once or twice. A newly drawn bar has its span
 * fitted to work time before the dates are written. Once dates have moved, the last function
 * compares the record with its former values and moves dependent dates until no order is broken.
 */
#include "app/interaction/bars/changes/date_changes.h"

#include <algorithm>

#include "app/appearance/layers/layer_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/document/consistency.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/settings/client.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

// An edge of a layer is moved as such, so that its duration stays in step.
void moveDateField(RyBarChart& chart, GfNode& node, int field, int units) {
  RyMultiProject& project = chart.getProject();
  if (chart.dates().moveDate(node, field, units, project.getProjectData().getTimeUnit())) return;
  const NodeCalendars& calendars = project.nodeCalendars();
  const uint32_t date = node.readSecondsEntry(field).value_or(0);
  // Both calendar calls get a positive count: units of -3 become a subtraction of 3.
  node.writeSecondsEntry(field, units > 0 ? calendars.addDuration(date, units, &node)
                                          : calendars.subtractDuration(date, -units, &node));
}

// What the record says of a bar that is to end then: its last day, where layers take it for that.
uint32_t endDateFor(RyBarChart& chart, uint32_t end) {
  const int field = chart.getParameterData().getEncryptedYcDCEntry(PseudoField::finish);
  const bool isLastUnit = std::ranges::any_of(chart.getLayerHandler(), [&](RyLayerBase& layer) {
    return layer.endsWithLastUnit() && layer.getSecondDateDCEntry() == field;
  });
  const RyMultiProject& project = chart.getProject();
  // With days as the unit, an end at 0:00 on the 5th is recorded as the 4th.
  return isLastUnit
             ? RyTool::addClockUnits(project, end, project.getProjectData().getTimeUnit(), -1)
             : end;
}

}  // namespace

// Goes by the address of the definition, so an equal but separate definition doesn't match. Layers
// that are no RyLayer are passed over.
GfLayer* findLayerOf(RyBarChart& chart, const GfNode& node, const RyLayerBase& definition) {
  for (GfLayer* const layer : chart.layers().getLayersOf(node)) {
    const auto* const own = dynamic_cast<const RyLayer*>(layer);
    if (own && &own->getLayerBase() == &definition) return layer;
  }
  return nullptr;
}

void shiftBar(RyBarChart& chart, GfNode& node, const RyLayerBase* layer, BarPart part,
              const DateShift& shift) {
  const TimeUnit unit = chart.getProject().getProjectData().getTimeUnit();
  if (!layer) {
    chart.dates().shiftLayers(node, nullptr, part, shift, unit);
    return;
  }
  std::vector<const GfLayer*> layers{findLayerOf(chart, node, *layer)};
  // Moving the whole bar and dragging an edge follow different dependencies, so a layer may go
  // along with one and not with the other.
  const LayerDependency how =
      part == BarPart::whole ? LayerDependency::move : LayerDependency::size;
  for (const RyLayerBase* const other : chart.getLayerHandler().getDependencyClosure(*layer, how)) {
    layers.push_back(findLayerOf(chart, node, *other));
  }
  // The node need not have a layer for every definition in the closure, nor for the dragged one.
  std::erase(layers, nullptr);
  chart.dates().shiftLayers(node, layers, part, shift, unit);
}

std::optional<DateShift> keepLength(RyBarChart& chart, const GfNode& node, const GfLayer* layer,
                                    BarPart edge, const DateShift& shift) {
  const RyMultiProject& project = chart.getProject();
  const RyProjectData& steps = project.getProjectData();
  const std::optional<DateSpan> bar =
      chart.dates().findEmptiedBar(node, layer, edge, shift, steps.getTimeUnit());
  if (!bar) return std::nullopt;
  const int length = project.nodeCalendars().calculateDuration(bar->start, bar->end, &node);
  // With a length of 5 units and a step of 1, a shift of 9 is cut to 4 and one of -9 to -4. A bar
  // shorter than a step gives 0, which also keeps the bounds of the clamp in order.
  const int most = std::max(0, length - steps.getNoOfTimeUnitsPerStep());
  return std::clamp(shift.units, -most, most);
}

void dragEdge(RyBarChart& chart, GfNode& node, const RyLayerBase* layer, BarPart edge,
              const DateShift& shift) {
  const GfLayer* const own = layer ? findLayerOf(chart, node, *layer) : nullptr;
  // Has to be found out before the shift, which changes the dates that this reads.
  const bool takesAll = keepLength(chart, node, own, edge, shift).has_value();
  shiftBar(chart, node, layer, edge, shift);
  if (!takesAll || !chart.getConsistencyHandler().checkLayerOrders(node)) return;
  const int step = chart.getProject().getProjectData().getNoOfTimeUnitsPerStep();
  // A drag of 0 units still has a direction, given by its two dates. The correction goes against
  // it: forward with a step of 1 means -1.
  const bool goesOn = shift.units > 0 || shift.to > shift.from;  // also by less than a unit
  shiftBar(chart, node, layer, edge, goesOn ? -step : step);
}

std::optional<DateSpan> datesOfNewNode(RyBarChart& chart, const GfCalendar& calendar,
                                       DateSpan drawn) {
  const RyMultiProject& project = chart.getProject();
  const TaskWork work(project, calendar);
  const uint32_t start = project.nodeCalendars().getStartOfWork(drawn.start, calendar);
  const int duration = work.unitsBetween(start, drawn.end);
  // So it is when the first work after the drawn start begins only at the drawn end or later.
  if (duration <= 0) return std::nullopt;
  uint32_t end = work.endAfter(start, {work.unit(), duration});
  // The counted end stands if only free time separates it from the drawn one, as from Friday
  // evening to Sunday.
  if (!work.isFree(end, drawn.end)) end = work.wholeEndBy(drawn.end);
  return DateSpan{start, endDateFor(chart, end)};
}

void writeDatesOfNewNode(RyBarChart& chart, GfNode& node, DateSpan dates) {
  const RyParameterData& parameters = chart.getParameterData();
  using enum PseudoField;
  for (const PseudoField role : {start, secondStart})
    node.writeSecondsEntry(parameters.getEncryptedYcDCEntry(role), dates.start);
  for (const PseudoField role : {finish, secondFinish})
    node.writeSecondsEntry(parameters.getEncryptedYcDCEntry(role), dates.end);
  const NodeCalendars& calendars = chart.getProject().nodeCalendars();
  node.writeEntry(parameters.getEncryptedYcDCEntry(PseudoField::duration),
                  calendars.calculateDuration(dates.start, dates.end, &node));
}

bool restoreDateOrders(RyBarChart& chart, GfNode& node, const GfDCUser& before) {
  constexpr int kMostCorrections = 16;  // each may break the next order of a chain
  const QuietErrors mayBeEmpty(chart.getClient());
  for (int count = 0; count < kMostCorrections; ++count) {
    const auto correction = chart.getConsistencyHandler().getDateOrderCorrection(node, before);
    if (!correction) return true;
    // A correction that moves nothing would come back unchanged in each round.
    if (correction->offset == 0) return false;
    moveDateField(chart, node, correction->field, correction->offset);
  }
  // The moves made so far stay in the record; it is for the caller to take the node back.
  return false;
}

}  // namespace app
