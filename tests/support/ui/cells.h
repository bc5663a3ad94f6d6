#pragma once

#include <vector>

#include "ui/elements/base/columns.h"

namespace support {

// What else than its present content the cell can be given; nothing when it can't be edited.
std::vector<ui::CellContent> otherContents(const ui::ColumnCell& cell);
// A column takes the line of a highlight, or its fill.
bool areEqual(const ui::CellContent& one, const ui::CellContent& other);

}  // namespace support
