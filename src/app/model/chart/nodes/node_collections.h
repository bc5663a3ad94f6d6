#pragma once

#include <optional>
#include <vector>

#include "app/engine_names.h"
#include "app/grouping/rows/filtered_collection.h"
#include "app/model/chart/chart_state.h"

namespace app {

struct KlBAElementUsageDescriptor;
class RyBarChart;
class RyFilter;
class RyLink;
class RyLogicNode;
class SameNodes;
enum class ClockStep;

struct NodeCollectionOptions {
  bool withoutInterfaceNodes = false;
};

// How a node has fared with the filter after a change.
enum class FilterVerdict { unchanged, joins, leaves };

// Which of the document's nodes a chart shows: all, those that pass its filter, or those that were
// picked by hand. With "BarInterfaceNodes" it also shows the nodes that are linked to these.
class NodeCollections {
 public:
  explicit NodeCollections(RyBarChart& chart) : chart_(chart) {}

  // In the order of their records. O(n); the filter is asked only about nodes that it has not seen.
  std::vector<RyLogicNode*> getNodeCollection(NodeCollectionOptions options = {});
  std::vector<RyLogicNode*> getAllNodes() const;
  // Whether getNodeCollection has the node. O(1).
  bool contains(const GfDCUser& node);
  // The same without asking a filter that has not been asked yet.
  bool hides(const GfDCUser& node) { return filtered_ && !contains(node); }
  // All nodes that the engine's chart has, with those of groups and summary bars.
  std::vector<GfNode*> getNodesInChart() const;
  std::vector<GfNode*> getHiddenNodes();  // by the filter
  // With those that a filter has left out.
  std::vector<GfNode*> getNodesWithBars() const;

  const Text& getDataFilterName() const { return filterName_; }
  bool getManualSelectionFlag() const { return manual_; }
  bool isFiltered() const { return manual_ || !filterName_.empty(); }
  bool hidesAny();       // O(1), as the next one
  bool isEmpty() const;  // also with a filter that hides all
  // These two only say what is to be shown; RyBarChart::setDataFilter shows it. A manual selection
  // takes in the selected nodes.
  void setFilter(Text name, ManualSelection manual);
  // Makes what is shown now, with the selected nodes, a manual selection.
  void freezeFilter();

  // A manual selection stays one. Before that, nothing may be selected.
  void takeOver(NodeCollections& former, const SameNodes& same);

  // Whether the filter goes on deciding on nodes that change.
  bool getKeepActiveNodeFilter() const;
  // True when the chart goes on following its filter; otherwise what it shows is frozen.
  bool freezeUnlessFilterKept();
  // Whether the filter would now decide otherwise on a node that has changed since it was applied.
  bool hasFilterResultChanged();
  // Shows the filter's present result. Owed while updates are suspended.
  void reapplyDataFilter();

  // A new node joins a manual selection, and is otherwise tested.
  void addNodeToCollections(GfDCUser& node);
  // The filter has yet to judge it. The end of the change asks at the latest.
  void noteChangedNode(const GfDCUser& node);
  // A link comes or goes, and may take neighbours along.
  void noteChangedLink(const RyLink& link);
  // Enters or removes a changed node, if the filter is kept active. The caller moves it in the
  // chart. In an outline that waits until it stands where it belongs, see outline_filter.h.
  FilterVerdict checkActiveFilter(const RyLogicNode& node);
  // The nodes that wait for that, unless the filter follows no changes.
  bool hasUntestedNodes() const { return untested_.size() > 0 && followsChanges(); }
  std::vector<RyLogicNode*> takeUntestedNodes();
  // Asks the filter about a node. True when it is shown now.
  bool testNode(const RyLogicNode& node);
  // Everything in the chart that remembers the node forgets it: also the selection, the marked
  // field, the boxes and the view's pending events.
  void removeNodeFromCollections(RyLogicNode& node);
  // Forgets what the filter has said. A manual selection stays unless it is `dropped`.
  enum class Manual { kept, dropped };
  void deleteNodeCollections(Manual manual = Manual::kept);

  // The nodes that are shown only for being linked to filtered ones.
  void setInterfaceNodesShown(bool shown);
  bool areInterfaceNodesShown() const { return showsInterfaceNodes_; }
  const RyFilteredDCUserCollection& getInterfaceNodes();
  // Whether a link is shown only through those.
  bool isInterfaceLink(const GfDCUser& object);

  // After the condition of any filter has changed: all that filters choose in the chart is chosen
  // anew, and the nodes too if the chart shows those that pass this one.
  void handleFilterChanged(TextView filter);
  // The same for filters that compare with <TODAY>.
  void followClock(ClockStep step);
  // The filter in use cannot be deleted, and is followed when it is renamed.
  void handleRefElementUsage(KlBAElementUsageDescriptor& usage);
  // Whether any filter of the document reads this field.
  bool isFilterField(int field) const;

  // With extended data tables: after the relations between records have changed, and after a record
  // of a related table has. Both are owed while updates are suspended.
  void updateAllDataRecordConnections();
  void handleDataRecordChanged();

 private:
  int countRecords() const;
  const RyFilter* findFilter() const;
  bool followsChanges() const;
  bool showsParents() const;
  bool isChosen(const GfDCUser& node) const;
  void addSelectedNodes();
  RyFilteredDCUserCollection& filtered();
  RyFilteredDCUserCollection& interfaceNodes();
  std::vector<const RyLogicNode*> getNeighbours(const RyLogicNode& node) const;
  void testNeighbourhood(const RyLogicNode& node, bool wasChosen);
  void addAncestors();
  void applyFilters(bool toNodes);

  RyBarChart& chart_;
  Text filterName_;
  bool manual_ = false;
  bool showsInterfaceNodes_ = false;
  std::optional<RyFilteredDCUserCollection> filtered_;
  std::optional<RyFilteredDCUserCollection> interface_;
  RyFilteredDCUserCollection untested_;  // changed since the filter saw them
};

}  // namespace app
