/*
 * Calculates with curve points: sorts them, sums them by period, applies arithmetic, turns stairs
 * into lines and adds one curve to another. stack picks the way of adding: addByInterpolation
 * keeps the curve's own times and reads the base there, while mergeSum walks both curves and keeps
 * the times of either. Walks and searches need time order, so they work on copies from
 * inTimeOrder, in which points of equal time keep their given order.
 */
#include "engine/scales/curves/curve_points.h"

#include <algorithm>

namespace engine {
namespace {

Seconds startOfPeriod(Seconds time, CurvePeriod period, const LocalClock& clock) {
  if (time == 0) return 0;
  // Relies on both enumerations listing the units from years to minutes in the same order.
  const auto unit =
      static_cast<TimeUnit>(static_cast<int>(TimeUnit::year) + static_cast<int>(period) -
                            static_cast<int>(CurvePeriod::years));
  if (unit <= TimeUnit::day) {
    return clock.startOfDay(truncateToStartOf(clock.dayOf(time), unit, clock.weeks));
  }
  const Seconds length = unit == TimeUnit::hour ? 3600 : 60;
  // The min keeps the result from falling below 0: at a time of 1000 with 2800 local seconds, the
  // hour would begin 1800 seconds too early to be counted.
  return time - std::min(time, clock.getLocalSeconds(time) % length);
}

void accumulateByPeriod(CurvePoints& points, CurvePeriod period, const LocalClock& clock) {
  // Brings the points of one period together, as only neighbours are summed. The first of them
  // gives the sum its entry.
  sortByTime(points);
  CurvePoints sums;
  for (CurvePoint point : points) {
    point.time = startOfPeriod(point.time, period, clock);
    if (!sums.empty() && sums.back().time == point.time) {
      sums.back().value += point.value;
    } else {
      sums.push_back(point);
    }
  }
  points = std::move(sums);
}

void applyOperation(CurvePoints& points, char16_t letter, const CurveArithmetic& with) {
  const auto change = [&](const auto& newValue) {
    for (CurvePoint& point : points) point.value = newValue(point.value);
  };
  double sum = 0;
  switch (letter) {
    case u'C':
      if (with.accumulates) change([&](double value) { return sum += value; });
      break;
    case u'M':
      change([&](double value) { return value * with.multiplier; });
      break;
    case u'D':
      if (with.divisor != 0) change([&](double value) { return value / with.divisor; });
      break;
    case u'A':
      change([&](double value) { return value + with.addend; });
      break;
    case u'S':
      change([&](double value) { return value - with.subtrahend; });
      break;
  }
}

// Of a time between the two points.
double interpolate(const CurvePoint& a, const CurvePoint& b, Seconds time, CurveKind kind) {
  if (kind == CurveKind::line) return onLine(a, b, time);
  // Between 10 and 15 the value changes at 12, as the half is rounded down. asLine has to use the
  // same middle.
  const bool hasStepped = kind == CurveKind::step && a.time + (b.time - a.time) / 2 <= time;
  return hasStepped ? b.value : a.value;
}

CurvePoints inTimeOrder(std::span<const CurvePoint> points) {
  CurvePoints sorted(points.begin(), points.end());
  sortByTime(sorted);
  return sorted;
}

// Keeps the curve's points in their order and adds what the base has at their times, which is 0
// outside of the base's range. Times that only the base has get no point.
CurvePoints addByInterpolation(std::span<const CurvePoint> curve, CurveCourse base) {
  const CurvePoints sorted = inTimeOrder(base.points);
  const auto baseValue = [&](std::size_t index, Seconds time) {
    // Curves with the same times match point by point, also where a time comes twice.
    if (index < base.points.size() && base.points[index].time == time) {
      return base.points[index].value;
    }
    const auto next = std::ranges::lower_bound(sorted, time, {}, &CurvePoint::time);
    if (next == sorted.end()) return 0.0;
    if (next->time == time) return next->value;
    return next == sorted.begin() ? 0.0 : interpolate(next[-1], *next, time, base.kind);
  };
  CurvePoints sums(curve.begin(), curve.end());
  for (std::size_t i = 0; i < sums.size(); ++i) sums[i].value += baseValue(i, sums[i].time);
  return sums;
}

// One of two curves while their times are walked together.
class MergedCurve {
 public:
  explicit MergedCurve(CurveCourse course)
      : points_(inTimeOrder(course.points)), kind_(course.kind) {}

  bool isDone() const { return next_ == points_.size(); }
  // A real point may lie at UINT32_MAX as well, which is why take() asks isDone() itself.
  Seconds nextTime() const { return isDone() ? UINT32_MAX : points_[next_].time; }
  Seconds lastTime() const { return points_.back().time; }
  const CurvePoint* take(Seconds time) {
    return !isDone() && nextTime() == time ? &points_[next_++] : nullptr;
  }

  // At a time for which it has no further point. Behind its last one a line falls to 0 at `end`.
  double valueBetween(Seconds time, Seconds end) const {
    if (next_ == 0) return 0;
    const CurvePoint& before = points_[next_ - 1];
    if (kind_ != CurveKind::line || before.time == time) return before.value;
    return onLine(before, isDone() ? CurvePoint{end, 0} : points_[next_], time);
  }

 private:
  const CurvePoints points_;
  const CurveKind kind_;
  std::size_t next_ = 0;
};

// With `align`, each curve also counts at the times that only the other one has.
CurvePoints mergeSum(MergedCurve curve, MergedCurve base, bool align, int32_t newEntry) {
  // Capacity stairs with 1 at 10 and 2 at 30, on a base with 5 at 20, give 1, 5 and 2 when merged.
  // Aligned, the middle value is 6, as the curve still holds its 1 there.
  const Seconds end = std::max(curve.lastTime(), base.lastTime());
  CurvePoints sums;
  while (!curve.isDone() || !base.isDone()) {
    const Seconds time = std::min(curve.nextTime(), base.nextTime());
    const CurvePoint* const own = curve.take(time);
    const CurvePoint* const below = base.take(time);
    // A further base point at the same time joins the last sum. Here `below` cannot be null, since
    // `time` is the next time of at least one of the curves.
    if (!own && !align && !sums.empty() && sums.back().time == time) {
      sums.back().value += below->value;
      continue;
    }
    CurvePoint sum = own ? *own : CurvePoint{time, 0, newEntry};
    if (!own && align) sum.value = curve.valueBetween(time, end);
    if (below) {
      sum.value += below->value;
    } else if (align && time <= base.lastTime()) {
      // The base adds nothing behind its last point; without the limit, stairs would go on with
      // their last value.
      sum.value += base.valueBetween(time, end);
    }
    sums.push_back(sum);
  }
  return sums;
}

}  // namespace

double onLine(const CurvePoint& a, const CurvePoint& b, Seconds time) {
  // Two points at one time form a jump, and their distance of 0 must not become a divisor.
  if (b.time == a.time) return b.value;
  return a.value + (b.value - a.value) / (b.time - a.time) * (time - a.time);
}

bool isInTimeOrder(std::span<const CurvePoint> points) {
  return std::ranges::is_sorted(points, {}, &CurvePoint::time);
}

void sortByTime(CurvePoints& points) {
  if (!isInTimeOrder(points)) std::ranges::stable_sort(points, {}, &CurvePoint::time);
}

void applyArithmetic(CurvePoints& points, const CurveArithmetic& arithmetic,
                     const LocalClock& clock) {
  if (arithmetic.sortsPoints) sortByTime(points);
  if (arithmetic.period >= CurvePeriod::years && arithmetic.period <= CurvePeriod::minutes) {
    accumulateByPeriod(points, arithmetic.period, clock);
  }
  KlString letters = arithmetic.specification;
  letters.toUpper();
  // The letters take effect one after the other: with a multiplier of 2 and an addend of 3, a
  // value of 5 becomes 13 for MA and 16 for AM.
  for (const char16_t letter : letters.view()) applyOperation(points, letter, arithmetic);
}

// Adds the corners of the stairs. Between 1 at 10 and 3 at 20, the step kind gets both 1 and 3 at
// 15, while other kinds get 1 at 20, ahead of the 3.
CurvePoints asLine(CurveCourse stairs) {
  CurvePoints line;
  for (const CurvePoint& point : inTimeOrder(stairs.points)) {
    if (!line.empty()) {
      // A copy, because push_back may move the points in memory.
      const CurvePoint before = line.back();
      const bool isHalfWay = stairs.kind == CurveKind::step;
      const Seconds step = isHalfWay ? before.time + (point.time - before.time) / 2 : point.time;
      line.push_back({step, before.value, before.entry});
      if (isHalfWay) line.push_back({step, point.value, point.entry});
    }
    line.push_back(point);
  }
  return line;
}

CurvePoints stack(CurveCourse curve, CurveCourse base, CurveStacking stacking, int32_t newEntry) {
  if (base.points.empty()) return {curve.points.begin(), curve.points.end()};
  if (curve.points.empty()) {
    CurvePoints copy(base.points.begin(), base.points.end());
    for (CurvePoint& point : copy) point.entry = newEntry;
    return copy;
  }
  const bool align = stacking == CurveStacking::aligned;
  if (!align && stacking != CurveStacking::merged) return addByInterpolation(curve.points, base);
  return mergeSum(MergedCurve(curve), MergedCurve(base), align, newEntry);
}

std::optional<CurveExtents> extentsOf(std::span<const CurvePoint> points) {
  std::optional<CurveExtents> all;
  for (const CurvePoint& point : points) {
    all = unite(all, CurveExtents{point.time, point.time, point.value, point.value});
  }
  return all;
}

std::optional<CurveExtents> unite(const std::optional<CurveExtents>& a,
                                  const std::optional<CurveExtents>& b) {
  // An empty side leaves the other one as it is, so extentsOf and getChartExtents can start from
  // nothing.
  if (!a || !b) return a ? a : b;
  return CurveExtents{std::min(a->firstTime, b->firstTime), std::max(a->lastTime, b->lastTime),
                      std::min(a->lowest, b->lowest), std::max(a->highest, b->highest)};
}

}  // namespace engine
