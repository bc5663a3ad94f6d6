/*
 * Translates between the value of a group as the engine spells it, its code, and the text that
 * people read and type. The two differ for levels that group by a date; elsewhere the code itself
 * serves. Renaming a group writes the new value into its record, then its code, then into the
 * entries below it, all within one change. Each function turns to the interface for conversions,
 * so that the field decides on the final spelling.
 */
#include "app/grouping/operations/group_names.h"

#include "app/data/data_table_handler.h"
#include "app/data/field_dates.h"
#include "app/data/interface.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/grouped_fields.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/records/records.h"

namespace app {
namespace {

// Of the date by which a level groups; null where it groups by anything else.
const RyDataTableField* dateFieldOfLevel(const GroupTree& tree, int level) {
  const RyGroupHandler& groups = tree.handler();
  // The level may name another field by now than the one that has made its groups.
  if (tree.isHierarchy() || groups.hasPendingChange(PendingLevelChange::groupField)) return nullptr;
  const RyDataTableField* const field =
      tree.project().getDataTableHandler().getDataTableFieldByEncryptedYcDCEntry(
          groups.getGroupBy(level));
  return field && field->getType() == DataFieldType::dateTime ? field : nullptr;
}

// Used for writing as well as for reading, so that both go by the same format and the same first
// year.
DateReader readerOf(const RyDataTableField& field) {
  return readerOfFieldDates(field.getDateFormat(), DateReader::kUsualFirstYear);
}

}  // namespace

Text getGroupString(const RyBarGroup& group) {
  const GroupTree& tree = group.tree();
  const RyDataTableField* const field = dateFieldOfLevel(tree, group.getLevel());
  const auto* const record = field ? dynamic_cast<const RyNode*>(group.getNode()->getDataContainer(
                                         field->getDataTable().getYcDCIndex()))
                                   : nullptr;
  // Without a date field, or without a record in that field's table, the code is the name.
  if (!record) return group.getCode();
  const FieldValue value = tree.project().getInterface().copyDataContainerToOCXData(
      record->getDataTable().getInterfaceTableIndex(), *record, field->getId());
  const auto* const date = std::get_if<std::chrono::local_seconds>(&value);
  // A field that holds no date at present also falls back on the code.
  return date ? writeFieldDate(*date, field->getDateFormat(), readerOf(*field)) : group.getCode();
}

bool setGroupString(RyGroupHandler& groups, RyBarGroup& group, const Text& name) {
  GroupTree& tree = groups.tree();
  if (group.isRoot() || name.empty() || tree.isHierarchy()) return false;
  // The level may name another field by now than the one that has made the group.
  if (groups.hasPendingChange(PendingLevelChange::groupField)) return false;
  const int field = groups.getGroupBy(group.getLevel());
  RyLogicNode& node = *group.getNode();
  auto* const record = dynamic_cast<RyNode*>(node.getDataContainer(tableOfEntry(field)));
  // A primary key is refused, as is a group whose node leads to no record in the table of the
  // field.
  if (!record || record->getDataTable().isPrimaryKeyField(fieldOfEntry(field))) return false;

  // The field may spell the value in its own way.
  const std::unique_ptr<RyNode> trial = record->makeLooseCopy();
  // Serves twice: first for the trial copy, then for the real record once all checks are passed.
  const auto writeNameInto = [&](RyNode& target) {
    return tree.project().getInterface().copyOCXDataToDataContainer(
        record->getDataTable().getInterfaceTableIndex(), target, fieldOfEntry(field), name);
  };
  // The trial takes the failure, so a text that the field refuses leaves the group's record as it
  // was.
  if (!writeNameInto(*trial)) return false;
  Text spelled = trial->getText(field);
  // Compares the spelling of the field, not the text as typed. The group is among its parent's
  // subgroups, so its own present value counts as taken too.
  if (spelled.empty() || group.getParent()->findSubgroup(spelled)) return false;

  groups.change([&] {
    // Must come before the walk, which copies the value from the group's node into the entries.
    writeNameInto(*record);
    tree.setCode(group, std::move(spelled));
    std::vector<Watched<RyNode>> members;
    walkFrom(*group.entry(), [&](GroupEntry& entry) {
      // Keeps the entry's values from before the copy, against which its dates are then brought
      // into line.
      const RyDCCarrier former(tree.project(), *entry.node);
      copyFieldValue(tree.project(), node, *entry.node, field);
      // Only entries that head no group have their dates follow, and only their records are
      // reported to the chart as changed.
      if (!entry.subgroup)
        letDatesFollowGroup(tree.project(), former, *entry.node, {fieldOfEntry(field)});
      tree.project().records().markRecordModified(*entry.node, NodeFlag::modified);
      tree.touch(entry);
      if (!entry.subgroup) members.emplace_back(entry.node->getRecord());
    });
    groups.getChart().changes().relatedChanged(members);
    tree.marks().set(group.entry(), Mark::stray);
    // Saved states are looked up by keys made of group codes, and one of these codes is now
    // another.
    tree.savedStates().noteChange();
  });
  tree.project().setModified(true);
  return true;
}

RyBarGroup* findSubgroupByString(const RyBarGroup& parent, const Text& name) {
  RyBarGroup* const found = parent.findSubgroup(name);
  const RyDataTableField* const field = dateFieldOfLevel(parent.tree(), parent.getLevel() + 1);
  // The code is tried first; the text is read as a date only if no subgroup has it and the level
  // groups by a date.
  const auto date = field && !found ? readerOf(*field).read(name) : std::nullopt;
  if (!date) return found;
  const RyDataTable& table = field->getDataTable();
  // A scratch record, belonging to no group, takes the date and gives it back as the text that
  // codes are made of.
  RyNode values(*table.getDataRecordCollection());
  parent.tree().project().getInterface().copyOCXDataToDataContainer(table.getInterfaceTableIndex(),
                                                                    values, field->getId(), *date);
  return parent.findSubgroup(values.getText(field->getId()));
}

}  // namespace app
