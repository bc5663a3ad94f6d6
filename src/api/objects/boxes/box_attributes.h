#pragma once

#include "engine/core/attribute.h"

namespace api {

// Of boxes of all kinds.
extern const engine::Attributes kBoxAttributes;

}  // namespace api
