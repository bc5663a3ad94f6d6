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
// A profile that cannot do what it is asked for is error 1004.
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

  // Adds what the profile says about the time from `from` to `to`, in order and without overlaps. A
  // pattern that does not go by the calendar starts at `reference`, which is not after `from`.
  virtual void expandInto(std::vector<Interval>& target, Seconds reference, Seconds from,
                          Seconds to) const;

  void fields(Fields& fields) override;

 protected:
  KlSystem* system() const { return system_; }
  const LocalClock& clock() const;

 private:
  KlSystem* system_;           // not held
  bool copyIntervals_ = true;  // kept for the files: calendars always copy
};

// The work and non-work times of one day. It is a day off until something is added; then it is a
// day of work from 0:00 to 24:00 with that on top.
class GsDayProfile : public GsProfile {
  KL_CLASS(2504, 2504, 2507, 2515)

 public:
  explicit GsDayProfile(KlSystem* system = nullptr);

  void addWorkOrNonWorkTime(const GsTime& time, IntervalType type) override;  // an hour
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void clear() override;  // the day stays a day of work when it was one
  // Of the day that holds `reference` only.
  void expandInto(std::vector<Interval>& target, Seconds reference, Seconds from,
                  Seconds to) const override;
  void fields(Fields& fields) override;

 private:
  Seconds momentOf(Seconds dayStart, Seconds timeOfDay) const;

  bool unedited_ = true;
  Ref<GsIntervalCltn> parts_;  // by times of day, from 0:00 to 24:00
};

// One entry for each weekday: a day profile, or all work or non-work time. A day without one is a
// day of work.
class GsWeekProfile : public GsProfile {
  KL_CLASS(2503, 2503, 2507, 2515)

 public:
  explicit GsWeekProfile(KlSystem* system = nullptr);

  // Times name a weekday, intervals weekdays from one to another, also over Sunday.
  void addWorkOrNonWorkTime(const GsTime& time, IntervalType type) override;
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void addDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) override;
  void addDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile) override;
  void removeDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) override;
  void removeDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile) override;
  void removeDayProfile(GsDayProfile* dayProfile) override;
  void clear() override;
  void expandInto(std::vector<Interval>& target, Seconds reference, Seconds from,
                  Seconds to) const override;
  void fields(Fields& fields) override;

 private:
  Ref<foundation::KlArrayOfObj> days_;  // from Monday: a GsDayProfile, a GsInterval, or null
};

// Entries for days that come every year, such as 24 December. It says nothing about other days.
class GsYearProfile : public GsProfile {
  KL_CLASS(2502, 2502, 2507, 2515)

 public:
  explicit GsYearProfile(KlSystem* system = nullptr);

  // Times name a day and month, intervals all days from one to another in one year.
  void addWorkOrNonWorkTime(const GsTime& time, IntervalType type) override;
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void addDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) override;
  void addDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile) override;
  // Null removes the day's entry whatever it is.
  void removeDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) override;
  void removeDayProfileInterval(const GsInterval& interval, GsDayProfile* dayProfile) override;
  void removeDayProfile(GsDayProfile* dayProfile) override;
  void clear() override;
  void expandInto(std::vector<Interval>& target, Seconds reference, Seconds from,
                  Seconds to) const override;
  void fields(Fields& fields) override;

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
  void expandInto(std::vector<Interval>& target, Seconds reference, Seconds from,
                  Seconds to) const override;
  void fields(Fields& fields) override;

  // Shifts start at the same time of day in summer and in winter.
  bool compensatesDaylightSaving = true;

 private:
  Ref<foundation::KlOrdCltn> pattern_;
};

}  // namespace calendar
