/*
 * Puts a finished NetPlan into effect on a net chart. Nodes and frames are first taken out of the
 * chart, then lanes and ranks are turned into bands, and frames, nodes and matrix nodes are set
 * into them. Links are only requested at that stage: they wait until the hold on routing ends, and
 * after that the bands left empty can go and the clusters can learn their cells. LayoutProgress is
 * told of each placed node, reports to the client's functions, and refuses to go on if these
 * changed the bands or removed an object that the run still needs.
 */
#include "engine/layout/nets/layout_run.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>

#include "engine/core/chart/suspension.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/matrix_placement.h"
#include "engine/layout/routing.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/netchart/net/layout_ranks.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_places.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// A rank takes its own band and the gap behind it, so ranks lie at even offsets and gaps at odd
// ones. Three ranks use offsets 0, 2 and 4, with gaps at 1 and 3.
constexpr int kBandsOfRank = 2;

PerAxis<int> startOf(const ClusterCells& cells) { return {cells.startRow, cells.startColumn}; }
PerAxis<int> spanOf(const ClusterCells& cells) { return {cells.rowSpan, cells.columnSpan}; }

// One run over one plan. Clusters, lanes and ranks are found by their index in the plan, so
// frames_, lanes_ and ranks_ have to be filled in the plan's order. It keeps references to the
// task and the plan, which must outlive it.
class LayoutRun {
 public:
  LayoutRun(const NetLayoutTask& task, const NetLayoutSettings& settings, const NetPlan& plan)
      : task_(task),
        chart_(task.chart),
        settings_(settings),
        plan_(plan),
        laneAxis_(chart_.getOrientation()),
        rankAxis_(chart_.getRankAxis()),
        progress_(task, plan.nodes.size() + plan.matrix.size()) {
    for (const NetPlan::Node& each : plan.nodes) progress_.watch(each.node);
    for (const NetPlan::Link& each : plan.links) progress_.watch(each.link);
    for (const NetPlan::Cluster& each : plan.clusters) progress_.watch(each.node);
    for (YcProjectNode* const node : plan.matrix) progress_.watch(node);
  }

  void run() {
    const SuspendUpdates drawing(chart_, Updates::drawing);
    {
      // The guards end in reverse order. The layout is therefore no longer suspended when the hold
      // ends, which matters because waiting links are routed at that moment, and only if the
      // layout isn't suspended.
      const HoldRouting hold(chart_);
      const SuspendUpdates later(chart_, Updates::layout | Updates::frames);
      const KeepEmptiedBands keep(chart_.getRaster());
      clearChart();
      makeBands();
      if (!settings_.ignoresClusterCells) placeClusterFrames();
      placeNodes();
      chart_.refitFrames();
      placeMatrix();
      routeLinks();
    }
    // Must follow the block above: until the hold has ended, the tracks made for links are still
    // empty and would be deleted before their links arrive.
    deleteEmptyBands();
    finishClusterBands();
  }

 private:
  void clearChart() {
    const YcNetChart::ExactPlacement exactly(chart_);
    chart_.layoutRanks().clear();
    // A node that isn't shown in this chart has nothing to take out.
    const auto takeOut = [&](const YcProjectNode* node) {
      if (YcStructNode* const shown = node->findChartNode(chart_)) removeNodeFromChart(*shown);
    };
    for (const NetPlan::Node& each : plan_.nodes) takeOut(each.node);
    std::ranges::for_each(plan_.matrix, takeOut);
    std::ranges::for_each(plan_.hidden, takeOut);

    for (const NetPlan::Cluster& cluster : plan_.clusters) {
      YcClusterFrame& frame = ensureClusterFrame(chart_, *cluster.node, *task_.clusters);
      // Where the cells of the clusters count, a frame keeps the size they give it; otherwise it
      // follows its members.
      frame.clusterOptions.sizing =
          settings_.ignoresClusterCells ? FrameSizing::fitted : FrameSizing::fixed;
      // A frame from an earlier layout lets go of its old bands here, so that it doesn't stand in
      // the way of the new places.
      frame.removeFromRaster();
      frames_.push_back(&frame);
      progress_.watch(&frame);
    }
    chart_.layoutRanks().regroup();  // of the nodes that stay
  }

  void makeBands() {
    for (int i = 0; i < plan_.laneCount; ++i) lanes_.emplace_back(bandAt(laneAxis_, i));
    for (int i = 0; i < plan_.rankCount; ++i) {
      // The gap before rank i, at offset 2 * i - 1. The first rank has none before it.
      if (i > 0) widenForAnnotations(*bandAt(rankAxis_, kBandsOfRank * i - 1));
      ranks_.emplace_back(bandAt(rankAxis_, kBandsOfRank * i));
    }
  }

  YcBand* bandAt(Axis axis, int offset) const {
    // Offsets count from the first band behind the fixed ones, so offset 0 never hits a fixed
    // band.
    return ensureRankBand(chart_, axis, fixedBandsOf(axis) + offset);
  }

  void widenForAnnotations(YcBand& band) const {
    // Leaves room for at least two link tracks between ranks, and keeps the width of the node band
    // where that is larger.
    band.setWidth(std::max(band.getNodeBand()->getWidth(), 2 * chart_.getLinkTrackWidth()));
  }

  // ---- Frames that are placed by the cells of their clusters

  void placeClusterFrames() {
    // The area of a cluster may depend on the bands of its parent's frame, so the plan has to list
    // parents before their children. Frames are refitted in each turn, so that the next search
    // sees the current state.
    for (std::size_t i = 0; i < frames_.size(); ++i) {
      frames_[i]->placeOverBands(findAreaOf(i));
      frames_[i]->awaitFitting();
      chart_.refitFrames();
    }
  }

  // Its cells are band numbers. Where they lie outside of its parent's frame, or another frame or
  // node is there, it gets new lanes: at the end of its parent, or of the chart.
  BandArea findAreaOf(std::size_t index) const {
    const NetPlan::Cluster& cluster = plan_.clusters[index];
    Crossing first;
    Crossing last;
    for (const Axis axis : bothAxes) {
      // A start within the fixed bands moves to the first band behind them. A span of 0 counts as
      // 1: start 5 with span 3 gives bands 5 to 7, with span 0 just band 5.
      const int start = std::max(startOf(cluster.node->cells)[axis], fixedBandsOf(axis));
      first[axis] = ensureRankBand(chart_, axis, start);
      last[axis] =
          ensureRankBand(chart_, axis, start + std::max(spanOf(cluster.node->cells)[axis], 1) - 1);
    }
    if (isRoomFor(chart_, *cluster.node, {first, last})) return {first, last};

    const YcClusterFrame* const parent =
        cluster.parent == layered::kNoCluster ? nullptr : frames_[cluster.parent];
    if (parent) {
      // Steps from the parent's edge band towards its inside, so the child takes the ranks between
      // the two edges. Without a parent, the ranks found from the cells remain.
      const auto rankAt = [&](Edge edge) {
        return stepBand(chart_, *parent->getBand(rankAxis_, edge), opposite(edge));
      };
      first[rankAxis_] = rankAt(Edge::start);
      last[rankAxis_] = rankAt(Edge::end);
    }
    // One new lane serves as both first and last. Within a parent it goes before the end band, so
    // that the parent encloses it.
    first[laneAxis_] = last[laneAxis_] =
        parent
            ? chart_.createBand(laneAxis_, Placement::before, parent->getBand(laneAxis_, Edge::end))
            : chart_.createBand(laneAxis_, Placement::atEnd, nullptr);
    return {first, last};
  }

  // ---- Nodes

  // The plan keeps frames clear by itself, as long as nothing else has a say.
  bool framesCanTrustPlan() const {
    // Asked after clearChart, so the chart nodes found here are those that stay and that the plan
    // doesn't place.
    return settings_.ignoresClusterCells && !plan_.hasFixedNodes() &&
           collectShownChartNodes(chart_).empty();
  }

  Crossing plannedCellOf(const NetPlan::Node& each) const {
    Crossing cell;
    cell[laneAxis_] = lanes_[each.cell.row].get();
    cell[rankAxis_] = ranks_[each.cell.rank].get();
    if (settings_.ignoresClusterCells || each.cluster == layered::kNoCluster) return cell;

    // A member keeps its place among the others, wherever their frame is.
    const layered::Cell origin = plan_.clusters[each.cluster].area->first;
    // The frame may have landed elsewhere than planned, so only the distance from the cluster's
    // planned origin counts. With the frame's first rank band at 7 and its origin at rank 1, a
    // node of rank 3 gets band 7 + 2 * (3 - 1) = 11. Lanes have no gaps and count singly.
    const auto numberIn = [&](Axis axis) {
      return chart_.getRaster().getBandNo(*frames_[each.cluster]->getBand(axis, Edge::start));
    };
    cell[laneAxis_] =
        ensureRankBand(chart_, laneAxis_, numberIn(laneAxis_) + each.cell.row - origin.row);
    cell[rankAxis_] = ensureRankBand(
        chart_, rankAxis_, numberIn(rankAxis_) + kBandsOfRank * (each.cell.rank - origin.rank));
    return cell;
  }

  void placeNodes() {
    // Exact placement covers the whole loop if there are no frames or the plan keeps them clear.
    // Otherwise frames are refitted after each node, because the search for the next free cell
    // depends on where they are now.
    const bool exact = !chart_.findTable(YcFrame::classId) || framesCanTrustPlan();
    std::optional<YcNetChart::ExactPlacement> exactly;
    if (exact) exactly.emplace(chart_);
    for (const NetPlan::Node& each : plan_.nodes) {
      // The planned cell is a wish: nodes or frames that stay in the chart may already be there.
      // Links are left alone here, since routeLinks asks for all of them later.
      const Crossing cell = findFreeCell(chart_, plannedCellOf(each));
      placeChartNodeInCell(*each.node->getChartNode(chart_), cell.row, cell.column, Reroute::no);
      if (!exact) chart_.refitFrames();
      progress_.countNode();
    }
  }

  void placeMatrix() {
    const YcNetChart::ExactPlacement exactly(chart_);
    std::vector<YcStructNode*> nodes;
    for (YcProjectNode* const node : plan_.matrix) nodes.push_back(node->getChartNode(chart_));
    placeNodesInMatrix(chart_, nodes, settings_.matrixPlace);
    // Counted only once the whole matrix stands, so the client's functions aren't called while it
    // is half placed.
    for (std::size_t i = 0; i < nodes.size(); ++i) progress_.countNode();
  }

  // ---- The rest

  // The band itself, or the track that many steps from its nodes.
  YcBand* trackOf(YcBand& band, int number) {
    if (number == 0) return &band;
    const Placement outwards = number < 0 ? Placement::before : Placement::after;
    // Tracks are kept by side, the nearest first, and made on demand. For number -2 with none yet,
    // one goes before the node band and a second before that one; the second is returned. A later
    // request for -1 finds the first again, so links with the same number share a track.
    std::vector<Ref<YcBand>>& tracks = tracks_[{&band, outwards}];
    while (std::ssize(tracks) < std::abs(number)) {
      YcBand* const last = tracks.empty() ? band.getNodeBand() : tracks.back().get();
      tracks.emplace_back(
          chart_.getRaster().insertBand(band.getOrientation(), BandType::link, outwards, last));
    }
    return tracks[std::abs(number) - 1].get();
  }

  RouteWishes wishesFor(const NetPlan::Link& link) {
    RouteWishes wishes;
    const auto& [lane, exitTrack, entryTrack] = link.route;
    // Without a planned lane the link has no wishes at all; its exit and entry tracks are ignored
    // too.
    if (!lane) return wishes;
    (laneAxis_ == Axis::row ? wishes.row : wishes.column) =
        trackOf(*lanes_[lane->row], lane->track);
    // Zero means no wish. Exit tracks lie behind the first rank of the link, entry tracks behind
    // its last one.
    if (exitTrack > 0) wishes.exitTrack = trackOf(*ranks_[link.firstRank], exitTrack);
    if (entryTrack > 0) wishes.entryTrack = trackOf(*ranks_[link.lastRank], entryTrack);
    return wishes;
  }

  // Those of other structures too, if they were drawn before.
  void routeLinks() {
    for (const NetPlan::Node& each : plan_.nodes) {
      rerouteNodeLinks(*each.node->getChartNode(chart_), {.onlyUnrouted = true});
    }
    for (const NetPlan::Link& each : plan_.links) routeLink(chart_, *each.link, wishesFor(each));
  }

  void deleteEmptyBands() const {
    YcRaster& raster = chart_.getRaster();
    for (const auto& [beside, tracks] : tracks_) {
      for (const Ref<YcBand>& track : tracks) raster.deleteBandIfEmpty(track.get());
    }
    // Gaps between lanes stay if nodes have fixed positions that aren't to be compacted.
    const bool keepsGaps = settings_.usesFixedPositions && !settings_.compactsFixedPositions;
    if (!settings_.ignoresClusterCells) {
      // Where cells of clusters count, they are band numbers. Only lanes at the end may go, as
      // deleting others would shift the lanes behind them.
      raster.deleteEmptyBands(laneAxis_, Placement::atEnd);
    } else {
      if (!keepsGaps) raster.deleteEmptyBands(laneAxis_);
      raster.deleteEmptyBands(rankAxis_, Placement::atStart);
    }
    raster.deleteEmptyBands(rankAxis_, Placement::atEnd);
  }

  // Each cluster learns the cells that its frame has got.
  void finishClusterBands() const {
    // With cells that count, they were the input and stay as they are. Otherwise they are read
    // from the raster, which is right only after the empty bands have gone, since that changes
    // band numbers.
    if (!settings_.ignoresClusterCells) return;
    for (const YcClusterFrame* const frame : frames_) {
      if (!frame->hasAllBands() || !frame->getClusterNode()) continue;
      const auto number = [&](Axis axis, Edge edge) {
        return static_cast<int16_t>(chart_.getRaster().getBandNo(*frame->getBand(axis, edge)));
      };
      const auto span = [&](Axis axis) {
        return static_cast<int16_t>(number(axis, Edge::end) - number(axis, Edge::start));
      };
      frame->getClusterNode()->cells = {number(Axis::row, Edge::start),
                                        number(Axis::column, Edge::start), span(Axis::row),
                                        span(Axis::column)};
    }
  }

  const NetLayoutTask& task_;
  YcNetChart& chart_;
  const NetLayoutSettings settings_;  // the client's functions may change the layouter's
  const NetPlan& plan_;
  const Axis laneAxis_;
  const Axis rankAxis_;
  LayoutProgress progress_;
  FrameList frames_;  // of the plan's clusters
  std::vector<Ref<YcBand>> lanes_;
  std::vector<Ref<YcBand>> ranks_;
  // Beside each of them, outwards from its nodes.
  std::map<std::pair<YcBand*, Placement>, std::vector<Ref<YcBand>>> tracks_;
};

}  // namespace

// The total has to equal the number of calls to countNode, or the last report doesn't come at the
// end.
LayoutProgress::LayoutProgress(const NetLayoutTask& task, std::size_t total)
    : client_(YcProjectSystem::of(task.chart.getSystem())),
      system_(*task.chart.getSystem()),
      total_(static_cast<int32_t>(total)),
      project_(task.chart.getProject()),
      chart_(&task.chart) {
  watch(&task.net);
  watch(task.clusters);
}

void LayoutProgress::watch(const KlObject* object) {
  // Only the client's functions could remove objects during the run, so without them nothing is
  // watched. Objects without a handle can't be looked up again and are left out.
  const bool callsClient = client_.stopLayout || client_.nodeProgress;
  if (callsClient && handleOf(object) != 0) watched_.emplace_back(object, handleOf(object));
}

void LayoutProgress::countNode() {
  // Reports at each full step and at the very end: with step 10 and 25 nodes, at 10, 20 and 25. A
  // step of 0 or less counts as 1, which also avoids a division by zero.
  if (++done_ % std::max(client_.progressStep, 1) != 0 && done_ != total_) return;
  const auto bandChanges = [this] {
    const YcRaster& raster = chart_->getRaster();
    return std::pair(raster.bands(Axis::row).changes(), raster.bands(Axis::column).changes());
  };
  const auto changes = bandChanges();
  if (client_.stopLayout && client_.stopLayout(done_, total_) != 0) refuse(Result::layoutStopped);
  if (client_.nodeProgress) client_.nodeProgress(done_, total_);
  // The run goes on with bands it has already chosen, so a client that changes rows or columns
  // ends it.
  if (bandChanges() != changes) refuse(Result::layoutStopped);
  for (const auto& [object, handle] : watched_) {
    // Compares only the pointers, so an object that is gone isn't touched.
    if (objectOf(system_, handle) != object) refuse(Result::layoutStopped);
  }
}

// Counts the bands that a plan may need before the chart is changed; runLayout doesn't ask for
// this itself. Each cluster adds two border bands per axis, and a matrix adds its width and one
// more band. Three ranks, one cluster and no matrix need 2 * 3 - 1 + 2 = 7 bands, besides the
// outer ones. The sums use 64 bits, so that large plans don't overflow.
void checkRoomFor(const NetPlan& plan, const YcNetChart& chart) {
  const int64_t borders = 2 * std::ssize(plan.clusters);
  const int64_t matrix = matrixWidth(static_cast<int>(plan.matrix.size()), chart, {}) + 1;
  const auto fits = [&](Axis axis, int64_t bands) {
    const int outerBands = 2 * fixedBandsOf(axis) + 1;
    return bands + borders + outerBands <= YcRaster::maxBands;
  };
  const int64_t extra = plan.matrix.empty() ? 0 : matrix;
  if (!fits(chart.getRankAxis(), kBandsOfRank * (plan.rankCount + extra) - 1) ||
      !fits(chart.getOrientation(), plan.laneCount + extra)) {
    refuse(Result::tooManyBands);
  }
}

void runLayout(const NetLayoutTask& task, const NetLayoutSettings& settings, const NetPlan& plan) {
  LayoutRun(task, settings, plan).run();
}

}  // namespace engine
