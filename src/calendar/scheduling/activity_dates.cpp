#include "calendar/scheduling/activity_dates.h"

#include <algorithm>
#include <limits>
#include <map>
#include <utility>

#include "calendar/work_counter.h"
#include "foundation/core/error.h"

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

// Milestones stand where the work before them ends, or else where the first work starts.
Seconds placeStart(const GsNode& node, const WorkCounter& work, Seconds date) {
  const bool isAtEnd = !node.getWork() && !node.isFirstMilestone;
  return isAtEnd ? work.nextWorkEnd(date) : work.nextWorkStart(date);
}

// The dates of an activity that starts as soon as it can from a date on. Points stand anywhere.
Dates datesFrom(const GsNode& node, const WorkCounter& work, Seconds date) {
  if (node.isPoint()) return onDate(date);
  const Seconds start = placeStart(node, work, date);
  return {start, endFrom(node, work, start)};
}

// The first start from which an activity reaches an end; days off before that are free. Counted
// back, rounded days miss it where some are shorter.
Seconds firstStartTo(const GsNode& node, const WorkCounter& work, Seconds end) {
  Seconds start = startBefore(node, work, end);
  if (!node.getWork()) return start;
  const auto endOf = [&](Seconds from) { return endFrom(node, work, from); };
  const auto reaches = [&](Seconds from) { return work.nextWorkStart(endOf(from)) >= end; };
  while (!reaches(start)) start = work.startAfter(start);
  if (endOf(start) <= end) return start;
  // Where people work for much longer than a day of work takes, a day before is the same start.
  for (Seconds other = 0; (other = work.startBefore(start, 1)) < start && reaches(other);)
    start = other;
  return start;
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

// The latest dates at which links have reached activities without harm. Many ways can lead to one.
using Asked = std::map<const GsNode*, Seconds>;

// Whether all that follows an activity with these dates can keep its own latest ones.
bool leavesInTime(const Worksheet& sheet, const GsNode& node, const Dates& dates, KnownDates known,
                  Asked& asked) {
  return std::ranges::all_of(node.outgoing(), [&](const GsLink* link) {
    GsNode& next = *link->successor();
    const Dates& latest = next.results().*known;
    const Seconds reached = dateBehind(sheet, *link, dates);
    const Seconds last = reached ? lastReach(sheet, *link, latest) : 0;
    if (!last || reached <= last) return true;
    if (next.actualStart || next.actualEnd) return false;
    const WorkCounter work(sheet.project, next);
    if (work.unitAt(reached) > work.nextWorkStart(last)) return false;
    // Work that starts at a later hour can end on the same day, and days off delay no milestone.
    next.isAsked = true;
    const Dates moved = datesFrom(next, work, reached);
    if (!next.isPoint() && next.getWork() && !link->relation().reachesStart()) return false;
    Seconds& harmless = asked[&next];  // else nobody asks again
    if (reached <= harmless) return true;
    harmless = reached;
    if (next.isPoint()) return leavesInTime(sheet, next, moved, known, asked);
    const Seconds own = next.endNotLaterThan;
    const Seconds latestEnd = next.getWork() ? latest.end : own ? own : sheet.project.scheduled.end;
    return moved.end <= latestEnd && leavesInTime(sheet, next, moved, known, asked);
  });
}

bool leavesInTime(const Worksheet& sheet, const GsNode& node, const Dates& dates,
                  KnownDates known) {
  Asked asked;
  return leavesInTime(sheet, node, dates, known, asked);
}

// Where calendars have no work that late, it isn't so.
bool isSo(const auto& question) {
  try {
    return question();
  } catch (const foundation::KlError&) {
    return false;
  }
}

// The last date that is in time, up to one to which counting back has led: rounded days miss it
// where some are shorter.
Seconds lastInTime(const WorkCounter& work, Seconds date, const auto& isInTime) {
  int step = 1;
  for (; !isInTime(date); step *= 2) date = work.startBefore(date, step);
  for (step /= 4; step > 0; step /= 2)
    if (const Seconds later = work.startBefore(date, -step); isInTime(later)) date = later;
  return date;
}

// The same for the start of work; rounded days can also stop too early.
void findLastStart(const WorkCounter& work, Seconds date, const auto& isInTime) {
  Seconds start = lastInTime(work, date, isInTime);
  if (work.countsDays())
    while (isInTime(start = work.startAfter(start))) {
    }
}

// Milestones stand at the end of work, or behind the days off on which that ends for which they
// wait. The first ones stand where work starts.
Seconds lastMilestone(const Worksheet& sheet, const GsNode& node, const WorkCounter& work,
                      Seconds date, const auto& isInTime) {
  Seconds last = lastInTime(work, isInTime(date) ? date : work.lastRoundEnd(date), isInTime);
  for (Seconds next = work.nextWorkStart(last);; next = work.startAfter(last)) {
    const Seconds end = work.lastRoundEnd(next);
    if (end > last && !isInTime(end)) break;
    last = std::max(last, end);
    if (!isInTime(next)) break;
    last = next;
    if (!work.countsDays()) break;
  }
  if (node.isFirstMilestone && work.nextWorkStart(last) == last) return last;
  const Seconds early = sheet.lateFollowsEarly ? node.results().early.end : 0;
  const Seconds end = work.lastRoundEnd(last);
  return early <= last ? std::max(end, early) : end;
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
      start = std::max(start, firstStartTo(node, work, std::exchange(requiredFinish, 0)));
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
  return lastDates(sheet, node, limit, known, latestEnd);
}

Dates lastDates(const Worksheet& sheet, const GsNode& node, const Dates& limit, KnownDates known,
                Seconds latestEnd) {
  const WorkCounter work(sheet.project, node);
  Dates last;  // that were in time
  const auto isInTime = [&](Seconds date) {
    return isSo([&] {
      const Dates dates = datesFrom(node, work, date);
      const bool isTooLate = (node.isFirstMilestone ? date : dates.end) > latestEnd;
      if (!node.isPoint() && isTooLate) return false;
      if (!leavesInTime(sheet, node, dates, known)) return false;
      last = dates;
      return true;
    });
  };
  const auto canEnd = [&](Seconds end) {
    return isSo([&] { return leavesInTime(sheet, node, {0, end}, known); });
  };
  if (node.isPoint()) {
    const Seconds date = earlierOf(limit.start, limit.end);
    return onDate(date ? lastInTime(work, date, isInTime) : 0);
  }
  Dates late{node.actualStart, node.actualEnd};
  if (hasLateEnd(sheet, node)) {
    if (!late.end) late.end = finishOf(sheet, node, work, late.start);
    if (late.start) return late;
    late.start = startBefore(node, work, late.end);
    return {node.getWork() ? work.nextWorkStart(late.start) : late.start, late.end};
  }
  const bool grows = limit.start && isElastic(sheet, node, GsScheduler::elasticBackward);
  late.end = earlierOf(limit.end, latestEnd);
  if (limit.start && !grows) late.end = std::min(late.end, endFrom(node, work, limit.start));
  if (!node.getWork()) {
    late.end = lastMilestone(sheet, node, work, late.end, isInTime);
    return late.start ? late : onDate(late.end);
  }
  late.end = work.lastRoundEnd(work.notBeyond(late.end));
  if (!grows && !late.start) {
    findLastStart(work, work.nextWorkStart(startBefore(node, work, late.end)), isInTime);
    return last;
  }
  late.end = lastInTime(work, late.end, canEnd);
  if (!late.start) late.start = startBefore(node, work, late.end);
  if (grows)
    late.start = std::min(late.start, work.previousWorkEnd(std::min(limit.start, latestEnd)));
  if (late.start != node.actualStart) late.start = work.nextWorkStart(late.start);
  return late;
}

}  // namespace calendar
