#pragma once

#include "app/interaction/base/actions.h"
#include "app/interaction/base/mouse_input.h"
#include "app/views/user_events.h"

// What a click on a bar or a table row does. The application is asked first.
namespace app {

class RyBarGroup;
class RyMouseHandler;

// Whether it is the plus or minus sign of a group.
bool isOnCollapseSign(const Hit& hit, RyBarView& view);
// What a click on it does: nothing where the group's level or the application forbids that.
void toggleByUser(RyBarGroup& group, RyBarView& view);

// Left: marks the node or group and the field, opens the editor on a field that was marked already,
// and collapses or expands on the sign; with Action::deleteNode it deletes. Double: opens the
// record editor, and in the table collapses or expands a group. Right: marks what a context menu
// would be about; the application shows that itself.
void handleNodeClick(RyMouseHandler& mouse, RyClickType type, Action action,
                     const MouseInput& input);

}  // namespace app
