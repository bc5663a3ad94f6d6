#include "calendar/scheduling/levels.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>
#include <utility>

namespace calendar {
namespace {

constexpr int kGap = 1024;  // between levels, for activities that come later

// One of the two ways through a net.
struct Way {
  const std::vector<GsLink*>& (GsNode::*behind)() const;
  const std::vector<GsLink*>& (GsNode::*ahead)() const;
  GsNode* (GsLink::*next)() const;
};
constexpr Way kOn{&GsNode::incoming, &GsNode::outgoing, &GsLink::successor};
constexpr Way kBack{&GsNode::outgoing, &GsNode::incoming, &GsLink::predecessor};

bool binds(const GsLink* link) { return !link->isIdle(); }

// Each comes after all behind it. Those on a circle, and ahead of one, are missing: they wait.
std::vector<GsNode*> lineUp(std::span<GsNode* const> nodes, const Way& way) {
  std::vector<GsNode*> line;
  line.reserve(nodes.size());
  for (GsNode* const node : nodes) {
    node->waitsFor = static_cast<int>(std::ranges::count_if((node->*way.behind)(), binds));
    if (node->waitsFor == 0) line.push_back(node);
  }
  for (std::size_t place = 0; place < line.size(); ++place) {
    for (const GsLink* const link : (line[place]->*way.ahead)()) {
      GsNode* const next = (link->*way.next)();
      if (binds(link) && --next->waitsFor == 0) line.push_back(next);
    }
  }
  return line;
}

// Those on circles and between them; what waits for others there, and has others waiting for it.
std::vector<GsNode*> findCircles(std::span<GsNode* const> nodes) {
  const auto isFree = [](const GsNode* node) { return node->waitsFor <= 0; };
  lineUp(nodes, kOn);
  std::vector<GsNode*> left(nodes.begin(), nodes.end());
  std::erase_if(left, isFree);
  lineUp(left, kBack);
  std::erase_if(left, isFree);
  return left;
}

std::vector<GsLink*> linksAmong(std::span<GsNode* const> circles) {
  std::vector<GsLink*> links;
  for (const GsNode* const node : circles) {
    std::unordered_set<const GsNode*> met;
    for (GsLink* const link : node->incoming()) {
      const GsNode* const before = link->predecessor();
      if (binds(link) && before->waitsFor > 0 && met.insert(before).second) links.push_back(link);
    }
  }
  return links;
}

// Marks what a way leads to from a node, as far as it has the mark `unmet`, and puts each into the
// line behind all that it leads to.
void follow(GsNode& from, const Way& way, int unmet, int mark, std::vector<GsNode*>& line) {
  std::vector<std::pair<GsNode*, std::size_t>> path;  // with the next link of each
  const auto meet = [&](GsNode& node) {
    if (node.waitsFor != unmet) return;
    node.waitsFor = mark;
    path.emplace_back(&node, 0);
  };
  meet(from);
  while (!path.empty()) {
    auto& [node, place] = path.back();
    if (const auto& links = (node->*way.ahead)(); place < links.size()) {
      const GsLink* const link = links[place++];
      if (binds(link)) meet(*(link->*way.next)());
    } else {
      line.push_back(node);
      path.pop_back();
    }
  }
}

// Then those that wait for each other have the same number in `waitsFor`.
void numberCircles(std::span<GsNode* const> circles) {
  constexpr int kUnmet = 1, kMet = 2;
  for (GsNode* const node : circles) node->waitsFor = kUnmet;
  std::vector<GsNode*> line, numbered;
  for (GsNode* const node : circles) follow(*node, kOn, kUnmet, kMet, line);
  int number = kMet;
  for (GsNode* const node : std::views::reverse(line))
    follow(*node, kBack, kMet, ++number, numbered);
}

// What waits for the first start of several isn't the first, and what leads to their last end isn't
// the last, unless all do. Answers whether that opens any circle.
bool dropOnCircles(std::span<GsNode* const> circles) {
  numberCircles(circles);
  bool found = false;
  for (const GsNode* const point : circles) {
    const bool isFirstStart = point->kind() == GsNode::Kind::firstStart;
    if (!isFirstStart && point->kind() != GsNode::Kind::lastEnd) continue;
    const Way& way = isFirstStart ? kBack : kOn;
    const auto isOnCircle = [&](const GsLink* link) {
      return !binds(link) || (link->*way.next)()->waitsFor == point->waitsFor;
    };
    const std::vector<GsLink*>& joins = (point->*way.ahead)();
    if (std::ranges::all_of(joins, isOnCircle)) continue;
    for (GsLink* const link : joins) {
      if (!binds(link) || !isOnCircle(link)) continue;
      link->setIdle(true);
      found = true;
    }
  }
  return found;
}

// Activities that lead to others with the same last end aren't the last. Answers the links that
// join them with it, of those that are idle, or aren't.
std::vector<GsLink*> findFollowed(std::span<const GsNode* const> lastEnds, bool areIdle) {
  std::vector<GsLink*> found;
  int mark = 0;  // of those that lead to others
  for (const GsNode* const lastEnd : lastEnds) {
    --mark;
    std::vector<GsLink*> joins = lastEnd->outgoing();
    std::erase_if(joins, [&](const GsLink* link) { return link->isIdle() != areIdle; });
    std::vector<const GsNode*> open;
    for (const GsLink* const link : joins) open.push_back(link->successor());
    const int lowest = open.empty() ? 0 : std::ranges::min(open, {}, &GsNode::level)->level;
    while (!open.empty()) {
      const GsNode& node = *open.back();
      open.pop_back();
      for (const GsLink* const link : node.incoming()) {
        GsNode* const before = link->predecessor();
        if (!binds(link) || before->level < lowest || before->waitsFor == mark) continue;
        before->waitsFor = mark;
        open.push_back(before);
      }
    }
    std::erase_if(joins, [&](const GsLink* link) { return link->successor()->waitsFor != mark; });
    found.insert(found.end(), joins.begin(), joins.end());
  }
  return found;
}

void setLevels(std::span<GsNode* const> line) {
  for (GsNode* const node : line) {
    node->level = 0;
    for (const GsLink* const link : node->incoming())
      if (binds(link)) node->level = std::max(node->level, link->predecessor()->level + kGap);
  }
}

// Sets the levels. Answers the links on circles that stay, and between them.
std::vector<GsLink*> openCircles(std::span<GsNode* const> nodes) {
  std::vector<GsNode*> line = lineUp(nodes, kOn);
  while (line.size() < nodes.size()) {
    const std::vector<GsNode*> circles = findCircles(nodes);
    if (!dropOnCircles(circles)) return linksAmong(circles);
    line = lineUp(nodes, kOn);
  }
  setLevels(line);
  return {};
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
  if (!circles.empty() || lastEnds.empty()) return circles;
  const std::vector<GsLink*> followed = findFollowed(lastEnds, true);
  for (const GsNode* const point : lastEnds)
    for (GsLink* const link : point->outgoing()) link->setIdle(false);
  for (GsLink* const link : followed) link->setIdle(true);
  circles = openCircles(nodes);
  if (!circles.empty()) return circles;
  for (GsLink* const link : findFollowed(lastEnds, false))
    link->setIdle(true);  // by other last ends
  return {};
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
