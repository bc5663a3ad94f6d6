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
  const Seconds early = firstStart.results().early.start;
  for (const GsLink* const link : firstStart.incoming()) {
    if (link->isIdle() && !firstStart.startsTogether) continue;
    const Seconds start = link->predecessor()->results().early.start;
    if (start && start <= (link->isIdle() ? early : std::max(latest, early)))
      starters.push_back(link->predecessor());
  }
  return starters;
}

void FirstStarts::demand(GsNode& firstStart, Seconds latest) {
  const Seconds early = firstStart.results().early.start;
  const bool isTogether = latest && firstStart.startsTogether;
  if (isTogether) latest = std::max(latest, early);  // others wait for those that start with it
  if (isTogether && !met_.emplace(&firstStart, latest).second) return;
  drop(firstStart);
  std::vector<GsNode*> starters = findStarters(firstStart, latest);
  // Where activities move to their late dates, one has to do for all of them at once.
  if (sheet_.scheduler.hasOption(GsScheduler::startNodesLate) && !starters.empty())
    starters = {*std::ranges::min_element(
        starters, {}, [](const GsNode* starter) { return starter->results().early.start; })};
  ways_[&firstStart] = waysBy(starters, latest);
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

FirstStarts::Ways FirstStarts::waysBy(const std::vector<GsNode*>& starters, Seconds latest) const {
  const auto isAlone = [](const GsNode* starter) {  // nobody else can spoil it, nor it others
    return starter->incoming().empty() && starter->outgoing().size() == 1;
  };
  if (starters.size() > 1 && std::ranges::any_of(starters, isAlone)) return {Way()};
  Ways ways;
  for (GsNode* const starter : starters)
    ways.insert(Way{{sheet_.turnOf(*starter, &GsNode::Marks::late), {latest, 0}}});
  return ways.empty() ? Ways{Way()} : ways;
}

// What has to be in time so that an activity is. For a first start there are several ways.
FirstStarts::Ways FirstStarts::waysTo(const GsNode& node, const Dates& latest) const {
  if (node.kind() == GsNode::Kind::firstStart && !node.startsTogether)
    return waysBy(findStarters(node, latest.start), latest.start);
  Way way;
  for (const GsLink* const link : node.incoming()) {
    const Dates limit = link->isIdle() ? Dates() : limitByLink(sheet_, *link, latest);
    if (limit == Dates()) continue;
    Dates& need = way[sheet_.turnOf(*link->predecessor(), &GsNode::Marks::late)];
    need = narrowed(need, limit);
  }
  return {way};
}

// Lets the ways need what the activity waits for, as far as it isn't in time anyway. Answers what
// all of them need of it.
Dates FirstStarts::goBack(GsNode& firstStart, GsNode& node, const Dates& limit) {
  Ways& ways = ways_[&firstStart];
  std::vector<std::pair<Dates, Way>> here;  // those that need it, and when
  Dates easiest;
  const Way first{{sheet_.turnOf(node, &GsNode::Marks::late), Dates()}};
  for (auto next = ways.lower_bound(first); next != ways.end();) {
    Way way = std::move(ways.extract(next++).value());
    const Dates need = way.extract(way.begin()).mapped();
    const Dates late = computeLateDates(sheet_, node, narrowed(limit, need));
    easiest = {std::max(easiest.start, late.start), std::max(easiest.end, late.end)};
    here.emplace_back(late, std::move(way));
  }
  const Dates common = ways.empty() ? easiest : Dates();
  const Dates anyway = ways.empty() ? easiest : computeLateDates(sheet_, node, limit);
  for (const auto& [late, way] : here) {
    for (Way on : late == anyway ? Ways{Way()} : waysTo(node, late)) {
      for (const auto& [turn, latest] : way) on[turn] = narrowed(on[turn], latest);
      ways.insert(std::move(on));
    }
  }
  if (node.kind() == GsNode::Kind::firstStart && ways.size() > kMany)
    ways.erase(std::next(ways.begin()), ways.end());
  firstStart.demand(node, common);
  return common;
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
    if (!point->startsTogether || (next && next->level <= point->level)) continue;
    const Seconds first = findFirst(*point, &Results::early).predecessor()->results().early.start;
    if (first > point->results().early.start) next = point, start = first;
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
    const GsLink& first = findFirst(*point, &Results::late);
    GsNode& node = *first.predecessor();
    if (node.results().late.start <= latest) continue;
    const auto known = node.demands().find(point);
    if (known != node.demands().end() && known->second.start == latest) continue;  // it can't
    if (++timesMoved_[&first] > kMostMoves && first.isIdle()) {
      // It waits for itself. What it has moved with it begins anew, and others have to be first.
      for (GsNode* const each : sheet_.firstStarts()) drop(*each);
      std::erase_if(timesMoved_, [](const auto& moved) { return moved.second <= kMostMoves; });
      return true;
    }
    drop(*point);
    bind(*point, node, {latest, 0});
    moves = true;
  }
  return moves;
}

// Fails when all have moved too often: they can't start together with what they wait for.
const GsLink& FirstStarts::findFirst(const GsNode& firstStart, Dates Results::*dates) {
  const bool isTogether = firstStart.startsTogether;
  const auto startOf = [&](const GsLink* link) {
    return (link->predecessor()->results().*dates).start;
  };
  const GsLink* first = nullptr;
  for (const GsLink* const link : firstStart.incoming()) {
    if (link->isIdle() && (!isTogether || timesMoved_[link] > kMostMoves)) continue;
    if (!first || startOf(link) < startOf(first)) first = link;
  }
  if (!first) sheet_.project.arrange(false);
  return *first;
}

}  // namespace calendar
