#pragma once

#include <bitset>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "app/data/record.h"
#include "app/interaction/bars/changes/node_edits.h"
#include "app/interaction/bars/rows/row_move.h"
#include "app/interaction/copying/new_nodes.h"
#include "app/settings/interaction/update_behaviors.h"

namespace app {

// Of the kinds of work that the drag of a node can cause.
class RyUpdateContextSet {
 public:
  static RyUpdateContextSet all();
  void switchOn(UpdateContext context);
  void switchOn(const RyUpdateContextSet& others) { on_ |= others.on_; }
  bool isOn(UpdateContext context) const;

 private:
  std::bitset<32> on_;
};

// Those that an action causes in this chart.
std::vector<UpdateContext> getUpdateContexts(RyBarChart& chart, Action action);

// What a drag wants done: to nodes that are there, or to new ones.
struct NodeChange {
  std::vector<RyLogicNode*> nodes = {};
  Modification modification = Modification::moved;

  struct NewNodes {
    std::vector<NewNode> nodes = {};
    NodeEdits::Id id = NodeEdits::Id::generated;
    bool opensEditor = false;
    bool marks = false;
  };
  NewNodes newNodes = {};

  // For each node, once it has the calendar of its new group. False rules the node out.
  std::function<bool(RyLogicNode&)> writeDates = {};
  // An order whose dates several bars show goes the way of this one.
  const RyLogicNode* leader = nullptr;
  std::optional<RowTarget> target = {};
  std::optional<int32_t> depthInRow = {};  // see sub_rows.h
};

// Carries out a change: a table of steps, of which some come before the application is asked.
// Those write only records, and note in the undo list what they overwrite.
class NodeUpdate {
 public:
  NodeUpdate(RyBarChart& chart, UndoList& undo, NodeChange change);

  // At the release. The first answers whether there is anything to ask about.
  bool prepare();
  EventStatus ask();
  void apply();
  // During the drag, the steps that are due. Nodes are neither made nor given other rows then.
  bool prepareLive(const RyUpdateContextSet& due);
  void applyLive(const RyUpdateContextSet& due);

 private:
  enum class Phase { prepare, apply };
  enum class When { atRelease, whileDragging, always };
  struct Step;

  void performUpdate(Phase phase, When now, const RyUpdateContextSet& due);

  void makeNewNodes();
  void writeRowValues();
  void writeDates();
  void editNewNodes();
  void checkConsistency();
  void schedule();
  void dropWhatStays();
  void preview();
  void followAndPlace();
  void chooseSubRows();

  RyBarChart& chart_;
  UndoList& undo_;
  NodeChange change_;
  NodeEdits edits_;
  RowMove::Parents newParents_;
  std::optional<RowMove> rows_;
};

}  // namespace app
