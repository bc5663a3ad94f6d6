#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <initializer_list>
#include <span>
#include <vector>

#include "planning-engine/engine_api.h"

namespace planning {

// Hands reports to the caller's call-back.
class Reports {
 public:
  using Mark = std::size_t;

  explicit Reports(ProgressCallback callback) : callback_(callback) {}

  // Sends the rows that were collected, and one more; `words` are its words 1, 2, ...
  void send(int32_t code, std::initializer_list<int32_t> words);
  void sendAtOnce(int32_t code, std::initializer_list<int32_t> words);  // also while others wait
  void collect(std::initializer_list<int32_t> words);

  // From now on reports wait until they are released.
  void hold() { isHolding_ = true; }
  void release();

  static constexpr std::size_t rowWords = 20;  // behind the first one, which is 0
  struct Held {
    int32_t code;  // 0: it is only collected
    std::array<int32_t, rowWords> row;
  };
  Mark mark() const { return held_.size(); }
  std::vector<Held> takeFrom(Mark mark);
  void dropFrom(Mark mark) { held_.resize(mark); }
  void add(const std::vector<Held>& reports) {
    held_.insert(held_.end(), reports.begin(), reports.end());
  }

 private:
  void pass(int32_t code, std::span<const int32_t> row);
  void deliver(int32_t code, std::span<const int32_t> row);

  ProgressCallback callback_;
  std::deque<std::array<int32_t, rowWords + 1>> rows_;
  std::vector<int32_t*> pointers_;  // to the rows
  std::size_t collected_ = 0;
  bool isHolding_ = false;
  std::vector<Held> held_;
};

}  // namespace planning
