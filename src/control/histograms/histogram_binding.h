#pragma once

#include "app/histograms/histogram.h"
#include "control/base/element.h"
#include "gantt/histogram.h"

namespace gantt::detail {

// Its binding is an ElementBinding.
YcHistogram histogramHandle(ActXBaseControl& control, RyHistogram& histogram);

}  // namespace gantt::detail
