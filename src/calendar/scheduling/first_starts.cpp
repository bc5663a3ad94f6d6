#include "calendar/scheduling/first_starts.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "calendar/scheduling/activity_dates.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

constexpr int kGivenUp = -1;
constexpr int kMostTimes = 4;  // where activities wait for their own start, days off may move both

}  // namespace

Dates FirstStarts::narrow(GsNode& node, Dates limit) {
  const bool isFirstStart = node.kind() == GsNode::Kind::firstStart && sheet_.lateFollowsEarly;
  const auto found = demands_.find(&node);
  const bool isConcerned = found != demands_.end();
  if (!isConcerned && !isFirstStart) return limit;

  const Demands own = isConcerned ? std::exchange(found->second, {}) : Demands();
  Demands demands{{Alternative(), {limit, false}}};
  for (const auto& [alternative, demand] : own)
    if (isOpen(alternative)) add(demands, alternative, demand);
  Demands passed;
  while (demands.size() > 1) weigh(node, demands, passed);
  limit = demands.begin()->second.latest;

  if (isFirstStart) {
    std::map<Seconds, std::vector<Alternative>> dependents;
    if (timesChosen_[&node]++ < kMostTimes)
      dependents[computeLateDates(sheet_, node, limit).start].push_back({});
    for (const auto& [alternative, demand] : passed)
      dependents[demand.latest.start].push_back(alternative);
    for (auto& [latest, alternatives] : dependents) choose(node, latest, std::move(alternatives));
  } else {
    for (const auto& [alternative, demand] : passed) {
      for (const GsLink* const link : node.incoming())
        this->demand(*link->predecessor(), alternative, limitByLink(sheet_, *link, demand.latest));
    }
  }
  for (const auto& [alternative, demand] : own) close(alternative);
  if (isConcerned) demands_[&node][{}] = {limit, false};  // should it be computed again
  return limit;
}

// What the last choice demands of an activity is passed on to those that it waits for, unless all
// alternatives demand it: then it has to be.
void FirstStarts::weigh(const GsNode& node, Demands& demands, Demands& passed) {
  const std::size_t number = demands.begin()->first.choice;
  const Dates limit = demands.rbegin()->second.latest;
  const Seconds latest = computeLateDates(sheet_, node, limit).start;
  struct Weighed {
    std::size_t place;
    Demand demand;
    Dates late;
  };
  std::vector<Weighed> here;
  for (; demands.begin()->first.choice == number; demands.erase(demands.begin())) {
    const auto& [alternative, demand] = *demands.begin();
    const Dates late = computeLateDates(sheet_, node, narrowed(limit, demand.latest));
    if (!latest || late.start < latest) here.push_back({alternative.place, demand, late});
  }
  if (here.empty()) return;
  const auto startOf = [](const Weighed& each) { return each.late.start; };
  std::ranges::sort(here, std::greater<>(), startOf);

  // Who demands nothing else is there whenever a stricter one is.
  Choice& choice = choices_[number];
  const auto easiest =
      std::ranges::find_if(here, [](const Weighed& each) { return each.demand.isOnly; });
  if (easiest != here.end()) {
    for (auto stricter = easiest + 1; stricter != here.end(); ++stricter) {
      choice.openDemands[stricter->place] = kGivenUp;
      --choice.left;
    }
    here.erase(easiest + 1, here.end());
  }
  const bool isLast = choice.left == 1;
  if (static_cast<int>(here.size()) == choice.left) {
    for (const Alternative dependent : choice.dependents)
      add(demands, dependent, {here.front().demand.latest, isLast && here.front().demand.isOnly});
  }
  if (isLast) return;
  for (const Weighed& each : here) passed[{number, each.place}] = {each.late};
}

// Where only one alternative is left, what depends on the choice demands the same.
void FirstStarts::add(Demands& demands, Alternative alternative, const Demand& demand) const {
  const Choice& choice = choices_[alternative.choice];
  const bool isOnly =
      alternative.choice != 0 && demand.isOnly && choice.openDemands[alternative.place] <= 1;
  if (alternative.choice != 0 && choice.left == 1) {
    for (const Alternative dependent : choice.dependents)
      add(demands, dependent, {demand.latest, isOnly});
  } else {
    Demand& known = demands[alternative];
    known = {narrowed(known.latest, demand.latest), isOnly};
  }
}

// Answers whether that is news.
bool FirstStarts::demand(GsNode& node, Alternative alternative, const Dates& latest) {
  if (latest == Dates()) return false;
  const auto [known, isNew] = demands_[&node].try_emplace(alternative);
  if (isNew && alternative.choice != 0)
    ++choices_[alternative.choice].openDemands[alternative.place];
  const Dates both = narrowed(known->second.latest, latest);
  if (std::exchange(known->second.latest, both) == both) return false;
  sheet_.mark(node, &GsNode::Marks::late);
  return true;
}

void FirstStarts::choose(const GsNode& point, Seconds latest, std::vector<Alternative> dependents) {
  const Seconds first = point.results().early.start;
  std::vector<GsNode*> inTime;
  for (const GsLink* const link : point.incoming()) {
    const Seconds start = link->predecessor()->results().early.start;
    // Where the first waits for this start itself, it has to stay that: there is no choice.
    if (latest && link->isIdle && start == first)
      return void(demand(*link->predecessor(), {}, {latest, 0}));
    if (!link->isIdle && start && start <= std::max(latest, first))
      inTime.push_back(link->predecessor());
  }
  if (!latest || inTime.empty()) return;
  for (const Alternative dependent : dependents)
    if (dependent.choice != 0) ++choices_[dependent.choice].openDemands[dependent.place];
  const std::size_t number = choices_.size();
  choices_.push_back(
      {std::move(dependents), std::vector<int>(inTime.size()), static_cast<int>(inTime.size())});
  for (std::size_t place = 0; place < inTime.size(); ++place)
    demand(*inTime[place], {number, place}, {latest, 0});
}

bool FirstStarts::isOpen(Alternative alternative) const {
  if (alternative.choice == 0) return true;
  const Choice& choice = choices_[alternative.choice];
  return choice.left > 0 && choice.openDemands[alternative.place] != kGivenUp &&
         std::ranges::any_of(choice.dependents, [&](Alternative each) { return isOpen(each); });
}

void FirstStarts::close(Alternative alternative) {
  if (alternative.choice == 0) return;
  Choice& choice = choices_[alternative.choice];
  int& open = choice.openDemands[alternative.place];
  if (choice.left == 0 || open == kGivenUp || --open > 0) return;
  choice.left = 0;
  for (const Alternative dependent : choice.dependents) close(dependent);
}

bool FirstStarts::moveEarliest() {
  bool moves = false;
  for (const GsNode* const point : sheet_.firstStarts()) {
    if (point->incoming().empty()) continue;
    const auto startOf = [](const GsLink* link) {
      return link->predecessor()->results().late.start;
    };
    const GsLink* const earliest = *std::ranges::min_element(point->incoming(), {}, startOf);
    const Seconds latest = point->results().late.start;
    if (latest && startOf(earliest) > latest)
      moves |= demand(*earliest->predecessor(), {}, {latest, 0});
  }
  return moves;
}

bool FirstStarts::delayStarts() {
  bool isLater = false;
  for (GsNode* const point : sheet_.firstStarts()) {
    if (std::ranges::none_of(point->incoming(), &GsLink::isIdle)) continue;
    Dates& dates = Worksheet::resultsOf(*point).early;
    const auto startOf = [](const GsLink* link) {
      return link->predecessor()->results().early.start;
    };
    const auto canBeFirst = [&](const GsLink* link) { return timesDelayed_[link] <= kMostTimes; };
    const GsLink* first = nullptr;
    do {
      auto links = point->incoming() | std::views::filter(canBeFirst);
      if (links.empty()) {
        foundation::fail(Result::netHasCycle, nullptr,
                         "GsScheduler: activities wait for their start");
      }
      first = *std::ranges::min_element(links, {}, startOf);
    } while (startOf(first) > dates.start && first->isIdle && ++timesDelayed_[first] > kMostTimes);
    if (startOf(first) <= dates.start) continue;
    dates = {startOf(first), startOf(first)};
    for (const GsLink* const link : point->outgoing())
      sheet_.mark(*link->successor(), &GsNode::Marks::early);
    isLater = true;
  }
  return isLater;
}

void FirstStarts::markConcerned() const {
  for (const auto& [node, demands] : demands_) node->mark();
  for (GsNode* const point : sheet_.firstStarts()) point->mark();
}

}  // namespace calendar
