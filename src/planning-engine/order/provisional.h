#pragma once

#include <optional>
#include <vector>

#include "planning-engine/order/failures.h"
#include "planning-engine/order/soonest.h"
#include "planning-engine/order/turns.h"

namespace planning {

// A task that goes backward or has an appointment has its place before those that it waits for and
// that go backward. Until they have theirs, all places are provisional. Where one of them finds no
// room, those go that leave it too little time, and all is planned anew from their turn on: no
// place is kept free for what doesn't come. Who goes depends on how much time is left, and so on
// the day. But nobody who had a place in an earlier plan goes for one that had none.
//
// When the first one in a net of links finds no room, it is found out how soon each could be done.
// From then on, none gets a place that leaves too little time before it. When it takes long even
// so, many go together: so the time grows with the number of tasks and links.
class Provisional {
 public:
  Provisional(Engine& engine, TaskQueue& queue);

  // Around the planning of each task.
  void begin(int task);
  void settle(int task);

  // When no task waits any more: some may have their turn again then.
  void settleAwaited();

  // Tells why some found no room that were left out in the end.
  void finish();

 private:
  // A task that had to go, and the number of turns before it.
  struct Left {
    int task;
    std::size_t turn;
  };

  bool isPlanned(int task) const;
  bool goesFirst(int task) const;
  bool isAwaited(int task) const;
  int taskAfter(int link) const;
  Time latestEndBefore(int link) const;
  bool hasPlaceAfter(int link) const;
  int narrowestLink(int task) const;
  int limitOf(int link) const;
  bool takesLong() const;
  bool paysToGoBack();
  std::vector<int> whatLimits(int task);
  bool returnsPlaces();
  void keepPlaces();
  void awaitAllBefore(int task);
  void forgetSettled();
  void goBackToStart();
  void beginAnew(int task);
  void leaveOut(int task);
  bool isHopeless(int link) const;
  bool hasDate(int task) const;
  bool findsNoRoom(int task);
  bool takesNoTime(int task) const;
  bool leavesTooLittle(int task);
  bool waitsInVain(int task);
  void planWithout(std::vector<int> tasks);

  Engine& engine_;
  TaskQueue& queue_;
  const bool linksBind_;
  std::vector<double> latest_;                   // of all tasks, as the caller has them
  std::vector<std::optional<Soonest>> soonest_;  // of tasks in nets where one found no room

  Turns turns_;
  Failures failures_;
  std::vector<int> awaited_;   // by those with a place
  std::vector<int> inTheWay_;  // of others, and so they will go
  std::vector<Left> left_;
  std::size_t repeatedTurns_ = 0;
  std::size_t furthest_ = 0;      // place in the queue from which some went back
  std::size_t returnedUpTo_ = 0;  // place in the queue up to which those are first that had places
};

}  // namespace planning
