#include "planning-engine/appointments.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <unordered_set>
#include <utility>
#include <vector>

#include "planning-engine/numbers.h"
#include "planning-engine/plan_task.h"

namespace planning {
namespace {

bool isAppointment(const Engine& engine, int operationRow) {
  return engine.operations[operationRow][OperationColumn::hasAppointment] == 1;
}

bool hasAppointment(const Engine& engine, int task) {
  return std::ranges::any_of(engine.operationsOfTask[task],
                             [&](int row) { return isAppointment(engine, row); });
}

// Whether the task has its turn after others that are still to come.
bool waitsForOthers(const Engine& engine, int task) {
  const bool isBackward = goesBackward(engine.tasks[task]);
  const int other = isBackward ? LinkColumn::successor : LinkColumn::predecessor;
  return std::ranges::any_of((isBackward ? engine.linksFrom : engine.linksTo)[task], [&](int link) {
    return engine.tasks[engine.links[link][other]][TaskColumn::waiting] > 0;
  });
}

// What is planned during its life is taken back in the end, and not told.
class Trial {
 public:
  explicit Trial(Engine& engine) : engine_(engine) {
    engine.journal.open();
    engine.reports.hold();
    start_ = engine.mark();
  }
  ~Trial() {
    engine_.rewindTo(start_);
    engine_.journal.close();
    engine_.reports.release();
  }
  Trial(const Trial&) = delete;
  Trial& operator=(const Trial&) = delete;

  bool plan(int task) const {
    constexpr int number = 1;  // with no fewer unlimited resources than in its turn
    const bool isPlanned = tryTask(engine_, task, number);
    engine_.reports.dropFrom(start_.reported);
    return isPlanned;
  }

 private:
  Engine& engine_;
  Engine::Mark start_;
};

// Of the task that was planned last.
Needs needsOfAppointments(const Engine& engine) {
  Needs needs;
  std::vector<Needs::Capacity> ofOperation;  // what helps with it stands before its own bookings
  for (const Booking& booking : engine.ledger.bookings()) {
    const double used = booking.freeBefore - engine.capacity.free(booking.period, booking.column);
    ofOperation.push_back({booking.period, booking.column, used});
    if (booking.operation == 0) continue;
    if (isAppointment(engine, booking.operation))
      std::ranges::copy(ofOperation, std::back_inserter(needs.capacity));
    ofOperation.clear();
  }
  for (const StockTake& take : engine.ledger.takes()) {
    if (isAppointment(engine, take.operation))
      needs.stock.push_back({take.period, take.material, take.quantity});
  }
  return needs;
}

// Takes that from the free capacity and from stock; with the sign −1, gives it back.
void take(Engine& engine, const Needs& needs, int sign) {
  for (const auto& [period, column, load] : needs.capacity) {
    const float whole = engine.capacity.whole(period, column);
    const double free = engine.capacity.free(period, column) - sign * load;
    const double rest = isDust(free, whole) ? 0 : isDust(whole - free, whole) ? whole : free;
    engine.ledger.book({0, column, period, 0, 0}, static_cast<float>(rest), whole);
  }
  for (const auto& [period, material, quantity] : needs.stock) {
    StockTake take{};
    take.material = material;
    take.period = period;
    take.quantity = sign * quantity;
    engine.ledger.take(take);
  }
}

void keepAppointmentsOf(Engine& engine, int task) {
  Needs needs;
  if (const Trial trial(engine); trial.plan(task)) needs = needsOfAppointments(engine);
  take(engine, needs, 1);
  engine.appointments[task] = std::move(needs);
}

// Those that would miss an appointment in their turns, and need not wait for others.
std::unordered_set<int> findLate(Engine& engine, std::span<const int> tasks) {
  std::unordered_set<int> late;
  const Trial trial(engine);
  for (const int task : tasks) {
    const bool isPlanned = trial.plan(task);
    if (!isPlanned && hasAppointment(engine, task) && !waitsForOthers(engine, task))
      late.insert(task);
  }
  return late;
}

}  // namespace

void keepAppointments(Engine& engine, std::span<int> tasks) {
  const auto hasOne = [&](int task) { return hasAppointment(engine, task); };
  const auto last = std::ranges::find_if(tasks | std::views::reverse, hasOne).base();
  const std::span<int> upToLast(tasks.begin(), last);
  for (const int task : upToLast | std::views::filter(hasOne)) keepAppointmentsOf(engine, task);
  const std::unordered_set<int> late = findLate(engine, upToLast);
  std::ranges::stable_partition(upToLast, [&](int task) { return late.contains(task); });
}

void releaseAppointments(Engine& engine, int task) {
  const auto found = engine.appointments.find(task);
  if (found == engine.appointments.end() || !found->second.areKept) return;
  engine.journal.note(&found->second.areKept);
  found->second.areKept = false;
  take(engine, found->second, -1);
}

void releaseAllAppointments(Engine& engine) {
  for (const auto& [task, needs] : engine.appointments) releaseAppointments(engine, task);
  engine.ledger.keep();
}

}  // namespace planning
