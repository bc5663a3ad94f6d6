#include "app/grouping/tree/project_tree.h"

#include <ranges>

#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/walk.h"
#include "wrapper/project.h"

namespace app {

void enterIntoProjectTree(GfProject& project, GroupEntry& top) {
  const QuietErrors quiet(*project.getClient());
  walkFrom(top, [&](GroupEntry& entry) {
    const GroupEntry* const previous = entry.previous();
    const TreePlace place = previous ? TreePlace::after : TreePlace::firstChild;
    const GfNode* const reference = previous ? previous->node : entry.holder->getNode();
    // A node that has been in the tree before waits on a clipboard.
    if (project.insertNode(*entry.node, place, reference) == Result::nodeInTreeAlready) {
      project.pasteNodes(*entry.node, place, reference);
    }
  });
}

void cutFromProjectTree(GfProject& project, GroupEntry& top) {
  // Children first, or they would move up into their parent's place before they go.
  const std::vector<GroupEntry*> entries = collectFrom(top);
  for (const GroupEntry* entry : entries | std::views::reverse) project.cutNodes(*entry->node);
}

}  // namespace app
