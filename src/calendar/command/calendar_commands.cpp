/*
 * Adds profiles to calendars and other profiles or removes them, and calculates with times.
 * addMember and removeMember share one path: changeMember finds the container by its handle and
 * hands the call to the overload for its type. calculate works with the calendar that the caller
 * names, or with one made for the call, and either writes an answer to the result or changes the
 * caller's time object in place. Arguments that do not fit end the command through Call::refuse.
 */
#include "calendar/command/calendar_commands.h"

namespace calendar {
namespace {

enum class Change { add, remove };

// False for null as well, so a missing bound is no moment.
bool isMoment(const GsTime* time) { return dynamic_cast<const GsUniqueTime*>(time) != nullptr; }

// The profile applies in a range, or everywhere.
void changeMember(GsCalendar& calendar, const Call& call, Change change) {
  const GsCommandParams& params = call.params;
  auto& profile = call.get<GsProfile>(params.value2, GsResult::wrongType);
  // Day profiles go into day table or variable profiles, not directly into a calendar.
  if (profile.isKindOf(GsDayProfile::classId)) Call::refuse(GsResult::wrongType);
  const auto* const range = params.value ? &call.get<GsInterval>(params.value) : nullptr;
  if (change == Change::remove) return calendar.removeProfile(&profile, range);
  calendar.addProfile(&profile, range, params.attribute != kGsDeferReset);
  // Only a range with both bounds is checked; one with an open bound is accepted whatever its
  // other bound is.
  if (!range || !range->hasBothTimes()) return;
  if (!isMoment(range->getTime(Bound::start)) || !isMoment(range->getTime(Bound::end))) {
    Call::refuse(GsResult::wrongType);  // but it stays
  }
}

// The day profile applies at a recurrent time or in an interval.
void changeMember(GsDayTableProfile& profile, const Call& call, Change change) {
  const bool adds = change == Change::add;
  auto& day = call.get<GsDayProfile>(call.params.value2, GsResult::wrongType);
  // Without a qualifier, removal concerns the day profile as a whole. Adding has no such form and
  // goes on to look up the handle.
  if (!adds && call.params.value == 0) return profile.removeDayProfile(&day);
  auto& qualifier = call.get<KlObject>(call.params.value);
  if (const auto* const time = dynamic_cast<GsRecurrentTime*>(&qualifier)) {
    return adds ? profile.addDayProfileTime(*time, &day)
                : profile.removeDayProfileTime(*time, &day);
  }
  const auto* const interval = dynamic_cast<GsInterval*>(&qualifier);
  if (!interval) Call::refuse(GsResult::wrongType);
  return adds ? profile.addDayProfileInterval(*interval, &day)
              : profile.removeDayProfileInterval(*interval, &day);
}

// The day or week follows the others.
void changeMember(GsVariableProfile& shifts, const Call& call, Change change) {
  auto& profile = call.get<GsProfile>(call.params.value2, GsResult::wrongType);
  const bool fits =
      profile.isKindOf(GsDayProfile::classId) || profile.isKindOf(GsWeekProfile::classId);
  // Removal is refused even for a profile that would fit, as items can only be appended here.
  if (!fits || change == Change::remove) Call::refuse(GsResult::wrongType);
  shifts.addItem(&profile);
}

void changeMember(const Call& call, Change change) {
  auto& container = call.target<KlObject>();
  if (auto* const calendar = dynamic_cast<GsCalendar*>(&container)) {
    return changeMember(*calendar, call, change);
  }
  if (auto* const profile = dynamic_cast<GsDayTableProfile*>(&container)) {
    return changeMember(*profile, call, change);
  }
  if (auto* const shifts = dynamic_cast<GsVariableProfile*>(&container)) {
    return changeMember(*shifts, call, change);
  }
  Call::refuse(GsResult::wrongType);
}

// Without a calendar, times beyond the 32 bits wrap.
Seconds moveTime(const Call& call, GsCalendar& calendar, Seconds time, bool forward) {
  // The result carries the amount in; the caller must give room for it even though the answer goes
  // into the time object.
  const std::int32_t amount = call.result();
  const TimeUnit unit = toTimeUnit(call.params.value2);
  if (!call.params.object) {
    // Widened before the sign changes, since -2147483648 has no positive counterpart in 32 bits.
    const std::int64_t count = forward ? amount : -std::int64_t{amount};
    return addUnits(call.client.settings().clock, unit, time, count);
  }
  return forward ? calendar.addDuration(time, amount, unit)
                 : calendar.subtractDuration(time, amount, unit);
}

}  // namespace

void addMember(const Call& call) { changeMember(call, Change::add); }
void removeMember(const Call& call) { changeMember(call, Change::remove); }

void calculate(const Call& call) {
  const GsCommandParams& params = call.params;
  Ref<GsCalendar> calendar;
  if (params.object) {
    calendar = &call.get<GsCalendar>(params.object, GsResult::wrongType);
  } else {
    // This calendar gets no profiles and does not round; the Ref holds it until calculate returns.
    // moveTime passes it by and counts plain units, but the other calculations do use it.
    calendar = make<GsCalendar>(&call.system);
    calendar->roundTimes = false;
  }
  const auto calculation = static_cast<GsCalculation>(params.attribute);
  if (calculation == GsCalculation::duration) {
    const auto& interval = call.get<GsInterval>(params.value);
    // Both bounds have to be moments, because a recurrent time or a missing bound gives no single
    // point to measure from.
    if (!isMoment(interval.getTime(Bound::start)) || !isMoment(interval.getTime(Bound::end))) {
      Call::refuse(GsResult::wrongType);
    }
    // The end is passed before the start.
    call.result() = calendar->calcDuration(interval.getEndSeconds(), interval.getStartSeconds(),
                                           toTimeUnit(params.value2));
    return;
  }
  // The remaining calculations need a unique time, so its handle is checked even before an unknown
  // calculation is refused.
  auto& time = call.get<GsUniqueTime>(params.value, GsResult::wrongType);
  const Seconds seconds = time.getSeconds();
  switch (calculation) {
    case GsCalculation::addDuration:
      return time.setSeconds(moveTime(call, *calendar, seconds, true));
    case GsCalculation::subtractDuration:
      return time.setSeconds(moveTime(call, *calendar, seconds, false));
    case GsCalculation::startOfNextWorktime:
      return time.setSeconds(calendar->getStartOfNextWorktime(seconds));
    case GsCalculation::endOfPreviousWorktime:
      return time.setSeconds(calendar->getEndOfPreviousWorktime(seconds));
    case GsCalculation::isWorktime:
      call.result() = calendar->isWorktime(seconds) ? 1 : 0;
      return;
    default:
      Call::refuse(GsResult::unknownAttribute);
  }
}

}  // namespace calendar
