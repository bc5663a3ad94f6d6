#include "planning-engine/placing/links.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/row_rules.h"
#include "planning-engine/placing/work.h"

namespace planning {
namespace {

// When the planned task needs its time: also before its first work, and after its last.
struct Span {
  Time preparation = std::numeric_limits<Time>::infinity();
  Time start = std::numeric_limits<Time>::infinity();
  Time end = 0;
};

// Without any place the task takes no time, and comes as soon as it may, seen in its direction.
Span spanOf(const Engine& engine, const TaskPlan& plan) {
  Span span;
  for (const PlanRow& row : plan.rows) {
    if (!row.hasPlace()) continue;
    span.preparation = std::min(span.preparation, row.start - preparationPeriods(row));
    span.start = std::min(span.start, row.start);
    span.end = std::max(span.end, row.end + postPeriods(engine, row));
  }
  span.end = std::max(span.end, plan.continuation.readyAt);
  if (span.end > 0) return span;
  const Time moment = plan.forward ? std::max<Time>(plan.earliest, plan.linkedStart)
                                   : std::min<Time>(plan.latest + 1, plan.linkedEnd);
  return {moment, moment, moment};
}

// Lags count from the period in which the predecessor ends, unless linked tasks may share it.
int lagOf(const Engine& engine, const int32_t* link) {
  return link[LinkColumn::lag] - (engine.params[Param::linkOffset] > 0 ? 1 : 0);
}

// Where the link lets a forward successor start.
Time startAfter(const Engine& engine, const TaskPlan& plan, const Span& span, const int32_t* link) {
  if (engine.params[Param::linkDateRule] == LinkDateRule::narrowWithoutLags) return span.end;
  const int lag = link[LinkColumn::lag];
  const PlanRow& last = plan.rows.back();
  switch (link[LinkColumn::type]) {
    case LinkType::lag:
      return span.end + lagOf(engine, link);
    case LinkType::startToStart:
      return (last.hasPlace() ? last.start : span.start) + lag;
    case LinkType::overlap:
      if (lag > 0 && last.hasPlace()) {
        return timeOfLoad(engine, last, lag * 100.0 / engine.efficiency(last.resource));
      }
      [[fallthrough]];
    default:
      return span.end;
  }
}

// Where the link lets a backward predecessor end.
Time endBefore(const Engine& engine, const Span& span, const int32_t* link) {
  const bool hasLag = link[LinkColumn::type] == LinkType::lag &&
                      engine.params[Param::linkDateRule] != LinkDateRule::narrowWithoutLags;
  return span.preparation - (hasLag ? lagOf(engine, link) : 0);
}

void startNotBefore(const Engine& engine, double* task, Time start) {
  const bool sets = engine.params[Param::linkDateRule] == LinkDateRule::set;
  const auto move = [&](int column, double to) {
    task[column] = sets ? to : std::max(task[column], to);
  };
  move(TaskColumn::linkedStart, start);
  move(TaskColumn::earliest, toInt(start));
}

void endNotAfter(const Engine& engine, double* task, Time end) {
  constexpr Time beforeAllPeriods = 0.5;
  const bool sets = engine.params[Param::linkDateRule] == LinkDateRule::set;
  const auto move = [&](int column, double to) {
    task[column] = sets || task[column] == 0 ? to : std::min(task[column], to);
  };
  move(TaskColumn::linkedEnd, std::max(end, beforeAllPeriods));
  if (task[TaskColumn::latest] < 1) return;  // it has no periods, and a link gives it none
  move(TaskColumn::latest, std::max(std::ceil(end) - 1, 1.0));
}

// What the successor's first operation has to keep beside its start.
void noteContinuation(Engine& engine, const TaskPlan& plan, const int32_t* link) {
  const int overlap = link[LinkColumn::overlap];
  const int longestGap = link[LinkColumn::longestGap];
  if (overlap == 0 && longestGap <= 0) return;
  Continuation& next = engine.continuations[link[LinkColumn::successor]];
  engine.journal.note(&next);
  int last = 0;
  for (const PlanRow& row : plan.rows) {
    if (!row.hasPlace() || onlyPassesTime(row)) continue;
    last = std::max(last, lastPeriodOf(engine, row));
    if (overlap > 0) next.earliestEnd = std::max(next.earliestEnd, row.end);
    if (overlap != 0) next.readyAt = std::max(next.readyAt, row.end + postPeriods(engine, row));
  }
  if (last > 0 && longestGap > 0) next.latestStart = std::min(next.latestStart, last + longestGap);
}

void describeLinked(const Engine& engine, const TaskPlan& plan, const Span& span, double* task) {
  if (engine.params[Param::chainMode] == ChainMode::sharedResource) {
    const int resource = plan.rows.back().resource;
    task[TaskColumn::shareResource] = engine.resources[resource][ResourceColumn::pool];
    task[TaskColumn::linkedOffset] = span.start - std::floor(span.start);
  }
  task[TaskColumn::linkedOperation] = plan.rows.front().operation[OperationColumn::key];
}

}  // namespace

void moveLinkedTasks(Engine& engine, const TaskPlan& plan) {
  if (engine.params[Param::linkMode] != LinkMode::moveDates) return;
  if (plan.isCovered) {  // it waits for nobody, and nobody for it
    for (const int link : engine.linksTo[plan.task]) {
      engine.latestEnds[static_cast<std::size_t>(link)] = std::numeric_limits<Time>::infinity();
    }
    return;
  }
  const Span span = spanOf(engine, plan);
  for (const int row : engine.linksTo[plan.task]) {
    const int32_t* const link = engine.links[row];
    double* const predecessor = engine.tasks[link[LinkColumn::predecessor]];
    if (!goesBackward(predecessor)) continue;
    engine.journal.note(predecessor, TaskColumn::count);
    describeLinked(engine, plan, span, predecessor);
    Time& end = engine.latestEnds[static_cast<std::size_t>(row)];
    end = endBefore(engine, span, link);
    endNotAfter(engine, predecessor, end);
  }
  for (const int row : engine.linksFrom[plan.task]) {
    const int32_t* const link = engine.links[row];
    double* const successor = engine.tasks[link[LinkColumn::successor]];
    // Among those that go backward, the successor has had its turn, as a rule.
    const bool hasPlace = successor[TaskColumn::waiting] <= 0;
    if (hasPlace && goesBackward(plan.columns) && goesBackward(successor)) continue;
    engine.journal.note(successor, TaskColumn::count);
    describeLinked(engine, plan, span, successor);
    startNotBefore(engine, successor, startAfter(engine, plan, span, link));
    noteContinuation(engine, plan, link);
  }
}

}  // namespace planning
