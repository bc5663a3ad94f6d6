#include "engine/scales/ribbons/ribbon_labels.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "engine/core/handles.h"
#include "engine/scales/ribbons/label_fit.h"
#include "foundation/axis/time_section.h"

namespace engine {
namespace {

constexpr double kLeastTickDistance = 4;  // in pixels, for those without a text

// Names keep clear of their lines. Times do so by blanks in their formats.
constexpr int32_t partOfGap(RibbonKind kind) {
  if (kind == RibbonKind::shift || kind == RibbonKind::annotation) return 3;
  return kind <= RibbonKind::day ? 5 : 15;
}

// Then all days are labelled alike, "00|06|12|18", and not "00|05|10|15|20|01".
int32_t roundUpToClock(int32_t count, int32_t major, int32_t unitsOfClock) {
  if (unitsOfClock % major != 0) return count;
  const auto fits = [&](int32_t units) {
    return unitsOfClock % units == 0 || units % unitsOfClock == 0;
  };
  while (!fits(count * major)) ++count;
  return count;
}

}  // namespace

YcTimeRibbon::Labels::Labels(YcTimeRibbon& ribbon, KlPainter& painter, const TimeStrip& strip,
                             int32_t fontHeight)
    : ribbon_(ribbon),
      painter_(painter),
      strip_(strip),
      pixel_(1 / painter.getCanvas().getFactors().x) {
  alignment = ribbon.alignment;
  const bool fullLines = ribbon.getTextPosition() == UnitSeparation::fullLines;
  gap = fontHeight / partOfGap(ribbon.kind);
  if (!fullLines) {
    gap = std::max(gap, truncToInt32(3 * painter.graphicsSystem().getPixelSizeWd().x));
  }
  const bool showsNumbers = ribbon.numbering != Numbering::none && ribbon.countsUnits() &&
                            ribbon.kind >= RibbonKind::week;
  const KlString widest = showsNumbers ? getWidestNumber() : ribbon.getWidestText();
  if (!widest.isEmpty()) textWidth = painter.getTextWidthWd(widest, fullLines ? -2 : -1);
  shortensAll = lacksRoomInShortUnits();
}

// Those at the ends of the section have the most digits.
KlString YcTimeRibbon::Labels::getWidestNumber() const {
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  YcTimeIterator units(clock, {.unit = ribbon_.getUnit(),
                               .start = strip_.shown.from,
                               .precedingEnd = ribbon_.restarts ? 0 : strip_.precedingEnd,
                               .reference = ribbon_.referenceTime,
                               .shortUnitsFromReference = ribbon_.alignsToReference,
                               .numbering = ribbon_.numbering});
  KlString widest;
  for (const Seconds end : {strip_.shown.from, strip_.shown.to}) {
    units.skipTo(end);
    const std::optional<Tick> unit = units.next();
    if (!unit) continue;
    const KlString number(std::to_string(unit->number));
    if (number.length() > widest.length()) widest = number;
  }
  return widest;
}

// Then February is no exception: "Jan|Feb|Mar", not "Jan 2027|Feb|Mar 2027".
bool YcTimeRibbon::Labels::lacksRoomInShortUnits() const {
  constexpr double shortest[] = {365, 90, 28};  // days of a year, a quarter and a month
  const bool varies = ribbon_.kind >= RibbonKind::year && ribbon_.kind <= RibbonKind::month;
  if (!varies || ribbon_.alignment == TickTextAlignment::atTick) return false;
  const double days = shortest[int(ribbon_.kind) - 1] * ribbon_.getMajorInterval();
  return roomFor(textWidth) > days * secondsOf(TimeUnit::day) * strip_.section.getScale();
}

std::optional<TickRule> YcTimeRibbon::Labels::planTicks() {
  const std::optional<TickRule> rule = chooseTicks();
  staysInSight = rule && rule->unit <= TimeUnit::day && rule->major * rule->labelStep == 1 &&
                 alignment != TickTextAlignment::atTick && !strip_.section.isFolded() &&
                 !namesFirstDays(rule->unit);
  namesFirstTime |= rule && namesFirstDays(rule->unit);
  return rule;
}

std::optional<TickRule> YcTimeRibbon::Labels::chooseTicks() {
  TickRule rule{.unit = ribbon_.getUnit(),
                .major = ribbon_.getMajorInterval(),
                .minor = std::min(ribbon_.getMinorInterval(), ribbon_.getMajorInterval()),
                .start = strip_.shown.from,
                .precedingEnd = ribbon_.restarts ? 0 : strip_.precedingEnd,
                .reference = ribbon_.referenceTime,
                .shortUnitsFromReference = ribbon_.alignsToReference,
                .numbering = ribbon_.numbering};
  if (rule.unit < TimeUnit::week) {
    spreadLongUnits(rule);
    return rule;
  }

  using Detail = TimeStrip::Detail;
  const Detail detail = strip_.detail;
  if ((detail == Detail::months && ribbon_.namesDaysOfMonths()) ||
      (detail != Detail::all && ribbon_.namesDaysOfYears())) {
    return planMonths(rule);
  }
  giveWayToLongerUnits(rule);
  if (detail == Detail::months && ribbon_.namesTimesOfDays()) return planMonths(rule);
  const double scale = strip_.section.getScale(), unitWidth = scale * secondsOf(rule.unit);
  const double finest = scale * getFinestStep(painter_.getCanvas(), scale, strip_.drawn);
  const double unitsPerPixel = std::floor(std::max(std::floor(finest), 1.0) / unitWidth);
  if (!(rule.major >= unitsPerPixel)) {
    solid_ = Solid::majorTicks;
    return std::nullopt;
  }
  const double distance = unitWidth * (rule.unit == TimeUnit::second ? rule.minor : 1) / pixel_;
  if (distance < ribbon_.minimumTickDistance) rule.minor = rule.major;
  if (rule.minor < unitsPerPixel) {
    solid_ = Solid::minorTicks;
    rule.minor = rule.major;
  }
  rule.labelStep = calcEmptyMajorTicks(rule);
  // Days that share a date have that of the first one, and the last hours of another would give
  // them theirs.
  if (rule.unit == TimeUnit::day && rule.labelStep > 1) {
    const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
    const Seconds passed = clock.getLocalSeconds(rule.start) % secondsOf(rule.unit);
    if (2 * passed > secondsOf(rule.unit)) rule.precedingEnd = rule.start;
  }
  // Nobody could tell days of months apart that follow each other after more than a month.
  constexpr double kShortestMonth = 28;
  const double daysPerLabel =
      1.0 * secondsOf(rule.unit) / secondsOf(TimeUnit::day) * rule.major * rule.labelStep;
  if (ribbon_.dateFormat && rule.unit <= TimeUnit::day && daysPerLabel > kShortestMonth) {
    return planMonths(rule);
  }
  labelsOnly = rule.labelStep > 1 && unitWidth * rule.major < kLeastTickDistance * pixel_;
  return rule;
}

// Where an hour has room for a single text, that of its minutes is always "00".
void YcTimeRibbon::Labels::giveWayToLongerUnits(TickRule& rule) {
  if (!ribbon_.dateFormat || ribbon_.numbering != Numbering::none) return;
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  const Seconds sample = clock.secondsAt(julianDayFromDate(9, 28, 2005));
  const auto textAt = [&](Seconds time) { return textOf({time, time, 0, Tick::labelled}); };
  constexpr std::pair<TimeUnit, std::u16string_view> kLonger[] = {
      {TimeUnit::minute, u"mm"}, {TimeUnit::hour, u"hh"}, {TimeUnit::day, u"DD"}};
  for (const auto& [unit, fields] : kLonger) {
    const Seconds length = secondsOf(unit);
    const bool isTold = unit != TimeUnit::day || strip_.detail == TimeStrip::Detail::all;
    const bool hasRoom = isTold && 2 * (textWidth + gap) <= length * strip_.section.getScale();
    if (unit >= rule.unit || hasRoom || textAt(sample) != textAt(sample + length)) continue;
    rule = {.unit = unit, .start = rule.start, .precedingEnd = rule.precedingEnd};
    format_ = formatOf(fields);
    textWidth = painter_.getTextWidthWd(textAt(sample), -2);
  }
}

// In place of weeks or days, and with the year where their labels tell it. Other ribbons show
// nothing when only years have room.
std::optional<TickRule> YcTimeRibbon::Labels::planMonths(TickRule rule) {
  constexpr int32_t kMonthsOfYear = 12;
  rule.unit = TimeUnit::month;
  rule.major = rule.minor = rule.labelStep = 1;
  const bool tellsYears = ribbon_.namesYears();
  format_ = formatOf(tellsYears ? u"MMM YYYY" : u"MMM");
  textWidth = 0;
  spreadLongUnits(rule);
  return tellsYears || rule.labelStep < kMonthsOfYear ? std::optional(rule) : std::nullopt;
}

// Where months have no room for a text, quarters, years or more of them share one. It stands at
// their start, and they begin with a year. Of whole years it tells no month.
void YcTimeRibbon::Labels::spreadLongUnits(TickRule& rule) {
  if (rule.major != 1 || rule.reference || strip_.section.isFolded()) return;
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  const KlString text = getSample(28, 2005);
  const std::size_t start = std::min(text.view().find_first_not_of(u' '), text.length());
  const std::u16string_view shortest =
      format_ ? std::u16string_view() : shortenLabel(text, start + 3, {});

  const double month = 30.0 * secondsOf(TimeUnit::day) * strip_.section.getScale();
  const auto fits = [&](std::u16string_view shown, int months) {
    return roomFor(painter_.getTextWidthWd(shown, -2)) <= months * month;
  };
  const bool tellsYears = ribbon_.dateFormat && getSample(28, 2006) != text;
  const bool leavesMonths = tellsYears && strip_.detail == TimeStrip::Detail::months;
  if (!leavesMonths && fits(shortest.empty() ? text.view() : shortest, monthsOf(rule.unit))) return;

  const auto isOfYears = [&](int months) { return tellsYears && months >= 12; };
  const std::optional<int> step = spreadMonths(rule, clock, [&](int months) {
    return (!leavesMonths || isOfYears(months)) &&
           fits(isOfYears(months) ? u"2005" : text.view(), months);
  });
  if (!step) return;
  if (isOfYears(*step)) format_ = formatOf(u"YYYY");
  labelsOnly = namesFirstTime = true;
  shortensAll = false;  // there is room for all of each text
  if (!isOfYears(*step) || *step > 12) alignment = TickTextAlignment::left;
}

// How many major intervals the widest text takes at the start of the section, so that all windows
// agree. Those that the axis hides or folds don't count.
int32_t YcTimeRibbon::Labels::calcEmptyMajorTicks(const TickRule& rule) const {
  const TimeUnit unit = rule.unit;
  const int64_t step = int64_t{rule.major} * secondsOf(unit);
  const int32_t start = strip_.xOf(strip_.shown.from);
  const int64_t wanted = int64_t{start} + roomFor(textWidth);
  int32_t count = 1;
  int32_t reached = start;
  int64_t time = strip_.shown.from + step;
  for (; time < strip_.shown.to; time += step) {
    const int32_t x = strip_.xOf(static_cast<Seconds>(time));
    if (x >= wanted) break;
    if (x > reached) ++count;
    reached = std::max(reached, x);
    time += (strip_.skipHiddenTime(static_cast<Seconds>(time)) - time) / step * step;
  }

  if (unit >= TimeUnit::minute && count > 1) count += count % 2;
  // Texts of about one day in each week, or less, stand at the same one: "Mon 05|Mon 12|Mon 19".
  if (unit == TimeUnit::day && rule.major == 1 && count > 3) {
    const int64_t days = (time - strip_.shown.from) / step;  // with hidden ones
    return static_cast<int32_t>((days + 6) / 7 * 7);
  }
  if (unit < TimeUnit::hour) return count;
  return roundUpToClock(count, rule.major, unit == TimeUnit::hour ? 24 : 60);
}

KlString YcTimeRibbon::Labels::textOf(const Tick& tick) const {
  return format_ ? format_->timeToString(tick.time, ribbon_.texts.get())
                 : ribbon_.getMajorTickString(tick);
}

// With the blanks that the ribbon's own format begins with.
Ref<YcDateFormat> YcTimeRibbon::Labels::formatOf(std::u16string_view fields) const {
  const KlString own = ribbon_.dateFormat->getFormat();
  KlString text = own.left(std::min(own.view().find_first_not_of(u' '), own.length()));
  text.append(KlString(fields));
  return make<YcDateFormat>(ribbon_.getSystem(), text, ownerOf<KlObject>(ribbon_));
}

KlString YcTimeRibbon::Labels::getSample(int dayOfSeptember, int year) const {
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  const Seconds time = clock.secondsAt(julianDayFromDate(9, dayOfSeptember, year));
  return textOf({time, time, 0, Tick::labelled});
}

// "01" for the week from the 1st would read as that day anywhere else in the week.
bool YcTimeRibbon::Labels::namesFirstDays(TimeUnit unit) const {
  return unit == TimeUnit::week && getSample(26, 2005) != getSample(28, 2005);
}

}  // namespace engine
