#pragma once

#include <span>
#include <vector>

#include "app/engine_names.h"

namespace app {

class GroupEntry;

// The same entries of a tree from the top down, each group before its entries. What is folded or
// hidden stands where it would show. Costs O(log n) for each of them and for each group above them.
std::vector<GroupEntry*> inDisplayOrder(std::span<GroupEntry* const> entries);

}  // namespace app
