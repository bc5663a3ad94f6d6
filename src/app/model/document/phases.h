#pragma once

#include <unordered_map>
#include <vector>

namespace app {

class RyLogicNode;
class RyMultiProject;

// The parents in the outline that is on, with their tasks, also those that a filter hides: what is
// scheduled doesn't depend on what is shown. It lasts as long as the outline stays as it is.
class Phases {
 public:
  explicit Phases(RyMultiProject& project);  // O(n); O(n log n) while a filter is on

  bool contains(const RyLogicNode& node) const { return children_.contains(&node); }
  // At any depth, without the phases among them: these have no dates of their own.
  std::vector<RyLogicNode*> tasksBelow(const RyLogicNode& phase) const;
  // Whether the node is the phase, or stands below it.
  bool isWithin(const RyLogicNode& node, const RyLogicNode& phase) const;

 private:
  std::unordered_map<const RyLogicNode*, const RyLogicNode*> parents_;
  std::unordered_map<const RyLogicNode*, std::vector<RyLogicNode*>> children_;
};

}  // namespace app
