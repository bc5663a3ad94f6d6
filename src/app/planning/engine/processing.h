#pragma once

#include <cstdint>
#include <optional>

namespace app::RyResourceScheduler {

// The engine books preparation, processing and post time as one load. This finds, from the bookings
// of an operation, the steps of its processing alone.
class Processing {
 public:
  // In the units of the bookings.
  struct Loads {
    int64_t preparation;
    int64_t processing;
    int64_t post;
  };

  Processing(Loads loads, bool goesForward);

  // One for each step, in the order of the planning.
  void addBooking(int step, int64_t amount);

  // Without any processing, the last step is the one before the first.
  int firstStep() const { return forward_ ? begin_ : reached_; }
  int lastStep() const { return forward_ ? reached_ : begin_; }

 private:
  void start(int step, int64_t amount);

  // All as seen in the direction of the planning.
  bool forward_;
  int64_t trailing_;
  std::optional<int64_t> leading_;  // what is left to book of both; nothing once it is done
  std::optional<int64_t> processing_;
  bool hasStarted_ = false;
  int begin_ = 0;
  int reached_ = 0;
};

}  // namespace app::RyResourceScheduler
