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
  using Tasks = std::vector<Task*>;
  Tasks tasksOf(RyNode& node) const;
  void joinDirectly(const Link& link, const Tasks& before, const Tasks& after);
  // The milestone tells of `phase` where its tasks are waited for.
  void joinByMilestone(const Link& link, const Tasks& before, const Tasks& after, RyNode& phase);

  const Context& context_;
  Problem& problem_;
};

}  // namespace app::RyResourceScheduler
