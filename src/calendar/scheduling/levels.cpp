/*
 * Levels are spread through the net from its front, and whatever no level can reach is peeled from
 * its back until only circles and the links between them remain. For a single new link, the
 * existing levels are pushed up only as far as needed. Both ways keep their state in the nodes
 * themselves, where level 0 means none yet.
 */
#include "calendar/scheduling/levels.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

namespace calendar {
namespace {

constexpr int kGap = 1024;  // between levels, for activities that come later

// Among nodes of which only those have no level that are on circles, or behind them.
std::vector<GsLink*> findCircles(std::span<GsNode* const> nodes) {
  const auto isLeft = [](const GsLink* link) {
    return link->binds() && !link->predecessor()->level && !link->successor()->level;
  };
  std::vector<GsNode*> ends;
  for (GsNode* const node : nodes) {
    // The counter, used up by assignLevels, now counts the links that lead on to other nodes
    // without a level.
    node->waitsFor = static_cast<int>(std::ranges::count_if(node->outgoing(), isLeft));
    if (!node->level && !node->waitsFor) ends.push_back(node);
  }
  while (!ends.empty()) {
    GsNode& end = *ends.back();
    ends.pop_back();
    for (const GsLink* const link : end.incoming())
      if (isLeft(link) && --link->predecessor()->waitsFor == 0) ends.push_back(link->predecessor());
    // A level takes the node's links out of isLeft, so it has to come after the loop that still
    // counts them down.
    end.level = kGap;
  }
  std::vector<GsLink*> links;
  for (const GsNode* const node : nodes)
    std::ranges::copy_if(node->incoming(), std::back_inserter(links), isLeft);
  return links;
}

}  // namespace

std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes) {
  // Those that only links hold back that may yet be chosen come when nobody is free.
  std::vector<GsNode*> free, held;
  const auto queue = [&](GsNode* node) {
    if (node->waitsFor == 0) (node->mayWaitFor == 0 ? free : held).push_back(node);
  };
  for (GsNode* const node : nodes) {
    node->level = 0;
    node->waitsFor = static_cast<int>(std::ranges::count_if(node->incoming(), &GsLink::binds));
    node->mayWaitFor = static_cast<int>(node->incoming().size()) - node->waitsFor;
    queue(node);
  }
  while (!free.empty() || !held.empty()) {
    std::vector<GsNode*>& next = free.empty() ? held : free;
    GsNode& node = *next.back();
    next.pop_back();
    // A held node is queued again when its last link that doesn't bind is counted down; by then it
    // may have its level.
    if (node.level) continue;
    for (const GsLink* const link : node.incoming())
      node.level = std::max(node.level, link->predecessor()->level);
    node.level += kGap;
    for (const GsLink* const link : node.outgoing()) {
      GsNode* const after = link->successor();
      --(link->binds() ? after->waitsFor : after->mayWaitFor);
      queue(after);
    }
  }
  return findCircles(nodes);
}

bool raiseLevels(const GsLink& link) {
  GsNode &before = *link.predecessor(), &after = *link.successor();
  if (before.level < after.level) return true;
  std::map<GsNode*, int> raised;  // from these levels
  // By former level, lowest first: all that can still raise a node has had its turn when the node
  // is taken out, so each is raised once.
  std::map<std::pair<int, GsNode*>, int> open{{{after.level, &after}, before.level + 1}};
  while (!open.empty()) {
    const auto [place, level] = *open.begin();
    const auto& [former, node] = place;
    open.erase(open.begin());
    // The way from the successor has come back to the predecessor, so the levels raised so far are
    // put back.
    if (node == &before) {
      for (const auto& [each, own] : raised) each->level = own;
      return false;
    }
    raised.emplace(node, former);
    node->level = level;
    for (const GsLink* const next : node->outgoing()) {
      GsNode* const other = next->successor();
      // With the predecessor at 2048 and the successor at 1024, the successor gets 2049; a node
      // behind it at 2048 gets 2050, while one at 3072 stays.
      if (!next->binds() || other->level <= former || other->level > level) continue;
      if (raised.contains(other)) continue;  // by a new link, which has its own turn
      int& least = open[{other->level, other}];
      least = std::max(least, level + 1);
    }
  }
  return true;
}

}  // namespace calendar
