#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLayerBase;

// Of two fields, or one and kNoField. The engine would make some date of any text.
bool hasReadableDates(const GfNode& node, int startField, int endField);

// Which layers the bars of a chart are made of.
class NodeLayers {
 public:
  explicit NodeLayers(RyBarChart& chart) : chart_(chart) {}

  // Gives a node, in place of those that it has, each visible layer whose filter accepts it.
  void applyNodeLayers(GfNode& node);
  // After that has changed them: the ports of its links, and a marked label, were in the former.
  void followOtherLayers(const GfNode& node);
  std::vector<const GfLayer*> layersFor(const GfNode& node);  // those layers
  std::vector<GfLayer*> getLayersOf(const GfNode& node) const;
  // In the longest label that stands outside of its bar: a guess of its width that costs little.
  int countLettersBeside(const GfNode& node) const;
  // The one that shows this definition: a copy for the node's data, and another one after each
  // change. Null when the bar has none.
  GfLayer* getLayerOf(const GfNode& node, const RyLayerBase& definition) const;

  // Another one after bars have got a layer that none had before.
  std::uint64_t getRevision() const { return revision_; }

  // Builds the engine's layers anew from their definitions, and gives all nodes theirs. Owed while
  // updates are suspended.
  void updateLayers();
  // Gives all nodes their layers again; the engine's layers stay.
  void relayerAllNodes();
  // Nodes, links and rows let go of their layers, which can then be deleted.
  void removeAllGfLayerReferences();
  void releaseUnusedLayers();  // made for data that no node has any more

  // The layer that shows where bars overlap, if the parameters name one: for all rows, or with
  // groups by levels for the rows of overlaid nodes.
  void applyOverlapLayer();
  void removeOverlapLayer();
  void setOverlapBarsInRow(int row, bool shown);

  // Whether a change of this field can move a bar.
  bool isLayerDateField(int field) const;
  // Or change its height.
  bool isMappedSizeField(int field) const;

 private:
  GfLayer* provideOverlapLayer();
  void setOverlapLayerOfAllRows(const GfLayer* layer);

  RyBarChart& chart_;
  Watched<RyLayerBase> overlapDefinition_;  // while it is applied
  int offsetBeforeOverlap_ = 0;
  std::unordered_set<const GfLayer*> shownLayers_;  // since they were built
  std::uint64_t revision_ = 0;
};

}  // namespace app
