#pragma once

#include "app/elements/attribute.h"

// Makes the chart follow the definition of a level, after one of its values has changed.
namespace app {

class RyBarGroupLevelInfo;
class RyGroupHandler;

// A grouping level's field, its order and its groups for empty values are only noted, for the
// handler's applyToChart. A level that is not in use changes nothing.
void followLevelChange(RyGroupHandler& groups, RyBarGroupLevelInfo& level, Slot slot);
// The outline is switched off first, so that its last codes go into the field that it had.
void changeHierarchyField(RyGroupHandler& groups, int field);

// Gives every row the bars, the look, the lines and the grids that its level says; also without
// groups. While updates are suspended it runs once, at the end.
void renewRowsOfAllLevels(RyGroupHandler& groups);

}  // namespace app
