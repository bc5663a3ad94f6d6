/*
 * Passes a parent's new structure code on to the nodes below it. The codes that nodes had before
 * are taken from the placement and compared with the present ones, then one walk rewrites the
 * children's codes and a second one renews those kept by the groups. It does so only where codes
 * tell the places.
 */
#include "app/grouping/operations/outline_codes.h"

#include <unordered_set>

#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/structure_numbering.h"
#include "app/settings/parameters.h"

namespace app {

void letChildrenFollowCodes(RyGroupHandler& groups) {
  GroupTree& tree = groups.tree();
  HierarchyPlacement& placement = tree.project().getLogicModule().hierarchy();
  const auto codeOf = [&](const RyLogicNode* node) { return groups.getGroupStringForDCUser(node); };
  HierarchyPlacement::FormerCodes given = placement.takeFormerCodes();
  // A node that went from 2 to 5 and back to 2 has not changed in the end.
  std::erase_if(given, [&](const auto& each) { return each.second == codeOf(each.first); });
  const StructureType type = tree.project().getParameterData().getStructureType();
  if (given.empty() || !tree.root() || type != StructureType::hierarchy) return;
  std::unordered_set<Text> taken;
  for (const auto& [node, former] : given) taken.insert(codeOf(node));

  StructureNumbering numbering(tree.project(), nullptr);
  groups.change([&] {
    walkBelow(*tree.root(), [&](GroupEntry& entry) {
      const Text& former = entry.holder->getCode();
      const Text code = codeOf(entry.node);
      // Every code starts with an empty one, so an empty former code has to be ruled out before
      // the comparison.
      const bool stays = former.empty() || taken.contains(former) || given.contains(entry.node);
      if (stays || !code.starts_with(former)) return;
      // When a parent went from 2 to 5, its child 2.1 keeps the rest, ".1", and becomes 5.1.
      Text present = codeOf(entry.holder->getNode()) + code.substr(former.size());
      if (present == code) return;
      numbering.writeStructureCode(*entry.node, std::move(present));
      tree.touch(entry);
    });
    // A walk of its own, since the first one reads the groups' codes as the former ones of the
    // parents. Renewed earlier, they would no longer match the start of the children's codes.
    walkBelow(*tree.root(), [&](GroupEntry& entry) {
      if (entry.subgroup) tree.setCode(*entry.subgroup, codeOf(entry.node));
    });
  });
}

}  // namespace app
