#include "app/grouping/display/state_fields.h"

#include "app/data/interface.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/document/project.h"

namespace app {
namespace {

// The additional fields of one node.
class StateRecord {
 public:
  StateRecord(const RyMultiProject& project, GfDCUser& node)
      : interface_(project.getInterface()), node_(node) {}

  void set(AdditionalField field, int value) { node_.writeEntry(entryOf(field), value); }
  void clear(AdditionalField field) { node_.writeEntry(entryOf(field), TextView()); }

 private:
  int entryOf(AdditionalField field) const { return interface_.getAdditionalFieldIndex(field); }

  const RyInterface& interface_;
  GfDCUser& node_;
};

// What is folded into the row of a collapsed ancestor counts as part of that.
const GroupFlags& flagsShownBy(const GroupEntry& entry) {
  if (entry.showing == Showing::inSharedRow) return hostOf(entry).flags();
  return (entry.subgroup ? *entry.subgroup : *entry.holder).flags();
}

// The top groups count as 1. In an outline a leaf counts as the groups beside it do.
int levelValueOf(const GroupTree& tree, const GroupEntry& entry) {
  return entry.holder->getLevel() + (entry.subgroup || tree.isHierarchy() ? 2 : 1);
}

void writeState(const GroupTree& tree, const GroupEntry& entry, GfDCUser& node) {
  using enum AdditionalField;
  StateRecord record(tree.project(), node);
  const GroupFlags& flags = flagsShownBy(entry);
  record.set(groupingLevel, levelValueOf(tree, entry));
  record.set(groupCollapsed, flags.isCollapsed());
  record.set(nodesOverlaid, flags.nodesOverlaid);
  record.set(nodesInSeparateRows, flags.nodesBelow);
  record.set(groupOrSummaryNode, entry.subgroup != nullptr);
  // It tells how the group was forced last, also when that has ended.
  if (flags.forced != ForcedState::none) record.set(forcedState, static_cast<int>(flags.forced));
  const int subgroups = entry.subgroup ? entry.subgroup->getNoOfSubgroups() : 0;
  record.set(hiddenOrSubgroups, flags.invisible ? 1 : subgroups);
  if (numbersItsEntries(tree, *entry.holder)) {
    record.set(rowNumberInGroup, entry.index());
  } else {
    record.clear(rowNumberInGroup);
  }
}

}  // namespace

void writeStateFields(const GroupTree& tree, const GroupEntry& entry) {
  writeState(tree, entry, *entry.node);
  GfNode* const summary = entry.subgroup ? entry.subgroup->getSummaryNode() : nullptr;
  if (summary) writeState(tree, entry, *summary);
}

void clearStateFields(const RyMultiProject& project, GfDCUser& node) {
  using enum AdditionalField;
  StateRecord record(project, node);
  for (const AdditionalField field :
       {groupingLevel, groupCollapsed, nodesOverlaid, nodesInSeparateRows, rowNumberInGroup,
        groupOrSummaryNode, hiddenOrSubgroups}) {
    record.clear(field);
  }
}

bool numbersItsEntries(const GroupTree& tree, const RyBarGroup& group) {
  return group.areRowNumbersActive() || tree.handler().getPersistence();
}

}  // namespace app
