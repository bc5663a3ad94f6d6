#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "app/base/texts/text.h"
#include "app/engine_names.h"
#include "app/settings/schedule_data.h"
#include "vocabulary/calendar.h"

// Between the fields of records and the scheduler's net.
namespace app {

class Phases;
class RyLink;
class RyLogicNode;
class RyMultiProject;
class ScheduledPhases;
template <class Object>
class RyDCList;

// What a run goes by beside the records of nodes and links.
struct ScheduleTerms {
  std::array<int, kScheduleEntries> fields{};
  std::array<bool, kScheduleFlags> options{};
  int order = 0;
  bool startNodesStay = false;
  bool zeroLagsByCalendar = false;
  Text start, end;
  TimeUnit unit{};
  const GfCalendar* calendar = nullptr;
  bool haveNodesCalendars = false;

  bool operator==(const ScheduleTerms&) const = default;
};
ScheduleTerms termsOf(RyMultiProject& project);

// Whether the node is planned itself, and has a record that tells how.
bool isTask(const Phases& phases, const RyLogicNode& node);

// Whether a record has another value than before that a run reads or writes.
bool isScheduleConcerned(const RyMultiProject& project, const RyLogicNode& node,
                         const GfDCUser& before);

// Whether the next run takes a value of the node that this one has written.
bool readsItsResults(const RyMultiProject& project, const RyLogicNode& node);

// The nodes and links that a run has to read.
struct PartOfNet {
  std::span<RyLogicNode* const> nodes;
  std::span<RyLink* const> links;
};

// A file may have brought texts where scheduling needs a number or a date. Tells of the first one;
// nothing when all can be read.
std::optional<Text> explainUnreadableValue(RyMultiProject& project, const Phases& phases,
                                           PartOfNet part);

void transferOptions(const RyScheduleData& settings, GfgsScheduler& scheduler);

// Durations, fixed dates and calendars of the tasks; types and lags of the links that count. A task
// that has dates but no duration stays as long as it is. The limits of its phases hold for it, too.
void transferNet(RyMultiProject& project, ScheduledPhases& phases, PartOfNet part);

// Writes the dates and floats that differ, and answers the nodes that have had any. A phase spans
// its tasks; dates that its summary bar gives it stay.
RyDCList<RyLogicNode> writeScheduleResults(RyMultiProject& project, const Phases& phases,
                                           std::span<RyLogicNode* const> nodes);

}  // namespace app
