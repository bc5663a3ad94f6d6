/*
 * Changes capacity and stock in place and logs the values it overwrites, so that a rollback to a
 * mark can put them back.
 */
#include "planning-engine/ledger.h"

#include <algorithm>

namespace planning {

Capacity::Capacity(float** free, int periods, int columns)
    : free_(free), columns_(static_cast<std::size_t>(columns)) {
  whole_.reserve(static_cast<std::size_t>(periods) * columns_);
  for (int period = 0; period < periods; ++period) {
    for (int column = 0; column < columns; ++column) {
      // A negative capacity becomes 0 in the caller's table too, before `whole_` copies the row:
      // -2 counts as 0 in both.
      free[period][column] = std::max(free[period][column], 0.0F);
    }
    whole_.insert(whole_.end(), free[period], free[period] + columns);
  }
}

void Ledger::clear() {
  bookings_.clear();
  takes_.clear();
  kept_ = false;
}

void Ledger::book(Booking booking, float free, float whole) {
  booking.freeBefore = capacity_.free(booking.period, booking.column);
  booking.wholeBefore = capacity_.whole(booking.period, booking.column);
  bookings_.push_back(booking);
  capacity_.set(booking.period, booking.column, free, whole);
}

void Ledger::take(StockTake take) {
  // A take of nothing is still listed, but touches no stock; the rollback skips it likewise.
  if (take.quantity > 0) {
    double& stock = stocks_[take.period][take.material];
    take.stockBefore = stock;
    stock -= take.quantity;
  }
  takes_.push_back(take);
}

// Goes from the newest entry back: where one cell went from 8 to 5 and then to 1, the older
// booking restores the 8 last. Once `kept_` is set, nothing is undone.
void Ledger::rollbackTo(Mark mark) {
  if (kept_) return;
  for (; bookings_.size() > mark.bookings; bookings_.pop_back()) {
    const Booking& last = bookings_.back();
    capacity_.set(last.period, last.column, last.freeBefore, last.wholeBefore);
  }
  for (; takes_.size() > mark.takes; takes_.pop_back()) {
    const StockTake& last = takes_.back();
    if (last.quantity > 0) stocks_[last.period][last.material] = last.stockBefore;
  }
}

}  // namespace planning
