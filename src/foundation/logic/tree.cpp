#include "foundation/logic/tree.h"

#include <unordered_set>

#include "foundation/core/fields.h"

namespace foundation {

std::vector<KlObject*> KlTreeNode::getPreObjs() const {
  return parent_ ? std::vector{parent_->getObject()} : std::vector<KlObject*>();
}

std::vector<KlObject*> KlTreeNode::getPreLinkObjs() const {
  return parent_ ? std::vector{getParentLink()} : std::vector<KlObject*>();
}

KlObject* KlTreeNode::getPreObj(int index) const {
  return index == 0 && parent_ ? parent_->getObject() : nullptr;
}

bool KlTreeNode::isSound(const Nodes& nodes) const {
  return (!parent_ || nodes.contains(parent_)) && KlLogicNode::isSound(nodes);
}

void KlTreeNode::fields(Fields& f) {
  KlLogicNode::fields(f);
  f.link(parent_).ref(parentLink_);
}

Ref<KlLogicNode> KlTree::newNode(KlObject* object) const { return make<KlTreeNode>(object); }

std::vector<KlObject*> KlTree::linkObjects(const KlLogicNode& parent,
                                           const KlLogicNode& child) const {
  const KlTreeNode& node = static_cast<const KlTreeNode&>(child);
  return node.parent_ == &parent ? node.getPreLinkObjs() : std::vector<KlObject*>();
}

KlObject* KlTree::getParentLink(const KlObject* object) const {
  const KlTreeNode* const node = nodeOf(object);
  return node ? node->getParentLink() : nullptr;
}

KlObject* KlTree::getLink(const KlObject* parent, const KlObject* child) const {
  const KlTreeNode* const node = nodeOf(child);
  return node && node->parent_ && node->parent_ == nodeOf(parent) ? node->getParentLink() : nullptr;
}

KlObject* KlTree::getRootOrAdd(KlObject* object) {
  const KlTreeNode* node = nodeOf(object);
  if (!node) return addNode(object), nullptr;
  if (!node->parent_) return nullptr;
  while (node->parent_) node = node->parent_;
  return node->getObject();
}

// Whether the node is the other one or below it.
bool KlTree::isWithin(const KlTreeNode* node, const KlTreeNode* top) {
  if (top->getNumSuc() == 0) return node == top;
  while (node && node != top) node = node->parent_;
  return node != nullptr;
}

bool KlTree::isDescendantOf(const KlObject* object, const KlObject* ancestor) const {
  const KlTreeNode* const node = nodeOf(object);
  const KlTreeNode* const top = nodeOf(ancestor);
  return node && top && isWithin(node->parent_, top);
}

void KlTree::reorganize() {
  KlLogicStructure::reorganize();
  const std::vector<KlLogicNode*> nodes = allNodes();
  matchChildrenToParents(nodes);

  std::vector<KlLogicNode*> reached;
  for (KlLogicNode* node : nodes) {
    if (node->getNumPre() == 0) reached.push_back(node);
  }
  for (std::size_t i = 0; i < reached.size(); ++i) {
    for (int child = 0; child < reached[i]->getNumSuc(); ++child) {
      reached.push_back(reached[i]->getSuc(child));
    }
  }
  // The others are their own ancestors.
  if (reached.size() < nodes.size()) {
    fail(Result::corruptedArchive, this, "KlTree::readFrom: corrupted input stream !");
  }
}

// Files may list a child under a former parent as well, or under none. What the child says holds.
void KlTree::matchChildrenToParents(const std::vector<KlLogicNode*>& nodes) {
  std::unordered_set<const KlLogicNode*> listed;
  for (KlLogicNode* node : nodes) {
    for (int i = node->getNumSuc() - 1; i >= 0; --i) {
      const auto* child = static_cast<const KlTreeNode*>(node->getSuc(i));
      if (child->parent_ != node || !listed.insert(child).second) removeSuc(node, child);
    }
  }
  for (KlLogicNode* node : nodes) {
    KlTreeNode* const parent = static_cast<KlTreeNode*>(node)->parent_;
    if (parent && !listed.contains(node)) appendSuc(parent, node);
  }
}

void KlTree::leaveParent(KlTreeNode* node) {
  if (node->parent_) removeSuc(node->parent_, node);
  node->parent_ = nullptr;
}

void KlTree::enterParent(KlTreeNode* node, KlTreeNode* parent, int index, KlObject* link) {
  node->parent_ = parent;
  node->parentLink_ = link;
  insertSuc(parent, index, node);
}

int KlTree::addLink(KlObject* parent, KlObject* child, KlObject* link) {
  KlTreeNode* const above = nodeOf(parent);
  KlTreeNode* const node = nodeOf(child);
  if (!above || !node || node->parent_ || isWithin(above, node)) return -1;
  enterParent(node, above, above->getNumSuc(), link);
  return 0;
}

int KlTree::addPre(KlObject* object, KlObject* newParent, KlObject* link) {
  const KlTreeNode* const node = nodeOf(object);
  if (!node || node->parent_ || addNode(newParent) != 0) return -1;
  return addLink(newParent, object, link);
}

int KlTree::addSuc(KlObject* parent, KlObject* child, KlObject* link) {
  const KlTreeNode* const above = nodeOf(parent);
  KlTreeNode* const node = nodeOf(child);
  if (!above || !child || (node && isWithin(above, node))) return -1;
  if (node) {
    leaveParent(node);
  } else {
    enterNode(child);
  }
  return addLink(parent, child, link);
}

int KlTree::addBeside(const KlObject* sibling, KlObject* object, KlObject* link, int offset) {
  const KlTreeNode* const beside = nodeOf(sibling);
  KlTreeNode* node = nodeOf(object);
  if (!beside || !object || (node && isWithin(beside, node))) return -1;
  if (!node) node = static_cast<KlTreeNode*>(enterNode(object));
  KlTreeNode* const parent = beside->parent_;
  if (!parent) {
    node->parentLink_ = link;
    return 0;
  }
  leaveParent(node);
  enterParent(node, parent, parent->indexOfSuc(beside) + offset, link);
  return 0;
}

int KlTree::insertBefore(const KlObject* sibling, KlObject* root, KlObject* link) {
  const KlTreeNode* const beside = nodeOf(sibling);
  const KlTreeNode* const node = nodeOf(root);
  if (!beside || !node || node->parent_) return -1;
  return beside->parent_ ? addBefore(sibling, root, link) : 0;
}

int KlTree::removeLinkObj(const KlObject* parent, const KlObject* child, const KlObject*) {
  KlTreeNode* const node = nodeOf(child);
  if (!node || !node->parent_ || node->parent_ != nodeOf(parent)) return -1;
  leaveParent(node);
  node->parentLink_ = nullptr;
  return 0;
}

int KlTree::removeNodeObj(const KlObject* object) {
  KlTreeNode* const node = nodeOf(object);
  if (!node) return -1;
  KlTreeNode* const parent = node->parent_;
  int index = parent ? parent->indexOfSuc(node) : 0;
  leaveParent(node);
  for (int i = 0; i < node->getNumSuc(); ++i) {
    KlTreeNode* const child = static_cast<KlTreeNode*>(node->getSuc(i));
    child->parent_ = parent;
    if (parent) insertSuc(parent, index++, child);
  }
  dropNode(node);
  return 0;
}

void KlTree::copyFrom(const KlLogicStructure& source) {
  Local<KlOrdCltn> roots;
  source.getStartNodes(nullptr, roots);
  for (KlObject* root : roots) {
    addNode(root);
    addSubtreeOf(root, source);
  }
}

}  // namespace foundation
