#include "calendar/scheduling/levels.h"

#include <algorithm>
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

// What waits for the first start of several isn't the first, unless all wait. Answers whether that
// opens any circle.
bool dropFollowers(std::span<GsNode* const> circles) {
  const auto waits = [](const GsLink* link) {
    return link->isIdle() || link->predecessor()->waitsFor > 0;
  };
  bool found = false;
  for (const GsNode* const point : circles) {
    if (point->kind() != GsNode::Kind::firstStart || std::ranges::all_of(point->incoming(), waits))
      continue;
    for (GsLink* const link : point->incoming()) link->setIdle(waits(link));
    found = true;
  }
  return found;
}

// Activities that lead to a last end, or to others of its activities, aren't the last, unless all
// do.
void dropFollowed(const GsNode& lastEnd) {
  std::vector<const GsNode*> open{&lastEnd};
  int lowest = lastEnd.level;
  for (const GsLink* const link : lastEnd.outgoing()) {
    open.push_back(link->successor());
    lowest = std::min(lowest, open.back()->level);
  }
  std::unordered_set<const GsNode*> followed;
  while (!open.empty()) {
    const GsNode& node = *open.back();
    open.pop_back();
    for (const GsLink* const link : node.incoming()) {
      const GsNode* const before = link->predecessor();
      if (binds(link) && before->level >= lowest && followed.insert(before).second)
        open.push_back(before);
    }
  }
  const auto isFollowed = [&](const GsLink* link) { return followed.contains(link->successor()); };
  const bool areAll = std::ranges::all_of(lastEnd.outgoing(), isFollowed);
  for (GsLink* const link : lastEnd.outgoing()) link->setIdle(!areAll && isFollowed(link));
}

void setLevels(std::span<GsNode* const> line) {
  for (GsNode* const node : line) {
    node->level = 0;
    for (const GsLink* const link : node->incoming())
      if (binds(link)) node->level = std::max(node->level, link->predecessor()->level + kGap);
  }
}

}  // namespace

std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes) {
  std::vector<GsNode*> lastEnds;  // idle until all else is known
  for (GsNode* const node : nodes) {
    const bool isLastEnd = node->kind() == GsNode::Kind::lastEnd;
    if (isLastEnd) lastEnds.push_back(node);
    for (GsLink* const link : node->outgoing()) link->setIdle(isLastEnd);
  }
  std::vector<GsNode*> line = lineUp(nodes, kOn);
  while (line.size() < nodes.size() && dropFollowers(findCircles(nodes))) line = lineUp(nodes, kOn);
  if (line.size() == nodes.size() && !lastEnds.empty()) {
    setLevels(line);
    for (const GsNode* const point : lastEnds) dropFollowed(*point);
    line = lineUp(nodes, kOn);
  }
  if (line.size() < nodes.size()) return linksAmong(findCircles(nodes));
  setLevels(line);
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
