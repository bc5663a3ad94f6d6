#pragma once

#include <cstdint>

#include "engine/scales/grids/grid.h"

namespace engine {

// Level lines at regular values of a numeric band, counted from the lowest value of each section.
class YcNumericLineGrid : public YcGrid {
  static constexpr ClassId anyNumericGrid = 2134;
  KL_CLASS(2124, 2124, anyNumericGrid, YcGrid::classId, YcGridAndLineBase::classId,
           YcGraphObject::classId)

 public:
  explicit YcNumericLineGrid(KlSystem* system) : YcGrid(system, Axis::y) {}
  GridKind getKind() const override { return GridKind::numericLines; }

  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  // `period` lines for every `unit` values; both count as at least 1.
  int32_t unit = 10;
  int32_t period = 1;  // not archived

 protected:
  void drawGrid(const GridPass& pass, const KlSection& section) override;
};

}  // namespace engine
