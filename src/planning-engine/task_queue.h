#pragma once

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
  int number() const { return number_; }

 private:
  void leaveOutLinked(int task);
  void leaveOut(int task, std::vector<int>& left);
  bool isWaiting(int task) const;

  Engine& engine_;
  bool byPriority_;
  std::vector<int> order_;    // all task rows
  std::size_t position_ = 0;  // of the next one in it
  int number_ = 0;
  int taken_ = 0;  // the task that was planned last
};

}  // namespace planning
