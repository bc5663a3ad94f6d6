#include "calendar/scheduling/first_starts.h"

#include <algorithm>
#include <utility>

#include "calendar/scheduling/activity_dates.h"

namespace calendar {
namespace {

// Where more ways than that lead through other first starts, one of them has to do. Then floats can
// be smaller than they are.
constexpr std::size_t kMany = 50;

// Where activities and their start wait for each other, days off can move both so many times.
constexpr int kMostMoves = 10;

}  // namespace

std::vector<GsNode*> findStarters(const GsNode& firstStart, Seconds latest) {
  std::vector<GsNode*> starters;
  if (!latest) return starters;
  const bool isTogether = firstStart.waitsForItself();
  for (const GsLink* const link : firstStart.incoming()) {
    const Seconds start = link->predecessor()->results().early.start;
    if ((!link->isIdle || isTogether) && start &&
        start <= std::max(latest, firstStart.results().early.start))
      starters.push_back(link->predecessor());
  }
  return starters;
}

void FirstStarts::demand(GsNode& firstStart, Seconds latest) {
  if (latest && firstStart.waitsForItself()) {  // the first has to stay that: there is no choice
    const GsLink* const first = findFirst(firstStart, &Results::early);
    GsNode& node = *first->predecessor();
    const Seconds early = node.results().early.start;
    const bool canSlip = timesMoved_[first] < kMostMoves;
    if (move(firstStart, node, canSlip ? std::max(latest, early) : early) && canSlip)
      ++timesMoved_[first];
    return;
  }
  drop(firstStart);
  const std::vector<Way> ways = waysTo(firstStart, {latest, latest});
  ways_[&firstStart] = {ways.begin(), ways.end()};
  goOn(firstStart);
}

Dates FirstStarts::narrow(GsNode& node, Dates limit) {
  const auto waiting = waiting_.extract(&node);
  if (!waiting) return limit;
  for (GsNode* const firstStart : waiting.mapped()) {
    if (nextOf(ways_[firstStart]) != &node) continue;  // there has been another demand since
    limit = narrowed(limit, goBack(*firstStart, node, limit));
    goOn(*firstStart);
  }
  return limit;
}

// What has to be in time so that an activity is. For a first start there are several ways.
std::vector<FirstStarts::Way> FirstStarts::waysTo(const GsNode& node, const Dates& latest) const {
  const auto turnOf = [&](GsNode* each) { return sheet_.turnOf(*each, &GsNode::Marks::late); };
  std::vector<Way> ways;
  if (node.kind() == GsNode::Kind::firstStart && !node.waitsForItself()) {
    for (GsNode* const starter : findStarters(node, latest.start))
      ways.push_back({{turnOf(starter), {latest.start, 0}}});
  }
  // Where one of them has to do with nobody else, no other can spoil them all.
  const bool isFree = ways.size() > 1 && std::ranges::any_of(ways, [](const Way& way) {
                        const GsNode& starter = *way.begin()->first.node;
                        return starter.incoming().empty() && starter.outgoing().size() == 1;
                      });
  if (isFree) return {Way()};
  if (!ways.empty()) return ways;
  Way& way = ways.emplace_back();
  for (const GsLink* const link : node.incoming())
    if (!link->isIdle) narrow(way, turnOf(link->predecessor()), limitByLink(sheet_, *link, latest));
  return ways;
}

void FirstStarts::narrow(Way& way, const Worksheet::Turn& turn, const Dates& latest) {
  if (latest == Dates()) return;
  Dates& known = way[turn];
  known = narrowed(known, latest);
}

// Null when there is nothing more to be weighed.
GsNode* FirstStarts::nextOf(const Ways& ways) {
  return ways.size() > 1 && !ways.begin()->empty() ? ways.rbegin()->begin()->first.node : nullptr;
}

void FirstStarts::goOn(GsNode& firstStart) {
  const Ways& ways = ways_[&firstStart];
  if (GsNode* const next = nextOf(ways)) {
    sheet_.visit(*next, &GsNode::Marks::late);
    waiting_[next].push_back(&firstStart);
  } else if (ways.size() == 1) {
    for (const auto& [turn, latest] : *ways.begin()) bind(firstStart, *turn.node, latest);
  }
}

// Lets the ways need what the activity waits for, as far as it isn't in time anyway. Answers what
// all of them need of it.
Dates FirstStarts::goBack(GsNode& firstStart, GsNode& node, const Dates& limit) {
  Ways& ways = ways_[&firstStart];
  std::vector<std::pair<Dates, Way>> here;  // those that need it, and when
  Dates easiest, enough;                    // the latest dates, also of those that need no other
  const Way first{{sheet_.turnOf(node, &GsNode::Marks::late), Dates()}};
  for (auto next = ways.lower_bound(first); next != ways.end();) {
    Way way = std::move(ways.extract(next++).value());
    const Dates need = way.extract(way.begin()).mapped();
    const Dates late = computeLateDates(sheet_, node, narrowed(limit, need));
    easiest = {std::max(easiest.start, late.start), std::max(easiest.end, late.end)};
    if (way.empty()) enough = std::max(enough, late);
    here.emplace_back(late, std::move(way));
  }
  const Dates common = ways.empty() ? easiest : Dates();
  const Dates anyway = computeLateDates(sheet_, node, limit);
  for (auto& [late, way] : here) {
    const bool isStricter = narrowed(late, enough) == late && !(way.empty() && late == enough);
    if (enough.start && isStricter) continue;
    if (late == anyway || late == common) {
      ways.insert(std::move(way));
      continue;
    }
    std::vector<Way> waysOn = waysTo(node, late);
    for (Way& on : waysOn) {
      for (const auto& [turn, latest] : way) narrow(on, turn, latest);
      ways.insert(std::move(on));
    }
  }
  if (node.kind() == GsNode::Kind::firstStart && ways.size() > kMany)
    ways.erase(std::next(ways.begin()), ways.end());
  firstStart.demand(node, common);
  return common;
}

void FirstStarts::bind(GsNode& firstStart, GsNode& node, const Dates& latest) {
  sheet_.mark(node, &GsNode::Marks::late);
  firstStart.demand(node, latest);
}

void FirstStarts::drop(GsNode& firstStart) {
  firstStart.dropDemands([this](GsNode& node) { sheet_.mark(node, &GsNode::Marks::late); });
}

bool FirstStarts::delayStarts() {
  GsNode* next = nullptr;  // that others can't delay any more
  Seconds start = 0;
  for (GsNode* const point : sheet_.firstStarts()) {
    if (!point->waitsForItself() || (next && next->level <= point->level)) continue;
    const GsLink* const first = findFirst(*point, &Results::early);
    if (!first) sheet_.project.arrange(false);  // fails
    const Seconds date = first->predecessor()->results().early.start;
    if (date > point->results().early.start) next = point, start = date;
  }
  if (!next) return false;
  for (const GsLink* const link : next->incoming())
    if (link->predecessor()->results().early.start <= start) ++timesMoved_[link];
  Worksheet::resultsOf(*next).early = {start, start};
  for (const GsLink* const link : next->outgoing())
    sheet_.mark(*link->successor(), &GsNode::Marks::early);
  return true;
}

bool FirstStarts::moveEarliest() {
  bool moves = false;
  for (GsNode* const point : sheet_.firstStarts()) {
    const Seconds latest = point->results().late.start;
    if (!latest || point->incoming().empty()) continue;
    const GsLink* const first = findFirst(*point, &Results::late);
    if (!first) sheet_.project.arrange(false);  // fails
    GsNode& earliest = *first->predecessor();
    if (earliest.results().late.start <= latest) continue;
    if (!move(*point, earliest, latest)) continue;
    if (point->waitsForItself()) ++timesMoved_[first];
    moves = true;
  }
  return moves;
}

// Answers false when the activity has to start by then anyway.
bool FirstStarts::move(GsNode& firstStart, GsNode& node, Seconds latest) {
  const auto known = node.demands().find(&firstStart);
  if (known != node.demands().end() && known->second.start == latest) return false;
  drop(firstStart);
  bind(firstStart, node, {latest, 0});
  return true;
}

// Null when all have moved too often: they can't start together with what they wait for.
const GsLink* FirstStarts::findFirst(const GsNode& point, Dates Results::*dates) {
  const bool isTogether = point.waitsForItself();
  const auto startOf = [&](const GsLink* link) {
    return (link->predecessor()->results().*dates).start;
  };
  const GsLink* first = nullptr;
  for (const GsLink* const link : point.incoming()) {
    if (isTogether ? timesMoved_[link] > kMostMoves : link->isIdle) continue;
    if (!first || startOf(link) < startOf(first)) first = link;
  }
  return first;
}

}  // namespace calendar
