/*
 * Sets up a time ribbon by its kind, turns times into label texts, and copies, stores and loads
 * ribbons. A label's text starts in getMajorTickString, which takes the tick's number if the
 * ribbon numbers, else asks the date format, else getPlainText. The namesXxx questions send sample
 * dates down that same path and compare the results, so they follow whatever format is set.
 * Loading and storing share fields, where the order of the calls is the layout of the archive.
 */
#include "engine/scales/ribbons/time_ribbon.h"

#include <algorithm>
#include <string>

#include "engine/core/handles.h"
#include "engine/core/project/stored_forms.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/archived_fields.h"
#include "foundation/core/format_number.h"

namespace engine {
namespace {

constexpr int32_t kFlatHeight = 370;  // of ribbons without short ticks

std::string twoDigits(int value) { return formatNumber("%02d", int64_t{value}); }

KlString joined(KlString text, const std::string& rest) {
  text.append(KlString(rest));
  return text;
}

// A fiscal year bears the number of the year in which it ends, and begins with its first quarter.
// Its months keep their names.
Seconds toFiscalYear(Seconds time, Seconds yearStart, const LocalClock& clock) {
  // With a year that starts in April, firstMonth is 4 and the shift (13 - 4) % 12 = 9 months:
  // April 1995 becomes January 1996, and March 1996 becomes December 1996, so both read as 1996. A
  // start in January shifts by 0.
  const int firstMonth = dateFromJulianDay(clock.dayOf(yearStart)).month;
  const DayNumber month = truncateToStartOf(clock.dayOf(time), TimeUnit::month, clock.weeks);
  return clock.startOfDay(addUnits(month, TimeUnit::month, (13 - firstMonth) % 12));
}

}  // namespace

int32_t TimeStrip::xOf(Seconds time) const {
  // std::clamp needs shown.from <= shown.to.
  return band.timeToWorld(std::clamp(time, shown.from, shown.to), YcTimeBand::Outside::tolerated).x;
}

Seconds TimeStrip::skipHiddenTime(Seconds time) const {
  // A time at or past the end comes back unchanged. An earlier one is first raised to the shown
  // start, and shown.to stands for "no working time follows".
  if (time >= shown.to) return time;
  return section.skipNonWorkForward(std::max(time, shown.from)).value_or(shown.to);
}

YcTimeRibbon::YcTimeRibbon(RibbonKind ribbonKind, KlSystem* system) : YcRibbon(ribbonKind, system) {
  construct();
}

void YcTimeRibbon::construct() {
  const auto withFullLines = [this](RibbonTextFormat format) {
    majorInterval = 1;
    textFormat = format;
    setHeight(kFlatHeight, true);
  };
  const auto withTicks = [this](int32_t major, int32_t minor) {
    majorInterval = major;
    minorInterval = minor;
    setTextPosition(UnitSeparation::ticks);
  };
  switch (kind) {
    case RibbonKind::year:
    case RibbonKind::quarter:
      // Handing the format back to itself leaves it as it was; only interval and height change.
      return withFullLines(textFormat);
    case RibbonKind::month:
      return withFullLines(RibbonTextFormat::monthName);
    case RibbonKind::week:
      textFit = RibbonTextFit::leftOutForWeeks;
      return withFullLines(RibbonTextFormat::weekNumber);
    case RibbonKind::day:
      textFormat = RibbonTextFormat::dayNumber;
      return withTicks(7, 1);
    case RibbonKind::hour:
      return withTicks(1, 1);
    case RibbonKind::minute:
    case RibbonKind::second:
      return withTicks(15, 5);
    case RibbonKind::shift:
      alignment = TickTextAlignment::center;
      return;
    case RibbonKind::calendar:
      return setHeight(150, true);
    case RibbonKind::annotation:
      // drawAnnotations takes the index modulo this, so it must not be 0. With 1 each annotation
      // is major and gets its text.
      majorInterval = 1;
      setTickPosition(TickSide::above);
      return;
    // Not an error: for such a ribbon fields() reads the kind from the archive.
    case RibbonKind::unknown:
      return;
    default:
      traceUnknownKind("YcTimeRibbon::construct");
  }
}

// Texts

KlString YcTimeRibbon::getMajorTickString(const Tick& tick) const {
  if (numbering != Numbering::none) return KlString(std::to_string(tick.number));
  const LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  if (!dateFormat) return getPlainText(tick.time);
  // A format that names months must see the true time, or April would read as January in a fiscal
  // year that starts in April.
  const bool isFiscal =
      kind == RibbonKind::month && referenceTime != 0 && !dateFormat->names(DateField::month);
  const Seconds shownAs = isFiscal ? toFiscalYear(tick.time, referenceTime, clock) : tick.time;
  return dateFormat->timeToString(tick.time, texts.get(), referenceTime, shownAs);
}

// Day 28 exists in each month and falls on a Wednesday in September 2005, December 2005 and
// September 2011, so samples differ by month or year alone.
KlString YcTimeRibbon::getSample(int month, int year) const {
  constexpr int day = 28;
  const LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  const Seconds time = clock.secondsAt(julianDayFromDate(month, day, year));
  return getMajorTickString({time, time, 0, Tick::labelled});
}

// All samples that are compared are Wednesdays, since labels may name the day of the week.
bool YcTimeRibbon::namesYears() const { return getSample(9, 2005) != getSample(9, 2011); }

bool YcTimeRibbon::namesMonthsOfYears() const {
  return kind == RibbonKind::month && dateFormat && namesYears();
}

bool YcTimeRibbon::namesDaysOfYears() const {
  return kind == RibbonKind::day && dateFormat && namesYears();
}

bool YcTimeRibbon::namesTimesOfDays() const {
  return (kind == RibbonKind::hour || kind == RibbonKind::minute) && dateFormat && !namesYears();
}

bool YcTimeRibbon::namesDaysOfMonths() const {
  const bool ofDays = kind == RibbonKind::week || kind == RibbonKind::day;
  // Equal texts for 28 September and 28 December mean that the month is not shown: "28" passes,
  // "28.09." does not.
  return ofDays && dateFormat && getSample(9, 2005) == getSample(12, 2005);
}

KlString YcTimeRibbon::getPlainText(Seconds time) const {
  const KlBaseSystem& settings = KlBaseSystem::of(getSystem());
  const LocalClock& clock = settings.clock;
  const bool english = settings.language() == Language::english;
  const DayNumber day = clock.dayOf(time);
  const MonthDayYear date = dateFromJulianDay(day);
  // The client's own text wins, and an empty entry counts as none.
  const auto ownTextOr = [this](int entry, const KlString& usual) {
    const KlString own = getText(entry);
    return own.isEmpty() ? usual : own;
  };

  switch (kind) {
    case RibbonKind::year:
      return KlString(std::to_string(date.year));
    case RibbonKind::quarter: {
      const int quarter = quarterOf(date.month);
      return ownTextOr(DateTextEntry::quarter(quarter), KlString(std::to_string(quarter)));
    }
    case RibbonKind::month: {
      // Only the built-in name is cut to three letters; a text of the client's own stays whole.
      const KlString name = getMonthName(date.month, settings.language()).substr(0, 3);
      const bool withYear = textFormat == RibbonTextFormat::monthAndYear;
      // August 1994 gives "Aug'94", and 2005 gives "'05".
      return joined(ownTextOr(DateTextEntry::month(date.month), name),
                    withYear ? "'" + twoDigits(date.year % 100) : "");
    }
    case RibbonKind::week: {
      const bool withWord = textFormat == RibbonTextFormat::weekTextAndNumber;
      const char* const word = !withWord ? "" : english ? "CW " : "KW ";
      // The client's own word precedes the number in both week formats, while the built-in one
      // needs weekTextAndNumber.
      return joined(ownTextOr(DateTextEntry::week, word), twoDigits(clock.weeks.weekNumber(day)));
    }
    case RibbonKind::day:
      if (textFormat == RibbonTextFormat::weekdayLetter) {
        const KlString name = getDayName(dayOfWeek(day), settings.language());
        // Unlike with months, the client's own text is cut as well, to its first letter.
        return ownTextOr(DateTextEntry::weekday(dayOfWeek(day)), name).left(1);
      }
      if (textFormat != RibbonTextFormat::fullDate) return KlString(twoDigits(date.day));
      // 9 December 1999 reads "12.09.1999" in English and "09.12.1999" otherwise.
      return KlString(twoDigits(english ? date.month : date.day) + "." +
                      twoDigits(english ? date.day : date.month) + "." + std::to_string(date.year));
    case RibbonKind::hour:
      return KlString(twoDigits(clock.getHour(time)));
    case RibbonKind::minute:
      // With the prefix, quarter hours read "08:00", "15", "30", "45".
      if (hourPrefix && clock.getMinute(time) == 0) {
        return KlString(twoDigits(clock.getHour(time)) + ":00");
      }
      return KlString(twoDigits(clock.getMinute(time)));
    case RibbonKind::second:
      return KlString(twoDigits(static_cast<int>(clock.getLocalSeconds(time) % 60)));
    default:
      traceUnknownKind("YcTimeRibbon::getMajorTickString");
      return {};
  }
}

// Empty where its own texts may be of any length.
KlString YcTimeRibbon::getWidestText() const {
  if (kind == RibbonKind::year && !dateFormat) return u"1994";
  if (!countsUnits() || (kind <= RibbonKind::month && texts)) return {};
  if (kind == RibbonKind::quarter && !dateFormat) return u"X";
  if (dateFormat) {
    const LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
    // The last second of 28 December gives day, month, hour, minute and second two digits each.
    return dateFormat->timeToString(clock.secondsAt(julianDayFromDate(12, 28, 2005), 23, 59, 59),
                                    texts.get());
  }
  switch (kind) {
    case RibbonKind::month:
      return textFormat == RibbonTextFormat::monthAndYear ? u"Aug '94" : u"Aug";
    case RibbonKind::week:
      // Checked before the format, since getPlainText shows this word in both week formats.
      if (!getText(DateTextEntry::week).isEmpty())
        return joined(getText(DateTextEntry::week), "XX");
      return textFormat == RibbonTextFormat::weekTextAndNumber ? u"CW 52" : u"52";
    case RibbonKind::day:
      if (textFormat == RibbonTextFormat::weekdayLetter) return u"M";
      return textFormat == RibbonTextFormat::fullDate ? u"09.12.1999" : u"28";
    default:
      return kind == RibbonKind::minute && hourPrefix ? u"00:00" : u"00";
  }
}

// Copies and files

void YcTimeRibbon::copyTo(YcRibbon& target) const {
  YcRibbon::copyTo(target);
  auto* const ribbon = dynamic_cast<YcTimeRibbon*>(&target);
  if (!ribbon) return;
  // Assigns just the settings part, including its references; the title lies outside it and
  // follows separately.
  static_cast<TimeRibbonSettings&>(*ribbon) = *this;
  ribbon->title = title;
  // Under another table manager the target gets a format of its own, built from the same text,
  // instead of sharing this one.
  if (dateFormat && ribbon->getTableManager() != getTableManager()) {
    ribbon->setDateFormat(dateFormat->getFormat());
  }
}

void YcTimeRibbon::setDateFormat(const KlString& text) {
  // Makes a new object rather than changing the old one, which a copied ribbon may share.
  dateFormat =
      text.isEmpty() ? nullptr : make<YcDateFormat>(getSystem(), text, ownerOf<KlObject>(*this));
}

void YcTimeRibbon::fields(Fields& f) {
  YcRibbon::fields(f);
  f.since(11, 10, 1995).i32(timeOffset);
  f.since(22, 8, 1996).ref(dateFormat);
  f.since(15, 2, 1997).i16(numbering).i32(referenceTime);
  textField(f.since(26, 3, 1998), title);
  f.since(7, 11, 2003).i32(restarts);
  f.since(28, 11, 2007).i32(alignsToReference);
  // Archives of a known kind end with that kind's old fields. Storing goes on below, and so does
  // loading with the kind still unknown.
  if (f.loading() && kind != RibbonKind::unknown) return earlyFields(f);

  Fields ofAllKinds = f.since(14, 8, 2007);
  ofAllKinds.i32(kind).i32(hourPrefix).ref(calendar);
  timeUnitField(ofAllKinds, timeUnit);
  ofAllKinds.ref(annotationTimes);
}

// Each kind once was a class of its own.
void YcTimeRibbon::earlyFields(Fields& f) {
  // True for archives that already have the fields of the first date but not yet those of the
  // second.
  const auto isDated = [&](const Fields& from, const Fields& until) {
    return !from.absent() && until.absent();
  };
  if (kind == RibbonKind::shift || kind == RibbonKind::calendar) f.ref(calendar);
  if (kind == RibbonKind::calendar) timeUnitField(f, timeUnit);
  if (kind == RibbonKind::annotation) earlyAnnotationFields(f);
  if (kind == RibbonKind::minute) f.since(21, 10, 1994).i32(hourPrefix);
  if (kind != RibbonKind::day) return;
  if (isDated(f.since(21, 10, 1994), f.since(16, 11, 1994))) {
    textFormat = f.archive().readInt() ? RibbonTextFormat::fullDate : RibbonTextFormat::dayNumber;
  }
  // From 22 August 1996 on, fields() reads the format for all kinds, so the upper date keeps it
  // from being read twice.
  if (isDated(f.since(23, 10, 1995), f.since(22, 8, 1996))) f.ref(dateFormat);
}

void YcTimeRibbon::earlyAnnotationFields(Fields& f) {
  if (!f.since(22, 8, 1996).absent()) {
    f.ref(annotationTimes);
    return;
  }
  UnitSeparation ticks{};
  // Read only to move the archive past it.
  int32_t unused = 0;
  f.ref(texts).ref(annotationTimes).i32(majorInterval).i32(ticks);
  f.since(17, 6, 1996).i32(unused);
  if (ticks == UnitSeparation::ticksAbove || ticks == UnitSeparation::ticksBelow) {
    setTickPosition(ticks == UnitSeparation::ticksAbove ? TickSide::above : TickSide::below);
  } else if (majorInterval > 0) {
    // Equal intervals leave no minor ticks: with 5, drawAnnotations shows entries 0, 5 and 10 and
    // skips the rest. The test above keeps 0 out, by which it could not divide.
    minorInterval = majorInterval;
  }
}

}  // namespace engine
