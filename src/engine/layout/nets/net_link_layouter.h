#pragma once

#include <span>

#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/route_search.h"

namespace engine {

class YcProjectLink;

// Lays the links of net charts on bands; see route_search.h. Each link has its own sections, and
// its head is the lane. One serves all net charts of a client that have none of their own.
class YcNetLinkLayouter : public YcLinkLayouter {
 public:
  using YcLinkLayouter::YcLinkLayouter;

 private:
  virtual LaneOrder getLaneOrder() const { return LaneOrder::targetFirst; }
  YcLinkType* getTypeOf(const YcChartLink& link) const override;
  void route(YcLinkInfo& info) override;
  // Rank by rank, falling links from the top and rising ones from the bottom: as each new track
  // lies next to the nodes, links that run side by side do not cross.
  void routeBatch(YcChart& chart, std::vector<RouteRequest> requests) override;

  bool measuresLater_ = false;  // the bands of a large batch, all at once
};

// Its links run straight on from their start as far as they can, and turn only then.
class YcRightDownLinkLayouter final : public YcNetLinkLayouter {
  KL_CLASS(1802, 1802)

 public:
  using YcNetLinkLayouter::YcNetLinkLayouter;
  ClassId getApiType() const override { return classId; }
  void fields(Fields& fields) override { KlRObj::fields(fields); }

 private:
  LaneOrder getLaneOrder() const override { return LaneOrder::sourceFirst; }
};

// Gives links that were routed one by one, or have given way to nodes, the routes that they would
// get together.
class YcLinkOptimizer final : public KlObject, public KlRObj {
  KL_CLASS(1801, 1801)

 public:
  explicit YcLinkOptimizer(KlSystem* system) : KlRObj(system) {}
  ClassId getApiType() const override { return classId; }
  void fields(Fields& fields) override { KlRObj::fields(fields); }

  // Those that are not drawn stay so.
  static void optimize(YcChart& chart, std::span<YcProjectLink* const> links);
};

}  // namespace engine
