#pragma once

#include "app/engine_names.h"

// The column of a table that shows the tree of groups: indented, with a sign to collapse and
// expand. In the tree view style the engine draws the signs, and lines between them; otherwise each
// row holds its sign in a field of its record.
namespace app {

class RyBarChart;
class RyFormat;
class RyLogicNode;
class RyTable;

// Always in a hierarchy; under grouping, when a level wants it.
bool useTreeView(const RyBarChart& chart);

// The first text field that shows data other than a number or a date of its place; else field 0.
int getDefaultCollapseFieldIndex(const RyFormat& format);

// Sets up that column in the engine's format for rows like that of the node.
void modifyTableFormatFields(RyBarChart& chart, const RyTable& table, const RyLogicNode& node,
                             const RyFormat& format, GfFormat& target);

// Writes the level and the sign that the columns of all tables read.
void updateTreeValues(RyBarChart& chart, const RyTable& table, RyLogicNode& node);

}  // namespace app
