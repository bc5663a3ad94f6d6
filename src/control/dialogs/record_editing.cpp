// The ways into the record editor.

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/chart_objects.h"
#include "app/model/selection/edits.h"
#include "control/base/bar_control.h"
#include "control/data/record_binding.h"
#include "control/dialogs/dialog_host.h"
#include "ui/dialogs/records/record_dialog.h"

namespace gantt {

using namespace detail;

namespace {

using RecordAge = ui::EditedRecords::Age;

// All record dialogs except that of the marked nodes visibly end here. It answers true only after
// a confirmation, and false without records or without an input source.
bool runRecordEditor(ActXBaseControl& control, ui::RecordMode mode,
                     const std::vector<RyNode*>& records, RecordAge age) {
  // The groups of an outline are activities.
  if (mode == ui::RecordMode::groups && control.chart().getGroupHandler().tree().isHierarchy()) {
    // Switched before the records are collected, since EditedRecords is built for one mode.
    mode = ui::RecordMode::nodes;
  }
  ui::EditedRecords edited(control.chart(), mode, records, age);
  // The size is tested first, as an empty editor is not opened and the records are moved into the
  // dialog afterwards.
  return edited.size() > 0 && runDialog(control, [&](auto&, const ui::DialogContext& context) {
           // What is done in it is the user's doing, about which the application is asked.
           const Restore byUser = control.view().leaveApiMode();
           const bool isConfirmed =
               ui::RyDCEditDialog(context, std::move(edited)).doModalWithFont();
           control.takeDecisions();  // of which it has told the user
           return isConfirmed;
         });
}

// The editor applies what it changes in existing records. New ones are left to the caller.
template <class Object>
bool editListed(ActXBaseControl& control, ui::RecordMode mode, RyDCList<Object>& edits) {
  // Collects the records of the edits and finds out their age. An entry without an object adds no
  // record, and one with a former state makes the whole list count as existing.
  std::vector<RyNode*> records;
  RecordAge age = RecordAge::created;
  for (RyDC<Object>& edit : edits) {
    if (edit.object.get()) records.push_back(recordOf(*edit.object.get()));
    if (!edit.before) continue;
    age = RecordAge::existing;
    // Tells the caller that nothing is left to apply for this entry.
    edit.state = RyDC<Object>::State::applied;
  }
  return runRecordEditor(control, mode, records, age);
}

// The common way of EditNode, EditLink and EditGroup, which differ in handle and mode.
bool editRecordOf(const YcGantt& gantt, const Handle& handle, ui::RecordMode mode) {
  return callDialog(gantt, [&](ActXBaseControl& control, auto&) {
    // An empty handle gives no binding and is refused with the same exception as an element that
    // is gone.
    const auto binding = handle ? argumentOf<RecordBinding>(handle, control) : nullptr;
    if (!binding) refuse<YcElementDoesNotExistException>();
    return runRecordEditor(control, mode, {&binding->object()}, RecordAge::existing);
  });
}

}  // namespace

bool ActXBarControl::editRecords(RyDCList<RyLogicNode>& edits, bool /*single*/) {
  const RyLogicNode* const first = edits.isEmpty() ? nullptr : edits[0].object.get();
  // The first entry decides for the whole list: if its node heads a group, all are edited as
  // groups. For an outline, runRecordEditor turns that back into nodes.
  const bool areGroups = first && first->getHeadedGroup();
  return editListed(control_, areGroups ? ui::RecordMode::groups : ui::RecordMode::nodes, edits);
}

bool ActXBarControl::editRecords(RyDCList<RyLink>& edits) {
  return editListed(control_, ui::RecordMode::links, edits);
}

bool YcGantt::EditNode(const YcNode& node) {
  return editRecordOf(*this, node, ui::RecordMode::nodes);
}

bool YcGantt::EditLink(const YcLink& link) {
  return editRecordOf(*this, link, ui::RecordMode::links);
}

bool YcGantt::EditGroup(const YcGroup& group) {
  return editRecordOf(*this, group, ui::RecordMode::groups);
}

bool YcGantt::EditMarkedNodes() {
  // The context stays unused here. callDialog serves for entering the chart, for ending loading
  // and for the false without an input source.
  return callDialog(*this, [](ActXBaseControl& control, auto&) {
    return editSelectedNodes(control.chart(), Edited::existing).confirmed;
  });
}

}  // namespace gantt
