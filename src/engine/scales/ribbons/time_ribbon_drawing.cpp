#include <algorithm>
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
#include "engine/scales/ribbons/ribbon_labels.h"
#include "foundation/core/guards.h"

namespace engine {

constexpr int32_t beyondTheView = 1000;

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

  RectWd baseRect() const;
  void drawBase();
  void drawTitle();
  KlLineAttributes getTickLine() const;

  void fillSolidTicks();
  bool isShown(const Tick& tick) const;
  TimeRange getWalkedRange() const;
  void gatherTicks(const TickRule& rule);
  Seconds getFirstNamedTime() const;
  void addTick(const Tick& tick);
  void addMark(Mark mark, bool replacesText = true);

  // Several weeks, or shorter units, do so until it has room.
  bool sharesTexts() const { return ribbon_.countsUnits() && ribbon_.kind >= RibbonKind::week; }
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
  Labels labels_;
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
      shownX_{strip.xOf(strip.shown.from), strip.xOf(strip.shown.to)},
      drawnX_{strip.xOf(strip.drawn.from), strip.xOf(strip.drawn.to)},
      pixel_(1 / painter.getCanvas().getFactors().x),
      font_(ribbon.selectFont(painter)),
      labels_(ribbon, painter, strip, font_.height) {}

// Its frame has no line where only the view begins.
RectWd YcTimeRibbon::Drawing::baseRect() const {
  const int32_t start = std::max(drawnX_.from - beyondTheView, shownX_.from);
  return rectOf(Axis::x, {start, shownX_.to}, strip_.y);
}

void YcTimeRibbon::Drawing::drawBase() {
  ribbon_.drawBackground(painter_, baseRect(), Background::both);
  drawTitle();
  painter_.setLineAttributes(getTickLine());
}

// Ticks are like the frame, but may have a colour of their own.
KlLineAttributes YcTimeRibbon::Drawing::getTickLine() const {
  const YcHilite& look = *ribbon_.getHilite();
  KlLineAttributes line = look.getLineStyle();
  if (look.values.separator.color.index != Color::unset)
    line.color = look.getSeparatorLineStyle().color;
  if (line.color == Color::none) line.type = LineType::none;
  return line;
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
  const std::optional<TickRule> rule = labels_.planTicks();
  fillSolidTicks();
  if (rule) gatherTicks(*rule);
  drawLastText();
}

void YcTimeRibbon::Drawing::fillSolidTicks() {
  const Labels::Solid solid = labels_.getSolidTicks();
  if (solid == Labels::Solid::none || !ribbon_.hasTickLines()) return;
  const Span y = solid == Labels::Solid::majorTicks ? ribbon_.majorTickSpan(strip_.y)
                                                    : ribbon_.tickSpan(strip_.y, kShortTick);
  painter_.setFillAttributes({.color1 = getTickLine().color});
  painter_.drawRectWd(rectOf(Axis::x, drawnX_, y), allEdges);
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
      ticks.skipTo(strip_.skipHiddenTime(tick->time));
    } else if (!before || tick->time > before->time) {
      addTick(*tick);
    }
  }

  auto after = ticks.labelAfter(to);
  while (after && !isShown(*after)) {
    const auto resumed = ticks.labelBefore(strip_.skipHiddenTime(after->time));
    after = resumed->time > after->time ? resumed : ticks.labelAfter(after->time);
  }
  if (after) addTick(*after);
}

// A page begins at a place, and the time there is rounded down: it may be the end of the day
// before.
Seconds YcTimeRibbon::Drawing::getFirstNamedTime() const {
  const int32_t start = std::max(shownX_.from, strip_.band.from());
  return std::max(strip_.shown.from, strip_.band.worldToTime(start + 1).time - 1);
}

void YcTimeRibbon::Drawing::addTick(const Tick& tick) {
  if (tick.time >= strip_.shown.to || (labels_.labelsOnly && tick.rank != Tick::labelled)) return;
  Mark mark{strip_.xOf(tick.time), tick.rank};
  if (tick.time < strip_.shown.from) mark.line.reset();
  if (tick.rank == Tick::labelled) {
    Tick named = tick;
    if (labels_.namesFirstTime) named.time = std::max(tick.time, getFirstNamedTime());
    mark.text = labels_.textOf(named);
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
    Mark mark{strip_.xOf(time), isMajor ? Tick::labelled : Tick::minor};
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
  const bool showsShifts = labels_.staysInSight = ribbon_.kind == RibbonKind::shift;
  const auto found = ribbon_.calendar->getIntervals(strip_.drawn.from, strip_.drawn.to);
  // A copy, as the axis may ask the same calendar.
  for (const calendar::Interval& interval : std::vector(found.begin(), found.end())) {
    const Span x{strip_.xOf(interval.start),
                 interval.end < strip_.drawn.to
                     ? strip_.xOf(interval.end)
                     : std::min(drawnX_.to + beyondTheView, strip_.xOf(interval.end))};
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
  switch (labels_.alignment) {
    case TickTextAlignment::left: {
      const Span x{room.from + labels_.gap, room.to};
      const bool touchesFrame = room.from == drawnX_.from && labels_.gap < 2 * pixel_;
      const bool hasRoom = labels_.textWidth > 0 && x.length() > labels_.textWidth;
      return touchesFrame && hasRoom ? Span{x.from + truncToInt32(2 * pixel_), x.to} : x;
    }
    case TickTextAlignment::right:
      return {room.from, room.to - labels_.gap};
    case TickTextAlignment::atTick: {
      const int32_t clear = sharesTexts() ? 0 : labels_.gap;
      const int32_t half = lastTextEnd_ ? std::min(room.from - *lastTextEnd_ - clear, room.length())
                                        : (painter_.getTextWidthWd(text, -2) + 1) / 2;
      return {room.from - half, room.from + half};
    }
    default:
      return room;
  }
}

Span YcTimeRibbon::Drawing::getUsualPlace(std::u16string_view text, Span x) const {
  const int32_t width = painter_.getTextWidthWd(text, -2);
  const int32_t start = labels_.alignment == TickTextAlignment::left    ? x.from
                        : labels_.alignment == TickTextAlignment::right ? x.to - width
                                                                        : x.middle() - width / 2;
  return {start, start + width};
}

// Where a text that would leave the view is still seen, if what it names has the room there.
std::optional<Span> YcTimeRibbon::Drawing::findPlaceInSight(Span text, Span x) const {
  const int32_t margin = font_.height / 2;
  const Span seen{std::max(x.from, drawnX_.from + margin), std::min(x.to, drawnX_.to - margin)};
  const bool leavesView = text.from < drawnX_.from || text.to > drawnX_.to;
  if (!labels_.staysInSight || !leavesView || seen.length() < text.length()) return std::nullopt;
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
    if (labels_.shortensAll) length = std::min(length, text.find_last_of(u" './-"));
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

  const TickTextAlignment alignment = labels_.alignment;
  uint32_t flags = textUnclipped | textUnwrapped | textUnpadded;
  if (alignment == TickTextAlignment::right) flags |= textRight;
  if (alignment == TickTextAlignment::center) flags |= textCentered;
  if (alignment == TickTextAlignment::atTick) flags |= textCentered | textReportsRect;
  // It would begin where its room does.
  const bool mayRunOver = alignment != TickTextAlignment::right;
  // Half of the gaps will do on a day that is an hour shorter than others.
  const int32_t gaps = sharesTexts() ? 1 : 2;
  const int32_t width =
      alignment == TickTextAlignment::center ? x.length() - gaps * labels_.gap : x.length();
  const bool hasRoom =
      mayRunOver && labels_.textWidth > 0 && width >= labels_.textWidth && !labels_.shortensAll;
  if (hasRoom) flags |= textOutsideFrame;
  const std::u16string_view shown = hasRoom ? text.view() : fitText(text, width, beside);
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
