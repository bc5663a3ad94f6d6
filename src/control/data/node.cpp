/*
 * Carries out what callers ask of nodes and links. Both are bound as records, and every call
 * fetches the node or link afresh from its record through nodeOf or linkOf, which refuse when it
 * is gone. Calls that depend on rows go through placedNodeOf, which ends loading first. Reference
 * points and horizontal positions are converted by a PictureMap on their way to and from the view.
 */
#include "gantt/node.h"

#include <algorithm>

#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline_moves.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/selection.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"
#include "control/base/marking.h"
#include "control/base/picture.h"
#include "control/data/collections.h"
#include "control/data/record_binding.h"
#include "control/grouping/groups.h"

namespace gantt {

using namespace detail;

namespace {

using Use = RecordBinding::Use;

// For writing, the events check comes first, then the read-only check for both uses, and only then
// is the node looked up. refuseAsGone must not return, because the pointer is dereferenced right
// after it. The same holds in linkOf.
RyLogicNode& nodeOf(RecordBinding& binding, TextView label, Use use = Use::reading) {
  if (use == Use::writing) binding.checkEventsSecurity(RecordBinding::Operation::writing);
  binding.checkNotReadOnly(label, use);
  RyLogicNode* const node = binding.object().getLogicNode();
  if (!node) binding.refuseAsGone();
  return *node;
}

// For what needs the node in its row.
RyLogicNode& placedNodeOf(RecordBinding& binding, TextView label, Use use = Use::reading) {
  // The first call makes a forbidden or outdated access fail before loading is ended for it. The
  // node is fetched again afterwards, so that no reference from before endLoading is relied on.
  nodeOf(binding, label, use);
  binding.control().endLoading();
  return nodeOf(binding, label, use);
}

// There is no parameter for the use, as links are only read here.
RyLink& linkOf(RecordBinding& binding, TextView label) {
  binding.checkNotReadOnly(label, Use::reading);
  RyLink* const link = binding.object().getLink();
  if (!link) binding.refuseAsGone();
  return *link;
}

// The new handle refers to the same record. A read-only role is carried over, since otherwise a
// read-only node could be turned into a writable record; other roles are not passed on.
YcDataRecord asDataRecord(const Handle& handle) {
  return call(handle, [](RecordBinding& record) {
    const auto binding = bindRecord<YcDataRecord>(record.control(), record.object());
    if (record.role == RecordBinding::Role::readOnly) binding->role = record.role;
    return handleFor<YcDataRecord>(binding);
  });
}

// The records give the links of the node, and those whose chosen end is another node are dropped.
// For a link from A to B, asking for successors keeps it at B, and asking for predecessors keeps
// it at A.
YcLinkCollection linksAt(RecordBinding& binding, TextView label,
                         RyLogicNode* (RyLink::*end)() const) {
  const RyLogicNode& node = nodeOf(binding, label);
  std::vector<RyLink*> links = binding.project().records().getLinksOfNode(node);
  std::erase_if(links, [&](const RyLink* link) { return (link->*end)() != &node; });
  return theseLinks(binding.control(), links);
}

constexpr YcNodeMoveMode kFirstMoveDecides{4};
// Covers every flag used in kMoveModes, so that SetMoveMode can clear whatever an earlier mode has
// set. A flag added to the table belongs here too.
constexpr NodeFlag kMoveFlags =
    NodeFlag::noHorizontalMove | NodeFlag::noVerticalMove | NodeFlag::firstMoveDecides;
struct MoveFlags {
  YcNodeMoveMode mode;
  NodeFlag flags;
};
// The order matters, because MoveMode takes the first row whose flags are all set. With both
// directions barred, the rows for X and Y would match as well, so the row for no move must precede
// them. The last row has no flags and matches anything, which is why the search cannot fail and
// its result may be dereferenced.
constexpr MoveFlags kMoveModes[] = {
    {YcNodeMoveMode::ycNodeMoveModeNoMove, NodeFlag::noHorizontalMove | NodeFlag::noVerticalMove},
    {YcNodeMoveMode::ycNodeMoveModeX, NodeFlag::noVerticalMove},
    {YcNodeMoveMode::ycNodeMoveModeY, NodeFlag::noHorizontalMove},
    {kFirstMoveDecides, NodeFlag::firstMoveDecides},
    {YcNodeMoveMode::ycNodeMoveModeXY, NodeFlag::none},
};

}  // namespace

YcDataRecord YcNode::DataRecord() const { return asDataRecord(*this); }

YcLinkCollection YcNode::IncomingLinks() const {
  return call(*this, [](RecordBinding& node) {
    return linksAt(node, u"YcNode.IncomingLink", &RyLink::getSuccessor);
  });
}

YcLinkCollection YcNode::OutgoingLinks() const {
  return call(*this, [](RecordBinding& node) {
    return linksAt(node, u"YcNode.OutgoingLink", &RyLink::getPredecessor);
  });
}

YcGroup YcNode::SuperGroup() const {
  return call(*this, [](RecordBinding& binding) {
    // The group is found by way of the node's row, so loading has to be ended first.
    const RyLogicNode& node = placedNodeOf(binding, u"YcNode.SuperGroup");
    return groupHandle(binding.control(),
                       binding.chart().getGroupHandler().getMappedGroupForNode(&node));
  });
}

bool YcNode::Marked() const {
  return call(*this, [](RecordBinding& node) {
    return node.chart().selection().isSelected(nodeOf(node, u"YcNode.MarkNode"));
  });
}

void YcNode::SetMarked(bool marked) const {
  call(*this, [&](RecordBinding& binding) {
    RyLogicNode& node = nodeOf(binding, u"YcNode.MarkNode", Use::writing);
    Selection& selection = binding.chart().selection();
    // Only this node is added or taken out; extend keeps the other selected nodes.
    markForAll(binding.control(), &node, [&] {
      marked ? selection.selectNode(node, SelectMode::extend) : selection.deselectNode(node);
    });
  });
}

YcNodeMoveMode YcNode::MoveMode() const {
  return call(*this, [](RecordBinding& node) {
    // The returned node is not needed. The call is made for its checks, before the flags are read
    // from the record.
    nodeOf(node, u"YcNode.MoveMode");
    NodeFlag flags = NodeFlag::none;
    for (const NodeFlag flag :
         {NodeFlag::noHorizontalMove, NodeFlag::noVerticalMove, NodeFlag::firstMoveDecides}) {
      if (node.object().getNodeFlag(flag)) flags |= flag;
    }
    return std::ranges::find_if(kMoveModes,
                                [&](MoveFlags row) { return (flags & row.flags) == row.flags; })
        ->mode;
  });
}

void YcNode::SetMoveMode(YcNodeMoveMode mode) const {
  call(*this, [&](RecordBinding& node) {
    nodeOf(node, u"YcNode.MoveMode", Use::writing);
    const auto row = std::ranges::find(kMoveModes, mode, &MoveFlags::mode);
    // An unknown mode is ignored and leaves the flags as they were.
    if (row == std::end(kMoveModes)) return;
    // Old flags are cleared before new ones are set. In a change from X to Y, noVerticalMove would
    // otherwise remain beside noHorizontalMove, and MoveMode would report no move at all.
    node.object().setNodeFlag(kMoveFlags, false);
    node.object().setNodeFlag(row->flags, true);
  });
}

bool YcNode::NodeRowInView() const {
  return call(*this, [](RecordBinding& node) {
    return isNodeRowInView(node.control().view(), placedNodeOf(node, u"YcNode.NodeRowInView"));
  });
}

std::optional<YcPoint> YcNode::GetPositionInView(YcViewReferencePoint ofView,
                                                 YcNodeReferencePoint ofNode) const {
  return call(*this, [&](RecordBinding& node) -> std::optional<YcPoint> {
    // Waiting links are laid before the position is asked for, so the answer reflects the state
    // after that work.
    node.control().chart().updates().layWaitingLinks();
    const PictureMap picture = pictureOf(node.control());
    // The reference points are turned on the way in and x on the way out, while y is the same in
    // both pictures. The casts need the public reference points to be numbered like NinePoint.
    const std::optional<Point> pixels =
        getPositionInView(node.control().view(), placedNodeOf(node, u"YcNode.GetPositionInView"),
                          picture.turned(static_cast<NinePoint>(ofView)),
                          picture.turned(static_cast<NinePoint>(ofNode)));
    // A node without a position in the view gives an empty result.
    if (!pixels) return {};
    return YcPoint{picture.turned(pixels->x), pixels->y};
  });
}

void YcNode::SetPositionInView(YcViewReferencePoint ofView, YcNodeReferencePoint ofNode, int x,
                               int y) const {
  call(*this, [&](RecordBinding& node) {
    const PictureMap picture = pictureOf(node.control());
    const bool isThere = setPositionInView(
        node.control().view(), placedNodeOf(node, u"YcNode.SetPositionInView", Use::writing),
        picture.turned(static_cast<NinePoint>(ofView)),
        picture.turned(static_cast<NinePoint>(ofNode)), {picture.turned(x), y});
    // If the position could not be set, the counters below stay untouched. Otherwise both go up,
    // as the call places the view in both directions.
    if (!isThere) return;
    RyBarView::Leads& leads = node.control().view().leads();
    ++leads.toDates;
    ++leads.toRows;
  });
}

bool YcNode::OutlineIndent() const {
  return call(*this, [](RecordBinding& node) {
    // Loading is ended before the outline is changed, and the caller gets the result of the move
    // unaltered. OutlineOutdent works alike.
    return outlineIndent(node.chart().getGroupHandler(),
                         placedNodeOf(node, u"YcNode.OutlineIndent"));
  });
}

bool YcNode::OutlineOutdent() const {
  return call(*this, [](RecordBinding& node) {
    return outlineOutdent(node.chart().getGroupHandler(),
                          placedNodeOf(node, u"YcNode.OutlineOutdent"));
  });
}

// The conversion uses the record alone and no node, so links and nodes can share it.
YcDataRecord YcLink::DataRecord() const { return asDataRecord(*this); }

YcNode YcLink::PredecessorNode() const {
  return call(*this, [](RecordBinding& link) {
    // The result is a handle for the node's own record, independent of the link's binding. The
    // link itself must still exist, or linkOf refuses.
    return recordHandle<YcNode>(link.control(), linkOf(link, u"PredecessorNode").getPredecessor());
  });
}

YcNode YcLink::SuccessorNode() const {
  return call(*this, [](RecordBinding& link) {
    return recordHandle<YcNode>(link.control(), linkOf(link, u"SuccessorNode").getSuccessor());
  });
}

}  // namespace gantt
