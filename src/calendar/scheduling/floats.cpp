#include "calendar/scheduling/floats.h"

#include <algorithm>

#include "calendar/scheduling/activity_dates.h"
#include "calendar/work_counter.h"

namespace calendar {
namespace {

using Results = GsSchedulObject::Results;

// The dates that the successors leave to an activity; a start of 0 is free.
Dates latestBeforeSuccessors(const Worksheet& sheet, std::uint32_t number) {
  Dates latest{0, sheet.project.scheduled.end};
  for (const SortedNet::Neighbour& successor : sheet.net.successorsOf(number)) {
    const auto& [link, relation, other, isParallel] = successor;
    if (!relation.bindsDates()) continue;
    Seconds date = lastReach(sheet, successor, sheet.early[other]);
    if (relation.lag != 0) date = WorkCounter(sheet.project, *link).subtract(date, relation.lag);
    Seconds& bound = relation.leavesStart() ? latest.start : latest.end;
    if (bound == 0 || date < bound) bound = date;
  }
  return latest;
}

// The start that the predecessors leave to an activity when they end as late as they can.
Seconds earliestAfterPredecessors(const Worksheet& sheet, std::uint32_t number,
                                  const WorkCounter& work, std::int32_t duration) {
  Seconds earliest = sheet.project.scheduled.start;
  for (const auto& [link, relation, predecessor, isParallel] : sheet.net.predecessorsOf(number)) {
    if (!relation.bindsDates()) continue;
    Seconds date = relation.leaving(sheet.late[predecessor]);
    if (relation.lag != 0) date = WorkCounter(sheet.project, *link).add(date, relation.lag);
    if (!relation.reachesStart()) date = work.subtract(date, duration);
    earliest = std::max(earliest, date);
  }
  return earliest;
}

}  // namespace

void computeFloats(const Worksheet& sheet) {
  using enum GsScheduler::Option;
  const auto wants = [&](std::uint32_t options) { return sheet.scheduler.hasOption(options); };
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number) {
    if (!sheet.marks[number].floats) continue;
    sheet.beginNode(number);
    GsNode& node = *sheet.net.nodes()[number];
    const WorkCounter work(sheet.project, node);
    const Dates& early = sheet.early[number];
    const Dates& late = sheet.late[number];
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
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number) {
    if (!sheet.marks[number].floats) continue;
    for (const auto result : {&Results::totalFloat, &Results::freeFloat, &Results::independentFloat,
                              &Results::freeBackwardFloat}) {
      sheet.net.nodes()[number]->store(result, 0);
    }
  }
}

void computeLinkDates(const Worksheet& sheet) {
  using Placement = GsLink::Placement;
  for (std::uint32_t number = 0; number < sheet.marks.size(); ++number) {
    for (const auto& [link, relation, predecessor, isParallel] : sheet.net.predecessorsOf(number)) {
      if (isParallel) continue;
      const WorkCounter work(sheet.project, *link);
      const Placement placement = link->placement;
      const bool hasDates = relation.bindsDates() && placement != Placement::none;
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
