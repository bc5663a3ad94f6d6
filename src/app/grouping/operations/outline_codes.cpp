#include "app/grouping/operations/outline_codes.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "app/data/structure_code.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/structure_numbering.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// What becomes of a code.
struct NewCode {
  Text own;    // of a node that has it
  Text below;  // at the beginning of the codes below it
};
using NewCodes = std::unordered_map<Text, NewCode>;

Text codeOf(const RyGroupHandler& groups, const RyLogicNode& node) {
  return groups.getGroupStringForDCUser(&node);
}

TextView delimitersOf(const RyGroupHandler& groups) {
  return groups.tree().project().getParameterData().getStructureCodeDelimiters();
}

Text findNewCode(const NewCodes& changes, TextView delimiters, const Text& code) {
  if (const auto change = changes.find(code); change != changes.end()) return change->second.own;
  for (const TextView parent : parentCodesOf(delimiters, code)) {
    const auto change = changes.find(Text(parent));
    if (change != changes.end()) return change->second.below + code.substr(parent.size());
  }
  return code;
}

// Those whose codes have come from outside keep them. True when a code has changed.
template <class IsGiven>
bool writeNewCodes(RyGroupHandler& groups, const NewCodes& changes, IsGiven isGiven) {
  GroupTree& tree = groups.tree();
  StructureNumbering numbering(tree.project(), nullptr);
  bool hasChanged = false;
  groups.change([&] {
    for (RyLogicNode* const node : groups.getChart().nodes().getAllNodes()) {
      GroupEntry* const entry = tree.entryOf(node);
      const Text code = codeOf(groups, *node);
      Text present = isGiven(node) ? code : findNewCode(changes, delimitersOf(groups), code);
      if (present != code) {
        hasChanged = true;
        numbering.writeStructureCode(*node, present);
        if (entry) tree.project().getLogicModule().hierarchy().updateCodeMapEntry(*node);
        if (entry) tree.touch(*entry);
      }
      if (entry && entry->subgroup) tree.setCode(*entry->subgroup, std::move(present));
    }
  });
  return hasChanged;
}

}  // namespace

void letChildrenFollowCodes(RyGroupHandler& groups) {
  HierarchyPlacement& placement = groups.tree().project().getLogicModule().hierarchy();
  HierarchyPlacement::FormerCodes given = placement.takeFormerCodes();
  std::erase_if(given,
                [&](const auto& each) { return each.second == codeOf(groups, *each.first); });
  const StructureType type = groups.tree().project().getParameterData().getStructureType();
  if (given.empty() || type != StructureType::hierarchy) return;

  const auto isGiven = [&](RyLogicNode* node) { return given.contains(node); };
  std::unordered_set<Text> kept;
  for (RyLogicNode* const node : groups.getChart().nodes().getAllNodes())
    if (!isGiven(node)) kept.insert(codeOf(groups, *node));

  NewCodes changes;
  for (const auto& [node, former] : given) {
    if (!former || former->empty() || kept.contains(*former)) continue;
    // Of two that have shared a code, the children follow the one that is first now.
    const Text code = codeOf(groups, *node);
    NewCode& change = changes.try_emplace(*former, NewCode{code, code}).first->second;
    change.below = std::min(change.below, code);
  }
  for (const auto& [node, former] : given) {
    const Text code = codeOf(groups, *node);
    if (!code.empty()) changes.insert_or_assign(code, NewCode{code, code});
  }
  writeNewCodes(groups, changes, isGiven);
}

}  // namespace app
