#pragma once

#include <optional>
#include <vector>

namespace app {

class RyBarChart;
class RyLogicNode;

// Without groups: the nodes from the first diagram row on; nothing when a row is empty or shared.
std::optional<std::vector<RyLogicNode*>> nodesByRow(RyBarChart& chart);

// Shows what another filter chooses by letting rows come and go; those of nodes that stay are left
// alone. False, and nothing is done, where nodes stand neither in an outline nor one to a row in
// the order of their records: then all have to be laid out anew.
bool exchangeFilteredRows(RyBarChart& chart);

// Where there are more nodes than there can be rows: those that wait get the rows of others that
// have gone, and a message tells of the rest.
void giveRowsToWaitingNodes(RyBarChart& chart);

}  // namespace app
