#pragma once

#include <chrono>
#include <span>

#include "app/base/watched.h"
#include "app/chart_types.h"
#include "app/engine_names.h"
#include "vocabulary/flags.h"
#include "vocabulary/node.h"

namespace app {

class RyBarChart;
class RyLink;
class RyLogicNode;
class RyNode;

// What nodes share; as flags.
enum class Shared : uint32_t {
  shownNodes = 1,  // others than before
  layers = 2,
  calendars = 4,
  filters = 8,
  timeScale = 16,   // it shows another time
  zoom = 32,        // its units are wider or narrower
  net = 64,         // what is scheduled: links, the parents of an outline, settings
  today = 128,      // it is another day
  moment = 256,     // it is another minute
  relations = 512,  // between the records of tables
  labels = 1024,    // their texts are longer or shorter, or in another font
};
VOCABULARY_FLAGS(Shared);

struct DeleteOptions {
  bool ask = false;         // the application may refuse
  bool keepRecord = false;  // only the node goes
};

// The one place that knows who follows a change: what names a node by its ID, the filter's verdict,
// layers, rows and groups, table rows, links, curves, the time scale and the scheduler. Whoever
// writes records or settings says here what has changed, and nothing else.
//
// Each follower has remembered what it took of a node, and exchanges that. So it matters neither
// how often it is told, nor what a handler has done in between. A change of one node costs about
// the same in a chart of any size.
class NodeChanges {
 public:
  explicit NodeChanges(RyBarChart& chart);

  // A new node gets its row or group at once. In the outline it has no place yet: whoever knows one
  // moves it there, and otherwise the next layout of all nodes does.
  void insertNode(RyLogicNode& node);
  // The end of a loading phase that has brought only these nodes: the others stay where they are.
  void insertDataRecords(std::span<RyNode* const> records);

  // Copies new values into the node's record. False when the application has refused them.
  bool refreshNodeFromRecord(RyLogicNode& node, const GfDataContainer& data);
  // The same for the node of a group; false when it has none.
  bool updateGroupNodeWithData(RyLogicNode& node, const GfDataContainer& data);
  // For a node whose record has the new values already, and `before` the old ones: asks the
  // application, and either follows the change or restores the record and answers false.
  bool positionNodeAndNotify(RyLogicNode& node, const GfDCUser& before, Modification what);
  // Without asking. The old values tell which fields have changed; without them only those of
  // related records have, and the node keeps its place in the hierarchy.
  void nodeChanged(RyLogicNode& node, const GfDCUser* before = nullptr);
  // Records have changed, or their groups, to which these are related. Only that is new about them.
  void relatedChanged(std::span<const Watched<RyNode>> records);
  // The same for values that may yet be taken back. The filter isn't asked.
  void showRelated(std::span<const Watched<RyNode>> records);
  // The node shows other dates, or none: the outline has given a parent those of its children, or
  // taken them away again, or a filter lets the node come or go.
  void datesChanged(RyLogicNode& node);
  void nodeHasGone(GfNode* node);  // only its address counts
  // A link has come, or has other values or ends.
  void linkChanged(RyLink& link);
  // Before it goes or gets other ends: its present ones need no longer heed it.
  void linkLeaves(const RyLink& link);
  void linkHasGone();
  // Something has changed that all nodes share.
  void allChanged(Shared what);
  // The filter judges nodes that it has yet to see. That is owed after each change.
  void followFilter();
  // A drag holds back the filter and the schedule; now it is over, however it has ended.
  void catchUpAfterDrag();
  // These two come before the chart is shown. What names the present day or moment follows it.
  void followClock();
  // Pictures go with the last node that shows them, and so do the looks that were made for them.
  void releaseUnusedPictures();
  // Only what the node looks like: its calendar, layers and table rows.
  void refreshNode(RyLogicNode& node);

  // Takes a node out of the chart and deletes it, with its links and its record. The node of a
  // group takes its group along. False when it was refused.
  bool deleteNode(RyLogicNode& node, DeleteOptions options = {});

 private:
  void show(RyLogicNode& node);
  void hide(RyLogicNode& node);
  bool followNames(RyLogicNode& node, const GfDCUser& before);  // false when it has kept them
  void showChange(RyLogicNode& node, const GfDCUser* before);
  bool isLoading() const;

  RyBarChart& chart_;
  const RyLogicNode* beingDeleted_ = nullptr;
  std::chrono::local_time<std::chrono::minutes> moment_;
  std::size_t changesSinceRelease_ = 0;
};

}  // namespace app
