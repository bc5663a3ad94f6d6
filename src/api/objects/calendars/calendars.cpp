// Calendars and their profiles.

#include "api/commands/object_kind.h"
#include "calendar/api_objects.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "vocabulary/calendar.h"

namespace api {
namespace {

using namespace calendar;

// Any kind other than merge gives a plain calendar; no value is refused here.
Ref<KlObject> makeCalendar(YcClient& client, KlObject&, int32_t kind) {
  if (CalendarKind{kind} == CalendarKind::merge) return make<KlMergeCalendar>(&client.system());
  return make<KlCalendar>(&client.system());
}

// Takes the calendar out of the merge calendars in its owner's table before deleting it, since
// they would otherwise go on referring to it. Each of them is asked, whether or not it has this
// member. Without a table manager there is no table to search and deletion follows at once.
void deleteCalendar(KlObject& object) {
  if (KlTableManager* const owner = objectAs<KlRObj>(object).getTableManager()) {
    for (const Ref<KlObject>& other : owner->getTable(KlCalendar::classId).table->objects()) {
      if (auto* const merged = dynamic_cast<GsMergeCalendar*>(other.get())) {
        merged->removeCalendar(&objectAs<GsCalendar>(object));
      }
    }
  }
  deleteFromOwner(object);
}

constexpr ObjectKind kCalendarKind{
    .make = makeCalendar, .includes = is<GsCalendar>, .remove = deleteCalendar};

// Returns null for a number that matches no kind. A new kind needs a case here and a test in
// kindOfProfile().
Ref<KlObject> makeProfile(YcClient& client, KlObject&, int32_t kind) {
  switch (ProfileKind{kind}) {
    case ProfileKind::plain:
      return make<KlProfile>(&client.system());
    case ProfileKind::year:
      return make<KlYearProfile>(&client.system());
    case ProfileKind::week:
      return make<KlWeekProfile>(&client.system());
    case ProfileKind::day:
      return make<KlDayProfile>(&client.system());
    case ProfileKind::variable:
      return make<KlVariableProfile>(&client.system());
  }
  return nullptr;
}

// The kind is not stored but found from the class; whatever matches none of the four classes
// counts as plain.
ProfileKind kindOfProfile(const KlObject& profile) {
  return is<GsYearProfile>(profile)       ? ProfileKind::year
         : is<GsWeekProfile>(profile)     ? ProfileKind::week
         : is<GsDayProfile>(profile)      ? ProfileKind::day
         : is<GsVariableProfile>(profile) ? ProfileKind::variable
                                          : ProfileKind::plain;
}

constexpr ObjectKind kProfileKind{
    .make = makeProfile,
    .includes = is<GsProfile>,
    .createError = Result::unknownProfileKind,
    .kindOf = [](const KlObject& profile) { return static_cast<int32_t>(kindOfProfile(profile)); },
};

// Layers may begin and end with work.
void afterWorkTimeChange(Call& call, uint32_t) {
  // Goes through every chart of the system, because a calendar or profile does not tell here which
  // charts depend on it.
  for (YcChart* chart : YcChartSystem::of(&call.system).getCharts()) chart->followSnapTargets();
}

using WorkTime = GsCalendarAndProfileBase;

// Shared by calendars and profiles, whose own tables name kWorkTime as their base.
constexpr AttributeRows kWorkTimeRows = attributes({
    sets<&WorkTime::addNonWorkInterval>(WorkTimeAttr::addNonWorkInterval)
        .wrongKindIs(Result::wrongClass),
    sets<&WorkTime::addWorkInterval>(WorkTimeAttr::addWorkInterval).wrongKindIs(Result::wrongClass),
    sets(WorkTimeAttr::upkeep,
         [](WorkTime& times, CalendarUpkeep upkeep) {
           // The row admits just two values, so anything that is not clear means recompute.
           upkeep == CalendarUpkeep::clear ? times.clear() : times.resetIntervals();
         })
        .oneOf<CalendarUpkeep::recompute, CalendarUpkeep::clear>(),
});
constexpr Attributes kWorkTime{.rows = kWorkTimeRows, .after = afterWorkTimeChange};

// Adapts a method that takes seconds to a row that is given a time object. The method is a
// template argument, so each one yields its own function for the table.
template <void (GsCalendar::*add)(Seconds)>
void addDay(GsCalendar& calendar, GsUniqueTime& time) {
  (calendar.*add)(time.getSeconds());
}

// Keeps merge calendars free of circles: a calendar cannot join itself, and if A already includes
// B, adding A to B is refused with outOfRange. The test must come before addCalendar(), as nothing
// is undone afterwards.
int addMember(GsMergeCalendar& merged, GsCalendar& member) {
  const auto* const memberMerges = dynamic_cast<GsMergeCalendar*>(&member);
  if (&member == &merged || (memberMerges && memberMerges->includes(&merged))) {
    return Result::outOfRange;
  }
  merged.addCalendar(&member);
  return Result::ok;
}

// The parameter type of a row's function also says which calendars it is for: members and the
// merge mode need a GsMergeCalendar, the others any GsCalendar. The lengths of a work day, hour
// and minute start at 1, so zero is refused, and end at the length of the real unit, such as 60
// seconds for a minute.
constexpr AttributeRows kCalendarRows = attributes({
    gets(CalendarAttr::kind,
         [](GsCalendar& calendar) {
           return is<GsMergeCalendar>(calendar) ? CalendarKind::merge : CalendarKind::plain;
         }),
    gets<&GsCalendar::getFirstProfile>(CalendarAttr::firstProfile),
    gets<&GsCalendar::getNextProfile>(CalendarAttr::nextProfile),
    value<&GsCalendar::exclusiveRanges>(CalendarAttr::exclusiveRanges).onOff(),
    sets<addDay<&GsCalendar::addNonWorkDay>>(CalendarAttr::addNonWorkDay)
        .wrongKindIs(Result::wrongClass),
    sets<addDay<&GsCalendar::addWorkDay>>(CalendarAttr::addWorkDay).wrongKindIs(Result::wrongClass),

    value<&GsCalendar::roundTimes>(CalendarAttr::roundsTimes).onOff(),
    value<&GsCalendar::durationMode>(CalendarAttr::durationMode).onOff(),
    value<&GsCalendar::workDaySeconds>(CalendarAttr::workDaySeconds).in<1, kDay>(),
    value<&GsCalendar::workHourSeconds>(CalendarAttr::workHourSeconds).in<1, kHour>(),
    value<&GsCalendar::workMinuteSeconds>(CalendarAttr::workMinuteSeconds).in<1, 60>(),

    sets<addMember>(CalendarAttr::addMember).wrongKindIs(Result::wrongClass),
    sets(CalendarAttr::removeMember,
         [](GsMergeCalendar& merged, GsCalendar& member) { merged.removeCalendar(&member); })
        .wrongKindIs(Result::wrongClass),
    value<&GsMergeCalendar::setMergeMode, &GsMergeCalendar::getMergeMode>(CalendarAttr::mergeMode)
        .map<MergeMode::everyMember, GsMergeCalendar::Mode::everyMember, MergeMode::anyMember,
             GsMergeCalendar::Mode::anyMember>(),
});
constexpr Attributes kCalendar{
    .rows = kCalendarRows, .base = &kWorkTime, .after = afterWorkTimeChange};

// The interval type is a template argument so that one function serves both rows. Variable
// profiles are turned away before the handle is looked up, so for them even a bad handle gives
// unknownAttribute.
template <IntervalType type>
int addRecurrentTime(GsProfile& profile, Call& call) {
  if (is<GsVariableProfile>(profile)) return Result::unknownAttribute;
  profile.addWorkOrNonWorkTime(find<GsRecurrentTime>(call.system, call.value, Result::wrongClass),
                               type);
  return Result::ok;
}

// Kept apart because both profile tables need it; a plain profile must still be able to tell its
// kind.
constexpr Attribute kProfileKindRow = gets<kindOfProfile>(ProfileAttr::kind);

constexpr AttributeRows kProfileRows = attributes({
    kProfileKindRow,
    sets<addRecurrentTime<IntervalType::nonWork>>(ProfileAttr::addNonWorkTime),
    sets<addRecurrentTime<IntervalType::work>>(ProfileAttr::addWorkTime),
    value<&GsVariableProfile::compensatesDaylightSaving>(ProfileAttr::compensatesDaylightSaving)
        .onOff(),
});
constexpr Attributes kProfile{.rows = kProfileRows, .base = &kWorkTime};

// A plain profile is all non-work time, whatever it is told.
constexpr AttributeRows kPlainProfileRows = attributes({kProfileKindRow});
// Has no base, so even the work time attributes count as unknown here, and setting them succeeds
// without effect.
constexpr Attributes kPlainProfile{.rows = kPlainProfileRows, .unknownSet = Result::ok};

// Picks the table for each object by its kind, so the two tables need no tests for plain profiles.
const Attributes& profileAttributes(KlObject& profile) {
  const bool isPlain = kindOfProfile(objectAs<GsProfile>(profile)) == ProfileKind::plain;
  return isPlain ? kPlainProfile : kProfile;
}

// A profile, and the days or the range for which it is given to another profile or a calendar.
struct Assignment {
  GsProfile& profile;
  // Optional. May be an interval or a recurrent time; range() and day() sort out which.
  KlObject* when;

  // Null only if nothing was given. An object that is not an interval is refused with wrongClass,
  // so callers that also accept recurrent times must try day() first.
  const GsInterval* range() const {
    return when ? &objectAs<GsInterval>(*when, Result::wrongClass) : nullptr;
  }
  // The next three check what each kind of target accepts: a calendar takes any profile but a day
  // profile, a variable profile takes day or week profiles as shifts, and a day table takes day
  // profiles only.
  GsProfile* forCalendar() const {
    if (is<GsDayProfile>(profile)) refuse(Result::wrongClass);
    return &profile;
  }
  GsProfile* asShift() const {
    if (!is<GsDayProfile, GsWeekProfile>(profile)) refuse(Result::wrongClass);
    return &profile;
  }
  GsDayProfile* asDay() const { return &objectAs<GsDayProfile>(profile, Result::wrongClass); }
  // Null both when nothing was given and when it is something other than a recurrent time, so it
  // does not refuse.
  const GsRecurrentTime* day() const { return dynamic_cast<GsRecurrentTime*>(when); }
};

// The class of the profile, the mode and the class of the range are all checked before the
// calendar is changed. Only the test for unique times comes after the insertion.
void addToCalendar(GsCalendar& calendar, ProfileInsertion mode, const Assignment& assignment) {
  GsProfile* const profile = assignment.forCalendar();
  if (mode != ProfileInsertion::atOnce && mode != ProfileInsertion::deferred) {
    refuse(Result::unknownAttribute);
  }
  const GsInterval* range = assignment.range();
  // An interval that lacks one of its times is treated as if none had been given.
  if (range && !range->hasBothTimes()) range = nullptr;
  calendar.addProfile(profile, range, mode == ProfileInsertion::atOnce);
  if (range && !(is<GsUniqueTime>(*range->getTime(Bound::start)) &&
                 is<GsUniqueTime>(*range->getTime(Bound::end)))) {
    refuse(Result::wrongClass);  // but the profile stays
  }
}

// The target decides what the assignment means: a calendar takes a profile with an optional range,
// a variable profile appends a shift and ignores the days, and a day table needs to know the days.
// The mode matters for calendars only.
void addProfile(KlObject& target, ProfileInsertion mode, const Assignment& assignment) {
  if (auto* const calendar = dynamic_cast<GsCalendar*>(&target)) {
    return addToCalendar(*calendar, mode, assignment);
  }
  if (auto* const shifts = dynamic_cast<GsVariableProfile*>(&target)) {
    return shifts->addItem(assignment.asShift());
  }
  GsDayTableProfile& days = objectAs<GsDayTableProfile>(target, Result::wrongClass);
  GsDayProfile* const profile = assignment.asDay();
  // A recurrent time is tried first because range() would refuse it. With neither days nor range,
  // a day table is left as it was, though the profile's class has been checked.
  if (assignment.day()) return days.addDayProfileTime(*assignment.day(), profile);
  if (assignment.when) days.addDayProfileInterval(*assignment.range(), profile);
}

// Tests the targets in the same order as addProfile() and applies the same class checks, so a
// profile that could not be added is refused here too.
void removeProfile(KlObject& target, const Assignment& assignment) {
  if (auto* const calendar = dynamic_cast<GsCalendar*>(&target)) {
    return calendar->removeProfile(assignment.forCalendar(), assignment.range());
  }
  if (auto* const shifts = dynamic_cast<GsVariableProfile*>(&target)) {
    return shifts->removeItem(assignment.asShift());
  }
  GsDayTableProfile& days = objectAs<GsDayTableProfile>(target, Result::wrongClass);
  GsDayProfile* const profile = assignment.asDay();
  if (assignment.day()) return days.removeDayProfileTime(*assignment.day(), profile);
  if (assignment.when) return days.removeDayProfileInterval(*assignment.range(), profile);
  // With no days given, the profile is removed without naming any, whereas the two cases above
  // remove it for the given days or range.
  days.removeDayProfile(profile);
}

// The cast is made only for its check, which turns away objects that are neither calendar nor
// profile; its result is dropped and the object itself returned.
KlObject& calendarOrProfile(YcClient& client, Handle handle) {
  KlObject& object = client.find(handle);
  return objectAs<WorkTime>(object), object;
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Calendar, kCalendarKind)
YC_ATTRIBUTE_FUNCTIONS(Calendar, only<GsCalendar, kCalendar>)
YC_LIFE_FUNCTIONS(Profile, kProfileKind)
YC_ATTRIBUTE_FUNCTIONS(Profile, profileAttributes)

int ycAddProfile(YcClientId clientId, YcHandle target, int32_t mode, YcHandle when,
                 YcHandle profile) {
  return command(__func__, clientId, {target, mode, when, profile}, [&](YcClient& client) {
    // The profile must exist, while the days or range may be left out and then arrive as null in
    // the assignment.
    addProfile(calendarOrProfile(client, target), ProfileInsertion{mode},
               {client.find<GsProfile>(profile), client.findOrNull(when)});
  });
}

int ycRemoveProfile(YcClientId clientId, YcHandle target, int32_t mode, YcHandle when,
                    YcHandle profile) {
  return command(__func__, clientId, {target, mode, when, profile}, [&](YcClient& client) {
    removeProfile(calendarOrProfile(client, target),
                  {client.find<GsProfile>(profile), client.findOrNull(when)});
  });
}
