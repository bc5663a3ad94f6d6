// How the work on groups grows. With an argument, only the cases whose names contain it.
#include <memory>
#include <random>
#include <string>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/outline_moves.h"
#include "app/model/chart/update_suspension.h"
#include "bench/growth.h"
#include "support/app/grouped_plan.h"

namespace {

using namespace app;
using support::GroupedPlan;
using support::Job;

constexpr int kNodes = 10000;
constexpr int kChanges = 1000;

struct Shape {
  std::string name;
  GroupedPlan::Grouping grouping;
  int nodesPerGroup;
};

// kCases refers to these by position, so a new shape belongs at the end. INT32_MAX puts every node
// into group 0, because groupOf divides by it.
const Shape kShapes[] = {
    {"one group", GroupedPlan::Grouping::byFields, INT32_MAX},
    {"n/5 groups", GroupedPlan::Grouping::byFields, 5},
    {"outline", GroupedPlan::Grouping::outline, 5},
    {"related tables", GroupedPlan::Grouping::byRecords, 5},
};

class Plan : public GroupedPlan {
 public:
  Plan(const Shape& shape, int nodes)
      : GroupedPlan(shape.grouping), shape_(shape), nodes_(nodes) {}

  void loadAll() {
    if (shape_.grouping == Grouping::byRecords) {
      addProject("P", "P");
      // Phases and their project come before the nodes that refer to them. The upper bound is
      // included for a last group that is not full: 10,003 nodes need phase 2000, while for 10,000
      // it stays empty.
      for (int phase = 0; phase <= nodes_ / shape_.nodesPerGroup; ++phase) {
        addPhase(std::to_string(phase), std::to_string(phase), "P");
      }
    }
    for (int number = 0; number < nodes_; ++number) addNode(jobIn(number, groupOf(number)));
    endLoading();
  }

  void collapseAndExpandAll() {
    collapseAllGroups(groups());
    expandAllGroups(groups());
  }

  void ungroupAndGroup() {
    // The inner call turns grouping off, and the state it returns goes to the outer call, which
    // turns it on again.
    chart().switchGroupingState(chart().switchGroupingState(RyBarGroupingState::none));
  }

  void changeDates() {
    for (int change = 0; change < kChanges; ++change) {
      // Drawn once and used for both arguments, so the node keeps its group and only its dates are
      // drawn anew.
      const int number = anyNode();
      updateNode(jobIn(number, groupOf(number)));
    }
  }

  void changeGroups() {
    const auto changeAll = [&] {
      // Node and group come from separate draws, so a node mostly lands in another group. All the
      // changes share one suspension.
      for (int change = 0; change < kChanges; ++change)
        updateNode(jobIn(anyNode(), groupOf(anyNode())));
    };
    chart().updates().whileSuspended(changeAll, Hold::updatesOnly);
  }

  void collapseSome() {
    for (int change = 0; change < kChanges; ++change) {
      RyBarGroup& group = *groups().getMappedGroupForNode(&job(std::to_string(anyNode())));
      // Turns the state round, so a group drawn twice is collapsed and then expanded.
      collapseExpandGroup(groups(), group, !group.isCollapsed());
    }
  }

  // The last child of a group goes below the one before it, and comes back.
  void indentSome() {
    // Steps by two because each pass makes two changes, which keeps the total at kChanges.
    for (int change = 0; change < kChanges; change += 2) {
      // Node 12 lies in group 2, whose last child is (2 + 1) * 5 - 1 = 14. This needs full groups,
      // so the number of nodes must be a multiple of nodesPerGroup.
      RyLogicNode& node = job(std::to_string((groupOf(anyNode()) + 1) * shape_.nodesPerGroup - 1));
      outlineIndent(groups(), node);
      outlineOutdent(groups(), node);
    }
  }

 private:
  int anyNode() { return static_cast<int>(random_() % nodes_); }
  int groupOf(int number) const { return number / shape_.nodesPerGroup; }

  // Node 12 in group 2 gets the code "3.2"; node 10, the first of that group, gets just "3" and so
  // stands above the others in the outline. Starts run from 1 to 80.
  Job jobIn(int number, int group) {
    const int start = 1 + static_cast<int>(random_() % 80);
    const int place = number % shape_.nodesPerGroup;
    return {.id = std::to_string(number),
            .department = std::to_string(group),
            .start = start,
            .end = start + 5,
            .code = std::to_string(group + 1) + (place ? "." + std::to_string(place) : ""),
            .phase = std::to_string(group)};
  }

  // Only a reference, so the shape must outlive the plan, as the entries of kShapes do.
  const Shape& shape_;
  int nodes_;
  // A fixed seed gives every plan the same sequence of draws, so that results can be compared.
  std::mt19937 random_{1};
};

struct Case {
  std::string name;
  void (Plan::*work)();
  int operations;  // 0: as many as there are nodes
  std::vector<int> shapes;
};

const Case kCases[] = {
    {"load", &Plan::loadAll, 0, {0, 1, 2, 3}},
    {"collapse, expand all", &Plan::collapseAndExpandAll, 0, {0, 1, 2, 3}},
    {"ungroup, group", &Plan::ungroupAndGroup, 0, {0, 1, 2, 3}},
    {"change dates", &Plan::changeDates, kChanges, {0, 1, 2}},
    {"change groups", &Plan::changeGroups, kChanges, {1, 3}},
    {"collapse one", &Plan::collapseSome, kChanges, {1, 2}},
    {"indent, outdent", &Plan::indentSome, kChanges, {2}},
};

void measure(const std::string& name, const Case& what, const Shape& shape) {
  const auto prepare = [&](int nodes) {
    const auto plan = std::make_shared<Plan>(shape, nodes);
    // Loading is left out where it is itself the work to be measured.
    if (what.work != &Plan::loadAll) plan->loadAll();
    // The first edit of an outline numbers all of it, and the first allocations sort the heap.
    if (what.operations > 0) (*plan.*what.work)();
    return [plan, &what] { (*plan.*what.work)(); };
  };
  bench::growth(name.c_str(), kNodes, prepare, 1, what.operations);
  std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
  for (const Case& what : kCases) {
    for (const int shape : what.shapes) {
      const std::string name = what.name + ", " + kShapes[shape].name;
      // The argument is looked for in the joined name, so "outline" selects every case that runs
      // on that shape.
      if (argc < 2 || name.find(argv[1]) != name.npos) measure(name, what, kShapes[shape]);
    }
  }
}
