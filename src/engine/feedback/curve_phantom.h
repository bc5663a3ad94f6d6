#pragma once

#include <cstddef>
#include <optional>

#include "engine/feedback/phantom.h"
#include "engine/scales/curves/curve_points.h"

namespace engine {

class YcCurve;

// One point of a curve, with the lines to its neighbours. It keeps its distance from the pointer as
// it was at the first draw, stays in the view and in its band, and never passes a neighbour.
class YcPhantomCurve : public YcPhantom {
  KL_CLASS(1901, 1901, YcPhantom::classId)

 public:
  explicit YcPhantomCurve(YcChart& chart);
  ~YcPhantomCurve() noexcept override;
  PhantomKind getKind() const override { return PhantomKind::curve; }

  Ref<YcCurve> curve;
  bool showsMarker = false;
  bool snapValueToGrid = true;
  // The entry of the point. Below 0, each start takes the one that lies there.
  int32_t getPointId() const { return pointId_; }
  void setPointId(int32_t entry);

  // The point as it was grabbed, and as it is now.
  const CurvePoint& getOriginal() const { return original_; }
  const CurvePoint& getDragged() const { return dragged_; }
  Place getCurrent() const override { return place_; }
  RectWd getRect() override { return {}; }

 private:
  struct Grip {
    std::size_t index;  // among the points of the curve
    PointDv offset;     // from the pointer to the point
  };
  struct Neighbours {
    std::optional<PointDv> before;
    std::optional<PointDv> after;
  };

  bool isDrawable() const override;
  Place constrained(const Place& pointer) const override { return pointer; }
  void started() override;
  void followPointer(YcView& view, Cause) override;
  Figure buildFigure(YcView& view) override;

  bool holdsPoint() const;
  bool movesInTime() const {
    return constraintMode == DragMode::horizontal || constraintMode == DragMode::free;
  }
  bool movesInValue() const {
    return constraintMode == DragMode::vertical || constraintMode == DragMode::free;
  }
  void grab(const YcView& view);
  Neighbours neighboursIn(const YcView& view) const;
  void followInTime(const YcView& view, int32_t x);
  void followInValue(const YcView& view, int32_t y);

  int32_t pointId_ = -1;
  bool findsPointAtStart_ = true;
  bool waitsForGrab_ = false;
  std::optional<Grip> grip_;
  CurvePoint original_;
  CurvePoint dragged_;
  Place place_;  // of the dragged point
};

}  // namespace engine
