#include "calendar/scheduling/levels.h"

#include <algorithm>
#include <unordered_set>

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

// Each comes after all behind it. Those on a circle, and ahead of one, are missing: they wait.
std::vector<GsNode*> lineUp(std::span<GsNode* const> nodes, const Way& way) {
  std::vector<GsNode*> line;
  line.reserve(nodes.size());
  for (GsNode* const node : nodes) {
    node->waitsFor =
        static_cast<int>(std::ranges::count((node->*way.behind)(), false, &GsLink::isIdle));
    if (node->waitsFor == 0) line.push_back(node);
  }
  for (std::size_t place = 0; place < line.size(); ++place) {
    for (const GsLink* const link : (line[place]->*way.ahead)()) {
      GsNode* const next = (link->*way.next)();
      if (!link->isIdle && --next->waitsFor == 0) line.push_back(next);
    }
  }
  return line;
}

// Where links lead from some nodes, within a part of the net.
std::unordered_set<const GsNode*> reach(std::vector<const GsNode*> from, const Way& way,
                                        auto isInside) {
  std::unordered_set<const GsNode*> found;
  while (!from.empty()) {
    const GsNode& node = *from.back();
    from.pop_back();
    for (const GsLink* const link : (node.*way.ahead)()) {
      const GsNode* const next = (link->*way.next)();
      if (!link->isIdle && isInside(*next) && found.insert(next).second) from.push_back(next);
    }
  }
  return found;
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
      if (!link->isIdle && before->waitsFor > 0 && met.insert(before).second) links.push_back(link);
    }
  }
  return links;
}

// Links from activities that wait for the first start of several.
void dropFirstStarts(std::span<GsNode* const> circles) {
  for (const GsNode* const point : circles) {
    if (point->kind() != GsNode::Kind::firstStart) continue;
    const auto waiting = reach({point}, kOn, [](const GsNode& node) { return node.waitsFor > 0; });
    for (GsLink* const link : point->incoming())
      link->isIdle = waiting.contains(link->predecessor());
  }
}

// Activities that others of the point follow aren't the last, nor are those that lead to it. Where
// that concerns all, they are a circle.
void addLastEnds(std::span<GsNode* const> points) {
  std::vector<std::unordered_set<const GsNode*>> followed;
  for (const GsNode* const point : points) {
    std::vector<const GsNode*> ends{point};
    int lowest = point->level;
    for (const GsLink* const link : point->outgoing()) {
      ends.push_back(link->successor());
      lowest = std::min(lowest, link->successor()->level);
    }
    followed.push_back(
        reach(ends, kBack, [&](const GsNode& node) { return node.level >= lowest; }));
  }
  for (std::size_t i = 0; i < points.size(); ++i) {
    const auto isFollowed = [&](const GsLink* link) {
      return followed[i].contains(link->successor());
    };
    const bool isCircle = std::ranges::all_of(points[i]->outgoing(), isFollowed);
    for (GsLink* const link : points[i]->outgoing()) link->isIdle = !isCircle && isFollowed(link);
  }
}

void setLevels(std::span<GsNode* const> line) {
  for (GsNode* const node : line) {
    node->level = 0;
    for (const GsLink* const link : node->incoming())
      if (!link->isIdle) node->level = std::max(node->level, link->predecessor()->level + kGap);
  }
}

}  // namespace

std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes) {
  std::vector<GsNode*> lastEnds;
  for (GsNode* const node : nodes) {
    if (node->kind() == GsNode::Kind::lastEnd) lastEnds.push_back(node);
    for (GsLink* const link : node->incoming())
      link->isIdle = link->predecessor()->kind() == GsNode::Kind::lastEnd;
  }
  std::vector<GsNode*> line = lineUp(nodes, kOn);
  if (line.size() < nodes.size()) {
    dropFirstStarts(findCircles(nodes));
    line = lineUp(nodes, kOn);
  }
  if (line.size() == nodes.size() && !lastEnds.empty()) {
    setLevels(line);
    addLastEnds(lastEnds);
    line = lineUp(nodes, kOn);
  }
  if (line.size() < nodes.size()) return linksAmong(findCircles(nodes));
  setLevels(line);
  return {};
}

bool raiseLevels(std::span<const Ref<GsLink>> newLinks, std::size_t most) {
  std::vector<const GsLink*> links;
  for (const Ref<GsLink>& link : newLinks)
    if (link->predecessor() && link->successor()) links.push_back(link.get());
  while (!links.empty()) {
    GsNode &before = *links.back()->predecessor(), &after = *links.back()->successor();
    links.pop_back();
    if (before.level < after.level) continue;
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

}  // namespace calendar
