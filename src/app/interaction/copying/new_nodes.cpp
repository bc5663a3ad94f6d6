/*
 * Makes loose copies of the records of some nodes and notes for each its nearest copied ancestor.
 */
#include "app/interaction/copying/new_nodes.h"

#include <unordered_map>

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"

namespace app {

std::vector<NewNode> copyNodes(const RyBarChart& chart, std::vector<RyLogicNode*>& nodes) {
  chart.placement().sortNodesByRowNumber(nodes);
  std::vector<NewNode> copies;
  std::unordered_map<const RyLogicNode*, std::size_t> places;
  for (const RyLogicNode* const node : nodes) {
    std::optional<std::size_t> parent;
    const RyLogicNode* above = chart.getGroupHandler().getParentOf(*node);
    // Ancestors that are not copied are passed over: if A is above B and B above C, but only A and
    // C are copied, C gets 0. Only nodes already entered are found, hence the sorting above.
    for (; above && !parent; above = chart.getGroupHandler().getParentOf(*above)) {
      if (const auto place = places.find(above); place != places.end()) parent = place->second;
    }
    places.emplace(node, copies.size());
    copies.push_back({node->getRecord()->makeLooseCopy(), parent});
  }
  return copies;
}

}  // namespace app
