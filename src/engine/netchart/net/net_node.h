#pragma once

#include "engine/graph/chart_node.h"

namespace engine {

class YcClusterFrame;
class YcProjectNode;

// A node in a net chart: a cell that shows its data in a node format.
class YcNetNode : public YcStructNode {
  KL_CLASS(244, 244, YcStructNode::classId, chartNodeKind, KlFreeObject::classId)

 public:
  YcNetNode() = default;  // for loading
  YcNetNode(YcChart& chart, YcProjectNode& node);

  // Of the class that suits the node.
  static Ref<YcNetNode> create(YcChart& chart, YcProjectNode& node);

  void fields(Fields& fields) override;
};

// A cluster in a net chart. Its cell stands for the members while it is collapsed; while it is
// expanded, its frame is drawn around them.
class YcClusterNetNode : public YcNetNode {
  KL_CLASS(1713, 1713, YcNetNode::classId, YcStructNode::classId, chartNodeKind,
           KlFreeObject::classId)

 public:
  YcClusterNetNode();  // for loading
  YcClusterNetNode(YcChart& chart, YcProjectNode& cluster);
  ~YcClusterNetNode() noexcept override;

  YcFrame* getClusterFrame() const override;
  YcClusterFrame* getFrame() const { return frame_.get(); }  // null without one
  void dropFrame();  // before it ends: the frame leaves the raster, and stays in its table

  void fields(Fields& fields) override;

 private:
  friend class YcClusterFrame;  // binds itself
  Ref<YcClusterFrame> frame_;
};

}  // namespace engine
