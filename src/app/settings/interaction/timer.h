#pragma once

#include <chrono>

#include "platform/ui/timers.h"

namespace app {

// One timer of a window, which gets its messages. It runs from its construction to its end. Nothing
// of the chart uses it: on a server, the page does what waits.
class KlBATimer {
 public:
  using Duration = std::chrono::milliseconds;

  KlBATimer(platform::Timers& timers, platform::Handle window, platform::Timers::Id id,
            Duration elapse)
      : timers_(timers), window_(window), id_(id), elapse_(elapse) {
    start(elapse_);
  }
  ~KlBATimer() { timers_.stop(window_, id_); }
  KlBATimer(const KlBATimer&) = delete;
  KlBATimer& operator=(const KlBATimer&) = delete;

  // Starts it anew; with another time, if one is given.
  void reInitialize(Duration elapse = {}) {
    if (elapse != Duration::zero()) elapse_ = elapse;
    start(elapse_);
    suspended_ = false;
  }

  // Stops it, or lets it run with this time until it is started anew.
  void suspend(Duration elapse = {}) {
    timers_.stop(window_, id_);
    if (elapse != Duration::zero()) start(elapse);
    suspended_ = true;
  }

  bool isSuspended() const { return suspended_; }

 private:
  void start(Duration elapse) {
    timers_.start(window_, id_, elapse, platform::Timers::Clock::now());
  }

  platform::Timers& timers_;
  platform::Handle window_;
  platform::Timers::Id id_;
  Duration elapse_;
  bool suspended_ = false;
};

}  // namespace app
