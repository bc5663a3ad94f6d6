#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "calendar/calendar.h"
#include "engine/core/geometry.h"

namespace engine {

class YcProject;
class YcProjectNode;
class YcStructure;

// What scheduling reads from the records of nodes and links, or writes into them. In the order of
// the archive.
enum class ScheduleField : uint8_t {
  earlyStart,
  earlyEnd,
  lateStart,
  lateEnd,
  actualStart,
  actualEnd,
  statusDate,
  totalFloat,
  freeFloat,
  independentFloat,
  freeBackwardFloat,
  duration,
  maximumDuration,
  remainingDuration,
  percentComplete,
  startNotEarlierThan,
  endNotLaterThan,
  lag,           // of links
  relationType,  // of links; without it they lead from finish to start
};

// How a project is scheduled. Durations and dates stand in the first data container of each node
// and link, if that is a stored one; the results are written there too.
class Scheduling {
 public:
  explicit Scheduling(YcProject& project);

  // Schedules the nodes of a structure, or all nodes by the links of the main net. Answers 0,
  // Result::scheduleHasNoStart, Result::scheduleHasCycle or another code of the scheduler; only a
  // run that succeeds writes anything. Nodes whose record has changed are repainted and listed.
  int run(YcStructure* structure, std::vector<YcProjectNode*>* changed = nullptr);

  // The entry that holds a field; below 1 for none.
  int8_t& entryOf(ScheduleField field) { return entries_[static_cast<std::size_t>(field)]; }
  int8_t entryOf(ScheduleField field) const { return entries_[static_cast<std::size_t>(field)]; }

  void fields(Fields& fields);

  Seconds start = 0;  // as given; 0 for none
  Seconds end = 0;
  Seconds statusDate = 0;
  Seconds scheduledStart = 0;  // of the last run
  Seconds scheduledEnd = 0;
  // For nodes and links without a calendar; without one here all time is work time.
  Ref<calendar::GsCalendar> calendar;
  TimeUnit timeUnit = TimeUnit::day;
  // See GsScheduler::Option.
  bool elasticForward = false;
  bool elasticBackward = false;
  bool startNodesLate = false;
  bool endNodesEarly = false;

 private:
  YcProject& project_;
  std::array<int8_t, static_cast<std::size_t>(ScheduleField::relationType) + 1> entries_;
};

}  // namespace engine
