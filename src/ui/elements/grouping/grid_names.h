#pragma once

#include "app/chart_types.h"
#include "ui/elements/base/edit_context.h"

namespace app {
class RySection;
}

namespace ui {

// Lets the user check the grids or date lines that a level is to have, and administer them at the
// same time. `names` is a comma list. The grids are those of `grids`, which is a working copy; date
// lines are the chart's, and are written at once. True when other names have been chosen.
bool chooseGridNames(EditContext& context, app::RySection& grids, app::GridAndLineType type,
                     Text& names);

}  // namespace ui
