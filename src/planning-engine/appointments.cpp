#include "planning-engine/appointments.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "planning-engine/numbers.h"
#include "planning-engine/plan_task.h"

namespace planning {
namespace {

bool isAppointment(const Engine& engine, int operationRow) {
  return engine.operations[operationRow][OperationColumn::hasAppointment] > 0;
}

// The operations up to the last one with an appointment.
std::span<const int32_t> upToAppointment(const Engine& engine, int task) {
  std::span<const int32_t> rows = engine.operationsOfTask[task];
  while (!rows.empty() && !isAppointment(engine, rows.back())) rows = rows.first(rows.size() - 1);
  return rows;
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
    planTask(engine_, task, number);
    engine_.reports.dropFrom(start_.reported);
    return statusOf(engine_.tasks[task]) == TaskStatus::planned;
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

// Where work before an appointment starts. Without a period, that is as soon as possible.
struct Start {
  int operation;  // row
  int period = 0;
  int resource = 0;
};

void lock(Engine& engine, const Start& start) {
  int32_t* const operation = engine.operations[start.operation];
  operation[OperationColumn::startLock] = start.period;
  operation[OperationColumn::formerResource] = start.resource;
  operation[OperationColumn::hasAppointment] = 1;
}

Start startOf(const Engine& engine, int row) {
  const int32_t* const operation = engine.operations[row];
  return {row, operation[OperationColumn::firstPeriod], operation[OperationColumn::bookedResource]};
}

// What the appointments need with the work before them; nothing without room. Writes where that
// starts.
std::optional<Needs> needsOf(Engine& engine, int task, std::vector<Start>& starts) {
  const Trial trial(engine);
  for (const Start& start : starts) {
    engine.journal.note(engine.operations[start.operation], OperationColumn::count);
    lock(engine, start);
  }
  if (!trial.plan(task)) return std::nullopt;
  for (Start& start : starts) start = startOf(engine, start.operation);
  return needsOfAppointments(engine);
}

bool keepFor(Engine& engine, int task, std::vector<Start> starts) {
  std::optional<Needs> needs = needsOf(engine, task, starts);
  if (!needs) return false;
  releaseAppointments(engine, task);
  take(engine, *needs, 1);
  engine.appointments[task] = std::move(*needs);
  for (const Start& start : starts) lock(engine, start);
  return true;
}

// Of the work before the appointments of each task: as in an earlier plan, since nothing waits for
// it before the appointment, or else in its turn. A task that waits for others has none.
std::vector<std::vector<Start>> startsBefore(Engine& engine, std::span<const int> tasks) {
  std::vector<std::vector<Start>> all;
  const Trial trial(engine);
  for (const int task : tasks) {
    const bool isPlanned = trial.plan(task);
    std::vector<Start>& starts = all.emplace_back();
    if (waitsForOthers(engine, task)) continue;
    for (const int row : upToAppointment(engine, task)) {
      const int32_t* const operation = engine.operations[row];
      const bool isMoment = operation[OperationColumn::load] == 0;
      if (isMoment || operation[OperationColumn::startLock] != 0) continue;
      const int former = operation[OperationColumn::formerStart];
      if (former > 0) {
        starts.push_back({row, former, operation[OperationColumn::formerResource]});
      } else {
        starts.push_back(isPlanned ? startOf(engine, row) : Start{row});
      }
    }
  }
  return all;
}

}  // namespace

void keepAppointments(Engine& engine, std::span<const int> tasks) {
  const auto hasOne = [&](int task) { return !upToAppointment(engine, task).empty(); };
  const auto last = std::ranges::find_if(tasks | std::views::reverse, hasOne).base();
  const std::span<const int> upToLast(tasks.begin(), last);
  for (const int task : upToLast | std::views::filter(hasOne)) keepFor(engine, task, {});

  std::vector<std::vector<Start>> all = startsBefore(engine, upToLast);
  for (std::size_t i = 0; i < all.size(); ++i) {
    std::vector<Start>& starts = all[i];
    if (starts.empty() || keepFor(engine, upToLast[i], starts)) continue;
    for (Start& start : starts) start = {start.operation};
    keepFor(engine, upToLast[i], std::move(starts));
  }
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
