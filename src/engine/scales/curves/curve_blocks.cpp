/*
 * Turns time blocks with a value into curve points, and sums many such blocks into one curve.
 * generatePoints sets points either at regular steps or where the value changes, and
 * YcCurveDataset gathers them until getPoints asks for the sum. Stepped points are summed time by
 * time and merged into the curve, whereas change points go through GrowingCurve, which needs all
 * their times in advance to number its places once. Only one of the two sorts is pending at a
 * time, because adding one first sums up the other.
 */
#include "engine/scales/curves/curve_blocks.h"

#include <algorithm>
#include <bit>
#include <set>
#include <utility>

#include "calendar/calendar.h"

namespace engine {
namespace {

// The start of the unit that holds the time; from such a start one step back.
Seconds stepBefore(Seconds time, CurveSteps steps, const LocalClock& clock) {
  if (time == 0) return 0;
  const Seconds start = steps.unit == TimeUnit::day
                            ? clock.startOfDay(clock.dayOf(time))
                            : time - time % calendar::getSecondsPerUnit(steps.unit);
  // With hours and a count of 2, 9000 gives 7200, the start of its hour, while 7200 is such a
  // start itself and gives 0.
  if (start != time) return start;
  return calendar::addUnitsInRange(clock, steps.unit, start, -int64_t{steps.count}).value_or(0);
}

// Walks in whole steps from a zero point ahead of the block to the first time after its end, which
// gets the closing 0. Steps outside the work time get 0 as well.
CurvePoints pointsAtSteps(const CurveBlock& block, CurveSteps steps, const LocalClock& clock) {
  const auto holdsAt = [&](Seconds time) {
    return !block.calendar || (time < calendar::kLastTime && block.calendar->isWorktime(time));
  };
  CurvePoints points{{stepBefore(block.from, steps, clock), 0}};
  for (;;) {
    const Seconds last = points.back().time;
    const auto time = calendar::addUnitsInRange(clock, steps.unit, last, steps.count);
    // Without the test for progress the loop might not end. The closing 0 goes to the block's end,
    // or onto the last point if that is already there.
    if (!time || *time <= last) {  // the end of time
      if (block.to > last) {
        points.push_back({block.to, 0});
      } else {
        points.back().value = 0;
      }
      return points;
    }
    points.push_back({*time, *time <= block.to && holdsAt(*time) ? block.value : 0});
    if (*time > block.to) return points;
  }
}

CurvePoints pointsAtChanges(const CurveBlock& block) {
  if (block.to == 0) return {{block.from, block.value}};
  // A block without length lasts one second: from 100 to 100 gives the value at 100 and 0 at 101.
  const Seconds to = block.to + (block.to == block.from && block.to < UINT32_MAX ? 1 : 0);
  if (!block.calendar) return {{block.from, block.value}, {to, 0}};

  CurvePoints points{{block.from, 0}};
  for (const auto& [start, end] : block.calendar->getWorkPeriods(block.from, to)) {
    // A period that starts at the last point reuses it, so touching periods leave no 0 between
    // them. A block from 100 to 500 with work from 100 to 200 gives the value at 100, then 0 at
    // 200 and at 500.
    if (start > points.back().time) points.push_back({start, 0});
    points.back().value = block.value;
    points.push_back({end, 0});
  }
  if (points.back().time < to) points.push_back({to, 0});
  return points;
}

// A row of numbers, in which adding to a whole stretch costs no more than reading one: log n.
// Nothing is ever subtracted, so a block leaves no rounding error outside of its own time, where it
// would show as an overload.
class StretchSums {
 public:
  explicit StretchSums(std::size_t count) : leaves_(std::bit_ceil(count)), tree_(2 * leaves_) {}

  double operator[](std::size_t index) const {
    long double sum = 0;
    for (std::size_t node = leaves_ + index; node > 0; node /= 2) sum += tree_[node];
    return static_cast<double>(sum);
  }

  void set(std::size_t index, double value) {
    const std::size_t leaf = leaves_ + index;
    // Hands the amounts above the leaf down to both children, from the root on, so that the leaf
    // can be overwritten while the other leaves keep their sums.
    for (int level = std::countr_zero(leaves_); level > 0; --level) {
      const std::size_t node = leaf >> level;
      tree_[2 * node] += tree_[node];
      tree_[2 * node + 1] += std::exchange(tree_[node], 0);
    }
    tree_[leaf] = value;
  }

  void add(std::size_t first, std::size_t end, double value) {
    // With 4 leaves, adding to the places 1 up to but not including 4 touches node 5 and then node
    // 3, which stands for the last two leaves.
    for (first += leaves_, end += leaves_; first < end; first /= 2, end /= 2) {
      if (first % 2) tree_[first++] += value;
      if (end % 2) tree_[--end] += value;
    }
  }

 private:
  // A power of two. It has to stay ahead of tree_, whose size is computed from it.
  std::size_t leaves_;
  std::vector<long double> tree_;  // each number is the sum along the way from its leaf to the root
};

// A curve that takes blocks, and knows beforehand at which times these will give it new points.
class GrowingCurve {
 public:
  GrowingCurve(CurvePoints points, std::vector<Seconds> blockTimes);
  void add(const CurvePoints& block, CurveKind kind);
  CurvePoints finish();

 private:
  std::size_t placeOf(Seconds time) const {
    return std::ranges::lower_bound(places_, time, {}, &CurvePoint::time) - places_.begin();
  }
  CurvePoint pointAt(std::size_t place) const { return {places_[place].time, values_[place]}; }
  double valueOfNewPoint(std::size_t place, CurveKind kind, Seconds blockEnd) const;

  CurvePoints places_;  // of all points that it will have, in time order
  std::set<std::size_t> taken_;
  StretchSums values_;
};

GrowingCurve::GrowingCurve(CurvePoints points, std::vector<Seconds> blockTimes)
    : values_(points.size() + blockTimes.size()) {
  sortByTime(points);
  std::ranges::sort(blockTimes);
  auto time = blockTimes.begin();
  const auto addPlacesBefore = [&](uint64_t end) {
    for (; time != blockTimes.end() && *time < end; ++time) {
      // Several curve points at one time keep a place each, but a block time that is already there
      // gets no second one.
      if (places_.empty() || places_.back().time != *time) places_.push_back({*time});
    }
  };
  for (const CurvePoint& point : points) {
    addPlacesBefore(point.time);
    taken_.insert(taken_.end(), places_.size());
    values_.add(places_.size(), places_.size() + 1, point.value);
    places_.push_back(point);
  }
  addPlacesBefore(UINT64_MAX);
}

// Behind its last point a line falls to 0 at the end of the block.
double GrowingCurve::valueOfNewPoint(std::size_t place, CurveKind kind, Seconds blockEnd) const {
  const auto next = taken_.lower_bound(place);
  if (next == taken_.begin()) return 0;
  const CurvePoint before = pointAt(*std::prev(next));
  if (kind != CurveKind::line) return before.value;
  const CurvePoint after = next == taken_.end() ? CurvePoint{blockEnd, 0} : pointAt(*next);
  return onLine(before, after, places_[place].time);
}

void GrowingCurve::add(const CurvePoints& block, CurveKind kind) {
  std::vector<std::size_t> borders;
  std::vector<std::pair<std::size_t, double>> newPoints;
  for (const CurvePoint& point : block) {
    const std::size_t place = borders.emplace_back(placeOf(point.time));
    if (taken_.contains(place)) continue;
    newPoints.emplace_back(place, valueOfNewPoint(place, kind, block.back().time));
  }
  // All new values are worked out before the first is stored, or the points of this block would
  // count as neighbours of each other. Storing also wipes what earlier blocks added to a place
  // while it had no point.
  for (const auto& [place, value] : newPoints) {
    taken_.insert(place);
    values_.set(place, value);
  }
  // The last value of a block holds at its own time only.
  const auto end = std::ranges::upper_bound(places_, block.back().time, {}, &CurvePoint::time);
  borders.push_back(end - places_.begin());
  for (std::size_t i = 0; i < block.size(); ++i) {
    values_.add(borders[i], borders[i + 1], block[i].value);
  }
}

// Each place must have been taken by now, so call this after adding all blocks whose times the
// constructor got. The curve is used up afterwards.
CurvePoints GrowingCurve::finish() {
  for (std::size_t place = 0; place < places_.size(); ++place)
    places_[place].value = values_[place];
  return std::move(places_);
}

}  // namespace

CurvePoints generatePoints(CurveBlock block, CurveSteps steps, const LocalClock& clock) {
  // An open block is left as it is, since its end of 0 is no time to swap with.
  if (block.to != 0 && block.to < block.from) std::swap(block.from, block.to);
  return steps.count >= 1 ? pointsAtSteps(block, steps, clock) : pointsAtChanges(block);
}

void YcCurveDataset::addBlock(const CurvePoints& block, CurveSteps steps, CurveKind kind) {
  if (steps.count >= 1) {
    sumUpBlocks();
    steps_.insert(steps_.end(), block.begin(), block.end());
  } else {
    sumUpSteps();
    blocks_.push_back({block, kind});
  }
}

const CurvePoints& YcCurveDataset::getPoints() {
  sumUpSteps();
  sumUpBlocks();
  return points_;
}

void YcCurveDataset::sumUpSteps() {
  if (steps_.empty()) return;
  sortByTime(steps_);
  CurvePoints sums;
  for (const CurvePoint& step : std::exchange(steps_, {})) {
    if (sums.empty() || sums.back().time != step.time) sums.push_back({step.time, 0});
    sums.back().value += step.value;
  }
  points_ =
      stack({points_, CurveKind::capacity}, {sums, CurveKind::capacity}, CurveStacking::merged, 0);
}

void YcCurveDataset::sumUpBlocks() {
  if (blocks_.empty()) return;
  std::vector<Seconds> times;
  for (const Block& block : blocks_) {
    for (const CurvePoint& point : block.points) times.push_back(point.time);
  }
  GrowingCurve curve(std::move(points_), std::move(times));
  for (const Block& block : std::exchange(blocks_, {})) curve.add(block.points, block.curveKind);
  points_ = curve.finish();
}

}  // namespace engine
