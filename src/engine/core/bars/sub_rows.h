#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/geometry.h"
#include "vocabulary/band.h"

// A row of a bar chart holds its bars in sub-rows: sub-bands for nodes, one below the other.
namespace engine {

class YcBand;
class YcBarChart;
class YcCompoundObj;
class YcGraphObjBand;
class YcGraphObject;

// Null for the other sub-bands, those of links.
YcGraphObjBand* asSubRow(YcBand* subBand);
// From the top.
std::vector<YcGraphObjBand*> subRowsOf(const YcBand& row);
// Those that lie in the band itself, then those of its sub-rows.
std::vector<YcCompoundObj*> barsOfRow(const YcBand& row);

// Of a bar's node; SubRowCode::automatic for other objects.
int32_t getSubRowCodeOf(const YcGraphObject& object);

// Whether a bar of that code may lie in the sub-row: those with a row of their own above or below
// keep to themselves.
bool matchesSubRowCode(const YcBand& subRow, int32_t code);
// Gives a sub-row of the bars above or below all others the row's margin towards these.
void keepApart(YcGraphObjBand& subRow, int32_t code);
// The band itself if it is such a sub-row, else the first one of its row; made when there is none.
YcGraphObjBand& getSubRowBand(YcBarChart& chart, YcBand& band, int32_t code);

// A new one; the placement is that of YcBand::insertSubBand.
YcGraphObjBand& insertSubRow(YcBand& row, bool symmetric, Placement placement,
                             YcBand* reference = nullptr);
// The same for a packed row, with the chart's gap to its neighbours.
YcGraphObjBand& createSubRowBand(YcBarChart& chart, YcBand& row, Placement placement,
                                 YcBand* reference = nullptr);
// Shares the gap between each two sub-rows out to their margins. False with fewer than two.
bool applySubRowGap(YcBand& row, int32_t gap);

}  // namespace engine
