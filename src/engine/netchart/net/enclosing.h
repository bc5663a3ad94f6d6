#pragma once

#include "engine/netchart/net/band_area.h"

// Keeps the frames of clusters around their members, and around nothing else.
namespace engine {

class YcClusterFrame;
class YcNetChart;
class YcProjectNode;
class YcStructure;

// The cell for a node that is asked to lie in `wanted`, and lies nowhere now.
//
// From a frame that it does not belong in, it moves to the lane beside that. Its own frames grow
// to meet it, unless they would take in strangers on their way or their size is fixed: then it goes
// to the nearest cell inside, or into a new lane there. O(frames + nodes in its frames).
Crossing fitCellIntoClusterFrame(YcNetChart& chart, const YcProjectNode& node, Crossing wanted);

// After the node has entered or left a cluster of the structure: in each net chart it is placed
// again, a cluster with its members, and the frames follow. Null is ignored.
void followChangeOfParent(const YcStructure& structure, YcProjectNode* node);

// After a frame has been given its cluster, or another place among the clusters. If it or one
// around it would take in strangers, its members move together; else they stay where they are.
void gatherMembers(YcClusterFrame& frame);

// New lanes below an area, and below all frames that lie in its way but not around the node. Answers
// the first.
YcBand* insertLanesBelow(YcNetChart& chart, const YcProjectNode& node, BandArea area, int count);

// Whether an area holds nothing, and the frames around the node can grow around it.
bool isRoomFor(YcNetChart& chart, const YcProjectNode& node, const BandArea& area);

}  // namespace engine
