#pragma once

#include "app/base/texts/text.h"

namespace app {

class KlBAIniFile;

// The sections of a curve's two highlights stand beside its own.
Text curveHighlightSection(TextView curveSection);
Text additionalHighlightSection(TextView curveSection);

// Older configurations may number the additional highlights of curves otherwise than the curves.
// Each then moves to the curve whose name it bears, and a curve that is left without one loses its
// second fill reference. The curves' sections are `baseName` with "_1", "_2" and so on.
void repairAdditionalHighlights(KlBAIniFile& file, TextView baseName);

}  // namespace app
