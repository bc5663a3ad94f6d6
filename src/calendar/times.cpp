/*
 * Implements the times that users enter, a single moment and a recurring pattern, and the unit
 * object that older archives store with a moment. Both kinds of time answer by components, from
 * which the base class derives the time of day. A moment keeps its raw seconds and rounds them
 * only when asked, so its components can differ from its rounded value. The system that leads to
 * the clock is not saved but taken from the archive on loading. Each class reads and writes
 * through one fields method, whose order of calls is the file layout.
 */
#include "calendar/times.h"

#include <algorithm>

#include "foundation/core/fields.h"
#include "foundation/time/time.h"

namespace calendar {
namespace {

// Both ends belong to the range.
struct Range {
  int min;
  int max;
};
// Of the fields of a recurrent time; years are counted from the time origin.
constexpr Range kRanges[] = {{0, 136}, {1, 12}, {1, 31}, {1, 7}, {0, 24}, {0, 59}, {0, 59}};
// setComponent picks the row by the number of the TimeField, so the rows must follow the order of
// that enum.
static_assert(std::size(kRanges) == kTimeFields);

}  // namespace

const LocalClock& GsTime::clock() const { return foundation::KlBaseSystem::of(system_).clock; }

Seconds GsTime::getDaySeconds() const {
  const int seconds = (getComponent(TimeField::hour) * 60 + getComponent(TimeField::minute)) * 60 +
                      getComponent(TimeField::second);
  // Hour 24 may come with minutes: 24:30 would be 88200 seconds and is cut to 86400.
  return std::min(static_cast<Seconds>(seconds), kDay);
}

void GsTime::fields(Fields& f) {
  if (f.loading()) system_ = f.archive().getSystem();
}

int GsUniqueTime::getComponent(TimeField field) const {
  // Day number 0 means that there is no date, so the date fields below answer 0.
  const foundation::DayNumber day = clock().dayOf(seconds_);
  switch (field) {
    case TimeField::year:
      return day ? foundation::dateFromJulianDay(day).year : 0;
    case TimeField::month:
      return day ? foundation::dateFromJulianDay(day).month : 0;
    case TimeField::dayInMonth:
      return day ? foundation::dateFromJulianDay(day).day : 0;
    case TimeField::dayInWeek:
      return day ? foundation::dayOfWeek(day) : 0;
    case TimeField::hour:
      return clock().getHour(seconds_);
    case TimeField::minute:
      return clock().getMinute(seconds_);
    case TimeField::second:
      // Taken without the clock, which holds as long as local time is shifted by whole minutes.
      return static_cast<int>(seconds_ % 60);
  }
  return 0;
}

Seconds GsUniqueTime::getSeconds() const {
  // Whole seconds skip the clock, so such a time can answer without a system.
  return unit_ == TimeUnit::second ? seconds_ : roundTime(clock(), unit_, seconds_);
}

void GsUniqueTime::setToNow() { seconds_ = foundation::KlTime(system()).value(); }

// The target keeps its own system; clone takes over this one's.
void GsUniqueTime::copyTo(GsUniqueTime& target) const {
  target.seconds_ = seconds_;
  target.unit_ = unit_;
  target.compareByValue = compareByValue;
}

Ref<GsTime> GsUniqueTime::clone() const { return make<GsUniqueTime>(*this); }

bool GsUniqueTime::isEqual(const KlObject* other) const {
  if (!compareByValue) return other == this;
  // The class is compared first, because compare casts after its own check.
  return other && other->isA() == isA() && compare(other) == 0;
}

int GsUniqueTime::compare(const KlObject* other) const {
  checkClass(other);
  const Seconds own = getSeconds(), others = static_cast<const GsUniqueTime*>(other)->getSeconds();
  // Seconds are unsigned, so a difference could not show the order; 100 against 200 gives 0 - 1.
  return (own > others) - (own < others);
}

void GsUniqueTime::fields(Fields& f) {
  GsTime::fields(f);
  foundation::Archive& archive = f.archive();
  if (f.loading() && archive.isVersionBefore(14, 12, 1999)) {
    foundation::timeField(f, seconds_);
  } else {
    f.i32(seconds_);
  }
  if (f.loading() && archive.isVersionBefore(10, 12, 1999)) {
    Ref<GsTimeUnit> unit;
    f.ref(unit);
    // The unit object may not be filled yet while this one loads, so its value is fetched at the
    // end. A null reference means seconds.
    archive.whenLoaded([this, unit] { unit_ = unit ? unit->getUnit() : TimeUnit::second; });
  } else {
    f.i8(unit_);
  }
}

void GsRecurrentTime::setComponent(TimeField field, int value) {
  const Range& range = kRanges[static_cast<int>(field)];
  // Only the year has an offset: with an origin in 1970, the years 1970 to 2106 are accepted.
  const int first = field == TimeField::year ? clock().getOriginYear() : 0;
  if (value - first < range.min || value - first > range.max) return;
  at(field) = static_cast<std::uint16_t>(value);
}

Seconds GsRecurrentTime::getSeconds() const { return getDaySeconds(); }

void GsRecurrentTime::setSeconds(Seconds daySeconds) {
  // Written without the range check, so the argument must not exceed kDay, which gives 24:00:00.
  // 30600 gives 8:30:00; the date fields stay as they are.
  at(TimeField::hour) = static_cast<std::uint16_t>(daySeconds / kHour);
  at(TimeField::minute) = static_cast<std::uint16_t>(daySeconds / 60 % 60);
  at(TimeField::second) = static_cast<std::uint16_t>(daySeconds % 60);
}

void GsRecurrentTime::copyTo(GsRecurrentTime& target) const {
  for (int field = 0; field < kTimeFields; ++field) {
    // The target refuses an unset year, month or day and keeps its own. For hour, minute and
    // second 0 is in range, so a 0 overwrites.
    target.setComponent(static_cast<TimeField>(field), values_[static_cast<std::size_t>(field)]);
  }
}

Ref<GsTime> GsRecurrentTime::clone() const { return make<GsRecurrentTime>(*this); }

void GsRecurrentTime::fields(Fields& f) {
  GsTime::fields(f);
  if (!f.loading() || !f.archive().isVersionBefore(3, 2, 1995)) {
    for (std::uint16_t& value : values_) f.u16(value);
    return;
  }
  // Older archives hold the year in 16 bits and each other field in one byte.
  f.i16(at(TimeField::year));
  for (int field = 1; field < kTimeFields; ++field) f.u8(at(static_cast<TimeField>(field)));
}

GsTimeUnit::GsTimeUnit(TimeUnit unit) : unit_(unit) {
  if (unit < TimeUnit::day || unit > TimeUnit::second)
    foundation::fail(Result::unknownTimeUnit, nullptr, "");
}

TimeUnit GsTimeUnit::getUnit() const {
  // Loading fills unit_ without the constructor's check. The odd value stays in the object and is
  // saved again as it was.
  return unit_ >= TimeUnit::day && unit_ <= TimeUnit::second ? unit_ : TimeUnit::day;
}

void GsTimeUnit::fields(Fields& f) { f.i8(unit_).i8(isValid_); }

}  // namespace calendar
