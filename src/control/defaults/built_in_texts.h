#pragma once

#include "control/base/control.h"
#include "gantt/control.h"

namespace gantt::detail {

// What an application hands over, with the built-in texts in the place of empty ones.
// The built-in configuration gets the numbers of the definition's fields: see the top of gantt.ini.
ConfigurationTexts withBuiltInTexts(const YcConfigurationStorage& storage);

}  // namespace gantt::detail
