/*
 * Keeps a calendar as an ordered list of profiles and single intervals and computes its time line
 * on demand. getIntervals has cover extend generated_, for which the elements are painted in their
 * order onto plain work time, so later ones hide earlier ones. Changes to the list have to end in
 * resetIntervals, or answers go on coming from the old line; addProfile can leave that to its
 * caller. Loading takes two steps: fields reads the stored list, and reorganize makes the elements
 * from it.
 */
#include "calendar/calendar.h"

#include <algorithm>
#include <utility>

#include "foundation/core/fields.h"
#include "foundation/time/base_system.h"

namespace calendar {
namespace {

// Intervals are generated for some time around the one that is asked for; and in pieces, so that
// single intervals need not move all others.
constexpr Seconds kMargin = 50 * kDay;
constexpr Seconds kPiece = 5 * 365 * kDay;

// Enough for changes of shift every ten minutes, for nearly twenty years. Each takes 48 bytes once
// it is asked for.
constexpr std::int64_t kMostIntervals = 1'000'000;

// Compares before it subtracts, so that no time before kFirstTime is formed; the next function
// does the same at the other end.
Seconds earlier(Seconds time, Seconds by) {
  return time > kFirstTime + by ? time - by : kFirstTime;
}
Seconds later(Seconds time, Seconds by) { return time < kLastTime - by ? time + by : kLastTime; }

bool isUsed(IntervalType type, std::uint16_t rangeUse) {
  return rangeUse == GsInterval::allTime ||
         (rangeUse == GsInterval::workOnly && type == IntervalType::work) ||
         (rangeUse == GsInterval::nonWorkOnly && type == IntervalType::nonWork);
}

void paintProfile(TimeLine& line, const GsProfile& profile, Seconds start, Seconds end,
                  std::uint16_t use) {
  const Seconds from = std::max(line.start(), start), to = std::min(line.end(), end);
  if (from >= to) return;
  std::vector<Interval> expanded;
  // The range's own start goes along uncut. It is the same for each piece of the time line, while
  // `from` changes with the piece.
  profile.expandInto(expanded, from, to, start);
  // What the range does not use is not painted, so there the elements below stay visible.
  std::erase_if(expanded, [use](const Interval& one) { return !isUsed(one.type, use); });
  line.paint(expanded);
}

}  // namespace

const LocalClock& GsCalendar::clock() const { return foundation::KlBaseSystem::of(system_).clock; }

GsCalendar::Element* GsCalendar::entryOf(const GsProfile* profile) {
  const auto entry = std::ranges::find_if(
      elements_, [&](const Element& element) { return element.profile == profile; });
  return entry == elements_.end() ? nullptr : &*entry;
}

void GsCalendar::addProfile(GsProfile* profile, const GsInterval* range, bool reset) {
  if (range && !range->hasBothTimes()) range = nullptr;
  const Seconds start = range ? range->getStartSeconds() : kFirstTime;
  const Seconds end = range ? range->getEndSeconds() : kLastTime;
  // Counted before anything changes, so that a refusal leaves the calendar as it was. Exactly a
  // million still passes.
  const std::int64_t added = profile->countIntervals(start < end ? end - start : 0);
  std::int64_t expected = added;
  for (const Element& element : elements_) expected += element.expectedIntervals;
  if (expected > kMostIntervals)
    foundation::fail(Result::outOfRange, this, "GsCalendar::addProfile");
  if (exclusiveRanges) {
    // Collected first, because removeProfile erases from elements_ and would upset a loop over it.
    std::vector<Ref<GsProfile>> others;
    for (const Element& element : elements_) {
      if (element.profile && !(element.profile == profile)) others.push_back(element.profile);
    }
    for (const Ref<GsProfile>& other : others) removeProfile(other.get(), range);
  }
  if (!entryOf(profile)) elements_.push_back({profile, make<GsIntervalCltn>(), {}});
  Element& entry = *entryOf(profile);
  entry.expectedIntervals += added;
  GsIntervalCltn& ranges = *entry.ranges;
  if (range) {
    ranges.unionSpan(system_, *range);
  } else {
    // An empty list means everywhere, so this drops the limits that the profile had.
    ranges.clear();
  }
  if (reset) resetIntervals();
}

void GsCalendar::removeProfile(GsProfile* profile, const GsInterval* range) {
  Element* const entry = entryOf(profile);
  if (!entry) return;
  GsIntervalCltn& ranges = *entry->ranges;
  if (range && range->hasBothTimes() && range->getStartSeconds() < range->getEndSeconds()) {
    // Everywhere has to become one real span before a piece can be cut out. Taking 10 to 20 from
    // it then leaves kFirstTime to 10 and 20 to kLastTime.
    if (ranges.isEmpty()) {
      ranges.unionSpan(system_, *make<GsInterval>(system_, Interval{{}, kFirstTime, kLastTime}));
    }
    ranges.subtractSpan(system_, *range);
  }
  // An element without ranges must go: with its empty list it would apply everywhere.
  if (!range || ranges.isEmpty()) {
    std::erase_if(elements_, [&](const Element& element) { return element.profile == profile; });
  }
  resetIntervals();
}

GsProfile* GsCalendar::getFirstProfile() {
  profileCursor_ = 0;
  return getNextProfile();
}

GsProfile* GsCalendar::getNextProfile() {
  // Single intervals are passed over. The calendar has one cursor, so two walks cannot run side by
  // side.
  while (profileCursor_ < elements_.size()) {
    if (GsProfile* profile = elements_[profileCursor_++].profile.get()) return profile;
  }
  return nullptr;
}

void GsCalendar::addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) {
  addExplicitInterval(interval.derive(type));
}

void GsCalendar::addWorkOrNonWorkDay(Seconds time, IntervalType type) {
  const DayNumber day = clock().dayOf(time);
  // Ends at the next local midnight instead of kDay later, so that a day of another length is
  // covered whole too.
  const Seconds start = clock().startOfDay(day), end = clock().startOfDay(day + 1);
  addExplicitInterval({{type}, start, end});
}

void GsCalendar::addExplicitInterval(const Interval& interval) {
  if (interval.start <= latestExplicitStart_) {  // else it can cover none of the others
    std::erase_if(elements_, [&](const Element& element) {
      const Interval& old = element.interval;
      return !element.profile && old.start >= interval.start && old.end <= interval.end;
    });
  }
  // An upper bound: erasing does not lower it, which costs at most a needless search.
  latestExplicitStart_ = std::max(latestExplicitStart_, interval.start);
  elements_.push_back({nullptr, nullptr, interval});
  resetIntervals();
}

void GsCalendar::resetIntervals() {
  generated_ = {};
  ++changeCount_;
}

void GsCalendar::clear() {
  latestExplicitStart_ = 0;
  elements_.clear();
  resetIntervals();
}

TimeLine GsCalendar::generateIntervals(Seconds from, Seconds to) {
  TimeLine line(from, to, {IntervalType::work});
  for (const Element& element : elements_) {
    if (!element.profile) {
      line.paint(element.interval);
      continue;
    }
    if (element.ranges->isEmpty()) {
      // The first second may fall within a local day. The profile is reckoned from that day's
      // midnight, and paintProfile cuts off what lies before the line.
      const Seconds firstMidnight = clock().startOfDay(clock().dayOf(kFirstTime));
      paintProfile(line, *element.profile, firstMidnight, kLastTime, GsInterval::allTime);
    }
    for (const GsInterval* range : *element.ranges) {
      paintProfile(line, *element.profile, range->getStartSeconds(), range->getEndSeconds(),
                   range->rangeUse);
    }
  }
  return line;
}

TimeLine GsCalendar::generateInPieces(Seconds from, Seconds to) {
  TimeLine line;
  // Twelve years give pieces of 5, 5 and 2. `to` must not exceed kLastTime: `later` stops there,
  // and the loop would no longer advance.
  for (Seconds end; from < to; from = end) {
    end = std::min(to, later(from, kPiece));
    line.append(generateIntervals(from, end));
  }
  return line;
}

void GsCalendar::cover(Seconds from, Seconds to) {
  from = std::max(from, kFirstTime);
  to = std::min(to, kLastTime);
  if (generated_.isEmpty()) {
    generated_ = generateInPieces(earlier(from, kMargin), later(to, kMargin));
    return;
  }
  // Noted before the line grows, so that both sides take their step from the old length. With 200
  // days there and a question 10 days past the end, 200 more are generated, unless kLastTime comes
  // first.
  const Seconds start = generated_.start(), end = generated_.end();
  // As much as is there, so that it takes few steps to grow: each copies all.
  const Seconds step = std::max(end - start, kMargin);
  if (to > end) generated_.append(generateInPieces(end, std::max(to, later(end, step))));
  if (from < start) {
    generated_.prepend(generateInPieces(std::min(from, earlier(start, step)), start));
  }
}

std::span<const Interval> GsCalendar::getIntervals(Seconds from, Seconds to) {
  from = std::max(from, kFirstTime);
  to = std::min(to, kLastTime);
  if (from >= to) return {};
  cover(from, to);
  const std::size_t first = generated_.indexOf(from);
  // `to` itself is excluded, hence the second before it. Indexes 3 and 5 give three intervals; the
  // outer ones are not cut to the span in question.
  return generated_.intervals().subspan(first, generated_.indexOf(to - 1) - first + 1);
}

void GsCalendar::fields(Fields& f) {
  foundation::Archive& archive = f.archive();
  if (f.loading()) {
    system_ = archive.getSystem();
    if (archive.isVersionBefore(19, 10, 1994)) {
      foundation::fail(Result::wrongTimeKind, this, "GsCalendar::readFrom");
    }
    archive.addToReorganize(this, foundation::Archive::setsFirst);  // axes ask it when they load
  }
  f.since(20, 3, 2009).enumeration(copyIntervals_);
  if (f.loading()) {
    f.required(loadedElements_);
  } else {
    Ref<foundation::KlOrdCltn> stored = storeElements();
    f.required(stored);
  }
  f.since(17, 3, 2000)
      .enumeration(durationMode)
      .i32(workDaySeconds)
      .i32(workHourSeconds)
      .i32(workMinuteSeconds);
  f.since(2, 11, 2000).enumeration(roundTimes);
}

// In files the definition is a list of associations, from a profile to its ranges, and intervals.
Ref<foundation::KlOrdCltn> GsCalendar::storeElements() const {
  const auto stored = make<foundation::KlOrdCltn>();
  // Stored in the order of elements_, which decides what covers what after loading.
  for (const Element& element : elements_) {
    if (element.profile) {
      stored->add(
          new foundation::KlObjectKeyAssociation(element.profile.get(), element.ranges.get()));
    } else {
      stored->add(new GsInterval(system_, element.interval));
    }
  }
  return stored;
}

void GsCalendar::reorganize() {
  elements_.clear();
  for (KlObject* stored : *std::exchange(loadedElements_, nullptr)) {
    // The type of a stored object tells the two kinds of element apart. An association without a
    // profile or without ranges is left out, and so is an object of another type.
    if (const auto* entry = dynamic_cast<foundation::KlObjectKeyAssociation*>(stored)) {
      auto* const profile = dynamic_cast<GsProfile*>(entry->getKey());
      auto* const ranges = dynamic_cast<GsIntervalCltn*>(entry->getValue());
      if (profile && ranges) elements_.push_back({profile, ranges, {}});
    } else if (const auto* interval = dynamic_cast<GsInterval*>(stored)) {
      elements_.push_back({nullptr, nullptr, interval->toInterval()});
      // The bound is not in the file and has to grow again here, as addExplicitInterval skips its
      // search by it.
      latestExplicitStart_ = std::max(latestExplicitStart_, elements_.back().interval.start);
    }
  }
  resetIntervals();
}

}  // namespace calendar
