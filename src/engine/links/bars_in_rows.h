#pragma once

#include <functional>
#include <vector>

#include "engine/core/geometry.h"

// What lines ask about the bars that they pass, and the names of these. They may cross a bar, which
// they do upright, but no name and no milestone.
namespace engine {

class YcChart;
class YcCompoundObj;
class YcGraphObjBand;
class YcGraphObject;

inline constexpr int32_t kRoomBesideNames = 60;  // for an upright line

// The levels on which rows have their bars, as far as a line over that range of y passes them:
// mostly the rows themselves. Of very many, it gets those near its ends: plans run downwards to the
// right, so the names that lie in its way are mostly there.
std::vector<YcGraphObjBand*> levelsPassed(const YcChart& chart, Span y);
// The last bar of such a level that reaches into a range of x, with its names, and passes the test.
const YcCompoundObj* findBarIn(YcGraphObjBand& level, Span x,
                               const std::function<bool(const YcCompoundObj&)>& test);
// Those of all levels that a line over its height passes.
void forEachBarIn(const YcChart& chart, const RectWd& rect,
                  const std::function<void(const YcCompoundObj&)>& visit);
bool isMilestone(const YcCompoundObj& bar);  // nothing but symbols
// The bar whose name stands there, or which is a milestone there.
const YcCompoundObj* findObstacleOn(YcGraphObjBand& level, const RectWd& rect,
                                    const YcGraphObject* except = nullptr);
// Whether a level line strikes no bar and no name. Its ends lie beside bars, not within them.
bool isLevelWayFree(const YcChart& chart, PointWd from, PointWd to,
                    const YcGraphObject* except = nullptr);

}  // namespace engine
