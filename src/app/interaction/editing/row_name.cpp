/*
 * Converts between a row and a text that names it. A group that owns its node is named by the
 * letter g and its key, another row by its table's index, a colon and the record's ID, such as
 * "0:17". findRow must mirror rowNameOf, and answers null where nothing matches.
 */
#include "app/interaction/editing/row_name.h"

#include "app/data/data_table.h"
#include "app/data/data_table_handler.h"
#include "app/data/record_collection.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"

namespace app {
namespace {

constexpr char16_t kGroup = u'g';  // others begin with the number of their table

// Its record is not part of the plan.
bool standsOnlyForGroup(const RyLogicNode& node) {
  return node.getHeadedGroup() && node.getHeadedGroup()->ownsGroupNode();
}

}  // namespace

Text rowNameOf(const RyLogicNode& node) {
  if (standsOnlyForGroup(node)) return kGroup + node.getHeadedGroup()->getGroupKey();
  const RyNode& record = *node.getRecord();
  return toText(record.getYcDCIndex()) + u':' + record.getIDString();
}

RyLogicNode* findRow(RyBarChart& chart, TextView name) {
  if (name.starts_with(kGroup)) {
    for (const RyBarGroup* const group : chart.getGroupHandler().getGroups()) {
      if (group->ownsGroupNode() && group->getGroupKey() == name.substr(1)) return group->getNode();
    }
    return nullptr;
  }
  // The first colon separates, so "1:a:b" means the ID "a:b" in table 1. toInt gets the whole name
  // and has to stop at that colon.
  const std::size_t colon = name.find(u':');
  if (colon == name.npos) return nullptr;
  const RyDataTable* const table =
      chart.getProject().getDataTableHandler().getDataTableByYcDCIndex(toInt(name));
  const RyNode* const record =
      table ? table->getDataRecordCollection()->getDataRecordByIDString(name.substr(colon + 1))
            : nullptr;
  return record ? record->getLogicNode() : nullptr;
}

}  // namespace app
