#pragma once

#include <span>

#include "app/engine_names.h"

// Between the fields of records and the scheduler's net.
namespace app {

class RyLogicNode;
class RyMultiProject;
class RyScheduleData;
template <class Object>
class RyDCList;

void transferOptions(const RyScheduleData& settings, GfgsScheduler& scheduler);

// Durations, fixed dates and calendars of all nodes; types and lags of the links that count.
void transferNet(RyMultiProject& project, GfgsProject& net);

// A summary of an outline: its summary bar gives it the dates of the nodes below it.
bool hasSummedDates(const RyLogicNode& node);

// Writes the dates and floats that differ, and answers the nodes that have had any. Summed dates
// stay.
RyDCList<RyLogicNode> writeScheduleResults(RyMultiProject& project,
                                           std::span<RyLogicNode* const> nodes);

}  // namespace app
