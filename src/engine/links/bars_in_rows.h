#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/core/geometry.h"

// What lines ask about the bars that they pass, and the names of these.
namespace engine {

class YcBand;
class YcChart;
class YcCompoundObj;
class YcGraphObjBand;
class YcGraphObject;

inline constexpr int32_t kRoomBesideNames = 60;  // for an upright line

// The levels on which a row has its bars: mostly the row itself.
std::vector<YcGraphObjBand*> levelsOf(YcBand& row);
// The last bar of such a level that reaches into a range of x, with its names, and passes the test.
const YcCompoundObj* findBarIn(const YcGraphObjBand& level, Span x,
                               const std::function<bool(const YcCompoundObj&)>& test);
// The bar in a row, or on one of its levels, whose name stands there. O(log n).
const YcCompoundObj* findNameIn(YcBand& row, const RectWd& rect,
                                const YcGraphObject* except = nullptr);
// Whether a level line strikes no bar and no name. Its ends lie beside bars, not within them.
bool isLevelWayFree(const YcChart& chart, PointWd from, PointWd to,
                    const YcGraphObject* except = nullptr);

// Where a line over that range of y strikes no name: at x, or as near to it as there is room within
// the limits. One that passes very many rows doesn't ask, and stays at x.
std::optional<int32_t> findPlaceBesideNames(const YcChart& chart, int32_t x, Span range,
                                            Span limits);

}  // namespace engine
