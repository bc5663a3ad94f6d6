#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/data/field_reference.h"
#include "app/engine_names.h"
#include "vocabulary/calendar.h"

namespace app {

class RyCalendar;
class RyLogicNode;
class RyMultiProject;

// Says which calendar governs a node, gives it to the node, and counts work time by it.
class NodeCalendars {
 public:
  using Unit = std::optional<TimeUnit>;  // none: that of the project

  explicit NodeCalendars(RyMultiProject& project);
  ~NodeCalendars();

  // Reads the calendars: from the file "calendar.qdc" if there is one, else from the configuration.
  void readCalendars();

  // The calendar that a field of the node names; without a field, the one for calendar names. Null
  // when it names none.
  RyCalendar* getCalendarForNode(const GfDCUser& node, int field = kNoField) const;
  // The same by the calendar field of the level of the group that the node stands for.
  RyCalendar* getCalendarForGroupNode(const RyLogicNode& groupNode) const;
  // The calendar that counts: a node's own or else the current one. All time is work time for a
  // group without one, for a summary bar, and while calendars are not assigned to nodes.
  RyCalendar* getEffectiveCalendar(const GfDCUser* node) const;  // never null
  const GfCalendar* getEngineCalendar(const GfDCUser* node) const;
  // For the work of a task: the same also when the outline shows a summary bar in its place.
  const GfCalendar& getCalendarOfTask(const GfDCUser& task) const;

  // Times are seconds; the answer is 0 when the calendar fails. Without a node, by the calendar
  // that a node without one of its own has.
  uint32_t addDurationWithCalendar(uint32_t time, int duration, const GfCalendar& calendar,
                                   Unit unit = {}) const;
  uint32_t subtractDurationWithCalendar(uint32_t time, int duration, const GfCalendar& calendar,
                                        Unit unit = {}) const;
  int calculateDurationWithCalendar(uint32_t start, uint32_t end, const GfCalendar& calendar,
                                    Unit unit = {}) const;
  // The time itself while there is work.
  uint32_t getStartOfWork(uint32_t time, const GfCalendar& calendar) const;
  uint32_t getEndOfWork(uint32_t time, const GfCalendar& calendar) const;  // also right behind work
  uint32_t addDuration(uint32_t time, int duration, const GfDCUser* node, Unit unit = {}) const;
  uint32_t subtractDuration(uint32_t time, int duration, const GfDCUser* node,
                            Unit unit = {}) const;
  int calculateDuration(uint32_t start, uint32_t end, const GfDCUser* node, Unit unit = {}) const;

  // After a calendar's work time has changed: repaints charts that show it, and moves the ends of
  // the nodes that have it. True when a grid shows it.
  bool calendarChanged(const RyCalendar& calendar);
  bool calendarsChanged(const std::vector<const RyCalendar*>& calendars);  // in one pass

  // Each node gets the calendar that it should have, and the end that follows from it. Summary bars
  // and packed rows follow once for all of them.
  void changeNodeCalendar(RyLogicNode& node);
  void changeAllNodeCalendars();
  // The same after a change of one that had these values.
  void followOtherCalendar(RyLogicNode& node, const GfDCUser& before) const;
  // For a node that has its calendar: the ends that follow from durations are worked out anew.
  void followCalendar(RyLogicNode& node);

 private:
  bool areAssigned() const;
  RyCalendar& ownOrCurrentCalendar(const GfDCUser* object) const;
  uint32_t move(Calculation how, uint32_t time, int duration, const GfCalendar& calendar,
                Unit unit) const;
  TimeUnit unitOrDefault(Unit unit) const;

  RyMultiProject& project_;
  // What the engine calculates with.
  std::unique_ptr<GfTime> time_;
  std::unique_ptr<GfInterval> interval_;
};

}  // namespace app
