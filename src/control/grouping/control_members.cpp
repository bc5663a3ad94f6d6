#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/views/bar_view.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

YcArrangementType YcGantt::Arrangement() const {
  return call(*this, [](ActXBaseControl& control) {
    return static_cast<YcArrangementType>(control.chart().getGroupHandler().getArrangement());
  });
}

void YcGantt::SetArrangement(YcArrangementType arrangement) {
  checkRange(arrangement == YcArrangementType::ycArrangementTypeGroupwise ||
             arrangement == YcArrangementType::ycArrangementTypeHierarchical);
  if (arrangement == Arrangement()) return;
  call(*this, [&](ActXBaseControl& control) {
    RyGroupHandler& groups = control.chart().getGroupHandler();
    groups.setArrangement(static_cast<RyArrangementTypeEnum>(arrangement));
    if (!control.chart().isGrouped()) return;
    control.view().groupNodes(false);
    control.view().groupNodes(true);
  });
}

bool YcGantt::GroupNodes(bool on) {
  return call(*this, [&](ActXBaseControl& control) { return control.view().groupNodes(on); });
}

}  // namespace gantt
