#pragma once

#include "ui/elements/base/element_kind.h"

namespace ui {

// The data tables of the document, with their fields. A table that has records keeps its structure.
ElementKind dataTables();

}  // namespace ui
