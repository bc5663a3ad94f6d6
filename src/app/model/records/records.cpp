/*
 * Finds the nodes and links of a project by ID, makes them together with their records, renames
 * them and takes them away again. Nodes, and links that are pairs, are found through the ID maps
 * of the tables, while links that come from lists are known to the engine by the joined IDs of
 * their ends. When a key changes, followID moves the entry in the map first and then carries the
 * new ID to references, relation lists and links. A removal has the chart let go first, then ends
 * the record or just its object, and reports to the application once the link has gone. Followers
 * and the values of pending questions are state that callers lend for the time of one change.
 */
#include "app/model/records/records.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/chart_view.h"
#include "app/data/data_table.h"
#include "app/data/data_table_handler.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/relation_lists.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "wrapper/collections.h"

namespace app {
namespace {

// Keeps the order of the records and passes over those whose getter answers null, such as a record
// that has no node yet. A missing collection gives an empty vector.
template <class Object>
std::vector<Object*> objectsOf(RyDataRecordCollection* records, Object* (RyNode::*get)() const) {
  std::vector<Object*> objects;
  if (!records) return objects;
  objects.reserve(records->getDataRecordCount());
  for (const RyNode& record : *records) {
    if (Object* const object = (record.*get)()) objects.push_back(object);
  }
  return objects;
}

// The node whose list field names a link; null while links have records of their own.
RyLogicNode* listingNodeOf(const RyLink& link, RelationType type) {
  // A list of successors stands in the predecessor and a list of predecessors in the successor, so
  // the lister is the end that the list doesn't name.
  if (type == RelationType::successorList) return link.getPredecessor();
  return type == RelationType::predecessorList ? link.getSuccessor() : nullptr;
}

// What others name already, as their phase or with a note, is still to come from where they are
// from, or has gone.
Text newIDIn(const RyMultiProject& project, RyDataRecordCollection& records) {
  const HierarchyPlacement& outline = project.getLogicModule().hierarchy();
  Text id;
  do id = records.getNewUniqueID();
  while (outline.isParentAwaited(id) || project.getObjectContainerHandler().isAnyFor(id));
  return id;
}

}  // namespace

void copyFieldValue(const RyMultiProject& project, const GfDCUser& source, GfDCUser& target,
                    int entry) {
  // The one entry serves for both objects, so they must have the same layout of fields.
  copyEntry(source, target, entry,
            project.getDataTableHandler().getDataTableFieldDataTypeByEncryptedYcDCEntry(entry));
}

RyLogicNode* Records::getNodeByID(TextView id) const {
  const RyNode* const record = getRecordByID(TableKind::mainData, id);
  return record ? record->getLogicNode() : nullptr;
}

// With pairs the joined ID is looked up in the relation table. With lists the engine is asked
// instead, since the record of such a link can have any key.
RyLink* Records::getLinkByID(TextView predecessorId, TextView successorId) const {
  const Text id = RyInterface::joinLinkID(predecessorId, successorId);
  if (!isList(project_.getInterface().getRelationType())) return getLinkByID(id);
  if (id.empty()) return nullptr;
  RyGlobalDataHolder& holder = project_.getGlobalDataHolder();
  // Finding nothing is an ordinary answer here, so the engine's message about it is held back
  // during the search.
  const HiddenErrorMessages hidden(holder.getGfClient());
  return dynamic_cast<RyLink*>(holder.getGfSystem().getObjectByID(project_, ObjectType::link, id));
}

RyLink* Records::getLinkByID(TextView id) const {
  if (project_.getParameterData().getRelationType() != RelationType::pairs) return nullptr;
  const RyNode* const record = getRecordByID(TableKind::relation, id);
  return record ? record->getLink() : nullptr;
}

RyNode* Records::getRecordByID(TableKind kind, TextView id) const {
  const RyDataRecordCollection* const records = getRecordCollectionByContext(kind);
  return records ? records->getDataRecordByIDString(id) : nullptr;
}

// A project needn't have every table. Null then, which getAllNodes and getAllLinks turn into an
// empty answer.
RyDataRecordCollection* Records::getRecordCollectionByContext(TableKind kind) const {
  RyDataTable* const table = project_.getRyDataTableByContext(kind);
  return table ? table->getDataRecordCollection() : nullptr;
}

std::vector<RyLogicNode*> Records::getAllNodes() const {
  return objectsOf(getRecordCollectionByContext(TableKind::mainData), &RyNode::getLogicNode);
}

std::vector<RyLink*> Records::getAllLinks() const {
  return objectsOf(getRecordCollectionByContext(TableKind::relation), &RyNode::getLink);
}

// The selector picks the links of one side after the other and the set gathers both. The answer is
// a vector of its own, so that a caller such as removeLinksOfNode can delete links while going
// through it.
std::vector<RyLink*> Records::getLinksOfNode(const GfNode& node) const {
  GfSetCollection links(project_);
  GfNetworkSelector selector(project_);
  selector.lookIn(SelectorSource::node, &node);
  for (const Criterion side : {Criterion::incomingLinks, Criterion::outgoingLinks}) {
    selector.select(side);
    links.add(selector);
  }
  return links.items<RyLink>();
}

bool Records::isNodeFlagFieldSet(const GfDCUser& node) const {
  // Only the text "1" sets the flag; an empty or missing entry, or any other text, leaves the node
  // writable.
  return node.readEntry(project_.getInterface().getAdditionalFieldIndex(
             AdditionalField::nodeReadOnly)) == u"1";
}

Text Records::getRelationTypeText(const GfDCUser& link) const {
  const int field = project_.getParameterData().getEncryptedYcDCEntry(PseudoField::linkType);
  return project_.getInterface().normaliseRelationType(link.readEntry(field).value_or(Text()));
}

// Writes the key fields and nothing else about the ID: the caller enters the record into the map
// of its table, as insertRecord does afterwards.
Text Records::generateIDForRecord(RyNode& record) {
  const int table = record.getDataTable().getInterfaceTableIndex();
  const KlBATableInfo* const definition = project_.getInterface().getTableInfo(table);
  if (!definition || !definition->hasKeyFields()) return {};
  const Text id = newIDIn(project_, record.getDataRecordCollection());
  project_.getInterface().setIDString(record, table, id);
  return id;
}

void Records::releaseLastNodeID() {
  if (auto* const nodes = getRecordCollectionByContext(TableKind::mainData)) {
    nodes->releaseLastUniqueID();
  }
}

// With a key of group and number, new values B and 7 stay while no other record has them;
// otherwise only the 7 is replaced. The loop makes at most one try more than there are records:
// with 3 records, 4 different numbers can't all be taken, so a further failure means that the
// field doesn't take the number, and the loop ends.
void Records::provideOwnID(RyNode& record) {
  RyDataRecordCollection& records = record.getDataRecordCollection();
  const std::vector<int>& key = record.getDataTable().getPrimaryKeyFields();
  if (key.empty() || records.examineID(record).id == record.getIDString()) return;
  const auto needsNumber = [&] {
    return record.readEntry(key.back()).value_or(Text()).empty() ||
           records.examineID(record, &record).error == DataError::keyNotUnique;
  };
  records.releaseLastUniqueID();  // which was overwritten
  // Others of its group may have the next numbers, and the field may take none.
  for (int tries = records.getDataRecordCount() + 1; tries > 0 && needsNumber(); --tries)
    record.writeEntry(key.back(), newIDIn(project_, records));
  // Writing the field alone would leave the map and all that names the record with the former ID.
  followID(record);
}

// Links would be lost with the next loading if they named a node that isn't there.
bool Records::followID(RyNode& record) {
  RyDataRecordCollection& records = record.getDataRecordCollection();
  // The former ID is the one by which the table knows the record; the present one is read from its
  // key fields. A difference between them is what makes a renaming.
  const Text former = record.getIDString();
  const Text present = records.examineID(record, &record).id;
  if (present == former || !record.isEntered()) return true;
  // The map comes first: when another record has the ID already, nothing that names this one has
  // been touched yet.
  if (!records.changeIDString(record, present)) return false;
  Relationships& relationships = project_.getDataTableHandler().relationships();
  for (RyNode* const each : relationships.renameRecord(record, former)) noteFollower(each);
  // A change may be refused while others are being renamed. Its former values would then bring the
  // old ID back, so they are renamed too.
  for (RyNode* const each : valuesBefore_) relationships.renameIn(*each, record, former);
  RelationLists& relations = project_.getLogicModule().relations();
  // Containers and relation lists name nodes, so an ID of another table doesn't concern them. The
  // renaming must be noted before the loop below rewrites lists, because their texts still have
  // the former ID.
  if (&records == getRecordCollectionByContext(TableKind::mainData)) {
    project_.getObjectContainerHandler().followNodeID(former, present);
    relations.noteRenamedNode(former, present);
  }
  const GfNode* const node = record.getGfNode();
  // For each link the IDs of its ends are written before it is registered, since registerLinkID
  // takes the new ID of the link from there.
  for (RyLink* const link : node ? getLinksOfNode(*node) : std::vector<RyLink*>()) {
    relations.writeLinkEndIDs(*link);
    relations.updateRelationListsOfLink(*link);
    registerLinkID(*link);
    noteFollower(link->getRecord());
    // The node that lists the link may have got a new text in its list field, so its record counts
    // as changed as well.
    if (const RyLogicNode* const lister =
            listingNodeOf(*link, project_.getInterface().getRelationType()))
      noteFollower(lister->getRecord());
  }
  return true;
}

void Records::settleID(RyNode& record) {
  // A failed followID has changed neither the map nor others, so it is enough to write the known
  // ID back into the key.
  if (!followID(record)) {
    project_.getInterface().setIDString(record, record.getDataTable().getInterfaceTableIndex(),
                                        record.viewID());
  }
}

// Does nothing while nobody collects. A record that is noted twice stands in the list twice, and
// one that isn't entered in its table is left out.
void Records::noteFollower(RyNode* record) const {
  if (followers_ && record && record->isEntered()) followers_->push_back(record);
}

// A handler may change further records, which asks again from within. The values therefore form a
// stack, and each question takes its own off at the end, however it is left.
void Records::askAboutChange(RyNode* before, const std::function<void()>& ask) {
  if (!before) return ask();
  valuesBefore_.push_back(before);
  const OnExit decided([this] { valuesBefore_.pop_back(); });
  ask();
}

bool Records::nameListedLink(GfDCUser& object, TextView id) const {
  if (object.getObjectType() != ObjectType::link ||
      !isList(project_.getInterface().getRelationType()))
    return true;
  const HiddenErrorMessages hidden(project_.getGlobalDataHolder().getGfClient());
  // The engine refuses an ID that it has already; here that is an answer for the caller and no
  // message for the user.
  return object.setID(id) == Result::ok;
}

bool Records::registerID(GfDCUser& object, TextView id) {
  RyNode* const record = recordOf(object);
  if (!record || id.empty()) return false;
  // The record of a link that comes from a list may have a key of its own.
  RyDataRecordCollection& records = record->getDataRecordCollection();
  // The table gets the ID that the key of the record gives, not `id`. A listed link with the key
  // 12 stays 12 in its table, while the engine knows it by its ends.
  if (record->isEntered() && !records.changeIDString(*record, records.examineID(*record).id)) {
    return false;
  }
  return nameListedLink(object, id);
}

bool Records::registerNodeID(RyLogicNode& node) {
  const Text id = project_.getInterface().getMainDataIDString(node);
  const RyLogicNode* const owner = getNodeByID(id);
  // An ID that is this node's own already needs no work. An empty one finds no owner and is then
  // refused by registerID.
  return owner ? owner == &node : registerID(node, id);
}

bool Records::registerLinkID(RyLink& link) {
  const Text id = project_.getInterface().getLinkIDString(link);
  const RyLink* const owner = getLinkByID(id);
  return owner ? owner == &link : registerID(link, id);
}

void Records::markRecordModified(const GfDCUser& object, NodeFlag flags) {
  if (RyNode* const record = recordOf(object)) record->setNodeFlag(flags, true);
}

GfDCUser* Records::provideChartObjectForRecord(RyNode& record, TextView id, Provide how) {
  const bool isLink =
      record.getYcDCIndex() == project_.getInterface().getDataTableYcDCIndex(TableKind::relation);
  GfDCUser& object =
      provideGfDCUser(project_, record, isLink ? DRObjectType::link : DRObjectType::node,
                      how.connectRecords ? Connect::now : Connect::later);
  // The object must exist before it can get a name, so a refusal shows only now. Releasing it
  // leaves the record in place; the caller decides about that, and insertRecord deletes it.
  if (nameListedLink(object, id) || !how.releaseOnFailure) return &object;
  record.releaseGfDCUser();
  return nullptr;
}

GfDCUser* Records::insertRecord(TableKind kind, NewId id, const GfDataContainer* values) {
  RyDataRecordCollection* const records = getRecordCollectionByContext(kind);
  if (!records) return nullptr;
  RyNode& record = records->createDataRecord();
  // Values come before the ID, so that a generated number replaces a key that was copied with
  // them.
  if (values) record.copyValuesFrom(*values);

  // Copied values may name the parent of the record they are from; a record with a new ID starts
  // without one.
  if (kind == TableKind::mainData && id == NewId::generate)
    project_.getLogicModule().hierarchy().clearParentID(record);
  const Text generated = id == NewId::generate ? generateIDForRecord(record) : Text();
  // There is no ID when none was wanted or when the table has no key. The object is made all the
  // same, but nothing is entered into the map.
  if (generated.empty()) {
    return &provideGfDCUser(project_, record,
                            kind == TableKind::relation ? DRObjectType::link : DRObjectType::node);
  }
  GfDCUser* const object = provideChartObjectForRecord(record, generated, {});
  if (object && records->insertIntoIDMap(record)) return object;
  records->deleteDataRecord(record);
  return nullptr;
}

RyLogicNode* Records::insertNodeRecord(NewId id, const GfDataContainer* values) {
  // The cast holds because the table decides what is made: a relation record gets a link, any
  // other one a node.
  auto* const node = static_cast<RyLogicNode*>(insertRecord(TableKind::mainData, id, values));
  if (node) markRecordModified(*node, NodeFlag::inserted);
  return node;
}

RyLink* Records::insertLinkRecord(NewId id, const GfDataContainer* values) {
  return static_cast<RyLink*>(insertRecord(TableKind::relation, id, values));
}

void Records::setEndsByRecord(RyLink& link) {
  const RyNode* const record = link.getRecord();
  if (!record) return;
  // An ID that names no node leaves that end where it is. When a link from A to B has a record
  // that says A and X, and there is no X, it goes on ending at B.
  const auto endNamed = [&](const Text& id, RyLogicNode* present) {
    RyLogicNode* const node = getNodeByID(id);
    return node ? node : present;
  };
  const RyInterface& interface = project_.getInterface();
  auto* const from = endNamed(interface.getPredecessorIDString(*record), link.getPredecessor());
  auto* const to = endNamed(interface.getSuccessorIDString(*record), link.getSuccessor());
  if (from && to) link.setEnds(*from, *to);
}

void Records::insertLink(RyLink& link) {
  // The chart must let go of the link while it still has its former ends, which the next steps may
  // change.
  if (RyBarChart* const chart = project_.getRyBarChart()) chart->changes().linkLeaves(link);
  registerLinkID(link);
  if (link.getRecord()) {
    RelationLists& lists = project_.getLogicModule().relations();
    lists.normalizeRelationType(*link.getRecord());
    // Taken before the ends move. With successor lists, a link that goes from A to B and then from
    // C to B needs both lists written: that of C by updateRelationListsOfLink, that of A by the
    // line after it.
    RyLogicNode* const wasListing = listingNodeOf(link, project_.getInterface().getRelationType());
    setEndsByRecord(link);
    lists.updateRelationListsOfLink(link);
    if (wasListing) lists.writeNodeRelationLists(*wasListing);
  }
  project_.setModified(true);
  if (RyBarChart* const chart = project_.getRyBarChart()) chart->changes().linkChanged(link);
}

bool Records::isLinkDeletionConfirmed(RyLink& link) {
  EventStatus status = EventStatus::byDefault;
  ChartView* const view = project_.getView();
  if (!view) return true;
  project_.getRyBarChart()->decisions().whileAsking([&] { view->eventLinkDelete(link, status); });
  return status != EventStatus::refused;
}

bool Records::deleteLink(RyLink& link, bool ask) {
  // The handler may delete the link itself. Then the wish is fulfilled, and `link` must not be
  // touched any more.
  const Watched<RyLink> watched = &link;
  if (ask && !isLinkDeletionConfirmed(link)) return false;
  if (!watched.get()) return true;

  // The lister and the copy have to be fetched while the link still has its ends and its record.
  // Only a deletion that was asked about is reported, so any other one needs no copy.
  RyLogicNode* const listing = listingNodeOf(link, project_.getParameterData().getRelationType());
  std::unique_ptr<RyNode> copy = ask ? copyForEvent(link) : nullptr;
  if (listing) project_.getLogicModule().relations().noteDeletedLink(link);
  if (!removeLink(link, Record::remove)) return false;
  if (listing) {
    // The list is made from the links that are there, so it can be written only after this one has
    // gone.
    project_.getLogicModule().relations().writeNodeRelationLists(*listing);
    markRecordModified(*listing, NodeFlag::modified);
  }
  project_.setModified(true);
  reportDeleted(std::move(copy), /*isLast=*/true);
  if (RyBarChart* const chart = project_.getRyBarChart()) chart->changes().linkHasGone();
  return true;
}

void Records::removeLinksOfNode(const GfNode& node, bool tell, Record record) {
  // The application hears of them only when all are gone: it may do anything then.
  std::vector<std::unique_ptr<RyNode>> copies;
  for (RyLink* const link : getLinksOfNode(node)) {
    std::unique_ptr<RyNode> copy = tell ? copyForEvent(*link) : nullptr;
    // A link whose record is still held stays in place, and so it isn't reported as deleted.
    if (removeLink(*link, record) && copy) copies.push_back(std::move(copy));
  }
  // The last one is told by its address in the vector, which stays valid although each pointer is
  // moved out.
  for (auto& copy : copies) reportDeleted(std::move(copy), &copy == &copies.back());
}

// The loose copy outlives the record and is what the application gets to see of the deleted link.
// Without a view there is nobody to tell, so none is made.
std::unique_ptr<RyNode> Records::copyForEvent(const RyLink& link) const {
  const RyNode* const record = link.getRecord();
  return record && project_.getView() ? record->makeLooseCopy() : nullptr;
}

void Records::reportDeleted(std::unique_ptr<RyNode> link, bool isLast) {
  ChartView* const view = project_.getView();
  if (!link || !view) return;
  RyEventInfo& pending = view->getEventInfoHandler().getEventInfo(EventType::linkDeleted);
  // An active event gathers its objects and takes the copy over, whereby `isLast` plays no part.
  // Otherwise the application is told at once, and the copy ends with this call.
  if (pending.isActive()) {
    pending.addObject(std::move(link));
  } else {
    view->eventLinkDeleteComplete(*link, isLast);
  }
}

bool Records::removeLink(RyLink& link, Record record) {
  if (RyBarChart* const chart = project_.getRyBarChart()) {
    // Both calls need a link that still exists, so they come before its end.
    chart->changes().linkLeaves(link);
    chart->links().removeLinkFromCollections(link);
  }
  return endChartObject(link, record);
}

bool Records::removeChartObject(RyLogicNode& node, Record record) {
  // After endChartObject the node may be gone; from then on it serves only as an address by which
  // the chart can forget it.
  GfNode* const address = &node;
  if (RyBarChart* const chart = project_.getRyBarChart())
    chart->nodes().removeNodeFromCollections(node);
  const bool hasGone = endChartObject(node, record);
  if (RyBarChart* const chart = project_.getRyBarChart(); chart && hasGone)
    chart->changes().nodeHasGone(address);
  return hasGone;
}

bool Records::endChartObject(const GfDCUser& object, Record what) {
  RyNode* const record = recordOf(object);
  if (!record) return false;
  // The collection may refuse, and its answer is passed on. When the record is kept, pending
  // events drop it before its object is released.
  if (what == Record::remove) return record->getDataRecordCollection().deleteDataRecord(*record);
  if (ChartView* const view = project_.getView()) view->getEventInfoHandler().removeObject(record);
  record->releaseGfDCUser();
  return true;
}

}  // namespace app
