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

void RoutingQueue::drop(const YcChartLink& link) {
  if (const auto place = places_.extract(&link)) requests_[place.mapped()] = {};
}

std::vector<RoutingQueue::Request> RoutingQueue::takeAll() {
  if (requests_.empty()) return {};
  places_ = {};
  std::erase_if(requests_, [](const Request& request) { return !request.link; });
  return std::exchange(requests_, {});
}

}  // namespace engine
