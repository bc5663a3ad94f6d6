/*
 * Keeps what one drag does to records as a list of edits, each of which can be taken back by
 * itself until the chart follows for good. An edit pairs a node with a copy of its former values
 * and is noted in the undo list under its own address, so playing back that address undoes just
 * this node. Checking, scheduling and asking the application each thin out or extend the list.
 * Applying then reports the events, lets the chart follow and forgets the undo steps. An undone
 * edit stays in the list without a node, which is why the methods work on filtered copies.
 */
#include "app/interaction/bars/changes/node_edits.h"

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/changes/date_changes.h"
#include "app/interaction/base/undo_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/consistency.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/model/selection/edits.h"
#include "app/model/selection/record_events.h"

namespace app {

// Links, group and row are undone while the node still exists; the chart object itself has to go
// last.
void removeRefusedNode(RyBarChart& chart, RyLogicNode& node) {
  Records& records = chart.getProject().records();
  records.removeLinksOfNode(node, /*tell=*/false, Records::Record::remove);
  ungroupNode(chart.getGroupHandler(), node);
  chart.placement().unplaceNode(node, /*keep=*/false);
  records.removeChartObject(node, Records::Record::remove);
}

// Shared by the list and the undo step. Whether `before` is set decides throughout if the node
// counts as changed or as new.
struct NodeEdits::Edit {
  Watched<RyLogicNode> node;                   // none once it has been taken back
  std::shared_ptr<GfDCUser> before = nullptr;  // null for a new node
  Modification what = Modification::none;
  Cause cause = Cause::drag;
  bool hasNewId = false;
  bool isReported = true;                     // unless the application has seen to everything
  std::shared_ptr<GfDCUser> shown = nullptr;  // the values that the chart has, after a preview

  void undo(RyBarChart& chart);
};

void NodeEdits::Edit::undo(RyBarChart& chart) {
  // Emptying the edit first makes a second undo do nothing, and the lookups regard the node as
  // gone from here on.
  RyLogicNode* const edited = std::exchange(node, {}).get();
  if (!edited) return;
  RyMultiProject& project = chart.getProject();
  if (before) {
    edited->getRecord()->copyValuesFrom(*recordOf(*before));
    const Restore known = project.scheduling().knowsChanges();
    // Also without a preview: a handler may have had the chart drawn or the node updated.
    return chart.changes().nodeChanged(*edited, shown ? shown.get() : before.get());
  }
  removeRefusedNode(chart, *edited);
  if (hasNewId) project.records().releaseLastNodeID();
}

// The list

NodeEdits::Edit& NodeEdits::add(Edit edit) {
  const std::shared_ptr<Edit> added = edits_.emplace_back(std::make_shared<Edit>(std::move(edit)));
  byNode_[added->node.get()] = added.get();
  // The step holds the edit and the chart, but not this object, so it doesn't depend on how long
  // this one lives.
  undo_.note([added, &chart = chart_] { added->undo(chart); }, added.get());
  return *added;
}

NodeEdits::Edit* NodeEdits::find(const RyLogicNode& node) const {
  const auto found = byNode_.find(&node);
  // An edit that was taken back counts as none, so noting its node again copies the values afresh
  // and replaces the entry.
  return found != byNode_.end() && found->second->node.get() ? found->second : nullptr;
}

// Callers may play back edits while they go through the result: the list keeps undone edits, so
// the pointers stay valid.
std::vector<NodeEdits::Edit*> NodeEdits::edits() const {
  std::vector<Edit*> standing;
  for (const std::shared_ptr<Edit>& edit : edits_) {
    if (edit->node.get()) standing.push_back(edit.get());
  }
  return standing;
}

std::vector<NodeEdits::Edit*> NodeEdits::edits(Cause cause) const {
  std::vector<Edit*> chosen = edits();
  std::erase_if(chosen, [&](const Edit* edit) { return edit->cause != cause; });
  return chosen;
}

std::vector<RyLogicNode*> NodeEdits::nodes() const {
  std::vector<RyLogicNode*> nodes;
  // Nodes that only the scheduler has changed are left out, so isEmpty() can be true while edits
  // of theirs still stand.
  for (const Edit* const edit : edits(Cause::drag)) nodes.push_back(edit->node.get());
  return nodes;
}

void NodeEdits::note(RyLogicNode& node, Modification what) {
  Edit* edit = find(node);
  if (!edit) {
    // Only the first call copies the values. However often a node is noted, `before` stays as it
    // was ahead of the first write.
    edit = &add({.node = &node, .before = copyRecords(chart_.getProject(), node)});
    related_.note(node, what);
  }
  edit->what |= what;
}

RyLogicNode* NodeEdits::create(const RyNode& values, Id id) {
  RyMultiProject& project = chart_.getProject();
  const bool keepsId = id == Id::keptIfFree &&
                       values.getDataRecordCollection().examineID(values).error == DataError::none;
  RyLogicNode* const node = project.records().insertNodeRecord(
      keepsId ? Records::NewId::none : Records::NewId::generate, &values);
  if (!node) return nullptr;
  // Added before the checks below, so that a node which fails them can be taken back like any
  // other, along with a generated id.
  add({.node = node, .hasNewId = !keepsId});
  if (!node->getRecord()->ensureInCollection() || !project.records().registerNodeID(*node)) {
    takeBack(*node);
    return nullptr;
  }
  project.getLogicModule().relations().writeNodeRelationLists(*node);  // it has no links
  chart_.placement().adoptNode(*node);
  return node;
}

void NodeEdits::takeBack(const RyLogicNode& node) {
  if (const Edit* const edit = find(node)) undo_.playBack(edit);
}

void NodeEdits::moveDates(RyLogicNode& node, const std::function<bool(RyLogicNode&)>& write) {
  bool isWritten = true;
  // The call-back given here returns nothing, so the answer of `write` is carried out through the
  // variable.
  related_.moveDates(node, [&] { isWritten = write(node); });
  if (!isWritten) takeBack(node);
}

// Before the application is asked

void NodeEdits::checkConsistency() {
  for (const Edit* const edit : edits(Cause::drag)) {
    RyLogicNode& node = *edit->node.get();
    bool isInOrder = true;
    // A new node has no former dates to compare with and goes straight to the validity check.
    if (edit->before) {
      related_.writeDates(node,
                          [&] { isInOrder = restoreDateOrders(chart_, node, *edit->before); });
    }
    if (!isInOrder || !chart_.getConsistencyHandler().checkValidity(node)) undo_.playBack(edit);
  }
  // Nodes have dropped out above, and related edits that belonged to them alone must not stay.
  related_.keepOnlyThoseOf(nodes());
}

void NodeEdits::schedule() {
  hasScheduled_ = true;
  std::vector<RyLogicNode*> edited;
  for (const Edit* const edit : edits()) edited.push_back(edit->node.get());
  for (RyDC<RyLogicNode>& changed : chart_.getProject().scheduling().scheduleTentatively(edited)) {
    // A node that was dragged keeps its cause and its values from before the drag, and only gains
    // the flag. Others join with the values that the scheduler reports as their former ones.
    Edit* const known = find(*changed.object.get());
    (known ? *known
           : add({.node = changed.object, .before = changed.before, .cause = Cause::scheduler}))
        .what |= Modification::bySchedule;
  }
}

void NodeEdits::dropUnchanged() {
  for (const Edit* const edit : edits(Cause::drag)) {
    // A bar dragged away and back again ends here. New nodes have no former values and stay.
    if (edit->before && haveSameValues(*edit->node.get(), *edit->before)) undo_.playBack(edit);
  }
}

// Asking

bool NodeEdits::isAccepted(Edit& edit) {
  RyMultiProject& project = chart_.getProject();
  const RyLogicNode* const node = edit.node.get();
  // The handler asked about an earlier node may have removed this one.
  if (!node) return false;
  const EventStatus status = edit.before ? fireDataRecordModify(project, recordOf(*edit.before),
                                                                *node->getRecord(), edit.what)
                                         : askDataRecordCreate(project, *node);
  // A handler that has seen to everything gets no further event about the node in apply().
  edit.isReported = !has(status, EventStatus::handled);
  if (has(status, EventStatus::corrected) && edit.node.get())
    project.scheduling().noteChange(*edit.node.get());
  // The node is looked up again because the handler may have deleted it; this must come before
  // related_ is given the pointer.
  const bool isAccepted =
      status != EventStatus::refused && edit.node.get() && related_.areAccepted(*node);
  if (!isAccepted) undo_.playBack(&edit);
  return edit.node.get() != nullptr;
}

EventStatus NodeEdits::ask() {
  bool acceptsAll = true;
  // Without short-circuiting, so that each node is asked about even after a refusal. One refusal
  // among three leads to `noPopup`, three to `refused`.
  for (Edit* const edit : edits(Cause::drag)) acceptsAll &= isAccepted(*edit);
  if (isEmpty()) return EventStatus::refused;
  if (!acceptsAll) related_.keepOnlyThoseOf(nodes());

  // What the scheduler has made of the refused changes is not to stay.
  if (!acceptsAll && hasScheduled_) {
    // The schedule was made with the refused nodes in it, so it is undone and made again from
    // those that are left.
    for (const Edit* const edit : edits(Cause::scheduler)) undo_.playBack(edit);
    schedule();
  }
  // A refusal here takes back that node alone and doesn't change the answer.
  for (Edit* const edit : edits(Cause::scheduler)) isAccepted(*edit);
  return acceptsAll ? EventStatus::ok : EventStatus::noPopup;
}

// The chart follows

void NodeEdits::preview() {
  const std::vector<Edit*> all = edits();
  const auto showAll = [&] {
    const Restore known = chart_.getProject().scheduling().knowsChanges();
    for (Edit* const edit : all) {
      RyLogicNode& node = *edit->node.get();
      chart_.changes().nodeChanged(node, edit->before.get());
      // From now on the chart has these values, and an undo has to start from them rather than
      // from `before`.
      edit->shown = copyRecords(chart_.getProject(), node);
    }
    related_.preview();
  };
  chart_.updates().whileChanging(all.size(), showAll);
}

void NodeEdits::apply(const Rows& rows) {
  // A handler may have begun to load others. Until its end, no new node gets a row.
  chart_.getProject().endLoading();
  const std::vector<Edit*> all = edits();
  for (const Edit* const edit : all) report(*edit);
  related_.report();
  // The order matters: nodes follow first, then related edits, and rows are given last, when new
  // nodes are in the chart.
  const auto follow = [&] {
    followNodes(rows.takeBack);
    related_.apply();
    if (rows.place) rows.place();
    return true;
  };
  tellWhoIsRenamed(chart_.getProject(),
                   [&] { return chart_.updates().whileChanging(all.size(), follow); });
  // A handler that the next run calls may throw, and rows cannot be taken back.
  undo_.forget();
  if (hasScheduled_) chart_.getProject().scheduling().keepTentativeSchedule();
}

void NodeEdits::followNodes(const TakeBack& takeBack) {
  const Restore known = chart_.getProject().scheduling().knowsChanges();
  RyDCList<RyLogicNode> changed, created;
  for (const Edit* const edit : edits()) {
    RyLogicNode& node = *edit->node.get();
    // Before the node enters a list, so that the chart follows only what is to stay in the record.
    if (takeBack) takeBack(node, edit->before.get());
    (edit->before ? changed : created).add(node, edit->before);
  }
  applyEdits(chart_, changed, {.confirmed = true});
  if (!created.isEmpty()) chart_.nodes().freezeUnlessFilterKept();
  for (RyDC<RyLogicNode>& edit : created) {
    if (edit.object.get()) chart_.changes().insertNode(*edit.object.get());
  }
  applyEdits(chart_, created, {.newRecords = true, .confirmed = true});
  // The members of a group show what its record tells.
  for (RyLogicNode* const node : nodes())
    if (node->getRecord()->getDRObjectType() != DRObjectType::node)
      RecordWriter(chart_).updateObjectAtLast(*node->getRecord(), nullptr);
}

// A new node has its event waiting since it was accepted.
void NodeEdits::report(const Edit& edit) const {
  RyLogicNode& node = *edit.node.get();
  // New nodes had their event when they were asked about, and handled ones need none.
  if (!edit.before || !edit.isReported) return;
  tellRecordModified(chart_.getProject(), *node.getRecord(), edit.what);
  if (chart_.getGroupHandler().isHierarchySummaryNode(&node)) {
    RyEventInfoHandler& events = chart_.getView()->getEventInfoHandler();
    events.getEventInfo(EventType::groupModified).addObject(*node.getHeadedGroup());
  }
}

}  // namespace app
