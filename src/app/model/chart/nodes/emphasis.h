#pragma once

#include <span>
#include <vector>

#include "app/engine_names.h"
#include "vocabulary/flags.h"

namespace app {

class RyBarChart;
class RyBarGroup;
class RyLogicNode;

// What a dragged node snaps to.
enum class SnapTargets : uint32_t {
  none = 0,
  nodes = 1,       // the others of its group
  scale = 2,       // the date lines and grids of the whole diagram
  nodeGrids = 4,   // its own grids and date lines
  groupGrids = 8,  // those of its groups
  all = 15,
};
VOCABULARY_FLAGS(SnapTargets);

// Offers the engine the objects that stand out as snap targets while nodes are dragged.
class Emphasis {
 public:
  explicit Emphasis(RyBarChart& chart) : chart_(chart) {}

  // For the groups of these nodes, or for `group`. Answers whether there are any targets now.
  bool begin(SnapTargets kinds, std::span<RyLogicNode* const> dragged, RyBarGroup* group = nullptr);
  void end(SnapTargets kinds = SnapTargets::all);

  SnapTargets active() const { return active_; }

 private:
  using Nodes = std::vector<Watched<RyLogicNode>>;

  Nodes findNeighbours(std::span<RyLogicNode* const> dragged,
                       std::span<RyBarGroup* const> groups) const;
  bool mark(SnapTargets kind, bool on);

  RyBarChart& chart_;
  SnapTargets active_ = SnapTargets::none;
  Nodes nodes_;
  Nodes nodeGridOwners_;
  std::vector<Watched<RyBarGroup>> groups_;
};

}  // namespace app
