/*
 * Describes the nodes that a drag will create: their records, their target row and, where needed,
 * a function that writes dates once a node exists. The stamp computes its dates by the same steps
 * for the picture and for the release, but at the release with the calendar of the real node. The
 * drag by key only picks a row. The drop turns each text into a record and leaves out the refused
 * ones. Where the stamp or the key may not put a node, the change stays empty.
 */
#include "app/interaction/bars/creating_drags.h"

#include "app/appearance/visitor_pictures.h"
#include "app/base/messenger.h"
#include "app/base/texts/refusal_text.h"
#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_phantom.h"
#include "app/interaction/bars/changes/date_changes.h"
#include "app/interaction/bars/rows/row_move.h"
#include "app/interaction/editing/field_texts.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/consistency.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/records/records.h"
#include "app/settings/global_data.h"
#include "app/settings/parameter_flags.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"

namespace app {
namespace {

// Without a diagram in the view there is no date to find, and the answer is 0.
uint32_t dateAt(RyBarView& view, Point pixel) {
  return view.getComponentArea(RyBarChartComponent::Diagram) ? dateAtPixel(view, pixel.x) : 0;
}

std::unique_ptr<RyNode> makeEmptyValues(RyBarChart& chart) {
  return std::make_unique<RyNode>(
      *chart.getProject().records().getRecordCollectionByContext(TableKind::mainData));
}

// Nothing below the last group of a level: a node goes where its values say then.
std::optional<RowTarget> targetForNewNodes(RyBarView& view, Point pixel) {
  const std::optional<PointedRow> pointed = rowAt(view, RyBarChartComponent::Diagram, pixel);
  return pointed ? findRowTarget(view.getChart(), nullptr, *pointed) : std::nullopt;
}

// The node doesn't exist yet, so an empty record stands in for it when the group is asked for its
// calendar. Without a target group, or without grouping by levels, it is the calendar that holds
// for no node in particular.
const GfCalendar& calendarOfNewNode(RyBarView& view, Point pixel) {
  RyBarChart& chart = view.getChart();
  RyMultiProject& project = chart.getProject();
  const std::optional<RowTarget> target = targetForNewNodes(view, pixel);
  const RyBarGroup* const group = target ? target->group.get() : nullptr;
  if (!group || !chart.isGroupedByLevels())
    return *project.nodeCalendars().getEngineCalendar(nullptr);
  const int table = makeEmptyValues(chart)->getYcDCIndex();
  return *calendarInGroup(chart, RyDCCarrier(project, table), *group);
}

// So that the middle of its bar comes to a date, and its start to a time step within the project.
int unitsToCentre(RyBarChart& chart, const RyLogicNode& node, uint32_t date) {
  const std::optional<DateSpan> own = chart.dates().getNodeStartEnd(node);
  // A node without dates has no middle, so it isn't shifted.
  if (!own) return 0;
  const NodeCalendars& calendars = chart.getProject().nodeCalendars();
  constexpr TimeUnit kExactly = TimeUnit::second;
  // Half the length is added to the start, as the sum of both dates could overflow 32 bits.
  const uint32_t middle = own->start + (own->end - own->start) / 2;
  // Measured in working seconds. If all time is working time, a bar from 8:00 to 16:00 has its
  // middle at 12:00; dropped at 14:00 it gets 7200 seconds, and its start goes to 10:00. A
  // negative result goes the other way through subtractDuration.
  const int work = calendars.calculateDuration(middle, date, &node, kExactly);
  const uint32_t shifted = work >= 0
                               ? calendars.addDuration(own->start, work, &node, kExactly)
                               : calendars.subtractDuration(own->start, -work, &node, kExactly);
  const uint32_t earliest = chart.getProject().getProjectData().getUnifiedProjectStart();
  // The limit comes before the rounding, so that a start before the project is first raised to the
  // project's start and then brought to a step.
  const uint32_t start = stepForStart(chart, std::max(shifted, earliest));
  return calendars.calculateDuration(own->start, start, &node);
}

}  // namespace

bool takesNewNodes(RyBarView& view, Point pixel) {
  RyBarChart& chart = view.getChart();
  const std::optional<PointedRow> pointed = rowAt(view, RyBarChartComponent::Diagram, pixel);
  if (!pointed) return false;
  // A row that belongs to no group takes any node; otherwise the group decides.
  const RyBarGroup* const group = groupOfRow(chart, pointed->row);
  return !group || mayTakeNodeIntoGroup(chart.getGroupHandler(), *group);
}

// The keys are kept because writeDates needs them at the release to decide about snapping. From
// the first movement on, the action is the one for pulling the right end.
void StampDrag::follow(const MouseInput& input) {
  pointer_ = input.at;
  keys_ = input.keys;
  setAction(Action::createNodeResizeRight);
}

// To the nearest steps. Who points into a day of work, and not at its border, doesn't mean one
// behind a gap.
DateSpan StampDrag::drawnDates(const GfCalendar& calendar) const {
  const RyMultiProject& project = chart().getProject();
  const NodeCalendars& calendars = project.nodeCalendars();
  // A date lies in working time if the search for the start of work gives back the date itself.
  const auto startsWork = [&](uint32_t date) {
    return calendars.getStartOfWork(date, calendar) == date;
  };
  const auto endsWork = [&](uint32_t date) {
    return calendars.getEndOfWork(date, calendar) == date;
  };
  // A tenth of a step counts as the border: with steps of a day that is 8640 seconds, or 2 hours
  // and 24 minutes.
  const uint32_t step = project.getProjectData().getTimeStepInSeconds(), border = step / 10;
  const uint32_t from = dateAt(view(), grabPixel()), to = dateAt(view(), pointer_);
  DateSpan drawn{stepForStart(chart(), from), stepForEnd(chart(), to)};
  // Example with steps of a day and a free weekend: a press on Friday at 15:00 is nearest to
  // Saturday 0:00, where no work starts, so the bar starts on Friday 0:00. At 22:00 the press is
  // within the border, and the rounded date stays.
  if (drawn.start > from + border && startsWork(from) && !startsWork(drawn.start))
    drawn.start = roundDateToTimeStep(chart(), from, Rounding::down);
  // The same for the end: a pointer on Monday at 9:00 is nearest to Monday 0:00, where no work
  // ends, so the end goes one step on to Tuesday 0:00.
  if (to > drawn.end + border && endsWork(to) && !endsWork(drawn.end)) drawn.end += step;
  return drawn;
}

std::optional<DateSpan> StampDrag::getBarDates() const {
  if (!takesNewNodes(view(), grabPixel())) return {};
  // One calendar serves both the rounding and the dates made from it, so that the two agree on
  // working time.
  const GfCalendar& calendar = calendarOfNewNode(view(), grabPixel());
  return datesOfNewNode(chart(), calendar, drawnDates(calendar));
}

// The function in the change refers to this drag and to the group, so both must still be there
// when it runs.
NodeChange StampDrag::getChange() {
  if (!takesNewNodes(view(), grabPixel())) return {};
  const std::optional<RowTarget> target = targetForNewNodes(view(), grabPixel());
  RyBarGroup* const group = target ? target->group.get() : nullptr;
  NodeChange change{
      .newNodes = {.opensEditor = mouse().getFlag(ParameterFlag::editNewNode), .marks = true},
      .writeDates = [this, group](RyLogicNode& node) { return writeDates(node, group); },
      .target = target};
  change.newNodes.nodes.push_back({makeEmptyValues(chart())});
  return change;
}

// Once the node has dates, its end can snap like that of any other.
bool StampDrag::writeDates(RyLogicNode& node, RyBarGroup* group) const {
  RyBarChart& chart = this->chart();
  // Now the node is in its group, so its own calendar counts, and the dates are computed anew
  // instead of taken from the picture.
  const GfCalendar& calendar = *chart.getProject().nodeCalendars().getEngineCalendar(&node);
  std::optional<DateSpan> dates = datesOfNewNode(chart, calendar, drawnDates(calendar));
  if (!dates) return false;
  // Written before snapping, because followPointer moves the end of a bar that already has dates.
  writeDatesOfNewNode(chart, node, *dates);
  if (!snapsToTargets(chart, keys_)) return true;

  chart.placement().adoptNode(node);
  const std::optional<DateChange> snapped =
      followPointer(view(), {node, nullptr, Action::resizeRight, grabPixel()}, pointer_,
                    {.calendar = calendar, .snaps = true, .group = group});
  // Only the end is taken from the snap target. If no dates come about with it, the unsnapped ones
  // written above remain.
  if (snapped) dates = datesOfNewNode(chart, calendar, {dates->start, snapped->to});
  if (dates) writeDatesOfNewNode(chart, node, *dates);
  return true;
}

NodeChange RowDrag::getChange() {
  const RyLogicNode* const marked = getLastSelected(chart());
  const int lastRow = chart().rows().getFirstFreeRow() - 1;
  // A marked node that no row shows is treated as if none were marked.
  const std::optional<int> row = marked ? chart().placement().rowShowing(*marked) : std::nullopt;
  // With the marked node in row 4 the place is above row 4. Without one, and with 7 as the first
  // free row, it is below row 6.
  const PointedRow place{row.value_or(lastRow), row ? RowSide::above : RowSide::below};
  const RyBarGroup* const group = groupOfRow(chart(), place.row);
  if (group && !mayTakeNodeIntoGroup(chart().getGroupHandler(), *group)) return {};
  NodeChange change{
      .newNodes = {.opensEditor = mouse().getFlag(ParameterFlag::editNewNode), .marks = true},
      .target = findRowTarget(chart(), nullptr, place)};
  change.newNodes.nodes.push_back({makeEmptyValues(chart())});
  return change;
}

NodeChange DropDrag::getChange() {
  RyBarChart& chart = this->chart();
  NodeChange change{.newNodes = {.id = NodeEdits::Id::keptIfFree, .marks = true},
                    .target = targetForNewNodes(view(), pointer_)};
  RyConsistencyHandler& rules = chart.getConsistencyHandler();
  // The empty record is the state before the entry, against which the rules check each new one.
  const RyDCCarrier nothing(chart.getProject(), makeEmptyValues(chart)->getYcDCIndex());
  for (const Text& text : records_) {
    std::unique_ptr<RyNode> values = makeEmptyValues(chart);
    const int table = values->getDataTable().getInterfaceTableIndex();
    // A text that can't be read into a record is reported and passed over, and the remaining ones
    // still get their turn.
    if (!chart.getInterface().copyOCXDataToDataContainer(table, *values, RecordValue(text))) {
      KlBAMessenger::showError(takeReasonOfRefusal(view()));
      continue;
    }
    const RyDCCarrier entered(chart.getProject(), nothing, *values);
    // The first check that fails gives the message, so a record is refused with one reason only.
    if (!mayVisitorEnter(chart, *values)) {
      KlBAMessenger::showError(chart.getGlobalDataHolder().getText(RefusalText::closedPicture));
    } else if (!rules.checkRecord(nothing, entered)) {
      KlBAMessenger::showError(rules.explainBrokenRule(*values, entered));
    } else {
      change.newNodes.nodes.push_back({std::move(values)});
    }
  }
  if (mouse().getFlag(ParameterFlag::barOleDragHorizontally)) {
    // The shift is computed for the first node and kept in the function, so the dropped nodes keep
    // their distances in time. If that node has no dates, the shift is 0 for all. The date is read
    // now, from the pointer's place at this moment.
    change.writeDates = [&chart, date = dateAt(view(), pointer_),
                         units = std::optional<int>()](RyLogicNode& node) mutable {
      if (!units) units = unitsToCentre(chart, node, date);
      shiftBar(chart, node, nullptr, BarPart::whole, *units);
      return true;
    };
  }
  return change;
}

}  // namespace app
