#pragma once

#include <chrono>
#include <functional>

#include "app/planning/engine/arrays.h"
#include "app/planning/engine/processing.h"

namespace app::RyResourceScheduler {

// What the engine has told on its way, beside what it leaves in its arrays.
struct Reports {
  static constexpr double kLoadUnits = 10'000;
  static constexpr double kMaterialUnits = 1000;

  // By step and column, in so many parts of the engine's units.
  RowMatrix<int64_t> loads;
  RowMatrix<int64_t> consumption;

  // By the rows of operations.
  std::vector<std::optional<Processing>> processing;
  std::vector<bool> isIncomplete;
  std::vector<int> refusals;  // a planning::Reason of one that was refused, the most telling one
  std::vector<int> missing;   // the column of the material that was missing then

  // By the rows of tasks.
  std::vector<int> turns;  // in which it was first booked or refused, from 1
  std::vector<bool> isBeyondLimit;
  int turnCount = 0;

  bool wasStopped = false;  // by the view, after the task that was announced to it

  // The times are taken only for dumps.
  int64_t count = 0;
  std::chrono::steady_clock::duration time{};
  std::chrono::steady_clock::duration loggingTime{};
};

// Gets the words of a Report::refusal.
using RefusalLog = std::function<void(std::span<const int32_t>)>;

// Calls the engine, unless there is nothing to plan, and passes its progress on to the view. What
// the view throws ends the call and is thrown again; an engine that gives up by itself makes this
// throw a ScheduleResult.
Reports runEngine(const Context& context, EngineArrays& arrays, const RefusalLog& log);

}  // namespace app::RyResourceScheduler
