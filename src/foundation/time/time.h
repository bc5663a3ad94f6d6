#pragma once

#include <functional>
#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/time_unit.h"
#include "foundation/time/base_system.h"

namespace foundation {

class KlDate;

// A point in time of a client, as an object for collections, archives and handles: unsigned seconds
// since the start of the time origin's year (1901), 0 for no time. Whoever computes with many times
// takes the client's clock and plain `Seconds` instead.
class KlTime : public KlObject {
  KL_CLASS(1001)

 public:
  KlTime() = default;
  explicit KlTime(KlSystem* system);  // now, by the clock of the machine; 0 without a system
  KlTime(KlSystem* system, Seconds value) : system_(system), value_(value) {}
  // Reads a text in the client's default date format; 0 when it names no existing date.
  KlTime(KlSystem* system, std::u16string_view text);
  KlTime(const KlDate& date, int hour, int minute, int second) {
    setFromDate(date, hour, minute, second);
  }

  Seconds value() const { return value_; }
  void setValue(Seconds value) { value_ = value; }
  KlSystem* system() const { return system_; }

  // A local day and time of day, see LocalClock::secondsAt.
  void setFromDate(const KlDate& date, int hour, int minute, int second);
  Seconds getLocalSeconds() const { return clock().getLocalSeconds(value_); }
  int getHour() const { return clock().getHour(value_); }
  int getMinute() const { return clock().getMinute(value_); }
  bool isDaylightSavingTime() const { return clock().isDaylightSavingTime(value_); }
  std::int32_t getDaylightSavingSeconds() const { return clock().getDaylightSavingSeconds(value_); }

  // To the next full five minutes or hour, also from such a time.
  void advanceToNext5Minutes() { value_ += 300 - getLocalSeconds() % 300; }
  void advanceToNextHour() { value_ += 3600 - getLocalSeconds() % 3600; }

  KlTime plus(Seconds seconds) const { return KlTime(system_, value_ + seconds); }
  KlTime minus(Seconds seconds) const { return KlTime(system_, value_ - seconds); }

  void fields(Fields& fields) override;
  void printOn(std::ostream& out) const override;
  bool isEqual(const KlObject* other) const override;
  int compare(const KlObject* other) const override;
  std::uint32_t hash() const override { return value_; }

  friend bool operator==(const KlTime& a, const KlTime& b) { return a.value_ == b.value_; }
  friend auto operator<=>(const KlTime& a, const KlTime& b) { return a.value_ <=> b.value_; }

 private:
  const LocalClock& clock() const { return KlBaseSystem::of(system_).clock; }

  KlSystem* system_ = nullptr;  // not held
  Seconds value_ = 0;
};

// A field that classes keep as plain seconds, and archives as an object of its own. The member gets
// its value once everything is read.
void timeField(Fields& fields, Seconds time, std::function<void(Seconds)> set);
template <class T>
void timeField(Fields& fields, T& member) {
  timeField(fields, static_cast<Seconds>(member), [&member](Seconds time) { member = time; });
}

}  // namespace foundation
