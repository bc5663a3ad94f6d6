#pragma once

#include "platform/ui/controls/control.h"

namespace controls {

// Gives each letter that works with Alt to one of the controls that are shown together. The later
// ones take another letter of their captions, as far as there is one. Texts that the application
// supplies may mark any letter.
void separateMnemonics(Control& window);

}  // namespace controls
