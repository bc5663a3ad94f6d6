#pragma once

#include <span>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "vocabulary/node.h"

namespace app {

class RyBarChart;
class RyLogicNode;
class RyNode;

// Where a new node goes in the hierarchy: beside or below `reference`, or at the top without one.
struct TreeSpot {
  RyLogicNode* reference = nullptr;
  TreePlace place = TreePlace::lastChild;
};

struct DeleteOptions {
  bool ask = false;         // the application may refuse
  bool keepRecord = false;  // only the node goes
};

// Makes the chart follow one node that comes, changes or goes: its layers, its row or group, its
// table rows, its links and the curves. Each costs about the same in a chart of any size.
class NodeChanges {
 public:
  explicit NodeChanges(RyBarChart& chart) : chart_(chart) {}

  // A new node. In the hierarchy it goes to `spot`, and waits for the next layout of all nodes
  // without one. Otherwise it gets its row or group at once, unless the chart is being loaded.
  void insertNode(RyLogicNode& node, const TreeSpot* spot = nullptr);
  // The end of a loading phase that has brought only these nodes: the others stay where they are.
  void insertDataRecords(std::span<RyNode* const> records);

  // Copies new values into the node's record. False when the application has refused them.
  bool refreshNodeFromRecord(RyLogicNode& node, const GfDataContainer& data);
  // The same for the node of a group; false when it has none.
  bool updateGroupNodeWithData(RyLogicNode& node, const GfDataContainer& data,
                               bool connectedDataChanged);
  // For a node whose record has the new values already, and `before` the old ones: asks the
  // application, and either follows the change or restores the record and answers false.
  bool positionNodeAndNotify(RyLogicNode& node, const GfDCUser& before, Modification what);
  // Follows a change without asking. Without `before` it keeps its place in the hierarchy, and the
  // curves are made anew.
  void nodeChanged(RyLogicNode& node, const GfDCUser* before = nullptr);
  // Only what the node looks like: calendar, layers, table rows and links.
  void refreshNode(RyLogicNode& node);

  // Takes a node out of the chart and deletes it, with its links and its record. The node of a
  // group takes its group along. False when it was refused.
  bool deleteNode(RyLogicNode& node, DeleteOptions options = {});

 private:
  void show(RyLogicNode& node);
  bool showInOutline(RyLogicNode& node);
  void hide(RyLogicNode& node);
  void subtractFormerValues(RyLogicNode& node, const GfDCUser& before);
  void follow(RyLogicNode& node, const GfDCUser* before);
  bool isLoading() const;

  RyBarChart& chart_;
  const RyLogicNode* beingDeleted_ = nullptr;
};

}  // namespace app
