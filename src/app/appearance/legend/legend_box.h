#pragma once

#include <memory>

namespace app {

class RyBarChart;
class RyBox;
class RyLegend;

// The legend in a box on the chart. The box must outlive it.
class LegendBox {
 public:
  explicit LegendBox(RyBox& box);
  ~LegendBox();

  // Explains the layers that the bars show now. A layer that the last bar has lost stays until
  // another one comes. False when nothing has changed since the last time: O(layers) then, else
  // O(nodes).
  bool renew(RyBarChart& chart);

 private:
  struct State;

  RyBox& box_;
  std::unique_ptr<const State> state_;
  std::unique_ptr<RyLegend> legend_;
};

}  // namespace app
