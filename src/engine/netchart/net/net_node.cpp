/*
 * Makes the chart-side nodes of a net and ties a cluster's node to its frame. `create` picks the
 * class by the kind of project node, and the constructor hands the new cell to that project node
 * as its owner. A cluster's node and its frame know each other, so both `dropFrame` and the
 * destructor also tell the frame.
 */
#include "engine/netchart/net/net_node.h"

#include "engine/core/chart/chart.h"
#include "engine/core/project/group_nodes.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/raster/areas/cell.h"
#include "foundation/collections/set.h"
#include "foundation/core/fields.h"

namespace engine {

YcNetNode::YcNetNode(YcChart& chart, YcProjectNode& node) : YcStructNode(&chart) {
  const auto cell = make<YcCell>(chart.getSystem());
  cell->setOwner(&node);
  setCompoundObject(cell.get());
}

Ref<YcNetNode> YcNetNode::create(YcChart& chart, YcProjectNode& node) {
  if (node.isKindOf(YcClusterNode::classId)) return make<YcClusterNetNode>(chart, node);
  return make<YcNetNode>(chart, node);
}

void YcNetNode::fields(Fields& f) {
  YcStructNode::fields(f);
  Ref<KlObject> hiddenIn;  // the collapsed clusters around it tell that
  // Goes through an empty local only to keep the field's place in the file; nothing is kept of
  // what is loaded.
  f.since(27, 9, 1994).ref(hiddenIn);
}

YcClusterNetNode::YcClusterNetNode() = default;

YcClusterNetNode::YcClusterNetNode(YcChart& chart, YcProjectNode& cluster)
    : YcNetNode(chart, cluster) {}

YcClusterNetNode::~YcClusterNetNode() noexcept {
  if (frame_) frame_->forgetCluster();
}

YcFrame* YcClusterNetNode::getClusterFrame() const { return frame_.get(); }

void YcClusterNetNode::dropFrame() {
  // The local reference keeps the frame alive to the end, even if unbinding it clears `frame_`.
  const Ref<YcClusterFrame> frame = frame_;
  if (!frame || chart_->getSuspendedUpdates() == ~Updates::none) return;  // the chart is ending
  frame->clearBands();
  frame->clusterOptions.sizing = FrameSizing::fitted;
  frame->setClusterNode(nullptr);
}

// Files have room for the bands that a collapsed cluster spans. Here its members keep their places.
void YcClusterNetNode::fields(Fields& f) {
  YcNetNode::fields(f);
  f.ref(frame_);
  PerAxis<Ref<KlObject>> spanned{make<KlOrdSet>(), make<KlOrdSet>()};
  PerAxis<Ref<KlObject>> cell;
  uint8_t unused = 0;
  f.ref(spanned.row).ref(spanned.column).ref(cell.row).ref(cell.column);
  f.since(8, 9, 2015).u8(unused);
}

}  // namespace engine
