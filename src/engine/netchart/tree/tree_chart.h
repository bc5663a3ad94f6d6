#pragma once

#include <array>
#include <cstdint>

#include "engine/core/chart/chart.h"
#include "engine/layout/trees/tree_layout.h"
#include "engine/links/tree_section.h"
#include "engine/raster/bands/graph_band.h"

namespace engine {

class YcCmdSystem;

// The plain values of a tree chart. After setting one, YcWBSChart::applyBandSettings shows it, or
// for the `options` rebuildTree.
struct TreeSettings {
  TreeOptions options;

  // Of the columns of lists.
  BandAlignment listAlignment = BandAlignment::start;
  uint8_t listOverlap = 100;  // percent

  int32_t parentRowDistance = 0;    // below the rows of horizontal parents
  int32_t verticalRowDistance = 0;  // below those of vertical nodes
  int32_t columnDistance = 0;       // behind every column
  int32_t verticalIndent = 0;       // before those of lists

  bool showsButtons = false;  // to expand and collapse the nodes of lists
  HiliteSlot buttonHilite;
  Ref<KlFreeObject> collapsedSymbol;  // these two are not saved
  Ref<KlFreeObject> expandedSymbol;
};

// Shows the project's tree as a work breakdown structure. Where a node lies follows from that tree
// and from the wishes of the chart's nodes alone; see tree_layout.h. Those who change either call
// `requestLayout`.
class YcWBSChart : public YcChart, private ExpandButtons {
  KL_CLASS(25, 25, YcChart::classId)

 public:
  explicit YcWBSChart(KlSystem* system);
  ~YcWBSChart() noexcept override;
  ChartKind getKind() const override { return ChartKind::tree; }
  void shutDown() override;

  // For a new chart that is in its project: all nodes of the tree get one here.
  void showProjectTree();
  // Brings every node of the tree to its place. Nodes and links that have it already stay, and so
  // do their bands; empty bands go. O(n). Nothing while Updates::treeRebuild is suspended.
  // Result::tooManyBands leaves the picture as it is.
  void layOut();
  // Leaves that to `layOutWaitingTrees`, so that any number of edits cost one layout.
  void requestLayout();
  // At once, after the nodes that wait in the tree without a parent have become top-level ones.
  void rebuildTree();
  // At once, in the order of the rows and columns that the nodes have in another chart.
  void layOutLike(const YcChart& source);
  int getLevelCount() const;

  TreeSettings treeSettings;
  // Gives the bands their alignment and overlap, and the four distances as their margins. While
  // those are all 0 margins stay as they are, unless they are `reset`.
  enum class Margins { kept, reset };
  void applyBandSettings(Margins margins = Margins::kept);
  void setOverlap(uint8_t percent) override;  // of all columns but those of lists

  // Where the trunk of a list leaves its parent, in percent from the middle of the bottom side.
  int getTrunkOffset() const;
  void setTrunkOffset(int offset);

  void placeNode(YcStructNode& node, YcBand& row, YcBand& column) override;
  YcLinkType* getPredefinedLinkType(int number) const override;  // that of a Branch
  YcLinkLayouter* getLinkLayouter(bool useDefault = true) override;
  int32_t getLinkCornerRadius(bool resolve = true) const override;  // also half of a button
  const ExpandButtons* getExpandButtons() const override;
  Click processClick(const RectWd& box) override;
  YcBand& getPageGroupEnd(YcBand& column) const override;  // a list stays with its top

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  void rebuildStructure() override { rebuildTree(); }
  void afterRowLayout(Updates resumed) override;
  void stopWaiting();
  void useTrunkOffset(int offset);
  void rowLimitFields(Fields fields);

  State stateOf(const YcStructNode& node) const override;
  YcHilite* getHilite() const override { return treeSettings.buttonHilite.get(); }
  KlFreeObject* getSymbol(State state) const override;

  std::array<Ref<YcLinkType>, 4> linkTypes_;
  bool waits_ = false;  // for its layout
};

// For all that is about to look at a picture, or to change it: lays out the client's tree charts
// that have asked for it. Not in a call-back, during which the bands must stay as they are.
void layOutWaitingTrees(YcCmdSystem& client);

}  // namespace engine
