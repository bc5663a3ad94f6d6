#include <algorithm>
#include <cstdio>
#include <memory>
#include <random>

#include "bench/growth.h"
#include "tests/planning-engine/workshop.h"

using namespace planning;

namespace {

// Many small orders: the releases are spread over all periods, so that the search for a free one
// stays short. Each third operation of a task waits for the two before it, and each task for one
// that is released some periods earlier.
std::shared_ptr<Workshop> busyWorkshop(int tasks, bool reportsTogether) {
  constexpr int resources = 200;
  constexpr int operationsPerTask = 3;
  constexpr int distance = 60;  // between linked tasks
  const int periods = tasks / 10;
  auto shop = std::make_shared<Workshop>(Workshop::Sizes{.tasks = tasks,
                                                         .operations = operationsPerTask * tasks,
                                                         .resources = resources,
                                                         .periods = periods,
                                                         .links = tasks});
  for (int task = 1; task <= tasks; ++task) {
    shop->tasks[task][TaskColumn::earliest] = 1 + task / 11;
    shop->tasks[task][TaskColumn::priority] = tasks - task;
    for (int operation = 0; operation < operationsPerTask; ++operation) {
      shop->add(task, 1 + (task * 7 + operation * 31) % resources, 60 + 10 * operation);
    }
    if (task > distance) shop->link(task - distance, task);
  }
  shop->params[Param::taskOrder] = 1;
  shop->params[Param::linkMode] = 2;
  shop->params[Param::startInUsedPeriods] = 1;
  shop->params[Param::reportTogether] = reportsTogether;
  return shop;
}

// No task finds room, on any resource of its group, though there is always some time left.
std::shared_ptr<Workshop> fullHouse(int tasks) {
  constexpr int resources = 10;
  constexpr int group = 1;
  auto shop = std::make_shared<Workshop>(Workshop::Sizes{
      .tasks = tasks, .operations = tasks, .resources = resources, .periods = 1000});
  for (int resource = 1; resource <= resources; ++resource) {
    shop->resources[resource][ResourceColumn::group] = group;
  }
  for (int task = 1; task <= tasks; ++task) {
    shop->add(task, 0, 1'000'000)[OperationColumn::group] = group;
  }
  shop->params[Param::strategy] = Strategy::firstAvailable;
  return shop;
}

// All that is assembled is due on the same day, and shares its parts with the next one. Too few
// parts can be made: each time that one has no room, others have to go.
std::shared_ptr<Workshop> sharedParts(int assemblies) {
  constexpr int periods = 250;
  const int capacity = 100 * assemblies / periods;
  auto shop = std::make_shared<Workshop>(Workshop::Sizes{.tasks = 2 * assemblies,
                                                         .operations = 2 * assemblies,
                                                         .resources = 2,
                                                         .periods = periods,
                                                         .links = 2 * assemblies});
  for (int assembly = 1; assembly <= assemblies; ++assembly) {
    const int part = assemblies + assembly;
    shop->add(assembly, 1, 100);
    shop->add(part, 2, 150);
    shop->link(part, assembly);
    if (assembly > 1) shop->link(part, assembly - 1);
  }
  for (int task = 1; task <= 2 * assemblies; ++task) {
    shop->tasks[task][TaskColumn::direction] = TaskDirection::asLateAsPossible;
  }
  for (int period = 1; period <= periods; ++period) {
    shop->calendars[period][1] = shop->calendars[period][2] = static_cast<float>(capacity);
  }
  shop->params[Param::periodCapacity] = capacity;
  shop->params[Param::linkMode] = 2;
  shop->params[Param::startInUsedPeriods] = 1;
  return shop;
}

// Links join all orders, which are due within a few weeks: not all fit.
std::shared_ptr<Workshop> denseNet(int orders) {
  constexpr int periods = 90;
  constexpr int firstDue = 20;
  constexpr int mostBetween = 60;  // linked ones
  const int resources = orders / 15;
  auto shop = std::make_shared<Workshop>(Workshop::Sizes{.tasks = orders,
                                                         .operations = 2 * orders,
                                                         .resources = resources,
                                                         .periods = periods,
                                                         .links = 2 * orders});
  std::mt19937 random(1);
  const auto pick = [&](int count) { return static_cast<int>(random() % count); };
  for (int order = 1; order <= orders; ++order) {
    shop->tasks[order][TaskColumn::direction] = TaskDirection::asLateAsPossible;
    shop->tasks[order][TaskColumn::latest] = firstDue + pick(periods - firstDue);
    for (int i = 0; i < 2; ++i) {
      shop->add(order, 1 + pick(resources), 100 * (1 + pick(5)));
      if (order > 1) shop->link(order, order - 1 - pick(std::min(order - 1, mostBetween)));
    }
  }
  shop->params[Param::linkMode] = 2;
  return shop;
}

auto plan(const std::shared_ptr<Workshop>& shop) {
  shop->keepsMessages = false;
  return [shop] { shop->plan(); };
}

}  // namespace

int main() {
  const double single = bench::growth("tasks of three operations, with links", 10'000,
                                      [](int n) { return plan(busyWorkshop(n, false)); });
  const double together = bench::growth("the same, one report for each task", 10'000,
                                        [](int n) { return plan(busyWorkshop(n, true)); });
  std::printf("%-44s %37s  x %.2f\n", "  against single reports", "", together / single);
  bench::growth("tasks without room, ten resources each", 2'500,
                [](int n) { return plan(fullHouse(n)); });
  bench::growth("assemblies that share too few parts", 1'000,
                [](int n) { return plan(sharedParts(n)); });
  bench::growth("orders just in time in a dense net", 1'000,
                [](int n) { return plan(denseNet(n)); });
}
