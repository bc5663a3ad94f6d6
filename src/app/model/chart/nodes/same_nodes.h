#pragma once

#include <unordered_map>

namespace app {

class RyLogicNode;

// When a chart is opened anew with its records, each part takes over from the one that it replaces
// what no configuration keeps: that is what its `takeOver` does. This tells which of the new nodes
// stands for which of the former ones; null for one without.
class SameNodes {
 public:
  // Both in the order of their records.
  template <class Nodes>
  SameNodes(const Nodes& former, const Nodes& opened) {
    auto same = opened.begin();
    for (const RyLogicNode* node : former) {
      if (same == opened.end()) break;
      nodes_.emplace(node, *same++);
    }
  }

  RyLogicNode* operator[](const RyLogicNode* former) const {
    const auto found = nodes_.find(former);
    return found == nodes_.end() ? nullptr : found->second;
  }

 private:
  std::unordered_map<const RyLogicNode*, RyLogicNode*> nodes_;
};

}  // namespace app
