#pragma once

#include "app/planning/results/write_back.h"

// The texts of the debug files, with "\n" at the ends of their lines.
namespace app::RyResourceScheduler {

inline bool isCompactDump(const Context& context) {
  return context.settings[Setting::compactDebugDump] == 0;
}

// Which record has which row.
Text describeRecords(const Context& context, const Problem& problem, const EngineArrays& arrays);
Text describeWarnings(const Context& context);
Text describeGroupResults(const Context& context, const std::vector<GroupResult>& results);
Text describeGroupsOfNodes(const Problem& problem);

Text describeInputArrays(const Context& context, const EngineArrays& arrays);
Text describeResultArrays(const Context& context, const EngineArrays& arrays);

// With blanks before it, up to that width.
Text rightAligned(int64_t number, std::size_t width);

}  // namespace app::RyResourceScheduler
