#pragma once

#include <cstdint>
#include <vector>

#include "calendar/interval.h"
#include "foundation/collections/array.h"
#include "foundation/collections/dictionary.h"
#include "foundation/collections/ordered.h"

namespace calendar {

class GsDayProfile;

// What calendars and profiles have in common: users add work and non-work time to them.
class GsCalendarAndProfileBase {
 public:
  void addWorkInterval(const GsInterval& interval) {
    addWorkOrNonWorkInterval(interval, IntervalType::work);
  }
  void addNonWorkInterval(const GsInterval& interval) {
    addWorkOrNonWorkInterval(interval, IntervalType::nonWork);
  }
  virtual void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) = 0;

  // Forgets what was computed; a profile keeps nothing of that kind.
  virtual void resetIntervals() {}
  // Forgets everything that was added.
  virtual void clear() = 0;

 protected:
  ~GsCalendarAndProfileBase() = default;
};

// A pattern of work and non-work time, which calendars apply everywhere or in ranges. The plain
// profile makes all time non-work time, as in holidays.
//
// What is added to a profile that a calendar uses shows there after the calendar's resetIntervals.
// A profile that cannot do what it is asked for is Result::notImplemented.
class GsProfile : public KlObject, public GsCalendarAndProfileBase {
  KL_CLASS(2507, 2507, 2515)

 public:
  explicit GsProfile(KlSystem* system = nullptr) : system_(system) {}

  // An hour of the day, a weekday, or a day of the year.
  void addWorkTime(const GsTime& time) { addWorkOrNonWorkTime(time, IntervalType::work); }
  void addNonWorkTime(const GsTime& time) { addWorkOrNonWorkTime(time, IntervalType::nonWork); }
  virtual void addWorkOrNonWorkTime(const GsTime& time, IntervalType type);
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;

  // Give days the work times of a day profile; or take it from those days that have it.
  virtual void addDayProfileTime(const GsTime& time, GsDayProfile* dayProfile);
  virtual void addDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile);
  virtual void removeDayProfileTime(const GsTime& time, GsDayProfile* dayProfile);
  virtual void removeDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile);
  virtual void removeDayProfile(GsDayProfile* dayProfile);

  void clear() override {}

  // Adds what the profile says about the time from `from` to `to`, in order and without overlaps.
  // Shifts, which do not go by the calendar, start at `patternStart`; that is not after `from`.
  virtual void expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                          Seconds patternStart) const;
  // About how many that are at most, for some time of that length.
  virtual std::int64_t countIntervals(Seconds length) const;

  void fields(Fields& fields) override;

 protected:
  KlSystem* system() const { return system_; }
  const LocalClock& clock() const;

 private:
  KlSystem* system_;           // not held
  bool copyIntervals_ = true;  // kept for the files: calendars always copy
};

// The work and non-work times of one day. It is a day off until something is added; then it is a
// day of work from 0:00 to 24:00 with that on top. An interval that ends before it starts leads
// over midnight: 22:00 to 6:00 are the day's first six hours and last two.
class GsDayProfile : public GsProfile {
  KL_CLASS(2504, 2504, 2507, 2515)

 public:
  explicit GsDayProfile(KlSystem* system = nullptr);

  void addWorkOrNonWorkTime(const GsTime& time, IntervalType type) override;  // an hour
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void clear() override;  // the day stays a day of work when it was one
  // Of the day that holds `from` only.
  void expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                  Seconds patternStart) const override;
  std::int64_t countIntervals(Seconds length) const override;
  void fields(Fields& fields) override;

 private:
  bool unedited_ = true;
  Ref<GsIntervalCltn> parts_;  // by times of day, from 0:00 to 24:00
};

// A profile with an entry for some days: a day profile, or nothing but work or non-work time. A
// time names one day, an interval all days from its start to its end.
class GsDayTableProfile : public GsProfile {
 public:
  void addWorkOrNonWorkTime(const GsTime& time, IntervalType type) override;
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void addDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) override;
  void addDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile) override;
  void removeDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) override;
  void removeDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile) override;
  void removeDayProfile(GsDayProfile* dayProfile) override;
  void clear() override;
  void expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                  Seconds patternStart) const override;
  std::int64_t countIntervals(Seconds length) const override;

 protected:
  // `otherDays` is what a day without an entry is; none leaves it to others.
  GsDayTableProfile(KlSystem* system, IntervalType otherDays)
      : GsProfile(system), otherDays_(otherDays) {}

  // Days as places in the table; none when a time names no day.
  virtual std::vector<int> placesOf(const GsTime& first, const GsTime& last) const = 0;
  virtual std::vector<int> allPlaces() const = 0;
  virtual int placeOf(DayNumber day) const = 0;
  virtual KlObject* entryAt(int place) const = 0;
  virtual void setEntry(int place, KlObject* entry) = 0;  // null removes it

 private:
  std::vector<int> placesOf(const GsInterval& interval) const;
  void setEntries(const std::vector<int>& places, KlObject* entry);
  void removeEntries(const std::vector<int>& places, const GsDayProfile* dayProfile);

  IntervalType otherDays_;
};

// Weekdays. Those without an entry are days of work. Intervals can lead over Sunday.
class GsWeekProfile : public GsDayTableProfile {
  KL_CLASS(2503, 2503, 2507, 2515)

 public:
  explicit GsWeekProfile(KlSystem* system = nullptr);
  void fields(Fields& fields) override;

 protected:
  std::vector<int> placesOf(const GsTime& first, const GsTime& last) const override;
  std::vector<int> allPlaces() const override;
  int placeOf(DayNumber day) const override { return foundation::dayOfWeek(day) - 1; }
  KlObject* entryAt(int place) const override { return days_->at(place); }
  void setEntry(int place, KlObject* entry) override { days_->atPutAndGrow(place, entry); }

 private:
  Ref<foundation::KlArrayOfObj> days_;  // from Monday
};

// Days that come every year, such as 24 December; about the others it says nothing. Intervals stay
// within a year.
class GsYearProfile : public GsDayTableProfile {
  KL_CLASS(2502, 2502, 2507, 2515)

 public:
  explicit GsYearProfile(KlSystem* system = nullptr);
  void fields(Fields& fields) override;

 protected:
  std::vector<int> placesOf(const GsTime& first, const GsTime& last) const override;
  std::vector<int> allPlaces() const override;
  int placeOf(DayNumber day) const override;
  KlObject* entryAt(int place) const override;
  void setEntry(int place, KlObject* entry) override;

 private:
  Ref<foundation::KlObjectKeyDictionary> days_;  // by KlInteger
};

// Shifts: durations, day and week profiles, one after the other and then from the first one again.
class GsVariableProfile : public GsProfile {
  KL_CLASS(2505, 2505, 2507, 2515)

 public:
  explicit GsVariableProfile(KlSystem* system = nullptr);

  // Of the interval only its length counts.
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void addItem(GsProfile* dayOrWeekProfile);
  void removeItem(GsProfile* dayOrWeekProfile);
  void clear() override;
  void expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                  Seconds patternStart) const override;
  std::int64_t countIntervals(Seconds length) const override;
  void fields(Fields& fields) override;

  // Shifts start at the same time of day in summer and in winter.
  bool compensatesDaylightSaving = true;

 private:
  Ref<foundation::KlOrdCltn> pattern_;
};

}  // namespace calendar
