#pragma once

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/interaction/bars/changes/related_edits.h"

namespace app {

class RyBarChart;
class RyLogicNode;
class RyNode;
class UndoList;

// A new node that the application refuses. A handler may have given it a row and links meanwhile.
void removeRefusedNode(RyBarChart& chart, RyLogicNode& node);

// The nodes whose records one drag writes, from their former values to the events. Until `apply`
// only records change, and the undo list can take all of it back:
//
//   NodeEdits edits(chart, undo);
//   edits.note(node, Modification::moved);
//   chart.dates().shiftLayers(node, nullptr, BarPart::whole, 2);
//   edits.checkConsistency();
//   edits.schedule();
//   edits.dropUnchanged();
//   if (edits.isEmpty() || !accepts(edits.ask())) return undo.playBack();
//   edits.apply();
class NodeEdits {
 public:
  NodeEdits(RyBarChart& chart, UndoList& undo)
      : chart_(chart), undo_(undo), related_(chart, undo) {}

  // Before the node's record is written. What several calls say of one node adds up.
  void note(RyLogicNode& node, Modification what);
  // A node with these values, its calendar and its layers, but no row. Null when there can be none.
  enum class Id { generated, keptIfFree };
  RyLogicNode* create(const RyNode& values, Id id);
  void takeBack(const RyLogicNode& node);
  // Moves the dates of a node that was noted or created, with those of its order if the bar shows
  // these. Takes the node back when the call-back answers false.
  void moveDates(RyLogicNode& node, const std::function<bool(RyLogicNode&)>& write);
  // The nodes that were noted or created, and have not been taken back.
  std::vector<RyLogicNode*> nodes() const;
  bool isEmpty() const { return nodes().empty(); }

  // Takes back what is invalid, and moves the dates that have to follow others.
  void checkConsistency();
  // With automatic scheduling. The nodes that it changes join the edit, and share its fate.
  void schedule();
  void dropUnchanged();

  // Asks the application about each node, and takes back those that it refuses. The answer is a
  // refusal when that is all of nodes(), and `noPopup` when it is some.
  EventStatus ask();
  // The chart shows the values for the time being. No node is sorted into another row for that.
  void preview();
  // The chart follows for good, and the events wait in the view's lists. The first call-back may
  // take back what the chart isn't to follow in a node's record, which has had no other values when
  // it is new; the second gives rows.
  using TakeBack = std::function<void(RyLogicNode&, const GfDCUser* before)>;
  struct Rows {
    TakeBack takeBack = {};
    std::function<void()> place = {};
  };
  void apply() { apply(Rows{}); }
  void apply(const Rows& rows);

 private:
  struct Edit;
  enum class Cause { drag, scheduler };

  Edit& add(Edit edit);
  Edit* find(const RyLogicNode& node) const;
  std::vector<Edit*> edits(Cause cause) const;
  std::vector<Edit*> edits() const;
  bool isAccepted(Edit& edit);
  void followNodes(const TakeBack& takeBack);
  void report(const Edit& edit) const;

  RyBarChart& chart_;
  UndoList& undo_;
  std::vector<std::shared_ptr<Edit>> edits_;  // the undo list holds them too
  std::unordered_map<const RyLogicNode*, Edit*> byNode_;
  RelatedEdits related_;
  bool hasScheduled_ = false;
};

}  // namespace app
