#pragma once

#include "vocabulary/output_type.h"

namespace canvas {

using vocabulary::OutputType;
using enum OutputType;

}  // namespace canvas
