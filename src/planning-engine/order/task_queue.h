#pragma once

#include <span>
#include <vector>

#include "planning-engine/engine.h"

namespace planning {

// Gives the tasks in the order of planning, and leaves out those that are linked to a task without
// a place.
class TaskQueue {
 public:
  explicit TaskQueue(Engine& engine);

  // The row of the next task, which is then taken; 0 when none waits.
  int next();

  // Its number in the run: its row, or its turn when priorities decide.
  int number() const { return place_.number; }

  struct Place {
    std::size_t position = 0;  // of the next task
    int number = 0;
  };
  // Before the task that was taken last.
  Place place() const { return {place_.position - 1, place_.number - (byPriority_ ? 1 : 0)}; }
  void returnTo(Place place) { place_ = place; }
  // In the order of their turns, from the place on to the one that was taken last.
  std::span<int> tasksFrom(Place place);
  std::span<int> tasksToCome() { return std::span(order_).subspan(place_.position); }

  // Whether something says when the task has to end, if it goes backward and others wait for it.
  bool isNeeded(int task) const;
  // With all that waits for it.
  void leaveOut(int task);
  void leaveOutAfter(int task);

 private:
  void giveUp(int task);
  bool isWaiting(int task) const;

  Engine& engine_;
  bool byPriority_;
  std::vector<int> order_;  // all task rows
  Place place_;
  int taken_ = 0;  // the task that was planned last
};

}  // namespace planning
