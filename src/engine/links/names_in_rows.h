#pragma once

#include <optional>
#include <vector>

#include "engine/core/geometry.h"

// What upright lines ask about the names of bars that they pass.
namespace engine {

class YcBand;
class YcChart;
class YcCompoundObj;
class YcGraphObjBand;
class YcGraphObject;

inline constexpr int32_t kRoomBesideNames = 60;  // for an upright line

// The levels on which a row has its bars: mostly the row itself.
std::vector<YcGraphObjBand*> levelsOf(YcBand& row);
// The bars of such a level that reach into a range of x, with their names. O(log n).
std::vector<const YcCompoundObj*> findBarsIn(const YcGraphObjBand& level, Span x);
// The bar in a row, or on one of its levels, whose name stands there. O(log n).
const YcCompoundObj* findNameIn(YcBand& row, const RectWd& rect,
                                const YcGraphObject* except = nullptr);

// Where a line over that range of y strikes no name: at x, or as near to it as there is room within
// the limits. One that passes very many rows doesn't ask, and stays at x.
std::optional<int32_t> findPlaceBesideNames(const YcChart& chart, int32_t x, Span range,
                                            Span limits);

}  // namespace engine
