/*
 * Fetches the view and its chart through the mouse handler at each call, storing neither.
 */
#include "app/interaction/base/manager.h"

#include "app/interaction/mouse_handler.h"
#include "app/views/bar_view.h"

namespace app {

RyBarView& RyInteractionManager::view() const { return mouse_.view(); }
RyBarChart& RyInteractionManager::chart() const { return view().getChart(); }

}  // namespace app
