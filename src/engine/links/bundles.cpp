/*
 * Sorts links into bundles by end, direction and course, leaves each in the larger of its two, and
 * works out which stretch of it stays visible there. A link comes out at most once, and not at all
 * when it is left alone in its bundle.
 */
#include "engine/links/bundles.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <tuple>

#include "engine/links/port_connector.h"

namespace engine {
namespace {

// The links of the bar at one end that run the same way, upwards or downwards.
struct Bundle {
  std::size_t size = 0;
  std::vector<PlacedLink> links;  // those that aren't in a larger one at their other end
};

void fileBundle(LinkEnd bar, std::vector<PlacedLink>& links, std::vector<BundledLink>& filed) {
  const auto ownRow = [&](const PlacedLink& placed) { return placed.rows[int(opposite(bar))]; };
  const uint32_t barRow = links.front().rows[int(bar)];
  const auto rowsOnItsWay = [&](const PlacedLink& placed) {
    return std::abs(int64_t{ownRow(placed)} - barRow);
  };
  const auto file = [&](const PlacedLink& placed, uint32_t until) {
    const uint32_t own = ownRow(placed);
    filed.push_back({placed.link, {std::min(own, until), std::max(own, until)}});
  };
  std::ranges::stable_sort(links, std::ranges::greater(), rowsOnItsWay);
  const PlacedLink* top = &links.front();
  for (const PlacedLink& next : std::span(links).subspan(1)) {
    // Of those that begin in the same row, the longer ones are drawn first.
    const bool isOnTop = top->link->YcUnqLinkSect::compare(next.link) <= 0;
    // With the bar in row 2 and links to rows 9, 6 and 4, each drawn over the one before, this
    // files 6 to 9 and 4 to 6, and the last call 2 to 4. A link under the top one gets only its
    // own row.
    file(isOnTop ? *top : next, ownRow(next));
    if (isOnTop) top = &next;
  }
  file(*top, barRow);
}

}  // namespace

std::vector<BundledLink> findBundledLinks(std::span<const PlacedLink> links) {
  std::map<std::tuple<LinkEnd, bool, YcPortConnector::Course>, Bundle> bundles;
  std::vector<std::array<Bundle*, 2>> bundlesOfLinks;
  for (const auto& [link, rows] : links) {
    std::array<Bundle*, 2>& own = bundlesOfLinks.emplace_back();
    // Its empty entry stays, because the second loop finds bundles by the index of the link.
    if (rows[0] == rows[1]) continue;
    for (const LinkEnd bar : bothEnds) {
      const auto course = link->getCourseFrom(bar);
      if (!course) continue;
      const bool upwards = rows[int(opposite(bar))] < rows[int(bar)];
      // A map doesn't move its elements as it grows, so these pointers hold.
      own[int(bar)] = &bundles[{bar, upwards, *course}];
      ++own[int(bar)]->size;
    }
  }
  for (std::size_t index = 0; index < links.size(); ++index) {
    const auto [start, end] = bundlesOfLinks[index];
    if (!start && !end) continue;
    // The sizes are complete only now, hence a second loop. A tie goes to the start.
    Bundle& larger = !end || (start && start->size >= end->size) ? *start : *end;
    if (larger.size > 1) larger.links.push_back(links[index]);
  }
  std::vector<BundledLink> filed;
  for (auto& [key, bundle] : bundles) {
    if (bundle.links.size() > 1) fileBundle(std::get<LinkEnd>(key), bundle.links, filed);
  }
  return filed;
}

}  // namespace engine
