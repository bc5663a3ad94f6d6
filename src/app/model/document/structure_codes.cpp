#include "app/model/document/structure_codes.h"

#include <vector>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "app/model/records/structure_numbering.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "wrapper/collections.h"

namespace app {
namespace {

struct TreeEntry {
  RyLogicNode* node;
  int level;  // 1 at the top
};

// The nodes of the project's tree, each before its children.
std::vector<TreeEntry> nodesInTreeOrder(RyMultiProject& project, const RyLogicNode* start) {
  const QuietErrors quiet(project.getGlobalDataHolder().getGfClient());
  GfTreeSelector selector(project);
  selector.lookIn(SelectorSource::node, start);  // without one, the root
  selector.select(Criterion::subtree);
  GfOrderedCollection nodes(project);
  nodes.add(selector);
  nodes.set(CollectionAttr::orderByHierarchy, &project);

  const int levelsAbove = start ? start->get(NodeAttr::level) - 1 : 0;
  std::vector<TreeEntry> entries;
  for (RyLogicNode* const node : nodes.items<RyLogicNode>()) {
    const int level = node->get(NodeAttr::levelInCollection);
    if (node != start && level > 0) entries.push_back({node, levelsAbove + level});
  }
  return entries;
}

}  // namespace

bool StructureCodes::recalculateWBSCode(RyLogicNode* start, bool mark) {
  if (!project_.hasInterface()) return false;
  const std::vector<TreeEntry> entries = nodesInTreeOrder(project_, start);
  StructureNumbering numbering(project_, start);
  for (const auto& [node, level] : entries) {
    if (numbering.computeStructureCode(*node, level) && mark) {
      project_.records().markRecordModified(*node, NodeFlag::modified);
    }
  }
  return start || !entries.empty();
}

}  // namespace app
