#pragma once

#include "app/base/texts/text.h"

namespace app::KlBATool {

// Whether a text could be written in a format: its separators stand where the format has them, or
// without separators its first characters are letters and digits.
bool matchesDateFormat(TextView format, TextView text);

// The longest common format that the text matches. The hint is a format whose first letter tells
// whether day, month or year comes first. Empty when none fits.
// Nothing that is typed or opened goes by it: cells have TypedDates, and files FormerFile.
Text guessDateFormat(TextView text, TextView hint);

}  // namespace app::KlBATool
