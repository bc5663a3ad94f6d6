#pragma once

#include "app/base/texts/text.h"

namespace app {

class KlBAIniFile;
class RyFormatsHighlights;

// Older configurations keep a layer's label and look in its own section, and number its symbols
// differently. This brings one such section up to date, and leaves a present one as it is.
void convertOldLayer(KlBAIniFile& ini, TextView section, const RyFormatsHighlights& formats);

}  // namespace app
