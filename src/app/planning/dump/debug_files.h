#pragma once

#include <chrono>
#include <memory>

#include "app/planning/results/write_back.h"

namespace app {

class KlBAStdioTextFile;

namespace RyResourceScheduler {

// Tells in files of the current directory what went into the engine, and what came out:
//
//   TRV_debug.txt                  records and their rows, arrays, warnings, times
//   TRV_debug2.txt                 each period that the engine has refused
//   TRV_debug_resources_des.txt    the groups that nodes name; it has a switch of its own
//
// Without Context::writesDumps it does nothing else. A file that can't be written is left out.
class DebugFiles {
 public:
  // The time of the run counts from here.
  explicit DebugFiles(const Context& context);
  ~DebugFiles();

  // Before any handler has run. The files appear with `beginScheduling`.
  void describeInput(const Problem& problem, const EngineArrays& arrays);
  RefusalLog beginScheduling();
  void endScheduling();
  void appendDebugResults(const EngineArrays& arrays, const std::vector<GroupResult>& groupResults);
  void finish(const Reports& reports);

 private:
  using Clock = std::chrono::steady_clock;

  void logRefusal(std::span<const int32_t> words);

  const Context& context_;
  Text text_;
  std::optional<Text> groups_;
  std::unique_ptr<KlBAStdioTextFile> refusals_;
  bool refusalsFailed_ = false;
  Clock::time_point start_;
  Clock::time_point schedulingStart_;
  Clock::duration scheduling_{};
  Clock::duration writing_{};
};

}  // namespace RyResourceScheduler
}  // namespace app
