#pragma once

#include <list>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "app/data/field_value.h"
#include "app/data/record.h"
#include "foundation/collections/pointer_table.h"
#include "vocabulary/band.h"

namespace app {

inline uint32_t hashOfText(TextView id) { return static_cast<uint32_t>(std::hash<TextView>()(id)); }
inline uint32_t hashOfID(const RyNode& record) { return hashOfText(record.viewID()); }

// All ranks from this one on have grown by so much.
struct RankShift {
  uint64_t from = 0;
  uint64_t by = 0;
};

// The records of one data table, in their order, and by their IDs. Nothing here costs more in a
// large table than in a small one, but what touches all records.
//
// What is refused for its ID or its values leaves a DataError as the view's last error.
class RyDataRecordCollection {
 public:
  RyDataRecordCollection(RyDataTable& table, GfProject& project);
  ~RyDataRecordCollection();
  RyDataRecordCollection(const RyDataRecordCollection&) = delete;
  RyDataRecordCollection& operator=(const RyDataRecordCollection&) = delete;

  RyDataTable& getDataTable() const { return *table_; }
  GfProject& getGfProject() const { return project_; }

  // The entered records. A loop whose body may delete records, or raise events, walks a snapshot.
  auto begin() { return entered_.begin(); }
  auto end() { return entered_.end(); }
  std::vector<Watched<RyNode>> snapshot();
  int getDataRecordCount() const { return static_cast<int>(entered_.size()); }
  RyNode* getDataRecordByIDString(TextView id) const;

  // An empty record that is not yet entered. Whoever doesn't get it entered deletes it.
  RyNode& createDataRecord(RyNode::Values values = RyNode::Values::none);
  // Enters it under the ID that its values give; true also when it is entered already.
  bool insertIntoIDMap(RyNode& record);
  // The same for the copy of another document's record, with its number.
  bool enterCopy(RyNode& copy, const RyNode& source);
  // After that of all records: no new one gets a number or an ID that one of the former had, also
  // when that has gone.
  void continueNumbersOf(const RyDataRecordCollection& former);
  // A new record is the last one. From then on this alone changes the order: these stand together,
  // in their order, right before or behind another entered one. Now and then all behind them have
  // to make room, which is answered for those who keep ranks.
  RankShift moveRecords(std::span<RyNode* const> records, Placement where, RyNode& neighbour);
  // An empty record that all objects share while they have none of their own here. Nobody writes
  // into it.
  RyNode& getBlankRecord();
  // Makes, fills and enters a record. Null when it is refused, and nothing is left of it.
  RyNode* insertDataRecord(const RecordValue& value);

  // The ID that these values give, and whether a record may have it. It may be that of `owner`.
  struct IDCheck {
    Text id;
    DataError error = DataError::none;
  };
  IDCheck examineID(const GfDataContainer& values, const RyNode* owner = nullptr) const;
  // The same for callers that give up on a refusal: nothing, and the last error.
  std::optional<Text> checkDataRecordID(const GfDataContainer& values,
                                        const RyNode* owner = nullptr) const;
  // Files an entered record under another ID, and tells its chart object. False, and no change, for
  // an ID that is empty or another's.
  bool changeIDString(RyNode& record, TextView id);

  // One more than all IDs so far that begin with a number, and than all answers so far.
  int getNewUniqueIDAsNumber();
  Text getNewUniqueID() { return toText(getNewUniqueIDAsNumber()); }
  void releaseLastUniqueID();
  void trackNumericID(TextView id);

  // Deletes a record with its chart object, which must have left the chart. False, and no change,
  // while something in the engine still holds the record: another object that is related to it.
  bool deleteDataRecord(RyNode& record);
  bool isHeldByOthers(const RyNode& record) const;
  // Whether the engine's objects go too, or are left to end with their project.
  enum class EngineObjects { kept, deleted };
  void deleteDataRecords(EngineObjects engineObjects);

  const LifeToken& lifeToken() const { return lifeToken_; }

 private:
  friend class RyDataTable;

  void file(RyNode& record, TextView id);
  RankShift giveRanks(std::list<RyNode>::iterator first, uint64_t count);

  RyDataTable* table_;
  GfProject& project_;
  std::list<RyNode> entered_;
  std::list<RyNode> created_;
  std::unique_ptr<RyNode> blank_;  // made when it is first needed
  foundation::PointerTable<RyNode, hashOfID> byID_;
  int highestID_ = 0;
  int idleReferences_ = 0;  // what the engine counts for a record that nothing shows
  uint64_t lastSerialNumber_ = 0;
  LifeToken lifeToken_;
};

}  // namespace app
