#pragma once

#include <optional>

#include "foundation/axis/section.h"
#include "foundation/axis/shown_time.h"
#include "foundation/core/time_unit.h"
#include "foundation/core/work_calendar.h"

namespace foundation {

// World coordinates of the first and the last second of something.
struct WorldRange {
  std::int32_t from;
  std::int32_t to;
};

// A part of a time axis. It can hide the time in which a calendar has no work, and it can be
// folded: the periods of a range, such as the seven days of a week, then lie on top of each other
// and take the width of one. A folded section hides whole ranges only, and always ends with one,
// unless it is the last.
class KlTimeSection : public KlSection {
  KL_CLASS(2216)

 public:
  explicit KlTimeSection(KlSystem* system = nullptr);

  // The basic unit is a TimeUnit from day to second; others count as days.
  int getSecondsPerUnit() const;
  double getScale() const { return getBasicUnitWidth() / getSecondsPerUnit(); }  // per second

  // 0 until set. The section before ends where this one starts.
  Seconds getStartTime() const { return static_cast<Seconds>(start_); }
  Seconds getEndTime() const { return static_cast<Seconds>(end_); }
  void setStartTime(Seconds time) { setStart(time); }

  // Whose time without work is hidden; null hides nothing. When the work of the calendar changes,
  // setting it once more lays out the axis.
  WorkCalendar* getCalendar() const { return calendar_.get(); }
  void setCalendar(WorkCalendar* calendar);

  // Seconds of a period, and how many of them are a range. More than one fold the section.
  Seconds getPeriodLength() const { return periodLength_; }
  int getPeriodsPerRange() const { return periodsPerRange_; }
  void setPeriodLength(Seconds seconds);
  void setPeriodsPerRange(int count);
  bool isFolded() const { return periodsPerRange_ > 1; }

  // Between times and world units from the section's start.
  double timeToOffset(Seconds time) const;
  Seconds offsetToTime(std::int32_t offset, int periodIndex) const;
  int getPeriodIndex(Seconds time) const;  // within its range; 0 unless folded

  // The last second of a time's period, and the first and last one of its range. Periods of one
  // second leave the time as it is.
  Seconds toEndOfPeriod(Seconds time) const;
  Seconds toStartOfRange(Seconds time) const;
  Seconds toEndOfRange(Seconds time) const;
  // Of the time's period, from the section's start.
  WorldRange getPeriodWorldRange(Seconds time) const;

  // Whether the time is hidden.
  bool isInNonWorkPeriod(Seconds time) const;
  // Moves a hidden time to the start of the next work; nothing when that lies behind the end.
  std::optional<Seconds> skipNonWorkForward(Seconds time) const;
  // Moves a hidden time to the end of the last work before it, at least to the section's start.
  Seconds skipNonWorkBackward(Seconds time) const;
  // Seconds between two of its times that are hidden.
  Seconds hiddenBetween(Seconds from, Seconds to) const;

  void fields(Fields& fields) override;

  bool marksHiddenTime = false;  // for those who draw

 protected:
  double worldLength() const override;
  AxisPlace alignedEnd(AxisPlace end) const override;

 private:
  std::uint64_t rangeLength() const;
  Seconds endOf(Seconds time, std::uint64_t length) const;
  const ShownTime& shownTime() const;

  Ref<WorkCalendar> calendar_;
  Seconds periodLength_ = 1;
  std::int32_t periodsPerRange_ = 1;
  mutable ShownTime shownTime_;  // as it was when last needed
};

}  // namespace foundation
