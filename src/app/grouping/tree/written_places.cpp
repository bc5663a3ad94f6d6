#include "app/grouping/tree/written_places.h"

#include <utility>

#include "app/grouping/rows/logic_node.h"

namespace app {

void WrittenPlaces::note(RyLogicNode& node, std::optional<Text> former) {
  Written& written = known_[&node];
  if (!written.node.get()) written = {&node, std::move(former)};
}

bool WrittenPlaces::has(const RyLogicNode& node) const {
  const auto found = known_.find(&node);
  return found != known_.end() && found->second.node.get();
}

std::optional<Text> WrittenPlaces::formerOf(const RyLogicNode& node) const {
  return has(node) ? known_.at(&node).former : std::nullopt;
}

std::vector<RyLogicNode*> WrittenPlaces::nodes() const {
  std::vector<RyLogicNode*> nodes;
  for (const auto& [address, written] : known_)
    if (written.node.get()) nodes.push_back(written.node.get());
  return nodes;
}

WrittenPlaces::Formers WrittenPlaces::takeAll() {
  Formers formers;
  for (auto& [address, written] : std::exchange(known_, {}))
    if (written.node.get()) formers.emplace(written.node.get(), std::move(written.former));
  return formers;
}

}  // namespace app
