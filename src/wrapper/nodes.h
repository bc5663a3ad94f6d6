#pragma once

#include <optional>
#include <span>
#include <vector>

#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/routing.h"
#include "wrapper/data.h"

namespace wrapper {

// What a chart has to know of a node before it can be placed.
struct BarSetup {
  const GfCalendar* calendar;
  BandMarking bandMarking;
  int subRowCode;
  bool excludedFromOverlapBar;
  std::span<const GfLayer* const> layers;
};

// An activity of a project. The engine keeps a node as long as it has a wrapper.
class GfNode : public Typed<GfDCUser, NodeAttr> {
 public:
  using Parent = GfObject;  // a project, or one of its charts
  GfNode(GfObject& parent, NodeKind kind);
  GfNode(GfClient& client, Handle handle);

  // What it has in one chart.
  AspectOf<ChartNodeAttr> in(const GfChart& chart) const;
  // Its neighbours in another net than the project's.
  AspectOf<NodeAttr> in(const GfStructure& structure) const;
  // What new nodes start with.
  static AspectOf<NodeAttr> defaults(GfClient& client);
  static AspectOf<ChartNodeAttr> defaults(GfChart& chart);

  // Counted from 0; null outside of the list.
  GfNode* getPredecessor(int32_t index, const GfStructure* net = nullptr) const;
  GfNode* getSuccessor(int32_t index, const GfStructure* net = nullptr) const;

  // Without a chart, for all of them.
  virtual int setCalendar(const GfChart* chart, const GfCalendar* calendar);
  virtual bool isClusterNode() const { return false; }

  int addHighlight(const GfChart& chart, const GfHighlight& highlight);
  int removeHighlight(const GfChart& chart, const GfHighlight& highlight);
  // The number of its row in the raster; 0 while the chart doesn't show it.
  int getRow(const GfChart& chart) const;
  int placeInRow(const GfChart& chart, int row);
  // Those of its bar, in the order of the engine; none while it isn't in the chart.
  std::vector<GfLayer*> getLayers(const GfChart& chart) const;
  // Gives its bar just these. True when others had to go for them.
  bool setLayers(const GfChart& chart, std::span<const GfLayer* const> layers);
  bool setUpBar(const GfChart& chart, const BarSetup& setup);  // the same
  // The time that one layer takes, and the calendar that interrupts it; a start of 0 without dates.
  struct Block {
    uint32_t start = 0;
    uint32_t end = 0;
    const GfCalendar* calendar = nullptr;
    bool operator==(const Block&) const = default;
  };
  Block getBlock(const GfChart& chart, const GfLayer& layer) const;
  // Of the node's box in world units, or of that of one layer.
  std::optional<Point> getCoord(const GfChart& chart, BoxMeasure measure,
                                const GfLayer* layer = nullptr) const;

  // In a net chart: hides or shows what lies below it in `clusters`. Links of the project's net
  // stand in for those of hidden nodes.
  int collapseInStructure(const GfChart& chart, const GfStructure* clusters);
  int expandInStructure(const GfChart& chart, const GfStructure* clusters);

  void delegateSetFieldMarkType(GfObject&, GfChart& chart, TextView field, MarkType type) override;
  void delegateUpdate(GfChart& chart) override;

 private:
  using StructureChange = int (*)(int32_t, Handle, Handle, Handle, Handle, Handle, Handle);
  int changeInStructure(StructureChange change, const GfChart& chart, const GfStructure* clusters);
  GfNode* getNeighbour(const NodeAttr::Get<int>& count, const NodeAttr::Get<NodeAttr>& list,
                       int32_t index, const GfStructure* net) const;
};

// A node that stands for a record of the application.
class GfLogicNode : public GfNode {
 public:
  explicit GfLogicNode(GfObject& parent, NodeKind kind = NodeKind::standard)
      : GfNode(parent, kind) {}
  GfLogicNode(GfClient& client, Handle handle) : GfNode(client, handle) {}
};

using GfLegendNode = OfKind<GfLogicNode, NodeKind::legend>;

// Stands for a group of others.
class GfClusterNode : public OfKind<GfNode, NodeKind::cluster> {
 public:
  using OfKind::OfKind;
  bool isClusterNode() const override { return true; }
};

// How a chart shows a link.
struct LinkLook {
  const GfHighlight& highlight;  // its only one
  int startSymbol;
  int endSymbol;
  const GfLinkRouter& router;
  RoutingKind routing;
};

// A relation between two nodes.
class GfLink : public Typed<GfDCUser, LinkAttr> {
 public:
  explicit GfLink(GfProject& project);  // in its net
  explicit GfLink(GfStructure& structure);
  GfLink(GfClient& client, Handle handle);

  AspectOf<ChartLinkAttr> in(const GfChart& chart) const;
  // False when it had them already.
  bool setEnds(const GfNode& predecessor, const GfNode& successor);
  bool hasBothEnds() const;
  // What new links start with.
  static AspectOf<LinkAttr> defaults(GfClient& client);
  static AspectOf<ChartLinkAttr> defaults(GfChart& chart);

  int addHighlight(const GfChart& chart, const GfHighlight& highlight);
  int removeHighlight(const GfChart& chart, const GfHighlight& highlight);
  // Leaves alone what is so already.
  int setLook(const GfChart& chart, const LinkLook& look);
  std::optional<Point> getCoord(const GfChart& chart, BoxMeasure measure) const;
  std::optional<Point> getCoord(const GfChart& chart, PathStep step) const;  // along its path

 private:
  std::optional<Point> getCoord(const GfChart& chart, int32_t mode) const;
};

}  // namespace wrapper
