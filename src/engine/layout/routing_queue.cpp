#include "engine/layout/routing_queue.h"

#include "engine/links/chart_link.h"
#include "engine/raster/bands/band.h"

namespace engine {

RoutingQueue::RoutingQueue() = default;
RoutingQueue::~RoutingQueue() = default;

void RoutingQueue::add(YcChartLink& link, const RouteWishes& wishes) {
  const auto [place, isNew] = places_.try_emplace(&link, requests_.size());
  if (isNew) requests_.emplace_back();
  requests_[place->second] = {&link, wishes.row, wishes.column, wishes.mark, wishes.handled};
}

std::vector<RoutingQueue::Request> RoutingQueue::takeAll() {
  if (requests_.empty()) return {};
  places_ = {};
  return std::exchange(requests_, {});
}

}  // namespace engine
