/*
 * Tells whether bars of a row overlap, and steps through the rows to find one where they do. Bars
 * are gathered into units, so that a cluster gives one extent and its members are not held against
 * each other.
 */
#include "engine/core/bars/row_overlaps.h"

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/row_units.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/layers/compound.h"
#include "engine/raster/raster.h"

namespace engine {

bool hasOverlappingObjects(YcBarChart& chart, YcBand& row) {
  const std::vector<YcCompoundObj*> bars = barsOfRow(row);
  if (bars.size() < 2) return false;
  // Must stay alive while the extents are taken, for a hidden row is measured through it.
  const RevealRow reveal(*row.getRootBand());

  RowUnits units(chart);
  for (YcCompoundObj* bar : bars) {
    const int32_t code = getSubRowCodeOf(*bar);
    const BarExtent extent = getOverlapExtent(chart, *bar);
    const bool hasFixedRow = code >= SubRowCode::ownRowBelow && code <= SubRowCode::unplaced;
    if (!hasFixedRow && extent.box.x2 > 0 && extent.box.x1 < extent.box.x2) units.add(*bar, extent);
  }
  std::vector<BarExtent> extents;
  for (const YcCompoundObjCluster& unit : units.take()) extents.push_back(unit.item.extent);
  return anyOverlap(std::move(extents), getTouchingRule(chart));
}

YcBand* findOverlapRow(YcBarChart& chart, Placement where, YcBand* reference) {
  const bool fromEnd = where == Placement::atStart || where == Placement::atEnd;
  if (!fromEnd && !reference) return nullptr;
  const bool downwards = where == Placement::atStart || where == Placement::after;
  const YcRaster& raster = chart.getRaster();
  // A sub-row given as reference stands for its whole row. The loop steps before it tests, so the
  // reference itself is not returned unless the raster gives it again.
  YcBand* row = fromEnd ? nullptr : reference->getRootBand();
  do {
    row = downwards ? raster.getNextBand(Axis::row, row, BandType::nodes)
                    : raster.getPrevBand(Axis::row, row, BandType::nodes);
  } while (row && !hasOverlappingObjects(chart, *row));
  return row;
}

}  // namespace engine
