/*
 * Turns a click on a bar or a table row into marking, editing, deleting or folding.
 * handleNodeClick() makes one NodeClick for the click and picks a step by click type, action and
 * whether the plus or minus sign was hit. The NodeClick holds the node and group as watched
 * pointers, because asking the application may delete either, and ask() turns such a loss into a
 * refusal. Folding goes through toggleByUser(), which can also be called from outside and does its
 * own asking.
 */
#include "app/interaction/clicks/node_clicks.h"

#include "app/data/event_list.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/clicks/field_clicks.h"
#include "app/interaction/clicks/marking.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/edits.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/node_commands.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

// A group without level information counts as fixed: it is neither toggled nor marked by a right
// click.
bool allowsCollapsing(const RyBarGroup& group) {
  const RyBarGroupLevelInfo* const level = group.getInfo();
  return level && level->getAllowInteractiveModifications();
}

// One click. Each event may delete its node or group.
class NodeClick {
 public:
  NodeClick(RyMouseHandler& mouse, RyClickType type, const MouseInput& input)
      : mouse_(mouse),
        view_(mouse.view()),
        chart_(view_.getChart()),
        click_{type, input.at},
        keys_(input.keys),
        inTable_(input.hit.type == ObjectType::box),
        node_(input.hit.node),
        group_(input.hit.group) {}

  bool isAccepted() { return accepts(ask(click_.type)); }
  void markNodeOrGroup(const Hit& hit);
  void markForContextMenu();
  void toggleGroupCollapse() { toggleByUser(*group_.get(), view_); }
  void openRecordEditor();

 private:
  bool isOnOutlineRow() const { return inTable_ && chart_.isOutline(); }
  // To a left click, the table row of a parent in the outline is that of a node like any other.
  bool isOnGroup() const {
    // Goes by click_.type, not by the type that ask() is given. A right or double click on an
    // outline row therefore stays with the group through all its steps.
    return group_.get() && !(click_.type == RyClickType::left && isOnOutlineRow());
  }
  bool editsInPlace() const;
  EventStatus ask(RyClickType type);  // also a refusal when the handler deletes what was clicked

  RyMouseHandler& mouse_;
  RyBarView& view_;
  RyBarChart& chart_;
  Click click_;
  KeyState keys_;
  bool inTable_;
  Watched<RyLogicNode> node_;
  Watched<RyBarGroup> group_;
};

// The type is passed separately since a right click may also have to ask as a left one. The
// pointer is read again after the event, for the handler runs in between.
EventStatus NodeClick::ask(RyClickType type) {
  const Click click{type, click_.at};
  if (isOnGroup()) {
    const EventStatus status = view_.eventGroupClick(click, *group_.get());
    return group_.get() ? status : EventStatus::refused;
  }
  const RyLocationEnum location = inTable_ ? RyLocationEnum::table : RyLocationEnum::diagram;
  const EventStatus status = view_.eventNodeClick(click, *node_.get(), location);
  return node_.get() ? status : EventStatus::refused;
}

bool NodeClick::editsInPlace() const {
  using enum ParameterFlag;
  // With a group, ask() has checked only that the group is still there, so the node is tested here
  // once more.
  if (keys_.any() || !node_.get()) return false;
  if (!isOnGroup()) {
    return mouse_.getFlag(inTable_ ? barShowInPlaceEditorOnTable : barShowInPlaceEditorOnNode);
  }
  return chart_.getGroupHandler().isHierarchySummaryNode(node_.get()) &&
         mouse_.getFlag(inTable_ ? barShowInPlaceEditorOnGroupTable
                                 : barShowInPlaceEditorOnGroupNode);
}

void NodeClick::markNodeOrGroup(const Hit& hit) {
  // Looked up before anything else, while what the hit names still exists and the marked column
  // still stands. The steps below may change both.
  const std::optional<ClickedField> field = findClickedField(chart_, hit, click_.at);
  // Happens before the question, so marked links are let go even when the application refuses the
  // click. With a key held they stay.
  if (!keys_.any()) chart_.links().selection().clearLinkSelection();
  if (!isAccepted()) return;
  chart_.markedField().goToColumn({});  // unless he has clicked a cell, he means the whole task
  isOnGroup() ? markGroup(view_, *group_.get(), keys_) : markNode(view_, *node_.get(), keys_);
  // With a key held neither branch is taken: editsInPlace() is false then, and markCell() is not
  // reached.
  if (field && editsInPlace()) {
    beginFieldEditingOnClick(mouse_, *field, click_.at);
  } else if (!keys_.any()) {
    markCell(view_);
  }
}

// A node that is marked already keeps its company. Another bar is marked as by a left click, of
// which the application is told.
void NodeClick::markForContextMenu() {
  const EventStatus status = ask(RyClickType::right);
  // An accepted click can still carry noPopup; the marking is then left as it was.
  if (!accepts(status) || has(status, EventStatus::noPopup)) return;
  if (!mouse_.getFlag(ParameterFlag::allowContextMenues)) return;
  if (isOnGroup()) {
    // Empty keys are passed whatever the user holds, so a right click never extends a selection.
    if (allowsCollapsing(*group_.get())) markGroup(view_, *group_.get(), {});
  } else if (!chart_.selection().isSelected(*node_.get())) {
    // The table row is marked without a second question. In the diagram, a refusal or the loss of
    // the node during the left click's event leaves the marking alone.
    if (inTable_ || accepts(ask(RyClickType::left))) markNode(view_, *node_.get(), {});
  }
}

void NodeClick::openRecordEditor() {
  const RyParameterData& parameters = chart_.getParameterData();
  const EditDialogCaller caller = inTable_ ? EditDialogCaller::table : EditDialogCaller::diagram;
  if (!isOnGroup()) {
    if (!has(parameters.getNodeEditDialogCaller(), caller)) return;
    // A selection that exists is kept, even if the clicked node is not in it. Only when nothing is
    // marked does the clicked node become the selection that is edited.
    if (chart_.selection().isEmpty()) markNode(view_, *node_.get(), {});
    editSelectedNodes(chart_, Edited::existing);
  } else if (chart_.getGroupHandler().isHierarchySummaryNode(node_.get()) &&
             has(parameters.getGroupEditDialogCaller(), caller)) {
    editSelectedGroups(chart_.getGroupHandler());
  }
}

}  // namespace

bool isOnCollapseSign(const Hit& hit, RyBarView& view) {
  // A hit without a symbol is sorted out first, so that only a real symbol is compared with the
  // two signs.
  if (!hit.group || !hit.symbol) return false;
  ChartDecoration& decoration = view.getChart().decoration();
  return hit.symbol == decoration.getPlusMinusSymbol(TreeSymbol::plus) ||
         hit.symbol == decoration.getPlusMinusSymbol(TreeSymbol::minus);
}

void toggleByUser(RyBarGroup& group, RyBarView& view) {
  if (!allowsCollapsing(group)) return;
  const Watched<RyBarGroup> watched(&group);
  // The direction is fixed before the application is asked, since its handler may fold or unfold
  // the group itself.
  const bool collapse = !group.isCollapsed();
  const GroupModification change =
      collapse ? GroupModification::collapse : GroupModification::expand;
  if (!accepts(view.eventGroupModify(group, change)) || !watched.get()) return;
  // An open group gives collapse = true. If the handler has closed it meanwhile, isCollapsed()
  // equals collapse and nothing is toggled a second time, but the update and the event below still
  // follow.
  if (group.isCollapsed() != collapse) {
    collapseExpandGroup(view.getChart().getGroupHandler(), group, collapse, CollapseCause::user);
    if (collapse) unmarkFolded(view);
  }
  view.handlePaneUpdate(PaneUpdate::rows);
  view.getEventInfoHandler().getEventInfo(EventType::groupModified).addObject(group);
}

void handleNodeClick(RyMouseHandler& mouse, RyClickType type, Action action,
                     const MouseInput& input) {
  const Hit& hit = input.hit;
  if (!hit.node) return;
  NodeClick click(mouse, type, input);
  const bool isOnSign = isOnCollapseSign(hit, mouse.view());
  switch (type) {
    case RyClickType::right:
      return click.markForContextMenu();
    case RyClickType::left:
      // With deleteNode the sign has no meaning, and a hit that has a group deletes nothing.
      if (action != Action::deleteNode) {
        return isOnSign ? click.toggleGroupCollapse() : click.markNodeOrGroup(hit);
      }
      if (!hit.group) deleteNodesUnlessRefused(mouse.view().getChart(), {hit.node});
      return;
    case RyClickType::twice:
      // On the sign, its two single clicks have done all there is to do.
      if (action == Action::deleteNode || isOnSign || !click.isAccepted()) return;
      // For a double click isOnGroup() depends on the group alone, so if the handler had deleted
      // it, isAccepted() would have failed above. Folding then asks again, with the event for
      // group changes.
      return hit.group && hit.type == ObjectType::box ? click.toggleGroupCollapse()
                                                      : click.openRecordEditor();
  }
}

}  // namespace app
