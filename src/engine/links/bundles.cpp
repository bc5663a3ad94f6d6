#include "engine/links/bundles.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "engine/links/port_connector.h"

namespace engine {
namespace {

struct Strand {
  PlacedLink placed;
  YcPortConnector::Course course;
  int64_t rows;  // on its way from the bar, and negative upwards

  auto bundle() const { return std::tuple(course, rows < 0); }
  bool isBefore(const Strand& other) const {
    const auto own = bundle(), others = other.bundle();
    return own != others ? own < others : std::abs(rows) > std::abs(other.rows);
  }
};

}  // namespace

std::vector<BundledLink> findBundledLinks(std::vector<PlacedLink> links) {
  std::vector<BundledLink> bundled;
  for (const LinkEnd bar : bothEnds) {
    const auto rowAt = [](const PlacedLink& placed, LinkEnd end) { return placed.rows[int(end)]; };
    std::vector<Strand> strands;
    for (const PlacedLink& placed : links) {
      const auto course = placed.link->getCourseFrom(bar);
      const int64_t rows = int64_t{rowAt(placed, opposite(bar))} - rowAt(placed, bar);
      if (course && rows != 0) strands.push_back({placed, *course, rows});
    }
    std::ranges::stable_sort(strands, &Strand::isBefore);
    links.clear();
    for (auto first = strands.begin(); first != strands.end();) {
      const auto last = std::find_if(first, strands.end(), [&](const Strand& strand) {
        return strand.bundle() != first->bundle();
      });
      auto top = first;
      const auto file = [&](const Strand& strand, uint32_t until) {
        const uint32_t own = rowAt(strand.placed, opposite(bar));
        bundled.push_back({strand.placed.link, {std::min(own, until), std::max(own, until)}});
      };
      for (auto strand = first + 1; strand < last; ++strand) {
        const uint32_t ownRow = rowAt(strand->placed, opposite(bar));
        // Of those that begin in the same row, the longer ones are drawn first.
        const bool isOnTop = top->placed.link->YcUnqLinkSect::compare(strand->placed.link) <= 0;
        file(isOnTop ? *top : *strand, ownRow);
        if (isOnTop) top = strand;
      }
      if (top == first) {
        links.push_back(first->placed);
      } else {
        file(*top, rowAt(top->placed, bar));
      }
      first = last;
    }
  }
  return bundled;
}

}  // namespace engine
