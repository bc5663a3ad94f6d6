#pragma once

#include "platform/ui/controls/control.h"

namespace controls {

// Gives each of the controls that are shown together a letter that works with Alt, as far as its
// caption has a free one. What is marked in a caption comes first, and texts that the application
// supplies may mark any letter.
void assignMnemonics(Control& window);

}  // namespace controls
