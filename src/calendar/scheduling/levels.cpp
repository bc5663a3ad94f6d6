#include "calendar/scheduling/levels.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <ranges>
#include <unordered_set>

namespace calendar {
namespace {

constexpr int kGap = 1024;  // between levels, for activities that come later

// Each comes before all that it waits for. Those that wait for each other get the same number, and
// all others one of their own.
std::vector<GsNode*> lineUp(std::span<GsNode* const> nodes) {
  struct Step {
    GsNode* node;
    int earliest;  // that is on the way, and can be reached from here
    std::size_t links = 0;
  };
  std::vector<Step> way;
  std::vector<GsNode*> open, line;
  line.reserve(nodes.size());
  for (GsNode* const node : nodes) node->number = 0;
  int met = 0;
  const auto meet = [&](GsNode* node) {
    open.push_back(node);
    way.push_back({node, node->number = ++met});
  };
  for (GsNode* const start : nodes) {
    if (start->number == 0) meet(start);
    while (!way.empty()) {
      auto& [node, earliest, links] = way.back();
      if (links < node->outgoing().size()) {
        const GsLink& link = *node->outgoing()[links++];
        if (link.isIdle()) continue;
        const int number = link.successor()->number;
        number == 0 ? meet(link.successor()) : void(earliest = std::min(earliest, number));
        continue;
      }
      const int reached = earliest;
      if (reached == node->number) {  // nothing before it waits for it
        const auto circle = std::ranges::find(open | std::views::reverse, node).base() - 1;
        for (GsNode* const each : std::ranges::subrange(circle, open.end())) {
          each->number = reached + static_cast<int>(nodes.size());
          line.push_back(each);
        }
        open.erase(circle, open.end());
      }
      way.pop_back();
      if (!way.empty()) way.back().earliest = std::min(way.back().earliest, reached);
    }
  }
  return line;
}

bool isOnCircle(const GsLink* link) {
  return !link->isIdle() && link->predecessor()->number == link->successor()->number;
}

// What waits for the first start of several isn't the first, and what leads to their last end isn't
// the last. Where that goes for all, any can be the first: then the last end is left to the others.
// Answers whether that opens any circle.
bool dropOnCircles(std::span<GsNode* const> nodes, bool canTakeAny) {
  bool found = false;
  for (const GsNode* const point : nodes) {
    const bool isFirstStart = point->kind() == GsNode::Kind::firstStart;
    if (!isFirstStart && point->kind() != GsNode::Kind::lastEnd) continue;
    std::vector<GsLink*> joins = isFirstStart ? point->incoming() : point->outgoing();
    std::erase_if(joins, &GsLink::isIdle);
    auto kept = std::ranges::find_if_not(joins, isOnCircle);
    if (kept == joins.end()) {
      if (!canTakeAny || !isFirstStart) continue;
      kept = joins.begin();
    }
    for (GsLink* const link : joins) {
      if (link == *kept || !isOnCircle(link)) continue;
      link->setIdle(true);
      found = true;
    }
  }
  return found;
}

// Answers false where there are circles.
bool setLevels(std::span<GsNode* const> line) {
  for (GsNode* const node : std::views::reverse(line)) {
    node->level = kGap;
    for (const GsLink* const link : node->incoming()) {
      if (isOnCircle(link)) return false;
      if (!link->isIdle()) node->level = std::max(node->level, link->predecessor()->level + kGap);
    }
  }
  return true;
}

// Answers the links on circles that stay. Without any, there are levels.
std::vector<GsLink*> openCircles(std::span<GsNode* const> nodes) {
  while (!setLevels(lineUp(nodes))) {
    if (dropOnCircles(nodes, false) || dropOnCircles(nodes, true)) continue;
    std::vector<GsLink*> circles;
    for (const GsNode* const node : nodes)
      std::ranges::copy_if(node->incoming(), std::back_inserter(circles), isOnCircle);
    return circles;
  }
  return {};
}

// Of the activities with the same last end, those that lead to others of them.
std::unordered_set<const GsNode*> findFollowed(const GsNode& lastEnd) {
  std::vector<const GsNode*> open;
  for (const GsLink* const link : lastEnd.outgoing()) open.push_back(link->successor());
  const int lowest = open.empty() ? 0 : std::ranges::min(open, {}, &GsNode::level)->level;
  std::unordered_set<const GsNode*> found;
  while (!open.empty()) {
    const GsNode& node = *open.back();
    open.pop_back();
    for (const GsLink* const link : node.incoming()) {
      const GsNode* const before = link->predecessor();
      if (link->isIdle() || before->level < lowest || before == &lastEnd) continue;
      if (found.insert(before).second) open.push_back(before);
    }
  }
  return found;
}

}  // namespace

bool raiseLevels(std::vector<GsLink*> links, std::size_t most) {
  while (!links.empty()) {
    const GsLink& link = *links.back();
    links.pop_back();
    GsNode &before = *link.predecessor(), &after = *link.successor();
    if (link.isIdle() || before.level < after.level) continue;
    if (before.incoming().empty()) {
      before.level = after.level - 1;
      continue;
    }
    if (most-- == 0) return false;
    after.level = before.level + 1;
    links.insert(links.end(), after.outgoing().begin(), after.outgoing().end());
  }
  return true;
}

std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes) {
  std::vector<const GsNode*> lastEnds;  // idle until all else is known
  std::vector<bool> wereIdle;
  for (const GsNode* const node : nodes) {
    const bool isLastEnd = node->kind() == GsNode::Kind::lastEnd;
    if (isLastEnd) lastEnds.push_back(node);
    for (GsLink* const link : node->outgoing()) wereIdle.push_back(link->setIdle(isLastEnd));
  }
  std::vector<GsLink*> circles = openCircles(nodes);
  // The second time, activities also follow others by way of last ends.
  for (int time = 0; time < 2 && circles.empty(); ++time) {
    std::vector<GsLink*> changed;
    for (const GsNode* const point : lastEnds) {
      const auto followed = findFollowed(*point);
      for (GsLink* const link : point->outgoing())
        if (link->isIdle() != followed.contains(link->successor())) changed.push_back(link);
    }
    if (changed.empty()) break;
    for (GsLink* const link : changed) link->setIdle(!link->isIdle());
    if (!raiseLevels(changed, nodes.size())) circles = openCircles(nodes);
  }
  auto wasIdle = wereIdle.begin();
  for (const GsNode* const node : nodes)
    for (GsLink* const link : node->outgoing())
      if (link->isIdle() != *wasIdle++) link->mark();
  return circles;
}

bool isOneOfSeveral(const GsNode& node) {
  const auto haveOthers = [&](auto links, auto end, auto joins, auto otherEnd) {
    return std::ranges::all_of((node.*links)(), [&](const GsLink* link) {
      const GsNode& point = *(link->*end)();
      const auto isLikeIt = [&](const GsLink* join) {
        const GsNode& other = *(join->*otherEnd)();  // on no more circles if it has no more links
        return !join->isIdle() && &other != &node &&
               (other.*joins)().size() <= (node.*joins)().size();
      };
      return point.kind() != GsNode::Kind::activity &&
             (link->isIdle() || std::ranges::any_of((point.*joins)(), isLikeIt));
    });
  };
  return haveOthers(&GsNode::incoming, &GsLink::predecessor, &GsNode::outgoing,
                    &GsLink::successor) &&
         haveOthers(&GsNode::outgoing, &GsLink::successor, &GsNode::incoming, &GsLink::predecessor);
}

bool place(GsNode& node) {
  node.level = std::numeric_limits<int>::max();  // until it is known
  int level = 1;
  for (GsLink* const link : node.incoming()) {
    const GsNode& before = *link->predecessor();
    link->setIdle(before.kind() == GsNode::Kind::lastEnd && findFollowed(before).contains(&node));
    if (!link->isIdle()) level = std::max(level, before.level + 1);
  }
  node.level = level;
  for (GsLink* const link : node.outgoing()) {
    const GsNode& next = *link->successor();
    link->setIdle(next.level <= level && next.kind() == GsNode::Kind::firstStart);
    if (!link->isIdle() && next.level <= level) return false;
  }
  return isOneOfSeveral(node);
}

}  // namespace calendar
