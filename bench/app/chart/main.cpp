// How the work of a document and its Gantt chart grows with the number of activities. With an
// argument, only the cases that have it in their names.

#include <cstdio>
#include <memory>
#include <string_view>

#include "app/grouping/rows/bar_row.h"
#include "app/grouping/rows/filtered_collection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/scheduling.h"
#include "bench/growth.h"
#include "support/app/chart_fixture.h"

namespace {

using namespace app;
using support::ChartFixture;
using support::Task;
using Plan = std::shared_ptr<ChartFixture>;

// Stays empty without an argument; an empty text is found in every name, so all cases run.
std::string_view wanted;

// Passes 1 for the runs, since most works here use up what was prepared: filling a plan twice
// would add the same IDs again.
template <class Prepare>
void measure(const char* name, int n, const Prepare& prepare, int operations = 0) {
  if (std::string_view(name).find(wanted) != wanted.npos)
    bench::growth(name, n, prepare, 1, operations);
}

// Spreads the tasks in a fixed way, the same in each run. Index 30 starts at 1 + 210 % 80 = 51,
// ends at 52 and is named "Task 7409". Names repeat only after 10,007 tasks, out of order, so that
// sorting has work to do. The product with 7919 fits an int up to index 271,181.
Task taskOf(int index) {
  const int start = 1 + index * 7 % 80;
  return {toText(index), start, start + 1 + index % 5, u"Task " + toText(index * 7919 % 10007),
          index % 101};
}

// Each activity follows the one before it, but for the first of each chain.
void fill(ChartFixture& plan, int count, int chainLength) {
  // All nodes go in before the links, which name them by ID.
  for (int i = 0; i < count; ++i) plan.addNode(taskOf(i));
  for (int i = 1; i < count; ++i) {
    // With a chainLength of 20, tasks 0 to 19 form a chain and 20 starts the next. A length of
    // count gives one single chain, and 1 gives no links at all.
    if (i % chainLength != 0) plan.addLink(toText(i - 1), toText(i));
  }
  plan.endLoading();
}

Plan filled(int count, int chainLength = 20, TextView changes = {}) {
  const Plan plan = std::make_shared<ChartFixture>(changes);
  fill(*plan, count, chainLength);
  return plan;
}

void measureLoading() {
  measure("load, with a link each", 30000, [](int n) {
    return [n, plan = std::make_shared<ChartFixture>()] { fill(*plan, n, 20); };
  });
  measure("load, filtered and scheduled", 30000, [](int n) {
    const Plan plan = std::make_shared<ChartFixture>(
        u"[Filter_3]\nFilterName=Long\nCondition=[4]>2\nTable=Maindata");
    // Filter and scheduling are set on the empty chart, so they are in force while the work fills
    // it.
    plan->chart().setDataFilter(u"Long");
    plan->project().scheduling().setAutoSchedule(true);
    return [n, plan] { fill(*plan, n, 20); };
  });
  measure("load, packed into rows", 10000, [](int n) {
    const Plan plan = std::make_shared<ChartFixture>(
        u"[LayoutAttributes]\nBarInitialPositioning=RY_BP_OPTIMIZED_FROMTOP");
    return [n, plan] { fill(*plan, n, 1); };
  });
}

void measureRuns() {
  measure("schedule a chain", 10000, [](int n) {
    return [plan = filled(n, n, u"[ProjectData]\nTimeUnit=YC_HOUR")] {
      plan->project().scheduling().scheduleProject({.force = true, .start = plan->seconds(1)});
    };
  });
  measure("sort by name", 30000,
          [](int n) { return [plan = filled(n)] { sortNodes(plan->chart(), u"1/A"); }; });
  measure("delete every second, then end", 20000, [](int n) {
    // Mutable, because the work gives up its plan at the end to include the closing of the
    // document; it can be called only once.
    return [n, plan = filled(n)]() mutable {
      plan->chart().updates().whileSuspended([&] {
        for (int i = 0; i < n; i += 2) plan->deleteNode(toText(i));
      });
      plan.reset();
    };
  });
}

void measureSingleChanges() {
  constexpr int kChanges = 200;
  const auto change = [](int n) {
    const Plan plan = filled(n);
    // The engine indexes its tables when the first object leaves them.
    plan->updateNode(taskOf(0));
    return [n, plan] {
      for (int i = 0; i < kChanges; ++i) {
        // Steps of 4999 scatter the changes: among 35,000 tasks they hit 0, 4999, 9998 and so on.
        // Each end moves one past its loaded value, so every update changes something.
        Task task = taskOf(i * 4999 % n);
        ++task.end;
        plan->updateNode(task);
      }
    };
  };
  measure("200 single changes, small chart", 500, change, kChanges);
  measure("200 single changes, large chart", 35000, change, kChanges);
}

void measureParts() {
  // Every bar spans 1 to 9, so no row can take two of them and n bars need n rows.
  measure("pack bars that all overlap", 50000, [](int n) {
    return [bars = std::vector<DateSpan>(n, {1, 9})] { packIntoRows(bars); };
  });
  measure("refusals in a full row", 50000, [](int n) {
    std::vector<DateSpan> bars;
    // The spans 0 to 2, 2 to 4, 4 to 6 fill the row without a gap, so each bar tried again finds
    // its place taken.
    for (uint32_t i = 0; i < uint32_t(n); ++i) bars.push_back({2 * i, 2 * i + 2});
    return [bars, row = RyBarRow(bars)]() mutable {
      for (const DateSpan bar : bars) row.tryPlace(bar);
    };
  });
  measure("fill and empty a collection", 20000, [](int n) {
    const Plan plan = filled(n, 1);
    // The nodes are plain pointers into the plan, so the closure keeps the plan as well.
    return [plan, nodes = plan->chart().nodes().getAllNodes()] {
      RyFilteredDCUserCollection collection;
      for (const RyLogicNode* const node : nodes) collection.addDCUser(*node);
      for (const RyLogicNode* const node : nodes) collection.removeDCUser(*node);
    };
  });
}

}  // namespace

int main(int count, char** arguments) {
  // Line buffering shows each result as soon as it is printed, also when the output goes to a
  // pipe.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  if (count > 1) wanted = arguments[1];
  measureLoading();
  measureRuns();
  measureSingleChanges();
  measureParts();
}
