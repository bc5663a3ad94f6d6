/*
 * Turns profiles, which are repeating descriptions of work time, into dated intervals, and edits
 * them. expandInto appends to its target what a profile says from one moment up to another: a
 * table profile goes day by day and looks up entries, a variable profile walks through its pattern
 * in rounds, and both hand pieces down to day profiles or plain intervals. countIntervals
 * estimates how many intervals that gives for a length of time. Edits turn the given times into
 * places of a table, parts of a day or items of a pattern. The LocalClock of the profile's system
 * converts between moments and clock times.
 */
#include "calendar/profiles.h"

#include <algorithm>

#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"
#include "foundation/time/base_system.h"

namespace calendar {
namespace {

using foundation::KlInteger;

// February 29 needs a place too, so dates are worked out in a year that has one.
constexpr int kAnyLeapYear = 1992;

// The day behind the last one that 32 bits reach starts where all calendars end.
Seconds startOfDay(const LocalClock& clock, DayNumber day) {
  return day > clock.getLastDayNumber() ? kLastTime : clock.startOfDay(day);
}

// What a part of a profile says about some time of a day: a day profile, or an interval whose own
// times do not matter.
void expandEntry(const KlObject* part, std::vector<Interval>& target, Seconds from, Seconds to) {
  if (part->isKindOf(GsDayProfile::classId)) {
    static_cast<const GsDayProfile*>(part)->expandInto(target, from, to, from);
  } else if (part->isKindOf(GsInterval::classId)) {
    target.push_back({*static_cast<const GsInterval*>(part), from, to});
  }
}

void expandItem(const KlObject* item, std::vector<Interval>& target, Seconds from, Seconds to) {
  if (from >= to) return;
  if (item->isKindOf(GsWeekProfile::classId)) {
    static_cast<const GsWeekProfile*>(item)->expandInto(target, from, to, from);
  } else {
    expandEntry(item, target, from, to);
  }
}

std::int64_t countEntry(const KlObject* part) {
  // An empty place is null, which the cast passes on, so it counts as 1.
  const auto* const day = dynamic_cast<const GsDayProfile*>(part);
  return day ? day->countIntervals(kDay) : 1;
}

// Counts along a pattern of shifts: on the clocks that people read, or in plain seconds.
class PatternCount {
 public:
  // A place is a position on one of two scales: seconds of local clock time since the clock's
  // origin day, or plain Seconds. On the first a pattern keeps its hours of the day when daylight
  // saving begins or ends; on the second it keeps its elapsed time.
  PatternCount(const LocalClock& clock, bool onClocks) : clock_(clock), onClocks_(onClocks) {}

  std::int64_t placeOf(Seconds time) const {
    return onClocks_ ? clock_.getLocalSeconds(time) : time;
  }
  Seconds timeAt(std::int64_t place) const {
    if (!onClocks_) return static_cast<Seconds>(std::min<std::int64_t>(place, kLastTime));
    // The place 3 * kDay + 28800 is the clock time 28800 on the third day after the origin day.
    const DayNumber day = dayAt(place);
    if (day > clock_.getLastDayNumber()) return kLastTime;
    return clock_.firstMomentAt(day, static_cast<Seconds>(place % kDay));
  }
  // Day profiles end at midnight, week profiles before the next Monday.
  std::int64_t placeAfter(const KlObject* item, std::int64_t place) const {
    if (item->isKindOf(GsInterval::classId)) {
      return place + lengthOf(*static_cast<const GsInterval*>(item));
    }
    const DayNumber day = dayAt(place);
    // With Monday as day 1, a week item that begins on a Wednesday lasts 8 - 3 = 5 days, and one
    // that begins on a Sunday lasts 1.
    const int days = item->isKindOf(GsWeekProfile::classId) ? 8 - foundation::dayOfWeek(day) : 1;
    return startOf(day + static_cast<DayNumber>(days));
  }

 private:
  DayNumber dayAt(std::int64_t place) const {
    return onClocks_ ? clock_.getOriginDayNumber() + static_cast<DayNumber>(place / kDay)
                     : clock_.dayOf(static_cast<Seconds>(place));
  }
  std::int64_t startOf(DayNumber day) const {
    return onClocks_ ? std::int64_t{day - clock_.getOriginDayNumber()} * kDay
                     : startOfDay(clock_, day);
  }
  std::int64_t lengthOf(const GsInterval& shift) const {
    const Seconds start = shift.getStartSeconds(), end = shift.getEndSeconds();
    // A shift that does not end after its start has no length and leaves the pattern where it is.
    if (start >= end) return 0;
    // Between moments the length is taken on the scale in use, so on clocks it includes a clock
    // change that lies between them.
    return start > kDay ? placeOf(end) - placeOf(start) : end - start;  // times of day are no dates
  }

  const LocalClock& clock_;
  const bool onClocks_;
};

}  // namespace

// These defaults report an edit as not implemented; a class that supports one overrides it, as
// GsDayTableProfile does for all seven.
void GsProfile::addWorkOrNonWorkTime(const GsTime&, IntervalType) {
  notImplemented("GsCalendarAndProfileBase::addWorkOrNonWorkTime.");
}
void GsProfile::addWorkOrNonWorkInterval(const GsInterval&, IntervalType) {
  notImplemented("GsCalendarAndProfileBase::addWorkOrNonWorkInterval.");
}
void GsProfile::addDayProfileTime(const GsTime&, GsDayProfile*) {
  notImplemented("GsCalendarAndProfileBase::addDayProfileTime.");
}
void GsProfile::addDayProfileInterval(const GsInterval&, GsDayProfile*) {
  notImplemented("GsCalendarAndProfileBase::addDayProfileInterval.");
}
void GsProfile::removeDayProfileTime(const GsTime&, GsDayProfile*) {
  notImplemented("GsCalendarAndProfileBase::removeDayProfileTime.");
}
void GsProfile::removeDayProfileInterval(const GsInterval&, GsDayProfile*) {
  notImplemented("GsCalendarAndProfileBase::removeDayProfileInterval.");
}
void GsProfile::removeDayProfile(GsDayProfile*) {
  notImplemented("GsCalendarAndProfileBase::removeDayProfile.");
}

void GsProfile::expandInto(std::vector<Interval>& target, Seconds from, Seconds to, Seconds) const {
  target.push_back({{IntervalType::nonWork}, from, to});
}

std::int64_t GsProfile::countIntervals(Seconds) const { return 1; }

const LocalClock& GsProfile::clock() const { return foundation::KlBaseSystem::of(system_).clock; }

void GsProfile::fields(Fields& f) {
  if (f.loading()) system_ = f.archive().getSystem();
  f.since(20, 3, 2009).enumeration(copyIntervals_);
  // Older archives hold two more objects here. They are read and dropped so that the next field
  // starts at the right position.
  if (f.loading() && f.archive().isVersionBefore(11, 7, 1994)) {
    f.archive().load();
    f.archive().load();
  }
}

GsDayProfile::GsDayProfile(KlSystem* system) : GsProfile(system), parts_(make<GsIntervalCltn>()) {
  GsDayProfile::clear();
}

void GsDayProfile::clear() {
  parts_->clear();
  parts_->insertInterval(system(), {{IntervalType::work}, 0, kDay});
}

void GsDayProfile::addWorkOrNonWorkTime(const GsTime& time, IntervalType type) {
  const auto hour = static_cast<Seconds>(time.getComponent(TimeField::hour));
  if (hour > 23) return;
  parts_->insertInterval(system(), {{type}, hour * kHour, (hour + 1) * kHour});
  unedited_ = false;
}

void GsDayProfile::addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) {
  const auto timeOfDay = [&](Bound bound) {
    const GsTime* time = interval.getTime(bound);
    return time ? time->getDaySeconds() : 0;
  };
  const auto add = [&](Seconds start, Seconds end) {
    parts_->insertInterval(system(), {interval.derive(type), start, end});
  };
  const Seconds start = timeOfDay(Bound::start), end = timeOfDay(Bound::end);
  // Only the times of day count, and a missing bound counts as 0. From 22 to 6 h becomes two
  // parts, 22 to 24 h and 0 to 6 h, with the same origin.
  if (start <= end) {
    add(start, end);
  } else {
    add(start, kDay);
    add(0, end);
  }
  unedited_ = false;
}

// Looks only at the day of `from`, so callers pass a stretch within one day. Each part is placed
// on that day's clock and clipped to the stretch; parts with nothing left are dropped.
void GsDayProfile::expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                              Seconds patternStart) const {
  // While unedited_ is set the day expands as non-work, although parts_ starts out as a whole day
  // of work. The first edit brings that work out around the edited hours.
  if (unedited_) return GsProfile::expandInto(target, from, to, patternStart);
  const LocalClock& clock = this->clock();
  const DayNumber day = clock.dayOf(from);
  for (const GsInterval* part : *parts_) {
    const Seconds start = std::max(from, clock.firstMomentAt(day, part->getStartSeconds()));
    const Seconds end = std::min(to, clock.firstMomentAt(day, part->getEndSeconds()));
    if (start < end) target.push_back({*part, start, end});
  }
}

std::int64_t GsDayProfile::countIntervals(Seconds) const {
  std::int64_t count = 0;
  for ([[maybe_unused]] const GsInterval* part : *parts_) ++count;
  return count;
}

void GsDayProfile::fields(Fields& f) {
  GsProfile::fields(f);
  f.enumeration(unedited_).required(parts_);
}

std::vector<int> GsDayTableProfile::placesOf(const GsInterval& interval) const {
  if (!interval.hasBothTimes()) return {};
  return placesOf(*interval.getTime(Bound::start), *interval.getTime(Bound::end));
}

void GsDayTableProfile::setEntries(const std::vector<int>& places, KlObject* entry) {
  // Keeps the entry alive throughout. Callers pass new intervals that nobody holds yet, which are
  // freed here if there are no places, and freeing a place may drop the last other reference to
  // the entry about to be set. All the places share the one object.
  const Ref<KlObject> held = entry;
  for (const int place : places) setEntry(place, entry);
}

void GsDayTableProfile::removeEntries(const std::vector<int>& places,
                                      const GsDayProfile* dayProfile) {
  for (const int place : places) {
    if (entryAt(place) == dayProfile) setEntry(place, nullptr);
  }
}

void GsDayTableProfile::addWorkOrNonWorkTime(const GsTime& time, IntervalType type) {
  setEntries(placesOf(time, time), new GsInterval(system(), {{type}, 0, kDay}));
}
void GsDayTableProfile::addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) {
  setEntries(placesOf(interval), new GsInterval(system(), {interval.derive(type), 0, kDay}));
}
void GsDayTableProfile::addDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) {
  setEntries(placesOf(time, time), dayProfile);
}
void GsDayTableProfile::addDayProfileInterval(const GsInterval& interval,
                                              GsDayProfile* dayProfile) {
  setEntries(placesOf(interval), dayProfile);
}
void GsDayTableProfile::removeDayProfileTime(const GsTime& time, GsDayProfile* dayProfile) {
  removeEntries(placesOf(time, time), dayProfile);
}
void GsDayTableProfile::removeDayProfileInterval(const GsInterval& interval,
                                                 GsDayProfile* dayProfile) {
  removeEntries(placesOf(interval), dayProfile);
}
void GsDayTableProfile::removeDayProfile(GsDayProfile* dayProfile) {
  removeEntries(allPlaces(), dayProfile);
}

void GsDayTableProfile::clear() { setEntries(allPlaces(), nullptr); }

void GsDayTableProfile::expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                                   Seconds) const {
  const LocalClock& clock = this->clock();
  for (DayNumber day = clock.dayOf(from); from < to; ++day) {
    const Seconds end = std::min(startOfDay(clock, day + 1), to);
    // A day without an entry takes otherDays_: work in a week profile. In a year profile that is
    // none, so nothing is appended and the day stays a gap.
    if (const KlObject* entry = entryAt(placeOf(day))) {
      expandEntry(entry, target, from, end);
    } else if (otherDays_ != IntervalType::none) {
      target.push_back({{otherDays_}, from, end});
    }
    from = end;
  }
}

std::int64_t GsDayTableProfile::countIntervals(Seconds length) const {
  std::int64_t ofDay = 1;
  for (const int place : allPlaces()) ofDay = std::max(ofDay, countEntry(entryAt(place)));
  // The 2 allows for partial days at both ends: 36 hours from 23 h on touch three days, and 36 /
  // 24 + 2 is 3.
  return (length / kDay + 2) * ofDay;
}

GsWeekProfile::GsWeekProfile(KlSystem* system)
    : GsDayTableProfile(system, IntervalType::work), days_(make<foundation::KlArrayOfObj>(7)) {}

std::vector<int> GsWeekProfile::placesOf(const GsTime& first, const GsTime& last) const {
  const int start = first.getComponent(TimeField::dayInWeek);
  const int end = last.getComponent(TimeField::dayInWeek);
  if (start < 1 || start > 7 || end < 1 || end > 7) return {};
  std::vector<int> places;
  // An end before the start leads into the next week: from 6 to 1 runs over 6, 7 and 8, which
  // gives the places 5, 6 and 0.
  for (int day = start; day <= (end < start ? end + 7 : end); ++day) {
    places.push_back((day - 1) % 7);
  }
  return places;
}

std::vector<int> GsWeekProfile::allPlaces() const { return {0, 1, 2, 3, 4, 5, 6}; }

void GsWeekProfile::fields(Fields& f) {
  GsProfile::fields(f);
  f.required(days_);
}

GsYearProfile::GsYearProfile(KlSystem* system)
    : GsDayTableProfile(system, IntervalType::none),
      days_(make<foundation::KlObjectKeyDictionary>()) {}

int GsYearProfile::placeOf(DayNumber day) const {
  const foundation::MonthDayYear date = foundation::dateFromJulianDay(day);
  // Every month gets 31 places, so a date has the same place in leap years and others: March 1 is
  // 2 * 31 + 1 = 63, whether or not there was a February 29.
  return (date.month - 1) * 31 + date.day;
}

std::vector<int> GsYearProfile::placesOf(const GsTime& first, const GsTime& last) const {
  const auto dayOf = [](const GsTime& time) {
    return foundation::julianDayFromDate(time.getComponent(TimeField::month),
                                         time.getComponent(TimeField::dayInMonth), kAnyLeapYear);
  };
  const DayNumber start = dayOf(first), end = dayOf(last);
  std::vector<int> places;
  if (start == 0) return places;
  // Both ends are included. An end before the start gives no places; unlike in a week profile, the
  // range does not wrap.
  for (DayNumber day = start; day <= end; ++day) places.push_back(placeOf(day));
  return places;
}

std::vector<int> GsYearProfile::allPlaces() const {
  // The places are copied out first, because clear and removeDayProfile change days_ while they go
  // through them.
  std::vector<int> places;
  for (const auto* entry : *days_) {
    if (const auto* place = dynamic_cast<const KlInteger*>(entry->getKey())) {
      places.push_back(place->value());
    }
  }
  return places;
}

KlObject* GsYearProfile::entryAt(int place) const {
  foundation::Local<KlInteger> key(place);
  return days_->atKey(&key);
}

void GsYearProfile::setEntry(int place, KlObject* entry) {
  const Ref<KlInteger> key = make<KlInteger>(place);
  // The old entry goes first, so a place has one entry at most, and a null entry just frees the
  // place.
  days_->removeKey(key.get());
  if (entry) days_->addKey(key.get(), entry);
}

void GsYearProfile::fields(Fields& f) {
  GsProfile::fields(f);
  f.required(days_);
}

GsVariableProfile::GsVariableProfile(KlSystem* system)
    : GsProfile(system), pattern_(make<foundation::KlOrdCltn>()) {}

void GsVariableProfile::clear() { pattern_->clear(); }

void GsVariableProfile::addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) {
  pattern_->add(new GsInterval(system(), interval.derive(type)));
}

void GsVariableProfile::addItem(GsProfile* dayOrWeekProfile) { pattern_->add(dayOrWeekProfile); }
void GsVariableProfile::removeItem(GsProfile* dayOrWeekProfile) {
  pattern_->remove(dayOrWeekProfile);
}

void GsVariableProfile::expandInto(std::vector<Interval>& target, Seconds from, Seconds to,
                                   Seconds patternStart) const {
  const PatternCount count(clock(), compensatesDaylightSaving);
  // The pattern is anchored at patternStart, not at `from`, so calls for different stretches agree
  // on where the rounds lie.
  std::int64_t place = count.placeOf(patternStart);
  const std::int64_t fromPlace = count.placeOf(from);
  // Shifts alone take the same length each time: leave out the rounds that end before `from`.
  bool hasDays = false;
  std::int64_t round = 0;
  for (const KlObject* item : *pattern_) {
    hasDays = hasDays || !item->isKindOf(GsInterval::classId);
    if (!hasDays) round = count.placeAfter(item, round);
  }
  // With shifts of 8 and 16 hours a round is 86400 long; from place 0 to a fromPlace of 200000 two
  // whole rounds are skipped, and the walk starts at 172800. A round with days or weeks varies in
  // length, so it is walked from the start.
  if (!hasDays && round > 0) place += (fromPlace - place) / round * round;

  std::int64_t roundStart;
  // A round that does not move on, as with an empty pattern or shifts without length, ends the
  // loop, which would otherwise run forever. Items behind `to` in the last round are still
  // visited, but their clipped bounds cross and expandItem drops them.
  do {
    roundStart = place;
    for (const KlObject* item : *pattern_) {
      const std::int64_t next = count.placeAfter(item, place);
      if (next > fromPlace) {
        expandItem(item, target, std::max(count.timeAt(place), from),
                   std::min(count.timeAt(next), to));
      }
      place = next;
    }
  } while (place > roundStart && (place < fromPlace || count.timeAt(place) < to));
}

// A round with a day or week in it leads over midnight.
std::int64_t GsVariableProfile::countIntervals(Seconds length) const {
  const PatternCount count(clock(), compensatesDaylightSaving);
  std::int64_t ofRound = 0, round = 0;
  for (const KlObject* item : *pattern_) {
    const auto* const profile = dynamic_cast<const GsProfile*>(item);
    ofRound += profile ? profile->countIntervals(7 * kDay) : 1;
    // A day or week item makes the round count as at least one day, since its true length depends
    // on where it begins.
    round = profile ? std::max<std::int64_t>(round, kDay) : count.placeAfter(item, round);
  }
  // Two shifts that fill 24 hours give (10 + 2) * 2 = 24 for ten days. A round of length 0 is
  // passed through just once, and must not be divided by.
  return round == 0 ? ofRound : (length / round + 2) * ofRound;
}

void GsVariableProfile::fields(Fields& f) {
  GsProfile::fields(f);
  f.required(pattern_);
  f.since(13, 9, 1996).enumeration(compensatesDaylightSaving);
}

}  // namespace calendar
