#pragma once

#include <cstdint>
#include <type_traits>

#include "calendar/calendar.h"
#include "foundation/collections/ordered.h"
#include "foundation/collections/set.h"
#include "foundation/logic/net.h"

namespace calendar {

// What activities and links have in common. Dates are 0 when there is none; durations, lags and
// floats count work time in the object's unit.
//
// What users give is changed through `set`, so that the next run of the scheduler takes notice.
class GsSchedulObject : public KlObject {
  KL_CLASS(1504, 1504)

 public:
  // Without one, that of the project applies.
  Ref<GsCalendar> calendar;
  Ref<GsTimeUnit> timeUnit;
  Seconds startNotEarlierThan = 0;
  Seconds endNotLaterThan = 0;
  Seconds actualStart = 0;
  Seconds actualEnd = 0;
  // Where the dates of a link are: from its predecessor to its successor, at one of them, or none.
  enum class Placement : std::uint8_t { between = 0, atPredecessor = 1, atSuccessor = 2, none = 3 };
  Placement placement = Placement::between;

  // Results.
  Seconds earlyStart = 0;
  Seconds earlyEnd = 0;
  Seconds lateStart = 0;
  Seconds lateEnd = 0;
  std::int32_t totalFloat = 0;
  std::int32_t freeFloat = 0;
  std::int32_t independentFloat = 0;
  std::int32_t freeBackwardFloat = 0;
  bool changed = false;  // since the caller took the results

  // To be computed anew: by the next pass forward, or backward. On a link: it changed.
  bool forwardMark = true;
  bool backwardMark = true;
  void mark() { forwardMark = backwardMark = true; }

  Ref<KlObject> userObject;  // what the caller schedules with this object

  // Changes a member, and marks the object when it differs.
  template <class Owner, class Value>
  void set(Value Owner::*member, std::type_identity_t<Value> value) {
    Value& kept = static_cast<Owner*>(this)->*member;
    if (kept == value) return;
    kept = std::move(value);
    mark();
  }
};

// A relation between two activities: from a date of the predecessor to one of the successor.
class GsLink : public GsSchedulObject {
  KL_CLASS(1501, 1501, 1504)

 public:
  enum class Type : std::uint8_t {
    startStart = 1,
    startFinish = 2,
    finishStart = 3,
    finishFinish = 4,
  };
  explicit GsLink(Type type) : type_(type) {}

  Type getType() const { return type_; }
  std::int32_t getLag() const { return lag_; }
  void setType(Type type);
  void setLag(std::int32_t lag);  // negative: the successor may be so much earlier

 private:
  Type type_;
  std::int32_t lag_ = 0;
};

// An activity.
class GsNode : public GsSchedulObject {
  KL_CLASS(1500, 1500, 1504)

 public:
  std::uint32_t duration = 0;
  // Above the duration, an activity grows to reach a finish that a link asks for instead of moving
  // there. 0: as the scheduler has it.
  std::uint32_t maximumDuration = 0;
  Seconds statusDate = 0;  // 0: that of the project

  // How far an activity is that has started: what is left of it, or how much is done.
  enum class Progress : std::uint8_t { none = 0, remainingDuration = 1, percentComplete = 2 };
  Progress getProgress() const { return progress_; }
  std::int32_t getRemainingDuration() const { return remainingDuration_; }
  std::int32_t getPercentComplete() const { return percentComplete_; }
  void setRemainingDuration(std::int32_t duration);
  void setPercentComplete(std::int32_t hundredths);  // at most 10000

 private:
  Progress progress_ = Progress::none;
  std::int32_t remainingDuration_ = -1;
  std::int32_t percentComplete_ = -1;
};

// A net of activities and links to be scheduled.
class GsProject : public KlObject {
  KL_CLASS(1502, 1502)

 public:
  explicit GsProject(KlSystem* system);

  void addNode(GsNode* node);
  void removeNode(GsNode* node);
  void addLink(GsNode* predecessor, GsNode* successor, GsLink* link);
  void removeLink(GsNode* predecessor, GsNode* successor, GsLink* link);
  void reset();  // without nodes, links and dates; calendar and time unit stay
  foundation::KlNet& net() { return *net_; }

  // What the nodes and links have that say nothing else.
  GsCalendar* getProjectCalendar() const { return projectCalendar_.get(); }
  void setProjectCalendar(GsCalendar* calendar);
  GsTimeUnit* getTimeUnit() const { return timeUnit_.get(); }
  void setTimeUnit(GsTimeUnit* unit) { timeUnit_ = unit; }
  GsCalendar& calendarOf(const GsSchedulObject& object) const;
  TimeUnit unitOf(const GsSchedulObject& object) const;

  // The dates between which the project is scheduled; 0 is none.
  Seconds getStartDate() const { return startDate_; }
  Seconds getEndDate() const { return endDate_; }
  void setStartDate(Seconds date);
  void setEndDate(Seconds date);
  Seconds getStatusDate() const { return statusDate_; }
  void setStatusDate(Seconds date);
  // Results.
  Seconds scheduledStart = 0;
  Seconds scheduledEnd = 0;

  // The nodes so that predecessors come first. Error 1104 in a cycle, whose links can be asked for
  // then.
  const foundation::KlOrdCltn& getSortedNodes();
  GsLink* getFirstCycleLink();
  GsLink* getNextCycleLink();

  // What scheduling has changed since the marks were cleared.
  GsNode* getFirstChangedNode();
  GsNode* getNextChangedNode();
  GsLink* getFirstChangedLink();
  GsLink* getNextChangedLink();
  void clearNodeMarks();
  void clearLinkMarks();

  void markAll();

  Ref<KlObject> userObject;  // what the caller schedules with this project

 private:
  KlSystem* system_;  // not held
  Ref<foundation::KlNet> net_;
  Ref<foundation::KlOrdCltn> sortedNodes_;
  Ref<foundation::KlSet> links_;
  Ref<foundation::KlSet> cycleLinks_;
  Ref<GsCalendar> defaultCalendar_;
  Ref<GsCalendar> projectCalendar_;
  Ref<GsTimeUnit> timeUnit_;
  Seconds startDate_ = 0;
  Seconds endDate_ = 0;
  Seconds statusDate_ = 0;
  bool structureChanged_ = true;
  bool startChanged_ = false;
  bool endChanged_ = false;
};

}  // namespace calendar
