/*
 * Moves a group to another place among its siblings. While the pointer moves, the target row is
 * looked up again and again; the release needs such a target, asks the application and then
 * regroups. Only a move that was carried out reaches the order of the records and the event.
 */
#include "app/interaction/bars/group_drag.h"

#include "app/data/event_list.h"
#include "app/grouping/group.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_phantom.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/record_order.h"
#include "app/views/bar_view.h"

namespace app {

// The pressed node has to head a group. The pane is kept, so rows are looked up where the press
// was.
GroupDrag::GroupDrag(RyMouseHandler& mouse, Action action, const MouseInput& press)
    : Drag(mouse, action, press),
      pane_(press.hit.component),
      group_(press.hit.node->getHeadedGroup()) {}

std::optional<PhantomDescription> GroupDrag::describePhantom() const {
  const RyBarGroup& group = *group_.get();
  // A group without a summary bar is shown by its heading node.
  GfNode& bar = group.getSummaryNode() ? *group.getSummaryNode() : *group.getNode();
  return describeBar(view(), {bar, nullptr, getAction(), pressPoint()});
}

void GroupDrag::follow(const MouseInput& input) {
  const std::optional<PointedRow> pointed = rowAt(view(), pane_, input.at);
  target_ = pointed ? findRowTarget(chart(), group_.get()->getNode(), *pointed) : std::nullopt;
}

EventStatus GroupDrag::ask() {
  return view().eventGroupModify(*group_.get(), GroupModification::moved);
}

void GroupDrag::apply() {
  RyBarGroup& group = *group_.get();
  const RyBarGroup* const sibling = target_->group.get();
  // A hidden sibling gives no row to drop at, so nothing happens.
  if (!sibling || !sibling->isShown()) return;
  const RowDrop drop{.diagramRow = sibling->getDiagramRow(),
                     .after = target_->side == RowSide::below};
  if (dropNode(chart().getGroupHandler(), *group.getNode(), drop) != Regrouping::placed) return;
  takeRecordAlong(chart(), *group.getNode());
  view().getEventInfoHandler().getEventInfo(EventType::groupModified).addObject(group);
}

}  // namespace app
