/*
 * Draws a column of a numeric scale, with numbers at regular values or texts at given ones, and
 * turns values into those numbers. For each call draw makes a Drawing, which selects the font and
 * works out the vertical spans once for its methods to share. The background is filled first and
 * the frame drawn last, over the ends of the ticks. Values grow upwards while y grows downwards,
 * so the highest shown value gives the smallest y. Title and numbers compete for the top, so the
 * title's place is settled before the numbers are drawn.
 */
#include "engine/scales/ribbons/numeric_ribbon.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "canvas/painter.h"
#include "engine/core/chart/chart_system.h"
#include "engine/scales/archived_fields.h"
#include "engine/scales/ticks.h"
#include "foundation/axis/numeric_axis.h"
#include "foundation/core/whole_number.h"

namespace engine {

YcNumericRibbon::YcNumericRibbon(RibbonKind ribbonKind, KlSystem* system)
    : YcRibbon(ribbonKind, system) {
  setTickPosition(TickSide::right);
  // Forced, so that the height is taken without shrinking the font. The calls of setTextPosition
  // below can only raise it.
  setHeight(1000, true);
  alignment = TickTextAlignment::atTick;
  textFit = RibbonTextFit::leftOut;
  majorInterval = kind == RibbonKind::numeric ? 10 : 1;
  if (kind == RibbonKind::numeric) setTextPosition(UnitSeparation::ticks);
  if (kind == RibbonKind::numericAnnotation) setTextPosition(UnitSeparation::none);
}

void YcNumericRibbon::setCommaFactor(int32_t newFactor) {
  const std::string digits = std::to_string(newFactor);
  // Checked on the decimal digits: a 1 and then nothing but zeros. 1 and 1000 pass, 0, 20 and -10
  // fail at the first character, 110 at the second.
  if (digits[0] != '1' || digits.find_first_not_of('0', 1) != std::string::npos) {
    fail(Result::badCommaFactor, this, "Invalid Commafactor");
  }
  commaFactor_ = newFactor;
}

KlString YcNumericRibbon::getValueText(double value, const KlNumericAxis& axis) const {
  const int32_t own = std::max(commaFactor_, 1);
  const int32_t ofAxis = std::max(axis.getCommaFactor(), 1);
  // Zero is set apart because a negative factor would make it -0, which is printed with its sign.
  const double written = value == 0 ? 0 : factor * value / own / ofAxis;
  if (numberFormat) return numberFormat->doubleToString(written);
  // With a factor here and another on the axis the format alone decides on the digits, and the
  // count below doesn't apply.
  if (own > 1 && ofAxis > 1) return KlDoubleFormat(u"I").doubleToString(written);
  // As many as the factors have, and as the steps need.
  const double step = double(factor) * getMajorInterval() / std::max(tickDivisor, 1) / own / ofAxis;
  // At most one factor is above 1 here, and its zeros are the decimals: 1000 has four digits and
  // gives three.
  std::size_t decimals = std::to_string(std::max(own, ofAxis)).size() - 1;
  const auto areStepsWritten = [&](std::size_t digits) {
    // Products such as 0.07 * 100 miss the whole number by a rounding error, hence the tolerant
    // comparison.
    const double shifted = foundation::wholeIfNearly(step * std::pow(10, digits));
    return shifted == std::trunc(shifted);
  };
  constexpr int kMostFurtherDecimals = 3;
  // A step of 0.05 without factors goes from 0 to 2 decimals, where it becomes a whole 5. A third
  // never does, and stops at three.
  for (int i = 0; i < kMostFurtherDecimals && !areStepsWritten(decimals); ++i) ++decimals;
  KlString text;
  text.appendDouble(written, "%." + std::to_string(decimals) + "f");
  return text;
}

Span YcNumericRibbon::getTextSpan(Span x, bool besideTicks) const {
  constexpr int32_t far = 2 * kTextMargin;
  if (!besideTicks) return {x.from + kTextMargin, x.to - kTextMargin};
  // Across 0 to 1000 with ticks at the right this gives 50 to 770, and with ticks at the left 230
  // to 950.
  return ticksAtStart() ? Span{x.from + kTickRoom, x.to - far}
                        : Span{x.from + far, x.to - kTickRoom};
}

uint32_t YcNumericRibbon::getTextFlags() const {
  TickTextAlignment side = alignment;
  if (side == TickTextAlignment::atTick) {
    // Texts have a side to lean to where they stand next to short ticks, or where annotations have
    // no lines at all. Lines through the whole ribbon leave them centred. drawAnnotations picks
    // the span by the same condition, so change both together.
    const bool hasSide =
        hasShortTicks() || (kind == RibbonKind::numericAnnotation && !hasTickLines());
    side = !hasSide         ? TickTextAlignment::center
           : ticksAtStart() ? TickTextAlignment::left
                            : TickTextAlignment::right;
  }
  // A cut number would be another number.
  const uint32_t fit = kind == RibbonKind::numeric ? uint32_t{textWhole} : getTextFitFlag();
  return fit | (side == TickTextAlignment::right    ? textRight
                : side == TickTextAlignment::center ? textCentered
                                                    : 0u);
}

RectWd YcNumericRibbon::drawText(KlPainter& painter, const KlString& text, Span x, int32_t top,
                                 uint32_t flags) {
  return painter.drawTextLineInRectWd(text, {x.from, top, x.to, top}, flags);
}

void YcNumericRibbon::drawTick(KlPainter& painter, Span x, int32_t y) {
  painter.drawLineWd({x.from, y}, {x.to, y});
}

// One drawing of a numeric ribbon, between its background and its frame.
class YcNumericRibbon::Drawing {
 public:
  // Members are initialised in the order of their declaration, which matters here: yOf needs
  // strip_, and textY_ needs y_. The strip is kept by reference and must outlive the drawing.
  // Selecting the font also sets it in the painter, for all texts that follow.
  Drawing(YcNumericRibbon& ribbon, KlPainter& painter, const ValueStrip& strip)
      : ribbon_(ribbon),
        painter_(painter),
        strip_(strip),
        font_(ribbon.selectFont(painter)),
        lowest_(strip.section.getStartValue()),
        y_{yOf(strip.shown.to), yOf(strip.shown.from)},
        textY_{std::max(y_.from, strip.inSight.from), std::min(y_.to, strip.inSight.to)} {}

  RectWd getRect() const { return rectOf(Axis::x, strip_.x, y_); }
  void drawValues();
  void drawAnnotations();

 private:
  struct Steps {
    double pixel;  // all in values
    double major;
    double minor;  // the last step before a major tick may be shorter
    // 1 where each major tick has room for its number, 3 where only every third one does.
    int64_t majorsPerText;
  };
  Steps planSteps() const;
  void drawMinorTicks(double majorValue, const Steps& steps);
  struct TitlePlace {
    Span x;
    uint32_t alignment;
    bool isBesideNumbers = false;  // else these make way
  };
  TitlePlace placeTitle(Span textX) const;
  void drawTitle(const TitlePlace& place);
  void useTickLine();

  int32_t yOf(double value) const { return strip_.originY - strip_.axis.nValueToWorld(value); }
  bool isShown(double value) const {
    return value >= strip_.shown.from && value <= strip_.shown.to;
  }
  // Texts stand beside short ticks, and on lines that run through the ribbon.
  int32_t textTopAt(int32_t y) const {
    // With a font height of 200 and a tick at 1000, a text on a line begins at 800 and one beside
    // a short tick at 900.
    const bool standsOnLine = ribbon_.hasTickLines() && !ribbon_.hasShortTicks();
    return y - (standsOnLine ? font_.height : font_.height / 2);
  }
  bool fits(int32_t top) const { return top > textY_.from && top + font_.height < textY_.to; }
  // The title takes one line at the top of the visible part, and texts have to start below it.
  bool isClearOfTitle(int32_t top) const {
    return ribbon_.title.isEmpty() || top > textY_.from + font_.height + kTextMargin;
  }

  YcNumericRibbon& ribbon_;
  KlPainter& painter_;
  const ValueStrip& strip_;
  const ShownFont font_;
  const double lowest_;  // of the section: the ticks count from it
  const Span y_;
  const Span textY_;  // in sight: the title stays there, and no text is cut at the edge
};

void YcNumericRibbon::Drawing::useTickLine() {
  KlSystem* const system = ribbon_.getSystem();
  if (!YcChartSystem::of(system).defaults.ticksInFontColor) {
    return painter_.setLineAttributes(ribbon_.getHilite()->getSeparatorLineStyle());
  }
  // A font without a colour gives ticks without a line; otherwise the line type is that of the
  // default highlight.
  const int32_t color = ribbon_.getFont().getColorIndex();
  const uint8_t type = YcHilite::getDefaultHilite(system).getLineStyle().type;
  painter_.setLineAttributes(
      {.type = color == Color::none ? LineType::none : type, .color = color});
}

// No step is finer than a pixel, so that any range has a bounded number of ticks.
YcNumericRibbon::Drawing::Steps YcNumericRibbon::Drawing::planSteps() const {
  const double pixelsPerValue = strip_.section.getScale() * painter_.getCanvas().getFactors().y;
  // Widens a step to the smallest multiple of itself that covers a pixel, so ticks stay on values
  // of the given step. At 0.3 pixels per value a step of 1 becomes 4; one that already covers a
  // pixel is unchanged.
  const auto visible = [&](double step) { return step * std::ceil(1 / (step * pixelsPerValue)); };
  const double divisor = std::max(ribbon_.tickDivisor, 1);

  const double given = ribbon_.getMajorInterval() / divisor;
  Steps steps{1 / pixelsPerValue, visible(given), ribbon_.getMinorInterval() / divisor, 1};
  if (ribbon_.minorTickCount >= 1) {
    // Parts of the interval as given, not of the widened one. The minimum distance isn't applied
    // to them.
    steps.minor = given / ribbon_.minorTickCount;
  } else if (steps.minor * pixelsPerValue < ribbon_.minimumTickDistance) {
    // A minor step as long as the major one yields no minor ticks, since drawMinorTicks stops
    // short of the next major tick.
    steps.minor = steps.major;
  }
  steps.minor = visible(steps.minor);

  // One pixel is added to keep texts apart: 12 pixels of font over major steps of 5 need ceil(13 /
  // 5) = 3 steps.
  const double forText = std::ceil((font_.heightDv + 1.0) / (steps.major * pixelsPerValue));
  const double all = std::ceil((strip_.section.getEndValue() - lowest_) / steps.major);
  // Limited to the steps of the section before the conversion to an integer, and at least 1
  // because drawValues divides by it.
  steps.majorsPerText = std::max(truncToInt32(std::min(forText, all)), 1);
  return steps;
}

void YcNumericRibbon::Drawing::drawMinorTicks(double majorValue, const Steps& steps) {
  const Span x = ribbon_.tickSpan(strip_.x, kShortTick);
  // Jumps straight to the first step in the painted part. It is at least 1, as step 0 is the major
  // tick itself.
  const double first = std::max(1.0, std::ceil((strip_.drawn.from - majorValue) / steps.minor));
  // Half a pixel short of the next major tick, so that rounding can't put a minor one on top of
  // it. A major step of 10 with a minor one of 3 has ticks at 3, 6 and 9.
  const double room = steps.major - steps.pixel / 2;
  for (double step = first; step * steps.minor < room; ++step) {
    const double value = majorValue + step * steps.minor;
    if (value > strip_.drawn.to) break;
    drawTick(painter_, x, yOf(value));
  }
}

// At the left or the right of the numbers where there is room for both.
YcNumericRibbon::Drawing::TitlePlace YcNumericRibbon::Drawing::placeTitle(Span textX) const {
  if (!ribbon_.hasShortTicks()) return {textX, textCentered};
  constexpr int32_t gap = 200;
  const uint32_t side = ribbon_.getTextFlags() & (textRight | textCentered);
  // The numbers' width is measured on the value at the end of the section. With texts from 50 to
  // 770 at the right and numbers 300 wide, 220 remain for the title, which then leans towards the
  // numbers.
  if (side != textCentered) {
    const KlString highest = ribbon_.getValueText(strip_.section.getEndValue(), strip_.axis);
    const int32_t numbers = painter_.getTextWidthWd(highest) + gap;
    const Span beside = side == textRight ? Span{textX.from, textX.to - numbers}
                                          : Span{textX.from + numbers, textX.to};
    if (painter_.getTextWidthWd(ribbon_.title) <= beside.to - beside.from) {
      return {beside, side, true};
    }
  }
  // Otherwise the title takes all the width up to the long ticks, and numbers at its height are
  // left out.
  const Span ticks = ribbon_.majorTickSpan(strip_.x);
  if (ribbon_.ticksAtStart()) return {{ticks.to + gap, strip_.x.to}, 0};
  return {{strip_.x.from, ticks.from - gap}, textRight};
}

void YcNumericRibbon::Drawing::drawValues() {
  // Written as a negation so that NaN is turned away as well as zero; planSteps divides by the
  // scale.
  if (!(strip_.section.getScale() > 0)) return;
  useTickLine();
  const Steps steps = planSteps();
  // Multiplied instead of added up, so that rounding errors don't grow along the scale.
  const auto valueOf = [&](int64_t major) { return lowest_ + double(major) * steps.major; };
  const auto majorAt = [&](double value) { return int64_t((value - lowest_) / steps.major); };

  // Thinned texts leave out the lowest value, and begin with the first one that has room.
  const int64_t first = steps.majorsPerText > 1 ? 1 : 0;
  const double halfText = font_.height / 2 / strip_.section.getScale();
  // With a lowest value of 0, major steps of 10 and half a text worth 12, this is step 2, the
  // value 20. It depends on the section and not on the painted part, so that a partial repaint
  // finds its texts at the same values.
  const int64_t firstText = majorAt(lowest_ + halfText) + 1;

  const Span textX = ribbon_.getTextSpan(strip_.x, ribbon_.hasShortTicks());
  const TitlePlace title = placeTitle(textX);
  const int64_t last = majorAt(strip_.drawn.to) + steps.majorsPerText;
  // Goes one text interval beyond the painted part at both ends, because a text can reach into it
  // from a tick outside.
  for (int64_t major = std::max(first, majorAt(strip_.drawn.from) - steps.majorsPerText);
       major <= last; ++major) {
    const double value = valueOf(major);
    // Comes before the check of the major value, which may lie below the shown part while its
    // minor ticks lie within.
    drawMinorTicks(value, steps);
    if (!isShown(value)) continue;
    const int32_t top = textTopAt(yOf(value));
    const bool hasText = (major - firstText) % steps.majorsPerText == 0;
    if (hasText && font_.readable && fits(top) && (title.isBesideNumbers || isClearOfTitle(top))) {
      drawText(painter_, ribbon_.getValueText(value, strip_.axis), textX, top,
               ribbon_.getTextFlags());
    }
    if (ribbon_.hasTickLines()) drawTick(painter_, ribbon_.majorTickSpan(strip_.x), yOf(value));
  }
  drawTitle(title);
}

void YcNumericRibbon::Drawing::drawAnnotations() {
  useTickLine();
  // Drawn before the return below, so that a ribbon without annotations still has its title.
  drawTitle({strip_.x, textCentered});
  if (!ribbon_.annotationValues || !ribbon_.texts) return;
  const bool besideTicks =
      ribbon_.hasShortTicks() ||
      (!ribbon_.hasTickLines() && ribbon_.alignment == TickTextAlignment::atTick);
  const Span textX = ribbon_.getTextSpan(strip_.x, besideTicks);
  const int count =
      std::min(ribbon_.annotationValues->getNoOfEntries(), ribbon_.texts->getNoOfEntries());

  // The top of the last text drawn. Values are expected to rise: a text that isn't wholly above
  // the last one is left out, as is that of a lower value that follows.
  int32_t textBelow = y_.to;
  int64_t ticks = 0;
  for (int i = 0; i < count; ++i) {
    double value = ribbon_.annotationValues->getLongValue(i);
    if (ribbon_.annotationUnit == AnnotationValues::percent) {
      // The distance from the lowest value is cut to a whole number: 33 percent of a section from
      // 0 to 50 is 16.
      value = lowest_ + std::trunc((strip_.section.getEndValue() - lowest_) * value / 100);
    }
    if (value < lowest_ || value > strip_.section.getEndValue()) continue;
    // Counts the values within the section, even those scrolled out of sight, so that scrolling
    // doesn't change which ones are major.
    const bool isMajor = ticks++ % ribbon_.getMajorInterval() == 0;
    if (!isShown(value)) continue;
    const int32_t y = yOf(value);
    if (!isMajor) {
      drawTick(painter_, ribbon_.tickSpan(strip_.x, kShortTick), y);
      continue;
    }
    if (ribbon_.hasTickLines()) drawTick(painter_, ribbon_.majorTickSpan(strip_.x), y);

    // Texts at the ends move inside.
    const int32_t top = std::min(std::max(textTopAt(y), y_.from + 1), y_.to - font_.height - 1);
    const KlString text = ribbon_.getText(i);
    if (font_.readable && !text.isEmpty() && fits(top) && top + font_.height < textBelow &&
        isClearOfTitle(top)) {
      drawText(painter_, text, textX, top, ribbon_.getTextFlags());
      textBelow = top;
    }
  }
}

void YcNumericRibbon::Drawing::drawTitle(const TitlePlace& place) {
  if (ribbon_.title.isEmpty() || !font_.readable) return;
  // Follows the top of the view, but stops where the title would leave the ribbon. In a ribbon
  // from 0 to 1000 with a font height of 200 that is 750, even if the view starts at 900.
  const int32_t lowest = y_.to - font_.height - 2 * kTextMargin;
  const int32_t top = std::max(y_.from, std::min(textY_.from, lowest));
  drawText(painter_, ribbon_.title, place.x, top + kTextMargin,
           ribbon_.getTextFitFlag() | place.alignment);
}

void YcNumericRibbon::draw(KlPainter& painter, const ValueStrip& strip) {
  Drawing drawing(*this, painter, strip);
  YcChartSystem& charts = YcChartSystem::of(getSystem());
  const bool offered = kind == RibbonKind::numericAnnotation && drawEvents;
  painter.setLineAttributes(getHilite()->getLineStyle());
  // The application can take over annotation ribbons. On false nothing more is painted, neither
  // background nor frame, and endOwnerDraw isn't called.
  if (offered && !charts.beginOwnerDraw(painter, this, nullptr, drawing.getRect())) return;

  drawBackground(painter, drawing.getRect(), Background::fill);
  if (kind == RibbonKind::numeric) {
    drawing.drawValues();
  } else if (kind == RibbonKind::numericAnnotation) {
    drawing.drawAnnotations();
  } else if (kind != RibbonKind::grid) {
    traceUnknownKind("YcNumericRibbon::draw");
  }
  if (offered) charts.endOwnerDraw();
  drawBackground(painter, drawing.getRect(), Background::frame);
}

void YcNumericRibbon::copyTo(YcRibbon& target) const {
  YcRibbon::copyTo(target);
  // Other classes take the common settings only.
  if (target.isA() != YcNumericRibbon::classId) return;
  auto& ribbon = static_cast<YcNumericRibbon&>(target);
  ribbon.minorTickCount = minorTickCount;
  ribbon.title = title;
  // A factor of 0 would write each value as 0, so the target then keeps its own. Divisor, number
  // format and annotation values aren't copied.
  if (factor != 0) ribbon.factor = factor;
  ribbon.commaFactor_ = commaFactor_;
}

void YcNumericRibbon::fields(Fields& f) {
  YcRibbon::fields(f);
  textField(f, title);
  // The order is that of the archive, for loading and saving alike. Moving a field would misread
  // what is already stored.
  f.i32(factor).i32(commaFactor_);
}

}  // namespace engine
