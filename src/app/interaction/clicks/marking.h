#pragma once

#include "app/interaction/base/mouse_input.h"
#include "app/model/chart/nodes/keyboard_selection.h"

// Selecting as the user does it: the application hears of each change with the pending events.
namespace app {

// With Shift all rows from the anchor on, with Control one more or less, else this one alone.
void markNode(RyBarView& view, RyLogicNode& node, KeyState keys);
void markGroup(RyBarView& view, RyBarGroup& group, KeyState keys);  // unless that is refused
void unmarkAll(RyBarView& view);
// Goes on to the next row, and scrolls that into sight. While nothing is there to go on from, the
// first row in sight is the next. False without any.
bool markNextRow(RyBarView& view, RowStep step, KeyState keys);
// Goes on to the bar beside the marked one in the row of their group, and round at its ends. False
// for one that has no other beside it.
bool markNextBar(RyBarView& view, int direction);

}  // namespace app
