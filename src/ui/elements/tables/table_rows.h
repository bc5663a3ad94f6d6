#pragma once

#include "ui/elements/base/element_kind.h"

namespace app {
class RyTable;
}

namespace ui {

// The highlights of a table: one for each kind of its rows. Each has a format, which is edited with
// it.
ElementKind tableRows(app::RyTable& table);

}  // namespace ui
