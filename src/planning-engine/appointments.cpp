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

// Of OperationColumn::hasAppointment, where the caller's own appointments have 1.
constexpr int madeHere = 2;

bool isAppointment(const Engine& engine, int operationRow) {
  return engine.operations[operationRow][OperationColumn::hasAppointment] > 0;
}

bool hasOwnLock(const int32_t* operation) {
  return operation[OperationColumn::startLock] != 0 &&
         operation[OperationColumn::hasAppointment] != madeHere;
}

// The operations up to the last one with an appointment.
std::span<const int32_t> upToAppointment(const Engine& engine, int task) {
  std::span<const int32_t> rows = engine.operationsOfTask[task];
  while (!rows.empty() && !isAppointment(engine, rows.back())) rows = rows.first(rows.size() - 1);
  return rows;
}

bool hasAppointment(const Engine& engine, int task) {
  return !upToAppointment(engine, task).empty();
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

// Operations before an appointment of their task that have their turn too late, in their order.
struct Late {
  int task;
  std::vector<int> rows;
};

void lock(int32_t* operation, int period) {
  operation[OperationColumn::startLock] = period;
  operation[OperationColumn::hasAppointment] = madeHere;
}

// They get appointments, too: where an earlier plan has them, or else as soon as possible. False
// when there is no time for that.
bool hurry(Engine& engine, const Late& late) {
  std::vector<int> starts;
  for (const bool staysThere : {true, false}) {
    const Trial trial(engine);
    for (const int row : late.rows) {
      int32_t* const operation = engine.operations[row];
      const int former = operation[OperationColumn::formerStart];
      engine.journal.note(operation, OperationColumn::count);
      lock(operation, staysThere ? std::max(former, 0) : 0);
    }
    if (!trial.plan(late.task)) continue;
    for (const int row : late.rows)
      starts.push_back(engine.operations[row][OperationColumn::firstPeriod]);
    break;
  }
  for (std::size_t i = 0; i < starts.size(); ++i) lock(engine.operations[late.rows[i]], starts[i]);
  return !starts.empty();
}

// In the turns of their tasks either an appointment would be missed, or they would start later than
// in an earlier plan, where they had to hurry.
std::vector<Late> findLate(Engine& engine, std::span<const int> tasks) {
  std::vector<Late> all;
  const Trial trial(engine);
  for (const int task : tasks) {
    const bool isPlanned = trial.plan(task);
    if (waitsForOthers(engine, task)) continue;
    Late late{task, {}};
    for (const int row : upToAppointment(engine, task)) {
      const int32_t* const operation = engine.operations[row];
      const int former = operation[OperationColumn::formerStart];
      const bool isDelayed = former > 0 && operation[OperationColumn::firstPeriod] > former;
      const bool isMoment = operation[OperationColumn::load] == 0;
      if (!isMoment && !hasOwnLock(operation) && (!isPlanned || isDelayed))
        late.rows.push_back(row);
    }
    if (!late.rows.empty()) all.push_back(std::move(late));
  }
  return all;
}

}  // namespace

void keepAppointments(Engine& engine, std::span<const int> tasks) {
  const auto hasOne = [&](int task) { return hasAppointment(engine, task); };
  const auto last = std::ranges::find_if(tasks | std::views::reverse, hasOne).base();
  const std::span<const int> upToLast(tasks.begin(), last);
  for (const int task : upToLast | std::views::filter(hasOne)) keepAppointmentsOf(engine, task);

  constexpr int mostRounds = 5;  // those that hurry can make others late
  std::unordered_set<int> hopeless;
  for (int round = 0; round < mostRounds; ++round) {
    std::vector<Late> all = findLate(engine, upToLast);
    std::erase_if(all, [&](const Late& late) { return hopeless.contains(late.task); });
    if (all.empty()) break;
    for (const Late& late : all) {
      releaseAppointments(engine, late.task);
      if (!hurry(engine, late)) hopeless.insert(late.task);
      keepAppointmentsOf(engine, late.task);
    }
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
