#pragma once

#include "app/base/texts/text.h"

namespace app::KlBATool {

// Whether a pattern stands for a whole text: "*" for any run of characters, "?" for one. Case
// counts. In the second form these two stand for themselves behind a backslash.
bool matchWildcard(TextView pattern, TextView text);
bool matchWildcardWithEscapes(TextView pattern, TextView text);

}  // namespace app::KlBATool
