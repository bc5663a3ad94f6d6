#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/core/text.h"
#include "foundation/time/local_clock.h"
#include "vocabulary/curve.h"

// The arithmetic of curves, on plain lists of points.
namespace engine {

struct CurvePoint {
  Seconds time = 0;
  double value = 0;
  // Its index in the data containers: 0 for generated points, `ofBase` for those that a stacked
  // curve has only from the one below it.
  int32_t entry = 0;

  static constexpr int32_t ofBase = -1;
};
using CurvePoints = std::vector<CurvePoint>;

// The value at a time between two points, on the straight line through them.
double onLine(const CurvePoint& a, const CurvePoint& b, Seconds time);

bool isInTimeOrder(std::span<const CurvePoint> points);
void sortByTime(CurvePoints& points);  // points of one time keep their order

// What is done to the points of a curve, in this order, before it is stacked.
struct CurveArithmetic {
  bool sortsPoints = false;
  CurvePeriod period = CurvePeriod::none;
  // The letters of the next five in either case; other characters mean nothing.
  KlString specification = u"CMDAS";
  bool accumulates = false;  // C: each value becomes the sum of all up to it
  int32_t multiplier = 1;
  int32_t divisor = 1;  // 0 counts as 1
  int32_t addend = 0;
  int32_t subtrahend = 0;

  bool operator==(const CurveArithmetic&) const = default;
};
void applyArithmetic(CurvePoints& points, const CurveArithmetic& arithmetic,
                     const LocalClock& clock);

// A curve with its kind.
struct CurveCourse {
  std::span<const CurvePoint> points;
  CurveKind kind;
};

// A staircase as the line that draws it: each of its steps is two points of one time.
CurvePoints asLine(CurveCourse stairs);

// The sum of two curves, see CurveStacking; the base counts as 0 outside of its time. Points that
// only the base has get the entry `newEntry`. Linear in both, once they are in time order.
CurvePoints stack(CurveCourse curve, CurveCourse base, CurveStacking stacking, int32_t newEntry);

struct CurveExtents {
  Seconds firstTime;
  Seconds lastTime;
  double lowest;
  double highest;
};
// Nothing stands for no points.
std::optional<CurveExtents> extentsOf(std::span<const CurvePoint> points);
std::optional<CurveExtents> unite(const std::optional<CurveExtents>& a,
                                  const std::optional<CurveExtents>& b);

}  // namespace engine
