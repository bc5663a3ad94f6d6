#pragma once

#include <cstddef>
#include <set>
#include <vector>

#include "calendar/scheduling/activities.h"
#include "calendar/scheduling/roster.h"

namespace calendar {

class GsScheduler;
class Worksheet;

// A net of activities and links to be scheduled.
class GsProject : public KlObject {
  KL_CLASS(1502, 1502)

 public:
  explicit GsProject(KlSystem* system);
  ~GsProject() override { reset(); }
  GsProject(const GsProject&) = delete;
  GsProject& operator=(const GsProject&) = delete;

  void addNode(GsNode* node);
  void removeNode(GsNode* node);  // its links lose this end
  // Gives a link its ends, or other ones. Without one of them, it waits for it and binds nothing.
  void addLink(GsNode* predecessor, GsNode* successor, GsLink* link);
  void removeLink(GsLink* link);
  void reset();  // no nodes, links, dates and user object; calendar and time unit stay

  // What the nodes and links have that say nothing else. Without a calendar all time is work time.
  GsCalendar* getProjectCalendar() const { return projectCalendar_.get(); }
  void setProjectCalendar(GsCalendar* calendar) { change(projectCalendar_, calendar); }
  TimeUnit getTimeUnit() const { return timeUnit_; }
  void setTimeUnit(TimeUnit unit) { change(timeUnit_, unit); }
  GsCalendar& calendarOf(const GsSchedulObject& object) const;
  TimeUnit unitOf(const GsSchedulObject& object) const;

  // The dates between which the project is to be scheduled, and those that came of it.
  Dates given;
  Dates scheduled;
  // Progress is told for this date.
  Seconds getStatusDate() const { return statusDate_; }
  void setStatusDate(Seconds date) { change(statusDate_, date); }

  // Gives the activities their levels, where links have come since the last time. Fails with
  // Result::netHasCycle when links lead in a circle: then these links can be asked for.
  void arrange();
  void findLevels();  // of all, anew
  GsLink* getFirstCycleLink();
  GsLink* getNextCycleLink();

  // Whose dates the last run could not work out; null after a run that went through.
  GsNode* getFailedNode() const { return failedNode_; }

  // What scheduling has changed since the marks were cleared.
  GsNode* getFirstChangedNode() { return nodes_.getFirstChanged(); }
  GsNode* getNextChangedNode() { return nodes_.getNextChanged(); }
  GsLink* getFirstChangedLink() { return links_.getFirstChanged(); }
  GsLink* getNextChangedLink() { return links_.getNextChanged(); }
  void clearNodeMarks() { nodes_.forgetChanges(); }
  void clearLinkMarks() { links_.forgetChanges(); }

  // Everything is to be computed anew.
  void markAll() { lastScheduler_ = nullptr; }

  Ref<KlObject> userObject;  // what the caller schedules with this project

 private:
  friend class GsLink;
  friend class GsNode;
  friend class GsScheduler;
  friend class Worksheet;

  template <class T>
  void change(T& setting, std::type_identity_t<T> value) {
    if (setting == value) return;
    setting = std::move(value);
    markAll();
  }
  void connect(GsLink& link, GsNode* predecessor, GsNode* successor);

  Roster<GsNode> nodes_;
  Roster<GsLink> links_;
  std::vector<GsNode*> markedNodes_;  // null where one has gone

  bool isArranged_ = false;          // but for links that have come; else all is computed anew
  std::vector<GsLink*> newLinks_;    // since then
  std::set<GsNode::Kind> kinds_;     // of points that it has had
  std::vector<GsLink*> cycleLinks_;  // null where one has gone
  std::size_t nextCycleLink_ = 0;

  GsNode* failedNode_ = nullptr;
  const GsScheduler* lastScheduler_ = nullptr;  // whose results the nodes have; not held
  const GsNode* farthest_ = nullptr;            // one with the last end, or the first start

  Ref<GsCalendar> defaultCalendar_;
  Ref<GsCalendar> projectCalendar_;
  TimeUnit timeUnit_ = TimeUnit::day;
  Seconds statusDate_ = 0;
};

}  // namespace calendar
