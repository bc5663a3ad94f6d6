#pragma once

#include <deque>
#include <unordered_set>
#include <vector>

#include "foundation/collections/dictionary.h"
#include "foundation/collections/ordered.h"
#include "foundation/collections/pointer_table.h"

namespace foundation {

// A node of a structure: the object that it stands for and its successors, in order.
class KlLogicNode : public KlObject {
 public:
  KlObject* getObject() const { return object_.get(); }
  int getNumSuc() const { return successors_ ? successors_->size() : 0; }
  KlLogicNode* getSuc(int index) const;  // null outside
  int indexOfSuc(const KlLogicNode* node) const;

  // The predecessors: one for each link that ends here, or the distinct ones.
  virtual std::vector<KlObject*> getPreObjs() const = 0;
  std::vector<KlObject*> distinctPredecessors() const;
  virtual KlObject* getPreObj(int index) const;  // null outside
  virtual int getNumPre() const { return static_cast<int>(distinctPredecessors().size()); }

  // The objects of the links that end here, in the order of getPreObjs.
  virtual std::vector<KlObject*> getPreLinkObjs() const = 0;

  void fields(Fields& fields) override;

 protected:
  explicit KlLogicNode(KlObject* object = nullptr) : object_(object) {}

  // Whether the neighbours of a loaded node are among the nodes of its structure.
  using Nodes = std::unordered_set<const KlObject*>;
  virtual bool isSound(const Nodes& nodes) const;
  // When its structure ends. What holds a node for longer finds it alone.
  virtual void forgetNeighbours() { successors_ = nullptr; }

 private:
  friend class KlLogicStructure;

  Ref<KlObject> object_;
  Ref<KlOrdCltn> successors_;  // null when there are none
  mutable int lastIndex_ = 0;  // the last answer of indexOfSuc: the next question is often near
  int place_ = 0;              // in the row of the structure's nodes
};

// A directed graph laid over objects, which the structure holds. Links lead from predecessors to
// successors and may carry an object of their own.
//
// Questions about an object without a node are answered with null or 0. What changes the structure
// answers 0, or −1 for a refusal.
class KlLogicStructure : public KlObject {
 public:
  ~KlLogicStructure() override;

  KlLogicNode* findNode(const KlObject* object) const;
  int getNumNodes() const { return static_cast<int>(byObject_.size()); }
  bool isEmpty() const { return getNumNodes() == 0; }
  std::vector<KlLogicNode*> allNodes() const;  // in the order in which they came

  KlObject* peekFirstSuc(const KlObject* object) const { return getSucObjAt(object, 0); }
  KlObject* peekLastSuc(const KlObject* object) const {
    return getSucObjAt(object, getNumSuc(object) - 1);
  }
  KlObject* getSucObjAt(const KlObject* object, int index) const;
  int getNumSuc(const KlObject* object) const;
  int indexOfSuc(const KlObject* object, const KlObject* successor) const;  // −1 when it is none
  void getSucNodes(const KlObject* object, KlCollection& objects) const;

  // One for each link that ends at the object.
  void getPreNodes(const KlObject* object, KlCollection& objects) const;
  // The distinct predecessors.
  KlObject* getPreObj(const KlObject* object, int index) const;
  int getNumPre(const KlObject* object) const;

  virtual int getNumLinks(const KlObject* predecessor, const KlObject* successor) const = 0;
  // The objects of all links between two nodes, null for a link without one.
  virtual std::vector<KlObject*> linkObjects(const KlLogicNode& predecessor,
                                             const KlLogicNode& successor) const = 0;

  // The neighbours among the successors of the first predecessor.
  KlObject* getNextSibling(const KlObject* object) const { return getSibling(object, 1); }
  KlObject* getPrevSibling(const KlObject* object) const { return getSibling(object, -1); }

  // Follow the first or the last successors to the end. A circle ends before it closes.
  KlObject* getFirstLeaf(KlObject* object) const {
    return getLeaf(object, &KlLogicStructure::peekFirstSuc);
  }
  KlObject* getLastLeaf(KlObject* object) const {
    return getLeaf(object, &KlLogicStructure::peekLastSuc);
  }

  // The object and all that follows it, depth first; once for each way that leads there.
  void getSubtreeNodes(KlObject* object, KlCollection& objects) const;
  // Raises `maximum` to the deepest level below the object, which itself stands on `level`.
  void getMaxDepth(const KlObject* object, int level, int& maximum) const;
  // The objects without predecessors (or successors): all of them, or those from which a way leads
  // to the object (or to which one leads from it).
  void getStartNodes(KlObject* object, KlCollection& objects) const;
  void getEndNodes(KlObject* object, KlCollection& objects) const;

  int addNode(KlObject* object);
  virtual int addLink(KlObject* predecessor, KlObject* successor, KlObject* link) = 0;
  // Puts a new object before one that is there.
  virtual int addPre(KlObject* object, KlObject* newPredecessor, KlObject* link) = 0;
  // Puts an object, new or not, behind one that is there.
  virtual int addSuc(KlObject* object, KlObject* successor, KlObject* link) = 0;
  virtual int removeLinkObj(const KlObject* predecessor, const KlObject* successor,
                            const KlObject* link) = 0;
  virtual int moveLinkObj(KlObject* oldPredecessor, KlObject* newPredecessor,
                          KlObject* oldSuccessor, KlObject* newSuccessor, KlObject* link);
  virtual int removeNodeObj(const KlObject* object) = 0;
  void removeNodes(KlCollection& objects);
  void removeNodesOf(const KlLogicStructure& other);

  // Adds all nodes and links to another structure.
  void copyTo(KlLogicStructure& target) const;
  virtual void copyFrom(const KlLogicStructure& source) = 0;
  // Add what follows an object elsewhere, or here, with its links.
  void addSubtreeOf(const KlObject* object, const KlLogicStructure& source);
  void copySubtreeTo(KlObject* object, KlLogicStructure& target) const;

  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  virtual Ref<KlLogicNode> newNode(KlObject* object) const = 0;

  KlLogicNode* enterNode(KlObject* object);
  void dropNode(const KlLogicNode* node);

  static void appendSuc(KlLogicNode* node, KlLogicNode* successor) {
    insertSuc(node, node->getNumSuc(), successor);
  }
  static void insertSuc(KlLogicNode* node, int index, KlLogicNode* successor);
  static void removeSuc(KlLogicNode* node, const KlLogicNode* successor);

 private:
  struct Link;

  // Null for an entry that is none.
  static std::vector<KlLogicNode*> checkedNodes(KlSet& entries);
  KlObject* getSibling(const KlObject* object, int step) const;
  using Step = KlObject* (KlLogicStructure::*)(const KlObject*) const;
  KlObject* getLeaf(KlObject* object, Step step) const;
  template <class Visit>
  void walkDown(const KlObject* object, Visit visit) const;

  void takeIn(KlLogicNode& node);
  void closeGaps();
  static std::uint32_t hashOfNode(const KlLogicNode& node) { return node.getObject()->hash(); }

  std::deque<Ref<KlLogicNode>> nodes_;  // in the order in which they came; null where one has gone
  PointerTable<KlLogicNode, hashOfNode> byObject_;
  Ref<KlSet> loadedNodes_;  // until reorganize
};

}  // namespace foundation
