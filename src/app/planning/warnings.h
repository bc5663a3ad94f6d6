#pragma once

#include <vector>

#include "app/planning/names.h"

namespace app::RyResourceScheduler {

// The warnings of a run. They are collected first and raised between its steps, so that no handler
// changes the document under the hands of a step.
class Warnings {
 public:
  struct Entry {
    Warning warning;
    Watched<RyNode> record;
    Text text;
  };

  explicit Warnings(RyMultiProject& project) : project_(project) {}

  // The text names the resource, if one is given, and else the record.
  void add(Warning warning, RyNode* record = nullptr, TextView resource = {});
  // With a text of its own: what is wrong with the record, or why it isn't planned.
  void addReason(Warning warning, RyNode& record, TextView reason);
  // Tells the view of those that wait. False when it answers with a stop; the rest is dropped then.
  [[nodiscard]] bool raise();

  const std::vector<Entry>& all() const { return entries_; }

 private:
  RyMultiProject& project_;
  std::vector<Entry> entries_;
  std::size_t raised_ = 0;
};

}  // namespace app::RyResourceScheduler
