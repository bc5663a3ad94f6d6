#pragma once

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/core/geometry.h"
#include "vocabulary/routing.h"

namespace engine {

class YcBand;
class YcChartLink;

// How many links a chart has of each routing kind. It spares the chart a walk over all links when
// none is concerned.
class LinkCounts {
 public:
  void count(RoutingKind kind, int change) { byKind_[slotOf(kind)] += change; }
  int ofKind(RoutingKind kind) const { return byKind_[slotOf(kind)]; }
  // Few on lines of their own are all laid anew, as in a new chart: that takes some 6 ms.
  bool areFewOnBands() const { return ofKind(RoutingKind::bands) <= 200; }
  bool any() const {
    return std::ranges::any_of(byKind_, [](int links) { return links > 0; });
  }
  bool anyRouted = false;  // or was to be, whenever that was

 private:
  static int slotOf(RoutingKind kind) {
    return int(kind <= RoutingKind::direct ? kind : RoutingKind::unchanged);
  }

  int byKind_[int(RoutingKind::direct) + 1] = {};
};

// What a caller wishes of the route of one link. All of it matters in net charts only.
struct RouteWishes {
  YcBand* row = nullptr;  // bands to run through
  YcBand* column = nullptr;
  bool mark = true;
  bool handled = false;
  YcBand* exitTrack = nullptr;  // from its first node to those bands, and from there to its last
  YcBand* entryTrack = nullptr;
};

struct RouteRequest {
  Ref<YcChartLink> link;
  Ref<YcBand> row;
  Ref<YcBand> column;
  bool mark = true;
  bool handled = false;
  Ref<YcBand> exitTrack;
  Ref<YcBand> entryTrack;
};

// Links in the order in which they came, each once, with its latest wishes.
class RouteRequests {
 public:
  RouteRequests();
  ~RouteRequests();

  void add(YcChartLink& link, const RouteWishes& wishes = {});
  void drop(const YcChartLink& link);
  std::vector<RouteRequest> takeAll();

 private:
  std::vector<RouteRequest> requests_;  // those that were dropped are empty
  std::unordered_map<const YcChartLink*, std::size_t> places_;
};

// What one chart knows of the routing of its links; see YcLinkLayouter. Charts share their
// layouter, so each keeps this for itself.
class RoutingQueue {
 public:
  RouteRequests waiting;    // while routing is held
  RouteRequests unsettled;  // laid around whatever was there; see settleLinks
  // A link that leaves the chart must not go on holding its data here.
  void drop(const YcChartLink& link);
  void clear();

  int holds = 0;
  uint64_t placedConnectors = 0;  // ever
  // Links can outlive their chart by a moment, when a project ends or fails to load.
  const std::shared_ptr<LinkCounts> counts = std::make_shared<LinkCounts>();
};

}  // namespace engine
