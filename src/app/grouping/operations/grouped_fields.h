#pragma once

#include <vector>

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyBarGroup;
class RyMultiProject;
class RyNode;

// Under grouping by levels: whether all nodes of the group share the value of this entry, because
// it makes the group or one above it.
bool isGroupedBy(const RyBarGroup& group, int entry);

// False for a field that ties a record to its group. `field` counts within the record's table.
bool mayDataFieldBeModified(RyBarChart& chart, const RyNode& record, int field);

// The bar of a group spans its members, so a user can't change the group's own dates.
bool isDateOfSummaryBar(RyBarChart& chart, const RyNode& record, int field);

// After these fields of a task have got the values of its group: its other dates follow. A task
// that would end before it starts keeps its work, and starts earlier.
void letDatesFollowGroup(RyMultiProject& project, const GfDCUser& former, GfDCUser& task,
                         std::vector<int> written);

}  // namespace app
