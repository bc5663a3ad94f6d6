#include <algorithm>
#include <ranges>
#include <set>
#include <tuple>
#include <unordered_set>

#include "app/base/texts/comma_list.h"
#include "app/data/record.h"
#include "app/planning/input/reading.h"

namespace app::RyResourceScheduler {
namespace {

constexpr int kByRow = 0;  // values of Param::taskOrder
constexpr int kByLevel = 2;
constexpr int kByPriorityOfCaller = 3;

void numberTasks(Problem& problem) {
  for (int row = 0; Task & task : problem.tasks) task.row = ++row;
}

struct Structure {
  // By the rows of the tasks, from 1.
  std::vector<std::vector<const Link*>> successors;  // the links to what waits for it
  std::vector<double> levels;   // one more than the highest one of another job that leads to it
  std::vector<bool> isMovable;  // unless it is under way, and all that it waits for

  std::vector<Task*> order;  // each comes after all that it waits for
};

// A milestone between phases has its turn between two levels: so it changes none.
double levelsBetween(const Task& task, const Task& successor) {
  if (task.job == successor.job) return 0;
  return task.job->record.get() && successor.job->record.get() ? 1 : 0.5;
}

// The IDs of tasks that wait for each other. A task that is left waits for another such one.
Text circleAmong(const Problem& problem, const std::vector<int>& waitsFor) {
  std::vector<const Task*> before(waitsFor.size());
  const Task* task = nullptr;
  for (const Link& link : problem.links) {
    if (waitsFor[link.predecessor->row] == 0) continue;
    before[link.successor->row] = link.predecessor;
    task = link.predecessor;
  }
  for (std::size_t step = 0; step < before.size(); ++step) task = before[task->row];
  std::vector<Text> ids;
  const Task* next = task;
  do {
    const Job& job = *next->job;
    const RyNode* const record = job.record.get() ? job.record.get() : job.phase.get();
    if (record) ids.push_back(record->getIDString());
    next = before[next->row];
  } while (next != task);
  std::ranges::reverse(ids);
  ids.erase(std::ranges::unique(ids).begin(), ids.end());  // an order can have several tasks
  if (ids.size() > 1 && ids.front() == ids.back()) ids.pop_back();
  return KlBATool::joinList(ids);
}

Structure structureOf(Problem& problem) {
  const std::size_t rows = problem.tasks.size() + 1;
  Structure structure;
  auto& [successors, levels, isMovable, reached] = structure;
  successors.resize(rows);
  levels.resize(rows, 1);
  isMovable.resize(rows);
  std::vector<int> waitsFor(rows);
  for (const Link& link : problem.links) {
    successors[link.predecessor->row].push_back(&link);
    ++waitsFor[link.successor->row];
  }
  for (Task& task : problem.tasks) {
    if (waitsFor[task.row] == 0) reached.push_back(&task);
  }
  for (std::size_t next = 0; next < reached.size(); ++next) {
    const Task& task = *reached[next];
    if (!task.goesOn) isMovable[task.row] = true;
    for (const Link* const link : successors[task.row]) {
      Task* const successor = link->successor;
      if (isMovable[task.row] && !link->isSettled) isMovable[successor->row] = true;
      double& level = levels[successor->row];
      level = std::max(level, levels[task.row] + levelsBetween(task, *successor));
      if (--waitsFor[successor->row] == 0) reached.push_back(successor);
    }
  }
  if (reached.size() < problem.tasks.size()) {
    throw ScheduleResult{ScheduleResultEnum::cyclic, circleAmong(problem, waitsFor)};
  }
  return structure;
}

// Just in time is too late where one that goes forward waits for it and is needed no later: then it
// is done as soon as possible, too. That holds for all that have no date at all.
void hurryForOthers(const Structure& structure) {
  std::vector<uint32_t> needed(structure.levels.size());  // when, by the rows of the tasks
  for (Task* const task : std::views::reverse(structure.order)) {
    uint32_t inTime = task->due;
    std::optional<uint32_t> soon;
    for (const Link* const link : structure.successors[task->row]) {
      const uint32_t date = needed[link->successor->row];
      if (link->successor->isJustInTime()) {
        inTime = std::min(inTime, date);
      } else {
        soon = std::min(soon.value_or(date), date);
      }
    }
    needed[task->row] = std::min(inTime, soon.value_or(inTime));
    if (!task->isJustInTime() || !soon || *soon > inTime) continue;
    task->columns[TaskColumn::direction] = TaskDirection::asSoonAsPossible;
    task->wentBackward = false;
  }
}

// What cannot move has its turn before all that can, however urgent that is.
void putFixedTasksFirst(Problem& problem, const std::vector<bool>& isMovable) {
  double lowest = std::numeric_limits<double>::max();
  double highest = std::numeric_limits<double>::lowest();
  for (const Task& task : problem.tasks) {
    const double priority = task.columns[TaskColumn::priority];
    lowest = std::min(lowest, priority);
    highest = std::max(highest, priority);
  }
  for (Task& task : problem.tasks) {
    if (!isMovable[task.row]) task.columns[TaskColumn::priority] += highest - lowest + 1;
  }
}

double& priorityOf(Task& task) { return task.columns[TaskColumn::priority]; }

// What waits just in time for something urgent has its turn before that, and so is as urgent.
void raiseWhatWaitsInTime(const Structure& structure) {
  for (Task* const task : structure.order) {
    for (const Link* const link : structure.successors[task->row]) {
      if (!task->isJustInTime() || !link->successor->isJustInTime()) continue;
      double& priority = priorityOf(*link->successor);
      priority = std::max(priority, priorityOf(*task));
    }
  }
}

// Tasks just in time that links connect, in the order of their turns: the most urgent first. Each
// comes after all that wait for it, and soon after these: so it soon shows whether there is room
// for all of them.
using Net = std::vector<Task*>;

class Nets {
 public:
  Nets(Problem& problem, const std::vector<double>& levels);

  std::vector<Net> inTurn();

 private:
  struct Knot {
    std::vector<std::size_t> before = {};
    std::vector<std::size_t> after = {};
    bool hadTurn = false;
  };
  Net netOf(std::size_t place);
  std::set<std::size_t> takeAllAfter(std::size_t place);

  std::vector<Task*> tasks_;  // the most urgent first, and those with the highest levels
  std::vector<Knot> knots_;   // by the places in there
};

Nets::Nets(Problem& problem, const std::vector<double>& levels) {
  for (Task& task : problem.tasks) {
    if (task.isJustInTime()) tasks_.push_back(&task);
  }
  std::ranges::sort(tasks_, {}, [&](const Task* task) {
    return std::tuple(-task->columns[TaskColumn::priority], -levels[task->row], task->job->serial,
                      -task->place);
  });
  knots_.resize(tasks_.size());
  std::vector<std::size_t> places(levels.size());
  for (std::size_t place = 0; const Task* const task : tasks_) places[task->row] = place++;
  for (const Link& link : problem.links) {
    if (!link.predecessor->isJustInTime() || !link.successor->isJustInTime()) continue;
    const std::size_t before = places[link.predecessor->row], after = places[link.successor->row];
    knots_[before].after.push_back(after);
    knots_[after].before.push_back(before);
  }
}

std::vector<Net> Nets::inTurn() {
  std::vector<Net> nets;
  for (std::size_t place = 0; place < tasks_.size(); ++place) {
    if (!knots_[place].hadTurn) nets.push_back(netOf(place));
  }
  return nets;
}

Net Nets::netOf(std::size_t place) {
  Net net;
  for (std::set<std::size_t> pending{place}; !pending.empty();) {
    const std::size_t next = pending.extract(pending.begin()).value();
    // A milestone that others wait for comes with the tasks before it.
    if (next != place && !tasks_[next]->job->record.get()) {
      pending.insert(knots_[next].before.begin(), knots_[next].before.end());
      continue;
    }
    for (const std::size_t each : takeAllAfter(next)) {
      net.push_back(tasks_[each]);
      pending.insert(knots_[each].before.begin(), knots_[each].before.end());
    }
  }
  return net;
}

// With itself, as far as they had no turn yet.
std::set<std::size_t> Nets::takeAllAfter(std::size_t place) {
  std::set<std::size_t> taken;
  for (std::vector<std::size_t> open{place}; !open.empty();) {
    const std::size_t next = open.back();
    open.pop_back();
    Knot& knot = knots_[next];
    if (std::exchange(knot.hadTurn, true)) continue;
    taken.insert(next);
    open.insert(open.end(), knot.after.begin(), knot.after.end());
  }
  return taken;
}

// All of a net is as urgent as the most urgent part of it.
void evenOut(const std::vector<Net>& nets) {
  for (const Net& net : nets) {
    double highest = priorityOf(*net.front());
    for (Task* const task : net) highest = std::max(highest, priorityOf(*task));
    for (Task* const task : net) priorityOf(*task) = highest;
  }
}

// All that an urgent task waits for is as urgent as that. Where only one of the two goes backward,
// the first is more urgent, since their levels don't tell who that is. That stays so when a part of
// it is done: nobody else's turn changes.
void passPrioritiesOn(const Structure& structure, const std::vector<Net>& nets) {
  const auto raisePredecessors = [&] {
    for (Task* const task : std::views::reverse(structure.order)) {
      for (const Link* const link : structure.successors[task->row]) {
        Task& after = *link->successor;
        const int more = task->isJustInTime() != after.isJustInTime() ? 1 : 0;
        priorityOf(*task) = std::max(priorityOf(*task), priorityOf(after) + more);
      }
    }
  };
  raisePredecessors();
  evenOut(nets);
  // Tasks that go forward can lift a part of a net above what waits for it.
  raisePredecessors();
  raiseWhatWaitsInTime(structure);
  raisePredecessors();
}

// Those that go backward get the highest level of their net, and a part of the next level that
// tells their order.
void levelByTurns(const std::vector<Net>& nets, std::vector<double>& levels) {
  std::size_t count = 0;
  for (const Net& net : nets) count += net.size();
  const double part = 0.5 / (1.0 + count);
  double rest = 0.5;
  for (const Net& net : nets) {
    double level = 0;
    for (const Task* const task : net) level = std::max(level, levels[task->row]);
    for (const Task* const task : net) {
      rest -= part;
      if (task->goesBackward()) levels[task->row] = level + rest;
    }
  }
}

// What one step of a task's own priority weighs: more than all levels together.
double priorityWeight(const Problem& problem, double levelCount) {
  std::size_t mostTasks = 1;
  for (const Job& job : problem.jobs) mostTasks = std::max(mostTasks, job.tasks.size());
  double weight = 1;
  while (weight < levelCount + 1) weight *= 10;
  return weight * static_cast<double>(mostTasks);
}

// The engine moves a task by its links only when the other end is planned before it: those that go
// forward come after their predecessors, and those that go backward after their successors. Among
// equals, jobs without links come last.
void applyStructurePriorities(Problem& problem, const std::vector<double>& levels) {
  std::unordered_set<const Job*> linked;
  for (const Link& link : problem.links) {
    if (link.predecessor->job != link.successor->job) {
      linked.insert({link.predecessor->job, link.successor->job});
    }
  }
  double lowest = std::numeric_limits<double>::max();
  for (const Task& task : problem.tasks) {
    lowest = std::min(lowest, task.columns[TaskColumn::priority]);
  }

  const double levelCount = *std::ranges::max_element(levels);
  const double weight = priorityWeight(problem, levelCount);
  for (Task& task : problem.tasks) {
    const double level = levels[task.row];
    const double urgency = !linked.contains(task.job) ? 0
                           : task.goesBackward()      ? level
                                                      : levelCount - level + 1;
    double& priority = task.columns[TaskColumn::priority];
    priority = (priority - lowest + 1) * weight + 1 + urgency;
  }
}

void sortTaskRows(const Context& context, Problem& problem) {
  const bool byPriority = taskOrderOf(context).taskOrder == kByRow || context.hasTaskPerOperation();
  const auto keyOf = [&](const Task& task) {
    return std::tuple(byPriority ? -task.columns[TaskColumn::priority] : 0, task.job->serial,
                      task.goesBackward() ? -task.place : task.place);
  };
  problem.tasks.sort([&](const Task& a, const Task& b) { return keyOf(a) < keyOf(b); });
  numberTasks(problem);
}

void sortOperationRows(Problem& problem) {
  int next = 1;
  for (Task& task : problem.tasks) {
    task.operations.sort(
        [](const Operation& a, const Operation& b) { return a.place() < b.place(); });
    for (Operation& operation : task.operations) {
      operation.row = next;
      next += operation.supplementLoad > 0 ? 2 : 1;
    }
  }
}

}  // namespace

TaskOrder taskOrderOf(const Context& context) {
  constexpr int kSortedByCaller = 1;
  const int configured = context.raisedParam(Param::taskOrder, kByRow);
  if (configured != kByPriorityOfCaller) return {configured};
  return context.engine.version >= "7.3.36." ? TaskOrder{kByRow, kSortedByCaller}
                                             : TaskOrder{kByLevel};
}

void orderTasks(const Context& context, Problem& problem) {
  numberTasks(problem);
  Structure structure = structureOf(problem);
  hurryForOthers(structure);
  const bool hasStructure = context.hasTaskPerOperation() || !problem.links.empty();
  std::vector<Net> nets;
  if (hasStructure) {
    raiseWhatWaitsInTime(structure);
    nets = Nets(problem, structure.levels).inTurn();
  }
  passPrioritiesOn(structure, nets);
  putFixedTasksFirst(problem, structure.isMovable);
  if (hasStructure) {
    levelByTurns(nets, structure.levels);
    applyStructurePriorities(problem, structure.levels);
  }
  sortTaskRows(context, problem);
  sortOperationRows(problem);
}

}  // namespace app::RyResourceScheduler
