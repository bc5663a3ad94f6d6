#include "planning-engine/order/soonest.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <unordered_map>

#include "planning-engine/plan_task.h"

namespace planning {
namespace {

// As if nothing waited for it, on the resources that are done with it first.
bool tryForward(Engine& engine, int task) {
  double* const columns = engine.tasks[task];
  engine.journal.note(columns, TaskColumn::count);
  columns[TaskColumn::direction] = TaskDirection::asSoonAsPossible;
  columns[TaskColumn::latest] = engine.periods;
  columns[TaskColumn::linkedEnd] = 0;
  for (const int row : engine.operationsOfTask[task]) {
    int32_t& strategy = engine.operations[row][OperationColumn::strategy];
    engine.journal.note(&strategy);
    strategy = Strategy::firstAvailable;
  }
  constexpr int number = 1;  // with no fewer unlimited resources than in its turn
  return tryTask(engine, task, number);
}

int lastPeriodOf(const Engine& engine, int task) {
  int last = 0;
  for (const int row : engine.operationsOfTask[task]) {
    last = std::max(last, engine.operations[row][OperationColumn::lastPeriod]);
  }
  return last;
}

// The task and all that links connect to it, as far as it goes backward and has no place yet. Each
// comes after what it waits for, but for circles, which are the last.
std::vector<int> netOf(const Engine& engine, int task) {
  const auto successorOf = [&](int link) { return engine.links[link][LinkColumn::successor]; };
  std::vector<int> net;
  std::unordered_map<int, int> waitsFor;  // so many
  const auto meet = [&](int other) {
    const double* const columns = engine.tasks[other];
    const bool isOpen = goesBackward(columns) && statusOf(columns) == TaskStatus::open;
    if (isOpen && waitsFor.try_emplace(other).second) net.push_back(other);
  };
  meet(task);
  for (std::size_t next = 0; next < net.size(); ++next) {
    for (const int link : engine.linksTo[net[next]]) {
      meet(engine.links[link][LinkColumn::predecessor]);
    }
    for (const int link : engine.linksFrom[net[next]]) {
      meet(successorOf(link));
      if (const auto found = waitsFor.find(successorOf(link)); found != waitsFor.end()) {
        ++found->second;
      }
    }
  }
  std::vector<int> order;
  const auto add = [&](auto isNext) {
    std::ranges::copy_if(net, std::back_inserter(order), isNext);
  };
  add([&](int each) { return waitsFor[each] == 0; });
  for (std::size_t next = 0; next < order.size(); ++next) {
    for (const int link : engine.linksFrom[order[next]]) {
      if (const auto found = waitsFor.find(successorOf(link));
          found != waitsFor.end() && --found->second == 0) {
        order.push_back(found->first);
      }
    }
  }
  add([&](int each) { return waitsFor[each] > 0; });
  return order;
}

// Plans the task and takes it back, but for the starts of all that waits for it. Returns the last
// period.
int tryOut(Engine& engine, int task) {
  struct Start {
    double* columns;
    double earliest = columns[TaskColumn::earliest];
    double linkedStart = columns[TaskColumn::linkedStart];
  };
  std::vector<Start> starts;
  int last = engine.periods;
  if (const Trial trial(engine); tryForward(engine, task)) {
    last = lastPeriodOf(engine, task);
    for (const int link : engine.linksFrom[task]) {
      starts.push_back({engine.tasks[engine.links[link][LinkColumn::successor]]});
    }
  }
  for (const auto& [successor, earliest, linkedStart] : starts) {
    if (!goesBackward(successor)) continue;
    successor[TaskColumn::earliest] = earliest;
    successor[TaskColumn::linkedStart] = linkedStart;
  }
  return last;
}

}  // namespace

Time soonestEndOf(Engine& engine, int task) {
  const Trial trial(engine);
  return tryForward(engine, task) ? lastPeriodOf(engine, task) + 1
                                  : std::numeric_limits<Time>::infinity();
}

void raiseStarts(Engine& engine, int task, std::vector<std::optional<Soonest>>& byTask) {
  const auto soonestOf = [&](int each) -> auto& { return byTask[static_cast<std::size_t>(each)]; };
  const std::vector<int> net = netOf(engine, task);
  for (const int each : net) {
    const double* const columns = engine.tasks[each];
    soonestOf(each) = {columns[TaskColumn::earliest], columns[TaskColumn::linkedStart]};
  }
  for (const int each : net) soonestOf(each)->lastPeriod = tryOut(engine, each);
}

}  // namespace planning
