// What callers can change in calendars, profiles, times and intervals, and ask of them.

#include <algorithm>
#include <utility>

#include "calendar/command/attributes.h"

namespace calendar {
namespace {

// Both entries can only be asked: a null setter makes useAttributeOf refuse with unknownAttribute.
// nextProfile takes nothing from the call to say where the walk stands, so callers ask for
// firstProfile before it.
constexpr Attribute<GsCalendar> kCalendar[] = {
    {GsCalendarAttr::firstProfile, nullptr,
     [](GsCalendar& calendar, const Call& call) { call.answerHandle(calendar.getFirstProfile()); }},
    {GsCalendarAttr::nextProfile, nullptr,
     [](GsCalendar& calendar, const Call& call) { call.answerHandle(calendar.getNextProfile()); }},
};

// Work and non-work time in a profile, at a recurrent time or in an interval that the caller names.
template <IntervalType type>
constexpr Attribute<GsProfile> addTime(std::int32_t id) {
  // The type is a template argument because Attribute holds plain function pointers, and only a
  // lambda without captures converts to one.
  return {id,
          [](GsProfile& profile, const Call& call) {
            profile.addWorkOrNonWorkTime(
                call.get<GsRecurrentTime>(call.params.value, GsResult::wrongType), type);
          },
          nullptr};
}
template <IntervalType type>
constexpr Attribute<GsProfile> addInterval(std::int32_t id) {
  // A handle of something other than an interval is refused with badArgument, the default of get,
  // where addTime answers wrongType.
  return {id,
          [](GsProfile& profile, const Call& call) {
            profile.addWorkOrNonWorkInterval(call.get<GsInterval>(call.params.value), type);
          },
          nullptr};
}
constexpr auto kWork = IntervalType::work;
constexpr auto kNonWork = IntervalType::nonWork;

// Removing one sort of time is the same as adding the other, so each remove entry shares its code
// with the opposite add entry: removeWorkTime runs what addNonWorkTime runs, and removeNonWorkTime
// what addWorkTime runs.
constexpr Attribute<GsProfile> kDays[] = {
    addTime<kNonWork>(GsProfileAttr::addNonWorkTime),
    addTime<kNonWork>(GsProfileAttr::removeWorkTime),
    addTime<kWork>(GsProfileAttr::removeNonWorkTime),
    addTime<kWork>(GsProfileAttr::addWorkTime),
    addInterval<kNonWork>(GsProfileAttr::addNonWorkInterval),
    addInterval<kNonWork>(GsProfileAttr::removeWorkInterval),
    addInterval<kWork>(GsProfileAttr::removeNonWorkInterval),
    addInterval<kWork>(GsProfileAttr::addWorkInterval),
};
// Variable profiles take intervals but no recurrent times, and have none of the remove entries of
// kDays. The table may be used only after kindOf has answered variable, because of the unchecked
// cast below.
constexpr Attribute<GsProfile> kShifts[] = {
    addInterval<kNonWork>(GsProfileAttr::addNonWorkInterval),
    addInterval<kWork>(GsProfileAttr::addWorkInterval),
    {GsProfileAttr::compensatesDaylightSaving,
     [](GsProfile& profile, const Call& call) {
       // A static_cast does not test the type; the choice of tables in useAttribute has done that.
       // Values other than 0 and 1 are refused with outOfRange before the field changes.
       static_cast<GsVariableProfile&>(profile).compensatesDaylightSaving =
           call.valueWithin(0, 1) == 1;
     },
     nullptr},
};

// Tells the kind by asking for one class after the other; the first that matches decides. A
// profile that matches none of the four is plain, which useAttribute treats as one without work
// time of its own.
GsProfileKind kindOf(const GsProfile& profile) {
  constexpr std::pair<ClassId, GsProfileKind> kinds[] = {
      {GsYearProfile::classId, GsProfileKind::year},
      {GsWeekProfile::classId, GsProfileKind::week},
      {GsDayProfile::classId, GsProfileKind::day},
      {GsVariableProfile::classId, GsProfileKind::variable},
  };
  for (const auto& [classId, kind] : kinds) {
    if (profile.isKindOf(classId)) return kind;
  }
  return GsProfileKind::plain;
}

constexpr Attribute<GsProfile> kProfile[] = {
    {GsProfileAttr::kind, nullptr,
     [](GsProfile& profile, const Call& call) {
       call.result() = static_cast<std::int32_t>(kindOf(profile));
     }},
};

// One part of a time. Every time can be asked for it, but only a recurrent one can be given it;
// for others the setter refuses with unknownAttribute, as if the entry had no setter.
template <TimeField field>
constexpr Attribute<GsTime> component(std::int32_t id) {
  return {id,
          [](GsTime& time, const Call& call) {
            auto* const recurrent = dynamic_cast<GsRecurrentTime*>(&time);
            if (!recurrent) Call::refuse(GsResult::unknownAttribute);
            // Only the low 16 bits of the value are kept, so 65537 would arrive as 1.
            recurrent->setComponent(field, static_cast<std::uint16_t>(call.params.value));
          },
          [](GsTime& time, const Call& call) { call.result() = time.getComponent(field); }};
}
constexpr Attribute<GsTime> kTime[] = {
    component<TimeField::year>(GsTimeAttr::year),
    component<TimeField::month>(GsTimeAttr::month),
    component<TimeField::hour>(GsTimeAttr::hour),
    component<TimeField::minute>(GsTimeAttr::minute),
    component<TimeField::second>(GsTimeAttr::second),
    component<TimeField::dayInMonth>(GsTimeAttr::dayInMonth),
    component<TimeField::dayInWeek>(GsTimeAttr::dayInWeek),
};

// What only unique times have. An empty text sets the time to 0, since Call::date answers 0 for
// it, while a text that is no date is refused and leaves the time as it was.
constexpr Attribute<GsUniqueTime> kUniqueTime[] = {
    {GsTimeAttr::text, [](GsUniqueTime& time, const Call& call) { time.setSeconds(call.date()); },
     [](GsUniqueTime& time, const Call& call) { call.answerDate(time.getSeconds()); }},
    {GsTimeAttr::seconds,
     [](GsUniqueTime& time, const Call& call) {
       time.setSeconds(static_cast<Seconds>(call.params.value));
     },
     [](GsUniqueTime& time, const Call& call) {
       // For a time of 0 the caller's result stays untouched, and no room for it is asked for; so
       // callers can tell this case only by what they put there before.
       if (time.getSeconds()) call.result() = static_cast<std::int32_t>(time.getSeconds());
     }},
    {GsTimeAttr::unit,
     [](GsUniqueTime& time, const Call& call) {
       time.setUnit(static_cast<TimeUnit>(call.params.value));
     },
     [](GsUniqueTime& time, const Call& call) {
       call.result() = static_cast<std::int32_t>(time.getUnit());
     }},
    {GsTimeAttr::setToNow, [](GsUniqueTime& time, const Call&) { time.setToNow(); }, nullptr},
};

// Ways to tell a bound of an interval: as a time that is copied, in seconds, in seconds without
// daylight saving, as a text.
template <Bound bound>
constexpr Attribute<GsInterval> time(std::int32_t id) {
  return {id,
          [](GsInterval& interval, const Call& call) {
            // The interval gets a clone, so that a later change to the caller's time object does
            // not move the bound.
            interval.setTime(
                bound, call.get<GsTime>(call.params.value, GsResult::wrongType).clone().get());
          },
          nullptr};
}
// The setter is a template argument too, so one template serves both setSeconds and
// setStandardSeconds.
template <Bound bound, void (GsInterval::*setSeconds)(Bound, Seconds)>
constexpr Attribute<GsInterval> seconds(std::int32_t id) {
  return {id,
          [](GsInterval& interval, const Call& call) {
            (interval.*setSeconds)(bound, static_cast<Seconds>(call.params.value));
          },
          nullptr};
}
template <Bound bound>
constexpr Attribute<GsInterval> text(std::int32_t id) {
  // The text goes to the interval as it came, without the check against the client's date format
  // that Call::date makes.
  return {id,
          [](GsInterval& interval, const Call& call) { interval.setText(bound, call.params.text); },
          nullptr};
}
template <TimeUnit unit>
constexpr Attribute<GsInterval> duration(std::int32_t id) {
  return {id,
          [](GsInterval& interval, const Call& call) {
            // The value is widened before the multiplication, as the product can pass 32 bits:
            // 30000 days of 86400 seconds are 2592000000, more than the 2147483647 that fit.
            interval.setDuration(std::int64_t{call.params.value} * getSecondsPerUnit(unit));
          },
          nullptr};
}

// Only percentage and type can be asked for; bounds and durations can just be set. start and
// startTime are two ids for the same action, as are end and endTime.
constexpr Attribute<GsInterval> kInterval[] = {
    {GsIntervalAttr::percentage,
     [](GsInterval& interval, const Call& call) { interval.percentage = call.params.value; },
     [](GsInterval& interval, const Call& call) { call.result() = interval.percentage; }},
    {GsIntervalAttr::type,
     [](GsInterval& interval, const Call& call) {
       const auto named = [&](IntervalType type) {
         return call.params.value == static_cast<int>(type);
       };
       // A value that names neither non-work nor range counts as work; nothing is refused here.
       interval.type = named(kNonWork)              ? kNonWork
                       : named(IntervalType::range) ? IntervalType::range
                                                    : kWork;
     },
     [](GsInterval& interval, const Call& call) {
       call.result() = static_cast<std::int32_t>(interval.type);
     }},
    time<Bound::start>(GsIntervalAttr::start),
    time<Bound::end>(GsIntervalAttr::end),
    time<Bound::start>(GsIntervalAttr::startTime),
    seconds<Bound::start, &GsInterval::setSeconds>(GsIntervalAttr::startSeconds),
    seconds<Bound::start, &GsInterval::setStandardSeconds>(GsIntervalAttr::startStandardSeconds),
    text<Bound::start>(GsIntervalAttr::startText),
    time<Bound::end>(GsIntervalAttr::endTime),
    seconds<Bound::end, &GsInterval::setSeconds>(GsIntervalAttr::endSeconds),
    seconds<Bound::end, &GsInterval::setStandardSeconds>(GsIntervalAttr::endStandardSeconds),
    text<Bound::end>(GsIntervalAttr::endText),
    duration<TimeUnit::second>(GsIntervalAttr::seconds),
    duration<TimeUnit::minute>(GsIntervalAttr::minutes),
    duration<TimeUnit::hour>(GsIntervalAttr::hours),
    duration<TimeUnit::day>(GsIntervalAttr::days),
};

}  // namespace

void useAttribute(GsCalendar& calendar, const Call& call, Access access) {
  useAttributeOf(calendar, call, access, kCalendar, kUserNumber);
}

// The kind decides which tables are searched. The table of the kind comes first, then what all
// profiles share. kDays and kShifts both hold addNonWorkInterval and addWorkInterval, so just one
// of them is passed.
void useAttribute(GsProfile& profile, const Call& call, Access access) {
  const GsProfileKind kind = kindOf(profile);
  if (kind == GsProfileKind::variable) {
    return useAttributeOf(profile, call, access, kShifts, kProfile, kUserNumber);
  }
  if (kind != GsProfileKind::plain) {
    return useAttributeOf(profile, call, access, kDays, kProfile, kUserNumber);
  }
  // Setting one of the kDays attributes on a plain profile is answered with wrongType, to tell it
  // from an attribute that does not exist. Asking for one goes on to the search below and ends
  // with unknownAttribute. The count is 0 or more and turns into false or true.
  const bool addsTime = std::ranges::count(kDays, call.params.attribute, &Attribute<GsProfile>::id);
  if (addsTime && access == Access::set) Call::refuse(GsResult::wrongType);
  useAttributeOf(profile, call, access, kProfile, kUserNumber);
}

void useAttribute(GsTime& time, const Call& call, Access access) {
  auto* const unique = dynamic_cast<GsUniqueTime*>(&time);
  // The own attributes of a unique time are searched first, then the parts. Those can be read
  // through kTime, but setting them is refused there.
  if (unique) return useAttributeOf(*unique, call, access, kUniqueTime, kTime);
  useAttributeOf(time, call, access, kTime);
}

void useAttribute(GsInterval& interval, const Call& call, Access access) {
  useAttributeOf(interval, call, access, kInterval, kUserNumber);
}

}  // namespace calendar
