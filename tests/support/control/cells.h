#pragma once

#include <gantt/gantt.h>

#include <string>

namespace support {

// Clicks on a cell of the first row twice, which opens its editor, and types into that. The third
// column of the table shows the field.
void typeIntoCell(gantt::YcGantt& chart, int field, const std::string& text);

}  // namespace support
