#pragma once

#include "ui/elements/base/element_kind.h"

namespace app {
class RyBarGroupLevelInfo;
class RySection;
}  // namespace app

namespace ui {

// What can be set of the outline or of the rows of nodes. `grids` are those that they can name.
Columns<app::RyBarGroupLevelInfo> levelColumns(EditContext& context, app::ElementType level,
                                               app::RySection& grids);
// The levels of groups, from the top down.
ElementKind groupingLevels(app::RySection& grids);

}  // namespace ui
