#pragma once

#include <string>
#include <string_view>

#include "app/planning/names.h"

namespace app::RyResourceScheduler {

// The numbers of columns that the engine is told of.
struct RowWidths {
  int tasks;
  int operations;
  int stockInfos;
  int resources = 16;
  int links = LinkColumn::count;
};

// Versions of the engine that take the same arrays.
struct EngineFamily {
  int number;
  std::string_view versionStart;
  RowWidths widths;

  bool reportsInRecord() const { return number == 1; }  // and not in rows
  bool hasLoadLimits() const { return number >= 2; }
  bool isCurrent() const { return number == 3; }
};

struct EngineLibrary {
  decltype(&CALLOMC) entry;
  std::string version;  // "7.3.47.0"; versions are compared as texts
  EngineFamily family;
  // It knows what only our engine does: TaskColumn::lateEnd, and starts before the first period or
  // within one.
  bool isOwn = false;
};

// The library stays loaded. Both throw a ScheduleResult when it is not found, lacks its entry, or
// has a version of no family.
EngineLibrary loadEngineLibrary(TextView fileName, TextView folder = {});
// The one beside this library, or else on the PATH. After a failure the next call looks again.
const EngineLibrary& installedEngineLibrary();

}  // namespace app::RyResourceScheduler
