/*
 * Owns the records of one table and keeps them findable by ID and in order. A record starts in the
 * list of created ones, is filled, and moves to the list of entered ones once its ID passes the
 * check; its address stays the same throughout. Entering also gives it a serial number, a rank
 * between its neighbours and a place in the ID index. These have to agree, so changes of ID, moves
 * and deletions go through this class, which also tells the table's relationships about records
 * that come and go.
 */
#include "app/data/record_collection.h"

#include <algorithm>
#include <climits>

#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "wrapper/project.h"

namespace app {

RyDataRecordCollection::RyDataRecordCollection(RyDataTable& table, GfProject& project)
    : table_(&table), project_(project) {}

RyDataRecordCollection::~RyDataRecordCollection() { deleteDataRecords(EngineObjects::kept); }

// The list is separate from the collection, so a caller may add or delete records while walking
// through it.
std::vector<Watched<RyNode>> RyDataRecordCollection::snapshot() {
  std::vector<Watched<RyNode>> records;
  records.reserve(entered_.size());
  for (RyNode& record : entered_) records.emplace_back(&record);
  return records;
}

RyNode* RyDataRecordCollection::getDataRecordByIDString(TextView id) const {
  return byID_.find(hashOfText(id), [id](const RyNode& record) { return record.viewID() == id; });
}

RyNode& RyDataRecordCollection::createDataRecord(RyNode::Values values) {
  const auto record = created_.emplace(created_.end(), *this, values);
  // Measured on the first record, before anyone else can hold it. isHeldByOthers compares later
  // counts with this one.
  if (idleReferences_ == 0) idleReferences_ = record->get(AnyObjectAttr::referenceCount);
  // A list iterator stays valid when the record changes lists, so moving or erasing it needs no
  // search.
  record->place_ = record;
  record->state_ = RyNode::State::created;
  return *record;
}

RyNode& RyDataRecordCollection::getBlankRecord() {
  // It is in neither list and so stays loose: it can't be entered or deleted like the others.
  if (!blank_) blank_ = std::make_unique<RyNode>(*this);
  return *blank_;
}

bool RyDataRecordCollection::insertIntoIDMap(RyNode& record) {
  if (record.collection_ != this || record.state_ == RyNode::State::loose) return false;
  if (record.isEntered()) return true;
  std::optional<Text> id = checkDataRecordID(record);
  // A refused record stays among the created ones, and its values can be corrected for another
  // try.
  if (!id) return false;

  entered_.splice(entered_.end(), created_, record.place_);
  record.state_ = RyNode::State::entered;
  record.serialNumber_ = ++lastSerialNumber_;
  // The record must already be in its new list, since its rank comes from its neighbours there.
  giveRanks(record.place_, 1);
  // Comes before the relationships hear of the record, so that it has its ID by then.
  file(record, *id);
  if (Relationships* const relationships = table_->getRelationships())
    relationships->noteRecord(record);
  return true;
}

bool RyDataRecordCollection::enterCopy(RyNode& copy, const RyNode& source) {
  if (!insertIntoIDMap(copy)) return false;
  copy.serialNumber_ = source.getSerialNumber();
  // Keeps later numbers above the one taken over. With 3 as the last number and 10 from the
  // source, the copy first gets 4, then 10, and the next record 11.
  lastSerialNumber_ = std::max(lastSerialNumber_, copy.serialNumber_);
  return true;
}

void RyDataRecordCollection::continueNumbersOf(const RyDataRecordCollection& former) {
  lastSerialNumber_ = std::max(lastSerialNumber_, former.lastSerialNumber_);
  highestID_ = std::max(highestID_, former.highestID_);
}

RankShift RyDataRecordCollection::moveRecords(std::span<RyNode* const> records, Placement where,
                                              RyNode& neighbour) {
  const auto isEnteredHere = [&](const RyNode* record) {
    return record->collection_ == this && record->isEntered();
  };
  // A neighbour that moves along would be no fixed point. One unsuitable record refuses the whole
  // move before anything has changed.
  if (records.empty() || std::ranges::count(records, &neighbour) > 0 ||
      !isEnteredHere(&neighbour) || !std::ranges::all_of(records, isEnteredHere))
    return {};
  auto next = where == Placement::after ? std::next(neighbour.place_) : neighbour.place_;
  for (RyNode* const record : records) {
    entered_.splice(next, entered_, record->place_);
    // Going on behind the record just placed keeps the given order, even if the next position is
    // itself a record to be moved. For A, B, C, moving B and C behind A would otherwise end as A,
    // C, B.
    next = std::next(record->place_);
  }
  return giveRanks(records.front()->place_, records.size());
}

// Between those beside them. A record that is alone keeps its rank if it can.
RankShift RyDataRecordCollection::giveRanks(std::list<RyNode>::iterator first, uint64_t count) {
  constexpr uint64_t kStep = uint64_t{1} << 30;
  const auto next = std::next(first, static_cast<std::ptrdiff_t>(count));
  const uint64_t room = (count + 1) * kStep;
  const uint64_t before = first == entered_.begin() ? 0 : std::prev(first)->getRank();
  // At the end of the list there is no upper neighbour, so the room is made up: a single appended
  // record gets the last rank plus 2^30.
  uint64_t behind = next == entered_.end() ? before + room : next->getRank();
  if (count == 1 && before < first->getRank() && first->getRank() < behind) return {};
  RankShift shift;
  // There must be a free whole number for each record. Between 10 and 12 one record gets 11;
  // between 10 and 11 there is none, so all records behind move up by 2^31 and it gets 10 + 2^30.
  if (behind - before <= count) {
    // Tells the caller from which former rank on records moved, and by how much.
    shift = {behind, room};
    for (auto each = next; each != entered_.end(); ++each) each->setRank(each->getRank() + room);
    behind += room;
  }
  const uint64_t step = (behind - before) / (count + 1);
  for (uint64_t rank = before; first != next; ++first) first->setRank(rank += step);
  return shift;
}

// The ID must be free and the record absent from the index. It is set first because the index
// takes it from the record.
void RyDataRecordCollection::file(RyNode& record, TextView id) {
  record.id_ = foundation::EntryValue(id);
  byID_.add(record);
  trackNumericID(id);
}

RyNode* RyDataRecordCollection::insertDataRecord(const RecordValue& value) {
  RyNode& record = createDataRecord(RyNode::Values::toCome);
  const int index = table_->getInterfaceTableIndex();
  if (table_->getInterface().copyOCXDataToDataContainer(index, record, value) &&
      insertIntoIDMap(record)) {
    return &record;
  }
  // Reached when the values can't be copied or the ID is refused, so no half-filled record is left
  // behind.
  deleteDataRecord(record);
  return nullptr;
}

RyDataRecordCollection::IDCheck RyDataRecordCollection::examineID(const GfDataContainer& values,
                                                                  const RyNode* owner) const {
  std::optional<Text> id =
      table_->getInterface().getIDString(values, table_->getInterfaceTableIndex());
  if (!id) return {{}, DataError::keyNotDefined};
  if (id->empty()) return {{}, DataError::keyEmpty};
  const RyNode* const holder = getDataRecordByIDString(*id);
  // The holder is looked up before the ID is moved out. A record may hold its own ID, which is why
  // the owner is let through.
  return {std::move(*id), holder && holder != owner ? DataError::keyNotUnique : DataError::none};
}

std::optional<Text> RyDataRecordCollection::checkDataRecordID(const GfDataContainer& values,
                                                              const RyNode* owner) const {
  IDCheck check = examineID(values, owner);
  if (check.error == DataError::none) return std::move(check.id);
  // Only this function reports the error; examineID just returns it.
  table_->getInterface().setLastError(check.error, check.id);
  return std::nullopt;
}

bool RyDataRecordCollection::changeIDString(RyNode& record, TextView id) {
  if (record.collection_ != this || !record.isEntered() || id.empty()) return false;
  // An ID in use leaves everything as it is: true if the record itself has it, false if another
  // does.
  if (const RyNode* const holder = getDataRecordByIDString(id)) return holder == &record;
  // The index still has to find the record under its old ID, so this comes before the new one is
  // set.
  byID_.remove(record);
  file(record, id);
  if (record.getLink() && isList(table_->getInterface().getRelationType())) {
    GfDCUser& link = *record.getGfDCUser();
    const QuietErrors quiet(*project_.getClient());
    link.setID(table_->getInterface().getLinkIDString(link));
  }
  return true;
}

int RyDataRecordCollection::getNewUniqueIDAsNumber() {
  do {
    // After the largest number the search starts over at 1, and the loop passes over IDs in use.
    // The result counts as given out even if no record is entered with it.
    highestID_ = highestID_ == INT_MAX ? 1 : highestID_ + 1;
  } while (getDataRecordByIDString(toText(highestID_)));
  return highestID_;
}

// Takes back one step only, so it suits the number that was given out last.
void RyDataRecordCollection::releaseLastUniqueID() { highestID_ = std::max(highestID_ - 1, 0); }

void RyDataRecordCollection::trackNumericID(TextView id) {
  const int number = toInt(id);
  // Entering "120" when the highest number was 7 makes 121 the next one to try.
  if (number < INT_MAX) highestID_ = std::max(highestID_, number);  // else it is too large for one
}

// The engine's count says nothing about a record with a chart object: each part of that holds it
// too.
bool RyDataRecordCollection::isHeldByOthers(const RyNode& record) const {
  if (!record.getGfDCUser()) return record.get(AnyObjectAttr::referenceCount) > idleReferences_;
  Relationships* const relationships = table_->getRelationships();
  return record.isEntered() && relationships && relationships->isShownByOthers(record);
}

bool RyDataRecordCollection::deleteDataRecord(RyNode& record) {
  if (record.collection_ != this || record.state_ == RyNode::State::loose ||
      isHeldByOthers(record)) {
    return false;
  }
  if (record.isEntered()) {
    byID_.remove(record);
    if (Relationships* const relationships = table_->getRelationships())
      relationships->forgetRecord(record);
  }
  // Ends the chart object while the record is still in its list. After the erase below, the
  // caller's reference is no longer valid.
  record.deleteChartObject();
  (record.isEntered() ? entered_ : created_).erase(record.place_);
  return true;
}

void RyDataRecordCollection::deleteDataRecords(EngineObjects engineObjects) {
  // Both guards are declared out here because they must last until the lists have been cleared.
  std::optional<KeepEngineObjects> kept;
  std::optional<QuietErrors> quiet;  // about those that the objects of other tables still hold
  if (GfClient* const client = project_.getClient();
      client && engineObjects == EngineObjects::kept) {
    kept.emplace(*client, std::initializer_list<ObjectType>{ObjectType::dataContainer,
                                                            ObjectType::node, ObjectType::link});
  } else if (client) {
    quiet.emplace(*client);
  }
  Relationships* const relationships = table_->getRelationships();
  for (RyNode& record : entered_) {
    if (relationships) relationships->forgetRecord(record);
  }
  // The index refers to the records, so it is emptied before they are destroyed.
  byID_.clear();
  entered_.clear();
  created_.clear();
  if (kept) blank_.reset();
  // New IDs start at 1 again, but serial numbers go on, so later records still get larger ones
  // than those deleted.
  highestID_ = 0;
}

}  // namespace app
