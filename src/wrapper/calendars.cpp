/*
 * Wraps times, intervals, profiles and calendars, and does the arithmetic of work time. Profiles
 * and calendars share the methods that add and remove profiles, which pass on only handles. The
 * calculations with a time or an interval both end in calculate, which makes the one call to the
 * engine and turns its result code into an optional.
 */
#include "wrapper/calendars.h"

#include "wrapper/core/family.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

constexpr Family kTimes{ObjectType::time, ycCreateTime, ycDeleteTime, ycSetTimeAttr, ycGetTimeAttr};
constexpr Family kIntervals{ObjectType::interval, ycCreateInterval, ycDeleteInterval,
                            ycSetIntervalAttr, ycGetIntervalAttr};
constexpr Family kProfiles{ObjectType::profile, ycCreateProfile, ycDeleteProfile, ycSetProfileAttr,
                           ycGetProfileAttr};
constexpr Family kCalendars{ObjectType::calendar, ycCreateCalendar, ycDeleteCalendar,
                            ycSetCalendarAttr, ycGetCalendarAttr};

}  // namespace

GfTime::GfTime(const GfProject& project, TimeKind kind) : Typed(kTimes, project, int32_t(kind)) {}
GfTime::GfTime(GfClient& client, Handle handle)
    : Typed(kTimes, client, handle, Ownership::refers) {}

GfInterval::GfInterval(GfProject& project) : Typed(kIntervals, project, 0) {}
GfInterval::GfInterval(GfClient& client, Handle handle)
    : Typed(kIntervals, client, handle, Ownership::refers) {}

// The profile is passed by its handle, and `when` may be null, which handleOf has to cope with.
int GfCalendarAndProfileBase::addProfile(const GfObject* when, const GfProfile& profile,
                                         ProfileInsertion insertion) {
  return call(ycAddProfile, getHandle(), int32_t(insertion), handleOf(when), profile.getHandle());
}

// The 0 fills the place that holds the insertion mode in addProfile.
int GfCalendarAndProfileBase::removeProfile(const GfObject* when, const GfProfile& profile) {
  return call(ycRemoveProfile, getHandle(), 0, handleOf(when), profile.getHandle());
}

GfProfile::GfProfile(GfProject& project, ProfileKind kind)
    : Typed(kProfiles, project, int32_t(kind)) {}
GfProfile::GfProfile(GfClient& client, Handle handle)
    : Typed(kProfiles, client, handle, Ownership::refers) {}

GfCalendar::GfCalendar(GfProject& project, CalendarKind kind)
    : Typed(kCalendars, project, int32_t(kind)) {
  set(CalendarAttr::durationMode, true);
}

// Sets the mode on the existing calendar too, so wrapping a handle is not a mere read: it changes
// the calendar for its other users.
GfCalendar::GfCalendar(GfClient& client, Handle handle)
    : Typed(kCalendars, client, handle, Ownership::refers) {
  set(CalendarAttr::durationMode, true);
}

// `value` goes in as the amount and comes back as the answer through the same pointer. It is a
// copy, so the caller's amount stays as it was. An empty result means failure, which keeps it
// apart from a valid answer of 0.
std::optional<int32_t> GfCalendar::calculate(Calculation calculation, const GfObject& operand,
                                             TimeUnit unit, int32_t value) const {
  const int result = call(ycCalcWithCalendar, getHandle(), int32_t(calculation),
                          operand.getHandle(), int32_t(unit), &value);
  return result == Result::ok ? std::optional(value) : std::nullopt;
}

// The time is taken as non-const because the engine may move it, although calculate itself needs
// only its handle.
std::optional<int32_t> GfCalendar::calcWithTime(Calculation calculation, GfTime& time,
                                                TimeUnit unit, int32_t amount) const {
  return calculate(calculation, time, unit, amount);
}

// The amount of 0 is a mere placeholder that the answer overwrites.
std::optional<int32_t> GfCalendar::calcWithInterval(const GfInterval& interval,
                                                    TimeUnit unit) const {
  return calculate(Calculation::duration, interval, unit, 0);
}

}  // namespace wrapper
