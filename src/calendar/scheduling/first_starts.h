#pragma once

#include <compare>
#include <cstddef>
#include <functional>
#include <map>
#include <unordered_map>
#include <vector>

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// When something starts with the first of several activities, one of them has to be in time for it.
//
// Each that is early enough is an alternative, together with all that it waits for. What spoils
// only some alternatives can slip; what spoils all of them can't. To tell these apart, each
// alternative makes demands of its own, which go from level to level up to what it waits for. That
// ends where one has none left, since nobody can spoil it any more, or where only one is left.
class FirstStarts {
 public:
  explicit FirstStarts(Worksheet& sheet) : sheet_(sheet) {}

  // What they leave of the limit that its successors leave to an activity. Successors come first.
  Dates narrow(GsNode& node, Dates limit);

  // In a plan that goes backward, the earliest of several has to start in time. Answers whether one
  // moves for that.
  bool moveEarliest();

  // Activities can wait for the start of the first while they count among them. So that start
  // begins without a date, and follows them. Answers whether one has to be later.
  bool delayStarts();

  void markConcerned() const;  // for the next run

 private:
  struct Alternative {
    std::size_t choice = 0;  // 0: none; what is demanded has to be
    std::size_t place = 0;
    friend auto operator<=>(const Alternative&, const Alternative&) = default;
  };
  struct Demand {
    Dates latest;
    bool isOnly = true;  // the alternative demands nothing else
  };
  using Demands = std::map<Alternative, Demand, std::greater<>>;  // of the latest choice first

  // One alternative has to do. Others can depend on that in turn.
  struct Choice {
    std::vector<Alternative> dependents;
    std::vector<int> openDemands;  // of each alternative; kGivenUp
    int left;                      // alternatives; 0 when nobody can spoil them all any more
  };
  bool isOpen(Alternative alternative) const;
  void close(Alternative alternative);

  void choose(const GsNode& point, Seconds latest, std::vector<Alternative> dependents);
  bool demand(GsNode& node, Alternative alternative, const Dates& latest);
  void add(Demands& demands, Alternative alternative, const Demand& demand) const;
  void weigh(const GsNode& node, Demands& demands, Demands& passed);

  Worksheet& sheet_;
  std::vector<Choice> choices_{1};
  std::unordered_map<GsNode*, Demands> demands_;
  std::unordered_map<const GsNode*, int> timesChosen_;
  std::unordered_map<const GsLink*, int> timesDelayed_;  // a start by one that waits for it
};

}  // namespace calendar
