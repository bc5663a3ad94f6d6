/*
 * Keeps requests in a list in order of arrival, with a map from each link to its index, so that a
 * repeated request replaces its entry in place. A dropped one leaves an empty entry until the list
 * is packed or taken.
 */
#include "engine/layout/routing_queue.h"

#include "engine/links/chart_link.h"
#include "engine/raster/bands/band.h"

namespace engine {

RouteRequests::RouteRequests() = default;
RouteRequests::~RouteRequests() = default;

void RouteRequests::add(YcChartLink& link, const RouteWishes& wishes) {
  const auto place = places_.find(&link);
  const std::size_t index = place == places_.end() ? requests_.size() : place->second;
  if (index == requests_.size()) {
    requests_.emplace_back();
    places_.emplace(&link, index);
  }
  requests_[index] = {&link,          wishes.row,       wishes.column,    wishes.mark,
                      wishes.handled, wishes.exitTrack, wishes.entryTrack};
}

void RouteRequests::drop(const YcChartLink& link) {
  const auto place = places_.extract(&link);
  if (!place) return;
  requests_[place.mapped()] = {};
  // Packs when fewer than half are left: of 10 entries, 5 remaining are left alone, 4 are packed.
  if (places_.size() >= requests_.size() / 2) return;
  // Nobody may ever take the others, so the places of those that have gone are given back here.
  for (RouteRequest& request : takeAll()) {
    places_.emplace(request.link.get(), requests_.size());
    requests_.push_back(std::move(request));
  }
}

// Leaves the queue empty before the caller sees the result, so requests added meanwhile start a
// new list.
std::vector<RouteRequest> RouteRequests::takeAll() {
  if (requests_.empty()) return {};
  places_ = {};
  std::erase_if(requests_, [](const RouteRequest& request) { return !request.link; });
  return std::exchange(requests_, {});
}

void RoutingQueue::drop(const YcChartLink& link) {
  waiting.drop(link);
  unsettled.drop(link);
}

void RoutingQueue::clear() {
  waiting.takeAll();
  unsettled.takeAll();
}

}  // namespace engine
