#pragma once

#include "engine/raster/bands/band.h"

namespace engine {

// A rectangle of a raster, from a first to a last row and column. It starts empty, and grows around
// what is added. Sub-bands count as the bands that they lie in.
class BandArea {
 public:
  BandArea() = default;
  BandArea(Crossing first, Crossing last);  // empty when a band is missing

  bool isEmpty() const { return !first_.row; }
  YcBand* at(Axis axis, Edge edge) const { return (edge == Edge::start ? first_ : last_)[axis]; }
  Span indexes(Axis axis) const;  // of those two bands

  void add(Crossing cell);
  void add(const BandArea& other);

  bool contains(Crossing cell) const { return meets({cell, cell}); }
  Crossing nearestCellInside(Crossing cell) const;  // that can hold a node; as it is when empty
  bool meets(const BandArea& other) const;
  bool meetsAlong(const BandArea& other, Axis axis) const;

 private:
  Crossing first_;
  Crossing last_;
};

// Where a new band goes to lie beside that edge of another one.
constexpr Placement placementAt(Edge edge) {
  return edge == Edge::start ? Placement::before : Placement::after;
}

int indexInRaster(const YcBand& band);

}  // namespace engine
