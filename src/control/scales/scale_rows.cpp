/*
 * Reaches the sections, ribbons and grids of a scale through bindings made on demand, and does
 * what their property rows need before and after a value is stored. The way goes down from scale
 * to section to ribbon or grid, and a new binding takes the element above it along as its owner,
 * by which a changed ribbon finds its section again. Once a value has changed, the changed place
 * decides whether one part is applied to the chart or the time scale handler has to work on the
 * whole scale.
 */
#include "control/scales/scale_rows.h"

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/scales/time_scale_handler.h"
#include "app/views/bar_view.h"
#include "wrapper/chart.h"

namespace gantt::detail {
namespace {

template <class Element>
Part partOf(ElementBinding& whole, ElementHandler<Element>* list, int index) {
  // A missing list and a missing element both end in a null Part, so callers test the result and
  // need no count.
  Element* const part = list ? list->at(index) : nullptr;
  return part ? std::make_shared<ElementBinding>(whole.control(), *part, list, &whole.object())
              : nullptr;
}

// The slots go crosswise to their names: the area takes its colour from the pattern background,
// the pattern from the background colour.
constexpr ColorValue kRibbonArea{kRibbonLook.at(RyHighlight::kPatternBackground), ColorValue::kept};
constexpr ColorValue kRibbonPattern{kRibbonLook.at(RyHighlight::kBackgroundColor),
                                    ColorValue::kept};

}  // namespace

Part sectionOf(ElementBinding& scale, int index) {
  return partOf(scale, &scale.as<RyScale>().getSectionHandler(), index);
}

Part ribbonOf(ElementBinding& section, int index) {
  return partOf(section, &section.as<RySection>().getRibbonHandler(), index);
}

Part gridOf(ElementBinding& section, GridKind kind, int index) {
  return partOf(section, section.as<RySection>().getGridHandler(kind), index);
}

Parts ribbonsOf(ElementBinding& section) {
  // Asks for index 0, 1, 2 and so on until null comes back, so three ribbons take four calls.
  Parts ribbons;
  while (const Part next = ribbonOf(section, std::ssize(ribbons))) ribbons.push_back(next);
  return ribbons;
}

Parts ribbonsOfFirstSection(ElementBinding& scale) {
  const Part section = sectionOf(scale, 0);
  return section ? ribbonsOf(*section) : Parts();
}

void showSectionChange(ElementBinding& binding, Place changed) {
  RySection& section = binding.as<RySection>();
  RyBarChart& chart = binding.chart();
  if (!section.getGfSection()) return;
  // A new start moves the limits between sections, so the handler redistributes them all.
  if (changed.slot == RySection::kStartDate) {
    chart.getTimeScaleHandler().refreshSectionStartDates(RyTimeScaleHandler::Starts::redistributed);
  } else {
    section.apply(chart, changed.slot);
  }
  if (section.getKind() != SectionKind::time) return;
  chart.getTimeScaleHandler().makeRoomForUnits();
  chart.changes().allChanged(Shared::zoom);
}

void showRibbonChange(ElementBinding& binding, Place changed) {
  RyRibbon& ribbon = binding.as<RyRibbon>();
  RySection& section = static_cast<RySection&>(*binding.owner());
  RyBarChart& chart = binding.chart();
  if (changed.highlight != Place::kOwn) {
    ribbon.apply(chart, RyRibbon::kHighlightChange, changed.slot);
  } else if (changed.slot != RyRibbon::kPositions) {
    // A font spans several slots and arrives as kAllSlots, which is no single change, so
    // kFontChange stands for it.
    const int change = changed.slot == kAllSlots ? RyRibbon::kFontChange : changed.slot;
    section.applyToRibbon(chart, ribbon, change);
  } else if (section.getGfSection()) {
    chart.getTimeScaleHandler().installCurrentScaleIntoChart();
  }
}

bool WholeUnitWidth::holds(Bound& section, int width) const {
  // Compares the stored fraction: 12.5 reads as 12 but does not hold 12, so setting 12 is still
  // written.
  return section.object().getDoubleWithDefault(at.slot, read(section)) == width;
}

bool RibbonFont::holds(Bound& ribbon, const TextFont& font) const {
  return !size.read(ribbon).empty() && read(ribbon) == font;
}

Argb RibbonFill::prepare(Bound& ribbon, Argb color) const {
  return ColorValue{at}.prepare(ribbon, color);
}

Argb RibbonFill::read(Bound& ribbon) const {
  const Place other = at.slot == kRibbonArea.at.slot ? kRibbonPattern.at : kRibbonArea.at;
  return ColorValue{at.read(ribbon).empty() ? other : at}.read(ribbon);
}

bool RibbonFill::holds(Bound& ribbon, Argb color) const {
  return kRibbonArea.read(ribbon) == color && kRibbonPattern.read(ribbon) == color;
}

void RibbonFill::write(Bound& ribbon, Argb color) const {
  kRibbonArea.write(ribbon, color);
  kRibbonPattern.write(ribbon, color);
}

Text ScaleList::activeName() const {
  return static_cast<RyScaleHandlerBase&>(object()).getCurrScaleName();
}

void ScaleList::activate(RyAttribute& scale) {
  static_cast<RyScaleHandlerBase&>(object()).setCurrentScaleName(scale.getName());
}

}  // namespace gantt::detail
