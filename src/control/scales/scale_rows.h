#pragma once

#include <vector>

#include "app/scales/scale.h"
#include "control/base/look_properties.h"
#include "gantt/enums/time.h"

// What time scales and numeric scales share: the ways to their parts, and the rows of these.
namespace gantt::detail {

using Part = std::shared_ptr<ElementBinding>;  // null where there is none
using Parts = std::vector<Part>;

Part sectionOf(ElementBinding& scale, int index);
Part ribbonOf(ElementBinding& section, int index);
Part gridOf(ElementBinding& section, GridKind kind, int index);

Parts ribbonsOf(ElementBinding& section);
Parts ribbonsOfFirstSection(ElementBinding& scale);

// A property that is one of the element's parts: it is read from the first, and set for all.
template <class Row>
struct OfParts {
  using Bound = ElementBinding;
  using Value = decltype(std::declval<Row>().kind.read(std::declval<Bound&>()));
  Parts (*partsOf)(Bound&);
  Row row;

  Value read(Bound& whole) const {
    const Parts parts = partsOf(whole);
    return parts.empty() ? Value{} : row.kind.read(*parts.front());
  }
  bool holds(Bound&, const Value&) const { return false; }  // each part sees to that
  void write(Bound& whole, const Value& value) const {
    for (const Part& part : partsOf(whole)) setProperty(row, *part, value);
  }
};

template <class Row>
constexpr auto ofParts(Parts (*partsOf)(ElementBinding&), Row row) {
  return Property{OfParts<Row>{partsOf, row}};
}

// A check: a value that is none of these is refused with that exception, which names it.
template <class Exception, auto... accepted>
struct OneOf {
  void operator()(Binding&, int value) const {
    if (((value != static_cast<int>(accepted)) && ...)) refuse<Exception>({toText(value)});
  }
};

// Whether a ribbon or a grid follows daylight saving time.
constexpr auto observeDST(Slots slots, Slot slot) {
  using enum YcRibbonObserveDST;
  return slots.row(Symbol{{slot}},
                   OneOf<YcInvalidObserveDSTException, ycRODDefault, ycRODNo, ycRODYes>{});
}

// Sections and ribbons

void showSectionChange(ElementBinding& section, Place changed);
void showRibbonChange(ElementBinding& ribbon, Place changed);

constexpr Slots kOfSection{showSectionChange};
constexpr Slots kOfRibbon{showRibbonChange};
constexpr Look kRibbonLook{showRibbonChange};

// It reads without its fraction, and setting takes that away.
struct WholeUnitWidth : Number {
  bool holds(Bound& section, int width) const;
};
constexpr auto kWholeUnitWidth =
    kOfSection.row(WholeUnitWidth{{{RySection::kBasicUnitWidth}}}, Range{0});

// One opaque colour for the area of a ribbon and for its pattern. It is read from `at`, or where
// that is empty, from the other.
struct RibbonFill {
  using Bound = ElementBinding;
  Place at;

  Argb prepare(Bound& ribbon, Argb color) const;
  Argb read(Bound& ribbon) const;
  bool holds(Bound& ribbon, Argb color) const;
  void write(Bound& ribbon, Argb color) const;
};

constexpr auto ribbonFill(Slot read) {
  return Property{RibbonFill{kRibbonLook.at(read)}, Unchecked{}, kRibbonLook.shown(kAllSlots)};
}

// A ribbon without a size is drawn smaller than it reads, so setting that size counts.
struct RibbonFont : FontValue {
  bool holds(Bound& ribbon, const TextFont& font) const;
};
constexpr Property kRibbonFont{
    RibbonFont{{{RyRibbon::kFontName}, {RyRibbon::kFontBody}, {RyRibbon::kFontSize}}}, Unchecked{},
    kOfRibbon.shown(kAllSlots)};
constexpr auto kRibbonFontColor =
    kOfRibbon.row(ColorValue{.at{RyRibbon::kFontColor}, .ifEmpty = ColorValue::kBlack});
constexpr auto kRibbonTickColor = kRibbonLook.row(ColorValue{
    .at = kRibbonLook.at(RyHighlight::kSeparationLineColor), .ifEmpty = ColorValue::kBlack});

// Ticks that have the former colour get the new one, too.
template <class Row, class TickRow>
void setColorWithTicks(ElementBinding& ribbons, Row row, TickRow ticks, Argb color) {
  const bool ticksFollow = ticks.kind.read(ribbons) == row.kind.read(ribbons);
  setProperty(row, ribbons, color);
  if (ticksFollow) setProperty(ticks, ribbons, color);
}

// Scales

template <class Row>
constexpr auto scaleWide(Row ofRibbon) {
  return ofParts(ribbonsOfFirstSection, ofRibbon);
}

// The members that both kinds have.
#define GANTT_SCALE_LOOK(Class)                                        \
  GANTT_PROPERTY(Class, BackgroundColor, Argb,                         \
                 scaleWide(ribbonFill(RyHighlight::kBackgroundColor))) \
  GANTT_PROPERTY(Class, Font, TextFont, scaleWide(kRibbonFont))        \
  GANTT_PROPERTY(Class, ThreeDEffect, bool, scaleWide(kOfRibbon.yesNo(RyRibbon::k3DEffect)))

// The scales of one handler, of which the current one is active.
class ScaleList : public ElementList {
 public:
  using ElementList::ElementList;

 private:
  Text activeName() const override;
  void activate(RyAttribute& scale) override;
};

}  // namespace gantt::detail
