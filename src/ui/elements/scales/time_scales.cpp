/*
 * Describes the list of time scales: a column for the update behavior, a mark for the chart's
 * current scale, and the sections of a scale as a list of details below it. The sections come from
 * timeSections, with a function that finds their handler in the selected scale.
 */
#include "ui/elements/scales/time_scales.h"

#include "app/model/chart/bar_chart.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/text_entries.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/scales/sections.h"
#include "ui/elements/scales/texts.h"

namespace ui {
namespace {

using app::RyScale;

Columns<RyScale> scaleColumns(RyEditorHelper& list) {
  return {updateBehaviorColumn(list, RyScale::kUpdateBehaviorName)};
}

// The current scale is kept by name in the chart's handler. Setting the mark changes only that
// name, and the ini file passed in is not used.
const ElementMark kCurrentScale = {
    .read = [](app::RyBarChart& chart) { return chart.getTimeScaleHandler().getCurrScaleName(); },
    .write =
        [](app::RyBarChart& chart, app::KlBAIniFile&, TextView name) {
          chart.getTimeScaleHandler().setCurrScaleName(name);  // written with the list
        }};

}  // namespace

ElementKind timeScales() {
  return {.type = app::ElementType::timeScale,
          .columns = columnsOf<RyScale>(scaleColumns),
          .textCategory = app::TextContext::timeScaleDialog,
          .leastCount = 1,
          .renamesUsers = true,
          .marks = {kCurrentScale},
          .details = {{timeSections, [](app::RyAttribute& scale) -> app::RyHandler& {
                         return static_cast<RyScale&>(scale).getSectionHandler();
                       }}}};
}

}  // namespace ui
