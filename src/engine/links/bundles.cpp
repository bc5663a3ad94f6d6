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
    for (auto strand = strands.begin(); strand != strands.end(); ++strand) {
      const bool isFurthest = strand == strands.begin() || strand[-1].bundle() != strand->bundle();
      if (isFurthest) {
        links.push_back(strand->placed);
      } else {
        bundled.push_back({strand->placed.link, rowAt(strand->placed, opposite(bar))});
      }
    }
  }
  return bundled;
}

}  // namespace engine
