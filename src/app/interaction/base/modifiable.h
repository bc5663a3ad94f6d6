#pragma once

#include "app/elements/attribute.h"

namespace app {

// Whether visitors may change an element. Only a plain "NO" in its switch protects it.
inline bool isModifiable(const RyAttribute& element, Slot modificationAllowed) {
  return element.getString(modificationAllowed).empty() ||
         element.evaluateYesNoString(modificationAllowed);
}

}  // namespace app
