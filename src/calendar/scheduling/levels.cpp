#include "calendar/scheduling/levels.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <ranges>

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
    const bool canTakeOne = std::ranges::any_of(joins, std::not_fn(isOnCircle));
    if (!canTakeOne && !(canTakeAny && isFirstStart)) continue;
    for (GsLink* const link : joins | std::views::drop(canTakeOne ? 0 : 1)) {
      found |= isOnCircle(link);
      link->setIdle(isOnCircle(link));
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
  for (const GsNode* const node : nodes)
    for (GsLink* const link : node->outgoing()) link->setIdle(false);
  while (!setLevels(lineUp(nodes))) {
    if (dropOnCircles(nodes, false) || dropOnCircles(nodes, true)) continue;
    std::vector<GsLink*> circles;
    for (const GsNode* const node : nodes)
      std::ranges::copy_if(node->incoming(), std::back_inserter(circles), isOnCircle);
    return circles;
  }
  return {};
}

bool isOneOfSeveral(const GsNode& node) {
  const auto haveOthers = [&](auto links, auto end, auto joins, auto otherEnd) {
    return std::ranges::all_of((node.*links)(), [&](const GsLink* link) {
      const GsNode& point = *(link->*end)();
      const auto isOther = [&](const GsLink* join) {
        return !join->isIdle() && (join->*otherEnd)() != &node;
      };
      return point.kind() != GsNode::Kind::activity &&
             (link->isIdle() || std::ranges::any_of((point.*joins)(), isOther));
    });
  };
  return haveOthers(&GsNode::incoming, &GsLink::predecessor, &GsNode::outgoing,
                    &GsLink::successor) &&
         haveOthers(&GsNode::outgoing, &GsLink::successor, &GsNode::incoming, &GsLink::predecessor);
}

bool place(GsNode& node) {
  node.level = 1;
  for (const GsLink* const link : node.incoming())
    node.level = std::max(node.level, link->predecessor()->level + 1);
  for (GsLink* const link : node.outgoing()) {
    const GsNode& next = *link->successor();
    if (next.level > node.level) continue;
    if (next.kind() != GsNode::Kind::firstStart) return false;
    link->setIdle(true);
  }
  return isOneOfSeveral(node);
}

}  // namespace calendar
