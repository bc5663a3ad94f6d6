#pragma once

#include <type_traits>
#include <vector>

#include "app/grouping/group.h"

// Walks in display order, each group before its entries. None of them recurses, since the data
// decide how deep a tree is. The tree keeps its shape during a walk; to change it, collect first.
namespace app {

template <class Visit>
bool goesInside(Visit& visit, GroupEntry& entry) {
  if constexpr (std::is_void_v<decltype(visit(entry))>) {
    visit(entry);
    return true;
  } else {
    return visit(entry);
  }
}

// Visits `top` and all below it. A visitor that answers false is spared the entry's contents.
template <class Visit>
void walkFrom(GroupEntry& top, Visit&& visit) {
  for (GroupEntry* entry = &top;;) {
    const bool hasContents = goesInside(visit, *entry) && entry->subgroup;
    GroupEntry* next = hasContents ? entry->subgroup->entries().first() : nullptr;
    while (!next) {
      if (entry == &top) return;
      next = entry->next();
      if (!next) entry = entry->holder->entry();
    }
    entry = next;
  }
}

// The same for all that a group holds.
template <class Visit>
void walkBelow(const RyBarGroup& group, Visit&& visit) {
  for (GroupEntry& entry : group.entries()) walkFrom(entry, visit);
}

// As a filter shows it: without the entries that it hides, whose contents stand in their place.
template <class Visit>
void walkShownBelow(const RyBarGroup& group, Visit&& visit) {
  walkBelow(group, [&](GroupEntry& entry) { return entry.isHidden || goesInside(visit, entry); });
}

inline std::vector<GroupEntry*> collectFrom(GroupEntry& top) {
  std::vector<GroupEntry*> entries;
  walkFrom(top, [&](GroupEntry& entry) { entries.push_back(&entry); });
  return entries;
}

}  // namespace app
