#pragma once

#include <memory>
#include <unordered_map>

#include "foundation/logic/structure.h"

namespace foundation {

// One link that ends at a node of a net.
class KlLogicNetLink : public KlObject {
  KL_CLASS(234)

 public:
  explicit KlLogicNetLink(KlObject* predecessor = nullptr, KlObject* link = nullptr)
      : predecessor_(predecessor), link_(link) {}
  KlObject* getPredecessor() const { return predecessor_.get(); }
  KlObject* getLinkObj() const { return link_.get(); }

  void fields(Fields& fields) override;

 private:
  friend class KlNet;

  Ref<KlObject> predecessor_;
  Ref<KlObject> link_;
};

class KlLogicNetNode : public KlLogicNode {
  KL_CLASS(233)

 public:
  explicit KlLogicNetNode(KlObject* object = nullptr) : KlLogicNode(object) {}

  std::vector<KlObject*> getPreObjs() const override;
  KlObject* getPreObj(int index) const override;
  int getNumPre() const override;
  std::vector<KlObject*> getPreLinkObjs() const override;
  void fields(Fields& fields) override;

 protected:
  bool isSound(const Nodes& nodes) const override;

 private:
  friend class KlNet;

  // Spares a node with many links the search through all of them.
  struct Index {
    std::unordered_map<const KlObject*, std::vector<KlObject*>> linkObjects;  // by predecessor
    std::vector<KlObject*> predecessors;  // distinct and in order; empty after a change
  };

  Index* findIndex() const;  // null while there are few links
  std::vector<KlObject*> linkObjectsFrom(const KlObject* predecessor) const;
  bool hasLinkFrom(const KlObject* predecessor) const;
  KlLogicNetLink* getLink(int index) const;  // null outside
  // The index of the first link that comes from an object, or of one that carries this link object;
  // −1 without one.
  int findLinkFrom(const KlObject* predecessor) const;
  int findLink(const KlObject* predecessor, const KlObject* linkObject) const;
  void addLink(KlObject* predecessor, KlObject* linkObject);
  void removeLink(int index);

  Ref<KlOrdCltn> links_;  // that end here, null when there are none
  mutable std::unique_ptr<Index> index_;
};

// A structure in which an object may have any number of predecessors, and any number of links from
// each. Cycles are allowed.
class KlNet : public KlLogicStructure {
  KL_CLASS(232)

 public:
  int getNumLinks(const KlObject* predecessor, const KlObject* successor) const override;
  bool hasLinkObj(const KlObject* predecessor, const KlObject* successor,
                  const KlObject* link) const;

  int addLink(KlObject* predecessor, KlObject* successor, KlObject* link) override;
  int addPre(KlObject* object, KlObject* newPredecessor, KlObject* link) override;
  int addSuc(KlObject* predecessor, KlObject* successor, KlObject* link) override;
  int removeLinkObj(const KlObject* predecessor, const KlObject* successor,
                    const KlObject* link) override;
  int moveLinkObj(KlObject* oldPredecessor, KlObject* newPredecessor, KlObject* oldSuccessor,
                  KlObject* newSuccessor, KlObject* link) override;
  int removeNodeObj(const KlObject* object) override;  // 0 also without a node

  void copyFrom(const KlLogicStructure& source) override { source.copyTo(*this); }

 protected:
  Ref<KlLogicNode> newNode(KlObject* object) const override;
  std::vector<KlObject*> linkObjects(const KlLogicNode& predecessor,
                                     const KlLogicNode& successor) const override;

 private:
  static void dropUnlinked(KlLogicNetNode* predecessor, const KlLogicNetNode* successor);

  KlLogicNetNode* nodeOf(const KlObject* object) const {
    return static_cast<KlLogicNetNode*>(findNode(object));
  }
};

}  // namespace foundation
