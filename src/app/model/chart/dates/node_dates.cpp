/*
 * Reads, moves and writes the dates of nodes through the record fields that their layers draw
 * from. fieldsOf() turns layers into Fields; startEndBy() reads spans from these, and shiftBars()
 * works out new dates as Shifted values, which shiftLayers() then writes. A date of 0 means that
 * there is none. Several layers may use the same fields, so showsTask() and endDecidedBy() settle
 * which bar has the say over a shared end. Durations count work in the calendar of the node.
 */
#include "app/model/chart/dates/node_dates.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>

#include "app/appearance/layers/layer_handler.h"
#include "app/base/texts/refusal_text.h"
#include "app/data/field_reference.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

uint32_t dateIn(const GfDCUser& node, int field) {
  return node.readSecondsEntry(field).value_or(0);
}

// Writes only a real change, so true means that the record differs now. A date of 0 is refused: it
// stands for a missing date and must not erase one.
bool changeDate(GfDCUser& node, int field, uint32_t date) {
  return date != 0 && date != dateIn(node, field) && node.writeSecondsEntry(field, date);
}

void widen(std::optional<DateSpan>& range, DateSpan span) {
  range =
      range ? DateSpan{std::min(range->start, span.start), std::max(range->end, span.end)} : span;
}

}  // namespace

// Without planned values the node serves as both: its layers and its dates come from the same
// record.
PlannedNode::PlannedNode(const GfNode& node) : PlannedNode(node, node) {}

void tellOfMissingWork(const RyBarChart& chart) {
  chart.getInterface().setLastError(
      DataError::badValue, chart.getGlobalDataHolder().getText(RefusalText::notEnoughWork));
}

std::optional<DateSpan> rangeOf(std::span<const DatedNode> nodes) {
  std::optional<DateSpan> range;
  for (const DatedNode& node : nodes) widen(range, node.dates);
  return range;
}

// The fields from which a layer takes its dates.
struct NodeDates::Fields {
  int start = kNoField;
  int end = kNoField;
  int duration = kNoField;     // by which the layer is drawn
  int ownDuration = kNoField;  // that is kept in step with its dates
  bool endIsLastUnit = false;  // as in LayerAttr::endDateIsLastUnit

  bool isSymbol() const { return end == kNoField && duration == kNoField; }
  bool operator==(const Fields&) const = default;
};

// A layer from the start to the end of new nodes has their duration, even if it is not drawn by it.
NodeDates::Fields NodeDates::fieldsOf(const GfLayer& layer) const {
  Fields fields{.start = layer.get(LayerAttr::startDateField)};
  if (layer.get(LayerAttr::kind) == LayerKind::symbol) return fields;
  // Lower values are raised to kNoField, so that later comparisons have to know only one sign for
  // a missing field.
  fields.end = std::max(layer.get(LayerAttr::endDateField), kNoField);
  fields.duration = fields.ownDuration = std::max(layer.get(LayerAttr::durationField), kNoField);
  fields.endIsLastUnit = layer.get(LayerAttr::endDateIsLastUnit);
  const RyParameterData& parameters = chart_.getParameterData();
  if (fields.duration == kNoField &&
      fields.start == parameters.getEncryptedYcDCEntry(PseudoField::start) &&
      fields.end == parameters.getEncryptedYcDCEntry(PseudoField::finish)) {
    fields.ownDuration =
        std::max(parameters.getEncryptedYcDCEntry(PseudoField::duration), kNoField);
  }
  return fields;
}

std::vector<NodeDates::Fields> NodeDates::fieldsOf(std::span<const GfLayer* const> layers) const {
  std::vector<Fields> all;
  for (const GfLayer* const layer : layers) {
    const Fields fields = fieldsOf(*layer);
    // Equal fields are kept once, so layers that draw the same dates are not worked out twice.
    if (std::ranges::find(all, fields) == all.end()) all.push_back(fields);
  }
  return all;
}

std::vector<NodeDates::Fields> NodeDates::fieldsOf(const GfNode& node, const GfLayer* layer) const {
  return layer ? std::vector{fieldsOf(*layer)} : fieldsOf(chart_.layers().getLayersOf(node));
}

// Nothing is not the same as a length of 0: a bar with a length of 0 is still drawn by its
// duration, while one without a length falls back on its end date.
std::optional<int> NodeDates::lengthIn(const GfDCUser& node, int field) const {
  return field < 0 ? std::nullopt : durationIn(node, field, unitOf(node));
}

// Bars that share dates

NodeDates::Fields NodeDates::fieldsOfTask() const {
  const auto fieldOf = [&](PseudoField role) {
    return std::max(chart_.getParameterData().getEncryptedYcDCEntry(role), kNoField);
  };
  // The drawing duration stays unset, so this describes a bar drawn by its two dates, with the
  // duration of the task kept in step.
  return {.start = fieldOf(PseudoField::start),
          .end = fieldOf(PseudoField::finish),
          .ownDuration = fieldOf(PseudoField::duration)};
}

// A bar shows the task if it starts with it and takes its end from the same source. If the bar's
// duration field holds a value, that field decides, otherwise the end field does. So a bar with
// both dates of the task but another, filled duration field does not count.
bool NodeDates::showsTask(const GfDCUser& node, const Fields& bar, const Fields& task) const {
  if (bar.isSymbol() || bar.start != task.start) return false;
  if (bar.end == task.end && (bar.duration == kNoField || bar.duration == task.ownDuration))
    return true;
  return lengthIn(node, bar.duration) ? bar.duration == task.ownDuration : bar.end == task.end;
}

std::vector<NodeDates::Fields> NodeDates::barsOf(PlannedNode planned) const {
  std::vector<Fields> bars = fieldsOf(planned.node, nullptr);
  for (Fields& bar : bars) bar = withUnseenEnd(planned.values, bar);
  return bars;
}

// Without one it is drawn by its dates.
NodeDates::Fields NodeDates::barOfTask(const GfNode& node) const {
  const Fields task = fieldsOfTask();
  const std::vector<Fields> bars = barsOf(node);
  const auto found =
      std::ranges::find_if(bars, [&](const Fields& bar) { return showsTask(node, bar, task); });
  return found == bars.end() ? task : *found;
}

// Names the end field that this bar may write. A bar drawn by its length only carries its end
// along: if another bar is drawn by that same end date, or shows the task that owns it, this bar
// gets kNoField. With end field 5 shared by a bar of 3 days and one drawn by dates, the second
// decides about field 5. A bar that shows the task itself gets the task's end.
int NodeDates::endDecidedBy(const GfDCUser& node, const Fields& bar, std::span<const Fields> all,
                            const Fields& task) const {
  if (showsTask(node, bar, task)) return task.end;
  const auto tellsThatEnd = [&](const Fields& other) {
    if (showsTask(node, other, task)) return task.end == bar.end;
    return other.end == bar.end && !lengthIn(node, other.duration);
  };
  const bool isToldElsewhere =
      lengthIn(node, bar.duration) && std::ranges::any_of(all, tellsThatEnd);
  return isToldElsewhere ? kNoField : bar.end;
}

// Work time

TimeUnit NodeDates::unitOf(const GfDCUser& node) const {
  const auto* const inChart = dynamic_cast<const GfNode*>(&node);
  const TimeUnit own = inChart ? inChart->get(NodeAttr::timeUnit) : TimeUnit();
  // A node's own unit counts only if it lies between year and second; otherwise that of the
  // project applies.
  const bool isUnit = own >= TimeUnit::year && own <= TimeUnit::second;
  return isUnit ? own : chart_.getProject().getProjectData().getTimeUnit();
}

uint32_t NodeDates::addWork(const GfDCUser& node, uint32_t date, int amount, TimeUnit unit) const {
  // Without an amount the date stays as it is, even on a day off.
  if (amount == 0) return date;
  const NodeCalendars& calendars = chart_.getProject().nodeCalendars();
  return amount > 0 ? calendars.addDuration(date, amount, &node, unit)
                    : calendars.subtractDuration(date, -amount, &node, unit);
}

// What the date has beyond the start of its own unit, as the hour of a day, it keeps. Where nobody
// rests, that is what the clocks show, also on a day on which they change.
uint32_t NodeDates::shiftDate(const GfDCUser& node, uint32_t date, int units, TimeUnit unit) const {
  if (units == 0) return date;
  constexpr TimeUnit kExactly = TimeUnit::second;
  // Split by what the clocks show, so that a unit begins at 0:00 as people see it. Monday 14:00 in
  // days gives an hour of 50400 and a start of Monday 0:00; if moved is then Tuesday 0:00,
  // sameHour is Tuesday 14:00.
  const uint32_t shown = RyTool::convertFromDateSeconds(node, date);
  const uint32_t hour = shown % RyTool::secondsOf(unit);
  const uint32_t start = RyTool::convertToDateSeconds(node, shown - hour);
  const uint32_t moved = addWork(node, start, units, unit);
  const uint32_t sameHour =
      RyTool::convertToDateSeconds(node, RyTool::convertFromDateSeconds(node, moved) + hour);
  const TaskWork work = workOf(node, unit);
  // On a day that loses an hour in the night, 14:00 is only 13 hours after midnight, so the two
  // distances differ. The shown hour is kept then, provided that both stretches are work
  // throughout.
  const bool haveClocksChanged = sameHour - moved != date - start;
  if (haveClocksChanged && work.isAllWork(start, date) && work.isAllWork(moved, sameHour))
    return sameHour;
  // In all other cases the work before the date counts. With work from 8:00 to 16:00, Monday 14:00
  // lies 6 hours of work into its day, so 21600 seconds of work are added to moved.
  const int rest =
      chart_.getProject().nodeCalendars().calculateDuration(start, date, &node, kExactly);
  return addWork(node, moved, rest, kExactly);
}

// Adds the exact place of a drag to the shift by whole units. The date takes part in the drag only
// if no work lies between it and delta.from; otherwise it just moves by the units. Where no work
// lies between the shifted date and delta.to, both mean the same working time and the shifted one
// stays. Otherwise delta.to wins. An end that was whole goes through wholeEndBy() in either case.
uint32_t NodeDates::shiftDate(const GfDCUser& node, uint32_t date, BarPart part,
                              const DateShift& delta, TimeUnit unit) const {
  const uint32_t moved = shiftDate(node, date, delta.units, unit);
  const TaskWork work = workOf(node, unit);
  const bool isDragged = delta.to != 0 && work.isFree(delta.from, date);
  if (!isDragged) return moved;
  const uint32_t meant = work.isFree(moved, delta.to) ? moved : delta.to;
  return part == BarPart::end && work.isWhole(date) ? work.wholeEndBy(meant) : meant;
}

int NodeDates::workBetween(const GfDCUser& node, DateSpan span) const {
  return workOf(node, unitOf(node)).unitsBetween(span.start, span.end);
}

TaskWork NodeDates::workOf(const GfDCUser& node, TimeUnit unit) const {
  const RyMultiProject& project = chart_.getProject();
  return TaskWork(project, *project.nodeCalendars().getEngineCalendar(&node), unit);
}

TaskDates NodeDates::startingAt(const GfDCUser& node, const Fields& fields, uint32_t start,
                                TaskDates task) const {
  // A bar drawn by its length stays as long as that field says. Only one drawn by dates needs its
  // new end worked out from the former ones.
  if (const std::optional<int> drawn = lengthIn(node, fields.duration))
    return {start, addWork(node, start, *drawn, unitOf(node)), task.duration};
  return workOf(node, unitOf(node)).startingAt(start, task);
}

uint32_t NodeDates::endOf(const GfDCUser& node, const Fields& fields, int durationField) const {
  return endOf(node, fields, durationField, dateIn(node, fields.start));
}

// Start and duration go before the end field: a filled end is ignored as long as both are there.
// If the end field names the last unit that still belongs to the bar, one unit is added to get the
// real edge, as from 5 June 0:00 to 6 June 0:00 in days. A symbol ends where it starts.
uint32_t NodeDates::endOf(const GfDCUser& node, const Fields& fields, int durationField,
                          uint32_t start) const {
  if (fields.isSymbol()) return start;
  if (start != 0 && durationField != kNoField) {
    const TimeUnit unit = unitOf(node);
    if (const std::optional<int> duration = durationIn(node, durationField, unit))
      return addWork(node, start, *duration, unit);
  }
  const uint32_t end = dateIn(node, fields.end);
  return fields.endIsLastUnit ? RyTool::addClockUnits(node, end, unitOf(node), 1) : end;
}

// Reading

std::optional<DateSpan> NodeDates::getNodeStartEnd(const GfNode& node, const GfLayer* layer) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  return startEndBy(fieldsOf(node, layer), node);
}

std::optional<DateSpan> NodeDates::getRecordedDates(const GfNode& node,
                                                    const GfLayer* layer) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  std::vector<Fields> layers = fieldsOf(node, layer);
  // Leaves out the added last unit, so an end read from its field comes back as the record has it.
  for (Fields& fields : layers) fields.endIsLastUnit = false;
  return startEndBy(layers, node);
}

std::optional<DateSpan> NodeDates::startEndBy(std::span<const Fields> layers,
                                              const GfDCUser& node) const {
  std::optional<DateSpan> range;
  for (const Fields& fields : layers) {
    // A layer without a start adds nothing. An end before the start, such as a missing one read as
    // 0, is raised to the start, so the span is never negative.
    if (const uint32_t start = dateIn(node, fields.start)) {
      widen(range, {start, std::max(start, endOf(node, fields, fields.duration, start))});
    }
  }
  return range;
}

std::vector<DatedNode> NodeDates::getDatedNodes(std::span<GfNode* const> nodes) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  std::map<std::vector<GfLayer*>, std::vector<Fields>> known;  // most nodes have the same layers
  std::vector<DatedNode> dated;
  auto bar = nodes.begin();
  // The iterator advances once per span, so this relies on getBarSpans() giving one span for each
  // node in the same order. Where hasDuration is set, the engine's span is not used, but worked
  // out here from the fields.
  for (const auto [start, end, hasDuration] : chart_.getGfChart().getBarSpans(nodes)) {
    GfNode* const node = *bar++;
    std::optional<DateSpan> span = DateSpan{start, end};
    if (hasDuration) {
      // The fields are looked up only for the first node with this list of layers. The key keeps
      // the order, so nodes share an entry only if their lists agree in that, too.
      const auto [look, isNew] = known.try_emplace(chart_.layers().getLayersOf(*node));
      if (isNew) look->second = fieldsOf(look->first);
      span = startEndBy(look->second, *node);
    }
    if (span && span->start != 0) dated.push_back({node, *span});
  }
  return dated;
}

std::vector<DatedNode> NodeDates::getDatesWithoutBars(std::span<GfNode* const> nodes) const {
  std::vector<DatedNode> dated;
  if (nodes.empty()) return dated;
  const QuietErrors mayBeEmpty(chart_.getClient());
  RyLayerHandler& handler = chart_.getLayerHandler();
  // The layers come from the handler and not from the node: the visible ones, or all if none is
  // visible.
  const bool isAnyVisible = std::ranges::any_of(handler, &RyLayerBase::isVisible);
  std::vector<GfLayer*> layers;
  for (RyLayerBase& layer : handler) {
    if (layer.isVisible() || !isAnyVisible)
      layers.push_back(&handler.getLayerObject(chart_.context(), layer));
  }
  const std::vector<Fields> fields = fieldsOf(layers);
  for (GfNode* const node : nodes) {
    std::optional<DateSpan> range;
    for (const Fields& layer : fields) {
      // The end has to be readable only if the layer has no duration field to end by.
      if (!hasReadableDates(*node, layer.start, layer.duration < 0 ? layer.end : kNoField))
        continue;
      if (const std::optional<DateSpan> span = startEndBy({&layer, 1}, *node)) widen(range, *span);
    }
    if (range) dated.push_back({node, *range});
  }
  return dated;
}

uint32_t NodeDates::getNodeEnd(const GfNode& node, const GfLayer& layer, bool withoutDst) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  Fields fields = fieldsOf(layer);
  fields.endIsLastUnit = false;
  // Reckons with ownDuration, unlike the reading of spans: a bar drawn by its dates ends by the
  // duration that is kept in step with them, if it has one.
  const uint32_t end = endOf(node, fields, fields.ownDuration);
  return withoutDst ? RyTool::convertFromDateSeconds(node, end) : end;
}

// Cuts delta down to what the limit fields of the node's layers leave. Each layer can only bring
// it nearer to 0, and its sign stays: 5 units with room for 3 up to the maximum end become 3, and
// a bar at or behind its limit gets 0. Backwards the minimum start counts, with room and delta
// below zero: -5 with a room of -2 becomes -2. Layers without a limit, or without the date that it
// applies to, are skipped.
int NodeDates::keepWithinLimits(PlannedNode planned, int delta) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  const GfDCUser& node = planned.values;
  const NodeCalendars& calendars = chart_.getProject().nodeCalendars();
  for (const GfLayer* const layer : chart_.layers().getLayersOf(planned.node)) {
    const bool goesOn = delta > 0;
    const uint32_t limit = dateIn(node, goesOn ? layer->get(LayerAttr::maximumEndDateField)
                                               : layer->get(LayerAttr::minimumStartDateField));
    if (limit == 0) continue;
    const Fields fields = fieldsOf(*layer);
    const uint32_t edge =
        goesOn ? endOf(node, fields, fields.duration) : dateIn(node, fields.start);
    if (edge == 0) continue;
    const int room = calendars.calculateDuration(edge, limit, &node);
    delta = goesOn ? std::clamp(room, 0, delta) : std::clamp(room, delta, 0);
  }
  return delta;
}

// Writing

// A milestone is an activity that ends when it starts. Its symbol shows only one of the two dates,
// but the other has to go along.
NodeDates::Fields NodeDates::withUnseenEnd(const GfDCUser& node, Fields fields) const {
  if (!fields.isSymbol()) return fields;
  const Fields task = fieldsOfTask();
  const uint32_t end = dateIn(node, task.end);
  // Start and end both on 5 June at the same time make a milestone, and so does an empty end with
  // a duration of 0. An empty end without a duration does not, because nothing tells that the
  // length is 0.
  const bool isMilestone =
      end == 0 ? lengthIn(node, task.ownDuration) == 0 : end == dateIn(node, task.start);
  const bool isItsSymbol = fields.start == task.start || fields.start == task.end;
  // With an end field it no longer counts as a symbol, so both dates are moved and written.
  return isMilestone && isItsSymbol ? Fields{.start = task.start, .end = task.end} : fields;
}

std::vector<const GfLayer*> NodeDates::layersOf(const GfNode& node, const GfLayer* layer) const {
  // A layer that is asked for by name is taken as it is. Otherwise those for which showsGuess()
  // holds are left out, unless the node has no others.
  if (layer) return {layer};
  const std::vector<GfLayer*> all = chart_.layers().getLayersOf(node);
  std::vector<const GfLayer*> known;
  std::ranges::copy_if(all, std::back_inserter(known), [&](const GfLayer* each) {
    const auto* const own = dynamic_cast<const RyLayer*>(each);
    return !own || !chart_.getLayerHandler().showsGuess(own->getLayerBase());
  });
  if (!known.empty()) return known;
  return {all.begin(), all.end()};
}

// The dates that a layer gets, and the fields that get them. There is no end where the calendar has
// not enough work.
struct NodeDates::Shifted {
  Fields fields;
  TaskDates dates;
};

std::vector<NodeDates::Shifted> NodeDates::shift(PlannedNode planned,
                                                 std::span<const GfLayer* const> layers,
                                                 BarPart part, const DateShift& delta,
                                                 TimeUnit unit) const {
  std::vector<Fields> all;
  for (const GfLayer* const layer : layers) {
    const Fields own = fieldsOf(*layer);
    // Only a move of the whole bar gives the symbol of a milestone its second date. For a single
    // edge it stays a symbol, which shiftBars() then skips.
    all.push_back(part == BarPart::whole ? withUnseenEnd(planned.values, own) : own);
  }
  return shiftBars(planned, std::move(all), part, delta, unit);
}

// The bars of the task come last, and so have the last word on its dates: one that leads to them,
// or on from them, may end or begin on the other side of days off.
std::vector<NodeDates::Shifted> NodeDates::shiftBars(PlannedNode planned, std::vector<Fields> all,
                                                     BarPart part, const DateShift& delta,
                                                     TimeUnit unit) const {
  const GfDCUser& node = planned.values;
  const Fields task = fieldsOfTask();
  const std::vector<Fields> shown = barsOf(planned);
  std::ranges::stable_partition(
      all, [&](const Fields& fields) { return !showsTask(node, fields, task); });

  std::vector<Shifted> results;
  for (Fields fields : all) {
    // Layers with the same end must move it by the same amount.
    fields.endIsLastUnit = std::ranges::any_of(
        all, [&](const Fields& other) { return other.endIsLastUnit && other.end == fields.end; });
    // Without a start there is nothing to count from, and a symbol has no edge of its own to move.
    if (dateIn(node, fields.start) == 0 || (part != BarPart::whole && fields.isSymbol())) continue;
    // The layer may name no duration, but that of the task has to change along with the dates all
    // the same.
    if (showsTask(node, fields, task)) fields.ownDuration = task.ownDuration;
    // The dates and givesEnd both need the bar's own end field, so they are worked out before
    // endDecidedBy() replaces it.
    const TaskDates dates = shift(node, fields, part, delta, unit);
    // An empty end stays empty, unless it is that of a bar drawn by its days, or dragged itself.
    const bool endsByDays = lengthIn(node, fields.duration).has_value();
    const bool givesEnd = fields.end != kNoField && (endsByDays || part == BarPart::end);
    fields.end = endDecidedBy(node, fields, shown, task);
    if (!givesEnd && dateIn(node, fields.end) == 0) fields.end = kNoField;
    if (!endsByDays && fields.end == kNoField) fields.ownDuration = kNoField;
    results.push_back({fields, dates});
  }
  return results;
}

// What bars that don't show the task take along of it: a start that moves with the whole bar has
// the end follow, and a shared edge is also one of the task.
std::optional<BarPart> NodeDates::findPartOfTask(const GfDCUser& node,
                                                 std::span<const Shifted> shifted,
                                                 BarPart part) const {
  const Fields task = fieldsOfTask();
  std::optional<BarPart> taken;
  for (const Fields& bar : shifted | std::views::transform(&Shifted::fields)) {
    // One bar that shows the task is enough: it moves the task's dates itself, and nothing has to
    // be added.
    if (showsTask(node, bar, task)) return {};
    const auto moves = [&](int field) {
      return field >= 0 && ((part != BarPart::end && bar.start == field) ||
                            (part != BarPart::start && bar.end == field));
    };
    // The start outranks the end, whichever bar comes first. Moved as a whole, a bar from the
    // task's start takes the whole task along, while one that begins at the task's end takes only
    // that end.
    if (moves(task.start)) {
      taken = part == BarPart::whole ? part : BarPart::start;
    } else if (moves(task.end) && !taken) {
      taken = BarPart::end;
    }
  }
  return taken;
}

// Works out the new dates of one bar without writing them. It completes the old dates, moves the
// edge in question with shiftDate(), then brings the other edge and the duration in line. An end
// of 0 in the result tells that the calendar has not enough work, and makes shiftLayers() refuse
// the change. Edges can't cross: a moved end stops at the start, and a moved start at the end.
TaskDates NodeDates::shift(const GfDCUser& node, const Fields& fields, BarPart part,
                           const DateShift& delta, TimeUnit unit) const {
  const RyMultiProject& project = chart_.getProject();
  const bool takesLastUnit = fields.endIsLastUnit && !lengthIn(node, fields.duration);
  const std::optional<int> duration = lengthIn(node, fields.ownDuration);
  TaskDates dates{dateIn(node, fields.start), endOf(node, fields, fields.duration), duration};
  // Whether the duration fits is asked with the end as recorded, not with the unit that endOf()
  // added.
  const uint32_t toldEnd = takesLastUnit ? dateIn(node, fields.end) : dates.end;
  const bool hasRoom =
      workOf(node, unitOf(node)).hasRoomForDuration({dates.start, toldEnd, duration});
  // Taken out so that startingAt() goes by the dates alone; it is put back or counted anew further
  // down.
  if (takesLastUnit) dates.duration.reset();
  const bool hasPassed = part == BarPart::whole && dates.end != 0 && dates.end < dates.start;
  // An end that lies before the start moves by itself, by the same units, since startingAt() works
  // out an end from the new start.
  const uint32_t passedEnd = hasPassed ? shiftDate(node, dates.end, delta.units, unit) : 0;
  const bool hasEnd = dates.end != 0;
  if (part != BarPart::whole) dates.end = std::max(dates.start, dates.end);
  const uint32_t moved =
      shiftDate(node, part == BarPart::end ? dates.end : dates.start, part, delta, unit);
  if (moved == 0) {
    dates.end = 0;
  } else if (part == BarPart::end) {
    dates.end = toEndOfWork(node, {dates.start, std::max(dates.start, moved)});
  } else {
    // A record holds what the clocks show: of an hour that comes twice it knows only one.
    const uint32_t start = RyTool::convertToDateSeconds(
        project, RyTool::convertFromDateSeconds(project, toWorkTime(node, moved)));
    if (part == BarPart::start) {
      if (!hasEnd) dates.end = start;
      dates.start = std::min(dates.end, start);
    } else {
      dates = startingAt(node, fields, start, dates);
      if (hasPassed) dates.end = passedEnd;  // as a date that a late task has missed
    }
  }
  // Takes back the unit that endOf() added, so that the field names the last unit again: 6 June
  // 0:00 becomes 5 June 0:00 in days.
  if (takesLastUnit) dates.end = RyTool::addClockUnits(node, dates.end, unitOf(node), -1);
  // A moved bar whose recorded duration did not fit its dates keeps that duration. It is counted
  // anew where an edge has moved or the end names the last unit: 3 hours of work may come to 0
  // whole days, which hasWork raises to 1.
  if (part == BarPart::whole && !hasRoom) {
    dates.duration = duration;
  } else if (duration && (part != BarPart::whole || takesLastUnit)) {
    // Less than half a day is work, too: no milestone.
    const bool hasWork = !workOf(node, unitOf(node)).isFree(dates.start, dates.end);
    dates.duration = std::max(workBetween(node, {dates.start, dates.end}), int{hasWork});
  }
  return dates;
}

std::vector<NodeDates::Shifted> NodeDates::shiftWithTask(const GfNode& node,
                                                         std::span<const GfLayer* const> layers,
                                                         BarPart part, const DateShift& delta,
                                                         TimeUnit unit) const {
  std::vector<Shifted> shifted = shift(node, layers, part, delta, unit);
  // The task's bar is worked out from the old dates, too. It is appended, so that it is written
  // last and settles the fields that both share.
  if (const std::optional<BarPart> taken = findPartOfTask(node, shifted, part))
    std::ranges::move(shiftBars(node, {barOfTask(node)}, *taken, delta, unit),
                      std::back_inserter(shifted));
  return shifted;
}

// Finds the first bar that moving this edge would shrink to nothing, and returns the span it has
// now. Nothing is written, and a bar that is already empty does not count.
std::optional<DateSpan> NodeDates::findEmptiedBar(const GfNode& node, const GfLayer* layer,
                                                  BarPart edge, const DateShift& delta,
                                                  TimeUnit unit) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  for (const auto& [fields, dates] :
       shiftWithTask(node, layersOf(node, layer), edge, delta, unit)) {
    const std::optional<DateSpan> bar = startEndBy({&fields, 1}, node);
    // Where the end names the last unit, equal dates still mean a length of one unit.
    const bool isEmpty = dates.start == dates.end && !fields.endIsLastUnit;
    if (isEmpty && bar && bar->start < bar->end) return bar;
  }
  return {};
}

bool NodeDates::shiftLayers(GfNode& node, const GfLayer* layer, BarPart part,
                            const DateShift& delta, std::optional<TimeUnit> unit) const {
  return shiftLayers(node, layersOf(node, layer), part, delta, unit);
}

// All new values are worked out before any is written, so a field that layers share moves once.
bool NodeDates::shiftLayers(GfNode& node, std::span<const GfLayer* const> layers, BarPart part,
                            const DateShift& delta, std::optional<TimeUnit> unit) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  const std::vector<Shifted> shifted =
      shiftWithTask(node, layers, part, delta, unit.value_or(unitOf(node)));
  // A single missing end stops the whole change before the first write, so that bars which belong
  // together don't move apart.
  if (std::ranges::any_of(shifted, [](const Shifted& each) { return each.dates.end == 0; })) {
    tellOfMissingWork(chart_);
    return false;
  }
  bool changed = false;
  for (const auto& [fields, dates] : shifted) {
    // The or-assignment does not stop at the first success, so the writes that follow still take
    // place.
    changed |= changeDate(node, fields.start, dates.start);
    // If start and end are one field, the start has already filled it.
    if (fields.end != fields.start) changed |= changeDate(node, fields.end, dates.end);
    if (dates.duration != lengthIn(node, fields.ownDuration))
      changed |= node.writeEntry(fields.ownDuration, *dates.duration);
  }
  return changed;
}

bool NodeDates::moveDate(GfNode& node, int field, int delta, TimeUnit unit) const {
  const Fields task = fieldsOfTask();
  const std::vector<Fields> all = barsOf(node);
  // Stops at the first layer that really changes the record, so a field that several layers share
  // is not moved once for each of them. A layer that changes nothing leaves the turn to the next.
  return std::ranges::any_of(chart_.layers().getLayersOf(node), [&](const GfLayer* layer) {
    const Fields bar = fieldsOf(*layer);
    const bool isStart = bar.start == field;
    return (isStart || endDecidedBy(node, bar, all, task) == field) &&
           shiftLayers(node, layer, isStart ? BarPart::start : BarPart::end, delta, unit);
  });
}

// Does the calculation of shiftLayers() without writing, for values that may differ from those in
// the chart. The span leaves out the task's bar that shiftLayers() may take along, and bars for
// which there is not enough work. The unit comes from planned.node, as unitOf() finds a unit of
// its own only in a node of the chart.
std::optional<DateSpan> NodeDates::getShiftedDates(PlannedNode planned, const GfLayer* layer,
                                                   BarPart part, const DateShift& delta,
                                                   std::optional<TimeUnit> unit) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  std::optional<DateSpan> range;
  for (const Shifted& each : shift(planned, layersOf(planned.node, layer), part, delta,
                                   unit.value_or(unitOf(planned.node)))) {
    const auto& [start, end, duration] = each.dates;
    if (end != 0) widen(range, {start, std::max(start, end)});
  }
  return range;
}

// A start lies at the beginning of work, not at the end of the work before a break.
uint32_t NodeDates::toWorkTime(const GfDCUser& node, uint32_t start) const {
  const NodeCalendars& calendars = chart_.getProject().nodeCalendars();
  return calendars.getStartOfWork(start, *calendars.getEngineCalendar(&node));
}

// And an end at the end of work, not at the beginning of the work after a break.
uint32_t NodeDates::toEndOfWork(const GfDCUser& node, DateSpan dates) const {
  // Counts the work up to the end and lays it out again from the start. From Monday 0:00 to the
  // next Monday 0:00 there may be 5 workdays; if these lead to Saturday 0:00 and no second of work
  // follows until Monday, Saturday is the end. Without work in between, the given end stays.
  const int work = workBetween(node, dates);
  const uint32_t end = addWork(node, dates.start, work, unitOf(node));
  const bool isBeforeBreak = work > 0 && end < dates.end &&
                             chart_.getProject().nodeCalendars().calculateDuration(
                                 end, dates.end, &node, TimeUnit::second) == 0;
  return isBeforeBreak ? end : dates.end;
}

// Brings the ends of bars drawn by their length in line with the calendar: start plus length gives
// the new end. Bars drawn by dates are skipped here. beforeChange runs ahead of the first change,
// and not at all if each end fits already.
bool NodeDates::redateForCalendar(GfNode& node, const std::function<void()>& beforeChange) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  std::vector<Fields> layers = fieldsOf(node, nullptr);
  if (layers.empty()) layers = fieldsOf(chart_.layers().layersFor(node));  // its bar is hidden
  for (Fields& fields : layers) fields = withUnseenEnd(node, fields);
  const Fields task = fieldsOfTask();
  std::vector<int> done;
  bool changed = false;
  for (const Fields& fields : layers) {
    const std::optional<int> length = lengthIn(node, fields.duration);
    if (!length) continue;
    const int field = endDecidedBy(node, fields, layers, task);
    // Each end field is settled by the first bar that decides about it; another length for the
    // same field would overwrite that result. An empty end stays empty.
    if (dateIn(node, field) == 0 || std::ranges::find(done, field) != done.end()) continue;
    done.push_back(field);
    // Writing the end would replace the very start from which it was counted.
    if (field == fields.start) continue;
    const uint32_t start = dateIn(node, fields.start);
    const uint32_t end = start ? addWork(node, start, *length, unitOf(node)) : 0;
    if (end == 0 || end == dateIn(node, field)) continue;
    if (beforeChange && !changed) beforeChange();
    changed |= node.writeSecondsEntry(field, end);
  }
  return changed;
}

// Does for bars drawn by their dates what redateForCalendar() does for those drawn by length: the
// work between the former dates is laid out again in the calendar of the new values. If both
// calendars count alike, nothing happens. Symbols, bars drawn by a duration, and those without a
// start or with no length are left alone. Changes go to values, not to the node.
void NodeDates::keepLengths(const GfNode& node, const GfDCUser& former, GfDCUser& values) const {
  const QuietErrors mayBeEmpty(chart_.getClient());
  const TimeUnit unit = unitOf(node);
  const TaskWork before = workOf(former, unit), now = workOf(values, unit);
  if (now.countsLike(before)) return;
  const Fields task = fieldsOfTask();
  for (const Fields& fields : fieldsOf(node, nullptr)) {
    const TaskDates dates{dateIn(former, fields.start), dateIn(former, fields.end),
                          durationIn(former, fields.ownDuration, unit)};
    if (fields.isSymbol() || durationIn(former, fields.duration, unit) || dates.start == 0 ||
        dates.end <= dates.start)
      continue;
    const uint32_t start = dateIn(values, fields.start), end = dateIn(values, fields.end);
    const bool endsWithTask = fields.end == task.start || fields.end == task.end;
    if (endsWithTask && !showsTask(former, fields, task)) {
      // Such a bar leads up to an edge of the task, so its end stays and the start is counted back
      // from it: 4 days of work before the task remain 4 days. A start that is also the task's is
      // not touched.
      const auto [unitOfWork, amount] = before.between(dates.start, dates.end);
      if (fields.start != task.start)
        changeDate(values, fields.start, addWork(values, end, -amount, unitOfWork));
    } else if (end == dates.end) {
      // Reached only while the end is still the former one. An end that came in new with the
      // values is kept as given.
      changeDate(values, fields.end, now.startingAt(start, dates, before).end);
    }
  }
}

}  // namespace app
