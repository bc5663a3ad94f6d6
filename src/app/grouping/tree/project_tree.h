#pragma once

// The engine's project has a tree of its own, from which the structure codes are read. In a
// hierarchy it mirrors the groups.
namespace wrapper {
class GfProject;
}

namespace app {

class GroupEntry;

// Both concern the entry's node and all nodes below it.
void enterIntoProjectTree(wrapper::GfProject& project, GroupEntry& top);
void cutFromProjectTree(wrapper::GfProject& project, GroupEntry& top);

}  // namespace app
