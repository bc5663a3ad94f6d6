#pragma once

#include <unordered_set>
#include <vector>

#include "engine/layout/trees/tree_layout.h"
#include "engine/netchart/tree/tree_chart.h"

// The rows and columns of a tree chart.
namespace engine {

class YcWBSNode;
struct ShownTree;

std::vector<YcWBSNode*> treeNodesIn(const YcBand& band);

// The bands for the rows and columns of a layout, with the link bands between them.
class TreeBands {
 public:
  // Takes the bands in which nodes lie already, as far as their order allows, and inserts the rest.
  // Result::tooManyBands before anything has changed.
  TreeBands(YcChart& chart, const ShownTree& tree, const TreeLayout& layout);

  Crossing at(TreeCell cell) const { return {lines_.row[cell.row], lines_.column[cell.column]}; }
  bool includes(const YcBand& band) const { return taken_.contains(band.getRootBand()); }
  // After the nodes have moved: deletes the other bands that are empty, and gives those of its own
  // that hold nothing the default size.
  void tidyUp() const;

 private:
  void provide(Axis axis, const std::vector<bool>& hasLinkBand);
  YcBand& takeOrInsert(Axis axis, YcBand* candidate, BandType type);

  YcChart& chart_;
  PerAxis<std::vector<YcBand*>> lines_;
  std::unordered_set<const YcBand*> taken_;  // with the link bands
  PerAxis<YcBand*> lastTaken_{};
};

// Alignment, overlap and margins from the chart's settings. The bands are not measured anew.
void styleTreeBands(YcWBSChart& chart, YcWBSChart::Margins margins);

// Replaces the cells of a layout by those that the nodes have in another chart, less the rows and
// columns that hold none of them. All lie in bands there.
void takeCellsFrom(const YcChart& source, const ShownTree& tree, TreeLayout& layout);

}  // namespace engine
