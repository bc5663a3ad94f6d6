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

// Which links count: all that bind, or also without those of last ends, which depend on the others.
using Counts = bool (*)(const GsLink* link);
bool binds(const GsLink* link) { return !link->isIdle(); }
bool bindsAlways(const GsLink* link) {
  return binds(link) && link->predecessor()->kind() != GsNode::Kind::lastEnd;
}
// Its successor can start as soon as its predecessor, or sooner.
bool startsAtOnce(const GsLink* link) {
  const Relation relation = link->relation();
  const std::int64_t work = relation.leavesStart() ? 0 : link->predecessor()->getWork();
  return bindsAlways(link) && relation.reachesStart() && work + relation.lag <= 0;
}

// Each comes after all behind it. Those on a circle, and ahead of one, are missing: they wait.
std::vector<GsNode*> lineUp(std::span<GsNode* const> nodes, const Way& way, Counts counts) {
  std::vector<GsNode*> line;
  line.reserve(nodes.size());
  for (GsNode* const node : nodes) {
    node->waitsFor = static_cast<int>(std::ranges::count_if((node->*way.behind)(), counts));
    if (node->waitsFor == 0) line.push_back(node);
  }
  for (std::size_t place = 0; place < line.size(); ++place) {
    for (const GsLink* const link : (line[place]->*way.ahead)()) {
      GsNode* const next = (link->*way.next)();
      if (counts(link) && --next->waitsFor == 0) line.push_back(next);
    }
  }
  return line;
}

// Where links lead from some nodes, within a part of the net and to the first ones behind it.
std::unordered_set<GsNode*> reach(std::vector<GsNode*> from, const Way& way, Counts counts,
                                  auto isInside) {
  std::unordered_set<GsNode*> found;
  while (!from.empty()) {
    const GsNode& node = *from.back();
    from.pop_back();
    for (const GsLink* const link : (node.*way.ahead)()) {
      GsNode* const next = (link->*way.next)();
      if (counts(link) && found.insert(next).second && isInside(*next)) from.push_back(next);
    }
  }
  return found;
}

// Those on circles and between them; what waits for others there, and has others waiting for it.
std::vector<GsNode*> findCircles(std::span<GsNode* const> nodes, Counts counts) {
  const auto isFree = [](const GsNode* node) { return node->waitsFor <= 0; };
  lineUp(nodes, kOn, counts);
  std::vector<GsNode*> left(nodes.begin(), nodes.end());
  std::erase_if(left, isFree);
  lineUp(left, kBack, counts);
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

// What waits for the first start of several isn't the first. But only dates tell where it can start
// together with it, or waits by way of another first start, which may be that of other activities.
// Where all wait, they are dropped only when nothing else is left. Answers whether there is any.
bool dropFollowers(std::span<GsNode* const> circles, bool whereAllWait) {
  std::vector<GsLink*> idle;
  const auto isInside = [](const GsNode& node) { return node.waitsFor > 0; };
  for (GsNode* const point : circles) {
    if (point->kind() != GsNode::Kind::firstStart) continue;
    const auto waiting = reach({point}, kOn, bindsAlways, isInside);
    const auto waits = [&](const GsLink* link) {
      return link->isIdle() || waiting.contains(link->predecessor());
    };
    if (std::ranges::all_of(point->incoming(), waits) != whereAllWait) continue;
    const auto atOnce = reach({point}, kOn, startsAtOnce, isInside);
    const auto surely = reach({point}, kOn, bindsAlways, [&](const GsNode& node) {
      return isInside(node) && node.kind() != GsNode::Kind::firstStart;
    });
    for (GsLink* const link : point->incoming()) {
      if (link->isIdle() || !waits(link)) continue;
      idle.push_back(link);
      GsNode* const member = link->predecessor();
      point->startsTogether |= whereAllWait || atOnce.contains(member) || !surely.contains(member);
    }
  }
  for (GsLink* const link : idle) link->setIdle(true);
  return !idle.empty();
}

// Activities that others of the point follow aren't the last, nor are those that lead to it. Where
// that concerns all, they are a circle. Answers the links that bind other than before.
std::vector<GsLink*> findLastEnds(std::span<GsNode* const> points) {
  std::vector<GsLink*> changed;
  for (GsNode* const point : points) {
    std::vector<GsNode*> ends{point};
    int lowest = point->level;
    for (const GsLink* const link : point->outgoing()) {
      ends.push_back(link->successor());
      lowest = std::min(lowest, link->successor()->level);
    }
    const auto followed =
        reach(ends, kBack, bindsAlways, [&](const GsNode& node) { return node.level >= lowest; });
    const auto isFollowed = [&](const GsLink* link) {  // first starts have idle links of their own
      return link->successor()->kind() != GsNode::Kind::firstStart &&
             followed.contains(link->successor());
    };
    const bool isCircle = std::ranges::all_of(point->outgoing(), isFollowed);
    for (GsLink* const link : point->outgoing())
      if (link->setIdle(!isCircle && isFollowed(link))) changed.push_back(link);
    point->dropDemands([](GsNode&) {});
    for (GsNode* const end : ends) point->demand(*end, {});
    for (GsNode* const node : followed) point->demand(*node, {});
  }
  return changed;
}

// Those that have looked at one of these activities.
std::vector<GsNode*> lastEndsAround(std::span<GsNode* const> nodes) {
  std::unordered_set<GsNode*> points;
  const auto add = [&](GsNode* point) {
    if (point->kind() == GsNode::Kind::lastEnd) points.insert(point);
  };
  for (GsNode* const node : nodes) {
    if (!node) continue;
    add(node);
    for (const auto& [point, latest] : node->demands()) add(point);
  }
  return {points.begin(), points.end()};
}

void setLevels(std::span<GsNode* const> line, Counts counts) {
  for (GsNode* const node : line) {
    node->level = 0;
    for (const GsLink* const link : node->incoming())
      if (counts(link)) node->level = std::max(node->level, link->predecessor()->level + kGap);
  }
}

// Answers false where that would change more levels than this, as a circle does.
bool raise(std::vector<GsLink*> links, std::size_t most) {
  while (!links.empty()) {
    const GsLink& link = *links.back();
    links.pop_back();
    GsNode &before = *link.predecessor(), &after = *link.successor();
    if (!binds(&link) || before.level < after.level) continue;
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

}  // namespace

std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes, std::span<GsNode* const> lastEnds,
                                  bool canStartTogether) {
  for (GsNode* const node : nodes) {
    node->startsTogether = false;
    for (GsLink* const link : node->incoming())  // see findLastEnds
      if (link->predecessor()->kind() != GsNode::Kind::lastEnd) link->setIdle(false);
  }
  std::vector<GsNode*> line = lineUp(nodes, kOn, bindsAlways);
  while (line.size() < nodes.size()) {
    const std::vector<GsNode*> circles = findCircles(nodes, bindsAlways);
    if (!dropFollowers(circles, false) && !(canStartTogether && dropFollowers(circles, true)))
      break;
    line = lineUp(nodes, kOn, bindsAlways);
  }
  if (line.size() == nodes.size() && !lastEnds.empty()) {
    setLevels(line, bindsAlways);
    findLastEnds(lastEnds);
    line = lineUp(nodes, kOn, binds);
  }
  if (line.size() < nodes.size()) return linksAmong(findCircles(nodes, binds));
  setLevels(line, binds);
  return {};
}

bool updateLevels(std::vector<GsLink*> links, const std::vector<GsNode*>& marked,
                  std::size_t most) {
  do {
    if (!raise(std::move(links), most)) return false;
    links = findLastEnds(lastEndsAround(marked));
  } while (!links.empty());
  return true;
}

}  // namespace calendar
