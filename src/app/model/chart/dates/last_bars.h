#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"
#include "app/model/chart/dates/node_dates.h"

namespace app {

class RyLogicNode;

// The bars that end last. Their labels are those that may reach behind the end of the time scale.
class LastBars {
 public:
  void clear() { bars_.clear(); }
  void add(std::vector<DatedNode> nodes);  // new ones, or such with new dates
  // Where they end in the chart, with their labels; nothing without any.
  std::optional<int32_t> getRightEnd(const GfChart& chart) const;

 private:
  struct Bar {
    Watched<RyLogicNode> node;
    uint32_t end;
  };
  std::vector<Bar> bars_;
};

}  // namespace app
