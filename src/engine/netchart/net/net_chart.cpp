/*
 * Places nodes in the cells of a raster and keeps three records in step with them: which nodes and
 * links occupy the bands, which layout rank a band belongs to, and which cluster frames wait to be
 * fitted. A node that arrives gets a free cell that suits the frames, links in its way are routed
 * again, and the records follow; a node that leaves takes the same path backwards. Frames are
 * refitted at the end of each such move, unless that is suspended or nodes are being placed
 * exactly.
 */
#include "engine/netchart/net/net_chart.h"

#include <algorithm>

#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/occupancy.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/netchart/net/layout_ranks.h"
#include "engine/netchart/net/net_places.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/free_places.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// The rank that holds nodes for a band, made if the chart has none.
YcBand* rankFor(YcNetChart& chart, YcBand& band) {
  YcBand* const rank = bandForNodes(chart.getRaster(), *band.getRootBand());
  return rank ? rank : chart.createBand(band.getOrientation(), Placement::atEnd, nullptr);
}

}  // namespace

YcNetChart::YcNetChart(KlSystem* system)
    : YcChart(system),
      flow_(MainFlow{getChartSystem().defaults.netOrientation}),
      occupancy_(std::make_unique<BandOccupancy>(*this)),
      layoutRanks_(std::make_unique<LayoutRanks>(*this)) {}

YcNetChart::~YcNetChart() noexcept { YcNetChart::shutDown(); }

// The layout ranks are cleared while the chart still has its bands. The queue of frames goes last,
// so that anything added during the base class's part goes too.
void YcNetChart::shutDown() {
  occupancy_->forget();
  layoutRanks_->clear();
  YcChart::shutDown();
  pendingFrames_.clear();
}

Axis YcNetChart::getOrientation() const {
  return flow_ == MainFlow::leftToRight ? Axis::row : Axis::column;
}

void YcNetChart::setFlow(MainFlow flow, bool own) {
  const Axis before = getOrientation();
  flow_ = flow;
  ownFlow_ = own;
  // The flow and its ownership are kept in any case; the costly rest is needed only if the axis
  // turns. Then the layout ranks must be regrouped before nodes move, as placing and removing them
  // updates the ranks.
  if (getOrientation() == before) return;
  if (settings.links.hasLinkBands) getRaster().addLinkBands();
  layoutRanks_->regroup();
  const KeepEmptiedBands keep(getRaster());
  repositionChartNodes(*this);
}

void setDefaultFlow(YcChartSystem& client, MainFlow flow) {
  client.defaults.netOrientation = static_cast<uint8_t>(flow);
  for (YcChart* const chart : client.getCharts()) {
    auto* const net = dynamic_cast<YcNetChart*>(chart);
    // Passing false leaves these charts without a flow of their own, so they also follow the next
    // change of the default.
    if (net && !net->hasOwnFlow()) net->setFlow(flow, false);
  }
}

// Bands

YcBand* YcNetChart::createBand(Axis axis, Placement placement, YcBand* reference) {
  YcBand* const band = getRaster().insertBand(axis, BandType::rank, placement, reference);
  band->setWidth(getDefaultBandSize(axis));
  getRaster().updateBandWidth(band);
  return band;
}

BandType YcNetChart::getContentBandType() const { return BandType::rank; }

void YcNetChart::noteBandRemoved(YcBand& band) { layoutRanks_->removeBandFromLayoutRank(band); }

void YcNetChart::noteBandsReordered() { occupancy_->forget(); }

// Nodes

YcNetChart::ExactPlacement::ExactPlacement(YcNetChart& chart)
    : chart_(chart), before_(std::exchange(chart.placesExactly_, true)) {}

void YcNetChart::placeNode(YcStructNode& node, YcBand& row, YcBand& column) {
  const YcProjectNode* const shown = projectNodeOf(node);
  Crossing cell{rankFor(*this, row), rankFor(*this, column)};
  // The free cell is sought first, and the frames have the last word: they may move the node on to
  // another vacant cell or a new lane.
  if (shown && !placesExactly_)
    cell = fitCellIntoClusterFrame(*this, *shown, findFreeCell(*this, cell));

  const HoldRouting hold(*this);
  // The links leave the cell before the node arrives, and their new routes are deferred until it
  // is there. Detaching may empty the very bands that the node needs, hence the keeping.
  for (YcChartLink* const link : occupancy_->linksThrough(cell)) {
    const KeepEmptiedBands keep(getRaster());
    link->detach();
    if (link->getProjectLink())
      routeLink(*this, *link->getProjectLink(), {}, WhileSuspended::defer);
  }
  YcChart::placeNode(node, *cell.row, *cell.column);
  occupancy_->add(node);
  if (!shown) return;

  layoutRanks_->noteNodePlaced(*cell[getRankAxis()], *shown);
  // The frame must be in the queue before followMovedNode, which fits only the cluster frames that
  // wait there.
  if (YcClusterFrame* const frame = findClusterFrameOfNode(*this, *shown)) frame->awaitFitting();
  followMovedNode();
}

PerAxis<bool> YcNetChart::removeNode(YcStructNode& node) {
  const Crossing cell{node.getRow(), node.getColumn()};
  // Held by a Ref, since removing the node may delete its band, and the layout rank is still
  // updated for it below.
  const Ref<YcBand> rank = cell[getRankAxis()];
  // By the cell, since the node may have left its cluster already.
  for (YcClusterFrame* const frame : placesExactly_ ? FrameList() : clusterFramesOf(*this)) {
    if (frame->getOwnArea().contains(cell)) frame->awaitFitting();
  }
  occupancy_->remove(node);
  const PerAxis<bool> deleted = YcChart::removeNode(node);
  // This has to follow the removal, or the key of the node that leaves would still count for the
  // band.
  layoutRanks_->updateLayoutRankOfBand(*rank);
  followMovedNode();
  return deleted;
}

void YcNetChart::followMovedNode() {
  if (!placesExactly_ && !isSuspended(Updates::frames)) refitFrames();
}

// Frames

void YcNetChart::noteFramePending(YcClusterFrame& frame) { pendingFrames_.emplace_back(&frame); }

void YcNetChart::forgetFrame(const YcClusterFrame& frame) { std::erase(pendingFrames_, &frame); }

void YcNetChart::refitFrames() {
  std::vector<std::pair<std::size_t, Ref<YcClusterFrame>>> byDepth;
  // The queue is emptied first, so a frame that is added during the fitting waits for the next
  // call.
  for (const Ref<YcClusterFrame>& frame : std::exchange(pendingFrames_, {})) {
    byDepth.emplace_back(frame->withFramesAround().size(), frame);
  }
  // The deepest frames come first, because an outer one has to enclose the inner ones as they are
  // after fitting: depths 1, 3, 2 are taken as 3, 2, 1.
  std::ranges::stable_sort(byDepth, std::greater(), [](const auto& entry) { return entry.first; });
  for (const auto& [depth, frame] : byDepth) frame->refitToMembers();

  for (const Ref<YcFrame>& frame : objectsOf<YcFrame>()) {
    if (frame->getKind() == FrameKind::plain && frame->hasMembers()) frame->setFrameRect();
  }
}

// Links

YcLinkLayouter* YcNetChart::getLinkLayouter(bool useDefault) {
  YcLinkLayouter* const own = YcChart::getLinkLayouter(false);
  return own || !useDefault ? own : YcProjectSystem::of(getSystem()).getLinkLayouter(classId);
}

// By default the corners decide it. Right angles need no room, but links must still lie apart.
int32_t YcNetChart::getLinkTrackWidth(bool resolve) const {
  constexpr int32_t forRightAngles = 300;
  const int32_t width = YcChart::getLinkTrackWidth(resolve);
  const bool isLeftOpen = settings.links.trackWidth == LinkSettings::byDefault;
  // A resolved width of 0 becomes 300 only where the setting was left to the default. A 0 that
  // comes from any other setting stays 0, and so does an unresolved one.
  return resolve && width == 0 && isLeftOpen ? forRightAngles : width;
}

void YcNetChart::notePathRemoved(const YcChartLink& link) { occupancy_->remove(link); }

void YcNetChart::relayoutAnnotations() {
  if (!getProject()) return;
  const OverrideSuspension later(*this, Updates::layout);
  for (YcStructNode* const node : collectShownChartNodes(*this)) node->followFormat();
  for (const YcProjectLink* const link : getProject()->getLinks()) {
    if (YcChartLink* const shown = link->findChartLink(*this)) shown->followFormat();
  }
}

// Layout ranks

std::span<const Ref<YcLayoutRankBandElement>> YcNetChart::getLayoutRanks() const {
  return layoutRanks_->all();
}

int32_t YcNetChart::getRankBorderMode() const { return layoutRanks_->getBorderMode(); }

void YcNetChart::setRankBorderMode(int32_t mode) { layoutRanks_->setBorderMode(mode); }

YcBand* YcNetChart::addBorderBox(YcBox* box, BorderSide side) {
  // Later ranks add their titles only to boxes that are already placed, so a new box must be given
  // those of the present ranks here.
  if (box) layoutRanks_->makeTitles(*box);
  return YcChart::addBorderBox(box, side);
}

void YcNetChart::removeBorderBoxes(YcBox* box, BorderSide side) {
  // A null box stands for all on this side. The titles go while the boxes are still listed there.
  for (const Ref<YcBox>& leaving : borderBoxes().on(side)) {
    if (!box || leaving == box) layoutRanks_->dropTitles(*leaving);
  }
  YcChart::removeBorderBoxes(box, side);
}

// Files

void YcNetChart::fields(Fields& f) {
  YcChart::fields(f);
  f.since(9, 6, 1997).u8(flow_).i32(ownFlow_);

  // Files have a frame around all clusters, which is never placed, and count the placed ones.
  auto outermost = make<YcClusterFrame>(getSystem());
  // The count is only written; when loading, it is read to keep the place in the file and then
  // dropped, like the outermost frame.
  int64_t placed = f.loading() ? 0 : std::ranges::count_if(clusterFramesOf(*this), [](auto* frame) {
    return frame->isPlaced();
  });
  f.since(1, 9, 1997).ref(outermost).i32(placed);
  layoutRanks_->fields(f);
}

void YcNetChart::reorganize() {
  YcChart::reorganize();
  // The base class goes first, because the layout ranks look up their bands in the raster.
  layoutRanks_->reorganize();
}

}  // namespace engine
