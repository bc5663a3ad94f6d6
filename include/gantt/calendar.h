#pragma once

#include <chrono>
#include <string>

#include "gantt/enums/time.h"
#include "gantt/handle.h"
#include "gantt/interval.h"
#include "gantt/values.h"

namespace gantt {

// A pattern of work time that recurs: a day, a week, a year, or shifts one after the other. It
// counts where an interval names it. From the CalendarProfileCollection of a calendar, or that of
// YcGantt for those that all calendars share; a calendar's own hides a shared one of the same name.
class YcCalendarProfile : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming a profile that an interval names.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // Another type empties it. That throws YcElementTypeCannotBeChangedException while an interval
  // names it; in a shift calendar, all but ycVariableProfile throw
  // YcInvalidElementSubTypeException.
  YcCalendarProfileType Type() const;
  void SetType(YcCalendarProfileType type) const;
  // The whole profile as one text, for AddBySpecification of any control.
  std::string Specification() const;
  void PutInOrderAfter(const std::string& name) const;  // an empty name means the first place
  YcIntervalCollection IntervalCollection() const;
};

class YcCalendarProfileCollection : public Handle {
 public:
  // From now on Count and the walks take only this type, and Add makes it. Answers the new count.
  int SelectCalendarProfiles(YcCalendarProfileType type) const;

  int Count() const;
  // Both are empty when there is none.
  YcCalendarProfile CalendarProfileByName(const std::string& name) const;
  YcCalendarProfile CalendarProfileByIndex(int index) const;
  Iterator<YcCalendarProfile> begin() const;
  Iterator<YcCalendarProfile> end() const;
  YcCalendarProfile FirstCalendarProfile() const;
  YcCalendarProfile NextCalendarProfile() const;  // empty behind the last

  // Add makes a day profile without intervals. A name that is empty or taken throws.
  YcCalendarProfile Add(const std::string& name) const;
  YcCalendarProfile Copy(const std::string& name, const std::string& newName) const;
  YcCalendarProfile AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that an interval names.
  bool Remove(const std::string& name) const;
  void Update() const;         // moves no bars; see YcCalendar::Update
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

// The short way to a day profile. One without any interval is a day off. With the first, also one
// of work, it becomes a whole day of work: its hours are what the non-work intervals leave.
// For 8 to 12 and 13 to 17 o'clock, begin with AddNonWorkInterval(0h, 24h), and go on with the two
// work intervals.
class YcWorkday : public Handle {
 public:
  std::string Name() const;
  void SetName(const std::string& name) const;
  // Since midnight. An end of 0 means 24 h; more than that throws YcOutOfRangeException. An end
  // before the start leads over midnight: 22 h to 6 h are the day's first six hours and last two.
  void AddWorkInterval(std::chrono::seconds start, std::chrono::seconds end) const;
  void AddNonWorkInterval(std::chrono::seconds start, std::chrono::seconds end) const;
};

class YcWorkdayCollection : public Handle {
 public:
  // A name that is empty, or that any profile of the calendar has, throws.
  YcWorkday CreateWorkday(const std::string& name) const;
  YcWorkday WorkdayByName(const std::string& name) const;  // empty when there is none
  int Count() const;
  Iterator<YcWorkday> begin() const;
  Iterator<YcWorkday> end() const;
  YcWorkday FirstWorkday() const;
  YcWorkday NextWorkday() const;  // empty behind the last
};

// The short way to a week profile. Days that get no work day are all work time.
class YcWorkweek : public Handle {
 public:
  std::string Name() const;
  void SetName(const std::string& name) const;
  // Both days are included; with one that is no weekday, nothing is added. A work day whose name
  // the calendar doesn't know throws YcElementDoesNotExistException.
  void AddWorkday(const YcWorkday& workday, YcWeekday fromDay, YcWeekday toDay) const;
};

class YcWorkweekCollection : public Handle {
 public:
  // A name that is empty, or that any profile of the calendar has, throws.
  YcWorkweek CreateWorkweek(const std::string& name) const;
  YcWorkweek WorkweekByName(const std::string& name) const;  // empty when there is none
  int Count() const;
  Iterator<YcWorkweek> begin() const;
  Iterator<YcWorkweek> end() const;
  YcWorkweek FirstWorkweek() const;
  YcWorkweek NextWorkweek() const;  // empty behind the last
};

// Says what is work time. A new calendar is empty, so that all time is; in the built-in "Standard"
// it is all of Monday to Friday.
//
//   YcCalendar office = chart.CalendarCollection().CreateCalendar("Office");
//   YcWorkday day = office.WorkdayCollection().CreateWorkday("Day");
//   day.AddNonWorkInterval(0h, 8h);
//   day.AddNonWorkInterval(16h, 24h);
//   office.SetSecondsPerWorkday(8 * 3600);  // else a duration of one day would take three
//   office.AddWorkday(day, newYear, nextNewYear);
//   office.AddNonWorkInterval(goodFriday, goodFriday + 24h);  // a holiday
//   chart.CalendarCollection().SetActive(office);
//
// Its queries see each change at once, also one of a profile, and grids in the next picture. Bars,
// curves and tables follow at Update.
class YcCalendar : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming a calendar that a node or another
  // element names. The active one stays active.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // Another type empties it. That throws YcElementTypeCannotBeChangedException once anything names
  // it or has computed with it.
  YcCalendarType Type() const;
  void SetType(YcCalendarType type) const;
  // The whole calendar as one text, for AddBySpecification of any control.
  std::string Specification() const;

  YcCalendarProfileCollection CalendarProfileCollection() const;
  YcIntervalCollection IntervalCollection() const;
  void Clear() const;  // no profiles, no intervals, no length of a work day
  // The nodes that have this calendar, and a layer with a duration field, get the ends that follow
  // from their durations now. No built-in layer has one:
  //
  //   for (const char* const name : {"Task", "Done"}) {
  //     chart.LayerCollection().LayerByName(name).SetDurationDataFieldIndex(4);
  //   }
  void Update() const;

  // ---- Of a normal calendar; for another, each throws YcInvalidElementSubTypeException

  YcWorkdayCollection WorkdayCollection() const;
  YcWorkweekCollection WorkweekCollection() const;
  // Each adds an interval, unless a date is kNoDate. Later ones go over earlier ones. A work day or
  // week whose name the calendar doesn't know throws YcElementDoesNotExistException.
  void AddWorkInterval(DateTime start, DateTime end) const;
  void AddNonWorkInterval(DateTime start, DateTime end) const;
  void AddWorkday(const YcWorkday& workday, DateTime start, DateTime end) const;
  void AddWorkweek(const YcWorkweek& workweek, DateTime start, DateTime end) const;
  // How much work time makes a day of a duration: 1 to 86,400. Until it is set it reads 0, and a
  // day has 24 hours.
  int SecondsPerWorkday() const;
  void SetSecondsPerWorkday(int seconds) const;

  // Durations are in the project's time unit, and may be negative. That is "TimeUnit" in the
  // configuration, at first days; change "TimeStepUnit" with it. Bars are dragged by steps of
  // "TimeUnitsPerStep" such units, at first 1: for slots of a quarter of an hour that is 15, with
  // both units YC_MINUTE. AddDuration rounds the date and its answer to the unit, and so does
  // scheduling: where hours count and work begins at 8:30, count in YC_MINUTE. Days go from
  // midnight to midnight as far as nobody works on the way, so that a day's work is a day in every
  // shift; between two nights of work a date stays. Where a calendar has no answer, as one without
  // any work time, that is kNoDate, with a YcErrorOccurred.
  bool IsWorktime(DateTime date) const;
  DateTime AddDuration(DateTime date, int duration) const;
  int CalcDuration(DateTime start, DateTime end) const;
  // The next stretch of work, not the one that holds the date: on a Monday it is the week after.
  // Where all time from the date on is work, the answer is the date.
  // `IsWorktime(date) ? date : GetStartOfNextWorktime(date)` is when work can begin.
  DateTime GetStartOfNextWorktime(DateTime date) const;
  DateTime GetEndOfPreviousWorktime(DateTime date) const;
  // Where the stretch of work or of no work around a date ends and begins. An interval with a look
  // of its own, or a shift with a text, is a stretch by itself. On a border, the second goes back
  // to the one before it, and the third stays.
  DateTime GetNextIntervalBorder(DateTime date) const;
  DateTime GetPreviousIntervalBorder(DateTime date) const;
  DateTime GetStartOfInterval(DateTime date) const;

  // ---- Of a shift calendar; for another, each throws YcInvalidElementSubTypeException

  // Behind the other shifts. A duration below 1 adds nothing.
  void AddShift(int duration, YcTimeUnit unit, YcWorkNoWork work, const std::string& text) const;
  // The shifts repeat from the start on; with kNoDate as the end, for good, or until the end of 2035
  // if they last less than three quarters of an hour. Adds nothing before the first shift. Millions
  // of shifts, as of a second for years, do not count: then YcErrorOccurred tells that, and all of
  // the time is work time.
  void AddValidityInterval(DateTime start, DateTime end) const;
};

// The calendars of a chart: YcGantt::CalendarCollection.
class YcCalendarCollection : public Handle {
 public:
  // It counts wherever no other is named; bars follow another at once. Only its name counts:
  // one that this control lacks throws YcElementDoesNotExistException.
  YcCalendar Active() const;
  void SetActive(const YcCalendar& calendar) const;

  int Count() const;
  // Both are empty when there is none.
  YcCalendar CalendarByName(const std::string& name) const;
  YcCalendar CalendarByIndex(int index) const;
  Iterator<YcCalendar> begin() const;
  Iterator<YcCalendar> end() const;
  YcCalendar FirstCalendar() const;
  YcCalendar NextCalendar() const;  // empty behind the last

  // Nodes and grids that name a new calendar already get it at Update. A name that is empty or
  // taken throws.
  YcCalendar Add(const std::string& name) const;
  YcCalendar CreateCalendar(const std::string& name) const;  // the same
  YcCalendar Copy(const std::string& name, const std::string& newName) const;
  YcCalendar AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for the active one, and for one that is named.
  bool Remove(const std::string& name) const;
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
