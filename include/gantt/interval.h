#pragma once

#include <chrono>
#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/time.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// A period of a calendar or profile, and what applies in it: work, no work, or a profile. From the
// IntervalCollection of either.
//
//   const YcCalendar calendar = chart.CalendarCollection().Active();
//   YcInterval closed = calendar.IntervalCollection().Add("Stocktaking");
//   closed.SetCalendarProfileName("<NONWORK>");
//   closed.SetStartDateTime(start);
//   closed.SetEndDateTime(end);
//   calendar.Update();
//
// Its type is that of its owner, and says how the period is told. The members of another type throw
// YcInvalidElementSubTypeException, also when they are read.
class YcInterval : public Handle {
 public:
  std::string Name() const;
  void SetName(const std::string& name) const;
  YcIntervalType Type() const;
  // The whole interval as one text, for AddBySpecification of any control.
  std::string Specification() const;
  // Later intervals go over earlier ones, and shifts follow each other. An empty name means the
  // first place.
  void PutInOrderAfter(const std::string& name) const;

  // "<WORK>", "<NONWORK>", or a profile of its calendar or of the control; empty: it has no effect.
  // An unknown one throws YcElementDoesNotExistException, one that doesn't fit
  // YcInvalidElementSubTypeException. Normal calendars take any profile, shift calendars a variable
  // one, those a week or a day, years and weeks a day, and days none.
  std::string CalendarProfileName() const;
  void SetCalendarProfileName(const std::string& name) const;

  // ---- Of a calendar

  // A profile without a start, which is kNoDate, applies at all times. An interval without an end
  // goes on for good.
  DateTime StartDateTime() const;
  void SetStartDateTime(DateTime date) const;
  DateTime EndDateTime() const;
  void SetEndDateTime(DateTime date) const;

  // ---- Of a year profile

  // What lies outside of its periods stays as earlier intervals of the calendar say. Days other than
  // 1 to 31 are ignored. An end that isn't set reads 0, and is the start. A period across New Year
  // covers nothing: make two of it.
  YcMonth StartMonth() const;
  void SetStartMonth(YcMonth month) const;
  int DayInStartMonth() const;
  void SetDayInStartMonth(int day) const;
  YcMonth EndMonth() const;
  void SetEndMonth(YcMonth month) const;
  int DayInEndMonth() const;
  void SetDayInEndMonth(int day) const;

  // ---- Of a week profile

  YcWeekday StartWeekday() const;
  void SetStartWeekday(YcWeekday day) const;
  YcWeekday EndWeekday() const;  // included; one that isn't set reads 0, and is the start
  void SetEndWeekday(YcWeekday day) const;

  // ---- Of a day profile

  // Since midnight. An end of 0 means 24 h; more than that throws YcOutOfRangeException. An end
  // before the start leads over midnight; see YcWorkday.
  std::chrono::seconds StartTime() const;
  void SetStartTime(std::chrono::seconds time) const;
  std::chrono::seconds EndTime() const;
  void SetEndTime(std::chrono::seconds time) const;

  // ---- Of a variable profile: a shift

  int Duration() const;  // values below 1 are ignored
  void SetDuration(int duration) const;
  YcTimeUnit TimeUnit() const;
  void SetTimeUnit(YcTimeUnit unit) const;
  std::string Text() const;  // what a shift ribbon says
  void SetText(const std::string& text) const;

  // ---- Its look

  // Whether calendar grids that take the looks of intervals draw it in the one below. An interval
  // that names a profile leaves that to the profile's intervals.
  bool UseGraphicalAttributes() const;
  void SetUseGraphicalAttributes(bool use) const;
  Argb BackgroundColor() const;  // with its alpha
  void SetBackgroundColor(Argb color) const;
  YcFillPattern Pattern() const;
  void SetPattern(YcFillPattern pattern) const;
  Argb PatternColor() const;  // with its alpha
  void SetPatternColor(Argb color) const;
  Argb LineColor() const;  // every colour but 0 becomes opaque
  void SetLineColor(Argb color) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  int LineThickness() const;  // at least 1
  void SetLineThickness(int thickness) const;
};

// The intervals of one calendar or profile, in their order.
class YcIntervalCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcInterval IntervalByName(const std::string& name) const;
  YcInterval IntervalByIndex(int index) const;
  Iterator<YcInterval> begin() const;
  Iterator<YcInterval> end() const;
  YcInterval FirstInterval() const;
  YcInterval NextInterval() const;  // empty behind the last

  // A new interval stands last; that of Add has neither a profile name nor a period. A name that is
  // empty or taken throws.
  YcInterval Add(const std::string& name) const;
  YcInterval Copy(const std::string& name, const std::string& newName) const;
  YcInterval AddBySpecification(const std::string& specification) const;
  bool Remove(const std::string& name) const;
  void Update() const;  // moves no bars; see YcCalendar::Update
};

}  // namespace gantt
