#pragma once

#include <functional>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// Those of its activities that are early enough for a first start by a date; at least the first.
std::vector<GsNode*> findStarters(const GsNode& firstStart, Seconds latest);

// When something starts with the first of several activities, one of them has to be in time for it.
// What could spoil only some of them can slip; what could spoil all of them can't.
//
// To tell these apart, there is a way for each that is early enough: what has to be in time for it.
// Together they go back through the net, each need giving place to those behind it. That ends where
// one way needs nothing more, since nobody can spoil it, or where only one way is left.
class FirstStarts {
 public:
  explicit FirstStarts(Worksheet& sheet) : sheet_(sheet) {}

  // One of its activities has to start by then.
  void demand(GsNode& firstStart, Seconds latest);
  // What that leaves of the limit that its successors leave to an activity. Successors come first.
  Dates narrow(GsNode& node, Dates limit);

  // Those that start together with activities that wait for them begin without a date, and follow
  // these. Answers whether one has to be later.
  bool delayStarts();
  // In a plan that goes backward, the earliest of several has to start in time. Answers whether one
  // moves for that.
  bool moveEarliest();

 private:
  using Results = GsNode::Results;
  using Way = std::map<Worksheet::Turn, Dates, std::greater<>>;  // what it needs, and by when
  using Ways = std::set<Way>;                                    // by what they need next
  Ways waysBy(const std::vector<GsNode*>& starters, Seconds latest) const;
  Ways waysTo(const GsNode& node, const Dates& latest) const;
  Dates goBack(GsNode& firstStart, GsNode& node, const Dates& limit);
  static GsNode* nextOf(const Ways& ways);
  void goOn(GsNode& firstStart);

  void bind(GsNode& firstStart, GsNode& node, const Dates& latest);  // one whose turn comes yet
  void drop(GsNode& firstStart);
  const GsLink& findFirst(const GsNode& firstStart, Dates Results::*dates);

  Worksheet& sheet_;
  std::unordered_map<const GsNode*, Ways> ways_;                     // of each first start
  std::unordered_map<const GsNode*, std::vector<GsNode*>> waiting_;  // for an activity to be next
  std::set<std::pair<const GsNode*, Seconds>> met_;    // demands that could come again and again
  std::unordered_map<const GsLink*, int> timesMoved_;  // the start of several, by one of them
};

}  // namespace calendar
