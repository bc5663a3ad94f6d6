/*
 * Makes the nodes and links of a chart from data records and puts them into it. Records come one
 * at a time through showNewRecord, or all together when a chart is built from a data file or
 * another document; both ways end in makeNode and makeLink. A loading phase between beginLoading
 * and endLoading holds back the chart's updates, and its flags decide whether a node is shown at
 * once or joins the collections for a later layout. Nodes have to exist before the links between
 * them, because a link finds its ends by ID. Links that are written as lists in the nodes are
 * therefore parsed last.
 */
#include "app/model/records/logic_module.h"

#include <utility>

#include "app/data/data_files.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Null for tables whose records have no chart objects.
RyDataRecordCollection* chartRecordsOf(const RyMultiProject& project, TableKind kind) {
  const bool isShown = kind == TableKind::mainData || kind == TableKind::relation;
  return isShown ? project.records().getRecordCollectionByContext(kind) : nullptr;
}

}  // namespace

LinkEnds RyLogicModule::endsNamedBy(const RyNode& relation) const {
  const RyInterface& interface = project_.getInterface();
  return {project_.records().getNodeByID(interface.getPredecessorIDString(relation)),
          project_.records().getNodeByID(interface.getSuccessorIDString(relation))};
}

RyLogicModule::RyLogicModule(RyMultiProject& project)
    : project_(project),
      relations_(std::make_unique<RelationLists>(project)),
      hierarchy_(std::make_unique<HierarchyPlacement>(project)) {}

RyLogicModule::~RyLogicModule() = default;

// Loading phases

bool RyLogicModule::beginLoading(RyBarChart& chart) {
  // A second call changes nothing, so one phase has one suspend, matching the one resume in
  // endLoading.
  if (loading_) return false;
  chart.updates().suspend(Hold::layoutIfMany);
  // The table of the previous phase is kept up to here, so it can still be read after endLoading.
  inserted_.reset();
  loadingJustNodes_ = project_.getInterface().hasExtendedDataTables();
  loading_ = chart.state().loading = true;
  return true;
}

void RyLogicModule::endLoading(RyBarChart& chart) {
  if (!loading_) return;
  // The flags are cleared on leaving the function and not before, so parsing the lists and
  // resuming the updates still count as part of the phase.
  const OnExit ends([&] { loading_ = loadingJustNodes_ = chart.state().loading = false; });
  relations_->parseRelationLists(chart);
  relations_->writePendingLists();
  chart.updates().resume();
}

bool RyLogicModule::isLoadingManyNodes() const {
  // The limit itself is still few: with a limit of 100, the 101st record makes it many. Records
  // that were deleted meanwhile still count.
  return inserted_ &&
         std::ssize(*inserted_) > project_.getParameterData().getNrOfNodesLoadUpdatePartial();
}

// When all noted records have been deleted the result is an empty vector, which differs from
// having no table.
std::optional<std::vector<RyNode*>> RyLogicModule::getInsertedNodeDCTable() const {
  if (!inserted_) return std::nullopt;
  std::vector<RyNode*> records;
  for (const Watched<RyNode>& record : *inserted_) {
    if (record.get()) records.push_back(record.get());
  }
  return records;
}

// True when the record was noted. The first record of another table drops the whole list and
// clears loadingJustNodes_, so node records that follow in the same phase are not noted here
// either.
bool RyLogicModule::AddRecordToInsertedRecordTable(RyNode& record) {
  if (!loadingJustNodes_) return false;
  if (&record.getDataTable() != project_.getRyDataTableByContext(TableKind::mainData)) {
    loadingJustNodes_ = false;
    inserted_.reset();
    return false;
  }
  noteInserted(record);
  return true;
}

void RyLogicModule::noteInserted(RyNode& record) {
  if (!inserted_) inserted_.emplace();
  inserted_->emplace_back(&record);
}

// Single records

void RyLogicModule::showNewRecord(RyNode& record, RyBarChart& chart, bool needsObject,
                                  LinkEnds ends) {
  const RyDataRecordCollection* const records = &record.getDataRecordCollection();
  const bool isNode = records == chartRecordsOf(project_, TableKind::mainData);
  // The record stays without an object here; connectRelatedRecords can make it later, since it
  // picks up the records that have none.
  if (loading_ && project_.getInterface().hasExtendedDataTables()) {
    AddRecordToInsertedRecordTable(record);
    if (!needsObject) return;
  } else if (loading_ && isNode) {
    // Noted just for the count in isLoadingManyNodes; the node itself is made below.
    noteInserted(record);
  }
  if (isNode) {
    makeNode(record, chart, {.byStructure = !loading_});
  } else if (records == chartRecordsOf(project_, TableKind::relation)) {
    // The default ends can't be linked and so lead to the lookup by ID.
    makeLink(record, ends.canBeLinked() ? ends : endsNamedBy(record), chart);
  }
}

GfDCUser* RyLogicModule::insertRecordObject(RyNode& record, TableKind kind, RyBarChart& chart,
                                            Placing placing) {
  // Making an object may remove the record, so it is watched and asked for again before the link
  // step and before the result is read. A record that already has its object just returns it.
  const Watched<RyNode> watched(&record);
  if (!record.getGfDCUser() && kind == TableKind::mainData) makeNode(record, chart, placing);
  if (watched.get() && !record.getGfDCUser() && kind == TableKind::relation)
    makeLink(record, endsNamedBy(record), chart);
  return watched.get() ? record.getGfDCUser() : nullptr;
}

// A record that is refused an object is not placed. Without placing.inChart the node is made, but
// the chart isn't told of it here.
void RyLogicModule::makeNode(RyNode& record, RyBarChart& chart, Placing placing) {
  if (project_.records().provideChartObjectForRecord(record, record.viewID(), {}) &&
      placing.inChart) {
    placeNodeInChart(chart, *record.getLogicNode(), placing.byStructure);
  }
}

void RyLogicModule::makeLink(RyNode& record, LinkEnds ends, RyBarChart& chart) {
  const RyInterface& interface = project_.getInterface();
  // A link from a node to itself stops here as well; both of its ends exist, so neither ID is
  // tracked.
  if (!ends.canBeLinked()) {
    // No new node gets the ID that the link names.
    RyDataRecordCollection& nodes = *chartRecordsOf(project_, TableKind::mainData);
    if (!ends.predecessor) nodes.trackNumericID(interface.getPredecessorIDString(record));
    if (!ends.successor) nodes.trackNumericID(interface.getSuccessorIDString(record));
    return;
  }
  // The record gets an ID of its own when the relation type is a list; otherwise the ID passed on
  // is empty.
  const Text id = isList(interface.getRelationType()) ? interface.getLinkIDString(record) : Text();
  if (!project_.records().provideChartObjectForRecord(record, id, {})) return;
  RyLink& link = *record.getLink();
  if (loading_ && isLoadingManyNodes()) chart.links().updateAllLinks();  // once, at the end
  chart.links().connectLink(link, *ends.predecessor, *ends.successor);
  relations_->updateRelationListsOfLink(link);
}

void RyLogicModule::placeNodeInChart(RyBarChart& chart, RyLogicNode& node, bool byStructure) {
  if (!byStructure || !chart.isOutline()) {
    // The end of loading shows it with the others.
    const bool waits = loading_ || chart.state().loading || chart.state().arranging;
    // Three states are asked because buildChartFromRecords sets the chart's loading state but
    // leaves loading_ alone.
    return waits ? chart.nodes().addNodeToCollections(node) : chart.changes().insertNode(node);
  }
  // The node has to be in the chart before the grouping can move it to its place by structure.
  // Both steps run under one suspension, so that no update comes between them.
  chart.updates().whileSuspended(
      [&] {
        chart.changes().insertNode(node);
        updateGroupingOfNode(chart.getGroupHandler(), node);
      },
      Hold::updatesOnly);
}

// All records

void RyLogicModule::connectRelatedRecords(RyBarChart& chart, TableKind kind, Reconnect how) {
  RyDataRecordCollection* const records = chartRecordsOf(project_, kind);
  if (!records || !(loading_ || how.force) || !project_.getInterface().hasExtendedDataTables())
    return;
  // Works on a snapshot of watched records, since making objects can change the collection or
  // remove records that are still to come.
  for (const Watched<RyNode>& watched : records->snapshot()) {
    RyNode* const record = watched.get();
    if (record && !record->getGfDCUser()) {
      insertRecordObject(*record, kind, chart, how.placing);
    } else if (record && how.updateConnections) {
      project_.getDataTableHandler().relationships().reconnect(*record->getGfDCUser());
    }
  }
}

void RyLogicModule::updateRowNumberFields(RyBarChart& chart) {
  const int field = project_.getLayoutAttributesData().getBarNodeRowFieldId();
  // A negative field means that none is set for the row number.
  if (field < 0) return;
  for (RyLogicNode* const node : project_.records().getAllNodes()) {
    chart.placement().setRowNumberField(*node, field);
  }
  chart.update();
}

// Data files

bool RyLogicModule::loadBarChart(RyBarChart& chart) {
  if (!readDataFile(project_.getDataTableHandler(), project_)) return false;
  buildChartFromRecords(chart);
  return true;
}

void RyLogicModule::loadBarChart(RyBarChart& chart, const RyDataTableHandler& records) {
  copyRecords(records, project_.getDataTableHandler(), project_);
  buildChartFromRecords(chart);
}

void RyLogicModule::buildChartFromRecords(RyBarChart& chart) {
  // What is remembered of relation lists belongs to the former records, so it goes before the new
  // ones are read.
  relations_->forget();
  chart.updates().whileSuspended([&] {
    // Makes placeNodeInChart merely add the nodes to the collections; the former state comes back
    // before the suspension ends.
    const Restore loading(chart.state().loading, true);
    insertObjectsOfRecords(chart);
  });
}

// Nodes come first, then the links from relation records, then those from lists, as both kinds of
// link look up nodes that must be there.
void RyLogicModule::insertObjectsOfRecords(RyBarChart& chart) {
  const auto insertAll = [&](TableKind kind) {
    RyDataRecordCollection* const records = chartRecordsOf(project_, kind);
    if (!records) return;
    for (const Watched<RyNode>& record : records->snapshot()) {
      // Handling an earlier record may have removed this one or given it its object.
      if (!record.get() || record.get()->getGfDCUser()) continue;
      if (kind == TableKind::relation) relations_->normalizeRelationType(*record.get());
      insertRecordObject(*record.get(), kind, chart, {.byStructure = false});
    }
  };
  chart.links().updateAllLinks();  // once, at the end
  insertAll(TableKind::mainData);
  // With other relation types the records of the relation table are passed over here, and the
  // lists are what yields links.
  if (project_.getInterface().getRelationType() == RelationType::pairs)
    insertAll(TableKind::relation);
  relations_->parseRelationLists(chart);
  chart.changes().allChanged(Shared::net);
}

bool RyLogicModule::writeRecordsToInterface() {
  // Lists that haven't been parsed yet are taken in before they are completed and written, so that
  // the file agrees with the links.
  if (RyBarChart* const chart = project_.getRyBarChart()) relations_->parseRelationLists(*chart);
  // In a loading phase these would otherwise wait for endLoading and be absent from the file.
  if (loading_) relations_->writePendingLists();
  relations_->completeLists();
  return writeDataFile(project_.getDataTableHandler(), project_);
}

}  // namespace app
