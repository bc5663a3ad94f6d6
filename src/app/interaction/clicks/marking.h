#pragma once

#include "app/interaction/base/mouse_input.h"
#include "app/model/chart/nodes/keyboard_selection.h"

// Selecting as the user does it: the application hears of each change with the pending events.
namespace app {

// With Shift all rows from the anchor on, with Control one more or less, else this one alone.
void markNode(RyBarView& view, RyLogicNode& node, KeyState keys);
void markGroup(RyBarView& view, RyBarGroup& group, KeyState keys);  // unless that is refused
void unmarkAll(RyBarView& view);
// After a group has been folded. No key may hit what nobody sees.
void unmarkFolded(RyBarView& view);
// These alone, which have just come into the chart, and scrolls them into sight.
void markNewNodes(RyBarView& view, std::vector<RyLogicNode*> nodes);
// After a row has been marked by a key: its cell in the column in which one was marked last. So the
// visitor sees where the next letter goes. Or else the first one, if the settings want always one.
void markCell(RyBarView& view);
// Goes on to the next row, and scrolls that into sight. While nothing is there to go on from, the
// first row in sight is the next. False without any.
bool markNextRow(RyBarView& view, RowStep step, KeyState keys);
// The same by as much as the view shows, which it scrolls on. Without anything to go on from, that
// is all.
void markNextPage(RyBarView& view, RowStep step, KeyState keys);
// Goes on to the bar beside the marked one in the row of their group, and round at its ends. From
// the title of the group it leads to the first of them, or back to the last. False where there is
// none.
bool markNextBar(RyBarView& view, int direction);
// To the cell beside the marked one; false without one.
bool markNextCell(RyBarView& view, int direction);

}  // namespace app
