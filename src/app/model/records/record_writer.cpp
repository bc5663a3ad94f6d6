/*
 * Finds, adds, changes and deletes records, and lets the nodes, links and groups that belong to
 * them follow. Values from the application are first filled into a record; from its ID it turns
 * out whether there is a stored one to change or a new one to insert. A change passes the checks
 * of ID, links, dates and rules, then perhaps a question to the application, before it is stored
 * while chart updates are suspended. Afterwards, records that refer to the changed one are
 * connected again. Handlers and updates may delete the very record in hand, so it is watched and
 * looked at again after such steps.
 */
#include "app/model/records/record_writer.h"

#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline_records.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/consistency.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/carrier.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/model/selection/record_events.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

bool isTableOf(const RyMultiProject& project, const RyDataTable& table, TableKind kind) {
  return &table == project.getRyDataTableByContext(kind);
}

// In a hierarchy, other nodes have got new codes meanwhile.
void throwEventsOfDeletion(RyBarChart& chart) {
  const auto raise = [&](EventType type) {
    if (ChartView* const view = chart.getView())
      view->getEventInfoHandler().getEventInfo(type).throwEvents();
  };
  // Outside an outline, a deletion leaves the codes of the others alone, so these events are
  // raised only here.
  if (chart.isOutline()) {
    raise(EventType::nodeModified);
    raise(EventType::dataRecordModified);
    raise(EventType::dataRecordNotFound);
  }
  raise(EventType::boxModified);
}

// One whose record tasks name that a filter hides isn't empty.
bool deleteEmptyGroup(RyGroupHandler& groups, const RyNode& record) {
  // Returns false and leaves everything as it is if there is no group, if it has members, or if
  // other records still refer to this one.
  RyBarGroup* const group = groups.getMappedGroupForNode(record.getLogicNode());
  if (!group || !group->isEmpty() || record.getDataRecordCollection().isHeldByOthers(record))
    return false;
  removeGroup(groups, *group, true);
  return true;
}

}  // namespace

RecordWriter::RecordWriter(RyBarChart& chart) : chart_(chart), project_(chart.getProject()) {}

// False means that the value couldn't be read into the record, and callers then give up on it.
bool RecordWriter::fill(RyNode& record, const RecordValue& value) const {
  const RyDataTable& table = record.getDataTable();
  return table.getInterface().copyOCXDataToDataContainer(table.getInterfaceTableIndex(), record,
                                                         value);
}

// By its ID

RyNode* RecordWriter::findRecord(RyDataRecordCollection& records, const RecordValue& value) {
  // A scratch record that is never entered; it serves only to read the ID from the value.
  RyNode values(records);
  return fill(values, value) ? findRecordLike(values) : nullptr;
}

RyNode* RecordWriter::findRecordLike(const RyNode& values) const {
  const RyInterface& interface = project_.getInterface();
  // Where relations are given as lists, a link is known by its two ends and not by an ID of its
  // own.
  if (isTableOf(project_, values.getDataTable(), TableKind::relation) &&
      isList(interface.getRelationType())) {
    const RyLink* const link = project_.records().getLinkByID(
        interface.getPredecessorIDString(values), interface.getSuccessorIDString(values));
    return link ? link->getRecord() : nullptr;
  }
  const RyDataRecordCollection& records = values.getDataRecordCollection();
  return records.getDataRecordByIDString(records.examineID(values).id);
}

RecordWriter::Refreshed RecordWriter::refreshRecord(RyDataRecordCollection& records,
                                                    const RecordValue& value, Needs needs) {
  RyNode values(records);
  if (!fill(values, value)) return {};
  // The update below may make the record vanish. The result then carries a null pointer, whatever
  // the update returned.
  if (const Watched<RyNode> record = findRecordLike(values); record.get()) {
    // A link that comes from a list has an ID that the application doesn't know of.
    if (records.examineID(values, record.get()).id.empty()) {
      const RyDataTable& table = records.getDataTable();
      table.getInterface().copyKeyFields(*record.get(), values, table.getInterfaceTableIndex());
    }
    const bool done = updateObjectAtLast(*record.get(), &values);
    return {done, record.get()};
  }
  Watched<RyNode> record;
  // A caller that needs the object at once gets a plain insertion. Otherwise the record may stay
  // without an object, and those that refer to it are connected in the same suspended step, with
  // no former ID to look for.
  if (needs == Needs::chartObject) {
    record = insertRecord(records, value, needs);
  } else {
    const auto insert = [&] {
      record = insertRecord(records, value, needs);
      if (record.get()) followInRelatedObjects(*record.get(), {});
    };
    chart_.updates().whileSuspended(insert, Hold::updatesOnly);
  }
  return {record.get() != nullptr, record.get()};
}

// New records

RyNode* RecordWriter::insertRecord(RyDataRecordCollection& records, const RecordValue& value,
                                   Needs needs) {
  RyLogicModule& logic = project_.getLogicModule();
  if (needs == Needs::chartObject) logic.beginLoading(chart_);
  // The record exists before it has values. Until it is entered and shown, each failure leads to
  // the deletion at the end, so no half-made record stays behind.
  const Watched<RyNode> record = &records.createDataRecord(RyNode::Values::toCome);
  const bool isFilled = fill(*record.get(), value);
  const bool isLink = isTableOf(project_, records.getDataTable(), TableKind::relation);
  std::optional<Text> unknownType;
  if (isLink) unknownType = logic.relations().normalizeRelationType(*record.get());
  // The ends matter only if the link must appear at once. A relation wanted merely as a record may
  // name nodes that don't exist yet, and gets its link when they come.
  const bool needsEnds = isFilled && isLink && needs == Needs::chartObject;
  const LinkEnds ends = needsEnds ? logic.endsNamedBy(*record.get()) : LinkEnds();
  if (isFilled && unknownType) {
    const RyInterface& interface = project_.getInterface();
    interface.setLastError(DataError::badValue, interface.explainLinkType(*unknownType));
  }
  // The ID is entered last, so a record that fails another test never takes one.
  const bool isEntered = isFilled && !unknownType && (!needsEnds || ends.canBeLinked()) &&
                         records.insertIntoIDMap(*record.get());
  if (isEntered) {
    logic.showNewRecord(*record.get(), chart_, needs == Needs::chartObject, ends);
    // Showing the record may have removed it. If a chart object was asked for and none has come,
    // the record counts as failed too.
    if (record.get() && (needs == Needs::record || record.get()->getGfDCUser())) {
      project_.setModified(true);
      return record.get();
    }
  }
  if (record.get()) records.deleteDataRecord(*record.get());
  return nullptr;
}

// Changed records

bool RecordWriter::updateObjectAtLast(RyNode& record, RyNode* newValues, By by,
                                      const WrittenFields& written) {
  // Without new values, the record already holds them from a direct writing, and what remains is
  // to let the chart follow. With new values, nothing is stored until all checks have passed.
  if (!hasOwnID(record, newValues)) return false;
  if (RyLogicNode* const node = newValues ? record.getLogicNode() : nullptr)
    noteWholeRecord(chart_.getGroupHandler(), *node, written.areAll() ? newValues : nullptr);
  if (newValues && !check(record, *newValues, written)) return false;

  const Watched<RyNode> watched(&record);
  ChartView* const view = project_.getView();
  // The chart asks about the records of its nodes itself.
  const bool isAskedHere =
      by == By::user && newValues && view && record.getDRObjectType() != DRObjectType::node;
  // The handler may have changed the values, so the ID and the rules are checked once more after
  // it has agreed.
  if (isAskedHere && !(isAccepted(record, *newValues) && hasOwnID(record, newValues) &&
                       check(record, *newValues, written)))
    return false;

  // The former ID and list have to be read now, because storing overwrites them and both are
  // needed to find what must follow.
  const Text formerID = record.getIDString();
  RelationLists& lists = project_.getLogicModule().relations();
  const bool mayList = by == By::user && record.getDRObjectType() == DRObjectType::node;
  const Text formerList = mayList ? lists.listIn(*record.getLogicNode()) : Text();
  const auto storeAndFollow = [&] {
    // Ties this update to what was noted when the values were written directly.
    if (!newValues) joinDirectWriting(chart_.getGroupHandler(), record.getLogicNode());
    // A direct writing has left the values in the record, which is then applied to itself.
    if (!applyValues(record, newValues ? *newValues : record)) return false;
    project_.setModified(true);
    if (watched.get() && record.isEntered()) {
      // The new ID has to be known before related records are looked up by it.
      project_.records().followID(record);
      followInRelatedObjects(record, formerID);
    }
    // Links follow a typed list only if its text has really changed, and only for a change by the
    // user.
    if (mayList && watched.get() && lists.listIn(*record.getLogicNode()) != formerList)
      lists.followTypedList(chart_, *record.getLogicNode());
    return true;
  };
  const auto change = [&] {
    return chart_.updates().whileSuspended(storeAndFollow, Hold::updatesOnly);
  };
  // Only a change by the user can rename something that the application has to be told of here.
  const bool done = by == By::user ? tellWhoIsRenamed(project_, change) : change();
  // Whoever was asked before the change is told after it, unless the record has gone meanwhile.
  if (done && isAskedHere && watched.get())
    tellRecordModified(project_, record, Modification::anything);
  return done;
}

bool RecordWriter::hasOwnID(const RyNode& record, const RyNode* newValues) const {
  const RyDataRecordCollection& records = record.getDataRecordCollection();
  // A record that isn't entered yet holds no place among the IDs, so any ID will do for now.
  return !record.isEntered() || records.checkDataRecordID(newValues ? *newValues : record, &record);
}

// The first half of a change in two steps: values are checked and written, but nodes, links and
// events don't follow. A later updateObjectAtLast without new values does the rest.
bool RecordWriter::storeDirectly(RyNode& record, RyNode& newValues,
                                 const WrittenFields& written) const {
  if (!check(record, newValues, written)) return false;
  // Noted before the record is overwritten, while it still differs from the new values.
  if (RyLogicNode* const node = record.getLogicNode())
    noteDirectWriting(chart_.getGroupHandler(), *node, newValues);
  record.writeAhead(newValues);
  return true;
}

bool RecordWriter::check(const RyNode& record, RyNode& newValues,
                         const WrittenFields& written) const {
  // The check may also adjust the new values, for instance where dates and duration have to agree.
  // No reason means that they can be stored.
  const std::optional<Text> reason = makeConsistent(record, newValues, written);
  if (reason) project_.getInterface().setLastError(DataError::badValue, *reason);
  return !reason;
}

std::optional<Text> RecordWriter::makeConsistent(const RyNode& record, RyNode& newValues,
                                                 const WrittenFields& written) const {
  // A relation is judged by its ends and type alone; dates and rules concern tasks only. Other
  // records pass.
  if (isTableOf(project_, record.getDataTable(), TableKind::relation)) {
    const RyInterface& interface = project_.getInterface();
    const auto endsOf = [&](const RyNode& link) {
      return std::pair(interface.getPredecessorIDString(link),
                       interface.getSuccessorIDString(link));
    };
    const auto isNode = [&](TextView id) { return project_.records().getNodeByID(id) != nullptr; };
    // Ends are examined only if a link exists and they change. A relation still without a link may
    // go on naming unknown nodes.
    if (record.getLink() && endsOf(record) != endsOf(newValues)) {
      if (auto reason = interface.explainLinkEnds(newValues, isNode)) return reason;
    }
    const RelationLists& relations = project_.getLogicModule().relations();
    const std::optional<Text> unknown = relations.findUnknownType(newValues);
    // One that has come with a file may stay.
    if (!unknown || relations.findUnknownType(record) == unknown) return std::nullopt;
    return interface.explainLinkType(*unknown);
  }
  const RyLogicNode* const node = record.getLogicNode();
  if (record.getDRObjectType() != DRObjectType::node || !node) return std::nullopt;
  RyDCCarrier changed(project_, *node, newValues);
  // Dates come first, so that the rules judge the values as they will be stored.
  if (!letDatesAgree(project_, *node, *node, changed, written)) {
    return project_.getInterface().explainDuration(newValues);
  }
  RyConsistencyHandler& rules = chart_.getConsistencyHandler();
  if (rules.checkRecord(*node, changed)) return std::nullopt;
  return rules.explainBrokenRule(record, changed);
}

// The application sees the new values in the record, and may change them.
bool RecordWriter::isAccepted(RyNode& record, RyNode& values) const {
  const Watched<RyNode> watched(&record);
  const std::unique_ptr<RyNode> before = record.makeLooseCopy();
  const Text formerID = record.getIDString();
  EventStatus status = EventStatus::byDefault;
  const auto ask = [&] {
    // Runs when the question is over, after the answer has been read back into the values. The
    // record thus shows the proposed values only during the event, and the real change starts from
    // the old ones.
    const OnExit restore([&] {
      if (watched.get()) record.copyValuesFrom(*before);
    });
    record.copyValuesFrom(values);
    chart_.decisions().whileAsking([&] {
      project_.records().askAboutChange(before.get(), [&] {
        project_.getView()->eventDataRecordModify(before.get(), record, Modification::anything,
                                                  status);
      });
    });
    // Takes over what the handler has changed in the record.
    if (watched.get()) values.copyValuesFrom(record);
  };
  chart_.decisions().whileDeciding([&] {
    ask();
    // If the change is accepted, storing it settles the IDs. After a refusal nothing else will, so
    // they are put right here.
    if (status != EventStatus::refused || !watched.get()) return;
    // The handler may have renamed it, or the nodes of a link.
    if (record.getIDString() != formerID) project_.records().settleID(record);
    if (RyLink* const link = record.getLink())
      project_.getLogicModule().relations().writeLinkEndIDs(*link);
  });
  return watched.get() && status != EventStatus::refused;
}

bool RecordWriter::applyValues(RyNode& record, const RyNode& values) const {
  RyLogicNode* const node = record.getLogicNode();
  // Tasks, group nodes and plain records each take their values in their own way; only the last
  // are simply copied into.
  if (node && record.getDRObjectType() == DRObjectType::node) {
    return chart_.changes().refreshNodeFromRecord(*node, values);
  }
  record.takeShownValues();  // only a task is compared with them
  if (node) return chart_.changes().updateGroupNodeWithData(*node, values);
  record.copyValuesFrom(values);
  // The link is inserted after the copy, since its ends are read from the new values.
  if (RyLink* const link = record.getLink()) project_.records().insertLink(*link);
  return true;
}

// Related records

void RecordWriter::followInRelatedObjects(RyNode& record, TextView formerID) const {
  Relationships& relationships = project_.getDataTableHandler().relationships();
  relationships.noteRecord(record);
  // The former ID is needed too, since records that still name it have lost their partner and must
  // be looked at again.
  const std::vector<RyNode*> found = relationships.getRecordsLeadingTo(record, formerID);
  // Making or reconnecting one object may delete the record of another, so each is watched and not
  // held by a bare pointer.
  const std::vector<Watched<RyNode>> related(found.begin(), found.end());
  // The record gets its own object first, so that those that refer to it find something to connect
  // to.
  makeObjectIfPossible(record);

  for (const Watched<RyNode>& each : related) {
    if (!each.get()) continue;
    GfDCUser* const object = each.get()->getGfDCUser();
    // What already has an object is only connected anew; for the others this may be the moment
    // when one becomes possible.
    object ? relationships.reconnect(*object) : makeObjectIfPossible(*each.get());
  }
  chart_.changes().relatedChanged(related);
}

// The record of a link that has had no nodes to connect may have them now, and that of a level may
// have a parent for its group.
void RecordWriter::makeObjectIfPossible(RyNode& record) const {
  // A group is tried first. Whatever is still without an object after that can only become a link,
  // and only if it comes from the relation table.
  if (!record.getGfDCUser()) createGroupForRecord(chart_.getGroupHandler(), record);
  if (!record.getGfDCUser() && isTableOf(project_, record.getDataTable(), TableKind::relation)) {
    project_.getLogicModule().insertRecordObject(record, TableKind::relation, chart_, {});
  }
}

// Records that go

bool RecordWriter::deleteObjectAtLast(RyNode& record) {
  // A drag or an edit must not go on with an object that is about to vanish.
  if (GfDCUser* const object = record.getGfDCUser(); object && project_.getView()) {
    project_.getView()->terminateInteractionsOnObject(*object);
  }
  switch (record.getDRObjectType()) {
    case DRObjectType::node: {
      RyLogicNode* const node = record.getLogicNode();
      if (!node) return false;
      RelationLists& lists = project_.getLogicModule().relations();
      // The neighbours have to be collected while the links still exist, as these go with the
      // node. Their lists are written afterwards, when they no longer name it.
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
      // A group with members, or one that other records refer to, refuses to go, and the result is
      // false.
      return deleteEmptyGroup(chart_.getGroupHandler(), record);
    case DRObjectType::record:
      break;
  }
  // Only records without any chart object get here; for them no node, link or group has to follow.
  if (!record.getDataRecordCollection().deleteDataRecord(record)) return false;
  project_.setModified(true);
  return true;
}

}  // namespace app
