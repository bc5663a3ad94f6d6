#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/netchart/net/band_area.h"
#include "engine/raster/frame.h"

namespace engine {

class YcClusterFrame;
class YcClusterNetNode;
class YcClusterNode;
class YcNetChart;
class YcProjectNode;
class YcStructure;

using FrameList = std::vector<YcClusterFrame*>;

// The rectangle around the members of a cluster: the nodes whose main predecessor in a structure is
// the cluster node, and the members of inner clusters that have no frame. It follows them by
// itself, unless its sizing is fixed; then it only grows.
//
// Each of its sides lies in an opening or closing band. Frames that stand side by side share such
// bands, and those of an outer frame lie outside of an inner one's.
class YcClusterFrame : public YcFrame {
  KL_CLASS(1704, 1704, YcFrame::classId, YcGraphObject::classId)

 public:
  explicit YcClusterFrame(KlSystem* system = nullptr);
  ~YcClusterFrame() noexcept override;
  FrameKind getKind() const override { return FrameKind::cluster; }

  // It has members once it has both. A frame that the cluster had before loses it.
  YcClusterNode* getClusterNode() const { return cluster_; }
  YcStructure* getStructure() const { return structure_; }
  void setClusterNode(YcClusterNode* cluster);
  void setStructure(YcStructure* structure);
  // For those of the two that end first.
  void forgetCluster() { cluster_ = nullptr; }
  void forgetStructure() { structure_ = nullptr; }

  bool hasMembers() const override { return !getMembers().empty(); }
  std::vector<YcProjectNode*> getMembers() const;
  std::vector<YcStructNode*> getNodes() const override;
  // This one first, the outermost last. Clusters that contain each other end the list.
  FrameList withFramesAround();

  // With its four bands.
  BandArea getOwnArea() const { return {getFirstBands(), getLastBands()}; }
  // What it has to enclose: members, inner frames, its box, and with a fixed sizing its own cells.
  BandArea collectMemberExtent() const;
  // The own area; while it waits to be fitted, what it is going to keep or enclose.
  BandArea getArea() const;
  bool isFixed() const { return clusterOptions.sizing == FrameSizing::fixed; }

  // It and the frames around it are fitted with YcNetChart::refitFrames.
  void awaitFitting();
  // At once, unless the chart's frames are suspended. Explicit bands count for this one time.
  void setFrameRect() override;
  void refitToMembers();                      // this frame alone
  void placeOverBands(const BandArea& area);  // an empty one takes it out of the raster
  // With a box that lies in cells. It returns with the next fitting, if it has anything to enclose.
  void removeFromRaster();

  // Its box lies in cells like a member, or with an anchor position at a point of the frame. It
  // is set anew when that position has changed.
  void setBox(YcBox* box) override;
  Crossing nearestCellInside(Crossing cell) const override;
  bool hasAnchorContainer() const override;
  std::optional<Side> getAnchorSide() const;  // whose band makes room for the box
  RectWd getBoxBoundingBox() const override;
  Overhang getBoxOverhang(Axis axis) const override;
  int32_t getSpaceInBand(const YcBand& border) const override;

  RectWd getBoundingBox() const override;
  UpdateBox getUpdateBox() const override;
  KlObject* identify(const RectWd& rect) override;  // itself, or its box
  void drawTitle(YcView& view) override;
  void copyAttributesTo(YcFrame& target,
                        const std::function<YcHilite*(YcHilite*)>& hiliteThere) override;

  void detach() override;
  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  YcNetChart* getNetChart() const;
  YcClusterNetNode* getNetNode() const;
  YcBand* findBorder(const BandArea& area, Axis axis, Edge edge);
  SizeWd getAnchorSize() const;  // 0 unless one is shown
  void anchorFields(Fields& fields);

  YcClusterNode* cluster_ = nullptr;
  YcStructure* structure_ = nullptr;
  bool waits_ = false;
  mutable bool measuring_ = false;  // against clusters that contain each other
};

// The nodes whose main predecessor is the cluster, or one of them that it `looksInto`; breadth
// first.
std::vector<YcProjectNode*> membersOfCluster(
    const YcStructure& structure, YcProjectNode& cluster,
    const std::function<bool(const YcProjectNode&)>& looksInto);

FrameList clusterFramesOf(const YcChart& chart);
// The frame of a cluster node; null without one.
YcClusterFrame* getClusterFrame(const YcChart& chart, const YcProjectNode& cluster);
// The same, but a missing one is made, and gets a handle.
YcClusterFrame& ensureClusterFrame(YcNetChart& chart, YcClusterNode& cluster,
                                   YcStructure& structure);
// Its frames lose it, and leave the raster.
void detachClusterFrames(YcStructure& structure);
// The innermost frame in which the node's cell belongs; null at the top. An expanded cluster lies
// in its own, a bundle in the one that all its neighbours have.
YcClusterFrame* findClusterFrameOfNode(const YcChart& chart, const YcProjectNode& node);

}  // namespace engine
