#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "planning-engine/engine.h"
#include "planning-engine/order/task_queue.h"

namespace planning {

// The turns that tasks have had since places were last kept. All from one of them on can be taken
// back: these tasks wait again then, and nothing is left of what was written, booked and reported.
class Turns {
 public:
  struct Turn {
    int task;
    TaskQueue::Place place;
    Engine::Mark mark;
  };

  Turns(Engine& engine, TaskQueue& queue);

  // The task has its turn now.
  void add(int task);
  // All places are final.
  void keep();

  std::span<const Turn> all() const { return turns_; }
  // The number of the last turn that the task had.
  std::size_t numberOf(int task) const { return numbers_[static_cast<std::size_t>(task)]; }
  bool contain(int task) const {
    return numberOf(task) < turns_.size() && turns_[numberOf(task)].task == task;
  }
  // That of the first turn of the tasks and of all that waits for them; behind all when none had
  // one.
  std::size_t firstOf(std::vector<int> tasks) const;
  // The tasks in the order of the queue, also those that were left out, up to the present one.
  std::span<int> tasks() { return queue_.tasksFrom(start_); }

  void takeBackFrom(std::size_t number);
  // Also those will have a turn again that were left out before the first turn that counts.
  void takeBackAll();

 private:
  Engine& engine_;
  TaskQueue& queue_;
  std::optional<Trial> trial_;  // from the first turn on, though that may not count any more
  TaskQueue::Place start_;      // of that
  std::vector<Turn> turns_;
  std::vector<std::size_t> numbers_;  // by tasks
};

}  // namespace planning
