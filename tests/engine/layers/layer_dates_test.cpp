/*
 * Checks how the start and end of a layer are worked out from the data of a bar: from two dates or
 * a start and a duration, then shortened by a percentage and, if wanted, moved to work time. Each
 * case stores its values in a fresh data container, points the fields of a new layer at them and
 * compares what datesOf() returns.
 */
#include "engine/layers/layer_dates.h"

#include <gtest/gtest.h>

#include "calendar/calendar.h"
#include "engine/layers/layer_definition.h"
#include "support/bars.h"

namespace engine {
namespace {

using support::Gantt;

Seconds at(double day, int hour = 0) { return Gantt::secondsOf(day) + hour * 3600; }

TEST(LayerDates, FollowFromTheFieldsOfTheLayer) {
  // Two different gaps: with unused the layer has no such field at all, with empty it has one but
  // the data holds no value. Both lie far from any number in the table.
  constexpr int unused = INT32_MIN, empty = unused + 1;
  enum Calendar { none, workWeek, snapping };
  using enum TimeUnit;
  // A date of 0 means none. A duration in days counts the first day as a whole one, so two days
  // from 8:00 on day 1 end at midnight before day 3. Work is from 8 to 16 and pauses on days 5 and
  // 6: ten hours from 8:00 on day 4 use 8 there and 2 on day 7, which gives 10:00. Half of the 24
  // hours from day 0 to day 2 ends at noon on day 1.
  const struct {
    const char* what;
    LayerDates given;
    int duration;
    TimeUnit unit;
    int percent;
    Calendar calendar;
    LayerDates dates;
  } cases[] = {
      {"two dates", {at(1), at(3)}, unused, day, unused, none, {at(1), at(3)}},
      {"no start", {0, at(3)}, 5, day, unused, none, {}},
      {"no end", {at(1), 0}, unused, day, 50, none, {at(1), 0}},
      {"duration goes before the end", {at(1), at(9)}, 3, hour, unused, none, {at(1), at(1, 3)}},
      {"days end at midnight", {at(1, 8), 0}, 2, day, unused, none, {at(1, 8), at(3)}},
      {"duration 0", {at(1, 8), 0}, 0, day, unused, none, {at(1, 8), at(1, 8)}},
      {"empty duration", {at(1), at(9)}, empty, day, unused, none, {at(1), at(9)}},
      {"negative duration", {at(3), 0}, -2, day, unused, none, {at(3), at(1)}},
      {"too long", {at(1, 8), 0}, 90000, day, 50, snapping, {at(1, 8), kLatestLayerTime}},
      {"more work than there is",
       {at(1, 8), 0},
       480000,
       hour,
       unused,
       workWeek,
       {at(1, 8), kLatestLayerTime}},
      {"37 %", {at(1), at(1) + 1000}, unused, day, 37, none, {at(1), at(1) + 370}},
      {"more than all", {at(1), at(3)}, unused, day, 250, none, {at(1), at(3)}},
      {"less than nothing", {at(1), at(3)}, unused, day, -5, none, {at(1), at(1)}},
      {"half of a day back", {at(3), at(2)}, unused, day, 50, none, {at(3), at(2, 12)}},
      {"half of the work", {at(0, 8), at(2, 16)}, unused, day, 50, workWeek, {at(0, 8), at(1, 12)}},
      {"all, to behind the last work",
       {at(0, 8), at(5)},
       unused,
       day,
       100,
       workWeek,
       {at(0, 8), at(5)}},
      {"half of negative work",
       {at(2, 8), at(0, 8)},
       unused,
       day,
       50,
       workWeek,
       {at(2, 8), at(2, 8)}},
      {"over a weekend", {at(4, 8), 0}, 10, hour, unused, workWeek, {at(4, 8), at(7, 10)}},
      {"half of a duration", {at(4, 8), 0}, 20, hour, 50, workWeek, {at(4, 8), at(7, 10)}},
      {"snapped inwards",
       {at(5), at(12, 3)},
       unused,
       day,
       unused,
       snapping,
       {at(7, 8), at(11, 16)}},
  };

  const Gantt gantt;
  auto& calendar = gantt.client.engineObject<calendar::GsCalendar>(newWorkWeek(gantt, 8, 16));
  for (const auto& c : cases) {
    const auto data = make<YcStoredDC>(&gantt.client.system());
    data->setTimeValue(0, c.given.start);
    data->setTimeValue(1, c.given.end);
    if (c.duration != empty) data->setLongValue(2, c.duration);
    // Stored even when unused, which has no effect because the layer then gets no completion
    // field.
    data->setLongValue(3, c.percent);
    DataRecord record;
    // The container in place 1 is the one that the fields 10000 to 10003 refer to, with entries 0
    // to 3.
    record.set(1, data.get());

    Local<YcLayerDef> layer(&gantt.client.system());
    layer.startDateField = DataField(10000);
    layer.endDateField = DataField(10001);
    if (c.duration != unused) layer.durationField = DataField(10002);
    if (c.percent != unused) layer.completionField = DataField(10003);
    layer.snapToWorkTime = c.calendar == snapping;

    const LayerDates dates = datesOf(layer, {record, c.calendar ? &calendar : nullptr, c.unit});
    EXPECT_EQ(dates.start, c.dates.start) << c.what;
    EXPECT_EQ(dates.end, c.dates.end) << c.what;
  }
}

}  // namespace
}  // namespace engine
