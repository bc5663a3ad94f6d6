#pragma once

#include "app/base/texts/text.h"

namespace app {

// A date format in the notation of the dialogs' date picker: "DD.MM.YYYY" is "dd'.'MM'.'yyyy".
// What the picker can't show, such as weeks and quarters, is left out.
Text convertToPickerFormat(TextView format);

}  // namespace app
