#pragma once

#include "ui/elements/base/element_kind.h"

namespace ui {

// The formats that other elements name.
ElementKind boxFormats();
ElementKind lineFormats();

}  // namespace ui
