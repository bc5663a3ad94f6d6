#pragma once

#include <cstdint>
#include <vector>

#include "engine/scales/curves/curve_points.h"

namespace calendar {
class GsCalendar;
}

namespace engine {

// A value that holds for some time, such as the load of one activity.
struct CurveBlock {
  Seconds from = 0;
  Seconds to = 0;  // 0: open
  double value = 0;
  calendar::GsCalendar* calendar = nullptr;  // with one, the value holds in its work time only
};

// Points at regular times; without a count, points only where the value changes.
struct CurveSteps {
  TimeUnit unit = TimeUnit::day;
  int32_t count = 0;
};

// The block as a curve that starts and ends with 0, unless it is open.
CurvePoints generatePoints(CurveBlock block, CurveSteps steps, const LocalClock& clock);

// The points of a curve that is built from blocks. These are gathered, and summed when the points
// are read: n blocks cost n log n, and give what stacking them one after the other would give.
class YcCurveDataset {
 public:
  explicit YcCurveDataset(CurvePoints points = {}) : points_(std::move(points)) {}

  // `block` comes from generatePoints with these steps; `kind` is that of the curve.
  void addBlock(const CurvePoints& block, CurveSteps steps, CurveKind kind);
  const CurvePoints& getPoints();

 private:
  void sumUpSteps();
  void sumUpBlocks();

  struct Block {
    CurvePoints points;
    CurveKind curveKind;
  };
  CurvePoints points_;
  CurvePoints steps_;  // at most one of these two has something
  std::vector<Block> blocks_;
};

}  // namespace engine
