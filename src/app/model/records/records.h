#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "app/data/field_reference.h"
#include "app/engine_names.h"

namespace app {

class RyDataRecordCollection;
class RyLink;
class RyLogicNode;
class RyMultiProject;
class RyNode;
enum class NodeFlag : uint8_t;

// By the type of the field, so that a date or a number loses nothing.
void copyFieldValue(const RyMultiProject& project, const GfDCUser& source, GfDCUser& target,
                    int entry);

// Finds, makes and removes the nodes and links of a document together with their records, and keeps
// charts, relation lists, scheduler and pending events in step with that.
class Records {
 public:
  // What becomes of the record when its node or link goes.
  enum class Record { remove, keep };

  explicit Records(RyMultiProject& project) : project_(project) {}

  // Null for an empty ID too.
  RyLogicNode* getNodeByID(TextView id) const;
  RyLink* getLinkByID(TextView predecessorId, TextView successorId) const;
  RyLink* getLinkByID(TextView id) const;  // only while links have records of their own

  RyDataRecordCollection* getRecordCollectionByContext(TableKind kind) const;
  std::vector<RyLogicNode*> getAllNodes() const;  // in the order of their records
  std::vector<RyLink*> getAllLinks() const;
  std::vector<RyLink*> getLinksOfNode(const GfNode& node) const;  // incoming and outgoing
  bool isNodeFlagFieldSet(const GfDCUser& node) const;            // whether it is read-only
  Text getRelationTypeText(const GfDCUser& link) const;           // "FS", "SS" and so on

  // Writes the next free number of its table into the key. Empty for a table without a key.
  Text generateIDForRecord(RyNode& record);
  void releaseLastNodeID();
  // After a new record has got the values of its group: if these have replaced the number in its
  // key, the last field of the key gets one.
  void provideOwnID(RyNode& record);
  // After the key of a record may have changed: what names it by its ID goes on naming it. False
  // when another one has that ID.
  bool followID(RyNode& record);
  // The same, but the key of another one gives way to the ID that the record has.
  void settleID(RyNode& record);
  // While the answer lives, `followers` gets the records that have changed because they name another
  // one by its new ID. Null for nobody.
  using Followers = std::vector<Watched<RyNode>>;
  Restore<Followers*> collectFollowers(Followers* followers) {
    return Restore(followers_, followers);
  }
  void noteFollower(RyNode* record) const;
  // The same for the fields that a handler writes of the record that it is asked about.
  Restore<std::vector<int>*> collectWritten(std::vector<int>* fields) {
    return Restore(written_, fields);
  }
  void noteWritten(int field) const {
    if (written_) written_->push_back(field);
  }
  // Asks about a change whose refusal brings back these values, if any. They go on naming whoever
  // gets another ID meanwhile.
  void askAboutChange(RyNode* before, const std::function<void()>& ask);
  std::span<RyNode* const> valuesBeforeChanges() const { return valuesBefore_; }
  // The object is known by the ID in its record from now on. False when another one has that ID.
  bool registerNodeID(RyLogicNode& node);
  bool registerLinkID(RyLink& link);
  void markRecordModified(const GfDCUser& object, NodeFlag flags);

  // The node of a record, or the link of a relation record, made known under the ID. When the ID is
  // refused, the object stays without one, or is released again: null.
  struct Provide {
    bool releaseOnFailure = true;
    bool connectRecords = true;  // to those of related tables
  };
  GfDCUser* provideChartObjectForRecord(RyNode& record, TextView id, Provide how);

  // New records with their objects, which no chart shows yet; null leaves no record behind. A
  // record without a generated ID is not entered into its table.
  enum class NewId { none, generate };
  RyLogicNode* insertNodeRecord(NewId id, const GfDataContainer* values = nullptr);
  RyLink* insertLinkRecord(NewId id, const GfDataContainer* values = nullptr);

  // After the record of a link has changed: the link follows to the nodes that it names now.
  void setEndsByRecord(RyLink& link);
  // The same, and the chart shows it.
  void insertLink(RyLink& link);

  // False when the application, if asked, refuses, or when the record is still held.
  bool deleteLink(RyLink& link, bool ask);
  // Without a question, and without rewriting relation lists. `tell` reports each to the
  // application.
  void removeLinksOfNode(const GfNode& node, bool tell, Record record);
  // Takes a node out of all charts' collections and ends it. False when its record is still held.
  bool removeChartObject(RyLogicNode& node, Record record);

 private:
  GfDCUser* insertRecord(TableKind kind, NewId id, const GfDataContainer* values);
  RyNode* getRecordByID(TableKind kind, TextView id) const;
  // Links from lists, whose records can have any key, are known to the engine by their ends. False
  // when there is one already.
  bool nameListedLink(GfDCUser& object, TextView id) const;
  bool registerID(GfDCUser& object, TextView id);
  bool isLinkDeletionConfirmed(RyLink& link);
  std::unique_ptr<RyNode> copyForEvent(const RyLink& link) const;
  void reportDeleted(std::unique_ptr<RyNode> link, bool isLast);
  bool removeLink(RyLink& link, Record record);
  bool endChartObject(const GfDCUser& object, Record record);

  RyMultiProject& project_;
  Followers* followers_ = nullptr;
  std::vector<int>* written_ = nullptr;
  std::vector<RyNode*> valuesBefore_;  // of the changes that are being asked about
};

}  // namespace app
