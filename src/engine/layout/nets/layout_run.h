#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/layout/nets/net_plan.h"

// Carries the plan of a layout out in its chart.
namespace engine {

class YcProjectSystem;

// Tells the client's functions how many nodes are placed: after each step of so many, and after the
// last. Result::layoutStopped when the client asks for that, or deletes what the layout works with.
class LayoutProgress {
 public:
  // The chart and its project are in use for as long as it lives.
  LayoutProgress(const NetLayoutTask& task, std::size_t total);
  void watch(const KlObject* object);  // besides the structures of the task
  void countNode();

 private:
  const YcProjectSystem& client_;
  KlSystem& system_;
  const int32_t total_;
  int32_t done_ = 0;
  const Ref<KlObject> project_;
  const Ref<YcNetChart> chart_;
  std::vector<std::pair<const KlObject*, Handle>> watched_;  // they may have ended
};

// Result::tooManyBands unless the raster can take the plan.
void checkRoomFor(const NetPlan& plan, const YcNetChart& chart);

// Takes the plan's nodes, links and frames out of the chart and puts them in anew. Rank k goes to
// the band 2k behind the first, so that annotations have one between two ranks.
void runLayout(const NetLayoutTask& task, const NetLayoutSettings& settings, const NetPlan& plan);

}  // namespace engine
