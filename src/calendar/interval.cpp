/*
 * Keeps the intervals that users define and edits ordered lists of them. A GsInterval holds two
 * time objects, moments or times of day, and its setters put in new objects instead of changing
 * the held ones. The list is edited in two ways: the parts of a day are repainted on a TimeLine
 * and rebuilt, while the ranges of a profile are joined or cut in place. Joining and cutting need
 * a list in order and without overlaps, and leave it so.
 */
#include "calendar/interval.h"

#include <algorithm>
#include <limits>

#include "calendar/time_line.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"
#include "foundation/time/date_format.h"

namespace calendar {
namespace {

constexpr Seconds kEarliestStart = 31536000;  // of an interval of which only the length is known

// Times of the first day are times of day.
Ref<GsTime> makeTime(KlSystem* system, Seconds seconds) {
  // kDay itself still counts as a time of day, so a span from 0 to kDay gets two recurrent times.
  if (seconds > kDay) return make<GsUniqueTime>(system, seconds);
  const Ref<GsRecurrentTime> time = make<GsRecurrentTime>(system);
  time->setSeconds(seconds);
  return time;
}

Ref<GsInterval> makeRange(KlSystem* system, std::uint16_t use, Seconds start, Seconds end) {
  const auto range = make<GsInterval>(system, Interval{{IntervalType::range}, start, end});
  range->rangeUse = use;
  return range;
}

}  // namespace

GsInterval::GsInterval(KlSystem* system, const Interval& interval)
    : IntervalTraits(interval), system_(system) {
  setSpan(interval.start, interval.end);
}

Seconds GsInterval::getSeconds(Bound bound) const {
  const GsTime* time = getTime(bound);
  return time ? time->getSeconds() : 0;
}

void GsInterval::setSpan(Seconds start, Seconds end) {
  setTime(Bound::start, makeTime(system_, start).get());
  setTime(Bound::end, makeTime(system_, end).get());
}

void GsInterval::setSeconds(Bound bound, Seconds time) {
  if (time != 0) setTime(bound, make<GsUniqueTime>(system_, time).get());
}

// daylightBias is in minutes: -60 gives -3600, which sets the moment an hour earlier.
void GsInterval::setStandardSeconds(Bound bound, Seconds time) {
  const LocalClock& clock = foundation::KlBaseSystem::of(system_).clock;
  const std::int32_t bias = clock.isDaylightSavingTime(time) ? clock.daylightBias * 60 : 0;
  setSeconds(bound, time + static_cast<Seconds>(bias));
}

bool GsInterval::setText(Bound bound, std::u16string_view text) {
  const foundation::KlDateFormat* format = foundation::KlBaseSystem::of(system_).getDateFormat();
  Seconds time = 0;
  try {
    time = format->stringToTime(text);
  } catch (const foundation::KlError&) {  // no month of that name
  }
  // Text that names no time leaves 0 here, so the bound keeps what it had.
  setSeconds(bound, time);
  return time != 0;
}

// Works from moments alone: a recurrent bound counts as unknown and is replaced. When both bounds
// are moments, the start stays and the end moves. Sums are made in 64 bits and clamped, so a very
// long duration stops at the largest Seconds instead of wrapping.
void GsInterval::setDuration(std::int64_t seconds) {
  const auto momentOf = [&](Bound bound) {
    return dynamic_cast<GsUniqueTime*>(getTime(bound)) ? getSeconds(bound) : 0;
  };
  const auto shifted = [&](Seconds time, std::int64_t by) {
    return static_cast<Seconds>(
        std::clamp<std::int64_t>(time + by, 0, std::numeric_limits<Seconds>::max()));
  };
  if (const Seconds start = momentOf(Bound::start)) {
    setSeconds(Bound::end, shifted(start, seconds));
  } else if (const Seconds end = momentOf(Bound::end)) {
    setSeconds(Bound::start, shifted(end, -seconds));
  } else {
    setSeconds(Bound::start, kEarliestStart);
    setSeconds(Bound::end, shifted(kEarliestStart, seconds));
  }
}

Interval GsInterval::derive(IntervalType ofType) const {
  Interval derived{*this, getStartSeconds(), getEndSeconds()};
  derived.type = ofType;
  // An interval that was itself derived passes on its origin, so a chain leads back to the first
  // interval while that exists.
  if (derived.origin.expired()) {
    // It owns nothing: it only tells the others when this interval is gone.
    if (!self_) self_ = std::shared_ptr<const GsInterval>(this, [](const GsInterval*) {});
    derived.origin = self_;
  }
  return derived;
}

// Ranges have a use, the others a type in the place of it.
void GsInterval::fields(Fields& f) {
  if (f.loading()) system_ = f.archive().getSystem();
  f.ref(times_[0]).ref(times_[1]);
  f.since(21, 3, 1996).i32(userCode);
  const auto typeCode = type == IntervalType::range ? 0 : static_cast<std::uint16_t>(type);
  // The type goes into the high byte and rangeUse into the low one: work with rangeUse 1 is stored
  // as 0x0101.
  auto use = static_cast<std::uint16_t>(typeCode << 8 | rangeUse);
  f.since(12, 3, 1997).i32(percentage).i16(use);
  if (f.loading()) {
    type = static_cast<IntervalType>(std::min(use >> 8, 3));
    rangeUse = use & 0xff;
  }
}

void GsIntervalCltn::add(KlObject* interval) {
  if (interval && interval->isKindOf(GsInterval::classId)) KlDoubleLinkedList::add(interval);
}

// The new interval is painted last and so wins: non-work from 12 to 13 h in a full day of work
// gives three parts. The list is then rebuilt from new objects, so its former members are no
// longer in it.
void GsIntervalCltn::insertInterval(KlSystem* system, const Interval& interval) {
  TimeLine line(0, kDay, {});
  for (const GsInterval* existing : *this) line.paint(existing->toInterval());
  line.paint(interval);
  clear();
  for (const Interval& part : line.intervals()) {
    if (part.type != IntervalType::none) add(make<GsInterval>(system, part).get());
  }
}

// Bounds that meet count as touching. With 10-20, 30-40 and 60-70, a span of 20-35 grows to 10-40,
// which the first range takes over; the second is removed, and 60-70 ends the search.
void GsIntervalCltn::unionSpan(KlSystem* system, const GsInterval& span) {
  Seconds start = span.getStartSeconds(), end = span.getEndSeconds();
  Ref<GsInterval> united;  // the first range that the span touches takes in the others
  GsInterval* next = nullptr;
  for (const Ref<KlObject>& member : members()) {
    auto* const range = static_cast<GsInterval*>(member.get());
    if (range->getEndSeconds() < start) continue;
    if (range->getStartSeconds() > end) {
      next = range;
      break;
    }
    start = std::min(start, range->getStartSeconds());
    end = std::max(end, range->getEndSeconds());
    if (united) {
      remove(range);
    } else {
      united = range;
    }
  }
  if (united) return united->setSpan(start, end);
  const Ref<GsInterval> range = makeRange(system, span.rangeUse, start, end);
  next ? addBefore(next, range.get()) : add(range.get());
}

void GsIntervalCltn::subtractSpan(KlSystem* system, const GsInterval& span) {
  const Seconds start = span.getStartSeconds(), end = span.getEndSeconds();
  for (const Ref<KlObject>& member : members()) {
    auto* const range = static_cast<GsInterval*>(member.get());
    const Seconds rangeStart = range->getStartSeconds(), rangeEnd = range->getEndSeconds();
    if (rangeEnd <= start || rangeStart >= end) continue;
    // The rest behind the span is added first, while the range is still in the list to mark the
    // place: 10-40 without 20-30 becomes 10-20 and 30-40.
    if (rangeEnd > end) {
      addAfter(range, makeRange(system, range->rangeUse, end, rangeEnd).get());
    }
    if (rangeStart < start) {
      range->setSpan(rangeStart, start);
    } else {
      remove(range);
    }
  }
}

void GsIntervalCltn::fields(Fields& f) {
  if (f.loading() && !f.archive().isVersionAfter(10, 1, 1995)) return;
  KlDoubleLinkedList::fields(f);
}

}  // namespace calendar
