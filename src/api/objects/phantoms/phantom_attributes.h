#pragma once

#include "api/commands/object_kind.h"

namespace api {

// The table for the kind of a phantom; refuses other objects.
const Attributes& phantomAttributesOf(KlObject& object);

}  // namespace api
