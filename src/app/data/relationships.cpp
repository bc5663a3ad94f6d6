/*
 * Works out from the field definitions which tables refer to which, and uses that in two
 * directions. Forwards, it builds a key from a record's fields, looks up the record named and
 * hands it to a chart object, then goes on from there. Backwards, it keeps an index from each
 * named key to the records that name it, built on the first question and updated as records are
 * noted or forgotten. Both the relations and the index hold for one structure revision of the
 * interface and are made anew after it changes.
 */
#include "app/data/relationships.h"

#include <algorithm>
#include <utility>

#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

// The table index in front keeps equal IDs of different tables apart: "A1" in table 3 and "A1" in
// table 4 are two keys.
Text referenceKey(int table, TextView id) {
  return Text(1, static_cast<char16_t>(table)).append(id);
}

}  // namespace

// Tables

const std::vector<Relationships::Relation>& Relationships::relationsOf(
    const RyDataTable& table) const {
  const uint64_t revision = tables_.getInterface().getStructureRevision();
  // The exchange stores the new revision while comparing the old one, so the cache is emptied once
  // per change. Within a revision the returned reference stays good while other tables are added,
  // since an unordered map doesn't move its elements. The recursive walks rely on that.
  if (std::exchange(relationsRevision_, revision) != revision) relations_.clear();
  const auto [place, isNew] = relations_.try_emplace(&table);
  if (isNew) place->second = findRelations(table);
  return place->second;
}

// A field joins the first relation to its table that still lacks its part of the key.
std::vector<Relationships::Relation> Relationships::findRelations(const RyDataTable& table) const {
  std::vector<Relation> relations;
  for (const RyDataTableField& field : table.getDataTableFieldHandler()) {
    const auto [tableName, keyName] = splitCombination(field.getRelationship());
    RyDataTable* const target = tables_.getDataTableByName(tableName);
    if (!target || target->getYcDCIndex() == kNoTable) continue;
    const int parts = std::max(target->getPrimaryKeyCount(), 1);
    const int place = parts == 1 ? 0 : target->getPrimaryKeyFieldIndex(keyName);

    // For a key of two parts, fields for part 0, part 1 and part 0 again give two relations: the
    // third field finds its place taken and opens the second. With a key of one part, each field
    // has a relation of its own. A field whose place is negative joins the first relation to the
    // table without filling a part of the key.
    auto relation = std::ranges::find_if(relations, [&](const Relation& each) {
      return each.target == target && (place < 0 || each.keyFields[place] == kNoField);
    });
    if (relation == relations.end()) {
      relation = relations.insert(relation, {target, std::vector(parts, kNoField), {}});
    }
    if (place >= 0) relation->keyFields[place] = field.getId();
    relation->fields.push_back(field.getId());
  }
  return relations;
}

std::vector<int> Relationships::getFieldsLeadingTo(int table, int target, Reach reach) const {
  std::vector<int> fields;
  const RyDataTable* const start = tables_.getDataTableByYcDCIndex(table);
  if (!start) return fields;
  for (const Relation& relation : relationsOf(*start)) {
    // Each relation starts with a fresh set. With a shared one, a table passed on the way of the
    // first relation would count as a dead end for the second.
    Visited visited;
    if (leadsTo(*relation.target, target, reach, visited)) {
      fields.insert(fields.end(), relation.fields.begin(), relation.fields.end());
    }
  }
  std::ranges::sort(fields);
  return fields;
}

bool Relationships::leadsTo(const RyDataTable& table, int target, Reach reach,
                            Visited& visited) const {
  // The target is compared before the visited set is asked, and with a direct reach nothing beyond
  // this comparison happens.
  if (table.getYcDCIndex() == target) return true;
  if (reach == Reach::direct || visited[table.getYcDCIndex()]) return false;
  visited.set(table.getYcDCIndex());
  return std::ranges::any_of(relationsOf(table), [&](const Relation& relation) {
    return leadsTo(*relation.target, target, reach, visited);
  });
}

int Relationships::searchRelationshipEncryptedYcDCEntry(int table, int entry, Reach reach) const {
  const RyDataTable* const start = tables_.getDataTableByYcDCIndex(table);
  if (!start) return kNoField;
  Visited visited;
  return findReferringField(*start, tables_.getCombinationByEncryptedYcDCEntry(entry), reach,
                            visited);
}

// Tries the table itself before going deeper, one relation at a time. The answer carries the index
// of the table in which the field was found, which need not be the one where the search began.
int Relationships::findReferringField(const RyDataTable& table, TextView combination, Reach reach,
                                      Visited& visited) const {
  const int field = table.getFieldIndexByRelationship(combination);
  if (field != kNoField) return encryptYcDCEntry(field, table.getYcDCIndex());
  if (reach == Reach::direct || visited[table.getYcDCIndex()]) return kNoField;
  visited.set(table.getYcDCIndex());
  for (const Relation& relation : relationsOf(table)) {
    const int entry = findReferringField(*relation.target, combination, reach, visited);
    if (entry != kNoField) return entry;
  }
  return kNoField;
}

// Records

// Empty while a part is missing.
Text Relationships::buildCompositeKeyString(const Relation& relation,
                                            const GfDataContainer& record) {
  // The parts are joined in the order of the target's key: "P1" and "7" give "P1|7". If the second
  // is empty, the result is empty and not "P1", which could be mistaken for a whole key.
  Text key;
  for (const int field : relation.keyFields) {
    const Text part = record.readEntry(field).value_or(Text());
    if (part.empty()) return {};
    key.append(key.empty() ? u"" : u"|").append(part);
  }
  return key;
}

RyNode* Relationships::getRelatedDataRecord(const RyDataTable& table, const GfDataContainer& record,
                                            int field) const {
  for (const Relation& relation : relationsOf(table)) {
    if (std::ranges::count(relation.fields, field) > 0) {
      return relation.target->getDataRecordByIDString(buildCompositeKeyString(relation, record));
    }
  }
  return nullptr;
}

void Relationships::connectDataRecordsByResolvingRelationships(GfDCUser& object, int table,
                                                               Connect how) {
  const RyDataTable* const start = tables_.getDataTableByYcDCIndex(table);
  if (!start) return;
  // Fetched before the release, which may let go of it. If it isn't of the object's own context
  // table, it is put back afterwards.
  GfDataContainer* const record = object.getDataContainer(table);
  if (how.reset) {
    releaseRelatedDataRecords(object);
    if (record && table != object.getContextYcDCIndex()) object.setDataContainer(record, table);
  }
  if (!record) return;
  if (auto* const own = dynamic_cast<RyNode*>(record)) noteRecord(*own);

  Visited visited;
  // The starting table counts as visited, so a circle of references can't replace the record from
  // which the walk began.
  visited.set(table);
  const bool isCarrier = dynamic_cast<GfDCCarrier*>(&object) != nullptr;
  connect(object, *start, *record, how.report && !isCarrier, visited);
}

// An object holds one record of each table: where several relations lead there, that of the last.
void Relationships::connect(GfDCUser& object, const RyDataTable& table, GfDataContainer& record,
                            bool report, Visited& visited) const {
  std::vector<RyNode*> found;
  for (const Relation& relation : relationsOf(table)) {
    const Text key = buildCompositeKeyString(relation, record);
    if (RyNode* const related = relation.target->getDataRecordByIDString(key)) {
      // Inserting at the front turns the order round. If two relations name X and then Y of the
      // same table, Y is met first below, and X is skipped because the table is already marked.
      found.insert(found.begin(), related);
    } else if (report) {
      reportNotFound(record, relation.fields.front());
    }
  }
  for (RyNode* const related : found) {
    const int index = related->getYcDCIndex();
    if (visited[index]) continue;
    visited.set(index);
    object.setDataContainer(related, index);
    connect(object, related->getDataTable(), *related, report, visited);
  }
}

void Relationships::reportNotFound(GfDataContainer& record, int field) const {
  auto* const view = dynamic_cast<ChartView*>(tables_.getGlobalDataHolder()->getCurrentView());
  auto* const own = dynamic_cast<RyNode*>(&record);
  if (view && own) {
    view->getEventInfoHandler().getEventInfo(EventType::dataRecordNotFound).addObject(*own, field);
  }
}

void Relationships::reconnect(GfDCUser& object) {
  if (!tables_.getInterface().hasExtendedDataTables()) return;
  connectDataRecordsByResolvingRelationships(object, object.getContextYcDCIndex(), {});
}

void Relationships::followEntry(GfDCUser& object, int entry) {
  const RyDataTable* const table = tables_.getDataTableByYcDCIndex(tableOfEntry(entry));
  // Only a field that takes part in a relationship can change which records are reached, so other
  // entries cost no new walk.
  if (table && table->isRelationshipField(fieldOfEntry(entry))) reconnect(object);
}

void Relationships::releaseRelatedDataRecords(GfDCUser& object) const {
  object.releaseDataContainers();
}

// The way back

std::vector<Relationships::Key> Relationships::keysNamedBy(const RyNode& record) const {
  std::vector<Key> keys;
  const auto add = [&](int table, const Text& id) {
    if (!id.empty()) keys.push_back(referenceKey(table, id));
  };
  const RyDataTable& table = record.getDataTable();
  for (const Relation& relation : relationsOf(table)) {
    add(relation.target->getYcDCIndex(), buildCompositeKeyString(relation, record));
  }
  const RyDataTable* const nodes = tables_.getDataTableByKind(TableKind::mainData);
  // A link's ends are added through the interface, whether or not its fields define a
  // relationship. A key can therefore occur twice, for example when both ends are the same node.
  if (nodes && &table == tables_.getDataTableByKind(TableKind::relation)) {
    add(nodes->getYcDCIndex(), table.getInterface().getPredecessorIDString(record));
    add(nodes->getYcDCIndex(), table.getInterface().getSuccessorIDString(record));
  }
  return keys;
}

bool Relationships::isIndexCurrent() const {
  return indexRevision_ == tables_.getInterface().getStructureRevision();
}

void Relationships::buildIndex() {
  referrers_.clear();
  keys_.clear();
  indexRevision_ = tables_.getInterface().getStructureRevision();
  for (const RyDataTable& table : tables_) {
    if (RyDataRecordCollection* const records = table.getDataRecordCollection()) {
      for (RyNode& record : *records) file(record);
    }
  }
  // These records have to be filed separately because no collection lists them. For the same
  // reason the set is not cleared with the two maps.
  for (RyNode* const record : ofGroups_) file(*record);
}

// The two maps mirror each other: one leads from a key to its records, the other from a record to
// its keys. Earlier keys must be forgotten first, or the record would stay listed under keys that
// nobody remembers.
void Relationships::file(RyNode& record) {
  std::vector<Key> keys = keysNamedBy(record);
  if (keys.empty()) return;
  for (const Key& key : keys) referrers_[key].insert(&record);
  keys_[&record] = std::move(keys);
}

void Relationships::noteRecord(RyNode& record) {
  const bool isOfGroup = record.getDRObjectType() == DRObjectType::groupNode;
  // Remembered even while there is no current index, since building one later depends on this set.
  if (isOfGroup) ofGroups_.insert(&record);
  if (!isIndexCurrent() || !(isOfGroup || record.isEntered())) return;
  forgetKeys(record);
  file(record);
}

void Relationships::forgetRecord(RyNode& record) {
  ofGroups_.erase(&record);
  forgetKeys(record);
}

void Relationships::forgetKeys(RyNode& record) {
  // Goes by the keys noted at filing, not by the record's present fields, which may already name
  // something else.
  const auto known = keys_.extract(&record);
  if (!known) return;
  for (const Key& key : known.mapped()) {
    const auto referrers = referrers_.find(key);
    // A key that was noted twice has lost its set in the first round if this record was the only
    // one in it.
    if (referrers == referrers_.end()) continue;
    referrers->second.erase(&record);
    if (referrers->second.empty()) referrers_.erase(referrers);
  }
}

std::vector<RyNode*> Relationships::getRecordsLeadingTo(const RyNode& record, TextView formerID) {
  if (!tables_.getInterface().hasExtendedDataTables()) return {};
  if (!isIndexCurrent()) buildIndex();
  std::vector<RyNode*> found;
  // The record itself counts as seen, so it never appears in its own answer, even when references
  // form a circle.
  std::unordered_set<const RyNode*> seen{&record};
  const auto addReferrers = [&](const RyNode& target, TextView id) {
    for (RyNode* const each : getReferringRecords(target.getYcDCIndex(), id)) {
      if (seen.insert(each).second) found.push_back(each);
    }
  };
  addReferrers(record, record.getIDString());
  if (formerID != record.getIDString()) addReferrers(record, formerID);
  // The answer serves as the queue of a breadth-first walk. It grows inside the loop, so it is
  // read by index; iterators would not survive the growth.
  for (std::size_t next = 0; next < found.size(); ++next) {
    addReferrers(*found[next], found[next]->getIDString());
  }
  return found;
}

std::vector<RyNode*> Relationships::renameRecord(RyNode& record, TextView formerID) {
  if (!tables_.getInterface().hasExtendedDataTables()) return {};
  if (!isIndexCurrent()) buildIndex();
  std::vector<RyNode*> renamed;
  // The record must have its new key values by now, while the index still lists its referrers
  // under the former ID. The list is a copy, so refiling a record in the loop doesn't disturb it.
  for (RyNode* const each : getReferringRecords(record.getYcDCIndex(), formerID)) {
    renamed.push_back(each);
    renameIn(*each, record, formerID);
    RyDataRecordCollection& records = each->getDataRecordCollection();
    const Text formerIDOfEach = each->getIDString();
    const Text newID = records.examineID(*each, each).id;
    if (newID != formerIDOfEach && records.changeIDString(*each, newID)) {
      // If the former ID is part of this record's own key, its ID changes too: "P1|7" becomes
      // "P2|7" when P1 is renamed P2. Whatever names "P1|7" must then follow in the same way.
      const std::vector<RyNode*> others = renameRecord(*each, formerIDOfEach);
      renamed.insert(renamed.end(), others.begin(), others.end());
    }
    noteRecord(*each);
  }
  return renamed;
}

void Relationships::renameIn(RyNode& values, const RyNode& record, TextView formerID) const {
  if (!tables_.getInterface().hasExtendedDataTables()) return;
  const RyDataTable& table = record.getDataTable();
  const std::vector<int>& keyFields =
      tables_.getInterface().getTableInfo(table.getInterfaceTableIndex())->getKeyFieldIDs();
  for (const Relation& relation : relationsOf(values.getDataTable())) {
    // Several relations can lead to the same table; only those whose whole key equals the former
    // ID are rewritten. Key fields and values are then matched by their place in the key.
    if (relation.target != &table || buildCompositeKeyString(relation, values) != formerID)
      continue;
    for (std::size_t part = 0; part < relation.keyFields.size(); ++part) {
      values.writeEntry(relation.keyFields[part], record.getText(keyFields.at(part)));
    }
  }
}

bool Relationships::isShownByOthers(const RyNode& record) {
  return std::ranges::any_of(getRecordsLeadingTo(record), [&](const RyNode* other) {
    const GfDCUser* const object = other->getGfDCUser();
    // Leading to the record is not enough, because an object holds one record per table and may
    // have taken another one. So the very same record is looked for.
    return object && object->getDataContainer(record.getYcDCIndex()) == &record;
  });
}

// In the order of their tables and records.
std::vector<RyNode*> Relationships::getReferringRecords(int table, TextView id) const {
  // Reads the index as it is, so callers make sure beforehand that it is current. The set has no
  // order of its own; sorting makes the answer repeatable.
  const auto referrers = referrers_.find(referenceKey(table, id));
  if (referrers == referrers_.end()) return {};
  std::vector<RyNode*> records(referrers->second.begin(), referrers->second.end());
  std::ranges::sort(records, {}, [](const RyNode* record) {
    return std::pair(record->getYcDCIndex(), record->getRank());
  });
  return records;
}

}  // namespace app
