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

  // For the groups of these nodes, or for `group`.
  void begin(SnapTargets kinds, std::span<RyLogicNode* const> dragged, RyBarGroup* group = nullptr);
  void end(SnapTargets kinds = SnapTargets::all);

  void noteNewNode() { areAllOffered_ = false; }

  SnapTargets active() const { return active_; }

 private:
  using Nodes = std::vector<Watched<RyLogicNode>>;

  // Answers those of the dragged nodes that are among them.
  Nodes offerNeighbours(std::span<RyBarGroup* const> groups, std::span<RyLogicNode* const> dragged);
  std::vector<RyLogicNode*> findNeighbours(std::span<RyBarGroup* const> groups) const;
  void offer(std::span<RyLogicNode* const> nodes);
  bool mark(SnapTargets kind, bool on);

  RyBarChart& chart_;
  SnapTargets active_ = SnapTargets::none;
  // There may be very many, mostly the same for one drag as for the next. So they stay offered, and
  // only those that are dragged are taken back for a while.
  Nodes offered_;
  bool areAllOffered_ = false;  // those of the document
  Nodes dragged_;
  Nodes nodeGridOwners_;
  std::vector<Watched<RyBarGroup>> groups_;
};

}  // namespace app
