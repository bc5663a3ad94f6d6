#pragma once

#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"
#include "foundation/time/base_system.h"

namespace foundation {

class KlTime;

// A calendar day of a client, as an object for collections and archives. Computations are those of
// day numbers (day_number.h) with the client's settings. An impossible date is day 0.
class KlDate : public KlObject {
  KL_CLASS(1000)

 public:
  KlDate() = default;
  explicit KlDate(KlSystem* system);  // today, by the clock of the machine
  KlDate(KlSystem* system, DayNumber day) : system_(system), day_(day) {}
  KlDate(KlSystem* system, int dayOfYear, int year);  // year 0: days since the time origin
  KlDate(KlSystem* system, int day, int month, int year)
      : KlDate(system, julianDayFromDate(month, day, year)) {}
  KlDate(KlSystem* system, int day, std::u16string_view monthName, int year)
      : KlDate(system, day, monthFromName(monthName), year) {}
  explicit KlDate(const KlTime& time) { setFromTime(time); }

  DayNumber dayNumber() const { return day_; }
  KlSystem* system() const { return system_; }

  int getComponent(TimeUnit unit) const;
  int getDayOfWeek() const { return dayOfWeek(day_); }
  bool isStartOfWeek() const;

  void setFromTime(const KlTime& time);
  void truncateToStartOf(TimeUnit unit);
  void advanceToNextStartOf(TimeUnit unit);
  void toPreviousStartOf(TimeUnit unit);
  void addUnits(TimeUnit unit, std::int32_t count) {
    day_ = foundation::addUnits(day_, unit, count);
  }

  // The count of an hour of this day, without the correction for daylight saving.
  Seconds getSecondsAtHour(int hour) const;

  // Names in the client's language.
  KlString getMonthName(int month) const;
  KlString getDayName(int dayOfWeek) const;
  KlString getOwnDayName() const { return getDayName(getDayOfWeek()); }

  void fields(Fields& fields) override;
  void printOn(std::ostream& out) const override;
  bool isEqual(const KlObject* other) const override;
  int compare(const KlObject* other) const override;
  std::uint32_t hash() const override { return day_; }

  friend bool operator==(const KlDate& a, const KlDate& b) { return a.day_ == b.day_; }
  friend auto operator<=>(const KlDate& a, const KlDate& b) { return a.day_ <=> b.day_; }

 private:
  const LocalClock& clock() const { return KlBaseSystem::of(system_).clock; }

  KlSystem* system_ = nullptr;  // not held
  DayNumber day_ = 0;
};

}  // namespace foundation
