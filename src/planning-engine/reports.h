#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <initializer_list>
#include <vector>

#include "planning-engine/engine_api.h"

namespace planning {

// Hands reports to the caller's call-back.
class Reports {
 public:
  explicit Reports(ProgressCallback callback) : callback_(callback) {}

  // Sends one row; `words` are its words 1, 2, ...
  void send(int32_t code, std::initializer_list<int32_t> words);

  // Collects a row for sendCollected(), which ends the rows with one of zeros.
  void collect(std::initializer_list<int32_t> words);
  void sendCollected(int32_t code);

 private:
  using Row = std::array<int32_t, 21>;
  void fill(std::size_t row, std::initializer_list<int32_t> words);

  ProgressCallback callback_;
  std::deque<Row> rows_;
  std::vector<int32_t*> pointers_;  // to the rows
  std::size_t collected_ = 0;
};

}  // namespace planning
