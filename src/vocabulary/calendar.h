#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/time_unit.h"

// Calendars, their profiles, intervals and times.
namespace vocabulary {

enum class CalendarKind { merge = 1, plain = 139 };  // any other number makes a plain one

enum class MergeMode {
  everyMember = 1,  // work where all members work
  anyMember = 2,
};

enum class ProfileKind { plain = 1, year = 2, week = 3, day = 4, variable = 5 };

// For ycAddProfile with a calendar.
enum class ProfileInsertion {
  atOnce = 0,
  deferred = 10,  // it shows after the next CalendarUpkeep::recompute
};

enum class CalendarUpkeep {
  recompute = 1814,  // after a change in a profile or a member that is in use
  clear = 1815,      // forgets all that was added
};

// What calendars and profiles share. Time that is added goes over what was there.
struct WorkTimeAttr : Names<WorkTimeAttr, ObjectAttr> {
  static constexpr Set<IntervalAttr> addNonWorkInterval{3, 8};
  static constexpr Set<IntervalAttr> addWorkInterval{7, 4};
  static constexpr Set<CalendarUpkeep> upkeep{1813};
};

struct CalendarAttr : Names<CalendarAttr, WorkTimeAttr> {
  static constexpr Get<CalendarKind> kind{1287};
  static constexpr Get<ProfileAttr> firstProfile{1};
  static constexpr Get<ProfileAttr> nextProfile{2};
  static constexpr Both<bool> exclusiveRanges{1608};  // a profile's range is taken from all others
  static constexpr Set<TimeAttr> addNonWorkDay{9, 12};
  static constexpr Set<TimeAttr> addWorkDay{11, 10};

  static constexpr Both<bool> roundsTimes{1583};   // to the unit of a calculation
  static constexpr Both<bool> durationMode{1542};  // days, hours and minutes have these lengths:
  static constexpr Both<int> workDaySeconds{1543};
  static constexpr Both<int> workHourSeconds{1544};
  static constexpr Both<int> workMinuteSeconds{1545};

  // Merge calendars.
  static constexpr Set<CalendarAttr> addMember{1041};
  static constexpr Set<CalendarAttr> removeMember{1042};
  static constexpr Both<MergeMode> mergeMode{1043};
};

struct ProfileAttr : Names<ProfileAttr, WorkTimeAttr> {
  static constexpr Get<ProfileKind> kind{1};
  // A recurrent time: an hour of a day profile, a day of a week or year profile.
  static constexpr Set<TimeAttr> addNonWorkTime{1, 6};
  static constexpr Set<TimeAttr> addWorkTime{5, 2};
  static constexpr Both<bool> compensatesDaylightSaving{32};  // of a variable profile's shifts
};

enum class IntervalKind { range = 1, nonWork = 2, work = 3 };

struct IntervalAttr : Names<IntervalAttr, ObjectAttr> {
  static constexpr Both<IntervalKind> kind{2};
  static constexpr Both<int> percentage{1};  // of the time that counts as work
  static constexpr Both<int> userCode{6};    // such as the index of its appearance in a grid

  static constexpr Set<TimeAttr> setStart{50, 1135};  // it is copied; none clears
  static constexpr Set<TimeAttr> setEnd{51, 1139};
  static constexpr Get<Filled<TimeAttr>> start{50, 1135};
  static constexpr Get<Filled<TimeAttr>> end{51, 1139};
  static constexpr Both<uint32_t> startSeconds{1136};
  static constexpr Both<uint32_t> endSeconds{1140};
  static constexpr Both<uint32_t> startLocalSeconds{1137};  // as the clocks show them
  static constexpr Both<uint32_t> endLocalSeconds{1141};
  static constexpr Both<Chars> startText{1138};
  static constexpr Both<Chars> endText{1142};

  // Its length. Setting it moves the end, or the start when only the end is known.
  static constexpr Both<int> seconds{1143};
  static constexpr Both<int> minutes{1144};
  static constexpr Both<int> hours{1145};
  static constexpr Both<int> days{1146};

  static constexpr Get<int> alwaysZero{1089};
};

enum class TimeKind { recurrent = 1, moment = 2 };

struct TimeAttr : Names<TimeAttr, ObjectAttr> {
  static constexpr Get<TimeKind> kind{14};

  // Only recurrent times can be set by these, and ignore what is out of range.
  static constexpr Get<int> year{1};
  static constexpr Both<int> month{3};
  static constexpr Both<int> dayOfMonth{13};
  static constexpr Both<int> weekday{12};  // 1 Monday to 7 Sunday; others are refused
  static constexpr Both<int> hour{6};      // to 24
  static constexpr Both<int> minute{7};
  static constexpr Both<int> second{8};

  // Moments.
  static constexpr Both<uint32_t> seconds{11};
  static constexpr Both<uint32_t> localSeconds{20};  // as the clocks show them
  static constexpr Both<Chars> text{10};             // set in the client's format, read in its own
  static constexpr Set<> setToNow{14};
  static constexpr Both<TimeUnit> unit{41};  // to which it is rounded
  static constexpr Set<Chars> dateFormat{33};
  static constexpr Both<Chars> shownDateFormat{34};
  static constexpr Get<Chars> shownText{1398};
  static constexpr Both<Moment> referenceTime{1099};  // from which that text can count
};

// The operations of ycCalcWithCalendar.
enum class Calculation {
  addDuration = 1,
  subtractDuration = 2,
  duration = 3,  // of an interval
  startOfNextWorkTime = 4,
  endOfPreviousWorkTime = 5,
  isWorkTime = 6,
  nextBorder = 1478,
  previousBorder = 1479,
};

}  // namespace vocabulary
