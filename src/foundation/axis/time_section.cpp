/*
 * Converts between the times of one section and world units from its start, by way of a count of
 * shown seconds. Going to world units, hidden time is left out, then ranges are folded, then the
 * rest is scaled by the unit width; offsetToTime undoes these steps in reverse. The count of shown
 * time is cached and renewed on demand, and it needs a calendar, so callers test for one first.
 * Setters store their value before they call adjust.
 */
#include "foundation/axis/time_section.h"

#include <algorithm>
#include <limits>

#include "foundation/core/fields.h"
#include "foundation/core/rounding.h"
#include "foundation/time/time.h"

namespace foundation {
namespace {

constexpr std::uint64_t kLastSecond = std::numeric_limits<Seconds>::max();

// Takes 64 bits, so a sum too large for Seconds ends at the last second instead of wrapping.
Seconds toSeconds(std::uint64_t time) { return static_cast<Seconds>(std::min(time, kLastSecond)); }

}  // namespace

KlTimeSection::KlTimeSection(KlSystem* system) : KlSection(system) {
  setBasicUnit(static_cast<std::int32_t>(TimeUnit::day));
}

int KlTimeSection::getSecondsPerUnit() const {
  switch (static_cast<TimeUnit>(getBasicUnit())) {
    case TimeUnit::hour:
      return 3600;
    case TimeUnit::minute:
      return 60;
    case TimeUnit::second:
      return 1;
    default:
      return 86400;
  }
}

void KlTimeSection::setCalendar(WorkCalendar* calendar) {
  calendar_ = calendar;
  // The basis of the count holds the calendar's work stamp but not the calendar itself. Emptying
  // it forces a new count, and this must come before the layout uses it.
  shownTime_ = {};
  adjust();
}

void KlTimeSection::setPeriodLength(Seconds seconds) {
  // The length is a divisor in the folding code, so 0 becomes 1.
  periodLength_ = std::max<Seconds>(seconds, 1);
  adjust();
}

void KlTimeSection::setPeriodsPerRange(int count) {
  periodsPerRange_ = count;
  adjust();
}

std::uint64_t KlTimeSection::rangeLength() const {
  // Widened before multiplying, so that long periods times many can't overflow Seconds.
  return isFolded() ? std::uint64_t{periodLength_} * static_cast<std::uint64_t>(periodsPerRange_)
                    : periodLength_;
}

const ShownTime& KlTimeSection::shownTime() const {
  const ShownTime::Basis basis{getStartTime(), getEndTime(), isFolded() ? rangeLength() : 1,
                               calendar_->getWorkStamp()};
  if (!(shownTime_.basis() == basis)) shownTime_.count(basis, *calendar_);
  return shownTime_;
}

double KlTimeSection::timeToOffset(Seconds time) const {
  std::uint64_t shown = calendar_ ? shownTime().before(time) : time - getStartTime();
  if (isFolded()) {
    // Whole ranges shrink to one period each, and the rest keeps only its place within a period.
    // With days folded to weeks and a day 10 wide, 9 days and 6 hours are 799200 seconds: one
    // range gives 86400, the rest 21600, together 108000 or 12.5 units.
    shown = shown / rangeLength() * periodLength_ + shown % rangeLength() % periodLength_;
  }
  return static_cast<double>(shown) * getBasicUnitWidth() / getSecondsPerUnit();
}

Seconds KlTimeSection::offsetToTime(std::int32_t offset, int periodIndex) const {
  const double width = getBasicUnitWidth();
  // A calendar may hide the section's start, so with one even offset 0 has to be looked up.
  if (!(width > 0) || (offset <= 0 && !calendar_)) return getStartTime();
  const auto secondsAt = [&](double place) {
    // The limits also keep the conversions to unsigned below defined for negative or huge places.
    return std::clamp<double>(place * getSecondsPerUnit() / width, 0, kLastSecond);
  };
  auto shown = static_cast<std::uint64_t>(secondsAt(offset) + 0.5);
  if (isFolded()) {
    // Half a unit is added because world coordinates have lost their fraction, which could
    // otherwise put the start of a range into the one before.
    const auto rangesBefore = static_cast<std::uint64_t>(secondsAt(offset + 0.5) / periodLength_);
    const int index = std::clamp(periodIndex, 0, periodsPerRange_ - 1);
    // Puts back the periods that folding took out. With the week above, offset 12 and index 2 give
    // 103680 + (1 · 6 + 2) · 86400 = 794880 seconds, which is 9 days and 4.8 hours.
    shown += (rangesBefore * static_cast<std::uint64_t>(periodsPerRange_ - 1) +
              static_cast<std::uint64_t>(index)) *
             periodLength_;
  }
  return calendar_ ? shownTime().at(shown) : toSeconds(getStartTime() + shown);
}

int KlTimeSection::getPeriodIndex(Seconds time) const {
  if (!isFolded()) return 0;
  // Hidden seconds are counted too. That does no harm, as a folded section hides whole ranges only
  // and the remainder stays the same.
  return static_cast<int>((time - getStartTime()) % rangeLength() / periodLength_);
}

Seconds KlTimeSection::toEndOfPeriod(Seconds time) const { return endOf(time, periodLength_); }

Seconds KlTimeSection::toStartOfRange(Seconds time) const {
  if (periodLength_ <= 1) return time;
  return getStartTime() +
         static_cast<Seconds>((time - getStartTime()) / rangeLength() * rangeLength());
}

Seconds KlTimeSection::toEndOfRange(Seconds time) const { return endOf(time, rangeLength()); }

// The last second of a piece of the section that holds a time.
Seconds KlTimeSection::endOf(Seconds time, std::uint64_t length) const {
  if (periodLength_ <= 1) return time;
  return toSeconds(getStartTime() + ((time - getStartTime()) / length + 1) * length - 1);
}

WorldRange KlTimeSection::getPeriodWorldRange(Seconds time) const {
  const Seconds last = toEndOfPeriod(time);
  // Measures to the last second, not to the one behind it, which in a folded section can be back
  // at the start of the fold.
  return {truncToInt32(timeToOffset(last + 1 - periodLength_)), truncToInt32(timeToOffset(last))};
}

bool KlTimeSection::isInNonWorkPeriod(Seconds time) const {
  return calendar_ && !shownTime().includes(time);
}

std::optional<Seconds> KlTimeSection::skipNonWorkForward(Seconds time) const {
  if (!isInNonWorkPeriod(time)) return time;
  return shownTime().nextWork(time);
}

Seconds KlTimeSection::skipNonWorkBackward(Seconds time) const {
  if (!isInNonWorkPeriod(time)) return time;
  // Falling back to the start lets KlTimeAxis::firstAtPlaceOf go on into the section before.
  return shownTime().previousWork(time).value_or(getStartTime());
}

Seconds KlTimeSection::hiddenBetween(Seconds from, Seconds to) const {
  return calendar_ ? to - from - (shownTime().before(to) - shownTime().before(from)) : 0;
}

double KlTimeSection::worldLength() const { return end_ > start_ ? timeToOffset(getEndTime()) : 0; }

AxisPlace KlTimeSection::alignedEnd(AxisPlace end) const {
  if (!isFolded() || end <= start_) return end;
  // Cuts off an unfinished range: with weeks, an end 700000 seconds after the start moves back to
  // 604800.
  return end - static_cast<AxisPlace>(static_cast<std::uint64_t>(end - start_) % rangeLength());
}

void KlTimeSection::fields(Fields& f) {
  ownerFields(f);
  timeField(f, start_);
  timeField(f, end_);
  unitFields(f);
  std::int32_t secondsPerUnit = getSecondsPerUnit();
  double scale = getScale();
  // Both are locals, so values read from a file are dropped and only keep the reading in step.
  f.i32(secondsPerUnit).f64(scale);  // known from the unit and its width
  f.since(11, 7, 1996).ref(calendar_).i32(marksHiddenTime);
  f.since(22, 8, 1997).i32(periodsPerRange_).i32(periodLength_);
  // Values from a file bypass setPeriodLength, so its minimum is applied here again.
  if (f.loading()) periodLength_ = std::max<Seconds>(periodLength_, 1);
}

}  // namespace foundation
