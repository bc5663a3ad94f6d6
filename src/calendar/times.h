#pragma once

#include <array>
#include <cstdint>

#include "calendar/time_math.h"
#include "foundation/core/object.h"

namespace foundation {
class KlSystem;
}

namespace calendar {

using vocabulary::Result;

using foundation::ClassId;
using foundation::Fields;
using foundation::KlObject;
using foundation::KlSystem;
using foundation::make;
using foundation::Ref;

enum class TimeField { year, month, dayInMonth, dayInWeek, hour, minute, second };
inline constexpr int kTimeFields = 7;

// A time by which users describe calendars: a moment, or one that comes again and again.
class GsTime : public KlObject {
 public:
  explicit GsTime(KlSystem* system) : system_(system) {}

  // Weekdays are 1 Monday to 7 Sunday.
  virtual int getComponent(TimeField field) const = 0;
  // The moment; of a recurrent time the time of day.
  virtual Seconds getSeconds() const = 0;
  Seconds getDaySeconds() const;

  virtual Ref<GsTime> clone() const = 0;

  void fields(Fields& fields) override;

 protected:
  const LocalClock& clock() const;
  KlSystem* system() const { return system_; }

 private:
  KlSystem* system_;  // not held
};

// A moment, rounded to a unit when it is asked for; 0 is no time.
class GsUniqueTime : public GsTime {
  KL_CLASS(2510, 2510)

 public:
  explicit GsUniqueTime(KlSystem* system = nullptr, Seconds seconds = 0)
      : GsTime(system), seconds_(seconds) {}

  int getComponent(TimeField field) const override;  // of the moment as it was set, 0 of no time
  Seconds getSeconds() const override;
  void setSeconds(Seconds seconds) { seconds_ = seconds; }
  void setToNow();
  TimeUnit getUnit() const { return unit_; }
  void setUnit(TimeUnit unit) { unit_ = unit; }

  void copyTo(GsUniqueTime& target) const;
  Ref<GsTime> clone() const override;

  // By the rounded moments. Equality is identity unless `compareByValue` is set.
  bool isEqual(const KlObject* other) const override;
  int compare(const KlObject* other) const override;
  void fields(Fields& fields) override;

  bool compareByValue = false;

 private:
  Seconds seconds_;
  TimeUnit unit_ = TimeUnit::second;
};

// A pattern such as "on Mondays", "on 24 December" or "at 8:30". Fields that are out of their range
// are not set; all of them are at first.
class GsRecurrentTime : public GsTime {
  KL_CLASS(2511)

 public:
  explicit GsRecurrentTime(KlSystem* system = nullptr) : GsTime(system) {}

  int getComponent(TimeField field) const override { return at(field); }
  // Ignores values out of range. The day ends at hour 24; years are those that 32 bits reach.
  void setComponent(TimeField field, int value);
  Seconds getSeconds() const override;
  void setSeconds(Seconds daySeconds);

  void copyTo(GsRecurrentTime& target) const;  // only the fields that are set
  Ref<GsTime> clone() const override;

  void fields(Fields& fields) override;

 private:
  std::uint16_t& at(TimeField field) { return values_[static_cast<std::size_t>(field)]; }
  std::uint16_t at(TimeField field) const { return values_[static_cast<std::size_t>(field)]; }

  std::array<std::uint16_t, kTimeFields> values_{};
};

// The unit in which something is counted, as an object: day, hour, minute or second.
class GsTimeUnit : public KlObject {
  KL_CLASS(2501)

 public:
  GsTimeUnit() = default;              // for loading
  explicit GsTimeUnit(TimeUnit unit);  // Result::unknownTimeUnit for another unit
  TimeUnit getUnit() const;            // day, when a file has another unit
  void fields(Fields& fields) override;

 protected:
  TimeUnit unit_ = TimeUnit::day;

 private:
  bool isValid_ = true;  // kept for the files
};

}  // namespace calendar
