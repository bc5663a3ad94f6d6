/*
 * Turns the list fields of nodes into links, and links back into the texts of these fields.
 * parseRelationLists and followTypedList read a list and have makeListedLink make what is missing;
 * in the other direction writeNodeRelationLists writes a list at once or, during loading, leaves
 * it to writePendingLists. Both directions would disturb each other, so `parsing_` and
 * `typedInto_` hold back the writing of lists that are still being read. `presentIDs_` leads from
 * a former ID to the present one, so that a text with an old name still finds its node. An item
 * that names no known node keeps its text.
 */
#include "app/model/records/relation_lists.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>
#include <utility>

#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/interface/project_export.h"
#include "app/data/record_collection.h"
#include "app/data/relation_list_text.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/model/selection/record_events.h"
#include "app/settings/project_data.h"
#include "foundation/time/duration_text.h"

namespace app {
namespace {

// Empty when no field has the role.
Text textInRole(const RyInterface& interface, const GfDCUser& object, PseudoField role) {
  return object.readEntry(interface.getEncryptedYcDCEntry(role)).value_or(Text());
}

// A negative entry is the sign that no field has the role.
bool hasRole(const RyInterface& interface, PseudoField role) {
  return interface.getEncryptedYcDCEntry(role) >= 0;
}

PseudoField listRoleOf(LinkEnd listedEnd) {
  return listedEnd == LinkEnd::predecessor ? PseudoField::predecessor : PseudoField::successor;
}

LinkEnd listedEndOf(RelationType type) {
  // Pairs get the predecessor as well; whether there are lists at all is for isList to say.
  return type == RelationType::successorList ? LinkEnd::successor : LinkEnd::predecessor;
}

RyLogicNode* endOf(const RyLink& link, LinkEnd end) {
  return end == LinkEnd::predecessor ? link.getPredecessor() : link.getSuccessor();
}

// Asks for each ID that a node may have which an item of a list names, up to the first answer.
// Where nodes have projects, that is the lister's own unless the item says another.
template <class Find>
auto findListed(const RyMultiProject& project, const RyLogicNode& lister, TextView id,
                TextView inProject, const Find& find) -> decltype(find(id)) {
  // Where nodes have no second ID, a project in an item can't be matched with anything, so such an
  // item names no node.
  if (!hasRole(project.getInterface(), PseudoField::secondId))
    return inProject.empty() ? find(id) : nullptr;
  const auto findIn = [&](TextView name) { return find(Text(id) + u'|' + Text(name)); };
  if (!inProject.empty()) return findIn(inProject);
  // For the item 7 in the list of a node whose second ID is P, the tries are 7 with the project
  // name taken from P, then 7|P, then plain 7. The first hit wins, so a node of the lister's own
  // project goes before one that has no project in its ID.
  const Text own = textInRole(project.getInterface(), lister, PseudoField::secondId);
  auto* found = findIn(projectNameOf(own));
  if (!found) found = findIn(own);
  return found ? found : find(id);
}

RyLogicNode* findListedNode(const RyMultiProject& project, const RyLogicNode& lister, TextView id,
                            TextView inProject) {
  return findListed(project, lister, id, inProject,
                    [&](TextView name) { return project.records().getNodeByID(name); });
}

// Others are only text where nodes have none.
TextView projectIn(const RyMultiProject& project, const ListedLink& item) {
  return hasRole(project.getInterface(), PseudoField::secondId) ? TextView(item.project)
                                                                : TextView();
}

bool hasNoNodes(const RyMultiProject& project) {
  const auto* const nodes = project.records().getRecordCollectionByContext(TableKind::mainData);
  return !nodes || nodes->getDataRecordCount() == 0;
}

void writeListedEnds(const RyInterface& interface, RyNode& record, const GfDCUser& predecessor,
                     const GfDCUser& successor) {
  const ListedLinkFields fields = interface.getListedLinkFields();
  // Without fields for projects the whole ID stands for each end. With them it is split into the
  // ID proper and the project, and a further field says whether the projects differ.
  if (fields.predecessorProject == kNoField) {
    record.writeEntry(fields.predecessor, interface.getMainDataIDString(predecessor));
    record.writeEntry(fields.successor, interface.getMainDataIDString(successor));
    return;
  }
  const Text from = textInRole(interface, predecessor, PseudoField::secondId);
  const Text to = textInRole(interface, successor, PseudoField::secondId);
  record.writeEntry(fields.predecessor, textInRole(interface, predecessor, PseudoField::id));
  record.writeEntry(fields.successor, textInRole(interface, successor, PseudoField::id));
  record.writeEntry(fields.predecessorProject, from);
  record.writeEntry(fields.successorProject, to);
  // Letter case doesn't matter: "Plan" and "PLAN" are one project and give 0.
  record.writeEntry(fields.projectsDiffer, equalIgnoringCase(from, to) ? u"0" : u"1");
}

// A part of the ID that has no field of its own joins the part before it.
void writePairedEnd(const RyInterface& interface, RyNode& record, LinkEnd end,
                    const GfDCUser& node) {
  const std::array<int, 3> entries = interface.getLinkEndEntries(end);
  const Text id = interface.getMainDataIDString(node);
  TextView rest = id;
  for (std::size_t part = 0; part < entries.size() && entries[part] >= 0; ++part) {
    // The first negative entry ends the fields. For the ID A|B|C, two fields get A and B|C, and
    // three get A, B and C.
    const bool isLast = part + 1 == entries.size() || entries[part + 1] < 0;
    const TextView value = isLast ? rest : rest.substr(0, rest.find(u'|'));
    record.writeEntry(fieldOfEntry(entries[part]), value);
    // The limit matters for an ID with fewer parts than fields: for A in two fields, the first
    // takes all there is, the rest becomes empty, and the second field is written empty.
    rest.remove_prefix(std::min(value.size() + 1, rest.size()));
  }
}

// Brings lags into one form that can be compared and listed: "2 d" becomes "+2d", "-1 d" becomes
// "-1d", and an empty one stays empty.
Text signedLag(Text lag) {
  std::erase(lag, u' ');
  if (!lag.empty() && lag[0] != u'+' && lag[0] != u'-') lag.insert(0, 1, u'+');
  return lag;
}

// Links without a field for the unit count their lags in that of the plan.
bool isInOtherUnit(const RyMultiProject& project, const ListedLink& item) {
  // The unit is tried with the number 1: when that can't be read as a duration in the unit of the
  // plan, the lag can't be stored there. An item without a lag, or links with a field for the
  // unit, don't raise the question.
  const RyInterface& interface = project.getInterface();
  return !item.lagUnit.empty() && !isNoLag(item.lag) && hasRole(interface, PseudoField::lag) &&
         interface.getListedLinkFields().lagUnit == kNoField &&
         !foundation::readDuration(u'1' + item.lagUnit, project.getProjectData().getTimeUnit());
}

// None where it is a guess.
Text lagOf(const ListedLink& item) { return item.isUnclear ? Text() : item.lag; }

}  // namespace

void RelationLists::parseRelationLists(RyBarChart& chart) {
  const RyInterface& interface = project_.getInterface();
  const PseudoField role = listRoleOf(listedEndOf(interface.getRelationType()));
  // The relation table is checked here because makeListedLink uses its collection without asking
  // again.
  if (!isList(interface.getRelationType()) || !hasRole(interface, role) ||
      !project_.getRyDataTableByContext(TableKind::relation)) {
    return;
  }
  // Without this, the first new link would have its list written again, and listOf leaves out
  // items whose links aren't made yet. The rest of the list would be lost.
  const Restore parsing(parsing_, true);
  const std::vector<RyLogicNode*> all = project_.records().getAllNodes();
  // The nodes are watched in case one of them ends while links are made, and each is looked at
  // again before every item.
  for (const Watched<RyLogicNode>& watched :
       std::vector<Watched<RyLogicNode>>(all.begin(), all.end())) {
    if (!watched.get()) continue;
    for (const ListedLink& item : readList(*watched.get())) {
      if (watched.get()) makeListedLink(chart, *watched.get(), item);
    }
  }
  // One message for all lists together, after the last one has been read.
  tellUnclear();
}

void RelationLists::noteUnclear(const RyLogicNode& lister, const ListedLink& item) {
  Text line = formatText(u"The activity \"%1\" lists \"%2\".",
                         {project_.getInterface().getMainDataIDString(lister), trim(item.text)});
  // `told_` keeps a line from being told again at the next reading of the same text, until forget
  // empties it.
  if (told_.insert(line).second) unclear_.push_back(std::move(line));
}

Text RelationLists::tellUnclear() {
  constexpr std::size_t kMostLines = 20;
  if (unclear_.empty()) return {};
  // The heading counts all of them: of 25 links it says 25, and the first 20 follow as lines.
  Text message = formatText(u"%1 link(s) can't be read as they are listed.",
                            {toText(static_cast<std::int64_t>(unclear_.size()))});
  for (const Text& line : unclear_ | std::views::take(kMostLines)) message += u'\n' + line;
  // Emptied before the message shows, so that nothing is told twice if this is called again
  // meanwhile.
  unclear_.clear();
  KlBAMessenger::showError(message);
  return message;
}

std::vector<ListedLink> RelationLists::readList(const RyLogicNode& node) const {
  const RelationType type = project_.getInterface().getRelationType();
  return isList(type) ? readList(node, listedEndOf(type)) : std::vector<ListedLink>();
}

std::vector<ListedLink> RelationLists::readList(const RyLogicNode& node, LinkEnd listedEnd) const {
  const RyInterface& interface = project_.getInterface();
  // The parser asks this to find out which parts of the text name a node. A former ID counts as
  // well, since a list may still have it after a renaming.
  const auto isNode = [&](TextView id, TextView inProject) {
    return findListedNode(project_, node, id, inProject) || presentIDOf(node, id, inProject);
  };
  std::vector<ListedLink> items =
      parseRelationList(textInRole(interface, node, listRoleOf(listedEnd)),
                        interface.getCSVSeparator(), interface.relationTypes(), isNode);
  // A unit that can't be kept matters only for an item that becomes a link; one without a node
  // stays text and needs no warning.
  for (ListedLink& item : items)
    if (isInOtherUnit(project_, item) && nodeOf(node, item)) item.isUnclear = true;
  return items;
}

Text RelationLists::listIn(const GfDCUser& node) const {
  const RyInterface& interface = project_.getInterface();
  const RelationType type = interface.getRelationType();
  return isList(type) ? textInRole(interface, node, listRoleOf(listedEndOf(type))) : Text();
}

RyLogicNode* RelationLists::nodeOf(const RyLogicNode& lister, const ListedLink& item) const {
  return findListedNode(project_, lister, item.id, projectIn(project_, item));
}

// Null says that nothing is noted about this ID. An empty text comes from getNeighboursOf and
// leads to no node; any other one is the ID that the node has now.
const Text* RelationLists::presentIDOf(const RyLogicNode& lister, TextView id,
                                       TextView inProject) const {
  if (presentIDs_.empty()) return nullptr;
  return findListed(project_, lister, id, inProject, [&](TextView name) -> const Text* {
    const auto known = presentIDs_.find(Text(name));
    return known == presentIDs_.end() ? nullptr : &known->second;
  });
}

void RelationLists::completeLists() {
  if (!isList(project_.getInterface().getRelationType())) return;
  // Only a list that misses one of its links is written, so the others keep the wording they have.
  for (RyLogicNode* const node : project_.records().getAllNodes())
    if (!linksLeftOutOf(*node).empty()) writeLists(*node);
}

std::vector<Watched<RyLink>> RelationLists::linksLeftOutOf(const RyLogicNode& node) const {
  const std::vector<RyLink*> links = project_.records().getLinksOfNode(node);
  if (links.empty()) return {};
  const LinkEnd listedEnd = listedEndOf(project_.getInterface().getRelationType());
  // For B in predecessor lists, with links from A to B and from B to C, the listed ends are A and
  // B. As B itself is in the set from the start, the link to C, which belongs in the list of C,
  // isn't taken for one left out.
  std::unordered_set<const RyLogicNode*> named{&node};  // which is the other end of outgoing ones
  for (const ListedLink& item : readList(node)) named.insert(nodeOf(node, item));
  std::vector<Watched<RyLink>> leftOut;
  for (RyLink* const link : links)
    if (!named.contains(endOf(*link, listedEnd))) leftOut.emplace_back(link);
  return leftOut;
}

void RelationLists::followTypedList(RyBarChart& chart, RyLogicNode& lister) {
  const Watched<RyLogicNode> watched(&lister);
  {
    // Each deleted or new link would otherwise rewrite this very list, while the typed items are
    // still to be followed.
    const Restore typedInto(typedInto_, &lister);
    const std::vector<ListedLink> typed = readList(lister);
    // Here the text decides: a link that it no longer names is to go. The application may refuse
    // that, and the link then returns to the list when it is written below.
    for (const Watched<RyLink>& link : linksLeftOutOf(lister))
      if (link.get()) project_.records().deleteLink(*link.get(), /*ask=*/true);
    for (const ListedLink& item : typed)
      if (watched.get()) followTypedItem(chart, lister, item);
  }
  // Only now, with `typedInto_` restored, does the list get written. It then shows what has really
  // come of the typed text, refusals included.
  if (watched.get()) writeNodeRelationLists(lister);
  if (const Text unclear = tellUnclear(); !unclear.empty())
    project_.getInterface().setLastError(DataError::badValue, unclear);
}

void RelationLists::followTypedItem(RyBarChart& chart, RyLogicNode& lister,
                                    const ListedLink& item) {
  // A new link is complete before the application is asked about it. A refusal takes it back
  // without a second question, unless the handler has deleted it already.
  if (const Watched<RyLink> made = makeListedLink(chart, lister, item); made.get()) {
    const bool isRefused = askDataRecordCreate(project_, *made.get()) == EventStatus::refused;
    if (isRefused && made.get()) project_.records().deleteLink(*made.get(), /*ask=*/false);
    return;
  }
  const RyInterface& interface = project_.getInterface();
  const LinkEnd listedEnd = listedEndOf(interface.getRelationType());
  const std::vector<RyLink*> links = project_.records().getLinksOfNode(lister);
  // Reached when the item has made no link, mostly because there is one between these nodes
  // already. That one then takes over the type and lag that were typed.
  const auto known = std::ranges::find(links, nodeOf(lister, item),
                                       [&](const RyLink* link) { return endOf(*link, listedEnd); });
  if (known == links.end() || *known == nullptr) return;
  RyNode& record = *(*known)->getRecord();
  // The typed values go into a loose copy, so that the record keeps its own ones until the update
  // has been checked and accepted.
  const std::unique_ptr<RyNode> values = record.makeLooseCopy();
  const ListedLinkFields fields = interface.getListedLinkFields();
  if (hasRole(interface, PseudoField::linkType)) values->writeEntry(fields.type, item.type);
  if (hasRole(interface, PseudoField::lag)) values->writeEntry(fields.lag, lagOf(item));
  // Comes before the comparison, so that another spelling of the same type, or a lag that counts
  // as none, isn't taken for a change.
  normalizeRelationType(*values);
  if (!values->areAllEntriesEqual(&record))
    RecordWriter(chart).updateObjectAtLast(record, values.get(), RecordWriter::By::user);
}

RyLink* RelationLists::makeListedLink(RyBarChart& chart, RyLogicNode& lister,
                                      const ListedLink& listed) {
  const RyInterface& interface = project_.getInterface();
  Records& records = project_.records();
  RyLogicNode* predecessor = nodeOf(lister, listed);
  RyLogicNode* successor = &lister;
  // An unclear item is told to the user and still becomes a link if its node is there, but without
  // the lag.
  if (listed.isUnclear) noteUnclear(lister, listed);
  if (!predecessor) {
    // No new node gets the ID of another plan's.
    records.getRecordCollectionByContext(TableKind::mainData)->trackNumericID(listed.id);
    return nullptr;
  }
  // When B lists A, the link goes from A to B with predecessor lists and from B to A with
  // successor lists.
  if (interface.getRelationType() == RelationType::successorList) std::swap(predecessor, successor);
  const Text from = interface.getMainDataIDString(*predecessor);
  const Text to = interface.getMainDataIDString(*successor);
  // A link that was deleted during loading may still stand in a list whose writing has been put
  // off. Without this check the old text would make it anew.
  if (records.getLinkByID(from, to) || deletedLinks_.contains(RyInterface::joinLinkID(from, to))) {
    return nullptr;
  }

  RyDataRecordCollection& links = *records.getRecordCollectionByContext(TableKind::relation);
  RyNode& record = links.createDataRecord();
  const ListedLinkFields fields = interface.getListedLinkFields();
  writeListedEnds(interface, record, *predecessor, *successor);
  record.writeEntry(fields.type, listed.type);
  record.writeEntry(fields.lag, lagOf(listed));
  record.writeEntry(fields.lagUnit, listed.lagUnit);
  normalizeRelationType(record);
  // The ends have been written by now; if they leave the key empty, it has fields of its own and
  // gets a new number.
  if (links.examineID(record).error == DataError::keyEmpty) records.generateIDForRecord(record);

  const Watched<RyNode> watched(&record);
  // The steps stop at the first that fails: a complete key, a free place in the map, then the
  // object. The record is watched, since it may be gone after the last of them, and only one that
  // is still there is deleted.
  const bool made =
      links.examineID(record).error == DataError::none && links.insertIntoIDMap(record) &&
      project_.getLogicModule().insertRecordObject(record, TableKind::relation, chart, {});
  if (made) return watched.get() ? record.getLink() : nullptr;
  if (watched.get()) links.deleteDataRecord(record);
  return nullptr;
}

// Brings type and lag into the form in which they are stored, and answers a type that isn't known.
// Such a type stays in the record, so it is for the caller to refuse it.
std::optional<Text> RelationLists::normalizeRelationType(RyNode& linkRecord) const {
  const RyInterface& interface = project_.getInterface();
  const bool isListed = isList(interface.getRelationType());
  const ListedLinkFields fields = interface.getListedLinkFields();
  const RelationTypes& types = interface.relationTypes();
  std::optional<Text> unknown;

  if (isListed || hasRole(interface, PseudoField::linkType)) {
    const Text before = linkRecord.getText(fields.type);
    Text type = types.asStored(before);
    // Written only if it differs, so that a record in its stored form stays untouched.
    if (type != before) linkRecord.writeEntry(fields.type, type);
    if (!types.find(type)) unknown = std::move(type);
  }
  if (isListed || hasRole(interface, PseudoField::lag)) {
    // All ways of saying that there is no lag become an empty field, which leaves one form to
    // compare.
    if (isNoLag(linkRecord.getText(fields.lag))) linkRecord.writeEntry(fields.lag, TextView());
  }
  return unknown;
}

// Asks the same as normalizeRelationType but leaves the record alone. No answer means that the
// type is known, or that the links have none to check.
std::optional<Text> RelationLists::findUnknownType(const RyNode& linkRecord) const {
  const RyInterface& interface = project_.getInterface();
  if (!isList(interface.getRelationType()) && !hasRole(interface, PseudoField::linkType)) return {};
  Text type = linkRecord.getText(interface.getListedLinkFields().type);
  return interface.relationTypes().find(type) ? std::nullopt : std::optional(std::move(type));
}

void RelationLists::writeLinkEndIDs(RyLink& link) const {
  const RyInterface& interface = project_.getInterface();
  RyNode* const record = link.getRecord();
  const RyLogicNode* const predecessor = link.getPredecessor();
  const RyLogicNode* const successor = link.getSuccessor();
  // With an end missing, the record keeps the IDs it has; they may name a node that is still to
  // come.
  if (!record || !predecessor || !successor) return;
  if (interface.getRelationType() != RelationType::pairs) {
    return writeListedEnds(interface, *record, *predecessor, *successor);
  }
  writePairedEnd(interface, *record, LinkEnd::predecessor, *predecessor);
  writePairedEnd(interface, *record, LinkEnd::successor, *successor);
}

void RelationLists::updateRelationListsOfLink(RyLink& link) {
  const RelationType type = project_.getInterface().getRelationType();
  if (!isList(type) || parsing_) return;
  RyLogicNode* const lister =
      type == RelationType::successorList ? link.getPredecessor() : link.getSuccessor();
  if (!lister) return;
  writeNodeRelationLists(*lister);
  // The lister counts as modified even if its text is only written after loading, and this
  // replaces the marks for inserted and deleted.
  if (RyNode* const record = lister->getRecord()) {
    record->setNodeFlag(NodeFlag::modified, true);
    record->setNodeFlag(NodeFlag::inserted | NodeFlag::deleted, false);
  }
}

void RelationLists::writeNodeRelationLists(RyLogicNode& node) {
  if (parsing_ || &node == typedInto_ || !isList(project_.getInterface().getRelationType())) return;
  if (project_.getLogicModule().isLoading()) {
    // Keyed by address, a node with a hundred changed links is written once. The value is a watch,
    // which tells later whether the node still exists; setting it again also serves a new node at
    // the address of a former one.
    pending_[&node] = &node;
  } else {
    writeLists(node);
  }
}

std::vector<Watched<RyLogicNode>> RelationLists::getNeighboursOf(
    const std::vector<RyLogicNode*>& nodes) {
  std::vector<Watched<RyLogicNode>> neighbours;
  if (!isList(project_.getInterface().getRelationType())) return neighbours;
  std::unordered_set<const RyLogicNode*> seen;
  for (const RyLogicNode* const node : nodes) {
    // An empty present ID marks these nodes as going. listOf then drops the items that name them,
    // instead of keeping them like items that have never had a node.
    presentIDs_[project_.getInterface().getMainDataIDString(*node)].clear();
    for (const RyLink* const link : project_.records().getLinksOfNode(*node)) {
      for (RyLogicNode* const end : {link->getPredecessor(), link->getSuccessor()}) {
        // A neighbour may be one of `nodes` itself. The watch lets writeRelationListsOf pass over
        // it if it has gone by then.
        if (end && end != node && seen.insert(end).second) neighbours.emplace_back(end);
      }
    }
  }
  return neighbours;
}

void RelationLists::writeRelationListsOf(const std::vector<Watched<RyLogicNode>>& nodes) {
  for (const Watched<RyLogicNode>& node : nodes) {
    if (node.get()) writeNodeRelationLists(*node.get());
  }
  // With no node left, no list can have a former ID any more, and the old notes would only mislead
  // nodes that come later with the same IDs.
  if (hasNoNodes(project_)) forget();
}

void RelationLists::noteDeletedLink(const RyLink& link) {
  // Outside loading the list is written straight away, and no old text is left that could bring
  // the link back.
  if (project_.getLogicModule().isLoading()) {
    deletedLinks_.insert(project_.getInterface().getLinkIDString(link));
  }
}

void RelationLists::noteRenamedNode(TextView former, TextView present) {
  if (!isList(project_.getInterface().getRelationType())) return;
  // A node has this ID now, so an older note, perhaps of another node that once had it, must not
  // lead away from it.
  presentIDs_.erase(Text(present));
  presentIDs_[Text(former)] = present;
}

void RelationLists::forget() {
  presentIDs_.clear();
  told_.clear();
}

void RelationLists::writePendingLists() {
  // The lists are now written from the links that exist, so no text will name the deleted ones any
  // longer.
  deletedLinks_.clear();
  // The pending nodes are taken out first, so that one noted during the writing doesn't disturb
  // the loop.
  for (const auto& [address, node] : std::exchange(pending_, {})) {
    if (node.get()) writeLists(*node.get());
  }
}

void RelationLists::writeLists(RyLogicNode& node) const {
  const RyInterface& interface = project_.getInterface();
  // Both fields are written where they exist, also the one that links aren't read from, so that
  // they agree with the same links.
  for (const LinkEnd end : {LinkEnd::successor, LinkEnd::predecessor}) {
    const int entry = interface.getEncryptedYcDCEntry(listRoleOf(end));
    if (entry >= 0) node.writeEntry(entry, listOf(node, end));
  }
}

bool RelationLists::saysTheSame(const ListedLink& item, const RyLink& link) const {
  const RyInterface& interface = project_.getInterface();
  // Compared in one form, "2 d" in the list equals "+2d" in the link, and lags that count as none
  // equal an empty one. What has no field in the link can't contradict the item.
  const auto lagIn = [](const Text& lag) { return isNoLag(lag) ? Text() : signedLag(lag); };
  const bool hasItsType = !hasRole(interface, PseudoField::linkType) ||
                          interface.relationTypes().asStored(item.type) ==
                              textInRole(interface, link, PseudoField::linkType);
  return hasItsType && (!hasRole(interface, PseudoField::lag) ||
                        lagIn(lagOf(item)) == lagIn(textInRole(interface, link, PseudoField::lag)));
}

// A type and a lag that the link can't have are those of the former item.
Text RelationLists::itemOf(const RyLink& link, const RyLogicNode& other,
                           const ListedLink& former) const {
  const RyInterface& interface = project_.getInterface();
  const char16_t separator = interface.getCSVSeparator();
  const bool hasType = hasRole(interface, PseudoField::linkType);
  const bool hasLag = hasRole(interface, PseudoField::lag);
  const Text project = textInRole(interface, other, PseudoField::secondId);
  const Text type = hasType ? textInRole(interface, link, PseudoField::linkType) : former.type;
  Text lag = signedLag(textInRole(interface, link, PseudoField::lag));
  // If links have no field for the lag, or the former one had a unit that couldn't be stored, the
  // text of the former item is the only place that knows it. From "2" and "d" comes "+2d".
  if (lag.empty() && (!hasLag || isInOtherUnit(project_, former)))
    lag = signedLag(former.lag + former.lagUnit);

  Text item = project.empty() ? interface.getMainDataIDString(other)
                              : textInRole(interface, other, PseudoField::id) + separator + project;
  // With a field for the type, its separator is written even if the type is empty, so that the lag
  // keeps its place: with a semicolon, the ID 7 and the lag +2d give "7;;+2d".
  if (hasType || !type.empty()) item += separator + type;
  // In this format a lag isn't written without a type before it, so an empty one is spelled out as
  // finish-to-start.
  if (interface.getKind() == u"MPX" && type.empty() && !lag.empty())
    item += interface.relationTypes().finishToStart().shortText;
  if (hasLag || !lag.empty()) item += separator + lag;
  return item;
}

Text RelationLists::listOf(const RyLogicNode& node, LinkEnd listedEnd) const {
  const char16_t separator = project_.getInterface().getCSVSeparator();
  const LinkEnd ownEnd =
      listedEnd == LinkEnd::successor ? LinkEnd::predecessor : LinkEnd::successor;
  const std::vector<RyLink*> all = project_.records().getLinksOfNode(node);
  std::unordered_map<const RyLogicNode*, const RyLink*> links;  // by their other ends
  for (const RyLink* const link : all) {
    const RyLogicNode* const other = endOf(*link, listedEnd);
    // Links of the other side have this node as their listed end and are left out. Of two links to
    // the same node, the first one stands for both.
    if (endOf(*link, ownEnd) == &node && other) links.emplace(other, link);
  }
  std::unordered_set<const RyLogicNode*> listed;
  Text list;
  const auto add = [&](TextView item) {
    if (!list.empty()) list += separator;
    list += item;
  };
  // Going through the former text keeps its order and wording. From a list of A and an unknown X,
  // with links to A and C, comes A, X, C.
  for (const ListedLink& item : readList(node, listedEnd)) {
    const RyLogicNode* other = nodeOf(node, item);
    const Text* const renamed =
        other ? nullptr : presentIDOf(node, item.id, projectIn(project_, item));
    if (renamed) other = project_.records().getNodeByID(*renamed);
    const auto link = links.find(other);
    // Nothing is known of this item, so it may name a node of another plan, and its text stays. An
    // item whose node is known but has no link here, or has gone, matches neither branch and drops
    // out.
    if (!other && !renamed) {
      add(item.text);
    } else if (other && link != links.end()) {
      // A repeated item stays as long as it still says what the link says; once the link differs,
      // it is written for the first item only.
      const bool isNew = listed.insert(other).second;
      if (!renamed && saysTheSame(item, *link->second)) {
        add(item.text);
      } else if (isNew) {
        add(itemOf(*link->second, *other, item));
      }
    }
  }
  // Links that the text doesn't name yet follow at the end. For a link of the other side, `other`
  // is the node itself, which isn't among the keys unless it is linked to itself.
  for (const RyLink* const link : all) {
    const RyLogicNode* const other = endOf(*link, listedEnd);
    if (links.contains(other) && listed.insert(other).second) add(itemOf(*link, *other, {}));
  }
  return Text(trim(list));
}

}  // namespace app
