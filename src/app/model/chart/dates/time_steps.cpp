/*
 * Rounds dates to the steps of the project and moves them over time that the scale leaves out.
 * Dates are converted to clock seconds, rounded there by plain division and converted back. The
 * functions for starts and ends round first, then ask the calendar of the section at the result
 * where shown time lies, and round once more so that they still return a step.
 */
#include "app/model/chart/dates/time_steps.h"

#include <algorithm>
#include <limits>

#include "app/model/chart/bar_chart.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
#include "wrapper/places.h"
#include "wrapper/scales.h"

namespace app {

uint32_t roundToStep(uint32_t date, int64_t step, Rounding rounding) {
  if (date == 0 || step < 1 || rounding == Rounding::none) return date;
  // The division cuts down to a multiple, and half a step added before makes it the nearest one,
  // with halves going up: for a step of 900, 1349 gives 900 and 1350 gives 1800. The sum is made
  // in 64 bits, so a result too large for a date is noticed and falls back by one step.
  const int64_t rounded = (date + (rounding == Rounding::nearest ? step / 2 : 0)) / step * step;
  return static_cast<uint32_t>(rounded > std::numeric_limits<uint32_t>::max() ? rounded - step
                                                                              : rounded);
}

// Steps are counted as the clocks show time, where every day is equally long.
uint32_t roundDateToTimeStep(RyBarChart& chart, uint32_t date, Rounding rounding, RoundTo to) {
  const RyProjectData& data = chart.getProject().getProjectData();
  const int64_t step =
      to == RoundTo::step ? data.getTimeStepInSeconds() : RyTool::secondsOf(data.getTimeStepUnit());
  const RyClient& client = chart.getClient();
  return RyTool::convertToDateSeconds(
      client, roundToStep(RyTool::convertFromDateSeconds(client, date), step, rounding));
}

std::optional<uint32_t> roundDateToTimeStep(RyBarChart& chart, const GfPosition& position,
                                            Rounding rounding, RoundTo to) {
  const QuietErrors mayBeOutside(chart.getClient());
  const std::optional<uint32_t> date = position.tryGet(PositionAttr::seconds);
  return date ? std::optional(roundDateToTimeStep(chart, *date, rounding, to)) : std::nullopt;
}

// Null where all time is shown.
static const GfCalendar* calendarHidingAt(RyBarChart& chart, uint32_t date) {
  const GfSection* const section = chart.getTimeScaleHandler().getEngineSectionAt(date);
  return section ? section->get(SectionAttr::calendar) : nullptr;
}

std::optional<DateSpan> leftOutAround(RyBarChart& chart, uint32_t date) {
  const GfCalendar* const hiding = calendarHidingAt(chart, date);
  if (!hiding) return {};
  const NodeCalendars& calendars = chart.getProject().nodeCalendars();
  const uint32_t goesOn = calendars.getStartOfWork(date, *hiding);
  // A date that stays the same lies in shown time, so nothing is left out around it.
  if (goesOn == date) return {};
  return DateSpan{calendars.getEndOfWork(date, *hiding), goesOn};
}

uint32_t stepForStart(RyBarChart& chart, uint32_t dateThere) {
  const uint32_t step = roundDateToTimeStep(chart, dateThere);
  const GfCalendar* const hiding = calendarHidingAt(chart, step);
  if (!hiding) return step;
  const uint32_t shown = chart.getProject().nodeCalendars().getStartOfWork(step, *hiding);
  // Shown time may begin within a step. Rounding down then gives the step that contains its
  // beginning, and the larger value keeps the start from moving before the nearest step.
  return std::max(step, roundDateToTimeStep(chart, shown, Rounding::down));
}

uint32_t stepForEnd(RyBarChart& chart, uint32_t dateThere) {
  const uint32_t step = roundDateToTimeStep(chart, dateThere);
  // An end is exclusive, so the second before it decides which calendar counts.
  const GfCalendar* const hiding = calendarHidingAt(chart, step - 1);
  if (!hiding) return step;
  const uint32_t shown = chart.getProject().nodeCalendars().getEndOfWork(step, *hiding);
  const auto length =
      static_cast<uint32_t>(chart.getProject().getProjectData().getTimeStepInSeconds());
  // A step less one second, added before rounding down, rounds up: with steps of 3600, 7201
  // becomes 10800 and 7200 stays.
  return std::min(step, roundDateToTimeStep(chart, shown + length - 1, Rounding::down));
}

}  // namespace app
