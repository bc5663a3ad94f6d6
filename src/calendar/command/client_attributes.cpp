// What callers can change in the settings of their client, and ask of them.

#include "calendar/command/attributes.h"
#include "foundation/time/date.h"

namespace calendar {
namespace {

using foundation::DaylightRule;
using foundation::KlBaseSystem;
using Setting = Attribute<KlBaseSystem>;

constexpr std::u16string_view kVersion = u"QuoSchedule 5.4 08.07.2011";

// Daylight saving is off while this lives: its own moments are told in standard time.
class StandardTime {
 public:
  // before_ is read through the reference, so daylightSaving_ has to be declared ahead of it:
  // members are initialized in the order of declaration.
  explicit StandardTime(KlBaseSystem& settings)
      : daylightSaving_(settings.clock.daylightSaving), before_(daylightSaving_) {
    daylightSaving_ = false;
  }
  // Runs also when a refusal leaves the scope, so a failed call does not leave daylight saving
  // off.
  ~StandardTime() { daylightSaving_ = before_; }
  // A copy would write the old value back a second time, perhaps over a newer one.
  StandardTime(const StandardTime&) = delete;
  StandardTime& operator=(const StandardTime&) = delete;

 private:
  bool& daylightSaving_;
  const bool before_;
};

// When daylight saving starts or ends in one year, which is that of the new date, or the one that
// the caller gives as result.
template <void (LocalClock::*setMoment)(int, Seconds), Seconds (LocalClock::*getMoment)(int) const>
constexpr Setting daylightMoment(std::int32_t id) {
  return {id,
          [](KlBaseSystem& settings, const Call& call) {
            // Has to come before the text is read and last until the moment is set, so that both
            // happen in standard time.
            const StandardTime standard(settings);
            const Seconds moment = call.date();
            // Call::date lets an empty text through as 0, but here there is no year to take from
            // it, so it is refused too.
            if (!moment) Call::refuse(GsResult::noDate);
            // The year comes from the moment itself: a date in March 2011 changes 2011 and no
            // other year.
            const int year = foundation::dateFromJulianDay(settings.clock.dayOf(moment)).year;
            (settings.clock.*setMoment)(year, moment);
          },
          [](KlBaseSystem& settings, const Call& call) {
            const StandardTime standard(settings);
            // The result is input here: the caller puts the year in it and gets the moment as
            // text.
            const int year = call.result();
            const LocalClock& clock = settings.clock;
            // The origin year and the last year are both allowed.
            if (year < clock.getOriginYear() || year > clock.getLastYear())
              Call::refuse(GsResult::outOfRange);
            call.answerDate((clock.*getMoment)(year));
          }};
}

// The field is a template argument, so the two biases share these functions. The value is stored
// as it comes, without a range.
template <std::int32_t LocalClock::*minutes>
constexpr Setting bias(std::int32_t id) {
  return {
      id,
      [](KlBaseSystem& settings, const Call& call) { settings.clock.*minutes = call.params.value; },
      [](KlBaseSystem& settings, const Call& call) { call.result() = settings.clock.*minutes; }};
}

// A part of the rule by which daylight saving starts or ends in all years.
enum class Rule { start, end };
template <Rule which, std::int16_t DaylightRule::*part>
constexpr Setting rule(std::int32_t id) {
  return {
      id,
      [](KlBaseSystem& settings, const Call& call) {
        // The clock takes both rules at once, so both are read, one part of one is replaced, and
        // both are written back. A change of the start month thus keeps the start week and the
        // whole end rule.
        DaylightRule start = settings.clock.daylightStart();
        DaylightRule end = settings.clock.daylightEnd();
        (which == Rule::start ? start : end).*part = static_cast<std::int16_t>(call.params.value);
        settings.clock.setDaylightRules(start, end);
        // Rules from the caller and those of the system's time zone do not go together, so setting
        // any part turns the latter off.
        settings.setUseSystemTimeZone(false);
      },
      [](KlBaseSystem& settings, const Call& call) {
        const LocalClock& clock = settings.clock;
        call.result() = (which == Rule::start ? clock.daylightStart() : clock.daylightEnd()).*part;
      }};
}

// The settings that useAttribute searches for a client. An entry with a null getter or setter is
// refused with unknownAttribute in that direction.
constexpr Setting kSettings[] = {
    {GsClientAttr::errorReporting,
     [](KlBaseSystem& settings, const Call& call) {
       // The two states are told as 1 and 2, not as 0 and 1: 1 reports all errors, 2 does not. The
       // getter uses the same numbers.
       settings.reportAllErrors = call.valueWithin(1, 2) == 1;
     },
     [](KlBaseSystem& settings, const Call& call) {
       call.result() = settings.reportAllErrors ? 1 : 2;
     }},
    {GsClientAttr::version, nullptr,
     [](KlBaseSystem&, const Call& call) { call.answer(kVersion); }},
    {GsClientAttr::dateFormat,
     [](KlBaseSystem& settings, const Call& call) { settings.setDateFormat(call.params.text); },
     [](KlBaseSystem& settings, const Call& call) { call.answer(settings.getDateFormatText()); }},
    {GsClientAttr::timeOrigin,
     [](KlBaseSystem& settings, const Call& call) {
       // Years from 1901 to 9999 are accepted, both included; others are refused with outOfRange
       // and the origin stays.
       settings.clock.setTimeOrigin(call.valueWithin(1901, 9999));
     },
     [](KlBaseSystem& settings, const Call& call) {
       call.result() = settings.clock.getOriginYear();
     }},
    {GsClientAttr::ignoredSetting, [](KlBaseSystem&, const Call&) {},
     nullptr},  // accepted without effect
    daylightMoment<&LocalClock::setDstStart, &LocalClock::getDaylightSavingStart>(
        GsClientAttr::daylightStart),
    daylightMoment<&LocalClock::setDstEnd, &LocalClock::getDaylightSavingEnd>(
        GsClientAttr::daylightEnd),
    {GsClientAttr::daylightSaving,
     [](KlBaseSystem& settings, const Call& call) {
       // Only 0 and 1 are accepted, while useSystemTimeZone below takes any value but 0 as on.
       settings.clock.daylightSaving = call.valueWithin(0, 1) == 1;
     },
     [](KlBaseSystem& settings, const Call& call) {
       call.result() = settings.clock.daylightSaving ? 1 : 0;
     }},
    {GsClientAttr::useSystemTimeZone,
     [](KlBaseSystem& settings, const Call& call) {
       settings.setUseSystemTimeZone(call.params.value != 0);
     },
     [](KlBaseSystem& settings, const Call& call) {
       call.result() = settings.usesSystemTimeZone() ? 1 : 0;
     }},
    bias<&LocalClock::daylightBias>(GsClientAttr::daylightBias),
    bias<&LocalClock::timeZoneBias>(GsClientAttr::timeZoneBias),
    rule<Rule::start, &DaylightRule::month>(GsClientAttr::daylightStartMonth),
    rule<Rule::start, &DaylightRule::week>(GsClientAttr::daylightStartWeek),
    rule<Rule::start, &DaylightRule::dayOfWeek>(GsClientAttr::daylightStartWeekday),
    rule<Rule::start, &DaylightRule::hour>(GsClientAttr::daylightStartHour),
    rule<Rule::start, &DaylightRule::minute>(GsClientAttr::daylightStartMinute),
    rule<Rule::end, &DaylightRule::month>(GsClientAttr::daylightEndMonth),
    rule<Rule::end, &DaylightRule::week>(GsClientAttr::daylightEndWeek),
    rule<Rule::end, &DaylightRule::dayOfWeek>(GsClientAttr::daylightEndWeekday),
    rule<Rule::end, &DaylightRule::hour>(GsClientAttr::daylightEndHour),
    rule<Rule::end, &DaylightRule::minute>(GsClientAttr::daylightEndMinute),
};

}  // namespace

// The attributes work on the settings that the client holds, not on the client object. kUserNumber
// is not among the tables, so asking a client for a user number ends with unknownAttribute.
void useAttribute(GsClient& client, const Call& call, Access access) {
  useAttributeOf(client.settings(), call, access, kSettings);
}

}  // namespace calendar
