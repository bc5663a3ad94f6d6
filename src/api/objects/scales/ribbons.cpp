/*
 * Creates ribbons, the strips of a scale, and gives access to their attributes. createRibbon picks
 * the class from the kind, and ribbonAttributes later picks the table: one for time ribbons and
 * one for the rest, both resting on kRibbon. A setter changes just the ribbon; followRibbon then
 * carries the change to the scales that show it. Rows marked kMayResize make those scales work out
 * their extent again, while the others only have the ribbon updated.
 */
#include <cmath>
#include <optional>

#include "api/commands/object_kind.h"
#include "engine/scales/ribbons/numeric_ribbon.h"
#include "engine/scales/ribbons/time_ribbon.h"
#include "engine/scales/scale.h"
#include "foundation/core/rounding.h"

namespace api {
namespace {

constexpr uint32_t kMayResize = 1;

void followRibbon(Call& call, uint32_t effect) {
  const auto& ribbon = objectAs<YcRibbon>(*call.object);
  // A ribbon can be shown by several scales, and each has to follow. For one that no scale shows,
  // there is nothing to do.
  for (const Ref<YcScale>& scale : scalesShowing(ribbon)) {
    // The effect is compared as a whole and not tested bit by bit as in repaintAfter. A second
    // mark joined to kMayResize would end up in updateRibbon.
    effect == kMayResize ? scale->calcNewExtent() : scale->updateRibbon(ribbon);
  }
}

// One number can carry both the separation and the side of the ticks. ticksLeft, for example,
// first sets the side to left and is then stored as plain ticks.
void setSeparation(YcRibbon& ribbon, UnitSeparation separation) {
  constexpr std::pair<UnitSeparation, TickSide> kTicksWithSide[] = {
      {UnitSeparation::ticksAbove, TickSide::above},
      {UnitSeparation::ticksBelow, TickSide::below},
      {UnitSeparation::ticksLeft, TickSide::left},
      {UnitSeparation::ticksRight, TickSide::right}};
  for (const auto& [named, side] : kTicksWithSide) {
    if (separation != named) continue;
    ribbon.setTickPosition(side);
    // The loop may run on after this, because plain ticks is not in the list and cannot match a
    // second time.
    separation = UnitSeparation::ticks;
  }
  ribbon.setTextPosition(separation);
}

int32_t getSeparationOrTickSide(const YcRibbon& ribbon) {
  // The answer is not the number that was set: after ticksAbove it is that of TickSide::above.
  // Full lines count here as well, so such a ribbon also answers with its tick side, and only none
  // is reported as a separation.
  const bool hasTicks = ribbon.getTextPosition() != UnitSeparation::none;
  return hasTicks ? int32_t(ribbon.getTickPosition()) : int32_t(UnitSeparation::none);
}

void setTextFormat(YcRibbon& ribbon, RibbonTextFormat format) {
  // The row lets unchanged through as a valid value, so a caller who passes it gets no error and
  // the earlier format stays.
  if (format != RibbonTextFormat::unchanged) ribbon.textFormat = format;
}

using Format = RibbonTextFormat;

// Font styles are counted from 1 by callers and from 0 in the font: 4 is stored as 3 and read back
// as 4, and 1 to 16 become 0 to 15. The font size is read back rounded, so 9.6 points are reported
// as 10. The kind can be changed to those listed, which do not include the older annotation
// numbers that createRibbon accepts.
constexpr AttributeRows kRibbonRows = attributes({
    value<&YcRibbon::kind>(RibbonAttr::kind)
        .oneOf<RibbonKind::year, RibbonKind::quarter, RibbonKind::month, RibbonKind::week,
               RibbonKind::day, RibbonKind::hour, RibbonKind::minute, RibbonKind::second,
               RibbonKind::shift, RibbonKind::grid, RibbonKind::calendar, RibbonKind::numeric,
               RibbonKind::annotation, RibbonKind::numericAnnotation>(),
    value<&YcRibbon::hilite>(RibbonAttr::hilite),
    value<&YcRibbon::frame>(RibbonAttr::frame)
        .in<RibbonFrame::none, RibbonFrame::all, RibbonFrame::endsAndBefore,
            RibbonFrame::endsAndAfter, RibbonFrame::firstByDigits, RibbonFrame::lastByDigits>(),
    value<&YcRibbon::frame3D>(RibbonAttr::frame3D).onOff(),
    value(
        RibbonAttr::height, [](YcRibbon& ribbon, int32_t height) { ribbon.setHeight(height); },
        [](YcRibbon& ribbon) { return ribbon.getHeight(); })
        .then(kMayResize),
    sets(RibbonAttr::heightAlone,
         [](YcRibbon& ribbon, int32_t height) { ribbon.setHeight(height, true); })
        .then(kMayResize),
    value<&YcRibbon::drawEvents>(RibbonAttr::drawEvents),
    answers<Result::notSupported>(RibbonAttr::retired129),

    value(
        RibbonAttr::fontColor,
        [](YcRibbon& ribbon, int32_t color) { ribbon.getFont().setColorIndex(color); },
        [](YcRibbon& ribbon) { return ribbon.getFont().getColorIndex(); }),
    value(
        RibbonAttr::fontName,
        [](YcRibbon& ribbon, const KlString& name) { ribbon.getFont().setFaceName(name); },
        [](YcRibbon& ribbon) { return ribbon.getFont().getFaceName(); })
        .then(kMayResize),
    value(
        RibbonAttr::fontStyle,
        [](YcRibbon& ribbon, int32_t style) { ribbon.getFont().setStyle(style - 1); },
        [](YcRibbon& ribbon) { return ribbon.getFont().getStyle() + 1; })
        .in<1, 16>(),
    value(
        RibbonAttr::fontSize, [](YcRibbon& ribbon, int32_t points) { ribbon.setFontSize(points); },
        [](YcRibbon& ribbon) { return truncToInt32(std::round(ribbon.getFont().getPointSize())); })
        .then(kMayResize),
    sets(RibbonAttr::fontSizeAndHeight,
         [](YcRibbon& ribbon, int32_t points) { ribbon.setFontSize(points, true); })
        .then(kMayResize),

    sets<setSeparation>(RibbonAttr::separationOrTickSide)
        .in<UnitSeparation::none, UnitSeparation::ticksBelow>()
        .then(kMayResize),
    gets<getSeparationOrTickSide>(RibbonAttr::separationOrTickSide),
    value<&YcRibbon::majorInterval>(RibbonAttr::majorInterval).atLeast<1>(),
    value<&YcRibbon::majorInterval>(RibbonAttr::uncheckedMajorInterval),
    value<&YcRibbon::minorInterval>(RibbonAttr::minorInterval).atLeast<1>(),
    value<&YcRibbon::minimumTickDistance>(RibbonAttr::minimumTickDistance),

    value<&YcRibbon::title>(RibbonAttr::title),
    value<&YcRibbon::texts>(RibbonAttr::texts),
    value<setTextFormat, &YcRibbon::textFormat>(RibbonAttr::textFormat)
        .in<Format::dayOfMonth, Format::fullDate, Format::monthName, Format::weekTextAndNumber,
            Format::unchanged, Format::unchanged>(),
    sets<&YcRibbon::textFormat>(RibbonAttr::showsFullDate)
        .map<false, Format::dayOfMonth, true, Format::fullDate>(),
    gets(RibbonAttr::showsFullDate,
         [](YcRibbon& ribbon) { return ribbon.textFormat == Format::fullDate; }),
    value<&YcRibbon::alignment>(RibbonAttr::textAlignment)
        .oneOf<TickTextAlignment::left, TickTextAlignment::right, TickTextAlignment::center,
               TickTextAlignment::atTick>(),
    value<&YcRibbon::textFit>(RibbonAttr::textFit)
        .oneOf<RibbonTextFit::cut, RibbonTextFit::leftOut>(),
});
constexpr Attributes kRibbon{.rows = kRibbonRows, .after = followRibbon};

// These two rows are left without permitted values, because time and numeric ribbons allow
// different ones. Each table adds its own: above and below for time, left and right for numbers.
// Both rows may change the size of the ribbon, and that mark is carried along.
constexpr Attribute kSeparation =
    value<setSeparation, &YcRibbon::getTextPosition>(RibbonAttr::separation).then(kMayResize);
constexpr Attribute kTickSide =
    value<&YcRibbon::setTickPosition, &YcRibbon::getTickPosition>(RibbonAttr::tickSide)
        .then(kMayResize);

// Without a time the reference becomes 0, and the row names noReferenceTime as the code.
// alignsToReference keeps its setting.
void setRibbonReference(YcTimeRibbon& ribbon, std::optional<Seconds> time) {
  ribbon.referenceTime = time.value_or(0);
}

// ticksWithoutText counts the ticks between two texts, which is one less than the major interval:
// 4 is stored as 5 and read back as 4. The sum is formed in int64_t, since adding 1 to the largest
// int32_t would overflow. The time offset is in seconds and reaches 12 hours, or 43200, either
// way.
constexpr AttributeRows kTimeRibbonRows = attributes({
    kSeparation.in<UnitSeparation::none, UnitSeparation::fullLines, UnitSeparation::ticks,
                   UnitSeparation::ticks>(),
    kTickSide.oneOf<TickSide::above, TickSide::below>(),
    value(
        RibbonAttr::ticksWithoutText,
        [](YcRibbon& ribbon, int32_t ticks) { ribbon.majorInterval = limited(int64_t{ticks} + 1); },
        [](YcRibbon& ribbon) { return limited(int64_t{ribbon.majorInterval} - 1); }),
    value<&YcRibbon::minorInterval>(RibbonAttr::timeMinorInterval).atLeast<1>(),
    value<&YcTimeRibbon::hourPrefix>(RibbonAttr::hourPrefix).onOff(),
    value<&YcTimeRibbon::timeOffset>(RibbonAttr::timeOffset).in<-12 * 3600, 12 * 3600>(),
    value<&YcTimeRibbon::daylightSaving>(RibbonAttr::daylightSaving)
        .oneOf<DaylightSaving::byClient, DaylightSaving::ignored, DaylightSaving::observed>(),
    sets<&YcTimeRibbon::setDateFormat>(RibbonAttr::dateFormat),
    gets(RibbonAttr::dateFormat,
         [](YcTimeRibbon& ribbon) {
           // A ribbon without a date format of its own answers with an empty string.
           return ribbon.dateFormat ? ribbon.dateFormat->getFormat() : KlString();
         }),
    value<&YcTimeRibbon::timeUnit>(RibbonAttr::timeUnit).in<TimeUnit::day, TimeUnit::second>(),
    value<&YcTimeRibbon::calendar>(RibbonAttr::calendar).wrongKindIs(Result::wrongClass),
    value<&YcTimeRibbon::annotationTimes>(RibbonAttr::annotations),
    value<setRibbonReference, &YcTimeRibbon::referenceTime>(RibbonAttr::referenceTime)
        .noneIs(Result::noReferenceTime),
    value<&YcTimeRibbon::alignsToReference>(RibbonAttr::alignsToReference)
        .onOff()
        .elseCode(Result::unknownAttribute),
    value<&YcTimeRibbon::numbering>(RibbonAttr::numbering)
        .oneOf<Numbering::none, Numbering::withZero, Numbering::withoutZero>(),
    value<&YcTimeRibbon::restarts>(RibbonAttr::alwaysShowsFirstText)
        .onOff()
        .elseCode(Result::unknownAttribute),
});
// An attribute that a time ribbon does not know is answered with ok and not with an error. Callers
// can thus set commaFactor, which belongs to numeric ribbons, without a failure, but nothing is
// changed. The numeric table names no such codes.
constexpr Attributes kTimeRibbon{.rows = kTimeRibbonRows,
                                 .base = &kRibbon,
                                 .after = followRibbon,
                                 .unknownSet = Result::ok,
                                 .unknownGet = Result::ok};

void setMinorInterval(YcNumericRibbon& ribbon, int32_t interval) {
  ribbon.minorInterval = interval;
  // The interval and the number of minor ticks are alternatives, and setting the interval
  // withdraws the number. Callers can only set a number of 1 or more, so -1 cannot be mistaken for
  // one of theirs.
  ribbon.minorTickCount = -1;
}

void setValueFactor(YcNumericRibbon& ribbon, int32_t factor) {
  // A factor of 0 is passed over without an error: if 100 was set before, 100 is still read
  // afterwards.
  if (factor != 0) ribbon.factor = factor;
}

void setNumberFormat(YcNumericRibbon& ribbon, const KlString& text) {
  // An empty text removes the format, and getNumberFormat then answers with an empty string again.
  ribbon.numberFormat = text.isEmpty() ? nullptr : make<KlDoubleFormat>(text);
}
KlString getNumberFormat(const YcNumericRibbon& ribbon) {
  return ribbon.numberFormat ? ribbon.numberFormat->getFormat() : KlString();
}

// minorInterval is also a row of kRibbon. It is repeated here so that setting it goes through
// setMinorInterval, which resets the tick count as well; only the setter is given, so reading is
// left to the base.
constexpr AttributeRows kNumericRibbonRows = attributes({
    kSeparation.oneOf<UnitSeparation::none, UnitSeparation::fullLines, UnitSeparation::ticks,
                      UnitSeparation::ticksLeft, UnitSeparation::ticksRight>(),
    kTickSide.oneOf<TickSide::left, TickSide::right>(),
    value<&YcRibbon::majorInterval>(RibbonAttr::valueMajorInterval).atLeast<1>(),
    sets<setMinorInterval>(RibbonAttr::minorInterval).atLeast<1>(),
    value<&YcNumericRibbon::minorTickCount>(RibbonAttr::minorTickCount).atLeast<1>(),
    value<&YcNumericRibbon::tickDivisor>(RibbonAttr::intervalDivisor),
    value<&YcNumericRibbon::setCommaFactor, &YcNumericRibbon::getCommaFactor>(
        RibbonAttr::commaFactor),
    value<setValueFactor, &YcNumericRibbon::factor>(RibbonAttr::factor),
    value<setNumberFormat, getNumberFormat>(RibbonAttr::numberFormat),
    value<&YcNumericRibbon::annotationValues>(RibbonAttr::annotations),
    value<&YcNumericRibbon::annotationUnit>(RibbonAttr::annotationValues)
        .oneOf<AnnotationValues::absolute, AnnotationValues::percent>()
        .elseCode(Result::unknownAttribute),
});
constexpr Attributes kNumericRibbon{
    .rows = kNumericRibbonRows, .base = &kRibbon, .after = followRibbon};

const Attributes& ribbonAttributes(KlObject& object) {
  // Whatever is not a time ribbon gets the numeric rows, so a new class that is neither needs a
  // branch of its own.
  return is<YcTimeRibbon>(objectAs<YcRibbon>(object)) ? kTimeRibbon : kNumericRibbon;
}

Ref<KlObject> createRibbon(YcClient& client, KlObject&, int32_t number) {
  const RibbonKind kind{number};
  // Three numbers stand for annotation, and the ribbon made from them carries
  // RibbonKind::annotation, which is what a caller reads back. shift and calendar are named
  // separately, so they do not depend on lying between year and second.
  switch (kind) {
    case RibbonKind::grid:
      return make<YcGridRibbon>(&client.system());
    case RibbonKind::numeric:
    case RibbonKind::numericAnnotation:
      return make<YcNumericRibbon>(kind, &client.system());
    case RibbonKind::annotation:
    case RibbonKind::oldAnnotation:
    case RibbonKind::olderAnnotation:
      return make<YcTimeRibbon>(RibbonKind::annotation, &client.system());
    case RibbonKind::shift:
    case RibbonKind::calendar:
      return make<YcTimeRibbon>(kind, &client.system());
    default:
      // What remains must be a unit of time from year to second. Other numbers make no ribbon and
      // lead to unknownRibbonKind.
      if (kind < RibbonKind::year || kind > RibbonKind::second) return nullptr;
      return make<YcTimeRibbon>(kind, &client.system());
  }
}

// The cast in kindOf is unchecked and relies on includes having accepted the object. Unlike curves
// and grids, ribbons name no removal of their own.
constexpr ObjectKind kRibbonKind{
    .make = createRibbon,
    .includes = is<YcRibbon>,
    .createError = Result::unknownRibbonKind,
    .kindOf =
        [](const KlObject& ribbon) { return int32_t(static_cast<const YcRibbon&>(ribbon).kind); },
};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Ribbon, kRibbonKind)
YC_ATTRIBUTE_FUNCTIONS(Ribbon, ribbonAttributes)
