/*
 * Gives a numeric scale its public members, although their values lie in several parts: the first
 * section, its ribbons and its numeric grid. Small functions find the part, and ofParts applies a
 * row to what they return. Units, ticks and the grid step are real numbers kept as integers with a
 * divisor, and the int members go through the double ones. Titles are single items of one string
 * slot of the first ribbon.
 */
#include "gantt/numeric_scale.h"

#include <cmath>

#include "control/base/shown_text.h"
#include "control/histograms/histogram_binding.h"
#include "control/scales/grid_rows.h"
#include "control/scales/scale_rows.h"

namespace gantt {

using namespace detail;

namespace {

// The parts that the members are about

Parts only(const Part& part) { return part ? Parts{part} : Parts(); }

// Without a section the result is empty, so the rows built on it have nothing to work on.
Parts firstSectionOf(ElementBinding& scale) { return only(sectionOf(scale, 0)); }

// With two or more ribbons the second one carries the values and the first one the titles. A
// single ribbon serves as both, and without ribbons the empty list is passed on.
Parts valueRibbonOf(ElementBinding& scale) {
  const Parts ribbons = ribbonsOfFirstSection(scale);
  return ribbons.size() > 1 ? only(ribbons[1]) : ribbons;
}

// Takes the first numeric grid of the first section; if either is absent the result is empty.
Parts valueGridOf(ElementBinding& scale) {
  const Part section = sectionOf(scale, 0);
  return only(section ? gridOf(*section, GridKind::numericLines, 0) : nullptr);
}

// Units, ticks and the step of the grid

// A real number that is stored times a divisor. Setting makes that divisor 1000.
template <class Refusal>
struct Thousandths {
  using Bound = ElementBinding;
  static constexpr int kDivisor = 1000;
  Slot divisor;
  Place at;
  // Gives the stored number to assume for an empty slot. It is divided like a stored one, so a 1
  // here reads as 0.001 if the divisor is 1000.
  int (*ifEmpty)(Bound&);  // times the divisor too

  // Rounds to three decimals and returns the same quotient that read gives after writing: 1.23456
  // becomes 1235 and then 1.235. Values that round to 0 thousandths, such as 0.0004, are refused,
  // as are those beyond INT_MAX thousandths.
  double prepare(Bound&, double value) const {
    const double stored = std::round(value * kDivisor);
    // The condition is negated as a whole so that NaN, for which both comparisons are false, is
    // refused too.
    if (!(stored >= 1 && stored <= INT_MAX)) refuse<Refusal>({toText(value, 6)});
    return stored / kDivisor;
  }
  // A divisor below 1 counts as 1, which avoids dividing by zero: 2500 with divisor 1000 reads as
  // 2.5, but 5 with divisor 0 reads as 5.
  double read(Bound& element) const {
    const RyAttribute& slots = element.object();
    return double(slots.getIntWithDefault(at.slot, ifEmpty(element))) /
           std::max(slots.getInt(divisor), 1);
  }
  // Major and minor ticks share one divisor, so it is changed through rescale and not simply
  // overwritten. This comes before the new value, which is already in thousandths: 2.5 goes in as
  // 2500. The cast to int counts on the range checked in prepare.
  void write(Bound& element, double value) const {
    element.object().rescale(divisor, kDivisor);
    element.object().setInt(at.slot, static_cast<int>(std::lround(value * kDivisor)));
  }
};

constexpr Property kValuesPerUnit{
    Thousandths<YcInvalidSectionBasicUnitException>{
        RySection::kLongDoubleDivisor, {RySection::kBasicUnit}, [](ElementBinding&) { return 1; }},
    Unchecked{}, kOfSection.shown(RySection::kNumericUnitChange)};

// Both tick slots announce the same change, whichever of them was set.
constexpr auto valuesPerTick(Slot slot, int (*ifEmpty)(ElementBinding&)) {
  return Property{Thousandths<YcOutOfRangeException>{RyRibbon::kLongDoubleDivisor, {slot}, ifEmpty},
                  Unchecked{}, kOfRibbon.shown(RyRibbon::kTicksChange)};
}

// An empty slot falls back to the number of ticks that the ribbon itself reports.
constexpr auto kValuesPerMajorTick = valuesPerTick(
    RyRibbon::kMajorTicks, [](ElementBinding& it) { return it.as<RyRibbon>().getMajorTicks(); });
constexpr auto kValuesPerMinorTick = valuesPerTick(
    RyRibbon::kMinorTicks, [](ElementBinding& it) { return it.as<RyRibbon>().getMinorTicks(); });

// A grid without a step takes any.
constexpr Property kValuesPerLine{
    Thousandths<YcInvalidGridUnitException>{
        RyGrid::kLongDoubleDivisor, {RyGrid::kUnit}, [](ElementBinding&) { return 0; }},
    Unchecked{}, kOfGrid.shown(RyGrid::kNumericUnitChange)};

// Rounds halves up, which is right for positive values only; the setters let no others in. The
// fraction is lost to the int members: 2.5 reads as 3 and 0.4 as 0.
int rounded(double value) { return static_cast<int>(value + 0.5); }

// Titles are the odd items of the first ribbon's annotations, from the top down.

int itemOfTitle(YcNumericAnnotationPosition position) {
  using enum YcNumericAnnotationPosition;
  // The enumerators run from 90 percent up to 10 percent, so the lowest title has the smallest
  // number.
  checkRange(position >= yc90PercentFromTop && position <= yc10PercentFromTop);
  // Counts back from the topmost position: yc10PercentFromTop gives item 1, the enumerator just
  // below it item 3. The even items are never addressed.
  return 2 * (static_cast<int>(yc10PercentFromTop) - static_cast<int>(position)) + 1;
}

// The titles share one string slot, and the item tells which of its strings is meant.
struct TitleAt {
  using Bound = ElementBinding;
  static constexpr Place at{RyRibbon::kAnnotationStrings};
  int item;

  Text read(Bound& ribbon) const { return ribbon.object().getString(at.slot, item); }
  void write(Bound& ribbon, const Text& title) const {
    ribbon.object().replaceString(at.slot, title, item);
  }
};

Parts titleRibbonOf(ElementBinding& scale) {
  const Parts ribbons = ribbonsOfFirstSection(scale);
  return only(ribbons.empty() ? nullptr : ribbons.front());
}

// Built anew for each call, because the position is known only at run time. A position out of
// range is refused here, before a ribbon is touched.
auto titleRow(YcNumericAnnotationPosition position) {
  return ofParts(titleRibbonOf, kOfRibbon.row(TitleAt{itemOfTitle(position)}));
}

}  // namespace

std::string YcNumericScale::Name() const { return getElementName(*this); }

YcHistogram YcNumericScale::Histogram() const {
  return call(*this, [](ElementBinding& scale) {
    // The cast holds because NumericScaleCollection passes the histogram to its list as the owner
    // of the scales.
    return histogramHandle(scale.control(), static_cast<RyHistogram&>(*scale.owner()));
  });
}

GANTT_PROPERTY(YcNumericScale, UnitEx, double, ofParts(firstSectionOf, kValuesPerUnit))
GANTT_PROPERTY(YcNumericScale, UnitWidth, int, ofParts(firstSectionOf, kWholeUnitWidth))
GANTT_PROPERTY(YcNumericScale, MinorTicksEx, double, ofParts(valueRibbonOf, kValuesPerMinorTick))
GANTT_READ_ONLY(YcNumericScale, MajorTicksEx, double, ofParts(valueRibbonOf, kValuesPerMajorTick))

void YcNumericScale::SetMajorTicksEx(double values) const {
  // The labelled ticks and the grid lines have to keep the same step, so the ribbon and the grid
  // are both set. Their rows accept the same range, so a value that passes the first passes the
  // second.
  call(*this, [&](ElementBinding& scale) {
    setProperty(ofParts(valueRibbonOf, kValuesPerMajorTick), scale, values);
    setProperty(ofParts(valueGridOf, kValuesPerLine), scale, values);
  });
}

int YcNumericScale::Unit() const { return rounded(UnitEx()); }
void YcNumericScale::SetUnit(int values) const { SetUnitEx(values); }
int YcNumericScale::MajorTicks() const { return rounded(MajorTicksEx()); }
// Goes through the double setter and so moves the grid lines too: 5 is stored as 5000 in the
// ribbon and in the grid.
void YcNumericScale::SetMajorTicks(int values) const { SetMajorTicksEx(values); }
int YcNumericScale::MinorTicks() const { return rounded(MinorTicksEx()); }
void YcNumericScale::SetMinorTicks(int values) const { SetMinorTicksEx(values); }

GANTT_PROPERTY(YcNumericScale, DoubleOutputFormat, std::string,
               ofParts(valueRibbonOf, kOfRibbon.text(RyRibbon::kDoubleOutputFormat)))
GANTT_PROPERTY(YcNumericScale, UnitLabel, std::string,
               ofParts(valueRibbonOf, kOfRibbon.row(ShownText{{{RyRibbon::kDescription}}})))

std::string YcNumericScale::Title(YcNumericAnnotationPosition position) const {
  // Reading uses the row's kind directly, and the stored Text becomes UTF-8 only on the way out.
  return toUtf8(readElement(
      *this, Text(), [&](ElementBinding& scale) { return titleRow(position).kind.read(scale); }));
}

void YcNumericScale::SetTitle(YcNumericAnnotationPosition position,
                              const std::string& title) const {
  call(*this,
       [&](ElementBinding& scale) { setProperty(titleRow(position), scale, fromUtf8(title)); });
}

GANTT_SCALE_LOOK(YcNumericScale)
GANTT_READ_ONLY(YcNumericScale, FontColor, Argb, scaleWide(kRibbonFontColor))

void YcNumericScale::SetFontColor(Argb color) const {
  call(*this, [&](ElementBinding& scale) {
    // The tick color's row goes along with that of the font, which is why this setter is written
    // out. TickColor is set through its own row alone.
    setColorWithTicks(scale, scaleWide(kRibbonFontColor), scaleWide(kRibbonTickColor), color);
  });
}

// Pattern and PatternEx use the same row under two enum types, so setting one changes what the
// other reads.
GANTT_PROPERTY(YcNumericScale, TickColor, Argb, scaleWide(kRibbonTickColor))
GANTT_PROPERTY(YcNumericScale, LineColor, Argb, scaleWide(kRibbonLook.lineColor()))
GANTT_PROPERTY(YcNumericScale, PatternBackgroundColorAsARGB, Argb,
               scaleWide(kRibbonLook.backgroundColor()))
GANTT_PROPERTY(YcNumericScale, PatternColorAsARGB, Argb, scaleWide(kRibbonLook.patternColor()))
GANTT_PROPERTY(YcNumericScale, Pattern, YcFillPatternSingleColored,
               scaleWide(kRibbonLook.pattern()))
GANTT_PROPERTY(YcNumericScale, PatternEx, YcFillPattern, scaleWide(kRibbonLook.pattern()))

GANTT_ELEMENTS(YcNumericScaleCollection, YcNumericScale, NumericScale)
GANTT_ACTIVE(YcNumericScaleCollection, YcNumericScale)

YcNumericScaleCollection YcHistogram::NumericScaleCollection() const {
  return handleFor<YcNumericScaleCollection>(call(*this, [](ElementBinding& binding) {
    RyHistogram& histogram = binding.as<RyHistogram>();
    // The list needs the histogram as owner, since Histogram() casts that owner back.
    return std::make_shared<ScaleList>(binding.control(), histogram.getNumericScaleHandler(),
                                       &histogram);
  }));
}

}  // namespace gantt
