#include "app/histograms/overload_calendar.h"

#include <algorithm>
#include <vector>

#include "app/calendars/calendar.h"
#include "app/settings/tools.h"

namespace app {
namespace {

bool holdsOnly(const RyCalendar& calendar, const std::vector<Text>& periods) {
  const auto isThat = [](const RyInterval& interval, const Text& period) {
    return interval.getProfileName() == RyInterval::kNonWork &&
           interval.getString(RyInterval::kInfo) == period;
  };
  const RyIntervalHandler& intervals = calendar.getIntervalHandler();
  return calendar.getProfileHandler().isEmpty() &&
         calendar.getString(RyCalendar::kSecondsPerDay).empty() &&
         calendar.getString(RyCalendar::kMergeCalendarName).empty() &&
         std::equal(intervals.begin(), intervals.end(), periods.begin(), periods.end(), isThat);
}

}  // namespace

void fillOverloadCalendar(RyCalendar& calendar, std::span<const RyCurve::Overload> overloads,
                          const GfObject& context) {
  std::vector<Text> periods;
  for (const auto& [start, end] : overloads) {
    if (start.time == end.time) continue;
    periods.push_back(RyTool::dateULongToString(context, start.time) + u',' +
                      RyTool::dateULongToString(context, end.time));
  }
  if (holdsOnly(calendar, periods)) return;
  calendar.clearValues();
  for (const Text& period : periods) calendar.addInterval(RyInterval::kNonWork, period);
  calendar.reapplyToGf();
}

}  // namespace app
