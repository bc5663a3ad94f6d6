#pragma once

#include <string>

#include "platform/ui/controls/desktop.h"

namespace support {

// Fails the test where controls of the window overlap, leave their parent or are smaller than they
// need, and where Tab misses one that takes the focus.
void expectTidy(controls::TopWindow& window);

// Writes the topmost windows, from this one up, as gallery/NAME.png of the build folder.
void writeGalleryPicture(controls::TopWindow& window, const std::string& name);

}  // namespace support
