#pragma once

#include "support/interaction/user.h"

namespace support {

// The small plan with all that can be dragged, and every permission to do so: a date line at
// x = 701, a box at (723, 148), a second section of the time scale from x = 800 on, and a histogram
// with a curve of points.
User withEverything(const std::string& changes = {});

}  // namespace support
