/*
 * Copies what is marked in a chart, so that it can be shown there again after another visitor's
 * marks. Nodes, groups and links are watched, as they may be gone by then; notes and curves are
 * kept by name and looked up anew. A copy can also be carried to a chart that replaces the first,
 * or take over single changes that a program has made.
 */
#include "control/web/marks.h"

#include <algorithm>
#include <iterator>

#include "app/appearance/boxes/box_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"

namespace gantt::detail {
namespace {

template <class Object>
std::vector<Watched<Object>> watchAll(const auto& objects) {
  return {objects.begin(), objects.end()};
}

RyObjectContainerHandler& notesOf(RyBarChart& chart) {
  return chart.getProject().getObjectContainerHandler();
}

// Calls `action(curve, names)`, with the names of its histogram and its own.
void forEachCurve(RyBarChart& chart, const auto& action) {
  if (!chart.getHistogramHandler()) return;
  for (RyHistogram& histogram : *chart.getHistogramHandler()) {
    for (RyCurve& curve : histogram.getCurveHandler())
      action(curve, std::pair<Text, Text>(histogram.getName(), curve.getName()));
  }
}

}  // namespace

Marks Marks::of(RyBarChart& chart) {
  const Selection& selection = chart.selection();
  Marks marks;
  marks.nodes_ = watchAll<RyLogicNode>(selection.nodes());
  marks.groups_ = watchAll<RyBarGroup>(chart.getGroupHandler().tree().selectedGroups());
  marks.links_ = watchAll<RyLink>(chart.links().selection().links());
  marks.range_ = selection.getRange();
  // The row is that in which the current node is shown now; without such a node the range keeps
  // its own.
  if (const RyLogicNode* const current = selection.getCurrent())
    marks.range_.lastRow = chart.placement().rowShowing(*current);
  marks.field_ = ShownField::marked(chart);
  marks.column_ = chart.markedField().getColumn();
  for (const RyObjectContainer& note : notesOf(chart)) {
    const Text field = note.getMarkedFieldName();
    // Notes without a marked field are left out, which is why showing the marks has to begin by
    // unmarking all of them.
    if (!field.empty()) marks.notes_.emplace_back(note.getName(), field);
  }
  forEachCurve(chart, [&](const RyCurve& curve, const auto& names) {
    if (curve.isMarked()) marks.curves_.push_back(names);
  });
  return marks;
}

// What a filter or another visitor hides by now stays out of them.
void Marks::showIn(RyBarChart& chart) const {
  RyGroupHandler& groups = chart.getGroupHandler();
  Selection& selection = chart.selection();
  // All is cleared first, since what follows adds to the selection one by one.
  selection.clearSelection();
  deselectAllGroups(groups);
  chart.links().selection().clearLinkSelection();

  for (const Watched<RyLogicNode>& one : nodes_) {
    RyLogicNode* const node = one.get();
    // Skips a node that is gone, left out or without a row.
    if (node && !node->isLeftOut() && chart.placement().rowShowing(*node))
      selection.selectNode(*node, SelectMode::extend);
  }
  for (const Watched<RyBarGroup>& one : groups_) {
    RyBarGroup* const group = one.get();
    if (group && group->isShown() && !group->getNode()->isLeftOut())
      selectGroup(groups, *group, {.shift = true});
  }
  for (const Watched<RyLink>& one : links_) {
    if (one.get()) chart.links().selection().selectLink(*one.get(), SelectMode::extend);
  }
  // Set after the nodes, so that the kept range holds, whatever selecting them did to it.
  selection.setRange(range_);
  if (field_) field_->mark();
  chart.markedField().goToColumn(column_);

  notesOf(chart).unmarkAllFormatFields();
  for (const auto& [name, field] : notes_) {
    if (RyObjectContainer* const note = notesOf(chart).find(name)) note->markFormatField(field);
  }

  forEachCurve(chart, [&](RyCurve& curve, const auto& names) {
    // Each curve is told yes or no, so none has to be unmarked beforehand.
    curve.markCurve(std::ranges::count(curves_, names) > 0);
  });
}

// Nodes are exchanged for their counterparts, and groups found through the nodes that head them. A
// node without a counterpart leaves an empty entry, which is skipped when the marks are shown.
// Names need no exchange. Links and the marked field aren't carried over.
Marks Marks::among(const SameNodes& same) const {
  Marks marks;
  for (const Watched<RyLogicNode>& node : nodes_) marks.nodes_.emplace_back(same[node.get()]);
  for (const Watched<RyBarGroup>& group : groups_) {
    const RyLogicNode* const head = group.get() ? same[group.get()->getNode()] : nullptr;
    if (head) marks.groups_.emplace_back(head->getHeadedGroup());
  }
  marks.range_ = {same[range_.anchor.get()], same[range_.current.get()], range_.lastRow};
  marks.column_ = column_;
  marks.notes_ = notes_;
  marks.curves_ = curves_;
  return marks;
}

// For the given objects, own entries go and those of `latest` come, which covers marking and
// unmarking alike. With A and B here, B and C in `latest`, and A and C given, A is erased and C
// added: B and C remain. Links, range and column stay as they are.
void Marks::takeOver(const Marks& latest, const std::set<RyBarView::MarkedObject>& objects) {
  const auto takeOverIn = [](auto& own, const auto& latest, const auto& isMeant) {
    std::erase_if(own, isMeant);
    std::ranges::copy_if(latest, std::back_inserter(own), isMeant);
  };
  // An entry whose node is gone matches nothing, so it is neither erased nor copied.
  takeOverIn(nodes_, latest.nodes_,
             [&](const auto& node) { return node.get() && objects.contains(node.get()); });
  takeOverIn(groups_, latest.groups_, [&](const auto& group) {
    return group.get() && objects.contains(group.get()->getNode());
  });
  // The field is given up, not replaced by the latest one.
  if (field_ && field_->getNode() && objects.contains(field_->getNode())) field_.reset();
  takeOverIn(notes_, latest.notes_, [&](const auto& note) { return objects.contains(note.first); });
  // Curves are taken over all together, not one by one.
  if (objects.contains(Text())) curves_ = latest.curves_;
}

}  // namespace gantt::detail
