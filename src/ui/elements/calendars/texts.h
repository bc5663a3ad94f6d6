#pragma once

namespace ui {

// The texts of the dialogs for calendars: headings, lists and messages.
enum CalendarText {
  kMonths = 10311,
  kWeekdays = 10331,
  kDurationUnits = 10346,
  kProfileTypes = 10421,
  kCalendarTypes = 10491,
  kRemoveBaseCalendar = 14379,
  kAdministrateElements = 14629,
  kForAllCalendars = 14650,
  kForOneCalendar = 14651,
};

}  // namespace ui
