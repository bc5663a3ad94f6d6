#pragma once

#include "support/controls/script.h"
#include "ui/controls/grid/grid.h"

// Points of the desktop for the steps of a Script, which are worked out when their turn has come.
namespace support {

// The first one that is shown in the topmost window, or a later one.
ui::KlBAGridCtrl& findGrid(const controls::Desktop& desktop, int index = 0);

using LatePoint = std::function<controls::Point()>;

// Near its start, beside its buttons; also of a heading.
LatePoint pointOf(const ui::KlBAGridCtrl& grid, ui::CellPosition cell);
// In the column with that heading. See `Script::cell`, which does the same for a column's place.
LatePoint cellUnder(const controls::Desktop& desktop, controls::TextView heading, int row = 0,
                    int grid = 0);
// In its upper half, which is the way up of a spin button.
LatePoint pointOf(const ui::KlBAGridCtrl& grid, ui::CellButton button);

}  // namespace support
