#pragma once

#include <array>

#include "app/base/texts/text.h"

namespace app {

// The sub types of profiles.
enum class ProfileType { year = 2, week = 3, day = 4, variable = 5 };

// The sub types of calendars.
enum class CalendarType { shifts = 12, plain = 139 };

// An interval has the sub type of the profile or calendar that it belongs to. That says what its
// four fields mean, and how its info text holds them.
enum class IntervalType {
  daysOfYear = 2,  // start month, start day, end month, end day: "YC_DECEMBER,24,YC_DECEMBER,26"
  weekdays = 3,    // first, last: "YC_MONDAY,YC_FRIDAY"
  timeOfDay = 4,   // start and end, each as "hh,mm,ss": "08,00,00,16,30,00"
  shift = 5,       // duration, its unit, text: "8,YC_HOUR,Early shift"
  shiftDates = 12,
  dates = 139,  // start, end: "24.12.2015,26.12.2015;12:00:00"
};

// Whether such an interval can name such a profile. Each step leads to a smaller pattern, so that
// profiles cannot form a ring.
bool mayApply(IntervalType interval, ProfileType profile);

using IntervalFields = std::array<Text, 4>;

// Dates come out with their time of day, and times of day with their seconds. A day that has only
// its start ends at midnight. A text whose first item is empty has no fields.
IntervalFields splitIntervalInfo(IntervalType type, TextView info);
Text joinIntervalInfo(IntervalType type, const IntervalFields& fields);

}  // namespace app
