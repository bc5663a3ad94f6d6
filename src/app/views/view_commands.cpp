#include "app/views/view_commands.h"

#include "app/appearance/tables/table_handler.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/layout_attributes.h"
#include "app/views/bar_view.h"

namespace app {

bool handleGroupingOnOff(RyBarChart& chart, bool on) {
  return chart.getGroupHandler().groupNodes(on);
}

void updateScale(RyBarView& view, TextView name) {
  // What nobody has seen yet needs no middle: the first picture begins where it would anyway.
  const std::optional<uint32_t> middle =
      view.hasBeenPainted() ? view.getMiddleDate() : std::nullopt;
  if (!view.getChart().getTimeScaleHandler().setCurrentScaleName(name)) return;
  view.handlePaneUpdate(PaneUpdate::tables | PaneUpdate::rows);
  if (middle) view.scrollMiddleTo(*middle);
}

void showTable(RyBarChart& chart, RyTablePosition side, bool shown) {
  Components& components = chart.components();
  const auto show = [&](RyBarChartComponent component, bool on) {
    components.setComponent(component, on);
    chart.getLayoutAttributesData().setBarComponentSwitch(component, on);
  };
  const auto [title, body, bottomTitle] = componentsOfTable(side);
  if (components.hasComponent(body) == shown) return;
  show(body, shown);
  show(title, shown && components.hasComponent(RyBarChartComponent::TimeScale));
  show(bottomTitle, shown && components.hasComponent(RyBarChartComponent::BottomTimeScale));
  chart.getTableHandler().updateTable(side);
}

}  // namespace app
