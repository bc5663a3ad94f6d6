#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"

namespace vocabulary {

// How a Moment crosses the interface.
enum class TimeMode {
  text = 1084,   // in the text argument, by the client's date format
  seconds = 2,   // in the value argument
  object = 144,  // the value is the handle of a time object, which is read or filled
};

}  // namespace vocabulary
