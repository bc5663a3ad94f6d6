/*
 * Keeps a rectangle of a raster as its first and last band on each axis, and asks for their
 * indexes anew each time instead of storing them. add lets in complete cells only, so the four
 * bands are set together or not at all, and isEmpty needs to look at just one. indexes
 * dereferences them and must not be called on an empty area.
 */
#include "engine/netchart/net/band_area.h"

#include "engine/raster/raster.h"

namespace engine {

int indexInRaster(const YcBand& band) { return band.getRaster().getBandIndex(band); }

BandArea::BandArea(Crossing first, Crossing last) {
  if (!first.row || !first.column || !last.row || !last.column) return;
  add(first);
  add(last);
}

Span BandArea::indexes(Axis axis) const {
  return {indexInRaster(*first_[axis]), indexInRaster(*last_[axis])};
}

void BandArea::add(Crossing cell) {
  if (!cell.row || !cell.column) return;
  for (const Axis axis : bothAxes) {
    YcBand* const band = cell[axis]->getRootBand();
    if (!first_[axis] || indexInRaster(*band) < indexInRaster(*first_[axis])) first_[axis] = band;
    if (!last_[axis] || indexInRaster(*band) > indexInRaster(*last_[axis])) last_[axis] = band;
  }
}

void BandArea::add(const BandArea& other) {
  add(other.first_);
  add(other.last_);
}

Crossing BandArea::nearestCellInside(Crossing cell) const {
  for (const Axis axis : bothAxes) {
    if (isEmpty() || !cell[axis] || indexes(axis).contains(indexInRaster(*cell[axis]))) continue;
    // With rows 3 to 7, row 1 goes to 3 and row 9 to 7; if that band is not for nodes, the search
    // goes on away from that edge.
    const Edge edge = indexInRaster(*cell[axis]) < indexes(axis).from ? Edge::start : Edge::end;
    YcBand* band = at(axis, edge);
    if (!band->is(BandType::nodes)) {
      band = band->getRaster().getNeighbor(*band, opposite(edge), BandType::nodes);
    }
    if (band) cell[axis] = band;
  }
  return cell;
}

bool BandArea::meetsAlong(const BandArea& other, Axis axis) const {
  return !isEmpty() && !other.isEmpty() && touches(indexes(axis), other.indexes(axis));
}

bool BandArea::meets(const BandArea& other) const {
  return meetsAlong(other, Axis::row) && meetsAlong(other, Axis::column);
}

}  // namespace engine
