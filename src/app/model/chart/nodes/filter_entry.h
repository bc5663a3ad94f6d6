#pragma once

#include "app/base/texts/text.h"
#include "app/filters/filter.h"

namespace app {

class RyBarChart;

// The filter entry of an element: a filter's name, one of the words that stand for a rule, or
// nothing. It is looked up once, and then tests many objects while no filter changes.
class FilterEntry {
 public:
  FilterEntry(RyBarChart& chart, TextView entry);

  // `ifEmpty` where there is no entry.
  bool passes(const FilteredObject& object, bool ifEmpty) const;

 private:
  enum class Kind { empty, always, never, automatically, collapsedInterface, filter };
  static Kind kindOf(TextView entry);
  bool passesFilter(const FilteredObject& object) const;

  RyBarChart& chart_;
  Kind kind_;
  const RyFilter* filter_ = nullptr;  // null for a name that no filter has
};

}  // namespace app
