// The attributes of a client that its base system keeps.

#include "api/objects/clients/client_attributes.h"
#include "engine/core/data/data_container.h"
#include "engine/scales/date_text.h"
#include "foundation/core/guards.h"

namespace api {
namespace {

// The rows work on the base system, but calendar texts and the time mode are kept by the command
// system that owns it.
YcCmdSystem& commandSystemOf(KlBaseSystem& base) { return YcCmdSystem::of(base.owner()); }

// Looks for a known format before making one, so setting the same text repeatedly does not pile up
// formats. The flag is part of the search: one text used both for parsing and for showing is asked
// for as two separate formats.
KlDateFormat* sharedDateFormat(KlBaseSystem& base, std::u16string_view text, bool isParseFormat) {
  if (KlDateFormat* const known = base.findFormat(YcDateFormat::classId, text, isParseFormat)) {
    return known;
  }
  const Ref<YcDateFormat> format =
      make<YcDateFormat>(base.owner(), text, base.owner(), isParseFormat);
  // The local reference ends with this function, so the plain pointer returned below relies on the
  // registration to keep the format alive.
  base.registerFormat(format.get());
  return format.get();
}

void setDateFormat(KlBaseSystem& base, std::u16string_view text) {
  base.setDateFormat(sharedDateFormat(base, text, true));
}

void setShownDateFormat(KlBaseSystem& base, std::u16string_view text) {
  base.setStandardDateFormat(sharedDateFormat(base, text, false));
}

// The default texts follow the language, but only as long as the client has not put its own in
// their place; those survive a change of language.
void setLanguage(KlBaseSystem& base, int language) {
  base.setLanguage(language);
  if (base.calendarTextsReplaced) return;
  fillDefaultDateTexts(commandSystemOf(base).calendarTexts(), base.language());
}

// Null drops the client's texts and fills in the defaults of the current language. Clearing the
// flag also lets setLanguage change the texts again.
void setCalendarTexts(KlBaseSystem& base, YcStoredDC* replacement) {
  YcStoredDC& texts = commandSystemOf(base).calendarTexts();
  base.calendarTextsReplaced = replacement != nullptr;
  if (!replacement) return fillDefaultDateTexts(texts, base.language());
  for (int i = 0; i < DateTextEntry::count; ++i) {
    // Entries of kind none leave the present text standing, so a replacement may be partial: one
    // with only entry 3 filled changes only entry 3. Texts from an earlier replacement stay too,
    // as nothing is refilled in between.
    if (replacement->getEntryKind(i) != EntryKind::none) texts.copyEntry(i, *replacement, i);
  }
}

void readCalendarTexts(KlBaseSystem& base, YcStoredDC& target) {
  const YcStoredDC& texts = commandSystemOf(base).calendarTexts();
  // The bound is inclusive, so hour is the last entry copied.
  for (int i = 0; i <= DateTextEntry::hour; ++i) target.copyEntry(i, texts, i);
}

// The moments at which daylight saving starts and ends are told without it.
template <void (LocalClock::*setMoment)(int, Seconds)>
void setDaylightMoment(KlBaseSystem& base, Call& call) {
  // Has to stand before call.time(), so that the text is turned into a moment with daylight saving
  // off. This is why the function takes the whole Call: a finished Seconds argument would have
  // been converted before the guard existed.
  const Restore standardTime(base.clock.daylightSaving, false);
  // The year is derived from the moment itself, so one in March 2024 is set for 2024.
  const Seconds moment = call.time();
  (base.clock.*setMoment)(dateFromJulianDay(base.clock.dayOf(moment)).year, moment);
}

template <Seconds (LocalClock::*getMoment)(int) const>
KlString daylightMoment(KlBaseSystem& base, int year) {
  // Both the origin year and the last year are allowed; outside them the clock is not asked.
  if (year < base.clock.getOriginYear() || year > base.clock.getLastYear()) refuse(Result::noTime);
  const Seconds moment = (base.clock.*getMoment)(year);
  // Comes after the moment is fetched, so the getter still sees the client's own setting and only
  // the formatting runs without daylight saving. The text is complete before the guard puts the
  // old value back.
  const Restore standardTime(base.clock.daylightSaving, false);
  return base.getDateFormat()->formatTime(moment);
}

// The position in this list is the part number that callers use: 0 is the month, 3 the hour, 4 the
// minute. Reordering would change the meaning of the attributes. The index is used without a check
// here, so the attribute's range must not exceed these five.
constexpr int16_t DaylightRule::*kRuleParts[] = {&DaylightRule::month, &DaylightRule::week,
                                                 &DaylightRule::dayOfWeek, &DaylightRule::hour,
                                                 &DaylightRule::minute};
enum class Change { start, end };

// The clock takes both rules together, so both are read, one part is replaced, and the other nine
// are handed back as they were.
template <Change change>
void setRulePart(KlBaseSystem& base, RangeIndex part, int16_t value) {
  DaylightRule start = base.clock.daylightStart();
  DaylightRule end = base.clock.daylightEnd();
  (change == Change::start ? start : end).*kRuleParts[part.value] = value;
  // Rules of one's own replace those of the system time zone. The rules are read before this
  // switch and written after it, so the ones in force until now supply the parts that are not
  // being set.
  base.setUseSystemTimeZone(false);
  base.clock.setDaylightRules(start, end);
}

template <Change change>
int rulePart(KlBaseSystem& base, RangeIndex part) {
  const LocalClock& clock = base.clock;
  return (change == Change::start ? clock.daylightStart() : clock.daylightEnd()).*
         kRuleParts[part.value];
}

// The path goes on from the clock: weeks followed by firstWeekday reaches
// base.clock.weeks.firstWeekday.
template <auto... path>
constexpr Attribute ofClock(const auto& name) {
  return member<&KlBaseSystem::clock, path...>(name);
}

// Limits stand at the rows, and the setters rely on them: the origin year may be 1901 to 9999 with
// both ends included, and setLanguage does not check its number itself. The daylight moments have
// separate rows for setting and getting under different attributes, since one takes a time and the
// other a year.
constexpr AttributeRows kClientBaseRows = attributes({
    value<&KlBaseSystem::interfaceVersion>(ClientAttr::interfaceVersion),
    value<&KlBaseSystem::setErrorCallback, &KlBaseSystem::getErrorCallback>(
        ClientAttr::errorHandler),
    value<&KlBaseSystem::reportAllErrors>(ClientAttr::reportsAllErrors).onOff(),
    value<&KlBaseSystem::archiveMode>(ClientAttr::fileFormat)
        .in<FileFormat::text, FileFormat::compressedBinary>(),

    member<commandSystemOf, &YcCmdSystem::timeMode>(ClientAttr::timeMode)
        .oneOf<TimeMode::text, TimeMode::seconds, TimeMode::object>(),
    value(
        ClientAttr::originYear,
        [](KlBaseSystem& base, int year) { base.clock.setTimeOrigin(year); },
        [](KlBaseSystem& base) { return base.clock.getOriginYear(); })
        .in<1901, 9999>(),
    value<setDateFormat, &KlBaseSystem::getDateFormatText>(ClientAttr::dateFormat),
    value<&KlBaseSystem::setDateFormatMode, &KlBaseSystem::getDateFormatMode>(
        ClientAttr::dateFormatMode)
        .in<DateFormatMode::dateAndTime, DateFormatMode::yearFirst>(),
    value<setShownDateFormat, &KlBaseSystem::getStandardDateFormatText>(
        ClientAttr::shownDateFormat),
    value<&KlBaseSystem::setVariableParsing, &KlBaseSystem::getVariableParsing>(
        ClientAttr::variableDateParsing)
        .onOff(),
    value<setLanguage, &KlBaseSystem::language>(ClientAttr::language)
        .oneOf<DateLanguage::english, DateLanguage::german>(),
    sets<setCalendarTexts>(ClientAttr::setCalendarTexts),
    gets<readCalendarTexts>(ClientAttr::calendarTexts),
    ofClock<&LocalClock::weeks, &WeekRule::firstWeekday>(ClientAttr::firstDayOfWeek).in<1, 7>(),
    ofClock<&LocalClock::weeks, &WeekRule::rule>(ClientAttr::firstWeek)
        .in<FirstWeek::withFirstDay, FirstWeek::withFourDays>(),
    sets(ClientAttr::numberFormat,
         [](KlBaseSystem& base, std::u16string_view text) { base.setDoubleFormat(text); }),
    gets<&KlBaseSystem::getDoubleFormatText>(ClientAttr::numberFormat),
    sets(ClientAttr::shownNumberFormat,
         [](KlBaseSystem& base, std::u16string_view text) { base.setStandardDoubleFormat(text); }),
    gets<&KlBaseSystem::getStandardDoubleFormatText>(ClientAttr::shownNumberFormat),

    ofClock<&LocalClock::daylightSaving>(ClientAttr::daylightSaving).onOff(),
    value<&KlBaseSystem::setUseSystemTimeZone, &KlBaseSystem::usesSystemTimeZone>(
        ClientAttr::usesSystemTimeZone),
    ofClock<&LocalClock::daylightBias>(ClientAttr::daylightBias),
    ofClock<&LocalClock::timeZoneBias>(ClientAttr::timeZoneBias),
    value<setRulePart<Change::start>, rulePart<Change::start>>(ClientAttr::daylightStartRule),
    value<setRulePart<Change::end>, rulePart<Change::end>>(ClientAttr::daylightEndRule),
    sets<setDaylightMoment<&LocalClock::setDstStart>>(ClientAttr::setDaylightStart),
    sets<setDaylightMoment<&LocalClock::setDstEnd>>(ClientAttr::setDaylightEnd),
    gets<daylightMoment<&LocalClock::getDaylightSavingStart>>(ClientAttr::daylightStart),
    gets<daylightMoment<&LocalClock::getDaylightSavingEnd>>(ClientAttr::daylightEnd),
});

}  // namespace

// Has no base, so the search through a client's attributes ends here. A constexpr object would be
// local to its source file; the extern declaration in the included header is what lets the
// graphics table point to it.
constexpr Attributes kClientBaseAttributes{.rows = kClientBaseRows,
                                           .before = toService<KlBaseSystem>};

}  // namespace api
