#pragma once

#include <cstdint>

#include "engine/layout/nets/net_plan.h"

// Carries the plan of a layout out in its chart.
namespace engine {

class YcProjectSystem;

// Tells the client's functions how many nodes are placed: after each step of so many, and after the
// last. Result::layoutStopped when the client asks for that.
class LayoutProgress {
 public:
  LayoutProgress(const YcChart& chart, std::size_t total);
  void countNode();

 private:
  const YcProjectSystem& client_;
  const int32_t total_;
  int32_t done_ = 0;
};

// Result::tooManyBands unless the raster can take the plan.
void checkRoomFor(const NetPlan& plan, const YcNetChart& chart);

// Takes the plan's nodes, links and frames out of the chart and puts them in anew. Rank k goes to
// the band 2k behind the first, so that annotations have one between two ranks.
void runLayout(const NetLayoutTask& task, const NetLayoutSettings& settings, const NetPlan& plan);

}  // namespace engine
