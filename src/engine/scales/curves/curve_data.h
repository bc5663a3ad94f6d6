#pragma once

#include <cstdint>
#include <optional>

#include "engine/scales/curves/curve_blocks.h"

// What callers do with the data of a chart's curves. There is nothing to keep between calls: each
// curve knows when its points are out of date.
namespace engine {

class YcChart;
class YcCurve;
class YcLayerDef;
class YcProjectNode;

// Over all curves of the chart that have points.
std::optional<CurveExtents> getChartExtents(YcChart& chart);

// These change the points that a curve starts from: its own ones, or its data containers. They
// answer 0, Result::noCurveContainers, Result::curveNotWritten or Result::noSetPoints.
int generateCurve(YcCurve& curve, CurveBlock block);
int addBlock(YcCurve& curve, const CurveBlock& block);  // one without a start adds nothing
int bakeCurve(YcCurve& curve);
// Between its own points and its containers; nothing for a curve that reads the containers anyway.
int loadSetPoints(YcCurve& curve);
int storeSetPoints(YcCurve& curve);

// The time that a layer of the node takes in the chart, with the node's calendar and no value.
CurveBlock blockOf(YcProjectNode& node, YcLayerDef& layer, YcChart& chart);

}  // namespace engine
