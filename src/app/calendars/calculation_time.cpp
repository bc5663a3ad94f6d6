/*
 * Moves a time by handing itself to the calendar, which changes it in place, or by plain
 * arithmetic when there is no calendar. The new date is then read back from the object's own
 * attributes, in the unit that the caller counted in.
 */
#include "app/calendars/calculation_time.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "app/settings/tools.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace app {

RyCalculationTime::RyCalculationTime(GfProject& project, const GfCalendar* calendar, TimeUnit unit)
    : GfUniqueTime(project), calendar_(calendar), unit_(unit) {
  set(TimeAttr::unit, unit);
}

uint32_t RyCalculationTime::addWorkingDuration(int duration, Adjust adjust,
                                               std::optional<TimeUnit> otherUnit) {
  if (duration == 0) return 0;
  const TimeUnit unit = otherUnit.value_or(unit_);
  const bool forward = duration > 0;
  if (calendar_) {
    // The direction carries the sign, so the amount must be positive. The lowest int has no
    // positive counterpart and is raised by one first.
    calendar_->calcWithTime(forward ? Calculation::addDuration : Calculation::subtractDuration,
                            *this, unit,
                            std::abs(std::max(duration, -std::numeric_limits<int>::max())));
  } else {
    set(TimeAttr::seconds, RyTool::addTimeUnits(get(TimeAttr::seconds), unit, duration));
  }
  if (adjust == Adjust::toWorkingTime) {
    const uint32_t adjusted = adjustToWorkingTime(forward ? Calculation::startOfNextWorkTime
                                                          : Calculation::endOfPreviousWorkTime);
    // 0 means that nothing had to be adjusted; the date is then read below.
    if (adjusted != 0) return adjusted;
  }
  return getDateRoundedTo(unit);
}

uint32_t RyCalculationTime::adjustToWorkingTime(Calculation direction) {
  // A query that fails counts as work time, so the time stays where it is.
  if (!calendar_ || calendar_->calcWithTime(Calculation::isWorkTime, *this).value_or(1)) return 0;
  calendar_->calcWithTime(direction, *this);
  return getDateRoundedTo(TimeUnit::second);
}

uint32_t RyCalculationTime::getDateRoundedTo(TimeUnit unit) {
  if (unit == unit_) return get(TimeAttr::seconds);
  set(TimeAttr::unit, unit);
  // The unit is put back only after the return value has been read with the other one.
  const OnExit ownUnit([this] { set(TimeAttr::unit, unit_); });
  return get(TimeAttr::seconds);
}

RyNodeCalculationTime::RyNodeCalculationTime(GfProject& project, const GfNode& node,
                                             std::optional<TimeUnit> unit)
    : RyCalculationTime(project, node.get(NodeAttr::calendar),
                        unit ? *unit : node.get(NodeAttr::timeUnit)) {}

}  // namespace app
