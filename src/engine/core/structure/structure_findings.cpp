/*
 * Works out cycles, redundant links and levels from a fresh NodeLevels each time, and keeps
 * results as handles for a caller who walks through them. The two link searches filter the
 * structure's own list instead of returning what the search finds, which gives the results the
 * order of that list. The level walk needs find first and then one step for each level.
 */
#include "engine/core/structure/structure_findings.h"

#include <unordered_set>

#include "engine/core/data/collections.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/node_levels.h"
#include "engine/core/structure/structure.h"

namespace engine {
namespace {

template <class Item>
std::vector<Handle> handlesOfItems(const std::vector<Item*>& items) {
  std::vector<Handle> handles;
  for (const Item* item : items) handles.push_back(item->getHandle());
  return handles;
}

}  // namespace

LinkList linksCausingCycles(const YcStructure& structure) {
  const NodeLevels levels(structure.graph());
  LinkList links = structure.getLinks();
  std::erase_if(links, [&](const YcProjectLink* link) { return !levels.leadsBack(*link); });
  return links;
}

LinkList redundantLinks(const YcStructure& structure, bool alsoCausingCycles) {
  const NodeLevels levels(structure.graph());
  const LinkList found = redundantLinksOf(structure.graph(), levels);
  // The search yields links node by node. The set allows a quick lookup while the list below keeps
  // the order of the structure.
  const std::unordered_set<const YcProjectLink*> redundant(found.begin(), found.end());
  LinkList links = structure.getLinks();
  std::erase_if(links, [&](const YcProjectLink* link) {
    // No link qualifies on both grounds, because redundantLinksOf skips the links that lead back.
    return !redundant.contains(link) && !(alsoCausingCycles && levels.leadsBack(*link));
  });
  return links;
}

void FoundLinks::keep(const LinkList& links) {
  handles_ = handlesOfItems(links);
  // A new result starts a new walk, as the old place could lie anywhere in it.
  walked_ = 0;
}

int FoundLevels::find(const YcStructure& structure, bool backwards) {
  const NodeLevels levels(structure.graph(), backwards);
  ahead_.clear();
  for (const NodeList& level : levels.all()) ahead_.push_back(handlesOfItems(level));
  // The empty list at the end makes one more step clear the collection. With 3 levels the fourth
  // step leaves it empty, and from the fifth on step returns before it touches it.
  ahead_.emplace_back();
  return static_cast<int>(levels.all().size());
}

void FoundLevels::step(const YcStructure& structure, YcUserCltn& nodes) {
  if (ahead_.empty()) return;
  nodes.clear();
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(*structure.getSystem(), ahead_.front())) {
    // A node may have left the structure since find, and is then passed over.
    if (structure.graph().contains(node)) nodes.add(node.getHandle());
  }
  ahead_.pop_front();
}

}  // namespace engine
