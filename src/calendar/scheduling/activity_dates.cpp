#include "calendar/scheduling/activity_dates.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "calendar/work_counter.h"

namespace calendar {
namespace {

constexpr std::int64_t kAll = 10000;  // hundredths of a percent

bool isElastic(const Worksheet& sheet, const GsNode& node, GsScheduler::Option option) {
  if (node.maximumDuration == 0) return sheet.scheduler.hasOption(option);
  return node.maximumDuration > node.duration;
}

bool hasLag(const Worksheet& sheet, const Relation& relation) {
  return relation.lag != 0 ||
         (!relation.isToMember && sheet.scheduler.hasOption(GsScheduler::zeroLagsByCalendar));
}

// The other end of an activity. A milestone has only one date, also in time without work.
Seconds endFrom(const GsNode& node, const WorkCounter& work, Seconds start) {
  return node.getWork() ? work.add(start, node.getWork()) : start;
}
Seconds startBefore(const GsNode& node, const WorkCounter& work, Seconds end) {
  return node.getWork() ? work.subtract(end, node.getWork()) : end;
}

// The last end of an activity that starts by a date.
Seconds lastEndFrom(const GsNode& node, const WorkCounter& work, Seconds start) {
  return node.getWork() ? work.add(work.notBeyond(start), node.getWork()) : start;
}

// Milestones stand where the work before them ends, or else where the first work starts.
Seconds placeStart(const GsNode& node, const WorkCounter& work, Seconds date) {
  const bool isAtEnd = !node.getWork() && !node.isFirstMilestone;
  return isAtEnd ? work.nextWorkEnd(date) : work.nextWorkStart(date);
}

// The last date up to one at which a milestone can stand. What it waits for may end on its days
// off: then it stands behind these.
Seconds lastMilestone(const Worksheet& sheet, std::uint32_t number, const WorkCounter& work,
                      Seconds date) {
  const bool isFirst = sheet.net.nodes()[number]->isFirstMilestone;
  if (isFirst && work.nextWorkStart(date) == date) return date;
  const Seconds last = work.lastRoundEnd(date);
  const Seconds early = sheet.lateFollowsEarly ? sheet.early[number].end : 0;
  return early <= date ? std::max(last, early) : last;
}

// What a link asks of its successor; 0 for nothing.
Seconds dateBehind(const Worksheet& sheet, const SortedNet::Neighbour& predecessor) {
  const auto& [link, relation, number, isParallel] = predecessor;
  const Seconds date = relation.bindsDates() ? relation.leaving(sheet.early[number]) : 0;
  if (!date || !hasLag(sheet, relation)) return date;
  return WorkCounter(sheet.project, *link).add(date, relation.lag);
}

// What it leaves to its predecessor, likewise.
Seconds dateBefore(const Worksheet& sheet, const SortedNet::Neighbour& successor) {
  const auto& [link, relation, number, isParallel] = successor;
  const Seconds date = relation.bindsDates() ? lastReach(sheet, successor, sheet.late[number]) : 0;
  if (!date || !hasLag(sheet, relation)) return date;
  const WorkCounter work(sheet.project, *link);
  return work.subtract(work.notBeyond(date), relation.lag);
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

Seconds lastReach(const Worksheet& sheet, const SortedNet::Neighbour& successor,
                  const Dates& dates) {
  if (successor.relation.reachesStart()) return dates.start;
  const GsNode& node = *sheet.net.nodes()[successor.number];
  return node.getWork() ? WorkCounter(sheet.project, node).nextWorkStart(dates.end) : dates.end;
}

Dates computeEarlyPoint(const Worksheet& sheet, std::uint32_t number) {
  Seconds earliest = 0;
  for (const SortedNet::Neighbour& predecessor : sheet.net.predecessorsOf(number))
    earliest = std::max(earliest, dateBehind(sheet, predecessor));
  return {earliest, earliest};
}

Dates computeLatePoint(const Worksheet& sheet, std::uint32_t number) {
  Seconds latest = sheet.latestStart(number);
  for (const SortedNet::Neighbour& successor : sheet.net.successorsOf(number))
    latest = earlierOf(latest, dateBefore(sheet, successor));
  return {latest, latest};
}

Dates computeEarlyDates(const Worksheet& sheet, std::uint32_t number, Seconds earliestStart) {
  const GsNode& node = *sheet.net.nodes()[number];
  const WorkCounter work(sheet.project, node);
  const bool growsToFinish = isElastic(sheet, node, GsScheduler::elasticForward);
  Dates early{node.actualStart, node.actualEnd};
  Seconds requiredFinish = 0;
  if (!early.start) {
    Seconds start = earliestStart;
    for (const SortedNet::Neighbour& predecessor : sheet.net.predecessorsOf(number)) {
      const Seconds date = dateBehind(sheet, predecessor);
      if (!date) continue;
      if (predecessor.relation.reachesStart()) {
        start = std::max(start, date);
      } else if (growsToFinish) {
        requiredFinish = std::max(requiredFinish, date);
      } else {
        start = std::max(start, startBefore(node, work, date));
      }
    }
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

Dates computeLateDates(const Worksheet& sheet, std::uint32_t number, Seconds latestEnd) {
  const GsNode& node = *sheet.net.nodes()[number];
  const WorkCounter work(sheet.project, node);
  const bool growsToStart = isElastic(sheet, node, GsScheduler::elasticBackward);
  Dates late{node.actualStart, node.actualEnd};
  std::optional<Seconds> requiredStart;
  if (!late.end && late.start && !sheet.scheduler.hasOption(GsScheduler::elasticBackward)) {
    late.end = finishOf(sheet, node, work, late.start);
  } else if (!late.end) {
    late.end = latestEnd;
    const auto startBy = [&](Seconds date) {
      if (growsToStart) {
        requiredStart = std::min(requiredStart.value_or(latestEnd), date);
      } else {
        late.end = std::min(late.end, lastEndFrom(node, work, date));
      }
    };
    if (const Seconds latestStart = sheet.latestStart(number)) startBy(latestStart);
    for (const SortedNet::Neighbour& successor : sheet.net.successorsOf(number)) {
      const Seconds date = dateBefore(sheet, successor);
      if (!date) continue;
      successor.relation.leavesStart() ? startBy(date) : void(late.end = std::min(late.end, date));
    }
    late.end = node.getWork() ? work.lastRoundEnd(work.notBeyond(late.end))
                              : lastMilestone(sheet, number, work, late.end);
  }
  if (!late.start) late.start = startBefore(node, work, late.end);
  if (requiredStart) late.start = std::min(late.start, work.previousWorkEnd(*requiredStart));
  if (node.getWork() && late.start != node.actualStart) late.start = work.nextWorkStart(late.start);
  return late;
}

}  // namespace calendar
