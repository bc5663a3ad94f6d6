/*
 * Keeps, for each turn, the queue's place and the engine's mark, so that planning can be rewound
 * to just before it. The first add() opens a trial, which stays open when turns are taken back and
 * ends with keep().
 */
#include "planning-engine/order/turns.h"

#include <algorithm>
#include <unordered_set>

namespace planning {

Turns::Turns(Engine& engine, TaskQueue& queue)
    : engine_(engine), queue_(queue), numbers_(static_cast<std::size_t>(engine.taskRows)) {}

void Turns::add(int task) {
  if (!trial_) {
    trial_.emplace(engine_);
    start_ = queue_.place();
  }
  numbers_[static_cast<std::size_t>(task)] = turns_.size();
  turns_.push_back({task, queue_.place(), engine_.mark()});
}

void Turns::keep() {
  if (trial_) trial_->keep();
  trial_.reset();
  turns_.clear();
}

std::size_t Turns::firstOf(std::vector<int> tasks) const {
  std::size_t first = turns_.size();
  // A successor is followed only once, so circles of links come to an end.
  for (std::unordered_set<int> met(tasks.begin(), tasks.end()); !tasks.empty();) {
    const int task = tasks.back();
    tasks.pop_back();
    if (contain(task)) first = std::min(first, numberOf(task));
    for (const int link : engine_.linksFrom[task]) {
      const int successor = engine_.links[link][LinkColumn::successor];
      if (met.insert(successor).second) tasks.push_back(successor);
    }
  }
  return first;
}

void Turns::takeBackFrom(std::size_t number) {
  engine_.rewindTo(turns_[number].mark);
  queue_.returnTo(turns_[number].place);
  for (; turns_.size() > number; turns_.pop_back()) {
    // next() clears this column without a note in the journal, so the rewind can't bring it back.
    engine_.tasks[turns_.back().task][TaskColumn::waiting] = 1;
  }
}

void Turns::takeBackAll() {
  takeBackFrom(0);
  engine_.rewindTo(trial_->start());
  queue_.returnTo(start_);
}

}  // namespace planning
