/*
 * Changes the points that a curve starts from, and finds the time that a layer takes. A change
 * ends in one of two stores, the curve's own set points or its data containers, and
 * pointsFromDataContainers decides which. Blocks become points with the curve's steps and the
 * clock of its system. Trouble with the containers comes back as a result code.
 */
#include "engine/scales/curves/curve_data.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/project_node.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_object.h"
#include "engine/scales/curves/curve.h"
#include "foundation/time/base_system.h"

namespace engine {
namespace {

CurvePoints pointsOf(const CurveBlock& block, const YcCurve& curve) {
  return generatePoints(block, curve.steps, KlBaseSystem::of(curve.getSystem()).clock);
}

int writePoints(YcCurve& curve, const CurvePoints& points) {
  return curve.writeToDataContainers(points) ? Result::ok : Result::curveNotWritten;
}

int replacePoints(YcCurve& curve, CurvePoints points) {
  if (curve.pointsFromDataContainers) return writePoints(curve, points);
  curve.changeSetPoints() = YcCurveDataset(std::move(points));
  return Result::ok;
}

}  // namespace

std::optional<CurveExtents> getChartExtents(YcChart& chart) {
  std::optional<CurveExtents> all;
  for (const Ref<YcCurve>& curve : chart.objectsOf<YcCurve>())
    all = unite(all, curve->getExtents());
  return all;
}

int generateCurve(YcCurve& curve, CurveBlock block) {
  // A value of 0 needs no calendar, which would only add more zero points at the borders of work
  // periods.
  if (std::abs(block.value) <= std::numeric_limits<double>::epsilon()) block.calendar = nullptr;
  return replacePoints(curve, pointsOf(block, curve));
}

int addBlock(YcCurve& curve, const CurveBlock& block) {
  if (block.from == 0) return Result::ok;
  if (!curve.pointsFromDataContainers) {
    curve.changeSetPoints().addBlock(pointsOf(block, curve), curve.steps, curve.kind);
    return Result::ok;
  }
  // Set points gather blocks, but containers do not: here each call reads, sums and writes the
  // whole curve.
  auto points = curve.readDataContainers();
  if (!points) return Result::noCurveContainers;
  YcCurveDataset sum(std::move(*points));
  sum.addBlock(pointsOf(block, curve), curve.steps, curve.kind);
  return writePoints(curve, sum.getPoints());
}

int bakeCurve(YcCurve& curve) {
  if (!curve.pointsFromDataContainers && !curve.hasSetPoints()) return Result::noSetPoints;
  // Has to come before getPoints, so that the points baked in are not outdated ones.
  curve.invalidatePoints();
  CurvePoints points = curve.getPoints();
  // What it had from its base is its own from now on.
  for (CurvePoint& point : points) point.entry = std::max(point.entry, 0);
  return replacePoints(curve, std::move(points));
}

int loadSetPoints(YcCurve& curve) {
  if (curve.pointsFromDataContainers) return Result::ok;
  auto points = curve.readDataContainers();
  // With the flag ruled out above, replacePoints can only go to the set points.
  return points ? replacePoints(curve, std::move(*points)) : Result::noCurveContainers;
}

int storeSetPoints(YcCurve& curve) {
  if (curve.pointsFromDataContainers) return Result::ok;
  const int result = writePoints(curve, curve.changeSetPoints().getPoints());
  // Dropped only after a successful write, so that a failure does not lose the points.
  if (result == Result::ok) curve.dropSetPoints();
  return result;
}

CurveBlock blockOf(YcProjectNode& node, YcLayerDef& layer, YcChart& chart) {
  const auto* const bar = dynamic_cast<const YcBarNode*>(node.findChartNode(chart));

  // Without a bar in this chart, the node's own data is used.
  const LayerData data = bar ? bar->getBar().getLayerData()
                             : LayerData{node.getData(), node.getCalendar(), node.getTimeUnit()};
  const LayerDates dates = make<YcLayerObj>(&layer)->getDates(data);
  // The empty block starts at 0, and addBlock ignores such a block.
  if (dates.end == 0) return {};  // it has no bar either
  return {.from = dates.start, .to = dates.end, .calendar = data.calendar};
}

}  // namespace engine
