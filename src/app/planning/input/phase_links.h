#pragma once

#include "app/planning/context.h"
#include "app/planning/problem.h"

namespace app::RyResourceScheduler {

// Lets the tasks of phases wait for each other, as the links of the phases say. Each link would
// join all tasks of one phase with all of the other: where both have several, a milestone without a
// record stands between them.
class PhaseLinks {
 public:
  PhaseLinks(const Context& context, Problem& problem) : context_(context), problem_(problem) {}

  // Adds copies of the link between the tasks of two nodes, which may be tasks themselves. A link
  // between a phase and its own tasks binds nothing.
  void add(const Link& link, RyNode& from, RyNode& to);

 private:
  std::vector<Task*> tasksOf(RyNode& node) const;
  void joinAll(const Link& link, const std::vector<Task*>& before, const std::vector<Task*>& after);
  void addLink(const Link& link, Task& predecessor, Task& successor);
  Task& addMilestone(double priority);

  const Context& context_;
  Problem& problem_;
};

}  // namespace app::RyResourceScheduler
