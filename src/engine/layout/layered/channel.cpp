#include "engine/layout/layered/channel.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "engine/layout/layered/skyline.h"

namespace engine::layered {
namespace {

// The turns of one port: a line across the flow, with branches to both sides.
struct Trunk {
  std::vector<int> incoming;  // the heights of its branches, sorted
  std::vector<int> outgoing;
  int top = 0;
  int bottom = 0;
  std::vector<Turn*> turns;

  bool isStraight() const { return top == bottom; }
};

std::vector<Trunk> formTrunks(std::vector<Turn>& turns) {
  std::vector<Lane> lanes;
  lanes.reserve(2 * turns.size());
  for (const Turn& turn : turns) lanes.insert(lanes.end(), {turn.from, turn.to});
  std::ranges::sort(lanes);
  lanes.erase(std::unique(lanes.begin(), lanes.end()), lanes.end());
  const auto heightOf = [&](const Lane& lane) {
    return static_cast<int>(std::ranges::lower_bound(lanes, lane) - lanes.begin());
  };

  std::map<int, Trunk> byPort;
  for (Turn& turn : turns) {
    Trunk& trunk = byPort[turn.port];
    trunk.turns.push_back(&turn);
    trunk.incoming.push_back(heightOf(turn.from));
    trunk.outgoing.push_back(heightOf(turn.to));
  }
  std::vector<Trunk> trunks;
  for (auto& [port, trunk] : byPort) {
    std::ranges::sort(trunk.incoming);
    std::ranges::sort(trunk.outgoing);
    trunk.top = std::min(trunk.incoming.front(), trunk.outgoing.front());
    trunk.bottom = std::max(trunk.incoming.back(), trunk.outgoing.back());
    if (!trunk.isStraight()) trunks.push_back(std::move(trunk));
  }
  return trunks;
}

int64_t countCrossed(const std::vector<int>& branches, const Trunk& by) {
  return std::ranges::lower_bound(branches, by.bottom) - std::ranges::upper_bound(branches, by.top);
}

// Where one trunk goes off on the line on which the other comes, they would lie on each other.
bool wouldOverlap(const Trunk& first, const Trunk& second) {
  const auto& [fewer, more] = std::minmax(first.outgoing, second.incoming,
                                          [](auto& a, auto& b) { return a.size() < b.size(); });
  return std::ranges::any_of(fewer,
                             [&](int branch) { return std::ranges::binary_search(more, branch); });
}

// What it costs that one lies before the other.
int64_t costOf(const Trunk& first, const Trunk& second) {
  constexpr int64_t overlap = 1'000;
  if (first.bottom < second.top || second.bottom < first.top) return 0;
  return countCrossed(second.incoming, first) + countCrossed(first.outgoing, second) +
         (wouldOverlap(first, second) ? overlap : 0);
}

// Moves each trunk towards the start, as far as that helps most.
bool moveForwards(std::vector<Trunk>& trunks) {
  constexpr std::size_t farthest = 50;
  bool any = false;
  for (std::size_t place = 1; place < trunks.size(); ++place) {
    int64_t saved = 0;
    int64_t most = 0;
    std::size_t best = place;
    for (std::size_t to = place; to > 0 && place - to < farthest; --to) {
      const Trunk& passed = trunks[to - 1];
      saved += costOf(passed, trunks[place]) - costOf(trunks[place], passed);
      if (saved <= most) continue;
      most = saved;
      best = to - 1;
    }
    if (best == place) continue;
    std::rotate(trunks.begin() + best, trunks.begin() + place, trunks.begin() + place + 1);
    any = true;
  }
  return any;
}

}  // namespace

void chooseTracks(std::vector<Turn>& turns) {
  std::vector<Trunk> trunks = formTrunks(turns);
  // Of those that fall, the lowest turn first.
  std::ranges::stable_sort(trunks, std::greater(), &Trunk::top);
  constexpr int rounds = 8;
  for (int round = 0; round < rounds && moveForwards(trunks); ++round) {
  }

  Skyline taken;
  for (const Trunk& trunk : trunks) {
    const int track = taken.take(trunk.top, trunk.bottom, 1) + 1;
    for (Turn* const turn : trunk.turns) turn->track = track;
  }
}

}  // namespace engine::layered
