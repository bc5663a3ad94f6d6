/*
 * Keeps objects as nodes of a directed graph and answers questions about their neighbours, depth,
 * starts and ends. A node is found through byObject_ by the hash of its object, while nodes_ owns
 * the nodes in order of entry, with null gaps where some were dropped; takeIn and dropNode keep
 * the two in step. Subclasses decide what a node and a link are; the code here lists successors
 * and walks along them. Loading has two stages: fields reads the nodes, reorganize checks and
 * enters them.
 */
#include "foundation/logic/structure.h"

#include <algorithm>
#include <unordered_set>

#include "foundation/logic/neighbour_list.h"

namespace foundation {

KlLogicNode* KlLogicNode::getSuc(int index) const {
  return successors_ ? static_cast<KlLogicNode*>(successors_->at(index)) : nullptr;
}

// Tries the last answer and its two neighbours first, which suits calls that go through the list
// step by step. lastIndex_ is just a hint: it may be out of date or lead outside the list, so each
// guess is compared with the node.
int KlLogicNode::indexOfSuc(const KlLogicNode* node) const {
  for (const int index : {lastIndex_, lastIndex_ + 1, lastIndex_ - 1}) {
    if (node && getSuc(index) == node) return lastIndex_ = index;
  }
  for (int index = 0; index < getNumSuc(); ++index) {
    if (getSuc(index) == node) return lastIndex_ = index;
  }
  return -1;
}

std::vector<KlObject*> KlLogicNode::distinctPredecessors() const {
  std::vector<KlObject*> predecessors = getPreObjs();
  Nodes seen;
  std::erase_if(predecessors, [&](const KlObject* pre) { return !seen.insert(pre).second; });
  return predecessors;
}

KlObject* KlLogicNode::getPreObj(int index) const {
  const std::vector<KlObject*> predecessors = distinctPredecessors();
  // The cast turns a negative index into a huge one, so one comparison covers both ends.
  return static_cast<std::size_t>(index) < predecessors.size() ? predecessors[index] : nullptr;
}

void KlLogicNode::fields(Fields& f) {
  f.required(object_);
  neighbourFields<KlLogicNode>(f, successors_);
}

// Each successor must be one of the nodes loaded with this one; getSuc casts without a check.
bool KlLogicNode::isSound(const Nodes& nodes) const {
  for (int i = 0; i < getNumSuc(); ++i) {
    if (!nodes.contains(successors_->at(i))) return false;
  }
  return true;
}

// Nodes hold each other, in circles perhaps. Those of a file that could not be loaded may be
// others.
KlLogicStructure::~KlLogicStructure() {
  // loadedNodes_ is still set when reorganize did not finish; its entries are unchecked and may
  // yield null.
  for (KlLogicNode* node : loadedNodes_ ? checkedNodes(*loadedNodes_) : allNodes()) {
    if (node) node->forgetNeighbours();
  }
}

// Gives one place per entry, null where there is no node or the node holds another object than its
// key. So reorganize notices a bad entry and the destructor passes it over.
std::vector<KlLogicNode*> KlLogicStructure::checkedNodes(KlSet& entries) {
  std::vector<KlLogicNode*> nodes;
  for (const Ref<KlObject>& member : entries.members()) {
    const auto* entry = dynamic_cast<const KlObjectKeyAssociation*>(member.get());
    auto* const node = entry ? dynamic_cast<KlLogicNode*>(entry->getValue()) : nullptr;
    nodes.push_back(node && node->getObject() == entry->getKey() ? node : nullptr);
  }
  return nodes;
}

std::vector<KlLogicNode*> KlLogicStructure::allNodes() const {
  std::vector<KlLogicNode*> nodes;
  nodes.reserve(byObject_.size());
  for (const Ref<KlLogicNode>& node : nodes_) {
    if (node) nodes.push_back(node.get());
  }
  return nodes;
}

// Equal objects share a node, so the object of the node found may be another one than the object
// asked for.
KlLogicNode* KlLogicStructure::findNode(const KlObject* object) const {
  if (!object) return nullptr;
  return byObject_.find(object->hash(), [object](const KlLogicNode& node) {
    return node.getObject()->isEqual(object);
  });
}

KlObject* KlLogicStructure::getSucObjAt(const KlObject* object, int index) const {
  const KlLogicNode* const node = findNode(object);
  const KlLogicNode* const successor = node ? node->getSuc(index) : nullptr;
  return successor ? successor->getObject() : nullptr;
}

int KlLogicStructure::getNumSuc(const KlObject* object) const {
  const KlLogicNode* const node = findNode(object);
  return node ? node->getNumSuc() : 0;
}

int KlLogicStructure::indexOfSuc(const KlObject* object, const KlObject* successor) const {
  const KlLogicNode* const node = findNode(object);
  return node ? node->indexOfSuc(findNode(successor)) : -1;
}

void KlLogicStructure::getSucNodes(const KlObject* object, KlCollection& objects) const {
  const KlLogicNode* const node = findNode(object);
  for (int i = 0; node && i < node->getNumSuc(); ++i) objects.add(node->getSuc(i)->getObject());
}

void KlLogicStructure::getPreNodes(const KlObject* object, KlCollection& objects) const {
  const KlLogicNode* const node = findNode(object);
  if (!node) return;
  for (KlObject* const predecessor : node->getPreObjs()) objects.add(predecessor);
}

KlObject* KlLogicStructure::getPreObj(const KlObject* object, int index) const {
  const KlLogicNode* const node = findNode(object);
  return node ? node->getPreObj(index) : nullptr;
}

int KlLogicStructure::getNumPre(const KlObject* object) const {
  const KlLogicNode* const node = findNode(object);
  return node ? node->getNumPre() : 0;
}

// Counts among the successors of the first predecessor: with A, B, C there, step 1 from B gives C
// and from C null. An object without a predecessor has no siblings.
KlObject* KlLogicStructure::getSibling(const KlObject* object, int step) const {
  const KlObject* const predecessor = getPreObj(object, 0);
  const int index = indexOfSuc(predecessor, object);
  return index < 0 ? nullptr : getSucObjAt(predecessor, index + step);
}

// Repeats the step until it leads nowhere or back to an object already met. Going from A to B to C
// and back to A, it answers C; where no step is possible, the object itself.
KlObject* KlLogicStructure::getLeaf(KlObject* object, Step step) const {
  if (!findNode(object)) return nullptr;
  std::unordered_set<const KlObject*> way;
  for (KlObject* next = object; next && way.insert(next).second; next = (this->*step)(next)) {
    object = next;
  }
  return object;
}

// A link met on the way down. The successors of the object where the way starts are on level 1.
struct KlLogicStructure::Link {
  const KlLogicNode& node;
  const KlLogicNode& successor;
  int level;
  bool closesCircle;  // the successor is on the way that led here
};

// Goes depth first over all that follows an object. visit(link) answers whether to go on with what
// follows the successor; a circle is not gone through again.
template <class Visit>
void KlLogicStructure::walkDown(const KlObject* object, Visit visit) const {
  struct Place {
    const KlLogicNode* node;
    int next;
  };
  // Kept here and not in recursive calls, so long chains do not use up the call stack.
  std::vector<Place> way;
  std::unordered_set<const KlLogicNode*> onWay;
  const auto enter = [&](const KlLogicNode* node) {
    way.push_back({node, 0});
    onWay.insert(node);
  };
  if (const KlLogicNode* const top = findNode(object)) enter(top);
  while (!way.empty()) {
    const KlLogicNode* const node = way.back().node;
    const KlLogicNode* const successor = node->getSuc(way.back().next++);
    if (!successor) {
      way.pop_back();
      onWay.erase(node);
      continue;
    }
    const bool closesCircle = onWay.contains(successor);
    const int level = static_cast<int>(way.size());
    if (visit(Link{*node, *successor, level, closesCircle}) && !closesCircle) enter(successor);
  }
}

// An object is added once for each way to it: with B and C below A, and D below both, the order is
// A, B, D, C, D.
void KlLogicStructure::getSubtreeNodes(KlObject* object, KlCollection& objects) const {
  objects.add(object);
  walkDown(object, [&](const Link& link) {
    if (!link.closesCircle) objects.add(link.successor.getObject());
    return true;
  });
}

// maximum is only raised, so one variable can serve several calls. From level 1, A over B over C
// gives 3; a link that closes a circle adds nothing.
void KlLogicStructure::getMaxDepth(const KlObject* object, int level, int& maximum) const {
  maximum = std::max(maximum, level);
  walkDown(object, [&](const Link& link) {
    if (!link.closesCircle) maximum = std::max(maximum, level + link.level);
    return true;
  });
}

// Collects the ends that a search over `getNeighbours(object)` meets, the last neighbour first.
template <class GetNeighbours>
static void searchEnds(KlObject* object, KlCollection& ends, GetNeighbours getNeighbours) {
  // An object without neighbours is its own end; a circle that nothing leads out of has none.
  std::vector<KlObject*> open{object};
  std::unordered_set<const KlObject*> seen;
  while (!open.empty()) {
    KlObject* const next = open.back();
    open.pop_back();
    if (!seen.insert(next).second) continue;
    const std::vector<KlObject*> neighbours = getNeighbours(next);
    if (neighbours.empty()) ends.add(next);
    open.insert(open.end(), neighbours.begin(), neighbours.end());
  }
}

void KlLogicStructure::getStartNodes(KlObject* object, KlCollection& objects) const {
  if (!object) {
    for (const KlLogicNode* node : allNodes()) {
      if (node->getNumPre() == 0) objects.add(node->getObject());
    }
    return;
  }
  searchEnds(object, objects, [this](const KlObject* next) {
    const KlLogicNode* const node = findNode(next);
    return node ? node->getPreObjs() : std::vector<KlObject*>();
  });
}

void KlLogicStructure::getEndNodes(KlObject* object, KlCollection& objects) const {
  if (!object) {
    for (const KlLogicNode* node : allNodes()) {
      if (node->getNumSuc() == 0) objects.add(node->getObject());
    }
    return;
  }
  searchEnds(object, objects, [this](const KlObject* next) {
    std::vector<KlObject*> successors;
    // Put in backwards, as the search takes the last one first; the first successor is then
    // followed first.
    for (int i = getNumSuc(next) - 1; i >= 0; --i) successors.push_back(getSucObjAt(next, i));
    return successors;
  });
}

int KlLogicStructure::addNode(KlObject* object) {
  if (!object || findNode(object)) return -1;
  enterNode(object);
  return 0;
}

KlLogicNode* KlLogicStructure::enterNode(KlObject* object) {
  const Ref<KlLogicNode> node = newNode(object);
  takeIn(*node);
  return node.get();
}

void KlLogicStructure::takeIn(KlLogicNode& node) {
  byObject_.makeRoom();
  node.place_ = static_cast<int>(nodes_.size());
  nodes_.emplace_back(&node);
  byObject_.add(node);
}

void KlLogicStructure::dropNode(const KlLogicNode* node) {
  byObject_.remove(*node);
  // Leaves a gap instead of moving the later nodes, whose place_ would no longer be right.
  const Ref<KlLogicNode> gone = std::exchange(nodes_[node->place_], nullptr);  // may end with this
  // Closing gaps renumbers all nodes, so it waits until the gaps outweigh them: of 300 nodes, the
  // 159th drop leaves 141, and 300 exceeds 298.
  if (nodes_.size() > 2 * byObject_.size() + 16) closeGaps();
}

void KlLogicStructure::closeGaps() {
  std::erase(nodes_, nullptr);
  for (std::size_t place = 0; place < nodes_.size(); ++place) {
    nodes_[place]->place_ = static_cast<int>(place);
  }
}

void KlLogicStructure::insertSuc(KlLogicNode* node, int index, KlLogicNode* successor) {
  if (!node->successors_) node->successors_ = make<KlOrdCltn>();
  if (index == node->getNumSuc()) {
    node->successors_->add(successor);
  } else {
    node->successors_->addAfter(index - 1, successor);
  }
}

// Does nothing for a node that is not listed, which callers with repeated predecessors rely on. An
// emptied list becomes null, as for a node that never had one.
void KlLogicStructure::removeSuc(KlLogicNode* node, const KlLogicNode* successor) {
  const int index = node->indexOfSuc(successor);
  if (index < 0) return;
  node->successors_->removeIndex(index);
  if (node->successors_->isEmpty()) node->successors_ = nullptr;
}

int KlLogicStructure::moveLinkObj(KlObject* oldPredecessor, KlObject* newPredecessor,
                                  KlObject* oldSuccessor, KlObject* newSuccessor, KlObject* link) {
  if (removeLinkObj(oldPredecessor, oldSuccessor, link) != 0) return -1;
  return addLink(newPredecessor, newSuccessor, link);
}

void KlLogicStructure::removeNodes(KlCollection& objects) {
  for (const Ref<KlObject>& object : objects.members()) removeNodeObj(object.get());
}

void KlLogicStructure::removeNodesOf(const KlLogicStructure& other) {
  // The references are gathered first, as other may be this structure, whose nodes go meanwhile.
  std::vector<Ref<KlObject>> objects;
  for (const KlLogicNode* node : other.allNodes()) objects.emplace_back(node->getObject());
  for (const Ref<KlObject>& object : objects) removeNodeObj(object.get());
}

// The objects are shared, not copied. All nodes go in before the first link, as a link needs both
// its ends.
void KlLogicStructure::copyTo(KlLogicStructure& target) const {
  if (&target == this) return;
  const std::vector<KlLogicNode*> nodes = allNodes();
  for (const KlLogicNode* node : nodes) target.addNode(node->getObject());
  for (const KlLogicNode* node : nodes) {
    for (int i = 0; i < node->getNumSuc(); ++i) {
      const KlLogicNode* const successor = node->getSuc(i);
      for (KlObject* link : linkObjects(*node, *successor)) {
        target.addLink(node->getObject(), successor->getObject(), link);
      }
    }
  }
}

void KlLogicStructure::addSubtreeOf(const KlObject* object, const KlLogicStructure& source) {
  if (&source == this) return;
  std::unordered_set<const KlLogicNode*> added;
  source.walkDown(object, [&](const Link& link) {
    // The first link brings the node of the successor with it; further ones between the same two
    // only need addLink.
    auto add = &KlLogicStructure::addSuc;
    for (KlObject* linkObject : source.linkObjects(link.node, link.successor)) {
      (this->*add)(link.node.getObject(), link.successor.getObject(), linkObject);
      add = &KlLogicStructure::addLink;
    }
    // Goes below a successor only the first time; otherwise the links there would be added once
    // for each way to it.
    return added.insert(&link.successor).second;
  });
}

void KlLogicStructure::copySubtreeTo(KlObject* object, KlLogicStructure& target) const {
  // addSuc of a KlNet refuses a predecessor without a node, so the top has to be there first.
  if (target.isEmpty()) target.addNode(object);
  target.addSubtreeOf(object, *this);
}

void KlLogicStructure::fields(Fields& f) {
  if (!f.loading()) {
    Ref<KlObjectKeyOrdDictionary> dictionary = make<KlObjectKeyOrdDictionary>();
    for (KlLogicNode* node : allNodes()) dictionary->addKey(node->getObject(), node);
    f.required(dictionary);
    return;
  }
  // Held apart until reorganize has checked them; nodes_ and byObject_ do not know them before.
  f.required(loadedNodes_);
  f.archive().addToReorganize(this, Archive::setsFirst);
}

void KlLogicStructure::reorganize() {
  // Made just to learn the class, which must match exactly because subclasses cast their nodes to
  // it.
  const ClassId nodeClass = newNode(nullptr)->isA();
  const std::vector<KlLogicNode*> nodes = checkedNodes(*loadedNodes_);
  const KlLogicNode::Nodes all(nodes.begin(), nodes.end());
  // All entries are checked before the first is entered, and isSound needs the full set of nodes
  // to compare with.
  for (const KlLogicNode* node : nodes) {
    if (!node || node->isA() != nodeClass || !node->isSound(all)) {
      fail(Result::corruptedArchive, this, "KlLogicStructure::readFrom: corrupted input stream !");
    }
  }
  for (KlLogicNode* node : nodes) {
    if (!findNode(node->getObject())) takeIn(*node);
  }
  // From here on the destructor goes by nodes_.
  loadedNodes_ = nullptr;
}

}  // namespace foundation
