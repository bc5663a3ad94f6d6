#pragma once

namespace app {

class RyBarChart;
class RyNode;

// False for a field that ties a record to its group. `field` counts within the record's table.
bool mayDataFieldBeModified(RyBarChart& chart, const RyNode& record, int field);

// The bar of a group spans its members, so a user can't change the group's own dates.
bool isDateOfSummaryBar(RyBarChart& chart, const RyNode& record, int field);

}  // namespace app
