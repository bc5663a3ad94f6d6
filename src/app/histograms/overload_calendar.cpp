/*
 * Turns a list of overload times into the non-working intervals of a calendar. The spans are
 * sorted and merged, written as texts and compared with what the calendar holds. When they differ,
 * it is emptied, filled anew and applied again.
 */
#include "app/histograms/overload_calendar.h"

#include <algorithm>
#include <vector>

#include "app/calendars/calendar.h"
#include "app/settings/date_converter.h"

namespace app {
namespace {

bool holdsOnly(const RyCalendar& calendar, const std::vector<Text>& periods) {
  const auto isThat = [](const RyInterval& interval, const Text& period) {
    return interval.getProfileName() == RyInterval::kNonWork &&
           interval.getString(RyInterval::kInfo) == period;
  };
  const RyIntervalHandler& intervals = calendar.getIntervalHandler();
  // Intervals are compared in order, and a different number of them counts as a difference too.
  return calendar.getProfileHandler().isEmpty() &&
         calendar.getString(RyCalendar::kSecondsPerDay).empty() &&
         calendar.getString(RyCalendar::kMergeCalendarName).empty() &&
         std::equal(intervals.begin(), intervals.end(), periods.begin(), periods.end(), isThat);
}

std::vector<DateSpan> joined(std::vector<DateSpan> spans) {
  std::ranges::sort(spans, {}, &DateSpan::start);
  std::vector<DateSpan> result;
  for (const DateSpan& span : spans) {
    if (span.start == 0 || span.start >= span.end) continue;
    // Spans that merely touch are merged as well: 10 to 20, 15 to 30 and 30 to 40 become 10 to 40.
    // This relies on the sorting by start.
    if (result.empty() || result.back().end < span.start) {
      result.push_back(span);
    } else {
      result.back().end = std::max(result.back().end, span.end);
    }
  }
  return result;
}

}  // namespace

void setOverloads(RyCalendar& calendar, std::vector<DateSpan> overloads, const GfObject& context) {
  RyTool::DateConverter converter(context);
  std::vector<Text> periods;
  for (const auto& [start, end] : joined(std::move(overloads)))
    periods.push_back(converter.toText(start) + u',' + converter.toText(end));
  if (holdsOnly(calendar, periods)) return;
  // Clearing has to come before adding, and the calendar is applied once, when it is complete.
  calendar.clearValues();
  for (const Text& period : periods) calendar.addInterval(RyInterval::kNonWork, period);
  calendar.reapplyToGf();
}

}  // namespace app
