/*
 * Cuts the planned time into equal steps and converts between dates and step numbers. The
 * constructor settles the step length, then start, end and number of steps, and at last widens
 * them by the tolerances; each part uses what the ones before have set, so their order matters.
 * Conversions go through `toEven` and `fromEven`, which leave dates as they are unless the steps
 * go by the clocks. Results too large for their type are held at its limit.
 */
#include "app/planning/time_base.h"

#include "app/model/document/project.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"

namespace app::RyResourceScheduler {
namespace {

constexpr int kHourSeconds = RyTool::secondsOf(TimeUnit::hour);

// Any value other than day, hour or minute counts as seconds.
TimeUnit unitOfSetting(int value) {
  for (const TimeUnit unit : {TimeUnit::day, TimeUnit::hour, TimeUnit::minute}) {
    if (value == static_cast<int>(unit)) return unit;
  }
  return TimeUnit::second;
}

uint32_t dateOr(int setting, uint32_t otherwise) {
  return setting == 0 ? otherwise : static_cast<uint32_t>(setting);
}

}  // namespace

TimeBase::TimeBase(RyMultiProject& project, const ResSchedSettings& settings, ResSchedMode mode)
    : project_(project), startsToday_(settings[Setting::planningStart] != 0) {
  const RyProjectData& dates = project.getProjectData();
  // A negative unit means that the project's own time step is used.
  if (settings[Setting::baseTimeUnit] < 0) {
    unit_ = dates.getTimeUnit();
    unitsPerStep_ = dates.getNoOfTimeUnitsPerStep();
    stepSeconds_ = dates.getTimeStepInSeconds();
  } else {
    unit_ = unitOfSetting(settings[Setting::baseTimeUnit]);
    unitsPerStep_ = settings[Setting::baseTimeUnitsPerStep];
    stepSeconds_ = int64_t{unitsPerStep_} * RyTool::secondsOf(unit_);
  }
  // This must come before the first division by the step length.
  if (stepSeconds_ <= 0) throw ScheduleResult{ScheduleResultEnum::failed, u"BaseTimeUnitsPerStep"};
  stepRatio_ = static_cast<double>(stepSeconds_) / dates.getTimeStepInSeconds();

  const uint32_t byClocks = RyTool::convertFromDateSeconds(
      project, dateOr(settings[Setting::planningStart], dates.getUnifiedVisibleProjectStart()));
  // The start is rounded down to a full step, counted by the clocks. With steps of 28800 seconds,
  // 100000 becomes 86400.
  start_ = RyTool::convertToDateSeconds(project,
                                        static_cast<uint32_t>(byClocks - byClocks % stepSeconds_));
  // The rounded clock seconds can't be used here, since `toEven` returns the plain date for steps
  // that divide an hour.
  evenStart_ = toEven(start_);
  // The end lies at least one step after the start. `stepToDate` needs `evenStart_` for this.
  end_ = std::max(dateOr(settings[Setting::planningEnd], dates.getUnifiedVisibleProjectEnd()),
                  stepToDate(2));
  setHorizon(settings);
  if (mode == ResSchedMode::nodes) {
    widen(startsToday_ ? 0 : toleranceInSteps(settings[Setting::toleranceOnReleaseDates]),
          toleranceInSteps(settings[Setting::toleranceOnDueDates]));
  }
}

void TimeBase::setHorizon(const ResSchedSettings& settings) {
  // A step that is only begun counts in full: with steps of 3600 seconds, 7200 seconds give 2 and
  // 7201 give 3.
  int64_t steps = (std::max<int64_t>(toEven(end_) - evenStart_, 1) - 1) / stepSeconds_ + 1;
  if (const int span = settings[Setting::maximumTimeSpan]; span >= 0) {
    // The limit is rounded down to full steps, so 10 units at 4 per step allow 2. `end_` stays
    // where it is.
    steps = std::min<int64_t>(steps, span / unitsPerStep_);
  }
  timeStepCount_ = saturated(steps + 1);
}

void TimeBase::widen(int stepsBefore, int stepsAfter) {
  // The start may not fall below 1. With an even start of 1000 and steps of 300, at most 3 steps
  // fit before it.
  const int64_t before =
      std::max<int64_t>(std::min<int64_t>(stepsBefore, (evenStart_ - 1) / stepSeconds_), 0);
  const double after = std::max(stepsAfter, 0);
  if (before > 0) start_ = fromEven(evenStart_ -= before * stepSeconds_);
  if (after > 0) end_ = fromEven(saturated<int64_t>(toEven(end_) + after * stepSeconds_));
  timeStepCount_ = saturated(timeStepCount_ + before + after);
}

// Steps of 900 seconds divide an hour and need no clocks; steps of 7200 do.
bool TimeBase::goesByClocks() const { return kHourSeconds % stepSeconds_ != 0; }

int64_t TimeBase::toEven(uint32_t date) const {
  if (!goesByClocks()) return date;
  const auto [known, isNew] = evenSeconds_.try_emplace(date);
  if (isNew) known->second = RyTool::convertFromDateSeconds(project_, date);
  return known->second;
}

uint32_t TimeBase::fromEven(int64_t seconds) const {
  const auto even = saturated<uint32_t>(seconds);
  if (!goesByClocks()) return even;
  // The entry begins as the even seconds themselves, and keeps them if the conversion yields 0.
  const auto [known, isNew] = dates_.try_emplace(even, even);
  if (isNew) {
    if (const uint32_t date = RyTool::convertToDateSeconds(project_, even)) known->second = date;
  }
  return known->second;
}

std::optional<int> TimeBase::dateToStep(uint32_t date, Rounding rounding) const {
  if (date < start_ || date > end_) return std::nullopt;
  const int64_t distance = std::max<int64_t>(toEven(date) - evenStart_, 0);
  // Half a step is added to round. At 5400 seconds after the start with steps of 3600, the
  // containing step is 2 and the nearest is 3.
  const int64_t half = rounding == Rounding::nearest ? stepSeconds_ / 2 : 0;
  return saturated((distance + half) / stepSeconds_ + 1);
}

int TimeBase::nearestStep(uint32_t date) const {
  if (date <= start_) return 1;
  // Dates after the end have no step and get the last number. The outer limit is for dates before
  // the end that lie beyond a shortened horizon.
  return std::min(dateToStep(date, Rounding::nearest).value_or(timeStepCount_), timeStepCount_);
}

double TimeBase::placeOf(uint32_t date) const {
  return 1 + (toEven(date) - evenStart_) / static_cast<double>(stepSeconds_);
}

int TimeBase::nearestStart(uint32_t date) const {
  return saturated(std::floor(placeOf(date) + 0.5));
}

int TimeBase::lastStepBefore(uint32_t date) const {
  // A date at the very beginning of a step belongs to the one before: place 3 gives 2, while 3.5
  // gives 3.
  return saturated(std::ceil(placeOf(date)) - 1);
}

uint32_t TimeBase::stepToDate(int64_t step) const {
  if (step <= 1) return start_;
  // Calculating with 1.0 keeps very large step numbers from overflowing before the result is
  // limited.
  return fromEven(saturated<int64_t>(evenStart_ + (step - 1.0) * stepSeconds_));
}

int TimeBase::toleranceInSteps(int units) const {
  // Rounds up, so 5 units at 4 per step make 2 steps.
  return saturated((int64_t{units} + unitsPerStep_ - 1) / unitsPerStep_);
}

}  // namespace app::RyResourceScheduler
