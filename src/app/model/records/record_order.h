#pragma once

namespace app {

class RyBarChart;
class RyLogicNode;

// The order that people or a program give by moving, drawing, pasting or indenting is that of the
// records: so it outlasts a filter, a new layout and a data file. What sorts does so for the view
// alone.

// After a node has got its place among the rows, in its group or in the outline: its record gets
// the same place, with those of the nodes below it. Nothing changes where a sort decides the rows.
// `unseen` stands right before the node, but has no row, since a filter hides it.
void takeRecordAlong(RyBarChart& chart, RyLogicNode& node, const RyLogicNode* unseen = nullptr);

}  // namespace app
