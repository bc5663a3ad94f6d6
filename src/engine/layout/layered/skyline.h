#pragma once

#include <algorithm>
#include <iterator>
#include <map>

namespace engine::layered {

// How high things are stacked at each place of a line.
class Skyline {
 public:
  // Takes the first levels that are free from the first place to the last, but none below `lowest`,
  // and answers the first of them. O(log n), spread over all calls.
  int take(int first, int last, int levelCount, int lowest = 0) {
    const auto end = splitAt(last + 1);
    const auto start = splitAt(first);
    int level = lowest;
    for (auto run = start; run != end; ++run) level = std::max(level, run->second);
    freeFrom_.erase(std::next(start), end);
    start->second = level + levelCount;
    return level;
  }

 private:
  using Runs = std::map<int, int>;  // an entry holds from its place up to the next entry

  Runs::iterator splitAt(int place) {
    return freeFrom_.emplace(place, std::prev(freeFrom_.upper_bound(place))->second).first;
  }

  Runs freeFrom_{{0, 0}};
};

}  // namespace engine::layered
