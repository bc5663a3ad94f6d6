#pragma once

#include "app/base/texts/text.h"
#include "app/chart_types.h"

// What a view switches in its chart as a whole.
namespace app {

class RyBarChart;
class RyBarView;

// On means the arrangement that the group handler has; that remembers the result.
bool handleGroupingOnOff(RyBarChart& chart, bool on);

// Shows the time scale of that name, with the same date in the middle of the diagram; see
// RyBarView::getMiddleDate.
void updateScale(RyBarView& view, TextView name);

// With a caption beside each time scale. The layout attributes remember it.
void showTable(RyBarChart& chart, RyTablePosition side, bool shown);

}  // namespace app
