#pragma once

#include <vector>

#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "foundation/collections/set.h"
#include "vocabulary/nine_point.h"

// Nodes and links that stand for groups of others in one kind of chart. In all other charts such a
// node is an ordinary one.
namespace engine {

class YcFormat;

// A stack of siblings in a tree chart. Its top node alone is drawn, in a format of the pile's that
// shows copies behind it.
class YcPileNode : public YcProjectNode {
  KL_CLASS(1710, 1710, YcProjectNode::classId)

 public:
  explicit YcPileNode(KlSystem* system);
  ~YcPileNode() noexcept override;

  YcStructNode* getTopNode() const { return topNode_.get(); }  // null while it is empty
  int getMemberCount() const { return memberCount_; }
  // The most members that show. 0 and below change nothing.
  int getMaxDepth() const { return maxDepth_; }
  void setMaxDepth(int16_t depth);

  // The top node's own format, which the pile's follows. Null stands for the default one.
  YcFormat* getBaseFormat() const { return baseFormat_.get(); }
  void setBaseFormat(YcFormat* format);

  // For the nodes of tree charts, which know their pile and have their chart laid out anew. The
  // top node wears the pile's format, and gets its own back when it leaves the top.
  void addNode(YcStructNode& node);                            // the first one becomes the top
  void removeNode(YcStructNode& node, YcStructNode* nextTop);  // that matters if this is the top
  void setTopNode(YcStructNode* node);

  void copyAttributesTo(YcProjectNode& target) const override;
  void fields(Fields& fields) override;

 private:
  void updatePileDepth();

  Ref<YcStructNode> topNode_;
  Ref<YcFormat> baseFormat_;
  Ref<YcFormat> pileFormat_;
  int16_t memberCount_ = 0;
  int16_t maxDepth_ = 10;
};

// The cells that a cluster takes in the cluster around it.
struct ClusterCells {
  int16_t startRow = 0;
  int16_t startColumn = 0;
  int16_t rowSpan = 1;
  int16_t columnSpan = 1;
};

// A group of nodes in a net chart.
class YcClusterNode : public YcProjectNode {
  KL_CLASS(1703, 1703, YcProjectNode::classId)

 public:
  explicit YcClusterNode(KlSystem* system) : YcProjectNode(system) {}

  void fields(Fields& fields) override;

  ClusterCells cells;
  // Among the cells of its members, the one that it takes when it is collapsed.
  NinePoint collapseAnchor = NinePoint::topLeft;
  PerAxis<int16_t> collapsedOffset;
};

// Where the links of a bundle meet.
class YcBundleNode : public YcProjectNode {
  KL_CLASS(1714, 1714, YcProjectNode::classId)

 public:
  explicit YcBundleNode(KlSystem* system) : YcProjectNode(system) {}  // for loading
  YcBundleNode(KlSystem* system, YcChart& chart);  // with an empty chart node there

  void fields(Fields& fields) override;
};

// Leads to a bundle node or away from it, and stands for the links that are tied into it.
class YcBundleLink : public YcProjectLink {
  KL_CLASS(1715, 1715, YcProjectLink::classId)

 public:
  explicit YcBundleLink(KlSystem* system) : YcProjectLink(system), members_(make<KlOrdSet>()) {}

  YcBundleNode* getBundleNode() const;
  LinkEnd getOuterEnd() const;  // the one that is not at the bundle node
  KlOrdSet& getMembers() const { return *members_; }
  std::vector<YcProjectLink*> getMemberLinks() const;

  void fields(Fields& fields) override;

 private:
  Ref<KlOrdSet> members_;
};

}  // namespace engine
