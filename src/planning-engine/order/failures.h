#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "planning-engine/engine.h"

namespace planning {

// What is known of tasks that found no room. Where they are left out in the end, that is the
// reason.
class Failures {
 public:
  explicit Failures(Engine& engine) : engine_(engine) {}

  // Takes the reports since the mark.
  void add(int task, Reports::Mark reported);

  // What is known up to now comes from places that are kept, and `dropNew` leaves it.
  void keep() { kept_ = failures_.size(); }
  void dropNew() { failures_.resize(kept_); }

  void tell();

 private:
  struct Failure {
    int task = 0;
    std::vector<double> columns = {};
    std::vector<std::vector<int32_t>> operations = {};
    std::vector<Reports::Held> reports = {};
  };

  Engine& engine_;
  std::vector<Failure> failures_;
  std::size_t kept_ = 0;
};

}  // namespace planning
