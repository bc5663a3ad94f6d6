#pragma once

#include <optional>

#include "engine/raster/position.h"

namespace engine {

// Carries a region into a command or out of it: two world points, or two cells.
class YcRect : public KlObject, public KlRObj {
  KL_CLASS(249, 249)

 public:
  explicit YcRect(KlSystem* system = nullptr, RectKind kind = RectKind::world)
      : KlRObj(system), kind_(kind) {}
  ClassId getApiType() const override { return classId; }
  YcChart* getChart() const;  // its owner
  bool holdsCells() const { return kind_ == RectKind::cells; }

  struct Corner {
    PointWd point;
    PointDv devicePoint;
    PerAxis<BandRef> bands;
    std::optional<Seconds> time;  // where it is known more exactly than the point tells

    Crossing getBands() const { return {bands.row.get(), bands.column.get()}; }
    void setBands(Crossing cell) { bands = {cell.row, cell.column}; }
    void setFromPosition(const YcPosition& position);  // its two points
  };
  Corner first;
  Corner second;

  // The corners as they were given, in whatever order.
  RectWd getRect() const { return {first.point.x, first.point.y, second.point.x, second.point.y}; }
  void setRect(const RectWd& rect);
  // In order, and inside of the raster.
  RectWd getRectInChart(YcChart& chart) const;
  // Its cells, or the bands at its points.
  Crossing getBandsAt(const Corner& corner, YcChart& chart) const;

 private:
  RectKind kind_;
};

}  // namespace engine
