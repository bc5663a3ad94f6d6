#pragma once

#include "app/base/texts/text.h"

namespace app::KlBATool {

// Whether a pattern stands for a whole text: "*" for any run of characters, "?" for one, and these
// two for themselves behind a backslash. Case counts.
bool matchWildcardWithEscapes(TextView pattern, TextView text);

}  // namespace app::KlBATool
