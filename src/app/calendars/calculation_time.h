#pragma once

#include <optional>

#include "app/engine_names.h"
#include "vocabulary/time_unit.h"
#include "wrapper/calendars.h"

namespace app {

// A moment that moves in the working time of a calendar. Without a calendar all time is work. Its
// date is set like that of any other time: `set(TimeAttr::seconds, …)`.
class RyCalculationTime : public GfUniqueTime {
 public:
  RyCalculationTime(GfProject& project, const GfCalendar* calendar, TimeUnit unit);

  enum class Adjust { no, toWorkingTime };
  // Moves it by so many units, its own unless others are named, and answers the new date. Adjusting
  // goes on in the same direction until there is work. A duration of 0 answers 0.
  uint32_t addWorkingDuration(int duration, Adjust adjust = Adjust::no,
                              std::optional<TimeUnit> unit = {});

  // To the start of the next working time, or to the end of the previous one. Answers the new date,
  // or 0 when it lies in working time already.
  uint32_t adjustToWorkingTime(Calculation direction);

 private:
  uint32_t getDateRoundedTo(TimeUnit unit);

  const GfCalendar* calendar_;
  TimeUnit unit_;
};

// With the calendar of a node, and with its unit unless another is named.
class RyNodeCalculationTime : public RyCalculationTime {
 public:
  RyNodeCalculationTime(GfProject& project, const GfNode& node, std::optional<TimeUnit> unit = {});
};

}  // namespace app
