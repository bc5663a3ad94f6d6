/*
 * Books load against capacity and takes material from stock in the caller's own tables, with the
 * old values kept in each entry so that rollbackTo() can put them back. begin() marks where a task
 * starts, book() and take() append, and undoing pops from the end down to a mark. The first look
 * at a material lists its periods with stock; take() and rollbackTo() then keep that list in step
 * with the quantities.
 */
#include "planning-engine/data/ledger.h"

#include <algorithm>
#include <iterator>

namespace planning {

Capacity::Capacity(float** free, int periods, int columns)
    : free_(free), columns_(static_cast<std::size_t>(columns)) {
  whole_.reserve(static_cast<std::size_t>(periods) * columns_);
  for (int period = 0; period < periods; ++period) {
    for (int column = 0; column < columns; ++column) {
      // Raised before the copy into whole_, so that free and whole start out equal and used() is
      // false for a period without bookings.
      free[period][column] = std::max(free[period][column], 0.0F);
    }
    whole_.insert(whole_.end(), free[period], free[period] + columns);
  }
}

void Ledger::forget() {
  bookings_.clear();
  takes_.clear();
  emptied_.clear();
  start_ = {};
}

void Ledger::begin() {
  start_ = mark();
  kept_ = false;
}

void Ledger::book(Booking booking, float free, float whole) {
  booking.freeBefore = capacity_.free(booking.period, booking.column);
  booking.wholeBefore = capacity_.whole(booking.period, booking.column);
  if (booking.queue.direction != 0) {
    booking.queueBefore = capacity_.queue(booking.period, booking.column);
    capacity_.setQueue(booking.period, booking.column, booking.queue);
  }
  bookings_.push_back(booking);
  capacity_.set(booking.period, booking.column, free, whole);
}

void Ledger::take(StockTake take) {
  emptied_.resize(takes_.size() + 1);
  takes_.push_back(take);
  if (take.quantity <= 0) return;
  double& stock = stocks_[take.period][take.material];
  // Has to come before the quantity drops: a material met for the first time is listed from the
  // stock as it stands, and atFirst keeps that.
  std::set<int>& periods = stockOf(take.material).periods;
  takes_.back().stockBefore = stock;
  stock -= take.quantity;
  if (stock <= 0) emptied_.back() = periods.extract(take.period);
}

Ledger::Stocked& Ledger::stockOf(int material) {
  const auto [listed, isNew] = stocked_.try_emplace(material);
  auto& [periods, atFirst] = listed->second;
  if (isNew) atFirst.resize(static_cast<std::size_t>(stockPeriods_));
  for (int period = 1; isNew && period < stockPeriods_; ++period) {
    if (stocks_[period][material] <= 0) continue;
    periods.insert(periods.end(), period);
    atFirst[static_cast<std::size_t>(period)] = true;
  }
  return listed->second;
}

std::optional<int> Ledger::nextPeriodWithStock(int material, int period) {
  const std::set<int>& periods = stockOf(material).periods;
  const auto next = periods.upper_bound(period);
  return next == periods.end() ? std::nullopt : std::optional(*next);
}

int Ledger::periodWithStock(int material, int latest) {
  const std::set<int>& periods = stockOf(material).periods;
  const auto after = periods.upper_bound(latest);
  // With stock in periods 2, 5 and 9, a latest of 6 gives 5 and a latest of 1 gives 0.
  return after == periods.begin() ? 0 : *std::prev(after);
}

void Ledger::rollbackTo(Mark mark) {
  // Newest first, so that a period booked twice ends with the values from before its first
  // booking.
  for (; bookings_.size() > mark.bookings; bookings_.pop_back()) {
    const Booking& last = bookings_.back();
    capacity_.set(last.period, last.column, last.freeBefore, last.wholeBefore);
    if (last.queue.direction != 0) capacity_.setQueue(last.period, last.column, last.queueBefore);
  }
  for (; takes_.size() > mark.takes; takes_.pop_back()) {
    const StockTake& last = takes_.back();
    if (last.quantity > 0) stocks_[last.period][last.material] = last.stockBefore;
    if (auto& period = emptied_[takes_.size() - 1])
      stocked_[last.material].periods.insert(std::move(period));
  }
}

}  // namespace planning
