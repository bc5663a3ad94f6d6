#include "engine/layers/layer_dates.h"

#include <algorithm>

#include "calendar/calendar.h"
#include "calendar/time_math.h"
#include "engine/layers/layer_definition.h"
#include "foundation/time/base_system.h"

namespace engine {
namespace {

using calendar::GsCalendar;

int32_t numberAt(const DataRecord& record, DataField field) {
  const YcDataContainer* const container = record.containerOf(field);
  return container ? container->getLongValue(field.entry) : 0;
}

// What is done or more than done ends like the whole bar, wherever work ends.
bool isUnfinished(const YcLayerDef& layer, const LayerData& data) {
  return layer.completionField.entry >= 0 && numberAt(data.record, layer.completionField) < 100;
}

int64_t completedPart(int64_t whole, const YcLayerDef& layer, const LayerData& data) {
  return whole * std::max(numberAt(data.record, layer.completionField), 0) / 100;
}

// Nothing when the calendar has not as much work.
std::optional<Seconds> afterWork(GsCalendar& calendar, Seconds start, int64_t work,
                                 TimeUnit unit = TimeUnit::second) {
  return work <= 0 ? start : calendar.findEndOfWork(start, limited(work), unit);
}

bool completesByWork(const YcLayerDef& layer, const LayerData& data) {
  return layer.completionInWorkTime && data.calendar && isUnfinished(layer, data);
}

bool snapsToWork(const YcLayerDef& layer, const LayerData& data) {
  return layer.snapToWorkTime && data.calendar;
}

std::optional<Seconds> endByDate(const YcLayerDef& layer, const LayerData& data, Seconds start) {
  const Seconds end = endDateOf(layer, data);
  if (end == 0 || !completesByWork(layer, data)) return end;
  if (end <= start) return start;
  // The seconds of more than 68 years are too many for a duration.
  const TimeUnit unit = end - start < INT32_MAX ? TimeUnit::second : TimeUnit::minute;
  const int32_t work = data.calendar->calcDuration(end, start, unit);
  return afterWork(*data.calendar, start, completedPart(work, layer, data), unit);
}

// Nothing when it lies beyond the latest time, or behind all work of the calendar.
std::optional<Seconds> endByDuration(const YcLayerDef& layer, const LayerData& data,
                                     Seconds start) {
  const int32_t count = numberAt(data.record, layer.durationField);
  if (count == 0) return start;
  const LocalClock& clock = KlBaseSystem::of(layer.getSystem()).clock;
  const std::optional<Seconds> plainEnd = calendar::addUnitsInRange(clock, data.unit, start, count);
  if (count > 0 && (!plainEnd || *plainEnd > kLatestLayerTime)) return std::nullopt;
  if (!data.calendar || !plainEnd) return plainEnd.value_or(0);
  if (count < 0 || !completesByWork(layer, data)) {
    return data.calendar->findEndOfWork(start, count, data.unit);
  }
  const int64_t workUnit = data.calendar->getWorkUnitSeconds(data.unit);
  const int64_t unit = workUnit > 1 ? workUnit : calendar::getSecondsPerUnit(data.unit);
  return afterWork(*data.calendar, start, completedPart(count * unit, layer, data));
}

}  // namespace

Seconds timeAt(const DataRecord& record, DataField field) {
  const YcDataContainer* const container = field.entry < 0 ? nullptr : record.containerOf(field);
  return container ? container->getTimeValue(field.entry) : 0;
}

Seconds endDateOf(const YcLayerDef& layer, const LayerData& data) {
  const Seconds date = timeAt(data.record, layer.endDateField);
  if (date == 0 || !layer.endDateIsLastUnit) return date;
  const LocalClock& clock = KlBaseSystem::of(layer.getSystem()).clock;
  return data.unit == TimeUnit::day
             ? clock.firstMomentAt(clock.dayOf(date) + 1, clock.getLocalSeconds(date) % 86400)
             : calendar::addUnitsInRange(clock, data.unit, date, 1).value_or(date);
}

bool isFilled(const DataRecord& record, DataField field) {
  const YcDataContainer* const container = field.entry < 0 ? nullptr : record.containerOf(field);
  return container && container->getEntryKind(field.entry) != EntryKind::none &&
         !(container->isTextEntry(field.entry) && container->getSubString(field.entry).empty());
}

bool hasDates(const YcLayerDef& layer, const LayerData& data) {
  if (timeAt(data.record, layer.startDateField) == 0) return false;
  return !snapsToWork(layer, data) || !datesOf(layer, data).isEmpty();
}

LayerDates datesOf(const YcLayerDef& layer, const LayerData& data) {
  Seconds start = timeAt(data.record, layer.startDateField);
  if (start == 0) return {};
  const bool snaps = snapsToWork(layer, data);
  if (snaps) start = data.calendar->getStartOfNextWorktime(start, true);
  if (layer.isSymbol()) return {start, start};

  const std::optional<Seconds> found = isFilled(data.record, layer.durationField)
                                           ? endByDuration(layer, data, start)
                                           : endByDate(layer, data, start);
  if (!found) return {start, kLatestLayerTime};
  Seconds end = *found;
  if (end == 0) return {start, 0};
  if (snaps) end = data.calendar->getEndOfPreviousWorktime(end, true);
  if (isUnfinished(layer, data) && !completesByWork(layer, data)) {
    end = static_cast<Seconds>(start + completedPart(int64_t{end} - start, layer, data));
  }
  return {start, end};
}

}  // namespace engine
