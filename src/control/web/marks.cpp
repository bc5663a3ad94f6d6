#include "control/web/marks.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/selection/selection.h"

namespace gantt::detail {
namespace {

template <class Object>
std::vector<Watched<Object>> watchAll(const auto& objects) {
  return {objects.begin(), objects.end()};
}

RyObjectContainerHandler& notesOf(RyBarChart& chart) {
  return chart.getProject().getObjectContainerHandler();
}

}  // namespace

Marks Marks::of(RyBarChart& chart) {
  const Selection& selection = chart.selection();
  Marks marks;
  marks.nodes_ = watchAll<RyLogicNode>(selection.nodes());
  marks.groups_ = watchAll<RyBarGroup>(chart.getGroupHandler().tree().selectedGroups());
  marks.links_ = watchAll<RyLink>(chart.links().selection().links());
  marks.anchor_ = selection.getAnchor();
  marks.current_ = selection.getCurrent();
  marks.field_ = ShownField::marked(chart);
  marks.column_ = chart.markedField().getColumn();
  for (const RyObjectContainer& note : notesOf(chart)) {
    const Text field = note.getMarkedFieldName();
    if (!field.empty()) marks.notes_.emplace_back(note.getName(), field);
  }
  return marks;
}

// What a filter hides by now stays out of them.
void Marks::showIn(RyBarChart& chart) const {
  RyGroupHandler& groups = chart.getGroupHandler();
  Selection& selection = chart.selection();
  selection.clearSelection();
  deselectAllGroups(groups);
  chart.links().selection().clearLinkSelection();

  for (const Watched<RyLogicNode>& one : nodes_) {
    RyLogicNode* const node = one.get();
    if (node && !node->isLeftOut()) selection.selectNode(*node, SelectMode::extend);
  }
  for (const Watched<RyBarGroup>& one : groups_) {
    RyBarGroup* const group = one.get();
    if (group && !group->getNode()->isLeftOut()) selectGroup(groups, *group, {.shift = true});
  }
  for (const Watched<RyLink>& one : links_) {
    if (one.get()) chart.links().selection().selectLink(*one.get(), SelectMode::extend);
  }
  selection.setRange(anchor_.get(), current_.get());
  if (field_) field_->mark();
  chart.markedField().goToColumn(column_);

  notesOf(chart).unmarkAllFormatFields();
  for (const auto& [name, field] : notes_) {
    if (RyObjectContainer* const note = notesOf(chart).find(name)) note->markFormatField(field);
  }
}

Marks Marks::among(const SameNodes& same) const {
  Marks marks;
  for (const Watched<RyLogicNode>& node : nodes_) marks.nodes_.emplace_back(same[node.get()]);
  for (const Watched<RyBarGroup>& group : groups_) {
    const RyLogicNode* const head = group.get() ? same[group.get()->getNode()] : nullptr;
    if (head) marks.groups_.emplace_back(head->getHeadedGroup());
  }
  marks.anchor_ = same[anchor_.get()];
  marks.current_ = same[current_.get()];
  marks.column_ = column_;
  marks.notes_ = notes_;
  return marks;
}

}  // namespace gantt::detail
