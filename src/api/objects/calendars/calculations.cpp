// Computing with calendars, and scheduling.

#include "api/commands/object_kind.h"
#include "calendar/api_objects.h"
#include "engine/core/data/collections.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/scheduling.h"
#include "engine/core/structure/structure.h"
#include "vocabulary/calendar.h"

namespace api {
namespace {

using namespace calendar;

// What ycCalcWithCalendar was given. Without a calendar all time counts.
struct Operands {
  const LocalClock& clock;
  // Null if the caller gave no calendar; the functions below then count with the clock alone.
  GsCalendar* calendar;
  TimeUnit unit;
  // Both input and output: a count for adding and subtracting, the answer for a duration or a work
  // time test.
  int32_t* value;
};

// Both ends must be unique times, since only those fix a point from which seconds can be measured;
// this is checked before anything is written.
int measure(const Operands& in, const GsInterval& interval) {
  for (const Bound bound : {Bound::start, Bound::end}) {
    if (!dynamic_cast<GsUniqueTime*>(interval.getTime(bound))) return Result::wrongClass;
  }
  const Seconds start = interval.getStartSeconds();
  const Seconds end = interval.getEndSeconds();
  // The calendar takes the end first, unlike calcUnitsBetween() below, which takes the start
  // first.
  if (in.calendar) return put(in.value, in.calendar->calcDuration(end, start, in.unit)), Result::ok;

  // The span is counted in 64 bits and clamped evenly on both sides. A count of 3000000000 stores
  // 2147483646 and returns durationTooLong, so the output is filled even then.
  constexpr int64_t longest = INT32_MAX - 1;
  const int64_t units = calcUnitsBetween(in.clock, in.unit, start, end);
  put(in.value, std::clamp(units, -longest, longest));
  return std::abs(units) > longest ? Result::durationTooLong : Result::ok;
}

// The time afterwards.
Seconds calculate(const Operands& in, Calculation calculation, Seconds time) {
  GsCalendar* const calendar = in.calendar;
  // Without a value the count is -1, so adding without a calendar goes one unit back and
  // subtracting one unit forward.
  const int32_t count = in.value ? *in.value : -1;
  switch (calculation) {
    case Calculation::addDuration:
      return calendar ? calendar->addDuration(time, count, in.unit)
                      : addUnits(in.clock, in.unit, time, count);
    case Calculation::subtractDuration:
      // Widened before the sign is changed, because negating -2147483648 would overflow in 32
      // bits.
      return calendar ? calendar->subtractDuration(time, count, in.unit)
                      : addUnits(in.clock, in.unit, time, -int64_t{count});
    case Calculation::startOfNextWorkTime:
      return calendar ? calendar->getStartOfNextWorktime(time) : time;
    case Calculation::endOfPreviousWorkTime:
      return calendar ? calendar->getEndOfPreviousWorktime(time) : time;
    case Calculation::nextBorder:
      return calendar ? calendar->getNextIntervalBorder(time) : time;
    case Calculation::previousBorder:
      return calendar ? calendar->getPreviousIntervalBorder(time) : time;
    // Answers through the value and returns the time as it came, so the operand stays unchanged.
    case Calculation::isWorkTime:
      if (calendar) put(in.value, calendar->isWorktime(time));
      return time;
    default:
      refuse(Result::unknownAttribute);
  }
}

}  // namespace
}  // namespace api

using namespace api;

int ycCalcWithCalendar(YcClientId clientId, YcHandle calendar, int32_t operation, YcHandle operand,
                       int32_t unit, int32_t* value) {
  return query(__func__, clientId, {calendar, operation, operand, unit, value},
               [&](YcClient& client) {
                 const Operands in{client.system().base().clock,
                                   client.findOrNull<GsCalendar>(calendar, Result::wrongClass),
                                   static_cast<TimeUnit>(unit), value};
                 // Handled apart because its operand is an interval; the other calculations take a
                 // time object.
                 if (Calculation{operation} == Calculation::duration) {
                   return measure(in, client.find<GsInterval>(operand));
                 }
                 KlUniqueTime& time = client.system().timeObject(operand);
                 const Seconds before = time.getSeconds();
                 const Seconds after = calculate(in, Calculation{operation}, before);
                 // The result goes back into the operand itself, and is written only if it
                 // differs.
                 if (after != before) time.setSeconds(after);
                 return Result::ok;
               });
}

int ycScheduleProject(YcClientId clientId, YcHandle scope, YcHandle changedNodes) {
  return command(__func__, clientId, {scope, changedNodes}, [&](YcClient& client) {
    // The scope may be a structure or a whole project; in the second case structure stays null and
    // run() receives null for it.
    YcStructure* const structure = client.tryFind<YcStructure>(scope);
    YcProject* const project =
        structure ? YcProject::of(*structure) : client.tryFind<YcProject>(scope);
    if (!project) return Result::invalidHandle;
    YcUserCltn* const collection = client.findOrNull<YcUserCltn>(changedNodes);

    // Nodes are gathered only if the caller gave a collection. Otherwise run() gets null, the
    // vector stays empty and the loop below cannot touch the null collection.
    std::vector<YcProjectNode*> changed;
    const int result = project->getScheduling().run(structure, collection ? &changed : nullptr);
    // Handles are added whatever the result was, so a failed run can still report nodes.
    for (const YcProjectNode* node : changed) collection->add(node->getHandle());
    return result;
  });
}
