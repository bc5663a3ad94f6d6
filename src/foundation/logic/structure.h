#pragma once

#include <vector>

#include "foundation/collections/dictionary.h"
#include "foundation/collections/ordered.h"

namespace foundation {

// A node of a structure: the object that it stands for and its successors, in order.
class KlLogicNode : public KlObject {
 public:
  KlObject* getObject() const { return object_.get(); }
  int getNumSuc() const { return successors_ ? successors_->size() : 0; }
  KlLogicNode* getSuc(int index) const;  // null outside
  int indexOfSuc(const KlLogicNode* node) const;

  // The distinct predecessors.
  virtual KlObject* getPreObj(int index) const = 0;  // null outside
  virtual int getNumPre() const = 0;

  void fields(Fields& fields) override;

 protected:
  explicit KlLogicNode(KlObject* object = nullptr) : object_(object) {}

  // Up to two members stand in a file as such, more as a list.
  template <class T>
  static void fewOrList(Fields& fields, Ref<KlOrdCltn>& members);

 private:
  friend class KlLogicStructure;

  Ref<KlObject> object_;
  Ref<KlOrdCltn> successors_;  // null before the first one; its cursor is that of getFirstSuc
};

// A directed graph laid over objects. Edges lead from predecessors to successors and may carry an
// object of their own. The structure holds the objects; it is asked by them, not by its nodes.
//
// Questions about an object without a node are answered with null or 0. What changes the structure
// answers 0, or −1 for a refusal.
class KlLogicStructure : public KlObject {
 public:
  ~KlLogicStructure() override;

  KlLogicNode* findNode(const KlObject* object) const;
  int getNumNodes() const { return nodes_->size(); }
  bool isEmpty() const { return nodes_->isEmpty(); }
  // All objects, in the order in which they came.
  KlObject* getFirstNodeObj();
  KlObject* getNextNodeObj();

  // Each object has one cursor for its successors, so these walks cannot be nested for one object.
  // A walk starts with first or last.
  KlObject* getFirstSuc(const KlObject* object);
  KlObject* getNextSuc(const KlObject* object);
  KlObject* getLastSuc(const KlObject* object);
  KlObject* getPrevSuc(const KlObject* object);
  // These leave the cursor alone.
  KlObject* peekFirstSuc(const KlObject* object) const { return getSucObjAt(object, 0); }
  KlObject* peekLastSuc(const KlObject* object) const;
  KlObject* getSucObjAt(const KlObject* object, int index) const;
  int getNumSuc(const KlObject* object) const;
  int indexOfSuc(const KlObject* object, const KlObject* successor) const;  // −1 when it is none
  void getSucNodes(const KlObject* object, KlCollection& objects) const;

  virtual KlObject* getFirstPre(const KlObject* object) = 0;
  virtual KlObject* getNextPre(const KlObject* object) = 0;
  virtual KlObject* getLastPre(const KlObject* object) = 0;
  KlObject* getPreObj(const KlObject* object, int index) const;
  int getNumPre(const KlObject* object) const;
  void getPreNodes(const KlObject* object, KlCollection& objects);

  // The objects of the links that end at an object, or that lead from one to another.
  virtual KlObject* getFirstPreLink(const KlObject* object) = 0;
  virtual KlObject* getNextPreLink(const KlObject* object) = 0;
  virtual KlObject* getFirstLink(const KlObject* predecessor, const KlObject* successor) = 0;
  virtual KlObject* getNextLink(const KlObject* predecessor, const KlObject* successor) = 0;
  virtual int getNumLinks(const KlObject* predecessor, const KlObject* successor) const = 0;

  // The neighbours among the successors of the first predecessor.
  KlObject* getNextSibling(const KlObject* object) { return getSibling(object, 1); }
  KlObject* getPrevSibling(const KlObject* object) { return getSibling(object, -1); }
  // Follow the first or last successors to the end, and leave the cursors there.
  KlObject* getFirstLeaf(const KlObject* object);
  KlObject* getLastLeaf(const KlObject* object);

  // The object and all that follows it, depth first; once for each way that leads there.
  void getSubtreeNodes(const KlObject* object, KlCollection& objects) const;
  // Raises `maximum` to the deepest level below the object, which itself stands on `level`.
  void getMaxDepth(const KlObject* object, int level, int& maximum) const;
  // The objects without predecessors (or successors): all, or those from which one gets to the
  // object (or to which one gets from it).
  void getStartNodes(KlObject* object, KlCollection& objects);
  void getEndNodes(KlObject* object, KlCollection& objects);

  int addNode(KlObject* object);
  virtual int addLink(KlObject* predecessor, KlObject* successor, KlObject* link) = 0;
  // Adds a new object before one that is there, or behind it.
  virtual int addPre(KlObject* object, KlObject* newPredecessor, KlObject* link) = 0;
  virtual int addSuc(KlObject* object, KlObject* successor, KlObject* link) = 0;
  virtual int removeLinkObj(const KlObject* predecessor, const KlObject* successor,
                            const KlObject* link) = 0;
  virtual int moveLinkObj(KlObject* oldPredecessor, KlObject* newPredecessor,
                          KlObject* oldSuccessor, KlObject* newSuccessor, KlObject* link);
  virtual int removeNodeObj(const KlObject* object) = 0;
  void removeNodes(const KlCollection& objects);
  void removeNodesOf(KlLogicStructure& other);

  // Adds all nodes and links to another structure.
  void copyTo(KlLogicStructure& target) const;
  virtual void copyFrom(const KlLogicStructure& source) = 0;
  // Add what follows an object, with its links.
  void addSubtreeOf(KlObject* object, const KlLogicStructure& source);
  void copySubtreeTo(KlObject* object, KlLogicStructure& target) const;

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  KlLogicStructure();

  virtual Ref<KlLogicNode> newNode(KlObject* object) const = 0;
  // The objects of all links between two nodes, null for a link without one.
  virtual std::vector<KlObject*> linkObjects(const KlLogicNode& predecessor,
                                             const KlLogicNode& successor) const = 0;

  KlLogicNode* enterNode(KlObject* object);
  void dropNode(const KlLogicNode* node);
  static void appendSuc(KlLogicNode& node, KlLogicNode* successor);
  // `index` is that of the new successor.
  static void insertSuc(KlLogicNode& node, int index, KlLogicNode* successor);
  static void removeSuc(KlLogicNode& node, const KlLogicNode* successor);

 private:
  KlObject* getSibling(const KlObject* object, int step);
  template <class Visit>
  void walkDown(const KlObject* object, Visit visit) const;

  Ref<KlObjectKeyOrdDictionary> nodes_;  // by their objects
  mutable const KlObject* lastAsked_ = nullptr;
  mutable KlLogicNode* lastFound_ = nullptr;
};

}  // namespace foundation
