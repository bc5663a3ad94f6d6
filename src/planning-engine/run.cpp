/*
 * Carries out one planning run for a caller outside. The entry function puts the parameters in
 * order, copies the calendars, builds the engine on the caller's tables and plans tasks until the
 * queue has no more. The parameter array carries state both ways: begin changes the strategy in
 * it, and an abort set there shortens the run. Exceptions end at the entry function, which reports
 * them in that array too.
 */
#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "planning-engine/engine.h"
#include "planning-engine/engine_api.h"
#include "planning-engine/numbers.h"
#include "planning-engine/order/appointments.h"
#include "planning-engine/order/provisional.h"
#include "planning-engine/order/task_queue.h"
#include "planning-engine/plan_task.h"

namespace planning {
namespace {

bool hasMode(const double* params, const auto& modes) {
  return std::ranges::find(modes, toInt(params[Param::mode])) != std::end(modes);
}

// Writes the caller's parameters that say what holds in this run.
void fixParameters(double* params) {
  params[Param::defaultTolerance] = params[Param::startTolerance];
  params[Param::retryUsed] = params[Param::retry];
  // Row 0 is no task: with 11 task rows, the last task is 10 at most.
  params[Param::lastTask] = std::min(params[Param::lastTask], params[Param::taskRows] - 1);
  if (params[Param::quantityDivisor] == 0) params[Param::quantityDivisor] = 1;
}

// Clears what the run adds up, and lets all tasks wait.
void begin(Engine& engine) {
  std::fill_n(engine.results[0], ResultColumn::count, 0.0);
  if (!hasMode(engine.params, modesThatKeepWaitingFlags)) {
    for (int task = 1; task < engine.taskRows; ++task) engine.tasks[task][TaskColumn::waiting] = 1;
  }
  // The rows then read leastLoaded as the run's strategy, while the flag makes resourceBefore look
  // at the last resource first.
  if (toInt(engine.params[Param::strategy]) == Strategy::reschedule) {
    engine.params[Param::strategy] = Strategy::leastLoaded;
    engine.reschedules = true;
  }
}

void reportProgress(Engine& engine, int task, int number) {
  const double* const columns = engine.tasks[task];
  engine.reports.sendAtOnce(Report::progress, {number, toInt(engine.params[Param::plannedTasks]),
                                               toInt(engine.params[Param::progressInterval]),
                                               toInt(columns[TaskColumn::status]), task,
                                               toInt(columns[TaskColumn::priority])});
  // Looked at after the report, since the call-back may have set it. This task is still planned;
  // after it, TaskQueue::next() finds its number at the last one and stops.
  if (engine.on(Param::abort)) engine.params[Param::lastTask] = number;
}

void planTasks(Engine& engine, int32_t* control_block) {
  constexpr int writtenWord = 512;
  TaskQueue queue(engine);
  putAppointmentsFirst(engine, queue);
  Provisional places(engine, queue);
  int sinceProgress = 0;
  int furthest = 0;  // some have their turn again
  // When the queue runs dry, settleAwaited comes first and the queue is asked once more; the loop
  // ends only if that gives 0 as well.
  const auto nextTask = [&] {
    const int task = queue.next();
    if (task != 0) return task;
    places.settleAwaited();
    return queue.next();
  };
  while (const int task = nextTask()) {
    // exchange gives the old furthest number, so for the numbers 1, 2, 3, 2, 3, 4 the repeated 2
    // and 3 don't count as progress.
    const bool isNew = queue.number() > std::exchange(furthest, std::max(furthest, queue.number()));
    if (engine.sendsReports && isNew && ++sinceProgress == engine.params[Param::progressInterval]) {
      sinceProgress = 0;
      reportProgress(engine, task, queue.number());
    }
    places.begin(task);
    planTask(engine, task, queue.number());
    places.settle(task);
    control_block[writtenWord] = 0;
  }
  places.finish();
}

// Gives the caller the calendars back as they were, in the modes that want that.
class CalendarCopy {
 public:
  CalendarCopy(const double* params, float** calendars) : calendars_(calendars) {
    if (!hasMode(params, modesThatKeepCalendars)) return;
    const int columns = toInt(params[Param::resourceColumns]);
    for (int period = 0; period < toInt(params[Param::periods]); ++period) {
      copy_.emplace_back(calendars[period], calendars[period] + columns);
    }
  }
  ~CalendarCopy() {
    for (std::size_t period = 0; period < copy_.size(); ++period) {
      std::ranges::copy(copy_[period], calendars_[period]);
    }
  }
  CalendarCopy(const CalendarCopy&) = delete;
  CalendarCopy& operator=(const CalendarCopy&) = delete;

 private:
  float** calendars_;
  std::vector<std::vector<float>> copy_;
};

}  // namespace
}  // namespace planning

const char tarvusFileVersion[] = "7.3.47.0";
const int32_t tarvusPlansProgress = 1;

int32_t CALLOMC(double* params, double** /*ugparams*/, int32_t* control_block, double** tasks,
                int32_t** operations, int32_t** resources, float** calendars, double** results,
                double** mats_reqd, int32_t** /*reserved_matrix*/, double** stocks, int32_t** links,
                intptr_t /*reserved_count*/, double** stockinfos, double** coverage_list,
                planning::ProgressCallback progress_callback) {
  using namespace planning;
  try {
    fixParameters(params);
    // Declared before the engine, so it is destroyed after it: the calendars are put back last,
    // and on an exception too.
    const CalendarCopy copy(params, calendars);
    Engine engine(params, tasks, operations, resources, calendars, results, mats_reqd, stocks,
                  links, stockinfos, coverage_list, progress_callback);
    begin(engine);
    planTasks(engine, control_block);
    std::ranges::copy(engine.columnLoads, engine.calendars[0]);
  } catch (...) {
    // No exception may leave through the entry function. The return value is 0 either way, so the
    // failure shows in this flag.
    params[Param::abort] = 1;
  }
  return 0;
}
