#include "calendar/scheduling/activity_dates.h"

#include <algorithm>
#include <limits>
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

// Whether the successor of a link can keep its latest dates when the predecessor has these.
bool keepsDates(const Worksheet& sheet, const GsLink& link, const Dates& dates, KnownDates known) {
  const GsNode& next = *link.successor();
  const Dates& latest = next.results().*known;
  const Seconds reached = dateBehind(sheet, link, dates);
  const Seconds last = reached ? lastReach(sheet, link, latest) : 0;
  if (!last || reached <= std::max(last, latest.reach)) return true;
  if (!next.getWork() || !link.relation().reachesStart() || hasLateEnd(sheet, next)) return false;
  // Work that starts at a later hour can end on the same day.
  if (reached >= last + kDay) return false;
  const WorkCounter work(sheet.project, next);
  return work.unitAt(reached) <= last && datesFrom(next, work, reached).end <= latest.end;
}

// Takes the later dates unless they are too late.
bool goesOnTo(const Dates& later, Dates& last) {
  if (later.reach) last = later;
  return later.reach != 0;
}

// The last dates that are in time, up to one to which counting back has led: rounded days miss them
// where some are shorter. `datesInTime` tells those from a date on; their reach is that date, or 0
// when they are too late.
Dates lastInTime(const WorkCounter& work, Seconds date, const auto& datesInTime) {
  Dates last = datesInTime(date);
  int step = 1;
  for (; !last.reach; step *= 2) last = datesInTime(date = work.startBefore(date, step));
  for (step /= 4; step > 0; step /= 2)
    goesOnTo(datesInTime(work.startBefore(last.reach, -step)), last);
  return last;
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
  const auto leavesInTime = [&](const Dates& dates) {
    return std::ranges::all_of(node.outgoing(), [&](const GsLink* link) {
      return keepsDates(sheet, *link, dates, known);
    });
  };
  // Days off behind the latest end are free. Where calendars have no work that late, it isn't so.
  const auto datesInTime = [&](Seconds date) {
    try {
      const Dates dates = datesFrom(node, work, date);
      const bool isInTime = (node.isPoint() || dates.end <= latestEnd ||
                             dates.end <= work.nextWorkStart(latestEnd)) &&
                            leavesInTime(dates);
      return isInTime ? Dates{dates.start, dates.end, date} : Dates();
    } catch (const foundation::KlError&) {
      return Dates();
    }
  };
  if (node.isPoint()) {
    Seconds date = earlierOf(limit.start, limit.end);
    if (!date) return {};
    date = lastInTime(work, date, datesInTime).reach;
    return {date, date, datesInTime(work.nextWorkStart(date)).reach};
  }
  Dates late{node.actualStart, node.actualEnd};
  if (hasLateEnd(sheet, node)) {
    if (!late.end) late.end = finishOf(sheet, node, work, late.start);
    if (late.start) return late;
    late.start = startBefore(node, work, late.end);
    return {node.getWork() ? work.nextWorkStart(late.start) : late.start, late.end};
  }
  const bool grows =
      node.getWork() && limit.start && isElastic(sheet, node, GsScheduler::elasticBackward);
  late.end = earlierOf(limit.end, latestEnd);
  if (limit.start && !grows) late.end = std::min(late.end, endFrom(node, work, limit.start));
  if (grows || late.start) {
    const auto endInTime = [&](Seconds end) {
      return leavesInTime({0, end}) ? Dates{0, end, end} : Dates();
    };
    late.end = lastInTime(work, work.lastRoundEnd(work.notBeyond(late.end)), endInTime).end;
    if (!late.start) late.start = startBefore(node, work, late.end);
    if (grows)
      late.start = std::min(late.start, work.previousWorkEnd(std::min(limit.start, latestEnd)));
    if (late.start != node.actualStart) late.start = work.nextWorkStart(late.start);
    return late;
  }
  const Seconds near = node.getWork() ? work.startBefore(late.end, node.getWork()) : late.end;
  Dates last = lastInTime(work, near, datesInTime);
  // Days off may follow, and rounded days can also stop too early.
  const Seconds next = work.nextWorkStart(last.reach);
  if (next == last.reach || goesOnTo(datesInTime(next), last))
    while (work.countsDays() && goesOnTo(datesInTime(work.startAfter(last.reach)), last)) {
    }
  // Others may work where this calendar has days off, so a milestone also stands before those.
  const Seconds end = node.getWork() ? 0 : work.lastRoundEnd(near);
  if (end > last.reach) goesOnTo(datesInTime(end), last);
  const Seconds early = sheet.lateFollowsEarly ? node.results().early.start : 0;
  if (early > last.reach) goesOnTo(datesInTime(early), last);
  if (node.getWork()) return {last.start, last.end};
  // Milestones stand at the end of work, the first ones where work starts.
  if (!node.isFirstMilestone || last.start != last.reach)
    last.start = work.lastRoundEnd(last.reach);
  if (early <= last.reach) last.start = std::max(last.start, early);
  return {last.start, last.start, last.reach};
}

}  // namespace calendar
