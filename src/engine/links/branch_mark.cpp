/*
 * Rebuilds the path of a link, and those of others at its two ports, as lists of points and
 * compares them at the corner where the given section ends. For the end port the paths are
 * reversed, so that partAt can count from the shared port in either case. The first port at which
 * a link parts from this one settles the answer.
 */
#include "engine/links/branch_mark.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/links/band_lines.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/band.h"

namespace engine {
namespace {

using Path = std::vector<PointWd>;

// From port to port, its corners taken as sharp. Empty for a link that could not be routed.
Path pathOf(YcUnqLinkSect& link) {
  const std::vector<YcLinkSection*> sections = link.collectLinkSections();
  if (!std::ranges::all_of(sections, &YcLinkSection::getBand)) return {};
  const auto pointAt = [](const YcPort* port) {
    return port ? port->findPoint().value_or(kNowhere) : kNowhere;
  };
  Path path{pointAt(link.getStartPort())};
  for (std::size_t i = 1; i < sections.size(); ++i) {
    const YcBand &before = *sections[i - 1]->getBand(), &behind = *sections[i]->getBand();
    // The corner lies where the middle lines of both bands cross. Three sections give four points
    // with the ports, so section i ends at point i + 1.
    path.push_back(
        pointOf(across(before.getOrientation()), centerForLinks(behind), centerForLinks(before)));
  }
  path.push_back(pointAt(link.getEndPort()));
  return path;
}

bool liesBetween(PointWd a, PointWd between, PointWd b) {
  const auto inside = [](int32_t from, int32_t at, int32_t to) {
    // Strictly inside: a point equal to either end doesn't count. So a link that meets itself
    // among the others never parts from itself.
    return std::min(from, to) < at && at < std::max(from, to);
  };
  return (a.x == b.x && between.x == a.x && inside(a.y, between.y, b.y)) ||
         (a.y == b.y && between.y == a.y && inside(a.x, between.x, b.x));
}

// Whether the other path, which begins at the same port, comes as far as that corner and then goes
// straight on or to the other side.
bool partAt(std::size_t corner, const Path& own, const Path& other) {
  if (other.size() <= corner + 1 || !std::equal(own.begin(), own.begin() + corner, other.begin())) {
    return false;
  }
  // Own points (0, 0), (100, 0), (100, 50) and another's (0, 0), (300, 0), (300, 80) differ at
  // corner 1. As (100, 0) lies between (0, 0) and (300, 0), the other goes straight on.
  return own[corner] == other[corner] ? liesBetween(own[corner + 1], own[corner], other[corner + 1])
                                      : liesBetween(own[corner - 1], own[corner], other[corner]);
}

// Of a crowd, the first few tell enough. At an arrow nobody takes it for a crossing.
bool partFromOthersAt(std::size_t corner, const Path& own, const YcPort& port, LinkEnd end) {
  constexpr int crowd = 32;
  const int32_t arrow = port.isSymbolShown() ? port.getChart()->getPortSymbolSize() : 0;
  const PointWd at = own[corner], start = own[0];
  // With a symbol size of 100, a corner less than 200 from the port, both axes added up, gets no
  // mark.
  if (std::abs(at.x - start.x) + std::abs(at.y - start.y) < 2 * arrow) return false;
  for (YcLinkSection* const section : port.getPredecessors() | std::views::take(crowd)) {
    YcUnqLinkSect* const link = section->findInChain();
    if (!link || !link->isShown() || link->getPort(end) != &port) continue;
    Path other = pathOf(*link);
    if (end == LinkEnd::end) std::ranges::reverse(other);
    if (partAt(corner, own, other)) return true;
  }
  return false;
}

}  // namespace

std::optional<PointWd> findBranchBehind(YcLinkSection& section) {
  YcUnqLinkSect* const link = section.findInChain();
  const YcPort* const start = link ? link->getStartPort() : nullptr;
  const YcPort* const end = link ? link->getEndPort() : nullptr;
  // The last section ends at a port, not at a corner. Leaving it out also ensures that the path
  // has a point behind the corner, which partAt reads.
  if (!start || !end || !asSection(section.getNextObj())) return {};
  if (!start->getPredecessors().hasSeveral() && !end->getPredecessors().hasSeveral()) return {};

  const std::vector<YcLinkSection*> sections = link->collectLinkSections();
  const auto corner =
      static_cast<std::size_t>(std::ranges::find(sections, &section) - sections.begin() + 1);
  Path path = pathOf(*link);
  if (path.empty()) return {};
  const PointWd place = path[corner];
  if (partFromOthersAt(corner, path, *start, LinkEnd::start)) return place;
  std::ranges::reverse(path);
  // Reversing moves the corner too: of four points, number 1 becomes number 2.
  if (partFromOthersAt(path.size() - 1 - corner, path, *end, LinkEnd::end)) return place;
  return {};
}

}  // namespace engine
