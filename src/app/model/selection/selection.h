#pragma once

#include <list>
#include <optional>
#include <unordered_map>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"

namespace app {

class RyBandBox;
class RyBarChart;
class RyFilter;
class RyLogicNode;
class SameNodes;

// What selecting an object does to those that are selected.
enum class SelectMode {
  replace,
  extend,
  toggle,  // extends, but takes an object out that is selected already
};

// What the arrow keys and the shift key go by.
struct SelectedRange {
  Watched<RyLogicNode> anchor = {};   // where it begins
  Watched<RyLogicNode> current = {};  // and where it ends
  std::optional<int> lastRow = {};    // in which that has stood, for when it leaves the chart
};

// The selected nodes of a chart, which it shows marked: their bars, their table rows, and the
// summary bar of a group's node.
class Selection {
 public:
  explicit Selection(RyBarChart& chart) : chart_(chart) {}

  bool isSelected(const GfObject& node) const { return places_.contains(&node); }
  bool isEmpty() const { return nodes_.empty(); }
  std::size_t size() const { return nodes_.size(); }
  // Oldest first.
  std::vector<RyLogicNode*> nodes() const { return {nodes_.begin(), nodes_.end()}; }
  // For what is done to them as a whole: a folded phase stands for all that it hides, too, since
  // nobody can see or select that. What a filter hides stays out of it.
  std::vector<RyLogicNode*> nodesWithFolded() const;
  RyLogicNode* getSingleSelectedNode() const { return size() == 1 ? nodes_.front() : nullptr; }

  const SelectedRange& getRange() const { return range_; }
  RyLogicNode* getAnchor() const { return range_.anchor.get(); }
  RyLogicNode* getCurrent() const { return range_.current.get(); }
  void setRange(SelectedRange range) { range_ = std::move(range); }

  void selectNode(RyLogicNode& node, SelectMode mode = SelectMode::replace);
  void deselectNode(RyLogicNode& node);
  // The node whose field is marked stays selected if it is the one to keep.
  void clearSelection(const RyLogicNode* keep = nullptr);
  void selectAllNodes();
  void selectNodesByFilter(const RyFilter* filter);  // null selects all
  void invertNodeSelection();                        // of the nodes that have a place

  void takeOver(const Selection& former, const SameNodes& same);

  // These change what is selected and leave the marks as they are. A node that ends must be
  // removed.
  void addToSelection(RyLogicNode& node);
  void removeFromSelection(const RyLogicNode& node);

  // These change the marks and leave what is selected.
  void markNode(RyLogicNode& node, bool marked);
  void refreshSelectionMark(RyLogicNode& node);  // for one that has a new place or new table rows
  void refreshMarks();
  // A table makes most rows only when they come into sight.
  void markNewRow(RyBandBox& row) const;

 private:
  using Nodes = std::list<RyLogicNode*>;

  void takeOut(RyLogicNode& node);
  void markRow(RyBandBox& row, bool marked) const;

  RyBarChart& chart_;
  Nodes nodes_;
  std::unordered_map<const GfObject*, Nodes::iterator> places_;
  SelectedRange range_;
};

}  // namespace app
