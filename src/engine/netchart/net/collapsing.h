#pragma once

#include <vector>

#include "engine/core/handles.h"

// A collapsed node stands for all that lies below it in a structure: the members of its cluster,
// and theirs. They leave the chart, and the link to each keeps its place, as its label point.
namespace engine {

class YcNetChart;
class YcProjectNode;
class YcStructure;

struct Collapsing {
  YcNetChart& chart;
  YcStructure& clusters;
  // With a net, generated links stand in for those of its links that are hidden.
  YcStructure* net = nullptr;
};

// The generated links that have come and gone, and the bundles that were untied on the way.
struct StandIns {
  std::vector<Handle> removed;
  std::vector<Handle> created;
};

// A cluster takes the cell that its anchor names among those of its frame; any other node stays
// where it is. The bands of the members stay. Nothing happens to a node that is collapsed or
// hidden.
StandIns collapseNode(const Collapsing& where, YcProjectNode& node);

// The members return to their places around the node's cell, in new bands if others have come there
// meanwhile. Those that never had one are laid out. Inner clusters stay as they were.
StandIns expandNode(const Collapsing& where, YcProjectNode& node);

}  // namespace engine
