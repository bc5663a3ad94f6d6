#pragma once

#include "foundation/core/error.h"

namespace foundation {

// The code of the error that an action ends with; 0 without one.
template <class Action>
int errorOf(Action action) {
  try {
    action();
  } catch (const KlError& error) {
    return error.getErrorCode();
  }
  return 0;
}

}  // namespace foundation
