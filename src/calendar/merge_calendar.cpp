/*
 * Combines the time lines of several calendars into one. A line starts as a single stretch of one
 * type, chosen by the mode, and intervals of the members are painted over it in the order of the
 * members. Changes of members or mode end in resetIntervals.
 */
#include "calendar/merge_calendar.h"

#include <algorithm>
#include <utility>

#include "foundation/core/fields.h"

namespace calendar {

bool GsMergeCalendar::includes(const GsCalendar* calendar) const {
  return std::ranges::any_of(members_, [&](const Ref<GsCalendar>& member) {
    const auto* merged = dynamic_cast<const GsMergeCalendar*>(member.get());
    return member == calendar || (merged && merged->includes(calendar));
  });
}

void GsMergeCalendar::addCalendar(GsCalendar* calendar) {
  const auto* merged = dynamic_cast<const GsMergeCalendar*>(calendar);
  // Refusing cycles keeps includes and generateIntervals from calling themselves without end.
  if (!calendar || calendar == this || (merged && merged->includes(this))) return;
  members_.emplace_back(calendar);
  resetIntervals();
}

void GsMergeCalendar::removeCalendar(GsCalendar* calendar) {
  const auto member = std::ranges::find(members_, calendar, &Ref<GsCalendar>::get);
  if (member != members_.end()) members_.erase(member);
  resetIntervals();
}

void GsMergeCalendar::setMergeMode(Mode mode) {
  if (mode == mergeMode_) return;
  mergeMode_ = mode;
  resetIntervals();
}

bool GsMergeCalendar::isAllWorkCalendar() const {
  return members_.empty() && mergeMode_ == Mode::everyMember;
}

TimeLine GsMergeCalendar::generateIntervals(Seconds from, Seconds to) {
  const bool isAny = mergeMode_ == Mode::anyMember;
  const IntervalType covered = isAny ? IntervalType::nonWork : IntervalType::work;
  TimeLine line(from, to, {covered});
  for (const Ref<GsCalendar>& member : members_) {
    for (const Interval& interval : member->getIntervals(from, to)) {
      // With anyMember the line starts as non-work and only other intervals are painted, so one
      // working member is enough. With lastMember everything is painted, so later members cover
      // earlier ones.
      if (interval.type != covered || mergeMode_ == Mode::lastMember) line.paint(interval);
    }
  }
  return line;
}

void GsMergeCalendar::fields(Fields& f) {
  GsCalendar::fields(f);
  if (f.loading()) {
    f.required(loadedMembers_);
  } else {
    auto stored = make<foundation::KlOrdCltn>();
    for (const Ref<GsCalendar>& member : members_) stored->add(member.get());
    f.required(stored);
  }
  f.i32(mergeMode_);
}

void GsMergeCalendar::reorganize() {
  GsCalendar::reorganize();
  members_.clear();
  // Loaded members pass the same checks as added ones; objects that are no calendars become null
  // in the cast and are ignored.
  for (KlObject* member : *std::exchange(loadedMembers_, nullptr)) {
    addCalendar(dynamic_cast<GsCalendar*>(member));
  }
}

}  // namespace calendar
