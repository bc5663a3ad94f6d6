/*
 * Keeps a graph whose links are stored at the node where they end, while the node where they start
 * lists that successor once, however many links join the two. Both sides change together: a
 * successor is listed before its first link is added and dropped after its last one goes. Nodes
 * are found by equality of objects, but links compare pointers, so the changes pass on the object
 * of the node found, not the caller's own.
 */
#include "foundation/logic/net.h"

#include <algorithm>

#include "foundation/logic/neighbour_list.h"

namespace foundation {

void KlLogicNetLink::fields(Fields& f) { f.required(predecessor_).ref(link_); }

// Builds the index at the first question after a node has more than 16 links, so from 17 on. It
// stays when links go, and addLink and removeLink keep it in step. Its link objects are plain
// pointers; the links hold the references.
KlLogicNetNode::Index* KlLogicNetNode::findIndex() const {
  constexpr int few = 16;
  if (!index_ && links_ && links_->size() > few) {
    index_ = std::make_unique<Index>();
    for (int i = 0; const KlLogicNetLink* link = getLink(i); ++i) {
      index_->linkObjects[link->getPredecessor()].push_back(link->getLinkObj());
    }
  }
  return index_.get();
}

std::vector<KlObject*> KlLogicNetNode::linkObjectsFrom(const KlObject* predecessor) const {
  if (const Index* const index = findIndex()) {
    const auto found = index->linkObjects.find(predecessor);
    return found == index->linkObjects.end() ? std::vector<KlObject*>() : found->second;
  }
  std::vector<KlObject*> objects;
  for (int i = 0; const KlLogicNetLink* link = getLink(i); ++i) {
    if (link->getPredecessor() == predecessor) objects.push_back(link->getLinkObj());
  }
  return objects;
}

bool KlLogicNetNode::hasLinkFrom(const KlObject* predecessor) const {
  const Index* const index = findIndex();
  // An entry without link objects would count as a link here and in getNumPre, so removeLink
  // erases emptied ones.
  return index ? index->linkObjects.contains(predecessor) : findLinkFrom(predecessor) >= 0;
}

KlLogicNetLink* KlLogicNetNode::getLink(int index) const {
  return links_ ? static_cast<KlLogicNetLink*>(links_->at(index)) : nullptr;
}

int KlLogicNetNode::findLinkFrom(const KlObject* predecessor) const {
  for (int i = 0; const KlLogicNetLink* link = getLink(i); ++i) {
    if (link->getPredecessor() == predecessor) return i;
  }
  return -1;
}

// With a null link object it finds the first link from the predecessor that carries none.
int KlLogicNetNode::findLink(const KlObject* predecessor, const KlObject* linkObject) const {
  const auto fits = [&](int index) {
    const KlLogicNetLink& link = *getLink(index);
    return link.getPredecessor() == predecessor && link.getLinkObj() == linkObject;
  };
  const int count = links_ ? links_->size() : 0;
  if (linkObject && count > 0 && fits(count - 1)) return count - 1;  // many go from the last one on
  for (int i = 0; i < count; ++i) {
    if (fits(i)) return i;
  }
  return -1;
}

void KlLogicNetNode::addLink(KlObject* predecessor, KlObject* linkObject) {
  if (!links_) links_ = make<KlOrdCltn>();
  links_->add(make<KlLogicNetLink>(predecessor, linkObject).get());
  if (!index_) return;
  index_->linkObjects[predecessor].push_back(linkObject);
  index_->predecessors.clear();
}

void KlLogicNetNode::removeLink(int index) {
  // Done before links_ lets the link go, since the link is still read here.
  if (index_) {
    const KlLogicNetLink& link = *getLink(index);
    std::vector<KlObject*>& objects = index_->linkObjects[link.getPredecessor()];
    objects.erase(std::ranges::find(objects, link.getLinkObj()));
    if (objects.empty()) index_->linkObjects.erase(link.getPredecessor());
    index_->predecessors.clear();
  }
  links_->removeIndex(index);
  if (links_->isEmpty()) links_ = nullptr;
}

// One entry for each link, in their order: two links from A and one from B give A, A, B.
std::vector<KlObject*> KlLogicNetNode::getPreObjs() const {
  std::vector<KlObject*> predecessors;
  for (int i = 0; const KlLogicNetLink* link = getLink(i); ++i) {
    predecessors.push_back(link->getPredecessor());
  }
  return predecessors;
}

KlObject* KlLogicNetNode::getPreObj(int place) const {
  Index* const index = findIndex();
  if (!index) return KlLogicNode::getPreObj(place);
  // Made on demand and kept until a link changes; without an index the base class works it out at
  // each call.
  if (index->predecessors.empty()) index->predecessors = distinctPredecessors();
  return place >= 0 && place < std::ssize(index->predecessors) ? index->predecessors[place]
                                                               : nullptr;
}

int KlLogicNetNode::getNumPre() const {
  const Index* const index = findIndex();
  return index ? static_cast<int>(index->linkObjects.size()) : KlLogicNode::getNumPre();
}

std::vector<KlObject*> KlLogicNetNode::getPreLinkObjs() const {
  std::vector<KlObject*> links;
  for (int i = 0; const KlLogicNetLink* link = getLink(i); ++i) links.push_back(link->getLinkObj());
  return links;
}

// Looks at the members themselves, because getLink casts them without a check.
bool KlLogicNetNode::isSound(const Nodes& nodes) const {
  for (int i = 0; links_ && i < links_->size(); ++i) {
    if (links_->at(i)->isA() != KlLogicNetLink::classId) return false;
  }
  return KlLogicNode::isSound(nodes);
}

void KlLogicNetNode::fields(Fields& f) {
  KlLogicNode::fields(f);
  neighbourFields<KlLogicNetLink>(f, links_);
}

// The casts in nodeOf and linkObjects rest on this class; reorganize accepts no other from a file.
Ref<KlLogicNode> KlNet::newNode(KlObject* object) const { return make<KlLogicNetNode>(object); }

std::vector<KlObject*> KlNet::linkObjects(const KlLogicNode& predecessor,
                                          const KlLogicNode& successor) const {
  return static_cast<const KlLogicNetNode&>(successor).linkObjectsFrom(predecessor.getObject());
}

int KlNet::getNumLinks(const KlObject* predecessor, const KlObject* successor) const {
  const KlLogicNetNode* const before = nodeOf(predecessor);
  const KlLogicNetNode* const node = nodeOf(successor);
  return before && node ? static_cast<int>(linkObjects(*before, *node).size()) : 0;
}

bool KlNet::hasLinkObj(const KlObject* predecessor, const KlObject* successor,
                       const KlObject* link) const {
  const KlLogicNetNode* const before = nodeOf(predecessor);
  const KlLogicNetNode* const node = nodeOf(successor);
  return link && before && node && node->findLink(before->getObject(), link) >= 0;
}

// A successor is listed as long as there are links to it.
void KlNet::dropUnlinked(KlLogicNetNode* predecessor, const KlLogicNetNode* successor) {
  if (!successor->hasLinkFrom(predecessor->getObject())) removeSuc(predecessor, successor);
}

int KlNet::addLink(KlObject* predecessor, KlObject* successor, KlObject* link) {
  KlLogicNetNode* const before = nodeOf(predecessor);
  KlLogicNetNode* const node = nodeOf(successor);
  if (!before || !node) return -1;
  // Asked before the link is added: afterwards the answer would be yes in any case and the
  // successor would never be listed.
  if (!node->hasLinkFrom(before->getObject())) appendSuc(before, node);
  node->addLink(before->getObject(), link);
  return 0;
}

// Only for a predecessor that is not in the net yet, as addNode refuses one that is. addSuc also
// takes a successor that is already there.
int KlNet::addPre(KlObject* object, KlObject* newPredecessor, KlObject* link) {
  if (!nodeOf(object) || addNode(newPredecessor) != 0) return -1;
  return addLink(newPredecessor, object, link);
}

int KlNet::addSuc(KlObject* predecessor, KlObject* successor, KlObject* link) {
  if (!nodeOf(predecessor)) return -1;
  addNode(successor);
  return addLink(predecessor, successor, link);
}

int KlNet::removeLinkObj(const KlObject* predecessor, const KlObject* successor,
                         const KlObject* link) {
  KlLogicNetNode* const before = nodeOf(predecessor);
  KlLogicNetNode* const node = nodeOf(successor);
  const int index = before && node ? node->findLink(before->getObject(), link) : -1;
  if (index < 0) return -1;
  node->removeLink(index);
  dropUnlinked(before, node);
  return 0;
}

int KlNet::removeNodeObj(const KlObject* object) {
  KlLogicNetNode* const node = nodeOf(object);
  if (!node) return 0;
  // getPreObjs names a predecessor once per link; the repeats find nothing left to remove. A node
  // linked to itself leaves its own successors here, so the loop below does not meet it.
  for (const KlObject* predecessor : node->getPreObjs()) {
    if (KlLogicNetNode* const before = nodeOf(predecessor)) removeSuc(before, node);
  }
  for (int i = 0; i < node->getNumSuc(); ++i) {
    KlLogicNetNode* const after = static_cast<KlLogicNetNode*>(node->getSuc(i));
    for (int link; (link = after->findLinkFrom(node->getObject())) >= 0;) after->removeLink(link);
  }
  dropNode(node);
  return 0;
}

// Unlike the base class this keeps the order of successors: with X, Y, Z below a predecessor,
// moving the only link of X to W lists X, W, Y, Z and, once X is dropped, W, Y, Z.
int KlNet::moveLinkObj(KlObject* oldPredecessor, KlObject* newPredecessor, KlObject* oldSuccessor,
                       KlObject* newSuccessor, KlObject* link) {
  KlLogicNetNode* const oldBefore = nodeOf(oldPredecessor);
  KlLogicNetNode* const oldNode = nodeOf(oldSuccessor);
  KlLogicNetNode* const before = nodeOf(newPredecessor);
  KlLogicNetNode* const node = nodeOf(newSuccessor);
  if (!oldBefore || !oldNode || !before || !node) return -1;
  if (oldBefore == before && oldNode == node) return 0;
  const int index = oldNode->findLink(oldBefore->getObject(), link);
  if (index < 0) return -1;

  if (!node->hasLinkFrom(before->getObject())) {
    // The old successor serves as the mark, so it must still be listed; without it the new one
    // goes last.
    const int neighbour = before->indexOfSuc(oldNode);
    insertSuc(before, neighbour < 0 ? before->getNumSuc() : neighbour + 1, node);
  }
  if (oldNode == node) {
    // Changed in place, so the link keeps its position at the node. The index is keyed by
    // predecessor and is built anew when next needed.
    node->getLink(index)->predecessor_ = before->getObject();
    node->index_ = nullptr;
  } else {
    // The link may hold the last reference to its object, which must outlive the removal.
    const Ref<KlObject> held = link;
    oldNode->removeLink(index);
    node->addLink(before->getObject(), link);
  }
  dropUnlinked(oldBefore, oldNode);
  return 0;
}

}  // namespace foundation
