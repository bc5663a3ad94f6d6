#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/data/field_reference.h"
#include "app/engine_names.h"

namespace app {

class HierarchyPlacement;
class RelationLists;
class RyBarChart;
class RyDataTableHandler;
class RyLogicNode;
class RyMultiProject;
class RyNode;

// The nodes of a link, as far as they are there.
struct LinkEnds {
  RyLogicNode* predecessor = nullptr;
  RyLogicNode* successor = nullptr;
  bool canBeLinked() const { return predecessor && successor && predecessor != successor; }
};

// Turns a document's records into its nodes and links: one by one as RecordWriter enters them, or
// all from a data file.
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

  // A record that was just entered gets its node or link, in a hierarchy without its place before
  // the end of the loading phase. With extended data tables the object waits for that end too,
  // unless it is needed at once. A link without its nodes stays a record. They are looked for
  // unless the caller has done so.
  void showNewRecord(RyNode& record, RyBarChart& chart, bool needsObject, LinkEnds ends = {});
  LinkEnds endsNamedBy(const RyNode& relation) const;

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
  void makeLink(RyNode& record, LinkEnds ends, RyBarChart& chart);
  void noteInserted(RyNode& record);
  void buildChartFromRecords(RyBarChart& chart);
  void insertObjectsOfRecords(RyBarChart& chart);

  RyMultiProject& project_;
  std::unique_ptr<RelationLists> relations_;
  std::unique_ptr<HierarchyPlacement> hierarchy_;
  std::optional<std::vector<Watched<RyNode>>> inserted_;
  bool loading_ = false;
  bool loadingJustNodes_ = false;
};

}  // namespace app
