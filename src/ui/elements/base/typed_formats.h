#pragma once

#include "ui/elements/base/columns.h"

// Date formats that are typed into a cell. A refusal names what is wrong.
namespace ui {

std::variant<CellContent, Text> readShownDateFormat(
    const Text& typed);  // any part of a date will do
// Of a data field, whose dates have to be read as they were written.
std::variant<CellContent, Text> readStoredDateFormat(const Text& typed);

}  // namespace ui
