#pragma once

#include <cstdint>

namespace app {

class RyBarChart;

// While this lives, a time scale whose end follows the nodes goes on behind the end of the project.
// Another scale stays as it is.
class [[nodiscard]] ProlongedScale {
 public:
  ProlongedScale(RyBarChart& chart, int32_t x);  // until the diagram reaches there
  explicit ProlongedScale(RyBarChart& chart);    // until all bars have room for their labels
  ~ProlongedScale() noexcept(false);             // lack of memory fails the call
  ProlongedScale(const ProlongedScale&) = delete;
  ProlongedScale& operator=(const ProlongedScale&) = delete;

 private:
  bool followsNodes() const;
  void prolongTo(int32_t x);

  RyBarChart& chart_;
};

}  // namespace app
