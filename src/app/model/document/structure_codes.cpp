/*
 * Walks the outline below a start node, or below the root, and has one numbering object compute
 * the structure code of each entry on the way.
 */
#include "app/model/document/structure_codes.h"

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "app/model/records/structure_numbering.h"

namespace app {

bool StructureCodes::recalculateWBSCode(RyLogicNode* start, bool mark) {
  const RyBarChart* const chart = project_.getRyBarChart();
  const GroupTree* const tree = chart ? &chart->getGroupHandler().tree() : nullptr;
  if (!tree || !tree->root() || !tree->isHierarchy()) return false;
  const RyBarGroup* const top = start ? start->getHeadedGroup() : tree->root();
  // A start that heads no group has nothing below it, which is a success and not a missing
  // outline.
  if (!top) return true;
  StructureNumbering numbering(project_, start);
  walkBelow(*top, [&](GroupEntry& entry) {
    const int level = entry.holder->getLevel() + 2;
    // Computes first, so the code is also renewed where `mark` is false.
    if (numbering.computeStructureCode(*entry.node, level) && mark) {
      project_.records().markRecordModified(*entry.node, NodeFlag::modified);
    }
  });
  return start || !top->entries().empty();
}

}  // namespace app
