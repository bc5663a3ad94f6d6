/*
 * Switches the grouping or one side table of a whole chart. The first is handed on to the group
 * handler; the second goes to the live components and the layout attributes together, before the
 * table is updated.
 */
#include "app/views/view_commands.h"

#include "app/appearance/tables/table_handler.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/layout_attributes.h"

namespace app {

bool handleGroupingOnOff(RyBarChart& chart, bool on) {
  return chart.getGroupHandler().groupNodes(on);
}

void showTable(RyBarChart& chart, RyTablePosition side, bool shown) {
  Components& components = chart.components();
  const auto show = [&](RyBarChartComponent component, bool on) {
    components.setComponent(component, on);
    chart.getLayoutAttributesData().setBarComponentSwitch(component, on);
  };
  const auto [title, body, bottomTitle] = componentsOfTable(side);
  // The body stands for the whole table: if it is already as wanted, the captions stay untouched
  // too.
  if (components.hasComponent(body) == shown) return;
  show(body, shown);
  // With only the upper time scale shown, the title appears and the bottom title doesn't.
  show(title, shown && components.hasComponent(RyBarChartComponent::TimeScale));
  show(bottomTitle, shown && components.hasComponent(RyBarChartComponent::BottomTimeScale));
  chart.getTableHandler().updateTable(side);
}

}  // namespace app
