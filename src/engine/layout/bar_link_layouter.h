#pragma once

#include "engine/layout/link_layouter.h"

namespace engine {

// Lays the links of bar charts on bands: horizontally in sub-bands of the rows, vertically on
// tracks in the time band. Each link has its own sections, and moves aside where another one runs.
//
// One serves all bar charts of a client; it is never stored.
class YcBarLinkLayouter final : public YcLinkLayouter {
 public:
  using YcLinkLayouter::YcLinkLayouter;

 private:
  RectWd getNodeBox(const YcStructNode& node) const override;
  YcLayerDef* getUsualLayer(const YcStructNode& node, LinkEnd end) const override;
  PortCode choosePortCode(const YcLinkInfo& info, LinkEnd end,
                          const std::vector<PortCode>& codes) const override;
  void route(YcLinkInfo& info) override;
  void routeBatch(YcChart& chart, std::vector<RouteRequest> requests) override;
  void settle(YcChart& chart) override;
  void layInOrder(YcChart& chart, std::vector<RouteRequest> requests);
};

}  // namespace engine
