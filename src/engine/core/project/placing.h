#pragma once

#include <optional>
#include <vector>

#include "engine/core/geometry.h"

// Where the nodes of a project lie in a chart: in a cell, freely, or nowhere.
namespace engine {

class YcBand;
class YcBarNode;
class YcChart;
class YcPosition;
class YcProjectLink;
class YcProjectNode;
class YcStructNode;
class YcStructure;

// Whether the links of a node that has moved are routed at once.
enum class Reroute : bool { no, yes };

// Result::noBand when a band is missing; a refusal leaves the node where it was. A node that lies
// there already stays as it is.
void placeChartNodeInCell(YcStructNode& node, YcBand* row, YcBand* column, Reroute reroute);
// Into the cell of the position. In a bar chart with sub-rows a point also chooses the sub-row: its
// own, a neighbour, or a new one where the bar would overlap another. A free node moves there.
void placeNodeAtPosition(YcStructNode& node, const YcPosition& position, Reroute reroute);
// Whether the cell of the position holds another object than this node, links excepted.
bool isCellTaken(const YcStructNode& node, const YcPosition& position);
// Into the first free cell from this one on, along the chart's flow or against it. Bands are made
// where it takes them; without one of the two it starts at the first cell.
void insertChartNodeAtCell(YcStructNode& node, YcBand* row, YcBand* column, bool backwards,
                           Reroute reroute);
// Lifts a node out of its cell, or puts it into the cell under its centre. Its links follow.
void setChartNodeFreePlacement(YcStructNode& node, bool free);

// Its links leave the picture until they are routed again.
void detachNodeLinks(YcStructNode& node);
// Takes the node out of its bands. With `markLinks` its links leave the picture too, and are
// routed again when the node returns.
void removeNodeFromChart(YcStructNode& node, bool markLinks = true);
// A freely placed node is then placed nowhere.
void dropPlacementContainer(YcStructNode& node);

// A member of a collapsed cluster lies in no cell: the link from the cluster keeps its place, as
// its label point. These are the links of the cluster that a position names; nothing unless it is
// a cluster position, and its cluster is collapsed in the chart.
std::optional<std::vector<YcProjectLink*>> linksOfCollapsedCluster(const YcPosition& position,
                                                                   const YcChart& chart);

// The chart nodes that are placed in the chart, legend nodes excepted.
std::vector<YcStructNode*> collectShownChartNodes(const YcChart& chart);
// The nodes whose bars lie in a row or its sub-rows, from the top down.
std::vector<YcProjectNode*> collectNodesInRow(const YcBand& row);
// Only those whose bars may reach into a range of x. A crowded row takes O(log n) for each of them.
std::vector<YcProjectNode*> collectNodesInRow(YcBand& row, Span x);
// The nodes whose shape lies inside of the rectangle, or else touches it.
std::vector<YcProjectNode*> collectNodesInRect(YcChart& chart, const RectWd& rect, bool inside);

// After a change that may have moved the ends of its layers. Its links follow.
void showChangedBar(YcBarNode& node);
// Has the node repainted in every chart, with its attached boxes.
void invalidateNodeInCharts(const YcProjectNode& node);

}  // namespace engine
