#include "app/model/records/record_writer.h"

#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"

namespace app {
namespace {

bool applyValues(RyBarChart& chart, RyNode& record, const RyNode& values) {
  RyLogicNode* const node = record.getLogicNode();
  const bool hasRelationships = !record.getDataTable().getRelationshipFields().empty();
  if (node && record.getDRObjectType() == DRObjectType::node) {
    return chart.changes().refreshNodeFromRecord(*node, values);
  }
  if (node) return chart.changes().updateGroupNodeWithData(*node, values, hasRelationships);

  if (RyLink* const link = record.getLink()) {
    chart.getProject().records().insertLinkFromObject(*link, values, hasRelationships);
  } else {
    record.copyValuesFrom(values);
  }
  return true;
}

// Otherwise they would name a node that isn't there, and be lost with the next loading.
void renameEndOfLinks(RyMultiProject& project, const GfNode& node) {
  RelationLists& relations = project.getLogicModule().relations();
  for (RyLink* const link : project.records().getLinksOfNode(node)) {
    relations.writeLinkEndIDs(*link);
    relations.updateRelationListsOfLink(*link);
    project.records().registerLinkID(*link);
  }
}

// The record of a link that has had no nodes to connect may have them now, and that of a level may
// have a parent for its group.
void makeObjectIfPossible(RyBarChart& chart, RyNode& record) {
  if (!record.getGfDCUser()) createGroupForRecord(chart.getGroupHandler(), record);
  RyMultiProject& project = chart.getProject();
  if (!record.getGfDCUser() &&
      &record.getDataTable() == project.getRyDataTableByContext(TableKind::relation)) {
    project.getLogicModule().insertRecordObject(record, TableKind::relation, chart, {});
  }
}

void followInRelatedObjects(RyBarChart& chart, RyNode& record, TextView formerID) {
  Relationships& relationships = chart.getProject().getDataTableHandler().relationships();
  relationships.noteRecord(record);
  const std::vector<RyNode*> found = relationships.getRecordsLeadingTo(record, formerID);
  const std::vector<Watched<RyNode>> related(found.begin(), found.end());
  makeObjectIfPossible(chart, record);

  for (const Watched<RyNode>& watched : related) {
    RyNode* const each = watched.get();
    if (!each) continue;
    if (GfDCUser* const object = each->getGfDCUser()) relationships.reconnect(*object);
    if (RyLink* const link = each->getLink()) {
      chart.links().updateLink(*link);
    } else if (RyLogicNode* const node = each->getLogicNode()) {
      chart.changes().nodeChanged(*node);
    } else {
      makeObjectIfPossible(chart, *each);
    }
  }
  if (!related.empty() && chart.nodes().hasFilterResultChanged())
    chart.nodes().handleDataRecordChanged();
}

// In a hierarchy, other nodes have got new codes meanwhile.
void throwEventsOfDeletion(RyBarChart& chart) {
  const auto raise = [&](EventType type) {
    if (ChartView* const view = chart.getView())
      view->getEventInfoHandler().getEventInfo(type).throwEvents();
  };
  if (chart.getGroupingState() == RyBarGroupingState::hierarchy) {
    raise(EventType::nodeModified);
    raise(EventType::dataRecordModified);
    raise(EventType::dataRecordNotFound);
  }
  raise(EventType::boxModified);
}

bool deleteEmptyGroup(RyGroupHandler& groups, const RyLogicNode* node) {
  RyBarGroup* const group = groups.getMappedGroupForNode(node);
  if (!group || group->getNoOfElements() > 0) return false;
  removeGroup(groups, *group, true);
  return true;
}

}  // namespace

RecordWriter::RecordWriter(RyBarChart& chart) : chart_(chart), project_(chart.getProject()) {}

bool RecordWriter::updateObjectAtLast(RyNode& record, RyNode* newValues) {
  const RyNode& values = newValues ? *newValues : record;
  RyDataRecordCollection& records = record.getDataRecordCollection();
  if (record.isEntered() && !records.checkDataRecordID(values, &record)) return false;

  const Text formerID = record.getIDString();
  const Watched<RyNode> watched(&record);
  const auto update = [&] {
    if (!applyValues(chart_, record, values)) return false;
    project_.setModified(true);
    if (!watched.get() || !record.isEntered()) return true;

    records.changeIDString(record, records.examineID(record, &record).id);
    if (record.getGfNode() && record.getIDString() != formerID) {
      renameEndOfLinks(project_, *record.getGfNode());
    }
    followInRelatedObjects(chart_, record, formerID);
    return true;
  };
  return chart_.updates().whileSuspended(update, Hold::updatesOnly);
}

bool RecordWriter::deleteObjectAtLast(RyNode& record) {
  if (GfDCUser* const object = record.getGfDCUser(); object && project_.getView()) {
    project_.getView()->terminateInteractionsOnObject(*object);
  }
  switch (record.getDRObjectType()) {
    case DRObjectType::node: {
      RyLogicNode* const node = record.getLogicNode();
      if (!node) return false;
      RelationLists& lists = project_.getLogicModule().relations();
      const auto neighbours = lists.getNeighboursOf({node});
      const bool deleted = chart_.changes().deleteNode(*node);
      lists.writeRelationListsOf(neighbours);
      throwEventsOfDeletion(chart_);
      return deleted;
    }
    case DRObjectType::link:
      return project_.records().deleteLink(*record.getLink(), false);
    case DRObjectType::groupNode:
    case DRObjectType::levelNode:
      return deleteEmptyGroup(chart_.getGroupHandler(), record.getLogicNode());
    case DRObjectType::record:
      break;
  }
  if (!record.getDataRecordCollection().deleteDataRecord(record)) return false;
  project_.setModified(true);
  return true;
}

RecordWriter::Refreshed RecordWriter::refreshDataRecord(RyDataRecordCollection& records,
                                                        RyNodeStatus status,
                                                        const RecordValue& value) {
  RyNode values(records);
  const RyDataTable& table = records.getDataTable();
  if (!table.getInterface().copyOCXDataToDataContainer(table.getInterfaceTableIndex(), values,
                                                       value)) {
    return {};
  }
  Watched<RyNode> record = records.getDataRecordByIDString(records.examineID(values).id);
  if (status != RyNodeStatus::update) {
    return {.done = record.get() && deleteObjectAtLast(*record.get())};
  }
  if (!record.get()) {
    const auto insert = [&] {
      record = project_.getLogicModule().addRecord(records, value, chart_);
      if (record.get()) followInRelatedObjects(chart_, *record.get(), {});
      return record.get() != nullptr;
    };
    const bool done = chart_.updates().whileSuspended(insert, Hold::updatesOnly);
    return {done, record.get()};
  }
  const bool done = updateObjectAtLast(*record.get(), &values);
  return {done, done ? record.get() : nullptr};
}

}  // namespace app
