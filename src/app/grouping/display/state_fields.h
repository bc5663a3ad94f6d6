#pragma once

// A group tells its state in the additional fields of its nodes, where filters, table columns and
// maps can read it.
namespace wrapper {
class GfDCUser;
}

namespace app {

class GroupEntry;
class GroupTree;
class RyBarGroup;

// Of a member, or of a group node and its summary node.
void writeStateFields(const GroupTree& tree, const GroupEntry& entry);
// For a node that leaves the tree.
void clearStateFields(const wrapper::GfDCUser& node);

// Whether the group's entries carry their indexes.
bool numbersItsEntries(const GroupTree& tree, const RyBarGroup& group);

}  // namespace app
