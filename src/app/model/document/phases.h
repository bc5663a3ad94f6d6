#pragma once

#include <cstdint>
#include <vector>

namespace app {

class RyLogicNode;
class RyMultiProject;

// The dates between which something has to lie; 0 is none.
struct DateLimits {
  uint32_t start = 0;
  uint32_t end = 0;

  void narrow(DateLimits other);
};

// The parents in the outline that is on, with their tasks, also those that a filter hides.
//
// A phase begins with its first task and ends with its last. So its links and its limits hold for
// each of them, and what has happened is told by them alone: both schedulers plan tasks only.
class Phases {
 public:
  explicit Phases(const RyMultiProject& project);

  // Whether they still are the same, with the same tasks but for those that are new or gone.
  bool areCurrent() const;
  bool contains(const RyLogicNode& node) const;
  // The node, and all tasks and phases below it.
  std::vector<RyLogicNode*> allIn(RyLogicNode& node) const;
  // The innermost phase around a node; null when it stands in none.
  RyLogicNode* phaseOf(const RyLogicNode& node) const;
  // Whether a link between them binds any tasks: one between a phase and what it holds doesn't.
  bool canBeLinked(const RyLogicNode& from, const RyLogicNode& to) const {
    return !isWithin(from, to) && !isWithin(to, from);
  }
  // What `limitsOf` tells of a task and of each phase around it, together.
  template <class LimitsOf>
  DateLimits limit(const RyLogicNode& task, LimitsOf limitsOf) const {
    DateLimits limits;
    for (const RyLogicNode* node = &task; node; node = phaseOf(*node))
      limits.narrow(limitsOf(*node));
    return limits;
  }

 private:
  bool isWithin(const RyLogicNode& node, const RyLogicNode& phase) const;

  const RyMultiProject& project_;
  const unsigned shape_;  // of the outline; 0 while it is off or has no phases
};

}  // namespace app
