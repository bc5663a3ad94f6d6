#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "calendar/times.h"
#include "foundation/collections/linked_list.h"

namespace calendar {

class GsInterval;

enum class IntervalType : std::uint8_t {
  none = 0,
  work = 1,
  nonWork = 2,
  range = 3,  // in which a profile applies
};

// What is said about some time.
struct IntervalTraits {
  IntervalType type = IntervalType::none;
  std::int32_t percentage = 100;             // of work time: how much of it counts as work
  std::int32_t userCode = -1;                // of the application, such as the index of a colour
  std::weak_ptr<const GsInterval> origin{};  // what the user defined; gone when the user deletes it
};

// A stretch of a calendar's time line. The second `end` is the first one after it.
struct Interval : IntervalTraits {
  Seconds start = 0;
  Seconds end = 0;
};

enum class Bound { start, end };

// An interval as users define it: of work or non-work time, or the range of a profile. Its bounds
// are moments, or times of recurrent days and hours.
class GsInterval : public KlObject, public IntervalTraits {
  KL_CLASS(2506, 2506)

 public:
  explicit GsInterval(KlSystem* system = nullptr) : system_(system) {}
  // From moment to moment.
  GsInterval(KlSystem* system, const Interval& interval);
  GsInterval(const GsInterval&) = delete;
  GsInterval& operator=(const GsInterval&) = delete;

  // Null when it was never set. `setTime` holds the object, it makes no copy.
  GsTime* getTime(Bound bound) const { return times_[static_cast<int>(bound)].get(); }
  void setTime(Bound bound, GsTime* time) { times_[static_cast<int>(bound)] = time; }
  Seconds getSeconds(Bound bound) const;  // 0 without a time
  Seconds getStartSeconds() const { return getSeconds(Bound::start); }
  Seconds getEndSeconds() const { return getSeconds(Bound::end); }
  bool hasBothTimes() const { return getTime(Bound::start) && getTime(Bound::end); }

  // Give a bound a new moment. Time 0 changes nothing.
  void setSeconds(Bound bound, Seconds time);
  void setStandardSeconds(Bound bound, Seconds time);  // told without daylight saving
  // Reads the text in the client's default date format; false when it names no time.
  bool setText(Bound bound, std::u16string_view text);
  // Moves the end; the start when only the end is known; makes both without either.
  void setDuration(std::int64_t seconds);

  void setSpan(Seconds start, Seconds end);

  Interval toInterval() const { return {*this, getStartSeconds(), getEndSeconds()}; }
  // What calendars and profiles make of an interval that a user hands in.
  Interval derive(IntervalType ofType) const;

  void fields(Fields& fields) override;

  // What a profile gives in this range.
  enum RangeUse : std::uint16_t { allTime = 1, workOnly = 2, nonWorkOnly = 3 };
  std::uint16_t rangeUse = allTime;

 private:
  KlSystem* system_;  // not held
  Ref<GsTime> times_[2];
  mutable std::shared_ptr<const GsInterval> self_;  // made for the first one that derives from this
};

// Intervals in order, without overlaps: the ranges of a profile, or the parts of a day.
class GsIntervalCltn : public foundation::KlDoubleLinkedList {
 public:
  static constexpr ClassId classId = 2509;
  ClassId isA() const override { return classId; }

  void add(KlObject* interval) override;  // ignores other objects

  // Puts an interval over those that are there; equal neighbours become one.
  void insertInterval(KlSystem* system, const Interval& interval);
  // Add and remove ranges of time. Ranges that touch become one, with the use of the first.
  void unionSpan(KlSystem* system, const GsInterval& span);
  void subtractSpan(KlSystem* system, const GsInterval& span);

  auto begin() const { return foundation::as<GsInterval>(*this).begin(); }

  void fields(Fields& fields) override;
};

}  // namespace calendar
