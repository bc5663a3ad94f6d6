#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/data/field_reference.h"
#include "app/data/field_value.h"
#include "app/engine_names.h"

namespace app {

class HierarchyPlacement;
class RelationLists;
class RyBarChart;
class RyDataRecordCollection;
class RyDataTableHandler;
class RyLogicNode;
class RyMultiProject;
class RyNode;
enum class RyNodeStatus;

// Turns a document's records into its nodes and links: one by one as the application hands them in,
// or all from a data file. A record that is refused leaves nothing behind but the view's last
// error.
class RyLogicModule {
 public:
  explicit RyLogicModule(RyMultiProject& project);
  ~RyLogicModule();

  RelationLists& relations() const { return *relations_; }
  HierarchyPlacement& hierarchy() const { return *hierarchy_; }

  // During a loading phase the chart's updates are suspended. Its end builds the links that list
  // fields name. False when one is running already.
  bool beginLoading(RyBarChart& chart);
  void endLoading(RyBarChart& chart);
  bool isLoading() const { return loading_; }
  // More than are added to what the chart shows: the end of the phase will lay out all nodes.
  bool isLoadingManyNodes() const;
  // With extended data tables: the phase has brought no record of another table than the nodes'.
  bool isLoadingJustNodes() const { return loadingJustNodes_; }

  // The records of nodes that the last phase has brought, as far as they are still there. There is
  // no such table when it brought none, or when it was not loading just nodes.
  std::optional<std::vector<RyNode*>> getInsertedNodeDCTable() const;
  void deleteInsertedNodeDCTable() { inserted_.reset(); }
  bool AddRecordToInsertedRecordTable(RyNode& record);

  // Enters a record into any table; null when it is refused. One of a node or link gets its chart
  // object, with extended data tables at the end of the loading phase. A link without its nodes
  // stays a record.
  RyNode* addRecord(RyDataRecordCollection& records, const RecordValue& value, RyBarChart& chart);

  // The first gives the next record its values; the second enters it and makes its node or link. In
  // a hierarchy, a new node waits for the end of the loading phase. A link needs both its nodes.
  bool addDataToRecord(TableKind kind, const RecordValue& value);
  GfDCUser* insertRecord(TableKind kind, RyBarChart& chart);
  // Updates or deletes the node or link that has the ID of this value. An update of an unknown one
  // inserts it. Null after a deletion too.
  GfDCUser* refreshRecord(TableKind kind, RyNodeStatus status, const RecordValue& value,
                          RyBarChart& chart);

  struct Placing {
    bool inChart = true;
    bool byStructure = true;  // in a hierarchy: at once, and not with the next layout of all nodes
  };
  // The node or link of a record that is entered; null when its ID, or an end, doesn't allow one.
  GfDCUser* insertRecordObject(RyNode& record, TableKind kind, RyBarChart& chart, Placing placing);
  void placeNodeInChart(RyBarChart& chart, RyLogicNode& node, bool byStructure);

  // With extended data tables, the records of nodes or links that have no chart object get one.
  struct Reconnect {
    bool force = true;               // also outside of a loading phase
    bool updateConnections = false;  // the others get their related records anew
    Placing placing = {};
  };
  void connectRelatedRecords(RyBarChart& chart, TableKind kind, Reconnect how);

  // Writes each node's row into the field that the layout attributes name for it.
  void updateRowNumberFields(RyBarChart& chart);

  // The interface's data file. One that is missing has no records; one that can't be read or
  // written gives false, after a message. Records that are refused give one message together.
  bool loadBarChart(RyBarChart& chart);
  bool writeRecordsToInterface();
  // The records of another document with the same tables.
  void loadBarChart(RyBarChart& chart, const RyDataTableHandler& records);

 private:
  void makeNode(RyNode& record, RyBarChart& chart, Placing placing);
  struct LinkEnds;
  LinkEnds endsNamedBy(const RyNode& record) const;
  void makeLink(RyNode& record, LinkEnds ends, RyBarChart& chart);
  RyNode* findRecordLike(const RyNode& values, TableKind kind) const;
  void noteInserted(RyNode& record);
  void discardCurrentRecord();
  void buildChartFromRecords(RyBarChart& chart);
  void insertObjectsOfRecords(RyBarChart& chart);

  RyMultiProject& project_;
  std::unique_ptr<RelationLists> relations_;
  std::unique_ptr<HierarchyPlacement> hierarchy_;
  Watched<RyNode> currentRecord_;
  std::optional<std::vector<Watched<RyNode>>> inserted_;
  bool loading_ = false;
  bool loadingJustNodes_ = false;
  std::size_t recordsOfPhase_ = 0;
};

}  // namespace app
