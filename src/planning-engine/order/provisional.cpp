#include "planning-engine/order/provisional.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "planning-engine/numbers.h"
#include "planning-engine/plan_task.h"

namespace planning {
namespace {

// Whether one without room costs others their places.
bool linksBind(const Engine& engine) {
  return engine.on(Param::leaveOutLinked) && engine.params[Param::linkMode] == LinkMode::moveDates;
}

}  // namespace

Provisional::Provisional(Engine& engine, TaskQueue& queue)
    : engine_(engine),
      queue_(queue),
      linksBind_(linksBind(engine)),
      turns_(engine, queue),
      failures_(engine) {
  if (!linksBind_) return;
  for (int task = 0; task < engine.taskRows; ++task) {
    latest_.push_back(engine.tasks[task][TaskColumn::latest]);
  }
  soonest_.resize(latest_.size());
}

bool Provisional::isPlanned(int task) const {
  return statusOf(engine_.tasks[task]) == TaskStatus::planned;
}

// Whether the task has its turn before those that it waits for, if they go backward.
bool Provisional::goesFirst(int task) const {
  return goesBackward(engine_.tasks[task]) || engine_.keepsTime[static_cast<std::size_t>(task)];
}

bool Provisional::isAwaited(int task) const {
  const double* const columns = engine_.tasks[task];
  return columns[TaskColumn::waiting] > 0 && goesBackward(columns) && queue_.isNeeded(task);
}

void Provisional::begin(int task) {
  if (turns_.all().empty()) {
    engine_.ledger.forget();
    const bool awaits =
        linksBind_ && goesFirst(task) && std::ranges::any_of(engine_.linksTo[task], [&](int link) {
          return isAwaited(engine_.links[link][LinkColumn::predecessor]);
        });
    if (!awaits) return keepPlaces();
  }
  turns_.add(task);
}

void Provisional::settle(int task) {
  if (turns_.all().empty()) return;
  if (isPlanned(task)) {
    awaitAllBefore(task);
  } else if (goesBackward(engine_.tasks[task])) {
    const bool isLimited = narrowestLink(task) != 0;
    const bool isKnown = soonest_[static_cast<std::size_t>(task)].has_value();
    if (isLimited && !isKnown) return beginAnew(task);
    if (isLimited) std::ranges::copy(whatLimits(task), std::back_inserter(inTheWay_));
    if (isKnown && waitsInVain(task)) {
      leaveOut(task);
    } else if (isLimited) {
      failures_.add(task, turns_.all().back().mark.reported);
    }
  }
  if (!isPlanned(task)) queue_.leaveOutAfter(task);
  settleAwaited();
}

void Provisional::settleAwaited() {
  if (turns_.all().empty()) return;
  forgetSettled();
  if (!inTheWay_.empty() && (awaited_.empty() || !takesLong() || paysToGoBack())) {
    awaited_.clear();  // also those that had their turn get it again
    for (const Turns::Turn& turn : turns_.all()) awaitAllBefore(turn.task);
    planWithout(std::exchange(inTheWay_, {}));
    forgetSettled();
  }
  if (awaited_.empty() && !returnsPlaces()) keepPlaces();
}

// Where one has lost the place that it had in an earlier plan, and another one has a place that had
// none, all have their turns once more, those that had none after the others.
bool Provisional::returnsPlaces() {
  const std::span<int> tasks = turns_.tasks();
  const auto hadPlace = [&](int task) { return engine_.tasks[task][TaskColumn::hadNoPlace] <= 0; };
  const auto hasLostIt = [&](int task) {
    return hadPlace(task) && !isPlanned(task) && statusOf(engine_.tasks[task]) != TaskStatus::open;
  };
  const auto hasNewOne = [&](int task) { return !hadPlace(task) && isPlanned(task); };
  const std::size_t end = queue_.place().position;
  if (end <= returnedUpTo_ || std::ranges::none_of(tasks, hasNewOne) ||
      std::ranges::none_of(tasks, hasLostIt)) {
    return false;
  }
  returnedUpTo_ = end;
  goBackToStart();
  std::ranges::stable_partition(tasks, hadPlace);
  keepPlaces();
  return true;
}

void Provisional::awaitAllBefore(int task) {
  for (const int link : engine_.linksTo[task]) {
    awaited_.push_back(engine_.links[link][LinkColumn::predecessor]);
  }
}

// Some were left out before their turn, since others found no room: what waits for them can't stay.
void Provisional::forgetSettled() {
  std::vector<int> lost;
  for (; !awaited_.empty() && !isAwaited(awaited_.back()); awaited_.pop_back()) {
    const int task = awaited_.back();
    if (statusOf(engine_.tasks[task]) != TaskStatus::leftOut || turns_.contain(task)) continue;
    for (const int link : engine_.linksFrom[task]) {
      const int after = taskAfter(link);
      if (isPlanned(after) && turns_.contain(after)) lost.push_back(after);
    }
  }
  if (inTheWay_.empty()) inTheWay_ = std::move(lost);
}

int Provisional::taskAfter(int link) const { return engine_.links[link][LinkColumn::successor]; }

Time Provisional::latestEndBefore(int link) const {
  return engine_.latestEnds[static_cast<std::size_t>(link)];
}

// Whether the task behind the link had its turn first, and found room.
bool Provisional::hasPlaceAfter(int link) const {
  const int before = engine_.links[link][LinkColumn::predecessor], after = taskAfter(link);
  return isPlanned(after) && goesFirst(after) && turns_.numberOf(after) < turns_.numberOf(before);
}

// The link to a planned task that leaves this one the least time before it; 0: there is none.
int Provisional::narrowestLink(int task) const {
  int narrowest = 0;
  for (const int link : engine_.linksFrom[task]) {
    if (!hasPlaceAfter(link)) continue;
    if (narrowest == 0 || latestEndBefore(link) < latestEndBefore(narrowest)) narrowest = link;
  }
  return narrowest;
}

// What has to go so that more time is left before the link: the task behind it, or what keeps that
// from being later itself.
int Provisional::limitOf(int link) const {
  int limit = 0;
  while (link != 0) {
    limit = taskAfter(link);
    const double latest = engine_.tasks[limit][TaskColumn::latest];
    link = latest < latest_[static_cast<std::size_t>(limit)] ? narrowestLink(limit) : 0;
  }
  return limit;
}

// Whether all that goes together has to be settled soon.
bool Provisional::takesLong() const {
  constexpr std::size_t mostTurns = 300;
  return repeatedTurns_ > mostTurns;
}

// Whether so many tasks had their first turn since the last time that repeating all turns adds
// little to that.
bool Provisional::paysToGoBack() {
  constexpr std::size_t repeatedForEach = 5;
  const std::size_t position = queue_.place().position;
  if (turns_.all().size() > repeatedForEach * (position - std::min(position, furthest_)))
    return false;
  furthest_ = position;
  return true;
}

// What leaves the task the least time; when it takes long, all that leave it too little.
std::vector<int> Provisional::whatLimits(int task) {
  const int narrowest = narrowestLink(task);
  if (!takesLong()) return {limitOf(narrowest)};
  std::vector<int> limits;
  const Time end = soonestEndOf(engine_, task);
  for (const int link : engine_.linksFrom[task]) {
    const bool isNarrow = hasPlaceAfter(link) && latestEndBefore(link) < end;
    if (isNarrow || link == narrowest) limits.push_back(limitOf(link));
  }
  return limits;
}

void Provisional::goBackToStart() {
  turns_.takeBackAll();
  failures_.dropNew();
}

// The first one in a net has found no room: all of it is planned anew, with what is known then.
void Provisional::beginAnew(int task) {
  goBackToStart();
  raiseStarts(engine_, task, soonest_);
  keepPlaces();
}

// The task had its turn last. What it waits for tells the reason.
void Provisional::leaveOut(int task) {
  engine_.rewindTo(turns_.all().back().mark);
  engine_.tasks[task][TaskColumn::waiting] = 1;
  queue_.leaveOut(task);
  awaitAllBefore(task);
}

// Whether the link leaves less time before it than its predecessor needs at the least.
bool Provisional::isHopeless(int link) const {
  const int task = engine_.links[link][LinkColumn::predecessor];
  const auto& soonest = soonest_[static_cast<std::size_t>(task)];
  return soonest && isAwaited(task) && latestEndBefore(link) <= soonest->lastPeriod;
}

// Whether the task has a turn also when all that waits for it is left out: then that tells the
// reason.
bool Provisional::hasDate(int task) const {
  return latest_[static_cast<std::size_t>(task)] < engine_.periods;
}

// Tries that before the task has its turn, and keeps the reason. If it takes no time itself, that
// is one of what it waits for.
bool Provisional::findsNoRoom(int task) {
  if (takesNoTime(task) && leavesTooLittle(task)) return true;
  const Trial trial(engine_);
  if (tryTask(engine_, task, queue_.number())) return false;
  failures_.add(task, trial.start().reported);
  return true;
}

bool Provisional::takesNoTime(int task) const {
  return std::ranges::all_of(engine_.operationsOfTask[task], [&](int row) {
    const int32_t* const operation = engine_.operations[row];
    return operation[OperationColumn::setupLoad] == 0 &&
           operation[OperationColumn::itemLoad] == 0 && operation[OperationColumn::extraLoad] == 0;
  });
}

// Whether the task has room only where that leaves too little time for something before it.
bool Provisional::leavesTooLittle(int task) {
  const Soonest& soonest = *soonest_[static_cast<std::size_t>(task)];
  const Trial trial(engine_);
  double* const columns = engine_.tasks[task];
  engine_.journal.note(columns, TaskColumn::count);
  columns[TaskColumn::earliest] = soonest.earliest;
  columns[TaskColumn::linkedStart] = soonest.linkedStart;
  const auto isLackingTime = [&](int link) {
    const int predecessor = engine_.links[link][LinkColumn::predecessor];
    return isHopeless(link) && (hasDate(predecessor) || findsNoRoom(predecessor));
  };
  return tryTask(engine_, task, queue_.number()) &&
         std::ranges::any_of(engine_.linksTo[task], isLackingTime);
}

bool Provisional::waitsInVain(int task) {
  std::optional<bool>& known = soonest_[static_cast<std::size_t>(task)]->waitsInVain;
  if (!known) known = leavesTooLittle(task);
  return *known;
}

// Leaves out the tasks and all that waits for them, and goes back to the first of these.
void Provisional::planWithout(std::vector<int> tasks) {
  const std::size_t first = turns_.firstOf(tasks);
  repeatedTurns_ += turns_.all().size() - first;
  turns_.takeBackFrom(first);
  // Those that had to go after that turn may find room now.
  for (; !left_.empty() && left_.back().turn > first; left_.pop_back()) {
    if (takesLong()) tasks.push_back(left_.back().task);
  }
  for (const int task : tasks) {
    left_.push_back({task, first});
    queue_.leaveOut(task);
  }
}

// All places are final.
void Provisional::keepPlaces() {
  turns_.keep();
  failures_.keep();
  awaited_.clear();
  inTheWay_.clear();
  left_.clear();
  repeatedTurns_ = furthest_ = 0;
}

void Provisional::finish() {
  keepPlaces();
  failures_.tell();
  engine_.reports.release();
}

}  // namespace planning
