/*
 * Lets tests write a date as day, month, year; impossible dates give 0.
 */
#pragma once

#include "foundation/time/day_number.h"

namespace foundation {

inline DayNumber day(int dayOfMonth, int month, int year) {
  return julianDayFromDate(month, dayOfMonth, year);
}

}  // namespace foundation
