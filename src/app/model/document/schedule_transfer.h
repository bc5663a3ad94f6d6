#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/base/texts/text.h"
#include "app/engine_names.h"

// Between the fields of records and the scheduler's net.
namespace app {

class Phases;
class RyLogicNode;
class RyMultiProject;
class RyScheduleData;
class ScheduledPhases;
template <class Object>
class RyDCList;

// A file may have brought texts where scheduling needs a number or a date. Tells of the first one;
// nothing when all can be read.
std::optional<Text> explainUnreadableValue(RyMultiProject& project, const Phases& phases);

// A filter can make a parent of a task, which then shows the dates of others. While this lasts,
// such tasks have their own.
class OwnDatesOfTasks {
 public:
  OwnDatesOfTasks(const RyMultiProject& project, const Phases& phases);
  ~OwnDatesOfTasks();
  OwnDatesOfTasks(const OwnDatesOfTasks&) = delete;

 private:
  std::vector<RyLogicNode*> covered_;
};

void transferOptions(const RyScheduleData& settings, GfgsScheduler& scheduler);

// Durations, fixed dates and calendars of all nodes; types and lags of the links that count. A node
// that has dates but no duration stays as long as it is.
void transferNet(RyMultiProject& project, GfgsProject& net, ScheduledPhases& phases);

// Writes the dates and floats that differ, and answers the nodes that have had any. A phase spans
// its tasks; dates that its summary bar gives it stay.
RyDCList<RyLogicNode> writeScheduleResults(RyMultiProject& project, const Phases& phases,
                                           std::span<RyLogicNode* const> nodes);

}  // namespace app
