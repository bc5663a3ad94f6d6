#include "calendar/scheduling/floats.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "calendar/scheduling/activity_dates.h"
#include "calendar/scheduling/first_starts.h"
#include "calendar/work_counter.h"

namespace calendar {
namespace {

using Results = GsSchedulObject::Results;

Seconds borderFor(const Worksheet& sheet, std::uint32_t number, Seconds Dates::*border) {
  return sheet.net.isPoint(number) ? 0 : sheet.project.scheduled.*border;
}

// The dates that the successors leave to an activity; a start of 0 is free.
Dates latestBeforeSuccessors(const Worksheet& sheet, std::uint32_t number) {
  Dates latest{sheet.latestStart(number), borderFor(sheet, number, &Dates::end)};
  for (const SortedNet::Neighbour& successor : sheet.net.successorsOf(number)) {
    const auto& [link, relation, other, isParallel] = successor;
    Seconds date = relation.bindsDates() ? lastReach(sheet, successor, sheet.early[other]) : 0;
    if (!date) continue;
    if (relation.lag != 0) date = WorkCounter(sheet.project, *link).subtract(date, relation.lag);
    Seconds& bound = relation.leavesStart() ? latest.start : latest.end;
    bound = earlierOf(bound, date);
  }
  return latest;
}

// The start that the predecessors leave to an activity when they end as late as they can.
Seconds earliestAfterPredecessors(const Worksheet& sheet, std::uint32_t number,
                                  const WorkCounter& work, std::int32_t duration) {
  Seconds earliest = borderFor(sheet, number, &Dates::start);
  for (const auto& [link, relation, predecessor, isParallel] : sheet.net.predecessorsOf(number)) {
    Seconds date = relation.bindsDates() ? relation.leaving(sheet.late[predecessor]) : 0;
    if (!date) continue;
    if (relation.lag != 0) date = WorkCounter(sheet.project, *link).add(date, relation.lag);
    if (!relation.reachesStart()) date = work.subtract(date, duration);
    earliest = std::max(earliest, date);
  }
  return earliest;
}

void clearFloats(GsNode& node) {
  for (const auto result : {&Results::totalFloat, &Results::freeFloat, &Results::independentFloat,
                            &Results::freeBackwardFloat}) {
    node.store(result, 0);
  }
}

// From here on, points have the dates that the activities around them leave to each other: so
// floats reach through them.
void openPoints(Worksheet& sheet) {
  const auto mark = [&](SortedNet::Neighbours neighbours) {
    for (const auto& neighbour : neighbours) sheet.marks[neighbour.number].floats = true;
  };
  std::ranges::fill(sheet.latestStarts, 0);
  const std::vector<std::uint32_t>& order = sheet.net.order();
  for (const std::uint32_t number : std::views::reverse(order)) {
    if (!sheet.net.isPoint(number)) continue;
    if (sheet.marks[number].floats) mark(sheet.net.predecessorsOf(number));
    const Dates latest = latestBeforeSuccessors(sheet, number);
    sheet.early[number].start = sheet.early[number].end = earlierOf(latest.start, latest.end);
  }
  for (const std::uint32_t number : order) {
    if (!sheet.net.isPoint(number)) continue;
    if (sheet.marks[number].floats) mark(sheet.net.successorsOf(number));
    const WorkCounter work(sheet.project, *sheet.net.nodes()[number]);
    Seconds earliest = earliestAfterPredecessors(sheet, number, work, 0);
    for (const auto& activity : sheet.net.startingWith(number))
      earliest = earlierOf(earliest, sheet.late[activity.number].start);
    sheet.late[number] = {earliest, earliest};
  }
  for (const Worksheet::Hold& hold : sheet.holds) {
    Seconds& latest = sheet.latestStarts[hold.activity];
    latest = earlierOf(latest, latestStartOf(sheet, hold, sheet.early));
    if (sheet.marks[hold.firstStart].floats) sheet.marks[hold.activity].floats = true;
  }
}

}  // namespace

void computeFloats(Worksheet& sheet) {
  if (sheet.net.hasPoints()) openPoints(sheet);
  using enum GsScheduler::Option;
  const auto wants = [&](std::uint32_t options) { return sheet.scheduler.hasOption(options); };
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number) {
    if (!sheet.marks[number].floats) continue;
    sheet.beginNode(number);
    GsNode& node = *sheet.net.nodes()[number];
    const WorkCounter work(sheet.project, node);
    const auto& [early, late] = std::tie(node.results().early, node.results().late);
    if (!early.start || !late.start) {
      clearFloats(node);
      continue;
    }
    if (wants(totalFloats)) {
      const bool byEnd = node.actualStart && wants(elasticBackward);
      node.store(&Results::totalFloat,
                 byEnd ? work.between(early.end, late.end) : work.between(early.start, late.start));
    }
    if (!wants(freeFloats | independentFloats | freeBackwardFloats)) continue;

    Dates latest{0, sheet.project.scheduled.end};
    std::int32_t freeFloat = 0;
    if (!node.actualEnd) {
      latest = latestBeforeSuccessors(sheet, number);
      latest.end = earlierOf(latest.end, sheet.project.scheduled.end);  // that of a point is open
      freeFloat = work.between(early.end, latest.end);
      if (latest.start) freeFloat = std::min(freeFloat, work.between(early.start, latest.start));
    }
    node.store(&Results::freeFloat, freeFloat);
    if (!wants(independentFloats | freeBackwardFloats)) continue;

    const Seconds earliest = earliestAfterPredecessors(sheet, number, work, node.getWork());
    const std::int32_t room = work.between(earliest, latest.end) - node.getWork();
    node.store(&Results::independentFloat, std::max(room, 0));
    if (wants(freeBackwardFloats)) {
      node.store(&Results::freeBackwardFloat, work.between(earliest, late.start));
    }
  }
}

void clearFloats(const Worksheet& sheet) {
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number)
    if (sheet.marks[number].floats) clearFloats(*sheet.net.nodes()[number]);
}

void computeLinkDates(const Worksheet& sheet) {
  using Placement = GsLink::Placement;
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number) {
    for (const auto& [link, relation, predecessor, isParallel] : sheet.net.predecessorsOf(number)) {
      if (isParallel) continue;
      const WorkCounter work(sheet.project, *link);
      const Placement placement = link->placement;
      const bool hasDates = relation.bindsDates() && placement != Placement::none &&
                            relation.leaving(sheet.early[predecessor]) &&
                            relation.reaching(sheet.late[number]);
      Dates early;
      Dates late;
      if (hasDates) {
        early.start = relation.leaving(sheet.early[predecessor]);
        late.end = relation.reaching(sheet.late[number]);
        early.end = work.add(early.start, relation.lag);
        late.start = work.subtract(late.end, relation.lag);
        if (placement == Placement::atPredecessor) late = early;
        if (placement == Placement::atSuccessor) early = late;
      }
      link->store(&Results::early, early);
      link->store(&Results::late, late);
      if (!hasDates) continue;
      if (sheet.scheduler.hasOption(GsScheduler::totalFloats)) {
        link->store(&Results::totalFloat, work.between(early.start, late.start));
      }
      if (sheet.scheduler.hasOption(GsScheduler::freeFloats)) {
        link->store(&Results::freeFloat, work.between(early.end, sheet.early[number].start));
      }
    }
  }
}

}  // namespace calendar
