#pragma once

#include <memory>
#include <vector>

#include "engine/core/chart/chart.h"
#include "vocabulary/layouter.h"

namespace engine {

class BandOccupancy;
class LayoutRanks;
class YcClusterFrame;

// Shows a project as a network. All its rows and columns are rank bands: each has a sub-band for
// nodes, and beside that the tracks of links, on which no node can lie.
//
// The flow runs through the bands of one axis, the ranks. Those of the other one, which
// `getOrientation` answers, are the lanes. From left to right, ranks are columns and lanes rows.
//
// The chart keeps itself clean: links give way to a node, and a node is placed inside of the frames
// of its clusters and outside of all others.
class YcNetChart : public YcChart {
  KL_CLASS(245, 245, YcChart::classId)

 public:
  explicit YcNetChart(KlSystem* system);
  ~YcNetChart() noexcept override;
  void shutDown() override;
  ChartKind getKind() const override { return ChartKind::net; }

  // Nodes stay in their cells when it changes, and links take the ports of the new flow. A chart
  // follows the client's default until it has a flow of its own.
  MainFlow getFlow() const { return flow_; }
  void setFlow(MainFlow flow, bool own = true);
  bool hasOwnFlow() const { return ownFlow_; }
  Axis getOrientation() const override;
  Axis getRankAxis() const { return across(getOrientation()); }

  YcBand* createBand(Axis axis, Placement placement, YcBand* reference) override;
  BandType getContentBandType() const override;
  void noteBandRemoved(YcBand& band) override;
  void noteBandsReordered() override;

  // Where that cell is taken, or frames do not allow it, into one nearby; see
  // `fitCellIntoClusterFrame`.
  void placeNode(YcStructNode& node, YcBand& row, YcBand& column) override;
  PerAxis<bool> removeNode(YcStructNode& node) override;

  // The project system's one for nets, unless it has its own.
  YcLinkLayouter* getLinkLayouter(bool useDefault = true) override;
  int32_t getLinkTrackWidth(bool resolve = true) const override;
  void notePathRemoved(const YcChartLink& link) override;
  BandOccupancy& occupancy() const { return *occupancy_; }

  // Ranks with the same key form a layout rank, which has a title and, in border mode, separators.
  LayoutRanks& layoutRanks() const { return *layoutRanks_; }
  std::span<const Ref<YcLayoutRankBandElement>> getLayoutRanks() const override;
  int32_t getRankBorderMode() const override;
  void setRankBorderMode(int32_t mode) override;
  YcBand* addBorderBox(YcBox* box, BorderSide side) override;
  void removeBorderBoxes(YcBox* box, BorderSide side) override;

  // Frames that wait for it are fitted to their members, inner ones first. Unless the updates of
  // frames are suspended, that follows each change by itself.
  void refitFrames() override;
  void noteFramePending(YcClusterFrame& frame);
  void forgetFrame(const YcClusterFrame& frame);

  // For a scope in which nodes go exactly where they are put: whoever does that answers for the
  // frames. Those of their clusters are fitted afterwards.
  class [[nodiscard]] ExactPlacement {
   public:
    explicit ExactPlacement(YcNetChart& chart);
    ~ExactPlacement() { chart_.placesExactly_ = before_; }
    ExactPlacement(const ExactPlacement&) = delete;

   private:
    YcNetChart& chart_;
    const bool before_;
  };

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  void relayoutAnnotations() override;
  void followMovedNode();

  MainFlow flow_;
  bool ownFlow_ = false;
  bool placesExactly_ = false;
  std::unique_ptr<BandOccupancy> occupancy_;
  std::unique_ptr<LayoutRanks> layoutRanks_;
  std::vector<Ref<YcClusterFrame>> pendingFrames_;
};

// For new net charts of a client, and for those that have no flow of their own.
void setDefaultFlow(YcChartSystem& client, MainFlow flow);

}  // namespace engine
