#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>
#include <type_traits>
#include <utility>
#include <vector>

#include "calendar/calendar.h"
#include "vocabulary/scheduling_commands.h"

namespace calendar {

class GsNode;
class GsProject;
template <class Member>
class Roster;

// Dates are 0 when there is none.
struct Dates {
  Seconds start = 0;
  Seconds end = 0;
  Seconds reach = 0;  // until when links may reach a milestone that has these as its late dates
  friend bool operator==(const Dates& one, const Dates& other) {
    return one.start == other.start && one.end == other.end;
  }
};

// What users tell the scheduler. It reads like its value; GsSchedulObject::set changes it.
template <class T>
class Input {
 public:
  Input(T value = T()) : value_(std::move(value)) {}
  operator const T&() const { return value_; }

 private:
  friend class GsSchedulObject;
  T value_;
};

// What activities and links have in common. Durations, lags and floats count work time, in the unit
// and by the calendar of the object.
class GsSchedulObject : public KlObject {
  KL_CLASS(1504, 1504)

 public:
  GsSchedulObject() = default;
  GsSchedulObject(const GsSchedulObject&) = delete;
  GsSchedulObject& operator=(const GsSchedulObject&) = delete;

  Input<Ref<GsCalendar>> calendar;  // without one, that of the project applies
  Input<TimeUnit> timeUnit;         // 0: that of the project

  // Changes an input. The next run of the scheduler takes notice when the value differs.
  template <class Owner, class T>
  void set(Input<T> Owner::*input, std::type_identity_t<T> value) {
    T& kept = (static_cast<Owner*>(this)->*input).value_;
    if (kept == value) return;
    kept = std::move(value);
    mark();
  }

  // What the scheduler found out.
  struct Results {
    Dates early;
    Dates late;
    Dates draft;  // see GsNode::outermost
    std::int32_t totalFloat = 0;
    std::int32_t freeFloat = 0;
    std::int32_t independentFloat = 0;
    std::int32_t freeBackwardFloat = 0;
    friend bool operator==(const Results&, const Results&) = default;
  };
  const Results& results() const { return results_; }
  bool hasChanged() const { return changeTurn_ != 0; }  // a result, since the caller took notice

  virtual void mark() {}  // as something to be computed anew

  Ref<KlObject> userObject;  // what the caller schedules with this object

 private:
  friend class Worksheet;
  template <class Member>
  friend class Roster;

  Results results_;
  std::size_t changeTurn_ = 0;  // among those that have changed, from 1
};

// How a link joins two activities: which date of the predecessor to which one of the successor, and
// how much work lies between them.
struct Relation {
  enum class Type : std::uint8_t {
    startStart = 1,
    startFinish = 2,
    finishStart = 3,
    finishFinish = 4,
  };
  Type type{};
  std::int32_t lag = 0;  // negative: the successor may be so much earlier

  bool bindsDates() const { return type >= Type::startStart && type <= Type::finishFinish; }
  bool leavesStart() const { return type == Type::startStart || type == Type::startFinish; }
  bool reachesStart() const { return type == Type::startStart || type == Type::finishStart; }
  // Of the dates of the predecessor, or of the successor, the one that is joined.
  Seconds leaving(const Dates& dates) const { return leavesStart() ? dates.start : dates.end; }
  Seconds reaching(const Dates& dates) const { return reachesStart() ? dates.start : dates.end; }
};

class GsLink : public GsSchedulObject {
  KL_CLASS(1501, 1501, 1504)

 public:
  using Type = Relation::Type;
  explicit GsLink(Type type = {}) : type(type) {}

  Input<Type> type;  // any other binds no dates
  Input<std::int32_t> lag;
  Relation relation() const { return binds() ? Relation{type, lag} : Relation(); }

  // Where the dates of the link are: from its predecessor to its successor, at one of them, or
  // nowhere.
  enum class Placement : std::uint8_t { between = 0, atPredecessor = 1, atSuccessor = 2, none = 3 };
  Input<Placement> placement;

  // See GsProject::addLink.
  GsNode* predecessor() const { return predecessor_; }
  GsNode* successor() const { return successor_; }

  void mark() override;  // what depends on it

  bool binds() const;  // else one of its ends goes by another link: see GsNode::outermost

 private:
  friend class GsProject;
  friend class Roster<GsLink>;

  GsProject* project_ = nullptr;
  std::size_t place_ = 0;  // among all links of the project
  GsNode* predecessor_ = nullptr;
  GsNode* successor_ = nullptr;
};

// An activity, or a point in time that joins the links of several. The project neither begins nor
// ends with a point, and total and free floats reach through it. It has no inputs, and where its
// links give it no date, it binds nothing.
class GsNode : public GsSchedulObject {
  KL_CLASS(1500, 1500, 1504)

 public:
  using Kind = vocabulary::GsNodeKind;
  Kind kind() const { return kind_; }
  bool isPoint() const { return kind_ != Kind::activity; }
  void setKind(Kind kind);  // in its project, before it has links

  Input<std::uint32_t> duration;
  // Above the duration, an activity grows to reach a finish that a link asks for instead of moving
  // there. 0: as the scheduler has it.
  Input<std::uint32_t> maximumDuration;
  Input<Seconds> startNotEarlierThan;
  Input<Seconds> endNotLaterThan;
  Input<Seconds> actualStart;
  Input<Seconds> actualEnd;
  Input<Seconds> statusDate;  // 0: that of the project

  // How far an activity is that has started, on the status date: what is left of it, or how much is
  // done.
  struct Progress {
    enum class Kind : std::uint8_t { none = 0, remainingDuration = 1, percentComplete = 2 };
    Kind kind = Kind::none;
    std::int32_t remainingDuration = -1;
    std::int32_t percentComplete = -1;  // in hundredths
    friend bool operator==(const Progress&, const Progress&) = default;
  };
  Input<Progress> progress;
  void setRemainingDuration(std::int32_t duration);
  void setPercentComplete(std::int32_t hundredths);  // at most 10000

  // The duration as an amount; negative ones, which callers can give, count as none.
  std::int32_t getWork() const { return std::max(static_cast<std::int32_t>(duration), 0); }

  void mark() override;  // something changed since the last run

  // The links that lead here, and those that lead on.
  const std::vector<GsLink*>& incoming() const { return incoming_; }
  const std::vector<GsLink*>& outgoing() const { return outgoing_; }

  // What the present run has still to compute.
  struct Marks {
    bool early = false;
    bool late = false;
    bool floats = false;
  };

  // Above those of all that it waits for, once the project is arranged.
  int level = 0;
  int waitsFor = 0;    // so many, while the project is being arranged
  int mayWaitFor = 0;  // likewise, by links that a point may yet choose
  // What a first start or a last end goes by: its link with the activity that starts first, or ends
  // last. The others bind nothing. Where the point moves what it binds, draft dates without any
  // such points tell which one it is.
  GsLink* outermost = nullptr;
  // It takes no time, and no work comes before it, as the last run has found.
  bool isFirstMilestone = false;

 private:
  friend class GsProject;
  friend class Roster<GsNode>;
  friend class Worksheet;

  Kind kind_ = Kind::activity;
  GsProject* project_ = nullptr;
  std::size_t place_ = 0;  // among all activities of the project
  std::vector<GsLink*> incoming_;
  std::vector<GsLink*> outgoing_;
  std::vector<GsLink*> halfLinks_;  // that have no other end yet
  std::size_t markTurn_ = 0;        // among those that are marked, from 1; 0 while it isn't
  Marks marks_;
};

inline bool GsLink::binds() const {
  return (successor_->kind() != GsNode::Kind::firstStart || successor_->outermost == this) &&
         (predecessor_->kind() != GsNode::Kind::lastEnd || predecessor_->outermost == this);
}

}  // namespace calendar
