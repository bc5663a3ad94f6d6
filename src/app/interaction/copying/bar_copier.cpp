/*
 * Keeps loose copies of marked nodes and their links, and makes new nodes and links from them
 * beside a target. nodes_ and links_ belong together, as a link names its ends by their index in
 * nodes_. paste() uses the same indices for the new nodes, where a refused one leaves an empty
 * place, and makes the links only after all nodes. The application is asked in between and may
 * delete nodes, so they are held by watched pointers. Clipboards keeps one copier for each user
 * and drops those unused for longest.
 */
#include "app/interaction/copying/bar_copier.h"

#include <optional>
#include <unordered_map>

#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_layout.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/changes/node_edits.h"
#include "app/interaction/links/new_link.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_order.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/model/selection/node_commands.h"
#include "app/model/selection/record_events.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

// A node joins its neighbour's group by taking over the values of that group. This comes before
// the application is asked, which thus sees the node with them. Without a group, or with the root,
// nothing is taken over.
void takeGroupValuesOf(RyBarChart& chart, RyLogicNode& node, const RyLogicNode& neighbour) {
  if (!chart.isGroupedByLevels()) return;
  RyGroupHandler& groups = chart.getGroupHandler();
  const RyBarGroup* const group = groups.getMappedGroupForNode(&neighbour);
  if (!group || group->isRoot()) return;
  copyGroupValues(groups, node, *group);
  chart.getProject().records().provideOwnID(*node.getRecord());
}

// Null when the application refuses; the ID is free again then.
RyLogicNode* createAcceptedNode(RyBarChart& chart, const RyNode& values,
                                const RyLogicNode& neighbour) {
  Records& records = chart.getProject().records();
  const Watched<RyLogicNode> node = records.insertNodeRecord(Records::NewId::generate, &values);
  if (!node.get()) return nullptr;
  takeGroupValuesOf(chart, *node.get(), neighbour);
  // The ID is registered only once the application has agreed. If that fails, the node is removed
  // just as a refused one is.
  if (askDataRecordCreate(chart.getProject(), *node.get()) != EventStatus::refused &&
      records.registerNodeID(*node.get())) {
    return node.get();
  }
  // The handler may have deleted the node already; then only the ID is left to release.
  if (node.get()) removeRefusedNode(chart, *node.get());
  records.releaseLastNodeID();
  return nullptr;
}

void placeBeside(RyBarChart& chart, RyLogicNode& node, int row, bool after) {
  chart.placement().adoptNode(node);
  if (chart.isGrouped()) {
    // dropNode() is given rows counted from the first diagram row: row 7 in a chart whose diagram
    // starts at row 2 becomes 5. The ungrouped branch passes the chart's own row.
    dropNode(chart.getGroupHandler(), node, {row - chart.rows().getFirstDiagramRow(), after});
  } else {
    chart.placement().moveNodeToRow(node, row, after ? Placement::after : Placement::before);
  }
}

// In a chart without groups this always holds. Otherwise the new node's group is sought by its
// record, as it is not yet entered in the chart, and a neighbour without a group counts as in the
// root.
bool isInGroupOf(const RyBarChart& chart, const RyLogicNode& node, const RyLogicNode& neighbour) {
  const RyGroupHandler& groups = chart.getGroupHandler();
  return !chart.isGrouped() || findGroupForRecord(groups, node) ==
                                   groups.getMappedGroupForNode(&neighbour, /*rootIfMissing=*/true);
}

// Without a neighbour, or one that has no row, it goes where any new node goes. `unseen` is the
// copy before it, if the chart's filter hides that.
void insertBeside(RyBarChart& chart, RyLogicNode& node, RyLogicNode* neighbour, TreePlace place,
                  const RyLogicNode* unseen = nullptr) {
  if (chart.isOutline()) {
    catchUpWithOutline(chart);
    chart.changes().insertNode(node);
    // Here the node must be inserted first and is moved afterwards, the reverse of the order
    // below. Without a neighbour, `place` would have nothing to refer to, hence lastChild.
    moveInOutline(chart.getGroupHandler(), node,
                  {neighbour, neighbour ? place : TreePlace::lastChild});
    return;
  }
  // It gets its row first: a detour by the end of the chart would cost a pass over the rows
  // between. The application may have given it another group.
  const bool staysThere = neighbour && isInGroupOf(chart, node, *neighbour);
  const std::optional<int> row =
      staysThere ? chart.placement().positionOf(*neighbour) : std::nullopt;
  if (row) {
    placeBeside(chart, node, *row, place == TreePlace::after);
    takeRecordAlong(chart, node, unseen);
  }
  chart.changes().insertNode(node);
}

// Not one that the chart's filter hides, except in the outline, where each has its place.
bool canBeFollowed(RyBarChart& chart, const RyLogicNode* node) {
  return node && (chart.isOutline() || chart.placement().positionOf(*node));
}

}  // namespace

RyBarCopier::RyBarCopier(RyBarChart& chart) : chart_(chart) {}
RyBarCopier::~RyBarCopier() = default;

// Copies from a table that is no longer the chart's main one count as none, though size() still
// counts them.
bool RyBarCopier::isEmpty() const {
  return nodes_.empty() ||
         table_.get() !=
             chart_.getProject().records().getRecordCollectionByContext(TableKind::mainData);
}

void RyBarCopier::copyMarked() {
  std::vector<RyLogicNode*> nodes = chart_.selection().nodesWithFolded();
  // The marking can hold records of other kinds; only those of nodes are copied.
  std::erase_if(nodes, [](const RyLogicNode* node) {
    return node->getRecord()->getDRObjectType() != DRObjectType::node;
  });
  table_ = chart_.getProject().records().getRecordCollectionByContext(TableKind::mainData);
  // copyNodes() also sorts `nodes`, and collectLinks() numbers them in that order. Were the links
  // collected first, their indices could point to the wrong copies.
  nodes_ = copyNodes(chart_, nodes);
  collectLinks(nodes);
}

void RyBarCopier::collectLinks(const std::vector<RyLogicNode*>& nodes) {
  std::unordered_map<const RyLogicNode*, std::size_t> places;
  for (const RyLogicNode* const node : nodes) places.emplace(node, places.size());
  links_.clear();
  for (const RyLogicNode* const node : nodes) {
    for (const RyLink* const link : chart_.getProject().records().getLinksOfNode(*node)) {
      const auto successor = places.find(link->getSuccessor());
      // Taking a link only at its predecessor keeps it from being copied twice when both ends are
      // marked. With A, B and C copied as 0, 1 and 2, a link from A to C is kept as {0, 2}, and
      // one from C to an unmarked node is left out.
      if (link->getPredecessor() != node || successor == places.end()) continue;
      links_.push_back({link->getRecord()->makeLooseCopy(), places.at(node), successor->second});
    }
  }
}

// The copies are made first, while the records exist. A node whose deletion is refused stays in
// the chart and is in the clipboard all the same.
void RyBarCopier::cut() {
  copyMarked();
  deleteMarkedNodes(chart_);
}

std::vector<RyLogicNode*> RyBarCopier::paste(RyLogicNode& target, TreePlace place) {
  if (isEmpty()) return {};
  RyMultiProject& project = chart_.getProject();
  PastedNodes pasted;
  const auto pasteAll = [&] {
    pasted = pasteNodes(target, place);
    // A link may lead to a node that stands later in the list, so all nodes must be there first.
    pasteLinks(pasted);
    for (const Watched<RyLogicNode>& node : pasted) {
      if (!node.get()) continue;
      // A list of successors or predecessors still names those of the original.
      project.getLogicModule().relations().writeNodeRelationLists(*node.get());
      project.setModified(true);
    }
    chart_.updates().updatePanes(PaneUpdate::rows);
  };
  chart_.updates().whileChanging(nodes_.size(), pasteAll);
  // Gathered only at the end, since nodes may have been deleted meanwhile, and one that is not in
  // the chart is left out.
  std::vector<RyLogicNode*> present;
  for (const Watched<RyLogicNode>& node : pasted) {
    if (node.get() && chart_.placement().isInChart(*node.get())) present.push_back(node.get());
  }
  return present;
}

RyBarCopier::PastedNodes RyBarCopier::pasteNodes(RyLogicNode& target, TreePlace place) {
  PastedNodes pasted(nodes_.size());
  Watched<RyLogicNode> neighbour = &target, unseen;
  for (std::size_t i = 0; i < nodes_.size() && neighbour.get(); ++i) {
    Watched<RyLogicNode> parent;  // the nearest one that the application has accepted
    // Parents stand before their children, so their outcome is known here. If 0 is above 1 and 1
    // above 2, and 1 was refused, the walk from 2 passes the empty place and ends at 0.
    for (auto above = nodes_[i].parent; above && !parent.get(); above = nodes_[*above].parent)
      parent = pasted[*above];
    RyLogicNode* const node = createAcceptedNode(chart_, *nodes_[i].record, *neighbour.get());
    if (!node) continue;
    pasted[i] = node;
    if (parent.get() && chart_.isOutline()) {
      // The neighbour stays as it is, so the next copy without a copied parent goes beside the
      // last such one, not among these children.
      insertBeside(chart_, *node, parent.get(), TreePlace::lastChild);
      continue;
    }
    // The neighbour is read again, as it may have been deleted while the application was asked
    // about the new node. insertBeside() accepts null, and the loop ends after that.
    insertBeside(chart_, *node, neighbour.get(), place, unseen.get());
    const bool isSeen = canBeFollowed(chart_, pasted[i].get());
    unseen = isSeen ? nullptr : pasted[i].get();
    // Copies A and B pasted after T give T, A, B, because B follows A. Pasted before T, both go
    // directly before it, which gives A, B, T, so the neighbour must not move on.
    if (place == TreePlace::after && isSeen) neighbour = pasted[i];
  }
  return pasted;
}

void RyBarCopier::pasteLinks(const PastedNodes& pasted) {
  for (const CopiedLink& copied : links_) {
    RyLogicNode* const predecessor = pasted[copied.predecessor].get();
    RyLogicNode* const successor = pasted[copied.successor].get();
    // Both ends are read anew for each link, since a handler called for an earlier one may have
    // deleted a node.
    if (!predecessor || !successor) continue;
    const NewLink link(chart_, *predecessor, *successor, copied.record.get());
    link.isAccepted() ? void(link.enter()) : link.drop();
  }
}

RyBarCopier& Clipboards::of(const std::string& user) {
  constexpr std::size_t kMostNodes = 10'000, kAlwaysKept = 8;
  const auto own = std::ranges::find(all_, user, &Own::user);
  if (own == all_.end()) {
    all_.emplace_front(user, chart_);
  } else {
    // splice() moves the list node without copying the copier, so a reference to it stays valid.
    all_.splice(all_.begin(), all_, own);
  }
  std::size_t count = 0, nodes = 0;
  std::erase_if(all_, [&](const Own& one) {
    nodes += one.copier.size();
    // Both sums only grow, so once one clipboard goes, all older ones go too. If eight hold 9,000
    // nodes, a ninth with 1,000 goes, as 9 + 10,000 exceeds the limit, while one with 900 stays.
    // The first is always kept, which makes front() below valid.
    return ++count > kAlwaysKept && count + nodes > kMostNodes;
  });
  return all_.front().copier;
}

}  // namespace app
