// The members of a cluster's frame, and its bands. Its box is in cluster_anchor.cpp.

#include "engine/netchart/net/cluster_frame.h"

#include <algorithm>
#include <unordered_set>

#include "engine/core/handles.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_node.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/free_places.h"
#include "engine/raster/raster.h"
#include "foundation/collections/ordered.h"
#include "foundation/collections/set.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// The chart node of a cluster holds a single frame, and that frame follows one structure. It
// counts here only if it follows the structure asked about, so a caller that walks one structure
// does not pick up a frame of another.
YcClusterFrame* frameIn(const YcStructure& structure, const YcChart& chart,
                        const YcProjectNode& cluster) {
  YcClusterFrame* const frame = getClusterFrame(chart, cluster);
  return frame && frame->getStructure() == &structure ? frame : nullptr;
}

bool isCluster(const YcProjectNode* node) { return node && node->isKindOf(YcClusterNode::classId); }

// That of the nearest cluster above the node which has one.
YcClusterFrame* frameOfParent(const YcChart& chart, const YcProjectNode& node) {
  if (!node.getProject()) return nullptr;
  for (const YcStructure* const structure : node.getProject()->getStructures()) {
    if (structure->clusterFrames.empty()) continue;
    const NodeGraph graph = structure->graph();
    // Main predecessors can form a loop. The walk then ends at the first node it meets a second
    // time.
    std::unordered_set<const YcProjectNode*> passed;
    // Ends at the first node that is no cluster, or at the top, where isCluster gets null. If A
    // lies in B and B in C, and only C has a frame, the walk from A passes B and answers with that
    // of C.
    for (const YcProjectNode* above = graph.mainPredecessor(node); isCluster(above);
         above = graph.mainPredecessor(*above)) {
      if (YcClusterFrame* const frame = frameIn(*structure, chart, *above)) return frame;
      if (!passed.insert(above).second) break;
    }
  }
  return nullptr;
}

YcClusterFrame* frameOfBundle(const YcChart& chart, const YcBundleNode& bundle) {
  const YcChartStructure* const net = chartStructureOf(bundle);
  if (!net) return nullptr;
  // A neighbour outside of all frames puts null into the set. One neighbour inside a frame and one
  // outside thus make two entries, and the bundle goes to the top, as it does with no neighbours
  // at all.
  std::unordered_set<YcClusterFrame*> frames;
  for (const NodeList& side :
       {net->graph().predecessors(bundle), net->graph().successors(bundle)}) {
    for (const YcProjectNode* const node : side) frames.insert(frameOfParent(chart, *node));
  }
  return frames.size() == 1 ? *frames.begin() : nullptr;
}

YcBand* bandBeside(const YcBand& band, Edge edge) {
  return band.getRaster().getBandAtIndex(band.getOrientation(),
                                         indexInRaster(band) + (edge == Edge::start ? -1 : 1));
}

BandArea areaOfBox(const YcBox& box) {
  if (!box.isPlaced()) return {};
  const YcBandObj& caption = box.bandObject();
  const Crossing first{caption.getRow(), caption.getColumn()};
  Crossing last = first;
  // A caption can run over several bands, but only in one direction. Only that axis gets a
  // different last band; the other keeps the one it starts in.
  last[across(caption.getBand()->getOrientation())] = caption.getLastBand();
  const auto isInDiagram = [](const YcBand* band) {
    return band && band->isInRaster() && band->getRootBand()->is(BandType::nodesOrLinks);
  };
  const std::array bands{first.row, first.column, last.row, last.column};
  // One band outside of the diagram is enough to leave the box out, so that a box in an outer band
  // does not pull the frame there.
  return std::ranges::all_of(bands, isInDiagram) ? BandArea(first, last) : BandArea();
}

// Outer bands give way to the nearest ones that hold nodes.
Crossing insideOfDiagram(Crossing cell) {
  for (const Axis axis : bothAxes) {
    // An axis without a band stays without one, so missing explicit bands are not replaced by
    // made-up ones.
    YcBand* const band = cell[axis] ? cell[axis]->getRootBand() : nullptr;
    const bool usable = !band || band->is(BandType::nodesOrLinks | BandType::clusterBorder);
    cell[axis] = usable ? band : bandForNodes(band->getRaster(), *band);
  }
  return cell;
}

}  // namespace

NodeList membersOfCluster(const YcStructure& structure, YcProjectNode& cluster,
                          const std::function<bool(const YcProjectNode&)>& looksInto) {
  const NodeGraph graph = structure.graph();
  NodeList members{&cluster};
  // The list is its own queue: nodes found are appended and looked into later, which gives the
  // breadth-first order that membersBelow relies on. The index stays valid when the vector grows,
  // where an iterator would not.
  for (std::size_t i = 0; i < members.size(); ++i) {
    const YcProjectNode& parent = *members[i];
    if (i > 0 && !looksInto(parent)) continue;
    for (YcProjectNode* const node : graph.successors(parent)) {
      // A node counts under its main predecessor only, so one with two parents comes up once. The
      // test against the cluster ends a loop such as A over B over A; a loop that the cluster is
      // not part of cannot be reached, because each of its nodes has its main predecessor inside
      // it.
      if (node != &cluster && graph.mainPredecessor(*node) == &parent) members.push_back(node);
    }
  }
  // The cluster was only the starting point and is no member of itself.
  members.erase(members.begin());
  return members;
}

FrameList clusterFramesOf(const YcChart& chart) {
  FrameList frames;
  for (const Ref<YcClusterFrame>& frame : chart.objectsOf<YcClusterFrame>()) {
    frames.push_back(frame.get());
  }
  return frames;
}

YcClusterFrame* getClusterFrame(const YcChart& chart, const YcProjectNode& cluster) {
  // A node that is not shown in the chart, or is shown as something other than a cluster, ends in
  // null here.
  const auto* const shown = dynamic_cast<YcClusterNetNode*>(cluster.findChartNode(chart));
  return shown ? shown->getFrame() : nullptr;
}

YcClusterFrame& ensureClusterFrame(YcNetChart& chart, YcClusterNode& cluster,
                                   YcStructure& structure) {
  Ref<YcClusterFrame> frame = getClusterFrame(chart, cluster);
  if (!frame) {
    frame = make<YcClusterFrame>(chart.getSystem());
    // It has to be in the chart first, because setClusterNode refuses a cluster while the frame
    // has no net chart.
    enter(chart, *frame);
    frame->setClusterNode(&cluster);
  }
  // Also for a frame that was there already: it moves to the given structure.
  frame->setStructure(&structure);
  return *frame;
}

void detachClusterFrames(YcStructure& structure) {
  // The set is emptied before the loop, and forgetStructure clears nothing but the pointer, so no
  // frame reaches back into the set while it is being walked.
  for (YcClusterFrame* const frame : std::exchange(structure.clusterFrames, {})) {
    frame->forgetStructure();
    frame->clearBands();
  }
}

YcClusterFrame* findClusterFrameOfNode(const YcChart& chart, const YcProjectNode& node) {
  if (const auto* const bundle = dynamic_cast<const YcBundleNode*>(&node)) {
    return frameOfBundle(chart, *bundle);
  }
  YcClusterFrame* const own = getClusterFrame(chart, node);
  // A collapsed cluster is an ordinary node in a cell and belongs to the frame around it. The same
  // holds for one whose frame has no structure.
  return own && own->getStructure() && !node.isCollapsedIn(chart) ? own
                                                                  : frameOfParent(chart, node);
}

YcClusterFrame::YcClusterFrame(KlSystem* system) : YcFrame(system) {
  constexpr int32_t margin = 250;
  margins = {margin, margin, margin, margin};
}

YcClusterFrame::~YcClusterFrame() noexcept {
  // A frame is listed in clusterFrames of the structure it points to; the entry must not outlast
  // it. A structure that ends first has cleared the pointer through forgetStructure.
  if (structure_) structure_->clusterFrames.erase(this);
}

YcNetChart* YcClusterFrame::getNetChart() const { return dynamic_cast<YcNetChart*>(getChart()); }

YcClusterNetNode* YcClusterFrame::getNetNode() const {
  if (!cluster_ || !getChart()) return nullptr;
  return dynamic_cast<YcClusterNetNode*>(cluster_->findChartNode(*getChart()));
}

// Members

void YcClusterFrame::setClusterNode(YcClusterNode* cluster) {
  if (cluster == cluster_) return;
  YcNetChart* const chart = getNetChart();
  // Refused before anything has changed, so the frame keeps its former cluster.
  if (cluster && !chart) refuse(Result::notANetChart);
  auto* const shown =
      cluster ? dynamic_cast<YcClusterNetNode*>(cluster->getChartNode(*chart)) : nullptr;
  // A cluster node has room for one frame, so the one it had gives up the cluster first.
  if (shown && shown->frame_) shown->frame_->setClusterNode(nullptr);

  // Keeps the frame alive while the old node has let go of it and the new one does not hold it
  // yet.
  const Ref<YcClusterFrame> self = this;
  // withFramesAround starts from cluster_, so the old surroundings can be found only before it
  // changes. setFrameRect marks the new ones at the end.
  awaitFitting();  // the frames that were around it
  if (YcClusterNetNode* const old = getNetNode()) old->frame_ = nullptr;
  // A cluster whose chart node is no cluster node of a net leaves the frame without a cluster.
  cluster_ = shown ? cluster : nullptr;
  if (shown) shown->frame_ = this;
  setFrameRect();
}

void YcClusterFrame::setStructure(YcStructure* structure) {
  if (structure == structure_) return;
  // Before the switch, so that the frames around it are noted while it still counts in the old
  // structure.
  awaitFitting();
  if (structure) structure->clusterFrames.insert(this);
  if (structure_) structure_->clusterFrames.erase(this);
  structure_ = structure;
  setFrameRect();
}

std::vector<YcProjectNode*> YcClusterFrame::getMembers() const {
  if (!cluster_ || !structure_ || !getChart()) return {};
  // Looks into inner clusters without a frame in this structure. A framed one is a member itself,
  // but its nodes are left to its own frame.
  return membersOfCluster(*structure_, *cluster_, [&](const YcProjectNode& inner) {
    return isCluster(&inner) && !frameIn(*structure_, *getChart(), inner);
  });
}

std::vector<YcStructNode*> YcClusterFrame::getNodes() const {
  std::vector<YcStructNode*> nodes;
  for (const YcProjectNode* const member : getMembers()) {
    // Members that the chart does not show are left out. The chart can be used without a test,
    // since getMembers returns nothing when there is none.
    if (YcStructNode* const node = member->findChartNode(*getChart())) nodes.push_back(node);
  }
  return nodes;
}

FrameList YcClusterFrame::withFramesAround() {
  FrameList frames;
  // The search in the list stops at a frame that is already there, which happens when clusters
  // contain each other.
  for (YcClusterFrame* frame = this; frame && std::ranges::count(frames, frame) == 0;) {
    frames.push_back(frame);
    frame = frame->cluster_ && getChart() ? frameOfParent(*getChart(), *frame->cluster_) : nullptr;
  }
  return frames;
}

// Bands

BandArea YcClusterFrame::collectMemberExtent() const {
  const YcClusterNetNode* const own = getNetNode();
  // Empty for a collapsed cluster, which carries the structure flag, and when the measuring of
  // inner frames has come back to this one.
  if (measuring_ || (own && own->hasStructureFlag())) return {};
  const Restore measuring(measuring_, true);

  BandArea area = getBox() ? areaOfBox(*getBox()) : BandArea();
  if (own && structure_) area.add(Crossing{own->getRow(), own->getColumn()});
  for (const YcStructNode* const node : getNodes()) {
    area.add(Crossing{node->getRow(), node->getColumn()});
    const auto* const inner = dynamic_cast<const YcClusterFrame*>(node->getClusterFrame());
    if (inner && !inner->measuring_) area.add(inner->getArea());
  }
  // A fixed frame adds the bands just inside its borders. With borders at indices 3 and 9 these
  // are 4 and 8, from which findBorder looks at 3 and 9 again; it can grow but not shrink.
  if (isFixed() && hasAllBands()) {
    for (const Edge edge : {Edge::start, Edge::end}) {
      area.add(Crossing{bandBeside(*getBand(Axis::row, edge), opposite(edge)),
                        bandBeside(*getBand(Axis::column, edge), opposite(edge))});
    }
  }
  return area;
}

BandArea YcClusterFrame::getArea() const {
  // A waiting frame may still have outdated bands, so a frame around it is given the extent to
  // come instead.
  if (!waits_) return getOwnArea();
  BandArea area = collectMemberExtent();
  if (isFixed() && !area.isEmpty()) area.add(getOwnArea());
  return area;
}

void YcClusterFrame::awaitFitting() {
  YcNetChart* const chart = getNetChart();
  if (!chart) return;
  for (YcClusterFrame* const frame : withFramesAround()) {
    // A frame is noted with the chart once per wait; further calls before the fitting find the
    // mark set.
    if (!std::exchange(frame->waits_, true)) chart->noteFramePending(*frame);
  }
}

void YcClusterFrame::setFrameRect() {
  YcNetChart* const chart = getNetChart();
  if (!chart) return;
  // Taken, not just read: the next call finds no explicit bands unless a caller has set new ones.
  const auto [first, last] = takeExplicitBands();
  const BandArea given(insideOfDiagram(first), insideOfDiagram(last));
  awaitFitting();
  if (!given.isEmpty()) {
    placeOverBands(given);
    // Must follow awaitFitting, which has just set the mark. Otherwise the refit below would put
    // the frame around its members and the given bands would be lost. The frames around it go on
    // waiting.
    waits_ = false;
  }
  if (!chart->isSuspended(Updates::frames)) chart->refitFrames();
}

void YcClusterFrame::refitToMembers() {
  // A frame that was placed over explicit bands in the meantime no longer waits and is passed
  // over.
  if (!std::exchange(waits_, false)) return;
  // One that has no cluster yet stays where a caller has put it.
  const BandArea area = collectMemberExtent();
  // With a cluster and a structure an empty extent means that there is nothing to enclose, and the
  // frame leaves the raster.
  if (!area.isEmpty() || (cluster_ && structure_)) placeOverBands(area);
}

// The band of that side of the area or the one beside it, if it is a border in which no other frame
// is in the way; else a new one.
YcBand* YcClusterFrame::findBorder(const BandArea& area, Axis axis, Edge edge) {
  const BandType type = edge == Edge::start ? BandType::opening : BandType::closing;
  const auto isInTheWay = [&](const Ref<YcFrame>& other) {
    // Only frames that overlap along the border are in the way. For an area in columns 2 to 5, a
    // frame in columns 7 to 9 can share the opening row; one in columns 4 to 8 cannot.
    return other != this &&
           area.meetsAlong({other->getFirstBands(), other->getLastBands()}, across(axis));
  };
  YcBand& outermost = *area.at(axis, edge);
  for (YcBand* const band : {&outermost, bandBeside(outermost, edge)}) {
    // The type is tested first, because only border bands may be cast to YcClusterBand.
    if (band->is(type) &&
        std::ranges::none_of(static_cast<YcClusterBand*>(band)->frames(), isInTheWay)) {
      return band;
    }
  }
  // The new band goes on the outer side of the area. So the border of an inner frame, whose own
  // frame is in the way, stays inside.
  return outermost.getRaster().insertBand(axis, type, placementAt(edge), &outermost);
}

void YcClusterFrame::placeOverBands(const BandArea& area) {
  if (area.isEmpty()) return clearBands();
  Crossing first;
  Crossing last;
  for (const Axis axis : bothAxes) {
    first[axis] = findBorder(area, axis, Edge::start);
    last[axis] = findBorder(area, axis, Edge::end);
  }
  // Leaves out the remeasuring when the borders that were found are the present ones.
  if (first == getFirstBands() && last == getLastBands()) return;
  setBands(first, last);
  remeasureBands();
}

void YcClusterFrame::removeFromRaster() {
  // A box left in its cells would count in collectMemberExtent and bring the frame back without
  // any member.
  if (getBox()) getBox()->removeFromRaster();
  clearBands();
  awaitFitting();
}

void YcClusterFrame::copyAttributesTo(YcFrame& target,
                                      const std::function<YcHilite*(YcHilite*)>& hiliteThere) {
  YcFrame::copyAttributesTo(target, hiliteThere);
  target.clusterOptions = clusterOptions;
}

void YcClusterFrame::detach() {
  // The chart may drop its reference in forgetFrame, while the lines after it still use the frame.
  const Ref<YcClusterFrame> self = this;
  YcFrame::detach();
  if (YcNetChart* const chart = getNetChart()) chart->forgetFrame(*this);
  if (YcClusterNetNode* const shown = getNetNode()) shown->frame_ = nullptr;
  // Last, because getNetNode finds the node through the cluster.
  cluster_ = nullptr;
}

// Files

void YcClusterFrame::fields(Fields& f) {
  // What a damaged file has left is read again from nothing.
  if (f.loading() && structure_) structure_->clusterFrames.erase(this);
  YcFrame::fields(f);
  f.link(cluster_).link(structure_);
  // Reading sets structure_ without setStructure, so the entry in the set is made here; the one
  // for the former structure was taken out before.
  if (f.loading() && structure_) structure_->clusterFrames.insert(this);

  // What old files keep between the fields, and what its structure and its members tell it anyway.
  const bool isOld = f.since(17, 10, 1997).absent();
  // These three are placeholders: they keep the order and the width of the fields, and what is
  // read into them is not used.
  int32_t number = 0;
  Ref<KlObject> unused;
  Ref<KlObject> members = make<KlSet>();
  if (isOld) {
    f.since(27, 3, 1994).i8(number);
    f.since(29, 7, 1995).ref(unused);
  }
  bool fixed = isFixed();
  Fields later = f.since(2, 9, 1996);
  later.i32(fixed);
  if (isOld) later.i32(number).i32(number);
  later.i32(number).ref(members).i16(number).ref(unused);
  if (isOld) later.i16(number);
  // The file keeps the sizing as a number, so it takes the way through `fixed` and is set back
  // from it here.
  clusterOptions.sizing = fixed ? FrameSizing::fixed : FrameSizing::fitted;

  anchorFields(f);
  Ref<KlObject> bundles = make<KlOrdCltn>();
  f.since(22, 4, 1998).ref(bundles);
  f.since(14, 4, 2009).i32(clusterOptions.stickyAnchor);
}

// It may only know a cluster that will tell it when it ends.
void YcClusterFrame::reorganize() {
  YcFrame::reorganize();
  const auto holdsThis = [&](const Ref<YcStructNode>& node) {
    return node->getClusterFrame() == this;
  };
  if (cluster_ && std::ranges::none_of(cluster_->getChartNodes(), holdsThis)) cluster_ = nullptr;
}

}  // namespace engine
