#include "calendar/command/calendar_commands.h"

namespace calendar {
namespace {

enum class Change { add, remove };

bool isMoment(const GsTime* time) { return dynamic_cast<const GsUniqueTime*>(time) != nullptr; }

// The profile applies in a range, or everywhere.
void changeMember(GsCalendar& calendar, const Call& call, Change change) {
  const GsCommandParams& params = call.params;
  auto& profile = call.get<GsProfile>(params.value2, 4);
  if (profile.isKindOf(GsDayProfile::classId)) Call::refuse(4);
  const auto* const range = params.value ? &call.get<GsInterval>(params.value) : nullptr;
  if (change == Change::remove) return calendar.removeProfile(&profile, range);
  calendar.addProfile(&profile, range, params.attribute != 1);
  if (!range || !range->hasBothTimes()) return;
  if (!isMoment(range->getTime(Bound::start)) || !isMoment(range->getTime(Bound::end))) {
    Call::refuse(4);  // but it stays
  }
}

// The day profile applies at a recurrent time or in an interval.
void changeMember(GsDayTableProfile& profile, const Call& call, Change change) {
  const bool adds = change == Change::add;
  auto& day = call.get<GsDayProfile>(call.params.value2, 4);
  if (!adds && call.params.value == 0) return profile.removeDayProfile(&day);
  auto& qualifier = call.get<KlObject>(call.params.value);
  if (const auto* const time = dynamic_cast<GsRecurrentTime*>(&qualifier)) {
    return adds ? profile.addDayProfileTime(*time, &day)
                : profile.removeDayProfileTime(*time, &day);
  }
  const auto* const interval = dynamic_cast<GsInterval*>(&qualifier);
  if (!interval) Call::refuse(4);
  return adds ? profile.addDayProfileInterval(*interval, &day)
              : profile.removeDayProfileInterval(*interval, &day);
}

// The day or week follows the others.
void changeMember(GsVariableProfile& shifts, const Call& call, Change change) {
  auto& profile = call.get<GsProfile>(call.params.value2, 4);
  const bool fits =
      profile.isKindOf(GsDayProfile::classId) || profile.isKindOf(GsWeekProfile::classId);
  if (!fits || change == Change::remove) Call::refuse(4);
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
  Call::refuse(4);
}

// Without a calendar, times beyond the 32 bits wrap.
Seconds moveTime(const Call& call, GsCalendar& calendar, Seconds time, bool forward) {
  const std::int32_t amount = call.result();
  const TimeUnit unit = toTimeUnit(call.params.value2);
  if (!call.params.object) {
    const std::int64_t count = forward ? amount : -std::int64_t{amount};
    return addUnits(call.client.settings().clock, unit, time, count);
  }
  return forward ? calendar.addDuration(time, amount, unit)
                 : calendar.subtractDuration(time, amount, unit);
}

enum class Calculation {
  addDuration = 1,
  subtractDuration = 2,
  startOfNextWorktime = 3,
  endOfPreviousWorktime = 4,
  duration = 5,
  isWorktime = 6,
};

}  // namespace

void addMember(const Call& call) { changeMember(call, Change::add); }
void removeMember(const Call& call) { changeMember(call, Change::remove); }

void calculate(const Call& call) {
  const GsCommandParams& params = call.params;
  Ref<GsCalendar> calendar;
  if (params.object) {
    calendar = &call.get<GsCalendar>(params.object, 4);
  } else {
    calendar = make<GsCalendar>(&call.system);
    calendar->roundTimes = false;
  }
  const auto calculation = static_cast<Calculation>(params.attribute);
  if (calculation == Calculation::duration) {
    const auto& interval = call.get<GsInterval>(params.value);
    if (!isMoment(interval.getTime(Bound::start)) || !isMoment(interval.getTime(Bound::end))) {
      Call::refuse(4);
    }
    call.result() = calendar->calcDuration(interval.getEndSeconds(), interval.getStartSeconds(),
                                           toTimeUnit(params.value2));
    return;
  }
  auto& time = call.get<GsUniqueTime>(params.value, 4);
  const Seconds seconds = time.getSeconds();
  switch (calculation) {
    case Calculation::addDuration:
      return time.setSeconds(moveTime(call, *calendar, seconds, true));
    case Calculation::subtractDuration:
      return time.setSeconds(moveTime(call, *calendar, seconds, false));
    case Calculation::startOfNextWorktime:
      return time.setSeconds(calendar->getStartOfNextWorktime(seconds));
    case Calculation::endOfPreviousWorktime:
      return time.setSeconds(calendar->getEndOfPreviousWorktime(seconds));
    case Calculation::isWorktime:
      call.result() = calendar->isWorktime(seconds) ? 1 : 0;
      return;
    default:
      Call::refuse(5);
  }
}

}  // namespace calendar
