#pragma once

#include <initializer_list>

#include "app/base/texts/text.h"

namespace app {

// The text of that number; empty when there is none.
TextView loadString(int id);

// Fills the places of a text: "%1" to "%9" by their number, "%s", "%d" and "%ld" one after the
// other; "%%" becomes a percent sign. Whatever else follows a percent sign, and places without a
// value, stay as they stand: the pattern may come from a page.
Text formatText(TextView pattern, std::initializer_list<TextView> values);
Text formatText(int id, std::initializer_list<TextView> values);

}  // namespace app
