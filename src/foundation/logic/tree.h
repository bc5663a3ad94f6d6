#pragma once

#include "foundation/logic/structure.h"

namespace foundation {

class KlTreeNode : public KlLogicNode {
  KL_CLASS(42)

 public:
  explicit KlTreeNode(KlObject* object = nullptr, KlObject* parentLink = nullptr)
      : KlLogicNode(object), parentLink_(parentLink) {}
  KlTreeNode* getParent() const { return parent_; }
  KlObject* getParentLink() const { return parentLink_.get(); }

  std::vector<KlObject*> getPreObjs() const override;
  std::vector<KlObject*> getPreLinkObjs() const override;
  KlObject* getPreObj(int index) const override;
  int getNumPre() const override { return parent_ ? 1 : 0; }
  void fields(Fields& fields) override;

 protected:
  bool isSound(const Nodes& nodes) const override;
  void forgetNeighbours() override {
    KlLogicNode::forgetNeighbours();
    parent_ = nullptr;
  }

 private:
  friend class KlTree;

  KlTreeNode* parent_ = nullptr;
  Ref<KlObject> parentLink_;
};

// A structure in which an object has one predecessor at most, its parent. Nothing can make an
// object its own ancestor: such a call is refused.
class KlTree : public KlLogicStructure {
  KL_CLASS(41)

 public:
  // The object of the link between the two; null without one.
  KlObject* getLink(const KlObject* parent, const KlObject* child) const;
  int getNumLinks(const KlObject* parent, const KlObject* child) const override {
    return getLink(parent, child) ? 1 : 0;
  }
  KlObject* getParentLink(const KlObject* object) const;

  // The object of the root above an object. Null for a root; an object without a node becomes one.
  KlObject* getRootOrAdd(KlObject* object);
  bool isDescendantOf(const KlObject* object, const KlObject* ancestor) const;

  // Both objects are there, and the child is a root.
  int addLink(KlObject* parent, KlObject* child, KlObject* link) override;
  int addPre(KlObject* object, KlObject* newParent, KlObject* link) override;
  // These also take a child that has a parent: it moves.
  int addSuc(KlObject* parent, KlObject* child, KlObject* link) override;
  int addAfter(const KlObject* sibling, KlObject* object, KlObject* link) {
    return addBeside(sibling, object, link, 1);
  }
  int addBefore(const KlObject* sibling, KlObject* object, KlObject* link) {
    return addBeside(sibling, object, link, 0);
  }
  // Puts a root before an object that has a parent.
  int insertBefore(const KlObject* sibling, KlObject* root, KlObject* link);

  int removeLinkObj(const KlObject* parent, const KlObject* child, const KlObject* link) override;
  // The children take the place of the removed object.
  int removeNodeObj(const KlObject* object) override;

  void copyFrom(const KlLogicStructure& source) override;
  void reorganize() override;

 protected:
  Ref<KlLogicNode> newNode(KlObject* object) const override;
  std::vector<KlObject*> linkObjects(const KlLogicNode& parent,
                                     const KlLogicNode& child) const override;

 private:
  static bool isWithin(const KlTreeNode* node, const KlTreeNode* top);
  static void matchChildrenToParents(const std::vector<KlLogicNode*>& nodes);
  static void leaveParent(KlTreeNode* node);
  static void enterParent(KlTreeNode* node, KlTreeNode* parent, int index, KlObject* link);
  int addBeside(const KlObject* sibling, KlObject* object, KlObject* link, int offset);

  KlTreeNode* nodeOf(const KlObject* object) const {
    return static_cast<KlTreeNode*>(findNode(object));
  }
};

}  // namespace foundation
