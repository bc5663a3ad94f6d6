/*
 * Plans one chart from start to end and says how that went. Both run() functions differ only in
 * where the engine library comes from; runAlone() refuses a chart that this thread is already
 * planning, and schedule() takes the steps in turn. These read the records into a Problem and its
 * arrays, call the engine, derive the outcome and write it back. Nothing is written before the
 * warnings about the input have been raised and accepted.
 */
#include "app/planning/resource_scheduler.h"

#include "app/data/record.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/planning/dump/debug_files.h"
#include "app/planning/engine/call.h"
#include "app/planning/input/reading.h"
#include "app/planning/results/reasons.h"
#include "app/planning/results/record_changes.h"
#include "app/settings/parameters.h"

namespace app::RyResourceScheduler {
namespace {

// A handler may plan another chart while the first one waits, but not the same.
struct Run {
  const RyBarChart* chart;
  const Run* outer;
};
thread_local const Run* innermostRun = nullptr;

bool isRunning(const RyBarChart& chart) {
  // The runs of a thread form a chain from the innermost outwards. If a handler in the run of
  // chart A plans B, the chain is B, A, and both count as running.
  const Run* run = innermostRun;
  while (run && run->chart != &chart) run = run->outer;
  return run != nullptr;
}

struct Input {
  Problem problem;
  EngineArrays arrays;
};

Input readInput(Context& context, DebugFiles& debugFiles) {
  const QuietErrors quiet(*context.project.getClient());
  Input input{context.usesTables() ? readTables(context) : readNodes(context), {}};
  keepResources(context, input.problem);
  readLinks(context, input.problem);
  orderTasks(context, input.problem);
  // The arrays come last, since they need the links and the final order of the tasks.
  input.arrays = buildArrays(context, input.problem);
  debugFiles.describeInput(input.problem, input.arrays);
  // The tasks, jobs and operations point to each other. Moving a list keeps its elements where
  // they are, so those pointers outlast the return.
  return input;
}

std::vector<GroupResult> writeBackResults(Context& context, const Input& input,
                                          const Reports& reports, const Outcome& outcome,
                                          RecordChanges& changes) {
  return context.chart.updates().whileSuspended([&] {
    writeResultCurves(context, input.problem, input.arrays, reports);
    context.project.getParameterData()
        .changeResSchedSettings()[Setting::resultProcessingStepCount] =
        context.has(Field::taskResultProcessingStep) ? reports.turnCount : 0;

    OperationResults operations(context, input.problem, changes);
    // The order matters: write() takes the earlier assignments that it uses again out of the
    // leftovers, and dropEarlierResults() then clears away the rest.
    operations.write(outcome);
    writeTaskResults(context, input.problem, outcome, reports, changes);
    operations.dropEarlierResults();

    context.project.setModified(true);
    relayoutAllNodes(context.chart);
    return operations.groupResults();
  });
}

bool warnOfWhatIsLeft(Context& context, const Input& input, const Reports& reports,
                      const Outcome& outcome) {
  const Problem& problem = input.problem;
  for (const Task& task : problem.tasks) {
    if (context.usesTables() && reports.isBeyondLimit[task.row]) {
      context.warnings.add(Warning::demandBeyondLimit, task.job->record.get());
    }
  }
  explainUnplanned(context, problem, input.arrays, reports, outcome);
  return context.warnings.raise();
}

// Whether all is planned.
bool schedule(RyBarChart& chart, const EngineLibrary& engine) {
  Context context(chart, engine);
  DebugFiles debugFiles(context);
  Input input = readInput(context, debugFiles);
  if (!context.warnings.raise()) return false;
  checkArrays(input.arrays);

  const Reports reports = runEngine(context, input.arrays, debugFiles.beginScheduling());
  debugFiles.endScheduling();
  const Outcome outcome = deriveOutcome(context, input.problem, input.arrays, reports);

  RecordChanges changes(context);
  const auto groupResults = writeBackResults(context, input, reports, outcome, changes);
  // The results are already written here. A stop at these warnings only makes the run count as
  // failed, so the answer is kept while the changes are told and the debug files finished.
  const bool goesOn = warnOfWhatIsLeft(context, input, reports, outcome);
  debugFiles.appendDebugResults(input.arrays, groupResults);
  changes.tell();
  debugFiles.finish(reports);
  return goesOn && !reports.wasStopped && outcome.isComplete();
}

ScheduleResult runAlone(RyBarChart& chart, const auto& findEngine) {
  if (isRunning(chart)) return {ScheduleResultEnum::alreadyRunning};
  const Run run{&chart, innermostRun};
  // `run` is declared first and so outlives `running`: the chain doesn't point to a Run that is
  // gone.
  const Restore running(innermostRun, &run);
  try {
    // The engine is looked for inside the `try`, so that a ScheduleResult thrown on the way
    // becomes the result. Other exceptions pass on.
    return {schedule(chart, findEngine()) ? ScheduleResultEnum::scheduled
                                          : ScheduleResultEnum::failed};
  } catch (const ScheduleResult& result) {
    return result;
  }
}

}  // namespace

ScheduleResult run(RyBarChart& chart) { return runAlone(chart, installedEngineLibrary); }

ScheduleResult run(RyBarChart& chart, const EngineLibrary& engine) {
  // Without the return type, the lambda would return a copy of the library.
  return runAlone(chart, [&]() -> const EngineLibrary& { return engine; });
}

}  // namespace app::RyResourceScheduler
