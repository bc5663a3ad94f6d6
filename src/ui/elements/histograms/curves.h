#pragma once

#include "ui/elements/base/element_kind.h"

namespace ui {

// The curves of one histogram. One that others refer to can go: they lose that reference.
ElementKind curves();

}  // namespace ui
