#pragma once

#include <vector>

#include "engine/layout/link_layouter.h"

namespace engine {

// Lays the links of tree charts, without any search. The links of one port share their way as far
// as it goes, like the teeth of a comb: each has only its last stretch to itself.
//
//   to a top port    down from the parent, along the link row below its row, down to the child
//   to a side port   down the parent's trunk, and across to the child. A wrapped column has its
//                    trunk in the link column before it, which is reached over the link row
//
// One serves all tree charts of a client; it is never stored.
class YcWBSLinkLayouter final : public YcLinkLayouter {
 public:
  using YcLinkLayouter::YcLinkLayouter;

 private:
  void route(YcLinkInfo& info) override;
  void routeBatch(YcChart& chart, std::vector<RouteRequest> requests) override;
};

// Takes the links to a node's children out of the picture. A link costs as much as its way has
// pieces; in the order that this function and the layouter's batches keep, that is always a few.
void detachLinksToChildren(const YcStructNode& parent);

// Measures the bands of a tree chart and lets its columns overlap, unless layout is suspended.
void fitTreeBands(YcChart& chart);

}  // namespace engine
