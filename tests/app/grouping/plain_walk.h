#pragma once

#include "support/app/grouped_plan.h"

namespace app {

// Works out from the groups' entries and own flags what the chart has to show, in the plainest way,
// and compares that with the engine's chart and the nodes' fields.
void expectChartToShowItsTree(const support::GroupedPlan& plan);

}  // namespace app
