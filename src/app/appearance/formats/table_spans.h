#pragma once

#include <optional>

#include "app/appearance/formats/format.h"
#include "app/appearance/formats/format_layout.h"

// A table's format is stored with a field for each column: one that covers several is followed by
// fillers. While it is edited, the fillers are merged into cells, each with a width and a span.
// RyFormat::kColumnWidths must be set for that.
namespace app {

// Appends fillers until there is a field for each of so many columns, a hundred at most.
void ensureTableColumnFillers(RyFormat& format, int columns);

// Into the form for editing, and back.
void collapseTableFillers(RyFormat& format);
void expandTableSpans(RyFormat& format, Numbering numbering, bool separatorsVisible);

// Where a cell begins, counted from 0.
GridPosition getFieldTableColumn(const RyFormat& format, int field);

// A cell to the left or right takes one column from its reference, which must cover two or more. A
// new line covers the whole table. Answers as RyFormat::insertField does.
int insertFieldWithSpans(RyFormat& format, const FieldInsertion& insertion);

// Its columns go to the cells on its right, or from the last of a line to those on its left.
bool deleteFieldWithWidthTransfer(RyFormat& format, int field);

}  // namespace app
