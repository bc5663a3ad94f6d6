#include "app/grouping/tree/display_order.h"

#include <algorithm>
#include <iterator>
#include <tuple>
#include <unordered_map>

#include "app/grouping/group.h"

namespace app {
namespace {

// One of the entries in question, or a group on the way down to some.
struct Step {
  GroupEntry* entry;
  int index;
  bool leadsInside;
};

}  // namespace

std::vector<GroupEntry*> inDisplayOrder(std::span<GroupEntry* const> entries) {
  std::unordered_map<const GroupEntry*, std::vector<Step>> stepsIn;  // null is the root
  for (GroupEntry* entry : entries) {
    for (bool leadsInside = false; entry; leadsInside = true) {
      GroupEntry* const above = entry->holder->entry();
      const auto [steps, isNew] = stepsIn.try_emplace(above);
      steps->second.push_back({entry, entry->index(), leadsInside});
      entry = isNew ? above : nullptr;
    }
  }

  std::vector<GroupEntry*> ordered;
  std::vector<Step> ahead;  // the next one is the last
  const auto enter = [&](const GroupEntry* group) {
    std::vector<Step>& steps = stepsIn[group];
    std::ranges::sort(steps, std::greater{},
                      [](const Step& step) { return std::tuple(step.index, step.leadsInside); });
    std::ranges::copy(steps, std::back_inserter(ahead));
  };
  for (enter(nullptr); !ahead.empty();) {
    const Step step = ahead.back();
    ahead.pop_back();
    step.leadsInside ? enter(step.entry) : ordered.push_back(step.entry);
  }
  return ordered;
}

}  // namespace app
