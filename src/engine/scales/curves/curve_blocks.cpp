#include "engine/scales/curves/curve_blocks.h"

#include <algorithm>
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
  if (start != time) return start;
  return calendar::addUnitsInRange(clock, steps.unit, start, -int64_t{steps.count}).value_or(0);
}

CurvePoints pointsAtSteps(const CurveBlock& block, CurveSteps steps, const LocalClock& clock) {
  const auto holdsAt = [&](Seconds time) {
    return !block.calendar || (time < calendar::kLastTime && block.calendar->isWorktime(time));
  };
  CurvePoints points{{stepBefore(block.from, steps, clock), 0}};
  for (;;) {
    const Seconds last = points.back().time;
    const auto time = calendar::addUnitsInRange(clock, steps.unit, last, steps.count);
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
  const Seconds to = block.to + (block.to == block.from && block.to < UINT32_MAX ? 1 : 0);
  if (!block.calendar) return {{block.from, block.value}, {to, 0}};

  CurvePoints points{{block.from, 0}};
  for (const auto& [start, end] : block.calendar->getWorkPeriods(block.from, to)) {
    if (start > points.back().time) points.push_back({start, 0});
    points.back().value = block.value;
    points.push_back({end, 0});
  }
  if (points.back().time < to) points.push_back({to, 0});
  return points;
}

}  // namespace

CurvePoints generatePoints(CurveBlock block, CurveSteps steps, const LocalClock& clock) {
  if (block.to != 0 && block.to < block.from) std::swap(block.from, block.to);
  return steps.count >= 1 ? pointsAtSteps(block, steps, clock) : pointsAtChanges(block);
}

void YcCurveDataset::addBlock(const CurvePoints& block, CurveSteps steps, CurveKind kind) {
  if (steps.count >= 1) {
    sumUpChanges();
    steps_.insert(steps_.end(), block.begin(), block.end());
  } else if (kind != CurveKind::line && block.size() > 1) {
    sumUpSteps();
    double before = 0;
    for (const CurvePoint& point : block) {
      changes_.push_back({point.time, std::exchange(before, point.value), point.value});
    }
  } else {
    points_ = stack({getPoints(), kind}, {block, CurveKind::capacity}, CurveStacking::aligned, 0);
  }
}

const CurvePoints& YcCurveDataset::getPoints() {
  sumUpSteps();
  sumUpChanges();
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
  points_ = stack({points_, CurveKind::capacity}, {sums, CurveKind::capacity},
                  CurveStacking::merged, 0);
}

void YcCurveDataset::sumUpChanges() {
  if (changes_.empty()) return;
  std::ranges::stable_sort(changes_, {}, &Change::time);
  CurvePoints sums;
  // Rounding errors must not outlive the blocks that caused them: they would show as overloads.
  long double sum = 0;
  int64_t running = 0;
  for (const Change& change : std::exchange(changes_, {})) {
    running += (change.begun != 0) - (change.ended != 0);
    sum = running == 0 ? 0 : sum - change.ended + change.begun;
    if (sums.empty() || sums.back().time != change.time) sums.push_back({change.time, 0});
    sums.back().value = static_cast<double>(sum);
  }
  points_ = stack({points_, CurveKind::capacity}, {sums, CurveKind::capacity},
                  CurveStacking::aligned, 0);
}

}  // namespace engine
