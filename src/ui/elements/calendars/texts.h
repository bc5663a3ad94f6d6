#pragma once

namespace ui {

// The texts of the dialogs for calendars: headings, lists and messages.
enum CalendarText {
  kMonths = 10311,
  kWeekdays = 10331,
  kDurationUnits = 10346,
  kProfileTypes = 10421,
  kCalendarTypes = 10491,
  kWorkingTime = 11332,
  kNonworkingTime = 11333,
  kShiftText = 12013,
  kStart = 12014,
  kDuration = 12085,
  kDurationUnit = 12086,
  kEnd = 12088,
  kProfile = 12167,
  kStartTime = 12168,
  kEndTime = 12169,
  kStartWeekday = 12170,
  kEndWeekday = 12171,
  kStartMonth = 12172,
  kStartDay = 12173,
  kEndMonth = 12174,
  kEndDay = 12175,
  kUseHighlight = 12183,
  kSecondsPerDay = 12184,
  kLineType = 12031,
  kPattern = 12311,
  kRemoveBaseCalendar = 14379,
  kAdministrateElements = 14629,
  kForAllCalendars = 14650,
  kForOneCalendar = 14651,
};

}  // namespace ui
