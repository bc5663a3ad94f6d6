/*
 * Passes the place of a planned task on to the tasks linked to it. Its span gives a start and an
 * end point, and the link's type and lag turn one of them into a limit: the earliest start of a
 * successor or the latest end of a predecessor. The limit goes into the linked task's row, with
 * the offsets that divide a shared period. `spanOf` reads these same columns for a task without
 * bookings.
 */
#include "planning-engine/links.h"

#include <algorithm>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

struct Span {
  Point start;
  Point end;
};

// When the planned task is done. Without bookings it takes no time: forward, it happens at the
// start of its periods, backward at their end.
Span spanOf(const Engine& engine, const TaskPlan& plan) {
  if (const Point end = plan.end(); end.period > 0) return {plan.start(), end};
  const double* const task = plan.columns;
  // Where a link already divides the period, the moment lies at the division: with `linkedEnd` at
  // 3, a forward task happens at 3 and not at 0.
  const bool linked = task[TaskColumn::linked] > 0;
  const double atStart = linked ? task[TaskColumn::linkedEnd] : 0;
  const double atEnd =
      linked ? task[TaskColumn::linkedStart] : engine.params[Param::periodCapacity];
  const Point moment = plan.forward ? Point{plan.earliest, atStart} : Point{plan.latest, atEnd};
  return {moment, moment};
}

// The point at which the task's last operation has done this load; none when it does less.
Point pointOfLoad(const Engine& engine, const TaskPlan& plan, double load) {
  const auto bookings = engine.ledger.bookings();
  for (std::size_t i = 0; i < bookings.size(); ++i) {
    // The bookings of a backward task are read from the last one, so that the loads add up from
    // early to late.
    const Booking& booking = bookings[plan.forward ? i : bookings.size() - 1 - i];
    if (booking.operation != plan.rows.back().operationRow) continue;
    load -= booking.load;
    // What was done too much is taken off the booking's end. For a load of 5 and bookings of 3 and
    // 4, the second leaves -2; if it ends at 6, the point is 4.
    if (load <= 0) return {booking.period, booking.end + load};
  }
  return {};
}

// Where the link lets a forward successor start.
Point startAfter(const Engine& engine, const TaskPlan& plan, const Span& span,
                 const int32_t* link) {
  if (engine.params[Param::linkDateRule] == LinkDateRule::narrowWithoutLags) return span.end;
  const int offset = toInt(engine.params[Param::linkOffset]);
  const int lag = link[LinkColumn::lag];
  const auto later = [](Point point, int periods) {
    // Added as doubles, so that a huge lag stops at the largest number instead of overflowing.
    point.period = toInt(1.0 * point.period + periods);
    return point;
  };
  switch (link[LinkColumn::type]) {
    case LinkType::lag:
      return later(span.end, lag);
    case LinkType::startToStart:
      return later(span.start, offset + lag);
    case LinkType::overlap:
      // Here the lag is a load and not a number of periods. Without one, or when the last
      // operation does less, the successor waits for the end, as in the default case.
      if (const Point point = pointOfLoad(engine, plan, lag); lag > 0 && point.period > 0) {
        return later(point, offset);
      }
      [[fallthrough]];
    default:
      return later(span.end, offset);
  }
}

// Where the link lets a backward predecessor end.
Point endBefore(const Engine& engine, const Span& span, const int32_t* link) {
  Point end = span.start;
  if (engine.params[Param::linkDateRule] == LinkDateRule::narrowWithoutLags) return end;
  const bool hasLag = link[LinkColumn::type] == LinkType::lag;
  // A double keeps the subtraction below from overflowing before `toInt` limits it.
  const double lag = hasLag ? link[LinkColumn::lag] : toInt(engine.params[Param::linkOffset]);
  end.period = toInt(end.period - lag);
  if (end.period < 0) end.period = 1;
  return end;
}

// Whether linked tasks divide the period in which they meet.
bool sharePeriods(const Engine& engine) {
  // An offset keeps whole periods between the tasks, unless the rule ignores it.
  return engine.params[Param::linkOffset] == 0 ||
         engine.params[Param::linkDateRule] == LinkDateRule::narrowWithoutLags;
}

// The offsets are where the planned task starts and ends. A successor goes by `linkedEnd`, a
// predecessor by `linkedStart`.
void mark(double* task, double start, double end) {
  task[TaskColumn::linkedStart] = start;
  task[TaskColumn::linkedEnd] = end;
  task[TaskColumn::linked] = 1;
}

void startNotBefore(const Engine& engine, double* task, const Point& start, const Span& span) {
  if (task[TaskColumn::latest] < 1) return;  // it has no periods, and a link gives it none
  double& earliest = task[TaskColumn::earliest];
  const bool marks = sharePeriods(engine);
  const bool isMarked = task[TaskColumn::linked] > 0;
  // In the same period, only a later offset counts. With a mark at 3, a start at 2 changes nothing
  // and one at 6 moves the mark.
  const bool laterInPeriod = start.period == earliest && marks &&
                             !(isMarked && task[TaskColumn::linkedEnd] >= start.offset);
  // With `set`, the last link handled wins, even if its date is earlier; otherwise the dates only
  // get narrower.
  if (engine.params[Param::linkDateRule] == LinkDateRule::set || start.period > earliest ||
      laterInPeriod) {
    earliest = start.period;
    if (marks) mark(task, span.start.offset, start.offset);
  }
  // Keeps the range from being empty: if `earliest` moves to 8 and `latest` was 6, both are 8.
  task[TaskColumn::latest] = std::max(task[TaskColumn::latest], earliest);
}

void endNotAfter(const Engine& engine, double* task, const Point& end, const Span& span) {
  double& latest = task[TaskColumn::latest];
  const bool marks = sharePeriods(engine);
  const bool isMarked = task[TaskColumn::linked] > 0;
  // The mirror image of `startNotBefore`: in the same period, the smaller offset wins.
  const bool earlierInPeriod =
      end.period == latest && marks && !(isMarked && task[TaskColumn::linkedStart] <= end.offset);
  if (engine.params[Param::linkDateRule] == LinkDateRule::set || end.period < latest ||
      earlierInPeriod) {
    latest = end.period;
    if (marks) mark(task, end.offset, span.end.offset);
  }
  task[TaskColumn::earliest] = std::min(task[TaskColumn::earliest], latest);
}

// Written for each link that is followed, even where the dates stay as they are, so the columns
// tell of the neighbour planned last.
void describeLinked(const Engine& engine, const TaskPlan& plan, const Span& span, double* task) {
  if (engine.params[Param::chainMode] == ChainMode::sharedResource) {
    const int resource = plan.rows.back().resource;
    task[TaskColumn::shareResource] = engine.resources[resource][ResourceColumn::pool];
    task[TaskColumn::linkedOffset] = span.start.offset;
  }
  task[TaskColumn::linkedOperation] = plan.rows.front().operation[OperationColumn::key];
}

}  // namespace

void moveLinkedTasks(Engine& engine, const TaskPlan& plan) {
  if (engine.params[Param::linkMode] != LinkMode::moveDates) return;
  const Span span = spanOf(engine, plan);
  for (const int row : engine.linksTo[plan.task]) {
    const int32_t* const link = engine.links[row];
    double* const predecessor = engine.tasks[link[LinkColumn::predecessor]];
    // A limit from behind suits only tasks that are planned backward; a predecessor that goes
    // forward keeps its dates.
    if (predecessor[TaskColumn::direction] != TaskDirection::asLateAsPossible) continue;
    describeLinked(engine, plan, span, predecessor);
    endNotAfter(engine, predecessor, endBefore(engine, span, link), span);
  }
  for (const int row : engine.linksFrom[plan.task]) {
    const int32_t* const link = engine.links[row];
    double* const successor = engine.tasks[link[LinkColumn::successor]];
    if (successor[TaskColumn::direction] != TaskDirection::asSoonAsPossible) continue;
    describeLinked(engine, plan, span, successor);
    startNotBefore(engine, successor, startAfter(engine, plan, span, link), span);
  }
}

}  // namespace planning
