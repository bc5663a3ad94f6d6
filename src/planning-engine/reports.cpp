/*
 * Fills rows from word 1 on and hands the call-back pointers to them; row 0 stays zero.
 */
#include "planning-engine/reports.h"

#include <algorithm>

namespace planning {

// A deque doesn't move its rows as it grows at the end, so pointers_ stays valid.
void Reports::fill(std::size_t row, std::initializer_list<int32_t> words) {
  while (rows_.size() <= row) pointers_.push_back(rows_.emplace_back().data());
  rows_[row].fill(0);
  std::ranges::copy(words, rows_[row].begin() + 1);
}

void Reports::send(int32_t code, std::initializer_list<int32_t> words) {
  fill(1, words);
  callback_(code, pointers_.data());
}

void Reports::collect(std::initializer_list<int32_t> words) { fill(++collected_, words); }

void Reports::sendCollected(int32_t code) {
  fill(collected_ + 1, {});
  collected_ = 0;
  callback_(code, pointers_.data());
}

}  // namespace planning
