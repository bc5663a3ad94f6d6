#pragma once

#include <cstdint>

#include "app/engine_names.h"
#include "vocabulary/time_unit.h"

namespace app {

class NodeCalendars;
class RyMultiProject;

// The work of a task between two dates, counted in its calendar: in units of the project, or in
// seconds where these would not come out even. A task without any, as on a weekend, takes as many
// units as pass.
struct WorkLength {
  TimeUnit unit;
  int amount = 0;
};
WorkLength workBetween(const RyMultiProject& project, const GfDCUser& task, uint32_t start,
                       uint32_t end);
uint32_t endAfter(const NodeCalendars& calendars, const GfDCUser& task, uint32_t start,
                  WorkLength length);

// The one rule for a task whose values change, wherever that is: its duration is the work between
// its start and its end. A new start moves the end by that work, a new end changes the duration,
// and a new duration moves the end. When two change, the third follows; when all three do, they
// stay as they are given, and empty fields stay empty.
void letDatesAgree(const RyMultiProject& project, const GfDCUser& former, GfDCUser& task);

}  // namespace app
