// How loading, scheduling and selecting grow with the number of activities and links.

#include <cstdlib>
#include <memory>

#include "app/model/chart/update_suspension.h"
#include "app/model/document/scheduling.h"
#include "app/model/links/chart_links.h"
#include "app/model/records/records.h"
#include "bench/growth.h"
#include "support/app/chart_fixture.h"

namespace {

using namespace app;
using Plan = std::shared_ptr<support::ChartFixture>;

constexpr int kRuns = 3;

// In minutes, so that a long chain stays within the engine's time.
constexpr TextView kInMinutes = u"[ProjectData]\nTimeUnit=YC_MINUTE\n";
constexpr TextView kScheduledAutomatically =
    u"[ProjectData]\nTimeUnit=YC_MINUTE\n[BarMenuItems]\nAutoSchedule=YES\n";

Plan open(TextView changes) { return std::make_shared<support::ChartFixture>(changes); }

// Each activity follows the one before it; every tenth is a milestone.
void loadChain(support::ChartFixture& plan, int n) {
  for (int i = 0; i < n; ++i) {
    // Starts run from 1 to 60 and begin again. Task 70 starts and ends at 11, a milestone, while
    // task 71 goes from 12 to 14.
    const int start = 1 + i % 60;
    plan.addNode(support::Task{toText(i), start, start + (i % 10 == 0 ? 0 : 2)});
  }
  // One chain through all tasks, n - 1 links, added when both ends of each are there.
  for (int i = 1; i < n; ++i) plan.addLink(toText(i - 1), toText(i));
  plan.endLoading();
}

Plan chainOf(int n, TextView changes = {}) {
  const Plan plan = open(changes);
  loadChain(*plan, n);
  return plan;
}

auto loading(int n) {
  // The plan is opened while preparing, so the work is the loading alone.
  return [n, plan = open({})] { loadChain(*plan, n); };
}

auto loadingFilteredAndScheduled(int n) {
  const Plan plan = open(kScheduledAutomatically);
  // Set before any task is loaded, so that the filter, like the scheduling from the configuration,
  // applies during the load.
  plan->chart().setDataFilter(u"Tasks");
  return [n, plan] { loadChain(*plan, n); };
}

auto scheduling(int n) {
  return [plan = chainOf(n, kInMinutes)] {
    plan->project().scheduling().scheduleProject({.force = true, .start = plan->seconds(1)});
  };
}

auto selectingAlongLinks(int n) {
  return [plan = chainOf(n)] {
    // Task 0 heads the chain, so its successors are all the others. It has to be selected first,
    // as the next call starts from what is selected.
    plan->chart().selection().selectNode(plan->node(u"0"));
    plan->chart().links().selection().selectConnectedNodes(LinkSelection::Direction::successors);
  };
}

auto deletingLinks(int n) {
  return [plan = chainOf(n, kScheduledAutomatically)] {
    Records& records = plan->project().records();
    // All n - 1 deletions happen in one suspension, so scheduling and display need not follow each
    // single link.
    plan->chart().updates().whileSuspended([&] {
      for (RyLink* const link : records.getAllLinks()) records.deleteLink(*link, false);
    });
  };
}

}  // namespace

int main(int argc, char** argv) {
  // An argument that is no number gives 0. Multiplying before halving keeps the half for an odd n:
  // 10,001 becomes 15,001.
  const int n = argc > 1 ? std::atoi(argv[1]) : 10'000;
  bench::growth("load activities with a link each", n * 3 / 2, loading, kRuns);
  bench::growth("the same, filtered and scheduled", n * 3 / 2, loadingFilteredAndScheduled, kRuns);
  bench::growth("schedule a chain", n, scheduling, kRuns);
  bench::growth("select all that follows", n, selectingAlongLinks, kRuns);
  bench::growth("delete all links, scheduled automatically", n, deletingLinks, kRuns);
}
