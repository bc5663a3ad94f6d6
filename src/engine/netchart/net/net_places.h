#pragma once

#include "engine/raster/bands/band.h"
#include "vocabulary/layouter.h"

// Finds cells for nodes in a net chart, and makes the bands that this takes. Frames are not asked
// here: the chart does that when the node is placed.
namespace engine {

class YcNetChart;
class YcProjectNode;
class YcStructNode;

// No node and no box lies there. Links do not count: they give way.
bool isCellFree(YcNetChart& chart, Crossing cell);

// This cell or the first free one in its rank, from lane to lane towards that edge.
Crossing findFreeCell(YcNetChart& chart, Crossing cell, Edge towards = Edge::end);

// The next rank band that way; a new one at the end of the list.
YcBand* stepBand(YcNetChart& chart, YcBand& band, Edge towards);
// The first or last rank band. Where a frame starts or ends the list, a new one outside of it.
YcBand* getEdgeBand(YcNetChart& chart, Axis axis, Edge edge);
// The rank band of a number. Those below the first one's mean that.
YcBand* ensureRankBand(YcNetChart& chart, Axis axis, int number);

// The bands of the list in which a placed node lies.
Crossing cellOf(const YcStructNode& node);

// Places the node, and routes those of its links that wait. Without a reference that lies in a cell
// it goes to a corner. Result::badInsertMode changes nothing.
void insertNodeInNet(YcNetChart& chart, YcProjectNode& node, NetPlace place,
                     const YcProjectNode* reference);

}  // namespace engine
