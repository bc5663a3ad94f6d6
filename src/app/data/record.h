#pragma once

#include <list>
#include <memory>
#include <utility>

#include "app/data/field_reference.h"
#include "app/engine_names.h"
#include "foundation/core/entry_value.h"
#include "vocabulary/flags.h"
#include "wrapper/data.h"

namespace app {

class RyDataRecordCollection;
class RyDataTable;
class RyLink;
class RyLogicNode;

// So that a date or a number loses nothing.
void copyEntry(const GfEntries& source, GfEntries& target, int entry, DataFieldType type);

// What a record is in the chart.
enum class DRObjectType : uint8_t {
  record = 1,  // only data
  node = 2,
  link = 4,
  groupNode = 6,  // of a group whose record was made for it
  levelNode = 7,  // of a group that stands for a record of its grouping level's table
};

enum class NodeFlag : uint8_t {
  none = 0,
  modified = 1,
  inserted = 2,
  deleted = 4,
  noHorizontalMove = 8,
  noVerticalMove = 16,
  firstMoveDecides = 32,  // whether it goes sideways, or up and down
  unreadable = 64,        // a value of its file may still be a text that doesn't fit its field
};
VOCABULARY_FLAGS(NodeFlag);

// Why a record was refused: the last error of the view.
enum class DataError {
  none = 0,
  keyNotUnique = 1001,  // its text is the ID
  keyEmpty = 1002,
  keyNotDefined = 1003,
  idsNotEnabled = 1004,
  structureNotSupported = 1005,
  badValue = 1006,  // its text is a whole message, which names the field
};

// One record of a data table: its values, its ID, and the node or link that shows it.
//
// A record that RyDataRecordCollection::createDataRecord has made belongs to that collection, which
// alone deletes it. One that is constructed directly is loose: it belongs to whoever made it, holds
// values for a while, and can never be entered.
class RyNode : public GfSetDataContainer {
 public:
  // It has all entries from the start, so that records compare by all their fields. One that gets
  // the values of all fields right away needs no empty ones before.
  enum class Values { none, toCome };

  explicit RyNode(RyDataRecordCollection& collection, Values values = Values::none);
  ~RyNode() override;

  RyDataRecordCollection& getDataRecordCollection() const { return *collection_; }
  RyDataTable& getDataTable() const;
  int getYcDCIndex() const;

  // The value of a field as a text; empty when there is none. Of a reference only the field counts.
  Text getText(int field) const;
  void copyValuesFrom(const GfDataContainer& source);
  std::unique_ptr<RyNode> makeLooseCopy() const;

  // The program may write values that the chart doesn't show yet. Until that takes the record as it
  // is shown, the values before are kept. Null when there are none.
  void writeAhead(const RyNode& values);
  bool isAheadOfChart() const { return writtenAhead_ != nullptr; }
  std::unique_ptr<RyNode> takeShownValues();

  // The ID under which it is entered. Key fields that are written don't change it by themselves.
  Text getIDString() const { return Text(viewID()); }
  TextView viewID() const { return id_.text(); }  // until it changes
  bool isEntered() const { return state_ == State::entered; }
  // Enters it unless it is; false when its ID is refused.
  bool ensureInCollection();

  // The chart object that shows it is made for the first of its users. It ends with the last
  // release, or with the record.
  struct ChartObject {
    std::unique_ptr<GfDCUser> object;
    RyLogicNode* node = nullptr;  // the object itself, if it is one
    RyLink* link = nullptr;
  };
  void setChartObject(DRObjectType kind, ChartObject object);
  GfDCUser* retainGfDCUser();  // for a further user; null when there is none yet
  void releaseGfDCUser();

  DRObjectType getDRObjectType() const { return kind_; }
  // All null unless it has a chart object of that class. Group nodes are nodes too.
  GfDCUser* getGfDCUser() const { return chartObject_.object.get(); }
  GfNode* getGfNode() const;
  RyLogicNode* getLogicNode() const { return chartObject_.node; }
  RyLink* getLink() const { return chartObject_.link; }

  // The second record has what the chart notes of a node, mostly of groups. Until something is
  // written there, nodes share a blank one. It ends with the chart object.
  bool hasSecondRecord() const { return secondRecord_ != nullptr; }
  RyNode& makeSecondRecord(RyDataRecordCollection& collection);

  NodeFlag getNodeFlags() const { return flags_; }
  bool getNodeFlag(NodeFlag flags) const { return has(flags_, flags); }  // any of them
  void setNodeFlag(NodeFlag flags, bool on) { flags_ = on ? flags_ | flags : flags_ & ~flags; }

  // Of two records of a collection, the one that was entered first has the smaller number.
  uint64_t getSerialNumber() const { return serialNumber_; }
  // The one that stands first has the smaller rank.
  uint64_t getRank() const { return rank_; }

  const LifeToken& lifeToken() const { return lifeToken_; }

 private:
  friend class RyDataRecordCollection;
  void setRank(uint64_t rank) {
    rank_ = rank;
    setNumber(rank);
  }
  void entryWritten(int32_t field) override;
  enum class State : uint8_t { loose, created, entered };

  struct WrittenAhead;

  void deleteChartObject();

  State state_ = State::loose;
  DRObjectType kind_ = DRObjectType::record;
  NodeFlag flags_ = NodeFlag::none;
  int chartObjectUses_ = 0;
  RyDataRecordCollection* collection_;
  std::list<RyNode>::iterator place_;  // unless it is loose
  foundation::EntryValue id_;
  uint64_t serialNumber_ = 0;
  uint64_t rank_ = 0;
  std::unique_ptr<WrittenAhead> writtenAhead_;
  std::unique_ptr<RyNode> secondRecord_;  // of the pseudo table; null while it is the blank one
  ChartObject chartObject_;
  LifeToken lifeToken_;
};

}  // namespace app
