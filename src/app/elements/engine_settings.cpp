/*
 * Turns a slot's text into the integer that the engine takes; Setting::valueOf then applies the
 * row's fallback, filter and adjustment to the result.
 */
#include "app/elements/engine_settings.h"

#include "app/base/texts/number_text.h"
#include "app/settings/client.h"
#include "app/settings/symbolic_names.h"

namespace app {

std::optional<int> toEngineValue(Conversion conversion, TextView text, RyClient& client) {
  if (text.empty()) return std::nullopt;
  switch (conversion) {
    case Conversion::number:
      return toInt(text);
    case Conversion::symbolicName:
      return RyDefineMapper::getValue(text);
    case Conversion::color:
      return client.getColorIndex(text);
    case Conversion::yesNo:
      return KlBATool::evaluateYesString(text);
    // Has no number: applySettings hands such text over before it would call valueOf.
    case Conversion::text:
      break;
  }
  return std::nullopt;
}

}  // namespace app
