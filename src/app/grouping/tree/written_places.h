#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"

namespace app {

class PlaceFields;
class RyLogicNode;

// The nodes of an outline whose records have got other places, while the outline is still to
// follow: at the end of a run of changes (outline_records.h), or once the application has agreed to
// a drag. Until then nobody else writes there, and codes name the nodes that had them. So what told
// its place before, the first time, is kept with each; a new node has had none.
class WrittenPlaces {
 public:
  void note(RyLogicNode& node, std::optional<Text> former);
  bool has(const RyLogicNode& node) const;
  bool hasOthersThan(const RyLogicNode* node) const { return known_.size() > known_.count(node); }
  std::optional<Text> formerOf(const RyLogicNode& node) const;
  void forget(const RyLogicNode& node) { known_.erase(&node); }
  // Those whose records tell this place now. A change costs the same among any number of others.
  std::vector<RyLogicNode*> nodesTelling(const Text& place, const PlaceFields& fields);

  using Formers = std::unordered_map<RyLogicNode*, std::optional<Text>>;
  Formers takeAll();

 private:
  struct Written {
    Watched<RyLogicNode> node;  // another one may come to its address
    std::optional<Text> former;
  };
  std::unordered_map<const RyLogicNode*, Written> known_;
  // By what they told when that was last asked for, and those that were written since.
  std::unordered_map<Text, std::vector<Watched<RyLogicNode>>> byPlace_;
  std::vector<Watched<RyLogicNode>> unread_;
};

}  // namespace app
