#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/base/watched.h"
#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/grouping/grouped_chart.h"
#include "app/model/chart/nodes/sorted_rows.h"
#include "vocabulary/band.h"

namespace app {

class RyBarChart;
class RyBarGroup;
class RyLogicNode;
class SameNodes;

struct NodeAndGroup {
  RyLogicNode* node = nullptr;
  RyBarGroup* group = nullptr;
};

// Where nodes stand in the diagram. Rows are those of the raster. Nothing here asks the group
// handler where a node belongs: NodeChanges does, and the group handler comes back here.
class NodePlacement {
 public:
  explicit NodePlacement(RyBarChart& chart) : chart_(chart), sortedRows_(chart) {}

  SortedRows& sortedRows() { return sortedRows_; }

  // The row of a node's bar; nothing when it is not placed.
  std::optional<int> positionOf(const GfNode& node) const;
  bool isNodeShown(const GfNode& node) const;
  // Also a node in a collapsed group is, but none that a filter hides.
  bool isInChart(const GfNode& node) const;

  // The bar alone, with the boxes that are anchored to it. The row must be there.
  void placeNode(GfNode& node, int row);
  // Takes the bar out of its row, which stays. Without `keep` the engine's chart forgets the node,
  // with its layers.
  void unplaceNode(GfNode& node, bool keep = true);
  // What a filter hides leaves the chart. To make new bars for thousands takes long, so the engine
  // keeps them; adoptNode makes up for what has changed when they come back.
  void leaveOut(RyLogicNode& node);
  void leaveOutHiddenNodes();

  // Makes a node ready to be placed: its calendar, its layers and its sub-row. Without groups it
  // may name the sub-row that it wants, like a packed member.
  void adoptNode(GfNode& node, BarRole role = BarRole::packedMember);
  bool renewCalendar(GfNode& node);  // true when it is another one now
  // Without groups: the bar and the table rows, and the node's grids. Adds the row if need be.
  void positionNode(RyLogicNode& node, int row);
  void positionNodes(std::span<RyLogicNode* const> nodes, int row);  // one to a row, from there on
  // Without groups: into a row of its own, unless the node has one. That is mostly the one behind
  // the last in use; another record than the last gets its node before those that follow it.
  void placeUngroupedNode(RyLogicNode& node);
  // Undoes positionNode, and answers the row that the node has left.
  std::optional<int> takeNodeOut(RyLogicNode& node);
  // Without groups: into another row, or with `before` or `after` into a new one beside that. The
  // row that it leaves empty goes.
  void moveNodeToRow(RyLogicNode& node, int row, std::optional<Placement> newRow = {});

  // Where bars share packed rows: a node that has come to lie over others gets the next row with
  // room. Owed while updates are suspended.
  void keepApart(RyLogicNode& node);
  void separateNodes();

  // Without groups: the rows into which nodes were dragged.
  void takeOver(const NodePlacement& former, const SameNodes& same);

  std::vector<GfNode*> getNodesInRow(int row) const { return getNodesInRows(row, row); }
  std::vector<GfNode*> getNodesInRows(int first, int last) const;
  // Those whose row it is in the tables: a group's node or a member, or without groups all that
  // stand there.
  std::vector<RyLogicNode*> getOwnersOfRow(int row) const { return getOwnersOfRows(row, row); }
  std::vector<RyLogicNode*> getOwnersOfRows(int first, int last) const;
  // The first node of a row; for a summary bar, the node of its group.
  RyLogicNode* getNodeAtRasterPosition(int row) const;
  // What a row of a table shows.
  NodeAndGroup getNodeAndGroupForBox(const GfBox& box) const;
  // Whether the node heads a group, and which.
  bool isSummaryNode(const GfDCUser& node) const { return getHeadedGroup(node) != nullptr; }
  RyBarGroup* getHeadedGroup(const GfDCUser& node) const;

  // Without groups: whether a node can stand in a row beside those that are there.
  bool isRowFreeFor(const GfNode& node, int row) const;
  // Whether a node may be dropped into a row: not into the title row of an open group.
  bool isRowAcceptingNode(int row) const;

  // The row that shows a node, or the group that it heads.
  std::optional<int> rowShowing(const RyLogicNode& node) const;
  // From the top down. Those in a folded group follow its row; those without any place come last.
  void sortNodesByRowNumber(std::vector<RyLogicNode*>& nodes) const;

  // Writes the node's diagram row, counted from 1, into a field; 0 when it has none.
  void setRowNumberField(GfNode& node, int field) const;
  // Bars with one value in the field "BarSeparationGroupBy" share a sub-row.
  int getNodeBarSepGroup(const GfNode& node) const;

 private:
  void placeBar(GfNode& node, int row);
  bool overlapsInRow(const GfNode& node, int row) const;
  int rowInOrderOfRecords(const RyLogicNode& node) const;

  RyBarChart& chart_;
  SortedRows sortedRows_;
  std::vector<Watched<RyLogicNode>> toSeparate_;
};

}  // namespace app
