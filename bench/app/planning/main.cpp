// Resource scheduling from the records to the records, with the time of the engine apart. The
// adapter's time includes the new layout of the chart, in which each operation is a bar.

#include <memory>

#include "app/planning/engine/library.h"
#include "app/planning/resource_scheduler.h"
#include "bench/growth.h"
#include "control/gantt/session.h"
#include "support/control/workshop.h"

namespace {

using namespace app::RyResourceScheduler;
using std::to_string;
using support::Workshop;

// Written by callTimed and read by timeOfRun right after the run. It is global because a plain
// function put into the library's entry cannot carry captured state.
double engineSeconds = 0;

// Assigning this template to the entry picks the instance that fits the entry's signature, so the
// arguments need not be spelled out here. It passes them on to the installed engine and times that
// call alone.
template <class... Arguments>
int32_t callTimed(Arguments... arguments) {
  engineSeconds = bench::secondsOf([&] { installedEngineLibrary().entry(arguments...); });
  return 0;
}

struct Seconds {
  double adapter;
  double engine;
};

Seconds timeOfRun(Workshop& shop) {
  // Only this copy gets the timed entry. callTimed fetches the installed library anew and so
  // reaches the real entry instead of calling itself.
  EngineLibrary engine = installedEngineLibrary();
  engine.entry = callTimed;
  const double all = bench::secondsOf([&] {
    gantt::detail::call(shop.chart, [&](auto& control) { return run(control.chart(), engine); });
  });
  // The engine runs inside the measured call, so its share is taken off: 50 ms in all with 30 ms
  // in the engine leave 20 ms for the adapter.
  return {all - engineSeconds, engineSeconds};
}

struct Case {
  std::string records;
  int days = 365;
};

// The first run makes the assignments that name members; the best of three more counts.
void showGrowth(const char* name, int n, Case (*make)(int)) {
  // Holds the times for n and for 2n. Their ratio, printed last, is about 2 for linear growth and
  // about 4 for quadratic growth.
  Seconds best[2];
  for (const int factor : {1, 2}) {
    const Case work = make(factor * n);
    Workshop shop(work.records, "[ResourceScheduling]\nVersion=2\n");
    for (const char* const field : {"Duration", "TaskStart", "TaskEnd", "TaskDuration"})
      shop.use(field);
    // The horizon grows with the case: 5,000 tasks of three operations get 500 days, and 10,000
    // get 1,000.
    shop.scheduler.SetPlanningEndDate(support::june(1 + work.days));
    Seconds& seconds = best[factor - 1] = timeOfRun(shop);
    for (int run = 0; run < 3; ++run) {
      const Seconds again = timeOfRun(shop);
      // Run 0 replaces the time of the first run. The two minima are taken separately, so the
      // adapter's and the engine's may come from different runs.
      seconds = run == 0 ? again
                         : Seconds{std::min(seconds.adapter, again.adapter),
                                   std::min(seconds.engine, again.engine)};
    }
    std::printf("%-40s %7d  adapter %9.1f ms  engine %8.1f ms", factor == 1 ? name : "", factor * n,
                1e3 * seconds.adapter, 1e3 * seconds.engine);
    if (factor == 1) std::printf("\n");
  }
  std::printf("  x %.2f  x %.2f\n", best[1].adapter / best[0].adapter,
              best[1].engine / best[0].engine);
  // Shows the finished line at once, even when the output goes to a file and the next case takes
  // long.
  std::fflush(stdout);
}

// Operations are numbered 3 * task + step and spread over 100 machines: step 2 of task 1 is
// operation 5 on M69. Eleven tasks are released a day, so the last of 5,000 has release 455,
// within the 500 days.
Case tasksOfThreeOperations(int n) {
  Case work{.records = {}, .days = n / 10};
  for (int task = 0; task < n; ++task) {
    for (int step = 0; step < 3; ++step) {
      work.records += "op " + to_string(3 * task + step) + " Task=" + to_string(task) +
                      " Load=1 On=M" + to_string((7 * task + 31 * step) % 100) +
                      " Release=" + to_string(1 + task / 11) + ";";
    }
  }
  return work;
}

// Nothing in it takes time, so that it fits into any horizon.
Case chainOfLinks(int n) {
  Case work;
  // One operation more than there are links, since n links in a row join n + 1 operations.
  for (int task = 0; task <= n; ++task)
    work.records += "op " + to_string(task) + " On=M Load=1 Done=100;";
  for (int task = 0; task < n; ++task)
    work.records += "link " + to_string(task + 1) + " " + to_string(task) + ";";
  return work;
}

// The operations name the group and not a machine, so a member has to be chosen for each. Six are
// released a day: the last of 5,000 has release 834 of 1,000 days.
Case groupAssignments(int n) {
  Case work{.records = {}, .days = n / 5};
  for (int member = 0; member < 10; ++member)
    work.records += "machine M" + to_string(member) + " Group=G;";
  for (int task = 0; task < n; ++task) {
    work.records +=
        "op " + to_string(task) + " On=G Load=1 Release=" + to_string(1 + task / 6) + ";";
  }
  return work;
}

// The 200 resources stay the same while the horizon and the load grow: 2,190 steps give a load of
// 1,095 each.
Case resourcesWithCalendars(int steps) {
  Case work{.records = {}, .days = steps};
  for (int resource = 0; resource < 200; ++resource) {
    const std::string id = to_string(resource);
    work.records += "machine M" + id + " Calendar=Weekdays; op " + id + " On=M" + id +
                    " Load=" + to_string(steps / 2) + ";";
  }
  return work;
}

// The 100 tasks stay the same too, so that growth comes from the length of the horizon alone.
Case missingMaterial(int steps) {
  Case work{"material Oil Curve=1:0;", steps};
  for (int task = 0; task < 100; ++task) {
    work.records +=
        "op " + to_string(task) + " On=M Load=1; needs " + to_string(task) + " Oil Amount=1;";
  }
  return work;
}

}  // namespace

int main() {
  showGrowth("tasks of three operations", 5'000, tasksOfThreeOperations);
  showGrowth("links in a chain", 25'000, chainOfLinks);
  showGrowth("assignments to a group, again", 5'000, groupAssignments);
  showGrowth("steps, for 200 resources", 2'190, resourcesWithCalendars);
  showGrowth("steps, for 100 tasks without material", 4'380, missingMaterial);
}
