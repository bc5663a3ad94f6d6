#pragma once

#include <array>
#include <span>

#include "app/base/texts/text.h"

namespace app {

// The layouts of the left, centred and right box of a row; empty for one that shows nothing.
using BorderRow = std::array<Text, 3>;

struct BorderStyle {
  bool withFillers = false;  // they take the room that the boxes leave
  bool verticalSeparators = true;
};

// The layout string of the area above or below a chart; empty when no box shows anything.
Text makeBorderLayout(std::span<const BorderRow> rows, BorderStyle style);

}  // namespace app
