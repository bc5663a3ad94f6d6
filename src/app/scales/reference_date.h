#pragma once

#include <cstdint>

#include "app/elements/attribute.h"
#include "app/settings/tools.h"

namespace app {

// The time from which a ribbon or a grid counts its units, in the engine's seconds. 0 while the
// slot `switchSlot` is off, and without a date in `dateSlot`.
inline uint32_t readReferenceDate(const GfObject& context, const RyAttribute& element,
                                  Slot switchSlot, Slot dateSlot) {
  const Text& date = element.getString(dateSlot);
  const bool isUsed = element.evaluateYesNoString(switchSlot) && !date.empty();
  return isUsed ? RyTool::dateStringToULong(context, date) : 0;
}

}  // namespace app
