/*
 * Wraps a day number as an object and leaves the calendar arithmetic to the functions for day
 * numbers. Week rules, time origin and language come from the base system behind system_, so
 * operations that need them fail without one. Comparing and printing use the day alone.
 */
#include "foundation/time/date.h"

#include <ostream>

#include "foundation/core/fields.h"
#include "foundation/time/time.h"
#include "foundation/time/wall_clock.h"

namespace foundation {

KlDate::KlDate(KlSystem* system) : KlDate(system, readWallClock().day) {}

KlDate::KlDate(KlSystem* system, int dayOfYear, int year) : system_(system) {
  // The day before day 1, so that day 60 of 2023 is 1 March. The range is not checked: day 366 of
  // 2023 is 1 January 2024.
  const DayNumber dayBefore =
      year ? julianDayFromDate(12, 31, year - 1) : clock().getOriginDayNumber();
  day_ = dayBefore + static_cast<DayNumber>(dayOfYear);
}

int KlDate::getComponent(TimeUnit unit) const {
  return foundation::getComponent(day_, unit, clock().weeks);
}

bool KlDate::isStartOfWeek() const { return clock().weeks.isStartOfWeek(day_); }

void KlDate::setFromTime(const KlTime& time) {
  // Must come first, since clock() looks up the settings through system_. A time of 0 gives day 0.
  system_ = time.system();
  day_ = time.value() ? clock().dayOf(time.value()) : 0;
}

void KlDate::truncateToStartOf(TimeUnit unit) {
  day_ = foundation::truncateToStartOf(day_, unit, clock().weeks);
}

void KlDate::advanceToNextStartOf(TimeUnit unit) {
  day_ = foundation::advanceToNextStartOf(day_, unit, clock().weeks);
}

void KlDate::toPreviousStartOf(TimeUnit unit) {
  day_ = foundation::toPreviousStartOf(day_, unit, clock().weeks);
}

Seconds KlDate::getSecondsAtHour(int hour) const { return clock().getSecondsAtHour(day_, hour); }

KlString KlDate::getMonthName(int month) const {
  return foundation::getMonthName(month, KlBaseSystem::of(system_).language());
}

KlString KlDate::getDayName(int dayOfWeek) const {
  return foundation::getDayName(dayOfWeek, KlBaseSystem::of(system_).language());
}

void KlDate::fields(Fields& f) {
  // The system is not written; a loaded date belongs to the archive's system.
  if (f.loading()) system_ = f.archive().getSystem();
  f.i32(day_);
}

void KlDate::printOn(std::ostream& out) const { out << day_; }

bool KlDate::isEqual(const KlObject* other) const {
  return other && other->isA() == classId && *static_cast<const KlDate*>(other) == *this;
}

int KlDate::compare(const KlObject* other) const {
  checkClass(other);
  const DayNumber day = static_cast<const KlDate*>(other)->day_;
  return (day_ > day) - (day_ < day);
}

}  // namespace foundation
