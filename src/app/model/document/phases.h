#pragma once

#include <vector>

namespace app {

class RyLogicNode;
class RyMultiProject;

// The parents in the outline that is on, with their tasks, also those that a filter hides.
class Phases {
 public:
  explicit Phases(const RyMultiProject& project);

  bool isOutlineOn() const { return isOutlineOn_; }
  // Whether they still are the same, with the same tasks.
  bool areCurrent() const;
  bool contains(const RyLogicNode& node) const;
  // At any depth, without the phases among them: these have no dates of their own.
  std::vector<RyLogicNode*> tasksBelow(const RyLogicNode& phase) const;
  // The node, and all phases in which it stands.
  void addWithPhases(RyLogicNode& node, std::vector<RyLogicNode*>& nodes) const;
  // Whether the node is the phase, or stands below it.
  bool isWithin(const RyLogicNode& node, const RyLogicNode& phase) const;

 private:
  const RyMultiProject& project_;
  const bool isOutlineOn_;
  const unsigned shape_;  // of the outline
};

}  // namespace app
