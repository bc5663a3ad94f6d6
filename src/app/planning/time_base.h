#pragma once

#include <optional>
#include <unordered_map>

#include "app/planning/names.h"
#include "vocabulary/time_unit.h"

namespace app::RyResourceScheduler {

// The time of a run, cut into the equal steps that the engine calls periods. Step 1 begins at
// `start`. Steps that don't fill an hour evenly go by the clocks: days begin at midnight, and
// shifts of eight hours at the same time, all year round.
class TimeBase {
 public:
  // Throws a ScheduleResult for steps without a length.
  TimeBase(RyMultiProject& project, const ResSchedSettings& settings, ResSchedMode mode);

  uint32_t start() const { return start_; }
  uint32_t end() const { return end_; }
  // The planning has a start of its own: what lies before it has happened.
  bool startsToday() const { return startsToday_; }
  // The first step that is not planned any more, and so the number of rows of an array by steps.
  int timeStepCount() const { return timeStepCount_; }

  TimeUnit unit() const { return unit_; }
  int unitsPerStep() const { return unitsPerStep_; }
  int64_t stepSeconds() const { return stepSeconds_; }
  double stepRatio() const { return stepRatio_; }  // time steps of the project in one of these

  // Nothing outside of start and end.
  enum class Rounding { containing, nearest };
  std::optional<int> dateToStep(uint32_t date, Rounding rounding) const;
  // The nearest one from 1 to timeStepCount.
  int nearestStep(uint32_t date) const;
  // Where a date lies: 3.5 in the middle of step 3; below 1 before the start.
  double placeOf(uint32_t date) const;
  // The step that begins nearest; 0 and less before the start.
  int nearestStart(uint32_t date) const;
  // The one in which the time before a date ends; 0 and less before the start.
  int lastStepBefore(uint32_t date) const;
  // Where it begins; the start for those below 1.
  uint32_t stepToDate(int64_t step) const;

  // So many steps that the time has passed in them.
  int projectUnitsToSteps(int count) const { return saturated(std::ceil(count / stepRatio_)); }
  int toleranceInSteps(int units) const;  // one that is begun counts

 private:
  void setHorizon(const ResSchedSettings& settings);
  void widen(int stepsBefore, int stepsAfter);
  bool goesByClocks() const;
  // Between dates and seconds in which all steps are equally long.
  int64_t toEven(uint32_t date) const;
  uint32_t fromEven(int64_t seconds) const;

  const RyMultiProject& project_;
  bool startsToday_;
  TimeUnit unit_;
  int unitsPerStep_;
  int64_t stepSeconds_;
  double stepRatio_;
  uint32_t start_;
  uint32_t end_;
  int64_t evenStart_;
  int timeStepCount_;
  // What has been asked once.
  mutable std::unordered_map<uint32_t, int64_t> evenSeconds_;  // by date
  mutable std::unordered_map<int64_t, uint32_t> dates_;        // by even seconds
};

}  // namespace app::RyResourceScheduler
