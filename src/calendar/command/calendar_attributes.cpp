// What callers can change in calendars, profiles, times and intervals, and ask of them.

#include <algorithm>
#include <utility>

#include "calendar/command/attributes.h"

namespace calendar {
namespace {

constexpr Attribute<GsCalendar> kCalendar[] = {
    {1, nullptr,
     [](GsCalendar& calendar, const Call& call) { call.answerHandle(calendar.getFirstProfile()); }},
    {2, nullptr,
     [](GsCalendar& calendar, const Call& call) { call.answerHandle(calendar.getNextProfile()); }},
};

// Work and non-work time in a profile, at a recurrent time or in an interval that the caller names.
template <IntervalType type>
constexpr Attribute<GsProfile> addTime(std::int32_t id) {
  return {id,
          [](GsProfile& profile, const Call& call) {
            profile.addWorkOrNonWorkTime(call.get<GsRecurrentTime>(call.params.value, 4), type);
          },
          nullptr};
}
template <IntervalType type>
constexpr Attribute<GsProfile> addInterval(std::int32_t id) {
  return {id,
          [](GsProfile& profile, const Call& call) {
            profile.addWorkOrNonWorkInterval(call.get<GsInterval>(call.params.value), type);
          },
          nullptr};
}
constexpr auto kWork = IntervalType::work;
constexpr auto kNonWork = IntervalType::nonWork;

constexpr Attribute<GsProfile> kDays[] = {
    addTime<kNonWork>(5),  addTime<kNonWork>(10),    addTime<kWork>(6),
    addTime<kWork>(9),     addInterval<kNonWork>(7), addInterval<kNonWork>(12),
    addInterval<kWork>(8), addInterval<kWork>(11),
};
constexpr Attribute<GsProfile> kShifts[] = {
    addInterval<kNonWork>(7),
    addInterval<kWork>(11),
    {32,
     [](GsProfile& profile, const Call& call) {
       static_cast<GsVariableProfile&>(profile).compensatesDaylightSaving =
           call.valueWithin(0, 1) == 1;
     },
     nullptr},
};

ProfileKind kindOf(const GsProfile& profile) {
  constexpr std::pair<ClassId, ProfileKind> kinds[] = {
      {GsYearProfile::classId, ProfileKind::year},
      {GsWeekProfile::classId, ProfileKind::week},
      {GsDayProfile::classId, ProfileKind::day},
      {GsVariableProfile::classId, ProfileKind::variable},
  };
  for (const auto& [classId, kind] : kinds) {
    if (profile.isKindOf(classId)) return kind;
  }
  return ProfileKind::plain;
}

constexpr Attribute<GsProfile> kProfile[] = {
    {1, nullptr,
     [](GsProfile& profile, const Call& call) {
       call.result() = static_cast<std::int32_t>(kindOf(profile));
     }},
};

template <TimeField field>
constexpr Attribute<GsTime> component(std::int32_t id) {
  return {id,
          [](GsTime& time, const Call& call) {
            auto* const recurrent = dynamic_cast<GsRecurrentTime*>(&time);
            if (!recurrent) Call::refuse(5);
            recurrent->setComponent(field, static_cast<std::uint16_t>(call.params.value));
          },
          [](GsTime& time, const Call& call) { call.result() = time.getComponent(field); }};
}
constexpr Attribute<GsTime> kTime[] = {
    component<TimeField::year>(1),       component<TimeField::month>(3),
    component<TimeField::hour>(6),       component<TimeField::minute>(7),
    component<TimeField::second>(8),     component<TimeField::dayInMonth>(10),
    component<TimeField::dayInWeek>(11),
};

constexpr Attribute<GsUniqueTime> kUniqueTime[] = {
    {12, [](GsUniqueTime& time, const Call& call) { time.setSeconds(call.date()); },
     [](GsUniqueTime& time, const Call& call) { call.answerDate(time.getSeconds()); }},
    {13,
     [](GsUniqueTime& time, const Call& call) {
       time.setSeconds(static_cast<Seconds>(call.params.value));
     },
     [](GsUniqueTime& time, const Call& call) {
       if (time.getSeconds()) call.result() = static_cast<std::int32_t>(time.getSeconds());
     }},
    {14,
     [](GsUniqueTime& time, const Call& call) {
       time.setUnit(static_cast<TimeUnit>(call.params.value));
     },
     [](GsUniqueTime& time, const Call& call) {
       call.result() = static_cast<std::int32_t>(time.getUnit());
     }},
    {15, [](GsUniqueTime& time, const Call&) { time.setToNow(); }, nullptr},
};

// Ways to tell a bound of an interval: as a time that is copied, in seconds, in seconds without
// daylight saving, as a text.
template <Bound bound>
constexpr Attribute<GsInterval> time(std::int32_t id) {
  return {id,
          [](GsInterval& interval, const Call& call) {
            interval.setTime(bound, call.get<GsTime>(call.params.value, 4).clone().get());
          },
          nullptr};
}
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
  return {id,
          [](GsInterval& interval, const Call& call) { interval.setText(bound, call.params.text); },
          nullptr};
}
template <TimeUnit unit>
constexpr Attribute<GsInterval> duration(std::int32_t id) {
  return {id,
          [](GsInterval& interval, const Call& call) {
            interval.setDuration(std::int64_t{call.params.value} * getSecondsPerUnit(unit));
          },
          nullptr};
}

constexpr Attribute<GsInterval> kInterval[] = {
    {3, [](GsInterval& interval, const Call& call) { interval.percentage = call.params.value; },
     [](GsInterval& interval, const Call& call) { call.result() = interval.percentage; }},
    {4,
     [](GsInterval& interval, const Call& call) {
       const std::int32_t type = call.params.value;
       interval.type = type == 2   ? IntervalType::nonWork
                       : type == 3 ? IntervalType::range
                                   : IntervalType::work;
     },
     [](GsInterval& interval, const Call& call) {
       call.result() = static_cast<std::int32_t>(interval.type);
     }},
    time<Bound::start>(12),
    time<Bound::end>(13),
    time<Bound::start>(1135),
    seconds<Bound::start, &GsInterval::setSeconds>(1136),
    seconds<Bound::start, &GsInterval::setStandardSeconds>(1137),
    text<Bound::start>(1138),
    time<Bound::end>(1139),
    seconds<Bound::end, &GsInterval::setSeconds>(1140),
    seconds<Bound::end, &GsInterval::setStandardSeconds>(1141),
    text<Bound::end>(1142),
    duration<TimeUnit::second>(1143),
    duration<TimeUnit::minute>(1144),
    duration<TimeUnit::hour>(1145),
    duration<TimeUnit::day>(1146),
};

}  // namespace

void useAttribute(GsCalendar& calendar, const Call& call, Access access) {
  useAttributeOf(calendar, call, access, kCalendar, kUserNumber);
}

void useAttribute(GsProfile& profile, const Call& call, Access access) {
  const ProfileKind kind = kindOf(profile);
  if (kind == ProfileKind::variable) {
    return useAttributeOf(profile, call, access, kShifts, kProfile, kUserNumber);
  }
  if (kind != ProfileKind::plain) {
    return useAttributeOf(profile, call, access, kDays, kProfile, kUserNumber);
  }
  const bool addsTime = std::ranges::count(kDays, call.params.attribute, &Attribute<GsProfile>::id);
  if (addsTime && access == Access::set) Call::refuse(4);
  useAttributeOf(profile, call, access, kProfile, kUserNumber);
}

void useAttribute(GsTime& time, const Call& call, Access access) {
  auto* const unique = dynamic_cast<GsUniqueTime*>(&time);
  if (unique) return useAttributeOf(*unique, call, access, kUniqueTime, kTime);
  useAttributeOf(time, call, access, kTime);
}

void useAttribute(GsInterval& interval, const Call& call, Access access) {
  useAttributeOf(interval, call, access, kInterval, kUserNumber);
}

}  // namespace calendar
