#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/views/clip.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/ribbons/label_fit.h"
#include "engine/scales/ribbons/time_ribbon.h"
#include "foundation/core/guards.h"

namespace engine {

constexpr int32_t beyondTheView = 1000;
constexpr double kLeastTickDistance = 4;  // in pixels, for those without a text

namespace {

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

// One drawing of a time ribbon. Its ticks become marks, of which each is drawn when the next one is
// known: several ticks can fall on one, and a text needs to know where the next one begins.
class YcTimeRibbon::Drawing {
 public:
  Drawing(YcTimeRibbon& ribbon, KlPainter& painter, const TimeStrip& strip);

  void drawUnits();
  void drawAnnotations();
  void drawIntervals();

 private:
  struct Mark {
    int32_t x;
    std::optional<Tick::Rank> line;
    std::optional<KlString> text = {};  // of a labelled tick, even when that is empty
    bool isCrowded = false;             // several ticks fell on it
  };

  int32_t xOf(Seconds time) const;
  RectWd baseRect() const;
  void drawBase();
  void drawTitle();

  std::optional<TickRule> planTicks();
  void giveWayToLongerUnits(TickRule& rule);
  std::optional<TickRule> planMonths(TickRule rule);
  void spreadLongUnits(TickRule& rule);
  Ref<YcDateFormat> formatOf(std::u16string_view fields) const;
  KlString textOf(const Tick& tick) const;
  KlString getSample(int dayOfSeptember, int year) const;
  bool namesFirstDays(TimeUnit unit) const;
  int32_t calcEmptyMajorTicks(const TickRule& rule) const;
  bool lacksRoomInShortUnits() const;
  void fillStrip(Span y);
  Seconds skipHiddenTime(Seconds time) const;
  bool isShown(const Tick& tick) const;
  TimeRange getWalkedRange() const;
  void gatherTicks(const TickRule& rule);
  void addTick(const Tick& tick);
  void addMark(Mark mark, bool replacesText = true);

  void drawLastMark();
  void drawLastText();
  void drawCrowdedLine(int32_t x);
  int32_t getTextTop() const;
  void drawText(const KlString& text, Span room, std::u16string_view beside = {});
  std::u16string_view fitText(std::u16string_view text, int32_t width,
                              std::u16string_view beside) const;
  Span getTextSpan(const KlString& text, Span room) const;
  Span getUsualPlace(std::u16string_view text, Span x) const;
  std::optional<Span> findPlaceInSight(Span text, Span x) const;
  bool isCutByWindow(Span text) const;

  YcTimeRibbon& ribbon_;
  KlPainter& painter_;
  const TimeStrip& strip_;
  const Span shownX_;
  const Span drawnX_;
  const double pixel_;  // its width in the world
  const ShownFont font_;
  int32_t gap_ = 0;        // between a tick and its text
  int32_t textWidth_ = 0;  // of the widest text; 0 when that is not known
  bool shortensAll_ = false;
  bool labelsOnly_ = false;    // there are no ticks between two texts
  bool sharesLabels_ = false;  // each text stands for several units
  bool staysInSight_ = false;  // a text moves within what it names
  TickTextAlignment alignment_;
  Ref<YcDateFormat> format_;  // in place of the ribbon's own, where a label stands for longer units
  std::optional<int32_t> titleEnd_;
  std::optional<int32_t> lastTextEnd_;
  std::optional<Mark> mark_;      // the last one, still to be drawn
  std::optional<Mark> labelled_;  // whose text is still to be drawn
  KlString textBefore_;           // the one before that
};

YcTimeRibbon::Drawing::Drawing(YcTimeRibbon& ribbon, KlPainter& painter, const TimeStrip& strip)
    : ribbon_(ribbon),
      painter_(painter),
      strip_(strip),
      shownX_{xOf(strip.shown.from), xOf(strip.shown.to)},
      drawnX_{xOf(strip.drawn.from), xOf(strip.drawn.to)},
      pixel_(1 / painter.getCanvas().getFactors().x),
      font_(ribbon.selectFont(painter)),
      alignment_(ribbon.alignment) {
  const bool fullLines = ribbon.getTextPosition() == UnitSeparation::fullLines;
  gap_ = font_.height / (ribbon.kind <= RibbonKind::day ? 5 : 15);
  if (!fullLines) {
    gap_ = std::max(gap_, truncToInt32(3 * painter.graphicsSystem().getPixelSizeWd().x));
  }
  const KlString widest = ribbon.getWidestText();
  if (!widest.isEmpty()) textWidth_ = painter.getTextWidthWd(widest, fullLines ? -2 : -1);
  shortensAll_ = lacksRoomInShortUnits();
}

// Then February is no exception: "Jan|Feb|Mar", not "Jan 2027|Feb|Mar 2027".
bool YcTimeRibbon::Drawing::lacksRoomInShortUnits() const {
  constexpr double shortest[] = {365, 90, 28};  // days of a year, a quarter and a month
  const bool varies = ribbon_.kind >= RibbonKind::year && ribbon_.kind <= RibbonKind::month;
  if (!varies || ribbon_.alignment == TickTextAlignment::atTick) return false;
  const double days = shortest[int(ribbon_.kind) - 1] * ribbon_.getMajorInterval();
  return textWidth_ + gap_ > days * secondsOf(TimeUnit::day) * strip_.section.getScale();
}

int32_t YcTimeRibbon::Drawing::xOf(Seconds time) const {
  const Seconds shown = std::clamp(time, strip_.shown.from, strip_.shown.to);
  return strip_.band.timeToWorld(shown, YcTimeBand::Outside::tolerated).x;
}

// Its frame has no line where only the view begins.
RectWd YcTimeRibbon::Drawing::baseRect() const {
  const int32_t start = std::max(drawnX_.from - beyondTheView, shownX_.from);
  return rectOf(Axis::x, {start, shownX_.to}, strip_.y);
}

void YcTimeRibbon::Drawing::drawBase() {
  ribbon_.drawBackground(painter_, baseRect(), Background::both);
  drawTitle();
}

void YcTimeRibbon::Drawing::drawTitle() {
  if (ribbon_.title.isEmpty() || !font_.readable) return;
  const bool ticksAbove = ribbon_.getTickPosition() == TickSide::above;
  const int32_t shift = !ribbon_.hasShortTicks() ? 0 : ticksAbove ? kLongTick : -kLongTick;
  const RectWd room{shownX_.from + 25, strip_.y.from + 50 + std::max(shift, 0), shownX_.to - 25,
                    strip_.y.to - 50 + std::min(shift, 0)};
  const RectWd taken = painter_.drawTextLineInRectWd(
      ribbon_.title, room,
      ribbon_.getTextFitFlag() | textReportsRect | (ticksAbove ? textBottom : 0u));
  if (widthOf(taken) > 0) titleEnd_ = taken.x2;
}

// Years down to seconds

void YcTimeRibbon::Drawing::drawUnits() {
  drawBase();
  if (const auto rule = planTicks()) {
    staysInSight_ = rule->unit <= TimeUnit::day && rule->major * rule->labelStep == 1 &&
                    alignment_ != TickTextAlignment::atTick && !strip_.section.isFolded() &&
                    !namesFirstDays(rule->unit);
    gatherTicks(*rule);
  }
  drawLastText();
}

// Ticks that lie closer than the pixels become a solid strip. Nothing when even major ones do.
std::optional<TickRule> YcTimeRibbon::Drawing::planTicks() {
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

  if (strip_.isFarOut && ribbon_.namesDaysOfMonths()) return planMonths(rule);
  giveWayToLongerUnits(rule);
  const double scale = strip_.section.getScale(), unitWidth = scale * secondsOf(rule.unit);
  const double finest = scale * getFinestStep(painter_.getCanvas(), scale, strip_.drawn);
  const double unitsPerPixel = std::floor(std::max(std::floor(finest), 1.0) / unitWidth);
  if (!(rule.major >= unitsPerPixel)) {
    fillStrip(ribbon_.majorTickSpan(strip_.y));
    return std::nullopt;
  }
  const double distance = unitWidth * (rule.unit == TimeUnit::second ? rule.minor : 1) / pixel_;
  if (distance < ribbon_.minimumTickDistance) rule.minor = rule.major;
  if (rule.minor < unitsPerPixel) {
    fillStrip(ribbon_.tickSpan(strip_.y, kShortTick));
    rule.minor = rule.major;
  }
  rule.labelStep = calcEmptyMajorTicks(rule);
  // Nobody could tell days of months apart that follow each other after more than a month.
  constexpr double kShortestMonth = 28;
  const double daysPerLabel =
      1.0 * secondsOf(rule.unit) / secondsOf(TimeUnit::day) * rule.major * rule.labelStep;
  if (ribbon_.dateFormat && rule.unit <= TimeUnit::day && daysPerLabel > kShortestMonth) {
    return planMonths(rule);
  }
  labelsOnly_ = rule.labelStep > 1 && unitWidth * rule.major < kLeastTickDistance * pixel_;
  return rule;
}

// Where an hour has room for a single text, that of its minutes is always "00".
void YcTimeRibbon::Drawing::giveWayToLongerUnits(TickRule& rule) {
  if (!ribbon_.dateFormat || ribbon_.numbering != Numbering::none) return;
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  const Seconds sample = clock.secondsAt(julianDayFromDate(9, 28, 2005));
  const auto textAt = [&](Seconds time) { return textOf({time, time, 0, Tick::labelled}); };
  constexpr std::pair<TimeUnit, std::u16string_view> kLonger[] = {
      {TimeUnit::minute, u"mm"}, {TimeUnit::hour, u"hh"}, {TimeUnit::day, u"DD"}};
  for (const auto& [unit, fields] : kLonger) {
    const Seconds length = secondsOf(unit);
    const bool hasRoom = 2 * (textWidth_ + gap_) <= length * strip_.section.getScale();
    if (unit >= rule.unit || hasRoom || textAt(sample) != textAt(sample + length)) continue;
    rule = {.unit = unit, .start = rule.start, .precedingEnd = rule.precedingEnd};
    format_ = formatOf(fields);
    textWidth_ = painter_.getTextWidthWd(textAt(sample), -2);
  }
}

// In place of weeks or days, and with the year where their labels tell it. Other ribbons show
// nothing when only years have room.
std::optional<TickRule> YcTimeRibbon::Drawing::planMonths(TickRule rule) {
  constexpr int32_t kMonthsOfYear = 12;
  rule.unit = TimeUnit::month;
  rule.major = rule.minor = rule.labelStep = 1;
  const bool tellsYears = ribbon_.namesYears();
  format_ = formatOf(tellsYears ? u"MMM YYYY" : u"MMM");
  textWidth_ = 0;
  spreadLongUnits(rule);
  return tellsYears || rule.labelStep < kMonthsOfYear ? std::optional(rule) : std::nullopt;
}

// With the blanks that the ribbon's own format begins with.
Ref<YcDateFormat> YcTimeRibbon::Drawing::formatOf(std::u16string_view fields) const {
  const KlString own = ribbon_.dateFormat->getFormat();
  KlString text = own.left(std::min(own.view().find_first_not_of(u' '), own.length()));
  text.append(KlString(fields));
  return make<YcDateFormat>(ribbon_.getSystem(), text, ownerOf<KlObject>(ribbon_));
}

KlString YcTimeRibbon::Drawing::textOf(const Tick& tick) const {
  return format_ ? format_->timeToString(tick.time, ribbon_.texts.get())
                 : ribbon_.getMajorTickString(tick);
}

KlString YcTimeRibbon::Drawing::getSample(int dayOfSeptember, int year) const {
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  const Seconds time = clock.secondsAt(julianDayFromDate(9, dayOfSeptember, year));
  return textOf({time, time, 0, Tick::labelled});
}

// "01" for the week from the 1st would read as that day anywhere else in the week.
bool YcTimeRibbon::Drawing::namesFirstDays(TimeUnit unit) const {
  return unit == TimeUnit::week && getSample(26, 2005) != getSample(28, 2005);
}

// Where months have no room for a text, quarters, years or more of them share one. It stands at
// their start, and they begin with a year. Of whole years it tells no month.
void YcTimeRibbon::Drawing::spreadLongUnits(TickRule& rule) {
  if (rule.major != 1 || rule.reference || strip_.section.isFolded()) return;
  const LocalClock& clock = KlBaseSystem::of(ribbon_.getSystem()).clock;
  const KlString text = getSample(28, 2005);
  const std::size_t start = std::min(text.view().find_first_not_of(u' '), text.length());
  const std::u16string_view shortest =
      format_ ? std::u16string_view() : shortenLabel(text, start + 3, {});

  const double month = 30.0 * secondsOf(TimeUnit::day) * strip_.section.getScale();
  const int monthsOfUnit = rule.unit == TimeUnit::year      ? 12
                           : rule.unit == TimeUnit::quarter ? 3
                                                            : 1;
  const auto fits = [&](std::u16string_view shown, int months) {
    return painter_.getTextWidthWd(shown, -2) + gap_ <= months * month;
  };
  const bool tellsYears = ribbon_.dateFormat && getSample(28, 2006) != text;
  const bool leavesMonths = tellsYears && strip_.isFarOut;
  if (!leavesMonths && fits(shortest.empty() ? text.view() : shortest, monthsOfUnit)) return;

  static constexpr int kSteps[] = {3, 6, 12, 24, 60, 120, 240, 600, 1200};
  const auto isOfYears = [&](int months) { return tellsYears && months >= 12; };
  const auto step = std::ranges::find_if(kSteps, [&](int months) {
    return months > monthsOfUnit && months % monthsOfUnit == 0 &&
           (!leavesMonths || isOfYears(months)) &&
           fits(isOfYears(months) ? u"2005" : text.view(), months);
  });
  if (step == std::end(kSteps)) return;
  if (isOfYears(*step)) format_ = formatOf(u"YYYY");
  const int firstYear = dateFromJulianDay(clock.dayOf(strip_.shown.from)).year;
  const int year = firstYear - firstYear % std::max(*step / 12, 1);
  if (const DayNumber newYear = julianDayFromDate(1, 1, year); newYear > clock.getOriginDayNumber())
    rule.start = clock.secondsAt(newYear);
  rule.precedingEnd = 0;
  rule.labelStep = *step / monthsOfUnit;
  labelsOnly_ = sharesLabels_ = true;
  shortensAll_ = false;  // there is room for all of each text
  if (!isOfYears(*step) || *step > 12) alignment_ = TickTextAlignment::left;
}

void YcTimeRibbon::Drawing::fillStrip(Span y) {
  if (!ribbon_.hasTickLines()) return;
  painter_.setFillAttributes({.color1 = ribbon_.getHilite()->getLineColor()});
  painter_.drawRectWd(rectOf(Axis::x, drawnX_, y), allEdges);
}

// How many major intervals the widest text takes at the start of the section, so that all windows
// agree. Those that the axis hides or folds don't count.
int32_t YcTimeRibbon::Drawing::calcEmptyMajorTicks(const TickRule& rule) const {
  const TimeUnit unit = rule.unit;
  const int64_t step = int64_t{rule.major} * secondsOf(unit);
  const int64_t wanted = int64_t{shownX_.from} + textWidth_ + gap_;
  int32_t count = 1;
  int32_t reached = shownX_.from;
  int64_t time = strip_.shown.from + step;
  for (; time < strip_.shown.to; time += step) {
    const int32_t x = xOf(static_cast<Seconds>(time));
    if (x >= wanted) break;
    if (x > reached) ++count;
    reached = std::max(reached, x);
    time += (skipHiddenTime(static_cast<Seconds>(time)) - time) / step * step;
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

Seconds YcTimeRibbon::Drawing::skipHiddenTime(Seconds time) const {
  if (time >= strip_.shown.to) return time;
  return strip_.section.skipNonWorkForward(std::max(time, strip_.shown.from))
      .value_or(strip_.shown.to);
}

// A unit that begins in hidden time, such as a month on a Sunday, has its tick where it shows.
bool YcTimeRibbon::Drawing::isShown(const Tick& tick) const {
  const Seconds time = std::max(tick.time, strip_.shown.from);
  if (time >= strip_.shown.to || !strip_.section.isInNonWorkPeriod(time)) return true;
  const auto resumed = strip_.section.skipNonWorkForward(time);
  return resumed && (*resumed < tick.unitEnd || tick.time < time);
}

// Which ticks of a folded range count is decided from its start on, and its texts reach into the
// ranges beside it. So the walk takes whole ranges, and one more on each side.
TimeRange YcTimeRibbon::Drawing::getWalkedRange() const {
  const KlTimeSection& section = strip_.section;
  if (!section.isFolded()) return strip_.drawn;
  TimeRange range{section.toStartOfRange(strip_.drawn.from), section.toEndOfRange(strip_.drawn.to)};
  if (range.from > strip_.shown.from) range.from = section.toStartOfRange(range.from - 1);
  if (range.to < strip_.shown.to) range.to = section.toEndOfRange(range.to + 1);
  return intersect(range, strip_.shown);
}

// Those in the view, and the labelled ones around it, which bound the texts that reach into it.
void YcTimeRibbon::Drawing::gatherTicks(const TickRule& rule) {
  const KlTimeSection& section = strip_.section;
  const auto [from, to] = getWalkedRange();
  YcTimeIterator ticks(KlBaseSystem::of(ribbon_.getSystem()).clock, rule);

  auto before = ticks.labelBefore(from);
  while (before && before->time > strip_.shown.from && !isShown(*before)) {
    before = ticks.labelBefore(section.skipNonWorkBackward(before->time) - 1);
  }
  if (before) addTick(*before);

  ticks.skipTo(from);
  for (auto tick = ticks.next(); tick && tick->time <= to; tick = ticks.next()) {
    if (!isShown(*tick)) {
      ticks.skipTo(skipHiddenTime(tick->time));
    } else if (!before || tick->time > before->time) {
      addTick(*tick);
    }
  }

  auto after = ticks.labelAfter(to);
  while (after && !isShown(*after)) {
    const auto resumed = ticks.labelBefore(skipHiddenTime(after->time));
    after = resumed->time > after->time ? resumed : ticks.labelAfter(after->time);
  }
  if (after) addTick(*after);
}

void YcTimeRibbon::Drawing::addTick(const Tick& tick) {
  if (tick.time >= strip_.shown.to || (labelsOnly_ && tick.rank != Tick::labelled)) return;
  Mark mark{xOf(tick.time), tick.rank};
  if (tick.time < strip_.shown.from) mark.line.reset();
  if (tick.rank == Tick::labelled) {
    Tick named = tick;
    if (sharesLabels_) named.time = std::max(tick.time, strip_.shown.from);
    mark.text = textOf(named);
  }
  if (!strip_.section.isFolded()) return addMark(std::move(mark));

  // The later periods of a range lie on top of the first one.
  if (mark_ && mark.x < mark_->x) return;
  addMark(std::move(mark), ribbon_.getUnit() < TimeUnit::day);
  mark_->isCrowded = false;
}

void YcTimeRibbon::Drawing::addMark(Mark mark, bool replacesText) {
  if (titleEnd_ && mark.x <= *titleEnd_) mark = {mark.x, std::min(mark.line, {Tick::minor})};
  if (!mark_ || mark_->x != mark.x) {
    drawLastMark();
    mark_ = std::move(mark);
    return;
  }
  mark_->isCrowded |= mark.line && mark_->line == mark.line;
  mark_->line = std::max(mark_->line, mark.line);
  if (mark.text && (!mark_->text || replacesText)) mark_->text = std::move(mark.text);
}

// Annotations and calendars

void YcTimeRibbon::Drawing::drawAnnotations() {
  drawBase();
  if (!ribbon_.annotationTimes || !ribbon_.texts) return;
  const int count =
      std::min(ribbon_.annotationTimes->getNoOfEntries(), ribbon_.texts->getNoOfEntries());
  for (int i = 0; i < count; ++i) {
    const Seconds time = ribbon_.annotationTimes->getTimeValue(i);
    const bool isMajor = i % ribbon_.getMajorInterval() == 0;
    if (time < strip_.shown.from || (!isMajor && i % ribbon_.getMinorInterval() != 0)) continue;
    Mark mark{xOf(time), isMajor ? Tick::labelled : Tick::minor};
    if (time >= strip_.shown.to) mark.line.reset();
    if (isMajor) mark.text = ribbon_.getText(i);
    addMark(std::move(mark));
  }
  drawLastText();
}

// Each interval is a block. Those of a shift ribbon have texts.
void YcTimeRibbon::Drawing::drawIntervals() {
  if (!ribbon_.calendar) return;
  ribbon_.drawFlatBackground(painter_, baseRect(), Background::both);
  const bool showsShifts = staysInSight_ = ribbon_.kind == RibbonKind::shift;
  const auto found = ribbon_.calendar->getIntervals(strip_.drawn.from, strip_.drawn.to);
  // A copy, as the axis may ask the same calendar.
  for (const calendar::Interval& interval : std::vector(found.begin(), found.end())) {
    const Span x{xOf(interval.start),
                 interval.end < strip_.drawn.to
                     ? xOf(interval.end)
                     : std::min(drawnX_.to + beyondTheView, xOf(interval.end))};
    if (x.length() <= 0) {
      drawCrowdedLine(x.from);
      continue;
    }
    ribbon_.drawBackground(painter_, rectOf(Axis::x, x, strip_.y), Background::both);
    if (showsShifts) drawText(ribbon_.getText(interval.userCode), x);
  }
}

// Lines and texts

void YcTimeRibbon::Drawing::drawCrowdedLine(int32_t x) {
  painter_.drawDoubleLineWd({x, strip_.y.from}, {x, strip_.y.to}, kDoubleLineGap);
}

void YcTimeRibbon::Drawing::drawLastMark() {
  if (!mark_) return;
  if (mark_->isCrowded) {
    drawCrowdedLine(mark_->x);
  } else if (mark_->line && ribbon_.hasTickLines()) {
    const Span y =
        mark_->line == Tick::labelled
            ? ribbon_.majorTickSpan(strip_.y)
            : ribbon_.tickSpan(strip_.y, mark_->line == Tick::medium ? kLongTick : kShortTick);
    painter_.drawLineWd({mark_->x, y.from}, {mark_->x, y.to});
  }
  if (!mark_->text) return;
  if (labelled_) {
    drawText(*labelled_->text, {labelled_->x, mark_->x}, *mark_->text);
    textBefore_ = *labelled_->text;
  }
  labelled_ = std::move(mark_);
}

void YcTimeRibbon::Drawing::drawLastText() {
  drawLastMark();
  if (labelled_) drawText(*labelled_->text, {labelled_->x, shownX_.to}, textBefore_);
}

int32_t YcTimeRibbon::Drawing::getTextTop() const {
  const Span y = strip_.y;
  if (!ribbon_.hasShortTicks()) return y.middle() - font_.height / 2;
  const TickSide side = ribbon_.getTickPosition();
  const int32_t ticks = side == TickSide::above || side == TickSide::below ? kLongTick : kTickRoom;
  return ribbon_.ticksAtStart() ? y.from + ticks : y.to - font_.height - ticks;
}

// `room` reaches from the text's tick to the next labelled one.
Span YcTimeRibbon::Drawing::getTextSpan(const KlString& text, Span room) const {
  switch (alignment_) {
    case TickTextAlignment::left: {
      const Span x{room.from + gap_, room.to};
      const bool touchesFrame = room.from == drawnX_.from && gap_ < 2 * pixel_;
      const bool hasRoom = textWidth_ > 0 && x.length() > textWidth_;
      return touchesFrame && hasRoom ? Span{x.from + truncToInt32(2 * pixel_), x.to} : x;
    }
    case TickTextAlignment::right:
      return {room.from, room.to - gap_};
    case TickTextAlignment::atTick: {
      const int32_t half = lastTextEnd_ ? std::min(room.from - *lastTextEnd_, room.length())
                                        : (painter_.getTextWidthWd(text, -2) + 1) / 2;
      return {room.from - half, room.from + half};
    }
    default:
      return room;
  }
}

Span YcTimeRibbon::Drawing::getUsualPlace(std::u16string_view text, Span x) const {
  const int32_t width = painter_.getTextWidthWd(text, -2);
  const int32_t start = alignment_ == TickTextAlignment::left    ? x.from
                        : alignment_ == TickTextAlignment::right ? x.to - width
                                                                 : x.middle() - width / 2;
  return {start, start + width};
}

// Where a text that would leave the view is still seen, if what it names has the room there.
std::optional<Span> YcTimeRibbon::Drawing::findPlaceInSight(Span text, Span x) const {
  const int32_t margin = font_.height / 2;
  const Span seen{std::max(x.from, drawnX_.from + margin), std::min(x.to, drawnX_.to - margin)};
  const bool leavesView = text.from < drawnX_.from || text.to > drawnX_.to;
  if (!staysInSight_ || !leavesView || seen.length() < text.length()) return std::nullopt;
  const int32_t start = std::clamp(text.from, seen.from, seen.to - text.length());
  return Span{start, start + text.length()};
}

// What is left of "15" would read as another day. On paper the next page has the rest.
bool YcTimeRibbon::Drawing::isCutByWindow(Span text) const {
  if (strip_.band.getChart()->isOutputActive()) return false;
  return (drawnX_.from > shownX_.from && text.from < drawnX_.from) ||
         (drawnX_.to < shownX_.to && text.to > drawnX_.to);
}

// All of it, or what a reader does not take for something else.
std::u16string_view YcTimeRibbon::Drawing::fitText(std::u16string_view text, int32_t width,
                                                   std::u16string_view beside) const {
  std::size_t length = painter_.fitTextLength(text, width);
  if (ribbon_.textFit == RibbonTextFit::cut) {
    if (shortensAll_) length = std::min(length, text.find_last_of(u" './-"));
    return shortenLabel(text, length, beside);
  }
  return length == text.size() ? text : std::u16string_view();
}

// `beside`: the text of the next label, or of the one before.
void YcTimeRibbon::Drawing::drawText(const KlString& text, Span room, std::u16string_view beside) {
  if (text.isEmpty() || !font_.readable) return;
  Span x = getTextSpan(text, room);
  if (x.length() <= 0) return;
  const int32_t top = getTextTop();

  const TickTextAlignment alignment = alignment_;
  uint32_t flags = textUnclipped | textUnwrapped | textUnpadded;
  if (alignment == TickTextAlignment::right) flags |= textRight;
  if (alignment == TickTextAlignment::center) flags |= textCentered;
  if (alignment == TickTextAlignment::atTick) flags |= textCentered | textReportsRect;
  // It would begin where its room does.
  const bool mayRunOver = alignment != TickTextAlignment::right;
  const bool hasRoom = mayRunOver && textWidth_ > 0 && x.length() >= textWidth_ && !shortensAll_;
  if (hasRoom) flags |= textOutsideFrame;
  const std::u16string_view shown = hasRoom ? text.view() : fitText(text, x.length(), beside);
  if (shown.empty()) return;

  const Span usual = getUsualPlace(shown, x);
  if (const std::optional<Span> place = findPlaceInSight(usual, x)) {
    x = *place;
    flags &= ~(textRight | textCentered);
  } else if (isCutByWindow(usual)) {
    return;
  }
  const RectWd rect{x.from, top, x.to, top + ribbon_.getHeight()};

  // What lies before the drawn part belongs to another section, or to the table.
  std::optional<Clip> clip;
  if (x.from < drawnX_.from)
    clip.emplace(painter_, RectWd{drawnX_.from, rect.y1, shownX_.to, rect.y2});
  const RectWd taken = painter_.drawTextInRectWd(shown, rect, {flags});
  if (alignment == TickTextAlignment::atTick && widthOf(taken) > 0) lastTextEnd_ = taken.x2;
}

void YcTimeRibbon::draw(KlPainter& painter, const TimeStrip& strip) {
  // A format that was loaded has no owner yet.
  if (dateFormat) dateFormat->setOwner(ownerOf<KlObject>(*this));
  Drawing drawing(*this, painter, strip);
  if (countsUnits()) {
    LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
    const Restore offset(clock.offset, timeOffset);
    const Restore daylight(clock.daylightSaving, isObserved(daylightSaving, clock));
    drawing.drawUnits();
  } else if (kind == RibbonKind::annotation) {
    drawing.drawAnnotations();
  } else if (kind == RibbonKind::shift || kind == RibbonKind::calendar) {
    drawing.drawIntervals();
  } else {
    traceUnknownKind("YcTimeRibbon::getTextExtentsDvWd");
  }
}

}  // namespace engine
