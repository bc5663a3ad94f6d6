#include "calendar/scheduling/levels.h"

#include <algorithm>
#include <iterator>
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

// Sets the levels, unless there are links on circles that stay: answers these.
std::vector<GsLink*> openCircles(std::span<GsNode* const> nodes) {
  std::vector<GsNode*> line = lineUp(nodes);
  while (dropOnCircles(nodes, false) || dropOnCircles(nodes, true)) line = lineUp(nodes);
  std::vector<GsLink*> circles;
  for (const GsNode* const node : nodes)
    std::ranges::copy_if(node->incoming(), std::back_inserter(circles), isOnCircle);
  if (!circles.empty()) return circles;
  for (GsNode* const node : std::views::reverse(line)) {
    node->level = 0;
    for (const GsLink* const link : node->incoming())
      if (!link->isIdle()) node->level = std::max(node->level, link->predecessor()->level + kGap);
  }
  return {};
}

// Of the activities with the same last end, those that lead to others of them aren't the last.
void bindLast(const GsNode& lastEnd) {
  std::vector<const GsNode*> open;
  for (const GsLink* const link : lastEnd.outgoing()) open.push_back(link->successor());
  if (open.empty()) return;
  const int lowest = std::ranges::min(open, {}, &GsNode::level)->level;
  std::unordered_set<const GsNode*> followed;
  while (!open.empty()) {
    const GsNode& node = *open.back();
    open.pop_back();
    for (const GsLink* const link : node.incoming()) {
      const GsNode* const before = link->predecessor();
      if (!link->isIdle() && before->level >= lowest && followed.insert(before).second)
        open.push_back(before);
    }
  }
  for (GsLink* const link : lastEnd.outgoing()) link->setIdle(followed.contains(link->successor()));
}

}  // namespace

std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes) {
  std::vector<const GsNode*> lastEnds;  // idle until all else is known
  for (const GsNode* const node : nodes) {
    const bool isLastEnd = node->kind() == GsNode::Kind::lastEnd;
    if (isLastEnd) lastEnds.push_back(node);
    for (GsLink* const link : node->outgoing()) link->setIdle(isLastEnd);
  }
  std::vector<GsLink*> circles = openCircles(nodes);
  // Activities can also follow each other by way of other last ends.
  for (int time = 0; time < 2 && circles.empty() && !lastEnds.empty(); ++time) {
    for (const GsNode* const point : lastEnds) bindLast(*point);
    circles = openCircles(nodes);
  }
  return circles;
}

bool raiseLevels(std::vector<GsLink*> links, std::size_t most) {
  while (!links.empty()) {
    const GsLink& link = *links.back();
    links.pop_back();
    GsNode &before = *link.predecessor(), &after = *link.successor();
    if (before.level < after.level) continue;
    if (before.incoming().empty()) {
      before.level = after.level - 1;
      continue;
    }
    if (most-- == 0) return false;
    after.level = before.level + 1;
    after.mark();
    links.insert(links.end(), after.outgoing().begin(), after.outgoing().end());
  }
  return true;
}

}  // namespace calendar
