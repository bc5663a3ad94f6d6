/*
 * Creates calendar intervals for the command interface and serves their attributes from one table
 * of setters and getters. Both bounds share a single template, instantiated once for the start and
 * once for the end, which offers a bound as a time object, as seconds, as local seconds or as
 * text. Reading seconds, local seconds or text goes through one helper that demands a unique time,
 * so a recurrent bound can only be read as an object. Lengths are not kept here but worked out
 * from the two bounds.
 */
#include "api/commands/object_kind.h"
#include "calendar/api_objects.h"
#include "vocabulary/calendar.h"

namespace api {
namespace {

using namespace calendar;

constexpr ObjectKind kIntervalKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      // The kind argument goes unused and kindOf answers 0 throughout, because work, non-work and
      // range are told apart by an attribute.
      return make<KlInterval>(&client.system());
    },
    .includes = is<GsInterval>,
    .kindOf = [](const KlObject&) { return 0; },
};

// Whatever is neither range nor nonWork becomes work, so an unlisted kind is not refused here.
void setIntervalKind(GsInterval& interval, IntervalKind kind) {
  interval.type = kind == IntervalKind::range     ? IntervalType::range
                  : kind == IntervalKind::nonWork ? IntervalType::nonWork
                                                  : IntervalType::work;
}

// A type outside the three known ones reads as the zero value of IntervalKind.
IntervalKind intervalKind(GsInterval& interval) {
  return interval.type == IntervalType::range     ? IntervalKind::range
         : interval.type == IntervalType::nonWork ? IntervalKind::nonWork
         : interval.type == IntervalType::work    ? IntervalKind::work
                                                  : IntervalKind{};
}

// The ways to tell one bound of an interval.
template <Bound bound>
struct BoundAs {
  // The interval is handed a clone, so the bound and the caller's time stay separate objects. The
  // temporary reference keeps the clone alive until the call has returned.
  static void setTime(GsInterval& interval, GsTime* time) {
    interval.setTime(bound, time ? time->clone().get() : nullptr);
  }
  // The target must have the same class as the bound: a recurrent bound needs a recurrent target,
  // a unique one a unique target. Any mismatch is refused with wrongClass.
  static void fillTime(GsInterval& interval, GsTime& target) {
    GsTime* const time = interval.getTime(bound);
    if (const auto* const recurrent = dynamic_cast<GsRecurrentTime*>(time)) {
      return recurrent->copyTo(objectAs<GsRecurrentTime>(target, Result::wrongClass));
    }
    moment(interval).copyTo(objectAs<GsUniqueTime>(target, Result::wrongClass));
  }

  // Zero stands for "no time" and is refused before the interval is touched.
  static void setSeconds(GsInterval& interval, Seconds time) {
    if (time == 0) refuse(Result::noTime);
    interval.setSeconds(bound, time);
  }
  static Seconds seconds(GsInterval& interval) { return moment(interval).getSeconds(); }

  // The zero check in setSeconds sees the converted value, not the local one.
  static void setLocalSeconds(GsInterval& interval, Seconds local, Call& call) {
    setSeconds(interval, YcCmdSystem::of(&call.system).fromLocalSeconds(local));
  }
  static Seconds localSeconds(GsInterval& interval, Call& call) {
    return YcCmdSystem::of(&call.system).toLocalSeconds(seconds(interval));
  }

  static int setText(GsInterval& interval, std::u16string_view text) {
    if (text.empty()) return Result::badDateText;
    return interval.setText(bound, text) ? Result::ok : Result::noTime;
  }
  static KlString text(GsInterval& interval, Call& call) {
    return YcCmdSystem::of(&call.system).timeText(seconds(interval));
  }

  // The cast also yields null for a missing bound, so that is refused like a recurrent one. The
  // dereference relies on refuse not returning.
  static GsUniqueTime& moment(GsInterval& interval) {
    auto* const time = dynamic_cast<GsUniqueTime*>(interval.getTime(bound));
    if (!time) refuse(Result::wrongClass);
    return *time;
  }
};
using Start = BoundAs<Bound::start>;
using End = BoundAs<Bound::end>;

template <TimeUnit unit>
void setLength(GsInterval& interval, int count) {
  // Widening comes before the product: at 86400 seconds a day, 30000 days make 2,592,000,000,
  // which no int32_t holds.
  interval.setDuration(int64_t{count} * getSecondsPerUnit(unit));
}

// Both bounds are checked first, as only unique times have a distance. The division drops the
// remainder: 5400 seconds read as 90 minutes, 1 hour and 0 days.
template <TimeUnit unit>
int32_t lengthIn(GsInterval& interval) {
  for (const Bound bound : {Bound::start, Bound::end}) {
    if (!dynamic_cast<GsUniqueTime*>(interval.getTime(bound))) refuse(Result::wrongTimeKind);
  }
  const int64_t seconds = int64_t{interval.getEndSeconds()} - interval.getStartSeconds();
  return limited(seconds / getSecondsPerUnit(unit));
}

template <TimeUnit unit>
constexpr Attribute intervalLength(const auto& name) {
  return value<setLength<unit>, lengthIn<unit>>(name).template atLeast<0>();
}

// The time-object forms use separate attributes for writing and reading: setStart takes an object
// to clone, while start fills one that the caller supplies.
constexpr AttributeRows kIntervalRows = attributes({
    value<setIntervalKind, intervalKind>(IntervalAttr::kind),
    value<&GsInterval::percentage>(IntervalAttr::percentage),
    value<&GsInterval::userCode>(IntervalAttr::userCode),
    sets<Start::setTime>(IntervalAttr::setStart).wrongKindIs(Result::wrongClass),
    sets<End::setTime>(IntervalAttr::setEnd).wrongKindIs(Result::wrongClass),
    gets<Start::fillTime>(IntervalAttr::start).wrongKindIs(Result::wrongClass),
    gets<End::fillTime>(IntervalAttr::end).wrongKindIs(Result::wrongClass),
    value<Start::setSeconds, Start::seconds>(IntervalAttr::startSeconds),
    value<End::setSeconds, End::seconds>(IntervalAttr::endSeconds),
    value<Start::setLocalSeconds, Start::localSeconds>(IntervalAttr::startLocalSeconds),
    value<End::setLocalSeconds, End::localSeconds>(IntervalAttr::endLocalSeconds),
    value<Start::setText, Start::text>(IntervalAttr::startText),
    value<End::setText, End::text>(IntervalAttr::endText),
    intervalLength<TimeUnit::second>(IntervalAttr::seconds),
    intervalLength<TimeUnit::minute>(IntervalAttr::minutes),
    intervalLength<TimeUnit::hour>(IntervalAttr::hours),
    intervalLength<TimeUnit::day>(IntervalAttr::days),
    gets(IntervalAttr::alwaysZero, [](GsInterval&) { return 0; }),
});
constexpr Attributes kInterval{.rows = kIntervalRows};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Interval, kIntervalKind)
YC_ATTRIBUTE_FUNCTIONS(Interval, only<GsInterval, kInterval>)
