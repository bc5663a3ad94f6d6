/*
 * Shares the width of a label row among its fields. Symbols are served first, from left to right,
 * unless the mode lets them shrink; what remains goes to the priority levels from the highest
 * down, and within a level to its fields in proportion to their natural widths. The sums have 64
 * bits because products of two widths could overflow 32.
 */
#include "engine/layers/labels/width_sharing.h"

#include <algorithm>
#include <functional>
#include <map>

namespace engine {
namespace {

// The claims of one priority.
struct ClaimLevel {
  std::vector<std::size_t> members;
  int64_t natural = 0;
  int64_t least = 0;
};

// Gives the symbols their widths as far as the room lasts, and answers what they took.
int64_t serveSymbols(std::span<const WidthClaim> claims, int64_t room, std::span<int32_t> widths) {
  int64_t taken = 0;
  for (std::size_t i = 0; i < claims.size(); ++i) {
    if (!claims[i].symbol) continue;
    // Stops at the first symbol that does not fit, so a narrower one after it gets 0 too.
    if (taken + claims[i].natural > room) break;
    widths[i] = claims[i].natural;
    taken += widths[i];
  }
  return taken;
}

}  // namespace

std::vector<int32_t> shareWidth(std::span<const WidthClaim> claims, int32_t total,
                                LabelDistribution mode) {
  const bool symbolsShare = mode == LabelDistribution::symbolsShrink;
  std::map<int32_t, ClaimLevel, std::greater<>> levels;
  int64_t natural = 0, least = 0;
  for (std::size_t i = 0; i < claims.size(); ++i) {
    if (claims[i].symbol && !symbolsShare) continue;
    ClaimLevel& level = levels[claims[i].priority];
    level.members.push_back(i);
    level.natural += claims[i].natural;
    level.least += claims[i].least;
    natural += claims[i].natural;
    least += claims[i].least;
  }

  std::vector<int32_t> widths(claims.size());
  int64_t left = std::max(total, 0);
  if (!symbolsShare) {
    left -=
        serveSymbols(claims, left - (mode == LabelDistribution::textsFirst ? least : 0), widths);
  }
  for (const auto& [priority, level] : levels) {
    // By now natural counts just the levels not yet served, so the last level gets all that is
    // left.
    const int64_t share = natural > 0 ? left * level.natural / natural : left;
    const int64_t width = std::min(std::max(share, level.least), left);
    for (const std::size_t i : level.members) {
      // Rounded up: naturals of 100 and 200 get 34 and 67 of a width of 100.
      widths[i] = limited(level.natural > 0
                              ? (width * claims[i].natural + level.natural - 1) / level.natural
                              : width / std::ssize(level.members));
    }
    left -= width;
    natural -= level.natural;
  }
  return widths;
}

}  // namespace engine
