/*
 * Works out from a node's data when a layer starts and ends. datesOf reads the start, takes the
 * end from the duration if there is one and else from the end date, and cuts it to the completed
 * part. That cut is made either in work time, inside endByDate and endByDuration, or in plain time
 * at the end of datesOf, but not in both. A time of 0 stands for no date, while an end that is
 * nullopt lies out of reach.
 */
#include "engine/layers/layer_dates.h"

#include <algorithm>

#include "calendar/calendar.h"
#include "calendar/time_math.h"
#include "engine/layers/layer_definition.h"
#include "foundation/core/rounding.h"
#include "foundation/time/base_system.h"
#include "foundation/time/duration_text.h"

namespace engine {
namespace {

using calendar::GsCalendar;

int32_t numberAt(const DataRecord& record, DataField field) {
  const YcDataContainer* const container = record.containerOf(field);
  return container ? container->getLongValue(field.entry) : 0;
}

// The part of a layer that tells how much is done. What is done or more than done ends like the
// whole bar, wherever work ends.
struct Completion {
  int32_t percent = 100;
  bool byWork = false;

  // Without a completion field the layer counts as fully done, but a record that has no container
  // for the field reads as 0 percent. At 100 percent byWork stays false, so the end is not
  // searched for by work.
  Completion(const YcLayerDef& layer, const LayerData& data) {
    if (layer.completionField.entry < 0) return;
    percent = std::clamp(numberAt(data.record, layer.completionField), 0, 100);
    byWork = percent < 100 && layer.completionInWorkTime && data.calendar;
  }
  int64_t of(int64_t whole) const { return whole * percent / 100; }
};

// Nothing when the calendar has not as much work.
std::optional<Seconds> afterWork(GsCalendar& calendar, Seconds start, int64_t work,
                                 TimeUnit unit = TimeUnit::second) {
  return work <= 0 ? start : calendar.findEndOfWork(start, limited(work), unit);
}

bool snapsToWork(const YcLayerDef& layer, const LayerData& data) {
  return layer.snapToWorkTime && data.calendar;
}

std::optional<Seconds> endByDate(const YcLayerDef& layer, const LayerData& data, Seconds start,
                                 const Completion& done) {
  const Seconds end = endDateOf(layer, data);
  // An end that is not cut by work is handed on whole, for datesOf to scale.
  if (end == 0 || !done.byWork) return end;
  if (end <= start) return start;
  // The seconds of more than 68 years are too many for a duration.
  const TimeUnit unit = end - start < INT32_MAX ? TimeUnit::second : TimeUnit::minute;
  const int32_t work = data.calendar->calcDuration(end, start, unit);
  return afterWork(*data.calendar, start, done.of(work), unit);
}

// Nothing when it lies beyond the latest time, or behind all work of the calendar.
std::optional<Seconds> endByDuration(const YcLayerDef& layer, const LayerData& data, Seconds start,
                                     int32_t count, const Completion& done) {
  if (count == 0) return start;
  const LocalClock& clock = KlBaseSystem::of(layer.getSystem()).clock;
  const std::optional<Seconds> plainEnd = calendar::addUnitsInRange(clock, data.unit, start, count);
  // Too long a duration forward becomes nothing, which datesOf turns into the latest time. One
  // that leads backwards out of range becomes 0 below, that is no date.
  if (count > 0 && (!plainEnd || *plainEnd > kLatestLayerTime)) return std::nullopt;
  if (!data.calendar || !plainEnd) return plainEnd.value_or(0);
  if (count < 0 || !done.byWork) {
    return data.calendar->findEndOfWork(start, count, data.unit);
  }
  const int64_t workUnit = data.calendar->getWorkUnitSeconds(data.unit);
  // A unit without work seconds of its own falls back to its plain length. With work days of 28800
  // seconds, 5 days at 50 percent make 144000 * 50 / 100 = 72000 seconds of work.
  const int64_t unit = workUnit > 1 ? workUnit : calendar::getSecondsPerUnit(data.unit);
  return afterWork(*data.calendar, start, done.of(count * unit));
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
  // Days are counted by the local clock and keep their time of day, so the 5th at 00:00 becomes
  // the 6th at 00:00, whatever the length of the day between.
  return data.unit == TimeUnit::day
             ? clock.firstMomentAt(clock.dayOf(date) + 1, clock.getLocalSeconds(date) % 86400)
             : calendar::addUnitsInRange(clock, data.unit, date, 1).value_or(date);
}

std::optional<int32_t> durationOf(const YcLayerDef& layer, const LayerData& data) {
  const DataField field = layer.durationField;
  const YcDataContainer* const container =
      field.entry < 0 ? nullptr : data.record.containerOf(field);
  if (!container) return std::nullopt;
  const EntryKind kind = container->getEntryKind(field.entry);
  if (kind == EntryKind::none) return std::nullopt;
  return kind == EntryKind::text
             ? foundation::readDuration(container->getSubString(field.entry), data.unit)
             : std::optional(truncToInt32(container->getDoubleValue(field.entry)));
}

bool hasDates(const YcLayerDef& layer, const LayerData& data) {
  if (timeAt(data.record, layer.startDateField) == 0) return false;
  // Without snapping a start is enough. With it the dates have to be worked out, since moving both
  // ends inwards may leave nothing between them.
  return !snapsToWork(layer, data) || !datesOf(layer, data).isEmpty();
}

LayerDates datesOf(const YcLayerDef& layer, const LayerData& data) {
  Seconds start = timeAt(data.record, layer.startDateField);
  if (start == 0) return {};
  const bool snaps = snapsToWork(layer, data);
  if (snaps) start = data.calendar->getStartOfNextWorktime(start, true);
  if (layer.isSymbol()) return {start, start};

  const Completion done(layer, data);
  const std::optional<int32_t> duration = durationOf(layer, data);
  const std::optional<Seconds> found = duration ? endByDuration(layer, data, start, *duration, done)
                                                : endByDate(layer, data, start, done);
  if (!found) return {start, kLatestLayerTime};
  Seconds end = *found;
  if (end == 0) return {start, 0};
  if (snaps) end = data.calendar->getEndOfPreviousWorktime(end, true);
  // Plain time, scaled after the snapping: from 1000 to 2000 at 40 percent the bar ends at 1400.
  // The difference is taken in 64 bits so that an end before the start gives a negative one.
  if (!done.byWork) end = static_cast<Seconds>(start + done.of(int64_t{end} - start));
  return {start, end};
}

}  // namespace engine
