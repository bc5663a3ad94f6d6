#include "calendar/scheduling/floats.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "calendar/scheduling/activity_dates.h"
#include "calendar/scheduling/first_starts.h"
#include "calendar/work_counter.h"

namespace calendar {
namespace {

using Results = GsSchedulObject::Results;

// The room that neighbours which stay where they are leave to an activity. It reaches through
// points.
class Room {
 public:
  explicit Room(const Worksheet& sheet) : sheet_(sheet) {}

  // The dates that the successors leave to it; a start of 0 is free.
  Dates latestBeforeSuccessors(const GsNode& node);
  // The start that the predecessors leave to it when they end as late as they can.
  Seconds earliestAfterPredecessors(const GsNode& node);

 private:
  // How late a point can be, and the only activity that has to start by then.
  struct Latest {
    Seconds date = 0;
    const GsNode* onlyFirst = nullptr;
  };
  const Latest& latestOf(const GsNode& point);
  Seconds earliestOf(const GsNode& point);

  const Worksheet& sheet_;
  std::unordered_map<const GsNode*, Latest> latest_;
  std::unordered_map<const GsNode*, Seconds> earliest_;
};

bool isPoint(const GsNode& node) { return node.kind() != GsNode::Kind::activity; }

const Room::Latest& Room::latestOf(const GsNode& point) {
  const auto [found, isNew] = latest_.try_emplace(&point);
  Latest& latest = found->second;
  if (!isNew) return latest;
  const Dates dates = latestBeforeSuccessors(point);
  latest.date = earlierOf(dates.start, dates.end);
  if (point.kind() == GsNode::Kind::firstStart) {
    const std::vector<GsNode*> starters = findStarters(point, latest.date);
    latest.onlyFirst = starters.size() == 1 ? starters.front() : nullptr;
  }
  return latest;
}

Seconds Room::earliestOf(const GsNode& point) {
  const auto [found, isNew] = earliest_.try_emplace(&point);
  if (isNew) found->second = earliestAfterPredecessors(point);
  return earliest_[&point];
}

Dates Room::latestBeforeSuccessors(const GsNode& node) {
  Dates latest{0, isPoint(node) ? 0 : sheet_.project.scheduled.end};
  for (const GsLink* const link : node.outgoing()) {
    const GsNode& successor = *link->successor();
    if (link->isIdle() && !successor.startsTogether) continue;
    Dates dates = successor.results().early;
    if (isPoint(successor)) {
      const auto& [date, onlyFirst] = latestOf(successor);
      if (successor.kind() == GsNode::Kind::firstStart && onlyFirst != &node) continue;
      dates = {date, date};
    }
    latest = narrowed(latest, limitByLink(sheet_, *link, dates));
  }
  return latest;
}

Seconds Room::earliestAfterPredecessors(const GsNode& node) {
  Seconds earliest = isPoint(node) ? 0 : sheet_.project.scheduled.start;
  for (const GsLink* const link : node.incoming()) {
    const GsNode& predecessor = *link->predecessor();
    if (link->isIdle()) continue;
    Dates dates = predecessor.results().late;
    if (isPoint(predecessor)) dates.start = dates.end = earliestOf(predecessor);
    Seconds date = dateBehind(sheet_, *link, dates);
    if (date && !link->relation().reachesStart())
      date = WorkCounter(sheet_.project, node).subtract(date, node.getWork());
    earliest = node.kind() == GsNode::Kind::firstStart ? earlierOf(earliest, date)
                                                       : std::max(earliest, date);
  }
  return earliest;
}

void clearFloats(Results& results) { results = {results.early, results.late}; }

}  // namespace

void computeFloats(Worksheet& sheet) {
  using enum GsScheduler::Option;
  const auto wants = [&](std::uint32_t options) { return sheet.scheduler.hasOption(options); };
  Room room(sheet);
  for (std::size_t place = 0; place < sheet.touchedCount(); ++place) {
    GsNode& node = sheet.touched(place);
    if (isPoint(node)) {  // the room of all around it may have changed
      for (const GsLink* const link : node.incoming()) sheet.markFloats(*link->predecessor());
      for (const GsLink* const link : node.outgoing()) sheet.markFloats(*link->successor());
    }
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
      results.totalFloat =
          byEnd ? work.between(early.end, late.end) : work.between(early.start, late.start);
    }
    if (!wants(freeFloats | independentFloats | freeBackwardFloats)) continue;

    Dates latest{0, sheet.project.scheduled.end};
    results.freeFloat = 0;
    if (!node.actualEnd) {
      latest = narrowed(latest, room.latestBeforeSuccessors(node));
      results.freeFloat = work.between(early.end, latest.end);
      if (latest.start)
        results.freeFloat = std::min(results.freeFloat, work.between(early.start, latest.start));
    }
    if (!wants(independentFloats | freeBackwardFloats)) continue;

    const Seconds earliest = room.earliestAfterPredecessors(node);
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
      auto& [early, late, totalFloat, freeFloat, independent, backward] = results;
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
