/*
 * Unlaid links leave sections, tracks and ports behind, and these go in that order. The head goes
 * first and lets go of its first object, then sections without predecessors go at both nodes, and
 * only then tracks and ports, which those sections would keep in use.
 */
#include "engine/links/path_remains.h"

#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/graph/chart_node.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

void removeUnusedSections(YcPort& port) {
  std::vector<Ref<YcLinkableObj>> reached{&port};
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const auto& before = reached[i]->getPredecessors();
    reached.insert(reached.end(), before.begin(), before.end());
  }
  // Sections found later lie farther from the port, so walking backwards takes the outermost
  // first, and the next one can then be without predecessors in its turn. Entry 0 is the port
  // itself and is left out.
  for (std::size_t i = reached.size() - 1; i > 0; --i) {
    YcLinkSection& section = *asSection(reached[i].get());
    if (!section.asUnique() && section.getPredecessors().empty()) section.remove();
  }
}

// Tracks in a bar chart exist for their links alone.
void removeUnusedTracks(const YcStructNode& node) {
  for (YcBand* const band : {node.getRow(), node.getColumn()}) {
    if (!band || !band->getChart()->isBarChart()) continue;
    for (const Ref<YcBand>& track : OneOrMany(band->subBands())) {
      if (track->is(BandType::link) && track->goesWhenEmptied() && track->isEmpty()) {
        track->getRaster().deleteBandIfEmpty(track.get());
      }
    }
  }
}

}  // namespace

void removePathRemains(YcUnqLinkSect& head, YcStructNode* from, YcStructNode* to) {
  head.remove();
  head.setFirstObj(nullptr);
  for (YcStructNode* const node : {from, to}) {
    if (!node) continue;
    for (const Ref<YcPort>& port : OneOrMany(node->getPorts())) removeUnusedSections(*port);
  }
  for (YcStructNode* const node : {from, to}) {
    if (!node) continue;
    removeUnusedTracks(*node);
    for (Ref<YcPort>& port : OneOrMany(node->getPorts())) YcPort::remove(std::move(port));
  }
}

}  // namespace engine
