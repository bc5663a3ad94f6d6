/*
 * Carries the slots of a ribbon over to its counterpart in the engine, which exists while inScale_
 * is set. insertIntoScale makes that object, has apply give it all values and then puts it into
 * the scale; removeFromScale undoes this. Later changes come through apply, which picks the
 * settings by the type of the ribbon and by the change code. Values that are empty or not positive
 * are mostly held back, so the engine keeps what it has, and needsRebuilding tells when that is
 * not enough. Calendars are exchanged separately, without touching the slots.
 */
#include "app/scales/ribbon_in_scale.h"

#include <algorithm>
#include <optional>

#include "app/calendars/calendar_handler.h"
#include "app/elements/engine_settings.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/reference_date.h"
#include "app/settings/client.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using RibbonSetting = Setting<RibbonAttr>;
constexpr Conversion kByName = Conversion::symbolicName;
// Has to match the number of entries in makeAnnotationSteps, since applyAnnotations writes the
// entries 0 to 4.
constexpr int kAnnotationCount = 5;

// clang-format off
constexpr RibbonSetting kNumericRibbonSettings[] = {
    {.slot = RyRibbon::kConversionFactor, .attribute = RibbonAttr::factor, .when = isPositive},
    {.slot = RyRibbon::kDecimalFraction, .attribute = RibbonAttr::commaFactor, .when = isPositive},
};
// Serial numbers and the adjustment to the reference date also lead applyTimeSettings to set the
// reference time again.
constexpr RibbonSetting kTimeRibbonSettings[] = {
    {.slot = RyRibbon::kAlwaysShowFirstAnnotation, .attribute = RibbonAttr::alwaysShowsFirstText,
     .as = Conversion::yesNo},
    {.slot = RyRibbon::kSerialNumbers, .attribute = RibbonAttr::numbering, .as = kByName},
    {.slot = RyRibbon::kAdjustToReferenceDate, .attribute = RibbonAttr::alignsToReference,
     .as = Conversion::yesNo},
    {.slot = RyRibbon::kObserveDST, .attribute = RibbonAttr::daylightSaving, .as = kByName},
};
// Apart from the other tables because numeric and time ribbons share it, while numericAnnotation
// goes without.
constexpr RibbonSetting kRibbonSeparation[] = {
    {.slot = RyRibbon::kUnitSeparation, .attribute = RibbonAttr::separation, .as = kByName,
     .when = isPositive},
};
// The rows in the group kFontChange follow that code as well as their own slot. The font name
// belongs with them but is set in applyLook, where an empty name is held back.
constexpr RibbonSetting kRibbonLookSettings[] = {
    {.slot = RyRibbon::kTextAlignment, .attribute = RibbonAttr::textAlignment, .as = kByName},
    {.slot = RyRibbon::kFontColor, .attribute = RibbonAttr::fontColor, .as = Conversion::color,
     .group = RyRibbon::kFontChange},
    {.slot = RyRibbon::kFontBody, .attribute = RibbonAttr::fontStyle, .as = kByName,
     .group = RyRibbon::kFontChange},
    {.slot = RyRibbon::kExtent, .attribute = RibbonAttr::height, .when = isPositive,
     .group = RyRibbon::kFontChange},
    {.slot = RyRibbon::kFontSize, .attribute = RibbonAttr::fontSize, .when = isPositive,
     .group = RyRibbon::kFontChange},
    {.slot = RyRibbon::k3DEffect, .attribute = RibbonAttr::frame3D, .as = Conversion::yesNo},
    {.slot = RyRibbon::kObjectDrawEvents, .attribute = RibbonAttr::drawEvents,
     .as = Conversion::yesNo},
};
// clang-format on

bool isOfValues(RibbonType type) {
  // These types belong in a numeric scale and take no calendar. A plain annotation is not among
  // them and is treated as a time ribbon.
  return type == RibbonType::numeric || type == RibbonType::numericAnnotation;
}

// An empty text is not passed on, so the engine's value stays. After a slot was emptied, it takes
// a new engine ribbon to get rid of the old text.
void setTextIfAny(GfRibbon& ribbon, const RibbonAttr::Both<Chars>& name, const Text& text) {
  if (!text.empty()) ribbon.set(name, text);
}

// Zero and negative numbers are held back, and the engine keeps its interval or divisor.
void setIfPositive(GfRibbon& ribbon, const RibbonAttr::Both<int>& name, int value) {
  if (value > 0) ribbon.set(name, value);
}

// By its name, or by four digits for its edges.
std::optional<RibbonFrame> readRibbonFrame(const Text& text) {
  // A known name goes first. A number outside the range of the digit frames gives nothing, and
  // applyLook then leaves the frame alone.
  if (const std::optional<int> named = RyDefineMapper::getValue(text)) return RibbonFrame{*named};
  const RibbonFrame frame{toInt(text)};
  const bool isByDigits = frame >= RibbonFrame::firstByDigits && frame <= RibbonFrame::lastByDigits;
  return isByDigits ? std::optional(frame) : std::nullopt;
}

// Serves for the positions and for the texts. The entries are the middles of five equal bands,
// such as 10 for 0 to 20; in the container of the texts they are placeholders until
// applyAnnotations replaces them.
std::unique_ptr<GfDataContainer> makeAnnotationSteps(GfProject& project) {
  auto steps = std::make_unique<GfSetDataContainer>(project);
  steps->setAllEntries(u';', u"10;30;50;70;90");
  return steps;
}

}  // namespace

// Null while the ribbon is in no scale.
GfRibbon* RyRibbon::getGfRibbon() const { return inScale_ ? inScale_->ribbon.get() : nullptr; }

GfObject* RyRibbon::getGfObject() const { return getGfRibbon(); }

void RyRibbon::insertIntoScale(RyBarChart& chart, GfScale& scale, const GfSection& section) {
  // Comes before the check of the type, so a ribbon that no longer fits also leaves its former
  // scale.
  removeFromScale();
  const bool isNumericScale = scale.get(ScaleAttr::kind) == ScaleKind::numeric;
  // Time ribbons stay out of a numeric scale, and ribbons of values out of a time scale.
  if (getType() == RibbonType::none || isOfValues(getType()) != isNumericScale) return;
  inScale_.reset(new InScale{scale, section});
  // The order counts: both calls work on inScale_, and the scale receives the ribbon once its
  // values are set.
  createGfRibbon(chart);
  apply(chart);
  scale.insertRibbon(section, *inScale_->ribbon);
}

void RyRibbon::createGfRibbon(RyBarChart& chart) {
  const RibbonType type = getType();
  inScale_->ribbon = std::make_unique<GfRibbon>(chart.getGfChart(), RibbonKind{int(type)});
  GfRibbon& ribbon = *inScale_->ribbon;
  ribbon.set(RibbonAttr::hilite, &highlight_.getOrCreateGfHighlight(chart.getGfChart()));
  // A start value: apply runs afterwards and sets the alignment from the slot.
  if (type == RibbonType::annotation) {
    ribbon.set(RibbonAttr::textAlignment, TickTextAlignment::center);
  }
  if (isOfValues(type)) ribbon.set(RibbonAttr::textFit, RibbonTextFit::cut);
  // The ribbon is given plain pointers to both containers, so InScale owns them next to it.
  if (type == RibbonType::numericAnnotation) {
    inScale_->annotationValues = makeAnnotationSteps(chart.getGfProject());
    inScale_->annotationTexts = makeAnnotationSteps(chart.getGfProject());
    ribbon.set(RibbonAttr::annotations, inScale_->annotationValues.get());
    ribbon.set(RibbonAttr::texts, inScale_->annotationTexts.get());
    ribbon.set(RibbonAttr::annotationValues, AnnotationValues::percent);
  }
}

// The ribbon leaves the scale before it is destroyed, and the highlight that it refers to is
// released last. Calling this for a ribbon in no scale does nothing.
void RyRibbon::removeFromScale() {
  if (!inScale_) return;
  if (inScale_->ribbon) inScale_->scale.removeRibbon(&inScale_->section, *inScale_->ribbon);
  inScale_.reset();
  highlight_.engine().releaseAll();
}

// The engine takes defaults from the type that a ribbon is made with, never lowers the height that
// a font and ticks have asked for, and keeps a value whose slot is emptied.
bool RyRibbon::needsRebuilding(int change) const {
  // The key table is asked first because codes such as kHighlightChange are no slots and have no
  // text to read. Emptying the description, for instance, calls for a new ribbon, since apply
  // would hold the empty text back.
  return concerns(change,
                  {kType, kFontChange, kFontSize, kExtent, kUnitSeparation, kTickPosition}) ||
         (getKeyTable().find(change) && getString(change).empty());
}

bool RyRibbon::apply(RyBarChart& chart, int change, Slot highlightChange) {
  if (!inScale_) return false;
  GfRibbon& ribbon = *inScale_->ribbon;
  const RibbonType type = getType();
  // The type decides which settings count, so a new type means applying all of them.
  if (change == kType) change = kAllSlots;
  if (change == kAllSlots && type != RibbonType::none) {
    ribbon.set(RibbonAttr::kind, RibbonKind{int(type)});
  }

  // Such a ribbon has its own texts and the look, but no ticks, separation or title from the
  // slots.
  if (type == RibbonType::numericAnnotation) {
    if (concerns(change, {kAnnotationStrings})) applyAnnotations();
  } else {
    type == RibbonType::numeric ? applyNumericSettings(chart.getClient(), change)
                                : applyTimeSettings(chart, change);
    // kTicksChange brings back the intervals of the slots after widenSteps has raised them.
    if (concerns(change, {kMajorTicks, kMinorTicks, kTicksChange})) {
      setIfPositive(ribbon, RibbonAttr::majorInterval, getMajorTicks());
      setIfPositive(ribbon, RibbonAttr::minorInterval, getMinorTicks());
    }
    applySettings<RibbonAttr>(kRibbonSeparation, *this, change, chart.getClient(), ribbon);
    if (concerns(change, {kDescription})) {
      // A configuration has line breaks as "\n".
      setTextIfAny(ribbon, RibbonAttr::title, replaceAll(getString(kDescription), u"\\n", u"\n"));
    }
  }
  applyLook(chart.getClient(), change);
  // highlightChange names the slot of the highlight that changed; by default all of them are
  // applied.
  if (concerns(change, {kHighlightChange})) {
    modifyGfHighlight(chart.getClient(), highlight_.engine(), highlight_, highlightChange);
  }
  return true;
}

// Changes the engine alone and leaves the slots as they are. It starts from the slots each time,
// so repeated calls don't add up: with ticks of 10 and 1, a least of 4 gives 10 and 4.
void RyRibbon::widenSteps(int least) {
  if (!inScale_ || getType() != RibbonType::numeric) return;
  inScale_->ribbon->set(RibbonAttr::majorInterval, std::max(getMajorTicks(), least));
  inScale_->ribbon->set(RibbonAttr::minorInterval, std::max(getMinorTicks(), least));
}

void RyRibbon::applyNumericSettings(RyClient& client, int change) {
  GfRibbon& ribbon = *inScale_->ribbon;
  applySettings<RibbonAttr>(kNumericRibbonSettings, *this, change, client, ribbon);
  // Ticks contain the divisor, so it is sent along when they change: 50 with the divisor 10 means
  // five units.
  if (concerns(change, {kLongDoubleDivisor, kMajorTicks, kMinorTicks, kTicksChange})) {
    setIfPositive(ribbon, RibbonAttr::intervalDivisor, getInt(kLongDoubleDivisor));
  }
  if (concerns(change, {kDoubleOutputFormat})) {
    setTextIfAny(ribbon, RibbonAttr::numberFormat, getString(kDoubleOutputFormat));
  }
}

// The odd items are the texts, from the top down.
void RyRibbon::applyAnnotations() {
  // The containers are missing if the ribbon was made with another type and has become a
  // numericAnnotation since.
  if (!inScale_->annotationTexts) return;
  for (int i = 0; i < kAnnotationCount; ++i) {
    // The entries run from the bottom up, so the order is turned round: item 1 goes to entry 4, at
    // 90 percent, and item 9 to entry 0, at 10 percent.
    inScale_->annotationTexts->writeEntry(kAnnotationCount - 1 - i,
                                          getString(kAnnotationStrings, 2 * i + 1));
  }
}

void RyRibbon::applyTimeSettings(RyBarChart& chart, int change) {
  GfRibbon& ribbon = *inScale_->ribbon;
  RyCalendarHandler& calendars = chart.getProject().getCalendarHandler();
  if (concerns(change, {kCalendarName, kTextEntryName})) {
    const Text& calendarName = getString(kCalendarName);
    // Without a name the calendar is left alone, as it may have come from reassignCalendar.
    if (!calendarName.empty()) {
      ribbon.set(RibbonAttr::calendar, calendars.getGfCalendarByName(calendarName));
    }
    // Shifts take their texts from the calendars. For the others, "0" means none of the document's
    // names, and the null pointer says so to the engine.
    ribbon.set(RibbonAttr::texts, getType() == RibbonType::shift ? &calendars.getShiftTexts()
                                  : getString(kTextEntryName) == u"0"
                                      ? nullptr
                                      : &chart.getProject().getDateStringDisplayDC());
  }
  if (concerns(change, {kDateOutputFormat})) {
    setTextIfAny(ribbon, RibbonAttr::dateFormat, getString(kDateOutputFormat));
  }
  applySettings<RibbonAttr>(kTimeRibbonSettings, *this, change, chart.getClient(), ribbon);
  // The time depends on the switch and on the date, so a change of either sets it again; it
  // becomes 0 when the switch is off.
  if (concerns(change,
               {kSerialNumbers, kUseReferenceDate, kReferenceDate, kAdjustToReferenceDate})) {
    ribbon.set(RibbonAttr::referenceTime,
               readReferenceDate(ribbon, *this, kUseReferenceDate, kReferenceDate));
  }
  if (concerns(change, {kTickPosition})) {
    // Has to be alive while the next statement runs, so that an error there is explained by the
    // slot at fault.
    const ExplainedErrors explained(chart.getClient(),
                                    [this] { return explainUnusable(kTickPosition); });
    ribbon.set(RibbonAttr::tickSide, getTickSide());
  }
}

void RyRibbon::applyLook(RyClient& client, int change) {
  GfRibbon& ribbon = *inScale_->ribbon;
  if (concerns(change, {kBorderline})) {
    const std::optional<RibbonFrame> frame = readRibbonFrame(getString(kBorderline));
    if (frame) ribbon.set(RibbonAttr::frame, *frame);
  }
  if (concerns(change, {kFontName, kFontChange})) {
    setTextIfAny(ribbon, RibbonAttr::fontName, getString(kFontName));
  }
  applySettings<RibbonAttr>(kRibbonLookSettings, *this, change, client, ribbon);
}

// Without a given calendar the name is looked up. A given one is taken if the slot is empty or has
// its name; otherwise the result is null, and the engine's ribbon is left without a calendar.
void RyRibbon::reassignCalendar(RyCalendarHandler& calendars, RyCalendar* given) {
  if (!inScale_ || isOfValues(getType())) return;
  const Text& name = getString(kCalendarName);
  const RyCalendar* const calendar = !given ? calendars.getCalendarByName(name)
                                     : name.empty() || name == given->getName() ? given
                                                                                : nullptr;
  inScale_->ribbon->set(RibbonAttr::calendar, calendar ? calendar->getGfCalendar() : nullptr);
  // The shift texts go with the calendar, so they are taken away when there is none.
  if (getType() == RibbonType::shift) {
    inScale_->ribbon->set(RibbonAttr::texts, calendar ? &calendars.getShiftTexts() : nullptr);
  }
}

// Clears the engine's pointer to the calendar that goes away; a ribbon showing a different one is
// left alone. The slot keeps the name, so reassignCalendar can find a calendar by it later.
void RyRibbon::calendarRemoved(const GfCalendar* calendar) {
  if (!inScale_ || isOfValues(getType())) return;
  GfRibbon& ribbon = *inScale_->ribbon;
  if (calendar && ribbon.get(RibbonAttr::calendar) != calendar) return;
  ribbon.set(RibbonAttr::calendar, nullptr);
  if (getType() == RibbonType::shift) ribbon.set(RibbonAttr::texts, nullptr);
}

}  // namespace app
