#pragma once

#include "app/appearance/boxes/box_handler.h"

// What all changes of a box by the user have in common.
namespace app {

class RyBarView;
class UndoList;

// Before the first write: playing the list back then gives the box its present state.
void noteBoxState(RyBarView& view, RyObjectContainer& box, UndoList& undo);
// With the pending events.
void reportBoxChange(RyBarView& view, RyObjectContainer& box, BoxModification what);

// Sets a text that was typed, and asks the application. False, and no change, when that refuses.
bool changeFieldText(RyBarView& view, RyObjectContainer& box, int field, TextView text);
// The same for all that the user changes in the dialog for its contents. A legend has none.
void editObjectContainer(RyBarView& view, RyObjectContainer& box);

}  // namespace app
