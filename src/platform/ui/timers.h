#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>

#include "platform/handle_table.h"

namespace platform {

// Timers without a thread of their own: they fire when run() is called. One for each thread or
// client that needs them.
class Timers {
 public:
  using Clock = std::chrono::steady_clock;
  using Id = std::uint64_t;
  using Callback = std::function<void(Id)>;

  // Fires again and again until stopped. Returns the new timer's id.
  Id start(std::chrono::milliseconds period, Clock::time_point now, Callback callback);
  // Sends Message::timer to the window, and ends with it. Starting the id of a running timer
  // replaces that.
  void start(Handle window, Id id, std::chrono::milliseconds period, Clock::time_point now);

  // Without effect when the timer does not run. A stopped timer does not fire, even when it was due
  // in the same run().
  void stop(Id id) { stop(0, id); }
  void stop(Handle window, Id id);

  std::optional<Clock::time_point> nextDue() const;
  // Fires what is due, the earliest first, each timer once at most.
  void run(Clock::time_point now);

 private:
  struct Key {
    Handle window;
    Id id;
    auto operator<=>(const Key&) const = default;
  };
  struct Timer {
    std::chrono::milliseconds period;
    Clock::time_point due;
    Callback callback;  // none for a window
  };
  std::map<Key, Timer> timers_;
  Id last_ = 0;
};

}  // namespace platform
