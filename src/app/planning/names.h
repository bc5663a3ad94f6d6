#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/engine_names.h"
#include "app/planning/schedule_result.h"
#include "app/settings/resource_scheduling.h"
#include "planning-engine/engine_api.h"

// The words that all of resource scheduling uses.
namespace app {

class ChartView;
class RyBarChart;
class RyCalendar;
class RyDataTable;
class RyMultiProject;
class RyNode;

namespace RyResourceScheduler {

using Setting = ResSchedIntSettingEnum;
using TextSetting = ResSchedStringSettingEnum;
using Field = ResSchedFieldSettingEnum;
using TypeField = ResSchedIndexedFieldSettingEnum;
using Connection = ResSchedFieldConnection;
using Warning = ScheduleWarningEnum;

using planning::LinkColumn;
using planning::OperationColumn;
using planning::Param;
using planning::ResourceColumn;
using planning::ResultColumn;
using planning::StockInfoColumn;
using planning::TaskColumn;
using planning::TaskDirection;

// The nearest value of the type, without the fraction where that has none; 0 for no number.
template <class Number = int32_t>
Number saturated(double value) {
  using Limits = std::numeric_limits<Number>;
  if (std::isnan(value)) return 0;
  if (value >= static_cast<double>(Limits::max())) return Limits::max();
  return static_cast<Number>(std::max(value, static_cast<double>(Limits::lowest())));
}

}  // namespace RyResourceScheduler
}  // namespace app
