#pragma once

#include <string>

#include "platform/ui/controls/desktop.h"

namespace support {

// Fails the test where controls of the window overlap, leave their parent or are smaller than they
// need, and where Tab misses one that takes the focus.
void expectTidy(controls::TopWindow& window);

// The topmost windows, from this one up.
platform::Bitmap pictureOf(controls::TopWindow& window);
// As gallery/NAME.png of the build folder.
void writeGalleryPicture(const platform::Bitmap& picture, const std::string& name);
inline void writeGalleryPicture(controls::TopWindow& window, const std::string& name) {
  writeGalleryPicture(pictureOf(window), name);
}

}  // namespace support
