/*
 * Takes the bookings of an operation one by one, uses up the load that comes before the
 * processing, then the processing itself, and notes the steps between which the latter lies. The
 * constructor swaps preparation and post time for backward planning, so the rest works the same
 * way in both directions.
 */
#include "app/planning/engine/processing.h"

namespace app::RyResourceScheduler {

Processing::Processing(Loads loads, bool goesForward)
    : forward_(goesForward), trailing_(goesForward ? loads.post : loads.preparation) {
  if (const int64_t leading = goesForward ? loads.preparation : loads.post) leading_ = leading;
  if (loads.processing != 0) processing_ = loads.processing;
}

// What fits into one step has its processing there; without any, at the end of that step.
void Processing::start(int step, int64_t amount) {
  hasStarted_ = true;
  begin_ = step;
  reached_ = forward_ ? step - 1 : step + 1;
  const double all =
      static_cast<double>(trailing_) + leading_.value_or(0) + processing_.value_or(0);
  const bool isPreparationAndPost = !forward_ && trailing_ != 0;
  if (all <= static_cast<double>(amount) && (processing_ || isPreparationAndPost)) leading_.reset();
}

void Processing::addBooking(int step, int64_t amount) {
  constexpr int64_t kRounding = 1;  // bookings are cut to whole numbers
  if (!hasStarted_) start(step, amount);
  if (leading_) {
    // With 100 of preparation, 150 of processing and bookings of 80 from step 4 on, step 4 leaves
    // 20, step 5 overdraws by 60 and begins the processing, and step 7 ends it.
    const int64_t left = *leading_ -= amount;
    if (left >= 0 && (processing_ || left > kRounding)) return;
    leading_.reset();
    amount = -left;
    begin_ = step;
    if (!processing_) {
      reached_ = step;
      begin_ = forward_ ? step + 1 : step - 1;
    }
  }
  if (!processing_) return;
  reached_ = step;
  if ((*processing_ -= amount) <= 0) processing_.reset();
}

}  // namespace app::RyResourceScheduler
