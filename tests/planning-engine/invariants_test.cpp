/*
 * Plans 300 random workshops and checks rules that have to hold for whatever was drawn, instead of
 * fixed bookings. The same seed builds a workshop twice: one copy is planned, and what its reports
 * say is taken off the calendars and stock of the other, until both have to agree. The bookings
 * read on the way, kept as shares of a period by operation, then serve to check loads, order,
 * waiting times and date limits within tasks and between linked ones. So the reports have to be
 * read before the tasks are checked.
 */
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "planning-engine/numbers.h"
#include "workshop.h"

namespace planning {
namespace {

constexpr int highestCapacity = 200;
// % binds closer than >>, so resources 1 to 5 get 100, 50, 200, 100 and 50. The checks divide by
// this to turn loads into shares.
constexpr int capacityOf(int resource) { return highestCapacity >> resource % 3; }
constexpr int groups = 2;
constexpr double tolerance = 0.01;  // capacities are floats, and reports cut loads

// A workshop with work of all kinds, planned in one direction, as busy as it can be.
class RandomWorkshop {
 public:
  explicit RandomWorkshop(unsigned seed) : random_(seed) {
    const int tasks = shop.sizes.tasks;
    for (int resource = 1; resource <= shop.sizes.resources; ++resource) {
      shop.resources[resource][ResourceColumn::group] = 1 + resource % groups;
      shop.resources[resource][ResourceColumn::efficiency] = pick(30, 130);
      for (int period = 1; period <= shop.sizes.periods; ++period) {
        shop.calendars[period][resource] = pick(0, 3) == 0 ? 0 : capacityOf(resource);
      }
    }
    const int direction = pick(1, 2);
    for (int task = 1; task <= tasks; ++task) {
      shop.tasks[task][TaskColumn::direction] = direction;
      shop.tasks[task][TaskColumn::quantity] = pick(1, 3);
      shop.tasks[task][TaskColumn::earliest] = pick(1, 10);
      shop.tasks[task][TaskColumn::latest] = pick(15, shop.sizes.periods);
      // Predecessors come first in a forward plan, and last in a backward one.
      shop.tasks[task][TaskColumn::priority] = direction == 1 ? tasks - task : task;
      // The predecessor has the lower number, so links can't form a circle, and one at most for
      // each task from 3 on fits into 12 rows.
      if (task > 2 && pick(0, 1) == 0) shop.link(pick(1, task - 1), task);
      for (int operation = 0; operation < operationsOfTask; ++operation) addOperation(task);
    }
    const auto flip = [this](std::initializer_list<int> params) {
      for (const int param : params) shop.params[param] = pick(0, 1);
    };
    flip({Param::startInUsedPeriods, Param::interruptions, Param::postTimes, Param::retry,
          Param::linkOffset, Param::gapRules, Param::locks});
    shop.params[Param::periodCapacity] = highestCapacity;
    shop.params[Param::taskOrder] = 1;
    shop.params[Param::linkMode] = 2;
    shop.params[Param::strategy] = pick(0, 7);
    shop.params[Param::materials] = 1;
    shop.params[Param::shortageRules] = 2;
    shop.stockInfos[1][StockInfoColumn::shortageRule] = pick(0, 2);
    shop.stocks[0][1] = pick(0, 5);
    for (int period = 1; period <= shop.sizes.periods; ++period)
      shop.stocks[period][1] = pick(0, 3);
  }

  Workshop shop{{.tasks = 12,
                 .operations = 12 * operationsOfTask,
                 .resources = 5,
                 .periods = 30,
                 .links = 12,
                 .materials = 1}};

 private:
  static constexpr int operationsOfTask = 3;

  int pick(int lowest, int highest) {
    // The seed fixes the draws, which makes two workshops alike. The standard leaves open how a
    // distribution maps them, so another library may build other workshops from the same seed.
    return std::uniform_int_distribution(lowest, highest)(random_);
  }

  void addOperation(int task) {
    const bool isFixed = pick(0, 1) == 0;
    int32_t* const operation =
        shop.add(task, isFixed ? pick(1, shop.sizes.resources) : 0, pick(0, 3) * pick(1, 90));
    operation[OperationColumn::group] = pick(1, groups);
    operation[OperationColumn::postTime] = pick(0, 2) * 120;
    operation[OperationColumn::startOffset] = pick(0, 2) * pick(0, 1);
    operation[OperationColumn::longestInterruption] = pick(0, 3);
    operation[OperationColumn::longestGap] = pick(1, 9);
    operation[OperationColumn::overlap] = std::max(pick(-5, 2), -1) * pick(0, 1);
    if (shop.tasks[task][TaskColumn::direction] == 1 && pick(0, 9) == 0) {
      operation[OperationColumn::startLock] = pick(5, 20);
      operation[OperationColumn::hasAppointment] = pick(0, 1);
    }
    const int row = operation[OperationColumn::key];
    shop.requirements[row][1] = pick(0, 1);
    shop.requirements[row][2] = pick(1, 2);
  }

  std::mt19937 random_;
};

// What an operation, or a whole task, uses of each period: 1 is all that the resource can do.
using Work = std::map<int, double>;

// `later` starts `wait` periods behind the end of `earlier`, which may lie within a period.
void expectInOrder(const Work& earlier, const Work& later, int wait) {
  if (earlier.empty() || later.empty()) return;
  const auto& [end, lastPart] = *earlier.rbegin();
  const auto& [start, firstPart] = *later.begin();
  EXPECT_LE(end + wait, start);
  // If the later one starts as soon as it may, the shares must fit together: 0.6 and 0.4 pass, 0.6
  // and 0.5 fail. This holds with a wait too, as the part of the period at which the earlier one
  // ended still counts.
  EXPECT_LE(end + wait == start ? lastPart + firstPart : 0, 1 + tolerance);
}

// Operations of a task: `later` follows `earlier`, whose post time takes `wait` periods.
void expectInOrder(const Work& earlier, const Work& later, int wait, const int32_t* operation) {
  const int overlap = operation[OperationColumn::overlap];
  EXPECT_LE(earlier.begin()->first, later.begin()->first);
  // With a positive overlap both may run side by side as long as the later one doesn't end in an
  // earlier period. With a negative one, just the order of their starts is checked.
  if (overlap > 0) {
    EXPECT_LE(earlier.rbegin()->first, later.rbegin()->first);
  }
  if (overlap == 0) expectInOrder(earlier, later, wait);
}

// The bookings of the reports, by operation. They must explain what became of the capacity.
std::map<int, Work> readBookings(Workshop& before, Workshop& after) {
  std::map<int, Work> works;
  for (const auto& [code, words] : after.messages(Report::booking)) {
    const double load = words[5] / 10000.0;
    // Loads come in ten-thousandths: 505000 is 50.5, or 0.505 of a period on resource 1. Adding up
    // copes with several bookings of an operation in one period.
    works[words[6]][words[3]] += load / capacityOf(words[2]);
    // `before` was not planned, so its calendars less the reported loads must equal what the plan
    // left free. This changes it, and a pair of workshops can be read just once.
    before.calendars[words[3]][words[2]] -= static_cast<float>(load);
  }
  for (int resource = 1; resource <= after.sizes.resources; ++resource) {
    for (int period = 1; period <= after.sizes.periods; ++period) {
      const float free = after.calendars[period][resource];
      EXPECT_NEAR(free, before.calendars[period][resource], tolerance);
      EXPECT_GE(free, 0);
    }
  }
  return works;
}

// Reports cut quantities to thousandths.
void checkStock(Workshop& before, Workshop& after) {
  std::map<int, double> cut;  // at most, by period
  for (const auto& [code, words] : after.messages(Report::material)) {
    before.stocks[words[4]][1] -= words[8] / 1000.0;
    // Cutting loses less than 0.001 for each report, and 0.0011 leaves some room for rounding:
    // three reports in a period allow 0.0033.
    cut[words[4]] += 0.0011;
  }
  for (int period = 1; period <= after.sizes.periods; ++period) {
    EXPECT_NEAR(before.stocks[period][1], after.stocks[period][1], cut[period] + quantityTolerance);
    EXPECT_GE(after.stocks[period][1], 0);
  }
}

// Checks the operations of a task; returns the largest part that one of them uses of each period.
Work checkTask(Workshop& shop, int task, std::map<int, Work>& works) {
  Work busiest;
  // Points into `works` and stays valid while works[row] adds empty entries below, because a
  // std::map doesn't move its elements.
  const Work* before = nullptr;
  const int32_t* operationBefore = nullptr;  // also one without a load
  int wait = 0;
  for (int row = 1; row <= shop.sizes.operations; ++row) {
    const int32_t* const operation = shop.operations[row];
    if (operation[OperationColumn::task] != task) continue;
    double load = 0;
    for (const auto& [period, part] : works[row]) {
      load += part;
      busiest[period] = std::max(busiest[period], part);
    }
    const bool isPlanned = shop.status(task) == TaskStatus::planned;
    const int resource = operation[OperationColumn::bookedResource];
    load *= capacityOf(resource);
    const double efficiency = shop.resources[resource][ResourceColumn::efficiency];
    // A load of 90 for 2 items at an efficiency of 120 takes 150. A task that isn't planned must
    // have nothing booked.
    const double expected = operation[OperationColumn::itemLoad] *
                            shop.tasks[task][TaskColumn::quantity] * 100.0 / efficiency;
    EXPECT_NEAR(load, isPlanned ? expected : 0, tolerance);
    if (isPlanned && operationBefore != nullptr && shop.params[Param::gapRules] == 1) {
      const int gap =
          operation[OperationColumn::firstPeriod] - operationBefore[OperationColumn::lastPeriod];
      EXPECT_LE(gap, operation[OperationColumn::longestGap]);
    }
    // Set before the skip below: an operation without a load counts for the longest gap, but not
    // for order and waiting times, where `before` and `wait` still belong to the last one with a
    // load.
    operationBefore = operation;
    if (load == 0) continue;
    const int offset = operation[OperationColumn::startOffset];
    if (before != nullptr) expectInOrder(*before, works[row], wait + offset, operation);
    before = &works[row];
    const bool waits = shop.params[Param::postTimes] == 1;
    // Rounds up to whole periods: a post time of 120 gives (120 + 199) / 200 = 1, and 240 gives 2.
    wait =
        waits ? (operation[OperationColumn::postTime] + highestCapacity - 1) / highestCapacity : 0;
  }
  if (!busiest.empty()) {
    EXPECT_GE(busiest.begin()->first, shop.tasks[task][TaskColumn::earliest]);
    EXPECT_LE(busiest.rbegin()->first, shop.tasks[task][TaskColumn::latest]);
  }
  return busiest;
}

// The time that a planned task needs with its waiting times: first and last period.
std::pair<int, int> spanOf(Workshop& shop, int task) {
  std::pair span(shop.sizes.periods, 0);
  for (int row = 1; row <= shop.sizes.operations; ++row) {
    const int32_t* const operation = shop.operations[row];
    if (operation[OperationColumn::task] != task) continue;
    // The offset is waiting time in front of the operation and belongs to the task, so the span
    // may begin before the first booking.
    span.first = std::min(span.first, operation[OperationColumn::firstPeriod] -
                                          operation[OperationColumn::startOffset]);
    span.second = std::max(span.second, operation[OperationColumn::lastPeriod]);
  }
  return span;
}

TEST(Invariants, HoldInAnyWorkshop) {
  std::map<int, int> outcomes;
  for (unsigned seed = 1; seed <= 300 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    RandomWorkshop before(seed);
    RandomWorkshop after(seed);
    Workshop& shop = after.shop;
    shop.plan();
    std::map<int, Work> works = readBookings(before.shop, shop);
    checkStock(before.shop, shop);
    std::map<int, Work> tasks;
    for (int task = 1; task <= shop.sizes.tasks; ++task) {
      tasks[task] = checkTask(shop, task, works);
      ++outcomes[shop.status(task)];
    }
    for (int row = 1; row <= shop.sizes.links; ++row) {
      const Work& predecessor = tasks[shop.links[row][LinkColumn::predecessor]];
      const Work& successor = tasks[shop.links[row][LinkColumn::successor]];
      expectInOrder(predecessor, successor, 0);
      if (predecessor.empty() || successor.empty()) continue;
      const int end = spanOf(shop, shop.links[row][LinkColumn::predecessor]).second;
      const int start = spanOf(shop, shop.links[row][LinkColumn::successor]).first;
      EXPECT_LE(end + shop.params[Param::linkOffset], start);
    }
  }
  // Of 3600 results, enough must be plans and enough must be failures for want of materials, or
  // the checks above would have had little to look at.
  EXPECT_GT(outcomes[TaskStatus::planned], 1000);
  EXPECT_GT(outcomes[TaskStatus::notPlannedWithMaterials], 300);
}

}  // namespace
}  // namespace planning
