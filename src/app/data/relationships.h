#pragma once

#include <bitset>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "app/data/field_reference.h"
#include "app/engine_names.h"

namespace app {

class RyDataTable;
class RyDataTableHandler;
class RyNode;

// A field can name a record of another table by its key; several fields together name one with a
// key of several parts. This follows such relationships, in both directions. Every walk visits a
// table once, so that tables may refer to each other in a circle.
class Relationships {
 public:
  explicit Relationships(RyDataTableHandler& tables) : tables_(tables) {}

  // The record that this field names, together with the other fields of its key; null for none.
  RyNode* getRelatedDataRecord(const RyDataTable& table, const GfDataContainer& record,
                               int field) const;

  // Gives a node, link or carrier the records that its record of this table leads to, through all
  // tables. It holds them without owning them; a carrier must not outlive them.
  struct Connect {
    bool reset = true;   // it first lets go of all records but its own two
    bool report = true;  // what is not found waits as an event; never for a carrier
  };
  void connectDataRecordsByResolvingRelationships(GfDCUser& object, int table, Connect how);
  // With extended data tables: the same for its own table, anew and with reports.
  void reconnect(GfDCUser& object);
  // Once this entry of the object has been written: it shows the record that is named there now.
  // Records, nodes, links and carriers see to that themselves.
  void followEntry(GfDCUser& object, int entry);
  // The object lets go of all records but its own two.
  void releaseRelatedDataRecords(GfDCUser& object) const;

  // Between tables, which are named by their data-container indexes.
  enum class Reach { direct, throughOthers };
  bool searchRelationshipsForYcDCIndex(int table, int target, Reach reach) const {
    return !getFieldsLeadingTo(table, target, reach).empty();
  }
  std::vector<int> getFieldsLeadingTo(int table, int target, Reach reach) const;
  // The entry of the field that refers to this entry, in the table or beyond it; or kNoField.
  int searchRelationshipEncryptedYcDCEntry(int table, int entry, Reach reach) const;

  // The way back, with extended data tables: the records that lead to this one, directly or through
  // others, or that name its former ID. Links name their two ends. The nearest come first, and those
  // that were made for groups before those of nodes.
  std::vector<RyNode*> getRecordsLeadingTo(const RyNode& record, TextView formerID = {});
  // Whether the chart object of one of those holds it.
  bool isShownByOthers(const RyNode& record);
  // After a record has got another ID: those that name it by the former one name it again, and get
  // other IDs themselves where that is part of their own. Answers them. With extended data tables.
  std::vector<RyNode*> renameRecord(RyNode& record, TextView formerID);
  // The same in these values alone.
  void renameIn(RyNode& values, const RyNode& record, TextView formerID) const;
  // Collections tell of each record that comes, changes or goes, and groups of their own ones.
  void noteRecord(RyNode& record);
  void forgetRecord(RyNode& record);

  const LifeToken& lifeToken() const { return lifeToken_; }

 private:
  using Key = Text;  // the table's index as one unit, then the ID
  using Visited = std::bitset<kDataContainerIndexes>;

  // The fields that together name one record of another table.
  struct Relation {
    RyDataTable* target;
    std::vector<int> keyFields;  // by the places of the target's key; kNoField where one is missing
    std::vector<int> fields;     // all of them, in their order
  };

  const std::vector<Relation>& relationsOf(const RyDataTable& table) const;
  std::vector<Relation> findRelations(const RyDataTable& table) const;
  static Text buildCompositeKeyString(const Relation& relation, const GfDataContainer& record);
  void connect(GfDCUser& object, const RyDataTable& table, GfDataContainer& record, bool report,
               Visited& visited) const;
  void reportNotFound(GfDataContainer& record, int field) const;
  bool leadsTo(const RyDataTable& table, int target, Reach reach, Visited& visited) const;
  int findReferringField(const RyDataTable& table, TextView combination, Reach reach,
                         Visited& visited) const;
  std::vector<Key> keysNamedBy(const RyNode& record) const;
  std::vector<RyNode*> getReferringRecords(int table, TextView id) const;
  bool isIndexCurrent() const;
  void buildIndex();
  void file(RyNode& record);
  void forgetKeys(RyNode& record);

  RyDataTableHandler& tables_;
  mutable std::unordered_map<const RyDataTable*, std::vector<Relation>> relations_;
  mutable uint64_t relationsRevision_ = 0;
  std::optional<uint64_t> indexRevision_;  // none until somebody asks
  std::unordered_map<Key, std::unordered_set<RyNode*>> referrers_;
  std::unordered_map<RyNode*, std::vector<Key>> keys_;
  std::unordered_set<RyNode*> ofGroups_;  // that no collection has
  LifeToken lifeToken_;
};

}  // namespace app
