/*
 * Remembers which nodes were written and what told their place before the first writing, until
 * takeAll() hands that over. Noted nodes wait in unread_ until nodesTelling() files them under the
 * place they tell then. As that may change later, it checks each hit again.
 */
#include "app/grouping/tree/written_places.h"

#include <utility>

#include "app/grouping/rows/logic_node.h"
#include "app/model/records/place_fields.h"

namespace app {

void WrittenPlaces::note(RyLogicNode& node, std::optional<Text> former) {
  // takeAll() and forget() touch only known_, so the leftovers of the last run are cleared here.
  if (known_.empty()) {
    byPlace_.clear();
    unread_.clear();
  }
  Written& written = known_[&node];
  // Later notes leave the first former place alone, unless the entry belongs to a node that has
  // gone.
  if (!written.node.get()) written = {&node, std::move(former)};
  unread_.emplace_back(&node);
}

bool WrittenPlaces::has(const RyLogicNode& node) const {
  const auto found = known_.find(&node);
  return found != known_.end() && found->second.node.get();
}

std::optional<Text> WrittenPlaces::formerOf(const RyLogicNode& node) const {
  return has(node) ? known_.at(&node).former : std::nullopt;
}

std::vector<RyLogicNode*> WrittenPlaces::nodesTelling(const Text& place,
                                                      const PlaceFields& fields) {
  for (const Watched<RyLogicNode>& node : std::exchange(unread_, {}))
    if (node.get()) byPlace_[fields.read(*node.get())].push_back(node);
  std::vector<RyLogicNode*> nodes;
  const auto found = byPlace_.find(place);
  if (found == byPlace_.end()) return nodes;
  for (const Watched<RyLogicNode>& node : found->second)
    if (node.get() && has(*node.get()) && fields.read(*node.get()) == place)
      nodes.push_back(node.get());
  return nodes;
}

WrittenPlaces::Formers WrittenPlaces::takeAll() {
  Formers formers;
  for (auto& [address, written] : std::exchange(known_, {}))
    if (written.node.get()) formers.emplace(written.node.get(), std::move(written.former));
  return formers;
}

}  // namespace app
