#pragma once

#include <cstdint>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"
#include "app/model/chart/dates/node_dates.h"

namespace app {

class RyLogicNode;

// The bars that start first, or those that end last. Their labels are those that may reach beyond
// the ends of the time scale.
class OuterBars {
 public:
  enum class Side { first, last };
  explicit OuterBars(Side side) : side_(side) {}

  void clear() { bars_.clear(); }
  void add(std::vector<DatedNode> nodes);  // new ones, or such with new dates
  std::vector<DatedNode> get() const;      // that are still there

 private:
  struct Bar {
    Watched<RyLogicNode> node;
    DateSpan dates;
  };
  const Side side_;
  std::vector<Bar> bars_;
};

}  // namespace app
