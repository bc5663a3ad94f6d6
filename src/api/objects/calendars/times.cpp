/*
 * Creates recurrent and unique calendar times and serves their attributes. Components such as
 * month or hour are written on recurrent times but read from either class, whereas seconds, texts
 * and formats belong to unique times. Setters that take a point in time treat 0 seconds as invalid
 * and leave the time as it was. Objects that are no times get an empty table that answers with
 * wrongClass, and setting an attribute runs as a query.
 */
#include "api/commands/object_kind.h"
#include "calendar/api_objects.h"
#include "engine/core/project/project.h"
#include "engine/scales/date_text.h"
#include "vocabulary/calendar.h"

namespace api {
namespace {

using namespace calendar;

// Any other kind yields null, for which kTimeKind names wrongTimeKind as the creation error.
Ref<KlObject> makeTime(YcClient& client, KlObject&, int32_t kind) {
  if (TimeKind{kind} == TimeKind::recurrent) return make<KlRecurrentTime>(&client.system());
  if (TimeKind{kind} == TimeKind::moment) return make<KlUniqueTime>(&client.system());
  return nullptr;
}

// Whatever is not recurrent counts as a moment, so callers must pass a time. Both the kind table
// and the kind attribute rely on it.
TimeKind kindOfTime(const KlObject& time) {
  return is<GsRecurrentTime>(time) ? TimeKind::recurrent : TimeKind::moment;
}

constexpr ObjectKind kTimeKind{
    .make = makeTime,
    .includes = is<GsTime>,
    .createError = Result::wrongTimeKind,
    .kindOf = [](const KlObject& time) { return static_cast<int32_t>(kindOfTime(time)); },
};

template <TimeField field>
constexpr Attribute timeComponent(const auto& name) {
  // The two lambdas take different classes on purpose: the setter needs a recurrent time, the
  // getter accepts any time. A unique time's month can thus be read but not set through this row.
  return value(
      name, [](GsRecurrentTime& time, int value) { time.setComponent(field, value); },
      [](GsTime& time) { return time.getComponent(field); });
}

YcCmdSystem& systemOfTime(KlUniqueTime& time) { return YcCmdSystem::of(time.getSystem()); }

// Serves both the seconds and the local seconds row, so one zero check covers them.
int setMoment(KlUniqueTime& time, Seconds seconds) {
  if (seconds == 0) return Result::outOfRange;
  time.setSeconds(seconds);
  return Result::ok;
}

// A result of 0 from the date format is taken as unreadable text. The check precedes setSeconds,
// so the old value survives a refusal.
void setMomentText(KlUniqueTime& time, std::u16string_view text) {
  const Seconds seconds = systemOfTime(time).base().getDateFormat()->stringToTime(text);
  if (seconds == 0) refuse(Result::badDateText);
  time.setSeconds(seconds);
}

// The format member is a template argument, so one setter serves both dateFormat and
// secondDateFormat. Empty text clears the format; other text builds a new one for the time's
// system and project.
template <Ref<KlDateFormat> KlUniqueTime::*format>
void setOwnFormat(KlUniqueTime& time, std::u16string_view text) {
  time.*format =
      text.empty() ? nullptr : make<YcDateFormat>(time.getSystem(), text, YcProject::of(time));
}

// The time's second format wins over the system's date format.
KlString shownText(KlUniqueTime& time) {
  const KlDateFormat* const format = time.secondDateFormat
                                         ? time.secondDateFormat.get()
                                         : systemOfTime(time).base().getDateFormat();
  const auto* const withDurations = dynamic_cast<const YcDateFormat*>(format);
  const YcProject* const project = YcProject::of(time);
  // The richer text needs both a YcDateFormat and a project, since the project supplies the device
  // context and the fallback reference time. If either is missing, the plain formatted time is
  // returned.
  if (!withDurations || !project) return format->formatTime(time.getSeconds());
  // The time's own reference time goes before that of the project.
  return withDurations->timeToString(
      time.getSeconds(), project->getCalendarTextDC(),
      time.referenceTime ? time.referenceTime : project->referenceTime);
}

constexpr AttributeRows kTimeRows = attributes({
    gets<kindOfTime>(TimeAttr::kind),
    gets(TimeAttr::year, [](GsTime& time) { return time.getComponent(TimeField::year); }),
    timeComponent<TimeField::month>(TimeAttr::month),
    timeComponent<TimeField::dayInMonth>(TimeAttr::dayOfMonth),
    timeComponent<TimeField::dayInWeek>(TimeAttr::weekday).in<1, 7>(),
    timeComponent<TimeField::hour>(TimeAttr::hour),
    timeComponent<TimeField::minute>(TimeAttr::minute),
    timeComponent<TimeField::second>(TimeAttr::second),

    value<setMoment, &KlUniqueTime::getSeconds>(TimeAttr::seconds),
    value(
        TimeAttr::localSeconds,
        [](KlUniqueTime& time, Seconds local) {
          // Conversion comes first, so a local value that converts to 0 returns outOfRange, even
          // if it was not 0 itself.
          return setMoment(time, systemOfTime(time).fromLocalSeconds(local));
        },
        [](KlUniqueTime& time) { return systemOfTime(time).toLocalSeconds(time.getSeconds()); }),
    sets<setMomentText>(TimeAttr::text),
    gets(TimeAttr::text,
         [](KlUniqueTime& time) {
           return systemOfTime(time).timeText(time.getSeconds(), time.dateFormat.get());
         }),
    sets<&KlUniqueTime::setToNow>(TimeAttr::setToNow),
    value<&KlUniqueTime::setUnit, &KlUniqueTime::getUnit>(TimeAttr::unit)
        .in<TimeUnit::day, TimeUnit::second>(),
    sets<setOwnFormat<&KlUniqueTime::dateFormat>>(TimeAttr::dateFormat),
    value<setOwnFormat<&KlUniqueTime::secondDateFormat>, &KlUniqueTime::getSecondFormatText>(
        TimeAttr::shownDateFormat),
    gets<shownText>(TimeAttr::shownText),
    value<&KlUniqueTime::referenceTime>(TimeAttr::referenceTime).noneIs(Result::noReferenceTime),
});
constexpr Attributes kTime{.rows = kTimeRows};

// With no rows, every attribute is unknown here, so both setting and getting end in wrongClass.
constexpr Attributes kNoTime{
    .rows = {}, .unknownSet = Result::wrongClass, .unknownGet = Result::wrongClass};

const Attributes& timeAttributes(KlObject& object) { return is<GsTime>(object) ? kTime : kNoTime; }

}  // namespace
}  // namespace api

using namespace api;

// Only the getter comes from a macro; the setter is written out below because it has to run as a
// query.
YC_LIFE_FUNCTIONS(Time, kTimeKind)
YC_GET_FUNCTION(Time, timeAttributes)

// Times only carry values to other commands: setting them is no change.
int ycSetTimeAttr(YcClientId clientId, YcHandle handle, int32_t attribute, int32_t value,
                  YcText text) {
  return query(__func__, clientId, {handle, attribute, value, text}, [&](YcClient& client) {
    KlObject& time = client.find(handle);
    // The table is picked after the look-up, since the handle may name an object of another class.
    return timeAttributes(time).access(time, Call::toSet(client.system(), attribute, value, text));
  });
}
