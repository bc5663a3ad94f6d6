#pragma once

#include <cstdint>

// The enumerations for time scales, grids and calendars.
namespace gantt {

// In which durations are counted.
enum class YcTimeUnit : std::int32_t {
  ycDay = 5,
  ycHour = 6,
  ycMinute = 7,
  ycSecond = 8,
};

// Of the year.
enum class YcMonth : std::int32_t {
  ycJanuary = 1,
  ycFebruary = 2,
  ycMarch = 3,
  ycApril = 4,
  ycMay = 5,
  ycJune = 6,
  ycJuly = 7,
  ycAugust = 8,
  ycSeptember = 9,
  ycOctober = 10,
  ycNovember = 11,
  ycDecember = 12,
};

// The week begins on Monday.
enum class YcWeekday : std::int32_t {
  ycMonday = 1,
  ycTuesday = 2,
  ycWednesday = 3,
  ycThursday = 4,
  ycFriday = 5,
  ycSaturday = 6,
  ycSunday = 7,
};

// The step of a line grid.
enum class YcGridUnit : std::int32_t {
  ycGridUnitYear = 1,
  ycGridUnitQuarter = 2,
  ycGridUnitMonth = 3,
  ycGridUnitWeek = 4,
  ycGridUnitDay = 5,
  ycGridUnitHour = 6,
  ycGridUnitMinute = 7,
  ycGridUnitSecond = 8,
};

// Whether the lines of a grid follow daylight saving time.
enum class YcDateLineGridObserveDST : std::int32_t {
  ycGODDefault = -9999,
  ycGODNo = 0,
  ycGODYes = 1,
};

// What a ribbon of a time scale counts.
enum class YcRibbonType : std::int32_t {
  ycYearRibbon = 1,
  ycQuarterRibbon = 2,
  ycMonthRibbon = 3,
  ycWeekRibbon = 4,
  ycDayRibbon = 5,
  ycHourRibbon = 6,
  ycMinuteRibbon = 7,
  ycSecondRibbon = 8,
  ycShiftRibbon = 12,
  ycFiscalYearRibbon = 3001,
  ycFiscalQuarterRibbon = 3002,
};

// Above or below the diagram, or not shown.
enum class YcRibbonPosition : std::int32_t {
  ycRPNone = 0,
  ycRPTop = 1,
  ycRPBottom = 2,
};

// At which edge of a ribbon its ticks stand.
enum class YcRibbonTickPosition : std::int32_t {
  ycTPAbove = 1044,
  ycTPBelow = 1045,
};

// Of the texts of a ribbon within their units.
enum class YcHorizontalRibbonTextAlignment : std::int32_t {
  ycRTLeftAligned = -3,
  ycRTRightAligned = -2,
  ycRTHorCenterAligned = -1,
  ycRTAtTickAligned = 1039,
};

// What stands between the units of a ribbon.
enum class YcUnitSeparation : std::int32_t {
  ycUSNone = 1,
  ycUSFullLine = 4,
  ycUSTick = 1035,
};

// Whether a ribbon follows daylight saving time.
enum class YcRibbonObserveDST : std::int32_t {
  ycRODDefault = -9999,
  ycRODNo = 0,
  ycRODYes = 1,
};

// Whether a time is work time.
enum class YcWorkNoWork : std::int32_t {
  ycWork = 1,
  ycNoWork = 2,
};

// A calendar of work time, or one that names shifts.
enum class YcCalendarType : std::int32_t {
  ycShiftCalendar = 12,
  ycNormalCalendar = 139,
};

// The period with which a profile repeats.
enum class YcCalendarProfileType : std::int32_t {
  ycYearProfile = 2,
  ycWeekProfile = 3,
  ycDayProfile = 4,
  ycVariableProfile = 5,
};

// What an interval belongs to.
enum class YcIntervalType : std::int32_t {
  ycYearProfileInterval = 2,
  ycWeekProfileInterval = 3,
  ycDayProfileInterval = 4,
  ycVariableProfileInterval = 5,
  ycCalendarInterval = 139,
};

}  // namespace gantt
