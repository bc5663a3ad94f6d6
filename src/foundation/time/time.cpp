/*
 * Ties a count of seconds to the client whose clock gives it a local meaning. Equality and order
 * go by the count alone, whichever client it belongs to. An object's own fields hold just the
 * count; the client comes from the archive that is read.
 */
#include "foundation/time/time.h"

#include <ostream>

#include "foundation/core/fields.h"
#include "foundation/time/date.h"
#include "foundation/time/date_format.h"
#include "foundation/time/wall_clock.h"

namespace foundation {

KlTime::KlTime(KlSystem* system) : system_(system) {
  if (!system) return;
  const WallClock now = readWallClock();
  value_ = clock().secondsAt(now.day, now.hour, now.minute, now.second);
}

KlTime::KlTime(KlSystem* system, std::u16string_view text) : system_(system) {
  value_ = KlBaseSystem::of(system).getDateFormat()->stringToTime(text);
}

void KlTime::setFromDate(const KlDate& date, int hour, int minute, int second) {
  // Set first, since clock() finds the client through it.
  system_ = date.system();
  value_ = clock().secondsAt(date.dayNumber(), hour, minute, second);
}

void KlTime::fields(Fields& f) {
  if (f.loading()) system_ = f.archive().getSystem();
  f.i32(value_);
}

void KlTime::printOn(std::ostream& out) const { out << value_; }

bool KlTime::isEqual(const KlObject* other) const {
  return other && other->isA() == classId && *static_cast<const KlTime*>(other) == *this;
}

int KlTime::compare(const KlObject* other) const {
  checkClass(other);
  const Seconds value = static_cast<const KlTime*>(other)->value_;
  // Not a subtraction: the seconds are unsigned and would wrap.
  return (value_ > value) - (value_ < value);
}

void timeField(Fields& f, Seconds time, std::function<void(Seconds)> set) {
  if (f.absent()) return;
  Archive& archive = f.archive();
  if (!f.loading()) {
    archive.store((time ? make<KlTime>(archive.getSystem(), time) : nullptr).get());
  } else if (const Ref<KlTime> object = archive.load<KlTime>()) {
    // The object may not have its value yet, so reading it waits; the captured reference keeps the
    // object until then.
    archive.whenLoaded([object, set = std::move(set)] { set(object->value()); });
  } else {
    set(0);
  }
}

}  // namespace foundation
