#include "calendar/scheduling/activity_dates.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "calendar/work_counter.h"

namespace calendar {
namespace {

constexpr std::int64_t kAll = 10000;  // hundredths of a percent

bool isElastic(const Worksheet& sheet, const GsNode& node, GsScheduler::Option option) {
  if (node.maximumDuration == 0) return sheet.scheduler.hasOption(option);
  return node.maximumDuration > node.duration;
}

bool hasLag(const Worksheet& sheet, const Relation& relation) {
  return relation.lag != 0 || sheet.scheduler.hasOption(GsScheduler::zeroLagsByCalendar);
}

// The other end of an activity. A milestone has only one date, also in time without work.
Seconds endFrom(const GsNode& node, const WorkCounter& work, Seconds start) {
  return node.getWork() ? work.add(start, node.getWork()) : start;
}
Seconds startBefore(const GsNode& node, const WorkCounter& work, Seconds end) {
  return node.getWork() ? work.subtract(end, node.getWork()) : end;
}

// The last end of an activity that starts by a date. On its days off it can't start, but before.
Seconds lastEndFrom(const GsNode& node, const WorkCounter& work, Seconds start) {
  if (!node.getWork()) return start;
  const Seconds last = work.notBeyond(start);
  const bool isOff = work.nextWorkStart(last) > start;
  return work.add(isOff ? work.subtract(last, 1) : last, node.getWork());
}

// Milestones stand where the work before them ends, or else where the first work starts.
Seconds placeStart(const GsNode& node, const WorkCounter& work, Seconds date) {
  const bool isAtEnd = !node.getWork() && !node.isFirstMilestone;
  return isAtEnd ? work.nextWorkEnd(date) : work.nextWorkStart(date);
}

// The last date up to one at which a milestone can stand. What it waits for may end on its days
// off: then it stands behind these.
Seconds lastMilestone(const Worksheet& sheet, const GsNode& node, const WorkCounter& work,
                      Seconds date) {
  if (node.isFirstMilestone && work.nextWorkStart(date) == date) return date;
  const Seconds last = work.lastRoundEnd(date);
  const Seconds early = sheet.lateFollowsEarly ? node.results().early.end : 0;
  return early <= date ? std::max(last, early) : last;
}

// What has happened tells the end: others have no say in it.
bool hasLateEnd(const Worksheet& sheet, const GsNode& node) {
  return node.actualEnd ||
         (node.actualStart && !sheet.scheduler.hasOption(GsScheduler::elasticBackward));
}

// The last date at which a link can reach its successor, when that stays where it is: days off
// behind its end are free.
Seconds lastReach(const Worksheet& sheet, const GsLink& link, const Dates& successor) {
  if (link.relation().reachesStart()) return successor.start;
  const GsNode& node = *link.successor();
  return node.getWork() ? WorkCounter(sheet.project, node).nextWorkStart(successor.end)
                        : successor.end;
}

// When work that starts at a date is done: by what is known of its progress, else by its duration.
Seconds finishOf(const Worksheet& sheet, const GsNode& node, const WorkCounter& work,
                 Seconds start) {
  using Kind = GsNode::Progress::Kind;
  const GsNode::Progress& progress = node.progress;
  Seconds statusDate = node.statusDate;
  if (!statusDate) statusDate = sheet.project.getStatusDate();
  const bool hasStarted = node.actualStart && node.actualStart <= statusDate;
  if (hasStarted && progress.kind == Kind::remainingDuration) {
    return work.add(statusDate, progress.remainingDuration);
  }
  if (hasStarted && progress.kind == Kind::percentComplete) {
    const std::int64_t percent = progress.percentComplete;
    const std::int64_t done = work.between(start, statusDate);
    const std::int64_t left = (done * (kAll - percent) + percent / 2) / percent;
    constexpr std::int64_t most = std::numeric_limits<std::int32_t>::max();
    if (done > 0 || percent == kAll) {
      return work.add(statusDate, static_cast<std::int32_t>(std::min(left, most)));
    }
  }
  return endFrom(node, work, start);
}

}  // namespace

Seconds dateBehind(const Worksheet& sheet, const GsLink& link, const Dates& predecessor) {
  const Relation relation = link.relation();
  const Seconds date = relation.bindsDates() ? relation.leaving(predecessor) : 0;
  if (!date || !hasLag(sheet, relation)) return date;
  return WorkCounter(sheet.project, link).add(date, relation.lag);
}

Dates limitByLink(const Worksheet& sheet, const GsLink& link, const Dates& successor) {
  const Relation relation = link.relation();
  Seconds date = relation.bindsDates() ? lastReach(sheet, link, successor) : 0;
  if (date && hasLag(sheet, relation)) {
    const WorkCounter work(sheet.project, link);
    const Seconds reached = date;
    if (relation.lag != 0 || work.add(date, 0) != date)  // else nothing lies between them
      date = work.subtract(work.notBeyond(date), relation.lag);
    const Seconds start = work.nextWorkStart(date);  // days begin before their work
    if (relation.leavesStart() && work.add(start, relation.lag) <= reached) date = start;
  }
  return relation.leavesStart() ? Dates{date, 0} : Dates{0, date};
}

Dates computeEarlyDates(const Worksheet& sheet, const GsNode& node, KnownDates known,
                        Seconds earliestStart) {
  const WorkCounter work(sheet.project, node);
  const bool growsToFinish = isElastic(sheet, node, GsScheduler::elasticForward);
  Dates early{node.actualStart, node.actualEnd};
  Seconds requiredFinish = 0;
  if (!early.start) {
    Seconds start = node.isPoint() ? 0 : earliestStart;
    for (const GsLink* const link : node.incoming()) {
      Seconds& latest = link->relation().reachesStart() ? start : requiredFinish;
      latest = std::max(latest, dateBehind(sheet, *link, link->predecessor()->results().*known));
    }
    if (node.isPoint()) return onDate(std::max(start, requiredFinish));
    if (requiredFinish && !growsToFinish)
      start = std::max(start, startBefore(node, work, std::exchange(requiredFinish, 0)));
    early.start = placeStart(node, work, start);
  }
  if (!early.end) {
    early.end = finishOf(sheet, node, work, early.start);
    if (requiredFinish) early.end = std::max(early.end, work.nextWorkEnd(requiredFinish));
  } else if (!node.actualStart && !sheet.scheduler.hasOption(GsScheduler::elasticForward)) {
    early.start = startBefore(node, work, early.end);
  }
  return early;
}

Dates computeLateDates(const Worksheet& sheet, const GsNode& node, KnownDates known,
                       Seconds latestEnd) {
  Dates limit;
  for (const GsLink* const link : node.outgoing())
    limit = narrowed(limit, limitByLink(sheet, *link, link->successor()->results().*known));
  if (node.isPoint()) return onDate(earlierOf(limit.start, limit.end));
  const WorkCounter work(sheet.project, node);
  const bool growsToStart = isElastic(sheet, node, GsScheduler::elasticBackward);
  Dates late{node.actualStart, node.actualEnd};
  bool grows = false;
  if (hasLateEnd(sheet, node)) {
    if (!late.end) late.end = finishOf(sheet, node, work, late.start);
  } else {
    late.end = earlierOf(limit.end, latestEnd);
    grows = limit.start && growsToStart;
    if (limit.start && !grows) late.end = std::min(late.end, lastEndFrom(node, work, limit.start));
    late.end = node.getWork() ? work.lastRoundEnd(work.notBeyond(late.end))
                              : lastMilestone(sheet, node, work, late.end);
  }
  if (!late.start) late.start = startBefore(node, work, late.end);
  if (grows)
    late.start = std::min(late.start, work.previousWorkEnd(std::min(limit.start, latestEnd)));
  if (node.getWork() && late.start != node.actualStart) late.start = work.nextWorkStart(late.start);
  return late;
}

}  // namespace calendar
