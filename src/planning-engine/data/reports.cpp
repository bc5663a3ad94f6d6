/*
 * Gathers rows of words and hands them to the call-back as an array of pointers, in which reports
 * start at row 1. A collected row (code 0) stays until the next real code delivers it together
 * with its own row. While reports are held, pass() stores copies instead, and release() delivers
 * them in their old order.
 */
#include "planning-engine/data/reports.h"

#include <algorithm>
#include <utility>

namespace planning {

void Reports::send(int32_t code, std::initializer_list<int32_t> words) {
  pass(code, {words.begin(), words.size()});
}

void Reports::sendAtOnce(int32_t code, std::initializer_list<int32_t> words) {
  deliver(code, {words.begin(), words.size()});
}

void Reports::collect(std::initializer_list<int32_t> words) {
  pass(0, {words.begin(), words.size()});
}

void Reports::pass(int32_t code, std::span<const int32_t> row) {
  if (!isHolding_) return deliver(code, row);
  Held& report = held_.emplace_back();
  report.code = code;
  std::copy(row.begin(), row.end(), report.row.begin());
}

void Reports::deliver(int32_t code, std::span<const int32_t> row) {
  const std::size_t number = ++collected_;
  while (rows_.size() <= number) pointers_.push_back(rows_.emplace_back().data());
  // Rows are used again, so words that a shorter report doesn't set must not keep old values.
  rows_[number].fill(0);
  std::copy(row.begin(), row.end(), rows_[number].begin() + 1);
  if (code == 0) return;
  collected_ = 0;
  callback_(code, pointers_.data());
}

std::vector<Reports::Held> Reports::takeFrom(Mark mark) {
  const auto first = held_.begin() + static_cast<std::ptrdiff_t>(mark);
  std::vector<Held> taken(first, held_.end());
  held_.erase(first, held_.end());
  return taken;
}

void Reports::release() {
  isHolding_ = false;
  for (const Held& report : std::exchange(held_, {})) deliver(report.code, report.row);
}

}  // namespace planning
