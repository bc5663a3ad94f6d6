#include "calendar/scheduling/first_starts.h"

#include <algorithm>

#include "calendar/work_counter.h"

namespace calendar {

void holdMovers(Worksheet& sheet) {
  for (const std::uint32_t point : sheet.net.firstStarts()) {
    const Seconds start = sheet.early[point].start;
    std::vector<std::uint32_t> first;
    for (const auto& activity : sheet.net.startingWith(point))
      if (sheet.early[activity.number].start == start) first.push_back(activity.number);
    const WorkCounter work(sheet.project, *sheet.net.nodes()[point]);
    for (const std::uint32_t mover : first.size() > 1 ? sheet.net.findMovers(first) : first) {
      const Seconds own = sheet.early[mover].start;
      if (own) sheet.holds.push_back({mover, point, work.between(own, start)});
    }
  }
}

void holdEarliest(Worksheet& sheet) {
  for (const std::uint32_t point : sheet.net.firstStarts()) {
    const auto activities = sheet.net.startingWith(point);
    const auto startOf = [&](const auto& activity) { return sheet.late[activity.number].start; };
    const auto earliest = std::ranges::min_element(activities, {}, startOf);
    const Seconds latest = sheet.late[point].start;
    if (latest && earliest != activities.end() && startOf(*earliest) > latest)
      sheet.holds.push_back({earliest->number, point, 0});
  }
}

Seconds latestStartOf(const Worksheet& sheet, const Worksheet::Hold& hold,
                      const std::vector<Dates>& dates) {
  const Seconds date = dates[hold.firstStart].start;
  if (!date || !hold.ahead) return date;
  return WorkCounter(sheet.project, *sheet.net.nodes()[hold.firstStart]).subtract(date, hold.ahead);
}

}  // namespace calendar
