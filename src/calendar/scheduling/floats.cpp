#include "calendar/scheduling/floats.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "calendar/scheduling/activity_dates.h"
#include "calendar/work_counter.h"

namespace calendar {
namespace {

using Results = GsSchedulObject::Results;

// How late points can be while the activities behind them stay where they are; 0 is any.
using Room = std::map<const GsNode*, Dates>;

// The dates that the successors leave to an activity.
Dates latestBeforeSuccessors(const Worksheet& sheet, const GsNode& node, Room& room) {
  Dates latest;
  for (const GsLink* const link : node.outgoing()) {
    const GsNode& successor = *link->successor();
    Dates dates = successor.results().early;
    if (successor.isPoint()) {
      const auto [found, isNew] = room.try_emplace(&successor);
      if (isNew) found->second = latestBeforeSuccessors(sheet, successor, room);
      dates = found->second;
    }
    latest = narrowed(latest, limitByLink(sheet, *link, dates));
  }
  return node.isPoint() ? onDate(earlierOf(latest.start, latest.end)) : latest;
}

// The start that the predecessors leave to an activity when they end as late as they can.
Seconds earliestAfterPredecessors(const Worksheet& sheet, const GsNode& node,
                                  const WorkCounter& work) {
  Seconds earliest = sheet.project.scheduled.start;
  for (const GsLink* const link : node.incoming()) {
    Seconds date = dateBehind(sheet, *link, link->predecessor()->results().late);
    if (date && !link->relation().reachesStart()) date = work.subtract(date, node.getWork());
    earliest = std::max(earliest, date);
  }
  return earliest;
}

// How long an activity can wait until its last dates. Where it ends on the same day all the same,
// because half a day is lost in rounding, it has no day to spare. Hours of milestones count as
// none.
std::int32_t waitUntil(const GsNode& node, const WorkCounter& work, const Dates& last) {
  const Dates& early = node.results().early;
  if (last.end == early.end) return 0;
  const std::int32_t days = work.between(early.start, last.start);
  return node.getWork()
             ? days
             : std::min(days, work.between(work.unitAt(early.start), work.unitAt(last.start)));
}

// The time until others have to move, by the limits that they set. These are right but for rounded
// days; points have no dates that they keep.
std::int32_t freeFloatOf(const Worksheet& sheet, const GsNode& node, const WorkCounter& work,
                         const Dates& latest) {
  const auto leadsToPoint = [](const GsLink* link) { return link->successor()->isPoint(); };
  const auto leadsToLate = [](const GsLink* link) {
    const GsNode::Results& next = link->successor()->results();
    return next.late.end < next.early.end;
  };
  const Dates& early = node.results().early;
  if (work.countsDays() && !node.actualStart && !node.isPoint() &&
      std::ranges::none_of(node.outgoing(), leadsToPoint)) {
    // Others leave a critical one no time, unless they are late themselves.
    if (node.results().late.end == early.end && !node.endNotLaterThan &&
        std::ranges::none_of(node.outgoing(), leadsToLate))
      return 0;
    return waitUntil(node, work,
                     lastDates(sheet, node, latest, &Results::early, sheet.project.scheduled.end));
  }
  const std::int32_t free = work.between(early.end, latest.end);
  return latest.start ? std::min(free, work.between(early.start, latest.start)) : free;
}

void clearFloats(Results& results) { results = {results.early, results.late, results.draft}; }

}  // namespace

void computeFloats(Worksheet& sheet) {
  using enum GsScheduler::Option;
  const auto wants = [&](std::uint32_t options) { return sheet.scheduler.hasOption(options); };
  Room room;
  for (std::size_t place = 0; place < sheet.touchedCount(); ++place) {
    GsNode& node = sheet.touched(place);
    for (const GsLink* const link : node.incoming())  // a point may leave them another room
      if (node.isPoint() && link->binds()) sheet.markFloats(*link->predecessor());
    sheet.begin(&node);
    const WorkCounter work(sheet.project, node);
    Results& results = Worksheet::resultsOf(node);
    const auto& [early, late] = std::tie(results.early, results.late);
    if (!early.start || !late.start) {
      clearFloats(results);
      continue;
    }
    if (wants(totalFloats)) {
      const bool byEnd = node.actualStart && wants(elasticBackward);
      results.totalFloat = byEnd ? work.between(early.end, late.end) : waitUntil(node, work, late);
    }
    if (!wants(freeFloats | independentFloats | freeBackwardFloats)) continue;

    Dates latest{0, sheet.project.scheduled.end};
    results.freeFloat = 0;
    if (!node.actualEnd) {
      latest = narrowed(latest, latestBeforeSuccessors(sheet, node, room));
      results.freeFloat = freeFloatOf(sheet, node, work, latest);
    }
    if (!wants(independentFloats | freeBackwardFloats)) continue;

    const Seconds earliest = earliestAfterPredecessors(sheet, node, work);
    results.independentFloat = std::max(work.between(earliest, latest.end) - node.getWork(), 0);
    if (wants(freeBackwardFloats)) results.freeBackwardFloat = work.between(earliest, late.start);
  }
}

void clearFloats(Worksheet& sheet) {
  for (std::size_t place = 0; place < sheet.touchedCount(); ++place)
    clearFloats(Worksheet::resultsOf(sheet.touched(place)));
}

void computeLinkDates(Worksheet& sheet) {
  using Placement = GsLink::Placement;
  const auto wants = [&](std::uint32_t options) { return sheet.scheduler.hasOption(options); };
  for (std::size_t place = 0; place < sheet.touchedCount(); ++place) {
    const GsNode& node = sheet.touched(place);
    std::unordered_set<const GsNode*> met;
    for (GsLink* const link : node.incoming()) {
      const GsNode& predecessor = *link->predecessor();
      if (!met.insert(&predecessor).second) continue;
      const Relation relation = link->relation();
      const WorkCounter work(sheet.project, *link);
      const Placement placement = link->placement;
      const bool hasDates = relation.bindsDates() && placement != Placement::none &&
                            relation.leaving(predecessor.results().early) &&
                            relation.reaching(node.results().late);
      Results results = link->results();
      auto& [early, late, draft, totalFloat, freeFloat, independent, backward] = results;
      early = late = {};
      if (hasDates) {
        early.start = relation.leaving(predecessor.results().early);
        late.end = relation.reaching(node.results().late);
        early.end = work.add(early.start, relation.lag);
        late.start = work.subtract(late.end, relation.lag);
        if (placement == Placement::atPredecessor) late = early;
        if (placement == Placement::atSuccessor) early = late;
        if (wants(GsScheduler::totalFloats)) totalFloat = work.between(early.start, late.start);
        if (wants(GsScheduler::freeFloats))
          freeFloat = work.between(early.end, node.results().early.start);
      }
      sheet.store(*link, results);
    }
  }
}

}  // namespace calendar
