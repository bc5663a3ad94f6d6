#include "app/grouping/display/state_fields.h"

#include <vector>

#include "app/data/field_reference.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/records/chart_objects.h"

namespace app {
namespace {

// Additional fields, on their way into the second record of a node.
class StateFields {
 public:
  StateFields() { fields_.reserve(8); }
  void set(AdditionalField field, int value) {
    fields_.push_back(
        {.field = static_cast<int>(field), .code = EntryCode::integer, .value = value});
  }
  void clear(AdditionalField field) { fields_.push_back({.field = static_cast<int>(field)}); }
  void writeTo(const GfDCUser& node) const {
    if (RyNode* const record = secondRecordOf(node)) record->writeEntries(fields_);
  }

 private:
  std::vector<wrapper::EntryToWrite> fields_;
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

StateFields stateOf(const GroupTree& tree, const GroupEntry& entry) {
  using enum AdditionalField;
  StateFields state;
  const GroupFlags& flags = flagsShownBy(entry);
  state.set(groupingLevel, levelValueOf(tree, entry));
  state.set(groupCollapsed, flags.isCollapsed());
  state.set(nodesOverlaid, flags.nodesOverlaid);
  state.set(nodesInSeparateRows, flags.nodesBelow);
  state.set(groupOrSummaryNode, entry.subgroup != nullptr);
  // It tells how the group was forced last, also when that has ended.
  if (flags.forced != ForcedState::none) state.set(forcedState, static_cast<int>(flags.forced));
  const int subgroups = entry.subgroup ? entry.subgroup->getNoOfSubgroups() : 0;
  state.set(hiddenOrSubgroups, flags.invisible ? 1 : subgroups);
  if (numbersItsEntries(tree, *entry.holder)) {
    state.set(rowNumberInGroup, entry.index());
  } else {
    state.clear(rowNumberInGroup);
  }
  return state;
}

}  // namespace

void writeStateFields(const GroupTree& tree, const GroupEntry& entry) {
  const StateFields state = stateOf(tree, entry);
  state.writeTo(*entry.node);
  const GfNode* const summary = entry.subgroup ? entry.subgroup->getSummaryNode() : nullptr;
  if (summary) state.writeTo(*summary);
}

void clearStateFields(const GfDCUser& node) {
  using enum AdditionalField;
  StateFields none;
  for (const AdditionalField field :
       {groupingLevel, groupCollapsed, nodesOverlaid, nodesInSeparateRows, rowNumberInGroup,
        groupOrSummaryNode, hiddenOrSubgroups}) {
    none.clear(field);
  }
  none.writeTo(node);
}

bool numbersItsEntries(const GroupTree& tree, const RyBarGroup& group) {
  return group.areRowNumbersActive() || tree.handler().getPersistence();
}

}  // namespace app
