#pragma once

#include "engine/feedback/dates/date_rules.h"

// The dates that a dragged bar gets. Nothing here knows a chart: times go in, and two come out.
namespace engine {

// The times under the pointer, and under the two ends of a bar that has followed it exactly.
struct PointerTimes {
  Seconds pointer = 0;
  DragDates edges;
};

struct DateDrag {
  DragDates original;  // of the bar
  DragDates last;      // what the drag has given it so far
  PointerTimes grabbed;
  PointerTimes now;
  Bound leading = Bound::end;  // the end that is in front as the pointer goes
  bool isMilestone = false;
};

// The bar keeps its duration, and its start goes to the nearest step of the raster. A calendar that
// does not count for moves makes those steps elapsed time, rounded down; without one there are
// none.
DragDates moveBar(const DateDrag& drag, const DateRules& rules);

// The same, but by the whole steps that one of its ends has covered.
DragDates moveBarByEdge(const DateDrag& drag, Bound edge, const DateRules& rules);

// One end moves in steps, and takes the next one from a tenth before it. It stops at the other end.
DragDates changeEdge(const DateDrag& drag, Bound edge, const DateRules& rules);

// A bar that was grabbed beyond one of its limits stays where it is until the pointer comes back.
class Hold {
 public:
  bool isUntested() const { return state_ == State::untested; }
  void test(const TimeLimits& limits, Seconds pointer);  // the first one of a drag
  // Once it has let go, it never holds again.
  bool holdsAt(Seconds pointer);

 private:
  enum class State { untested, holding, released };
  void holdWithin(TimeLimits times, bool holds);

  State state_ = State::untested;
  TimeLimits times_;
};

}  // namespace engine
