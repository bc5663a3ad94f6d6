#include "app/model/document/scheduled_phases.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "app/calendars/calendar_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "wrapper/calendars.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

bool leavesStart(GsLinkType type) {
  return type == GsLinkType::startStart || type == GsLinkType::startFinish;
}
bool reachesStart(GsLinkType type) {
  return type == GsLinkType::startStart || type == GsLinkType::finishStart;
}

}  // namespace

ScheduledPhases::ScheduledPhases(RyMultiProject& project, GfgsProject& net)
    : project_(project), phases_(project), net_(net) {}

ScheduledPhases::~ScheduledPhases() = default;

const GfCalendar& ScheduledPhases::calendar() const {
  return *project_.getCalendarHandler().getCalendarWithoutProfile().getGfCalendar();
}

bool ScheduledPhases::bind(const RyLink& link, GsLinkType type, int lag) {
  const RyLogicNode& from = *link.getPredecessor();
  const RyLogicNode& to = *link.getSuccessor();
  if (!phases_.contains(from) && !phases_.contains(to)) return false;
  if (isSettled_ || phases_.isWithin(from, to) || phases_.isWithin(to, from)) return true;

  const GfgsNode* source = from.getGfgsNode();
  std::vector<Follower>* followers = nullptr;
  if (phases_.contains(from) && leavesStart(type)) {
    source = &startOf(from);
    followers = &starts_[&from];
  } else if (phases_.contains(from)) {
    source = &endOf(from);
  }
  const auto follow = [&](const GfgsNode& activity) {
    connect(*source, activity, type, lag);
    if (followers) followers->push_back({&activity, type, lag});
  };
  if (!phases_.contains(to)) {
    follow(*to.getGfgsNode());
  } else if (reachesStart(type)) {
    follow(startOf(to));
  } else {
    // Those that no other task of the phase follows.
    const std::vector<RyLogicNode*> tasks = phases_.tasksBelow(to);
    const std::unordered_set<const RyLogicNode*> inside(tasks.begin(), tasks.end());
    for (const RyLogicNode* const task : tasks) {
      const bool isLast =
          std::ranges::none_of(project_.records().getLinksOfNode(*task), [&](const RyLink* each) {
            return each->getPredecessor() == task && inside.contains(each->getSuccessor());
          });
      if (isLast) follow(*task->getGfgsNode());
    }
  }
  return true;
}

bool ScheduledPhases::serveOnce() const {
  const bool startsStay = project_.getScheduleData().getLinkedNodeGroupFixStartFlag();
  return std::ranges::any_of(starts_, [](const auto& start) { return !start.second.empty(); }) ||
         (startsStay && !links_.empty());
}

const GfgsNode& ScheduledPhases::startOf(const RyLogicNode& phase) {
  if (starts_.try_emplace(&phase).second) {
    for (const RyLogicNode* const task : phases_.tasksBelow(phase))
      connect(*phase.getGfgsNode(), *task->getGfgsNode(), GsLinkType::finishStart, 0);
  }
  return *phase.getGfgsNode();
}

const GfgsNode& ScheduledPhases::endOf(const RyLogicNode& phase) {
  std::unique_ptr<GfgsNode>& end = ends_[&phase];
  if (!end) {
    end = std::make_unique<GfgsNode>(net_);
    end->set(GsScheduledAttr::timeUnit, project_.getProjectData().getTimeUnit());
    end->set(GsScheduledAttr::calendar, &calendar());
    for (const RyLogicNode* const task : phases_.tasksBelow(phase))
      connect(*task->getGfgsNode(), *end, GsLinkType::finishStart, 0);
  }
  return *end;
}

void ScheduledPhases::connect(const GfgsNode& from, const GfgsNode& to, GsLinkType type, int lag) {
  GfgsLink& link = *links_.emplace_back(std::make_unique<GfgsLink>(net_));
  link.set(GsLinkAttr::predecessor, &from);
  link.set(GsLinkAttr::successor, &to);
  link.set(GsLinkAttr::type, type);
  link.set(GsLinkAttr::lag, lag);
}

uint32_t ScheduledPhases::earlyStartOf(const GfgsNode& activity) {
  return activity.getResults().earlyStart;
}

std::vector<const GfgsNode*> ScheduledPhases::firstTasksOf(const RyLogicNode& phase) const {
  std::vector<const GfgsNode*> first;
  uint32_t start = UINT32_MAX;
  for (const RyLogicNode* const task : phases_.tasksBelow(phase)) {
    const uint32_t own = earlyStartOf(*task->getGfgsNode());
    if (own > start) continue;
    if (own < start) first.clear();
    start = own;
    first.push_back(task->getGfgsNode());
  }
  return first;
}

bool ScheduledPhases::hasLaterStarts() {
  bool found = false;
  for (const auto& [phase, followers] : starts_) {
    const auto first = followers.empty() ? std::vector<const GfgsNode*>() : firstTasksOf(*phase);
    GfgsNode& start = *phase->getGfgsNode();
    if (first.empty() || earlyStartOf(*first.front()) <= earlyStartOf(start)) continue;
    start.set(GsNodeAttr::startNotEarlierThan, first.front()->get(GsScheduledAttr::earlyStart));
    startedLater_.insert(phase);
    found = true;
  }
  if (found) ++timesLater_;
  return found;
}

// Without a circle, each time puts at least one of the phases right. Days off may take it a few
// times, where the calendar of a phase isn't that of its tasks.
bool ScheduledPhases::areInCircle() const {
  constexpr std::size_t timesForEach = 4;
  return timesLater_ > timesForEach * startedLater_.size();
}

bool ScheduledPhases::bindFirstTasks() {
  Moves moves;
  for (const auto& [phase, followers] : starts_) {
    if (followers.empty()) continue;
    for (const GfgsNode* const task : firstTasksOf(*phase))
      for (const Follower& follower : followers) moves[task].push_back(follower.activity);
  }
  if (moves.empty()) return false;
  const auto add = [&](const GfgsLink& link) {
    moves[link.get(GsLinkAttr::predecessor)].push_back(link.get(GsLinkAttr::successor));
  };
  for (const RyLink* const link : project_.records().getAllLinks())
    if (link->getGfgsLink()) add(*link->getGfgsLink());
  for (const std::unique_ptr<GfgsLink>& link : links_) add(*link);

  linksOfNet_ = links_.size();
  for (const auto& [phase, followers] : starts_) {
    const auto first = followers.empty() ? std::vector<const GfgsNode*>() : firstTasksOf(*phase);
    for (const GfgsNode* const task : first) {
      if (!takesAlong(moves, *task, first)) continue;
      for (const Follower& follower : followers)
        connect(*task, *follower.activity, follower.type, follower.lag);
    }
  }
  return links_.size() > linksOfNet_;
}

// Of several tasks that start first, one can slip: the phase still starts with the others, unless
// these slip along.
bool ScheduledPhases::takesAlong(const Moves& moves, const GfgsNode& task,
                                 const std::vector<const GfgsNode*>& others) const {
  const uint32_t start = earlyStartOf(task);
  std::unordered_set<const GfgsNode*> moved{&task};
  std::vector<const GfgsNode*> open{&task};
  while (!open.empty()) {
    const auto next = moves.find(open.back());
    open.pop_back();
    if (next == moves.end()) continue;
    for (const GfgsNode* const activity : next->second) {
      if (earlyStartOf(*activity) <= start && moved.insert(activity).second)
        open.push_back(activity);
    }
  }
  return std::ranges::all_of(others, [&](const GfgsNode* each) { return moved.contains(each); });
}

void ScheduledPhases::releaseFirstTasks() { links_.resize(linksOfNet_); }

}  // namespace app
