#include "planning-engine/order/appointments.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "planning-engine/plan_task.h"

namespace planning {
namespace {

bool hasAny(const Engine& engine, int task, int column) {
  return std::ranges::any_of(engine.operationsOfTask[task],
                             [&](int row) { return engine.operations[row][column] > 0; });
}

// Also all that these wait for, unless it is done just in time: that has its turn after them.
std::vector<char> tasksWithAppointments(const Engine& engine) {
  std::vector<char> found(static_cast<std::size_t>(engine.taskRows));
  std::vector<int> open;
  for (int task = 1; task < engine.taskRows; ++task) {
    if (hasAny(engine, task, OperationColumn::hasAppointment)) open.push_back(task);
  }
  while (!open.empty()) {
    const int task = open.back();
    open.pop_back();
    if (std::exchange(found[static_cast<std::size_t>(task)], true)) continue;
    for (const int link : engine.linksTo[task]) {
      const int before = engine.links[link][LinkColumn::predecessor];
      if (!goesBackward(engine.tasks[before])) open.push_back(before);
    }
  }
  return found;
}

bool keepsTime(const Engine& engine, int task) {
  return engine.keepsTime[static_cast<std::size_t>(task)];
}

bool isNew(const Engine& engine, int task) {
  return engine.tasks[task][TaskColumn::hadNoPlace] == neverPlanned;
}

bool isDone(const Engine& engine, int task) {
  return std::ranges::all_of(engine.operationsOfTask[task], [&](int row) {
    const int items = engine.operations[row][OperationColumn::workInProcess];
    return items > 0 && items >= engine.tasks[task][TaskColumn::quantity];
  });
}

bool hasEarlierPlan(const Engine& engine, int task) {
  return engine.tasks[task][TaskColumn::hadNoPlace] == 1 ||
         hasAny(engine, task, OperationColumn::formerStart) ||
         hasAny(engine, task, OperationColumn::hasBegun);
}

// Plans the tasks up to the last one that counts, and calls `look` for each that does.
void tryOut(Engine& engine, std::span<const int> tasks, const auto& counts, const auto& look) {
  const auto end = std::ranges::find_if(tasks | std::views::reverse, counts).base();
  const Trial trial(engine);
  for (const int task : std::span(tasks.begin(), end)) {
    planTask(engine, task, 1);  // with no fewer unlimited resources than in its turn
    engine.reports.dropFrom(trial.start().reported);
    if (counts(task)) look(task);
  }
}

// Who has no earlier plan gets the starts of his usual turn.
void startInUsualTurns(Engine& engine, std::span<const int> tasks) {
  struct Start {
    int32_t* operation;
    int32_t period = operation[OperationColumn::firstPeriod];
    int32_t resource = operation[OperationColumn::bookedResource];
  };
  std::vector<Start> starts;
  const auto hasNone = [&](int task) {
    return keepsTime(engine, task) && !hasAny(engine, task, OperationColumn::formerStart);
  };
  tryOut(engine, tasks, hasNone, [&](int task) {
    for (const int row : engine.operationsOfTask[task]) starts.push_back({engine.operations[row]});
  });
  for (const auto& [operation, period, resource] : starts) {
    operation[OperationColumn::formerStart] = period;
    operation[OperationColumn::formerResource] = resource;
  }
}

// The tasks with appointments that find room in these turns.
std::set<int> findPlanned(Engine& engine, std::span<const int> tasks) {
  std::set<int> planned;
  const auto counts = [&](int task) { return keepsTime(engine, task); };
  tryOut(engine, tasks, counts, [&](int task) {
    if (statusOf(engine.tasks[task]) == TaskStatus::planned) planned.insert(task);
  });
  return planned;
}

std::vector<int> turnsWith(const std::vector<char>& first, std::span<const int> tasks) {
  std::vector<int> turns(tasks.begin(), tasks.end());
  std::ranges::stable_partition(turns,
                                [&](int task) { return first[static_cast<std::size_t>(task)]; });
  return turns;
}

// Those that go first, with the others that may. These overtake nobody to whom they are linked.
std::vector<char> firstWith(const Engine& engine, std::span<const int> tasks,
                            std::vector<char> first, const std::vector<char>& mayGoFirst) {
  std::vector<char> hadTurn(first.size());
  const auto anyOvertaken = [&](std::span<const int32_t> links, int end) {
    return std::ranges::any_of(links, [&](int link) {
      const auto other = static_cast<std::size_t>(engine.links[link][end]);
      return hadTurn[other] ? !first[other] : first[other] != 0;
    });
  };
  for (const int task : tasks) {
    const auto index = static_cast<std::size_t>(task);
    if (mayGoFirst[index]) {
      first[index] = !anyOvertaken(engine.linksTo[task], LinkColumn::predecessor) &&
                     !anyOvertaken(engine.linksFrom[task], LinkColumn::successor);
    }
    hadTurn[index] = true;
  }
  return first;
}

// Lets those of the urgent tasks go first that cost no appointment. The others are looked for by
// halves, with few tries: when they are many, some wait that needn't.
void letUrgentGoFirst(Engine& engine, std::span<const int> tasks, std::span<const int> urgent,
                      std::vector<char>& first) {
  if (urgent.empty()) return;
  const std::set<int> kept = findPlanned(engine, turnsWith(first, tasks));
  std::vector<char> mayGoFirst(first.size());
  std::vector<std::span<const int>> open{urgent};
  for (int tries = 10; tries > 0 && !open.empty(); --tries) {
    const std::span<const int> some = open.back();
    open.pop_back();
    for (const int task : some) mayGoFirst[static_cast<std::size_t>(task)] = true;
    const std::vector<char> goFirst = firstWith(engine, tasks, first, mayGoFirst);
    if (std::ranges::includes(findPlanned(engine, turnsWith(goFirst, tasks)), kept)) continue;
    for (const int task : some) mayGoFirst[static_cast<std::size_t>(task)] = false;
    if (some.size() == 1) continue;
    open.push_back(some.subspan(some.size() / 2));
    open.push_back(some.first(some.size() / 2));
  }
  first = firstWith(engine, tasks, first, mayGoFirst);
}

}  // namespace

void putAppointmentsFirst(Engine& engine, TaskQueue& queue) {
  const std::span<int> tasks = queue.tasksToCome();
  engine.keepsTime = tasksWithAppointments(engine);
  if (std::ranges::none_of(engine.keepsTime, std::identity())) return;
  // In a first plan, nothing is more urgent than what is planned; so the next one has its order.
  const bool isFirstPlan =
      std::ranges::none_of(tasks, [&](int task) { return hasEarlierPlan(engine, task); });
  startInUsualTurns(engine, tasks);
  std::vector<char> first = engine.keepsTime;
  std::vector<int> urgent;
  bool isUrgent = true;
  for (const int task : tasks) {
    if (isDone(engine, task)) continue;
    char& isFirst = first[static_cast<std::size_t>(task)];
    isFirst = isFirst || hasAny(engine, task, OperationColumn::hasBegun);
    isUrgent = isUrgent && (isFirst || isNew(engine, task));
    if (isUrgent && !isFirst) urgent.push_back(task);
  }
  if (!isFirstPlan) letUrgentGoFirst(engine, tasks, urgent, first);
  std::ranges::copy(turnsWith(first, tasks), tasks.begin());
}

}  // namespace planning
