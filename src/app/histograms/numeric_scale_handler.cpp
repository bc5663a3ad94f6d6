/*
 * Serves the value axis of one histogram, from older settings to the span that scales are fitted
 * to. The base class keeps the shown bounds; a new range goes through moveBounds, and when that
 * reports a change, the sections of the installed scale are fitted to the new length. The same
 * fitting follows an installation. The histogram itself is read for the limits of the axis and for
 * the area of the grids.
 */
#include "app/histograms/numeric_scale_handler.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/components.h"
#include "app/scales/scale_math.h"
#include "wrapper/chart.h"
#include "wrapper/scales.h"

namespace app {

RyNumericScaleHandler::RyNumericScaleHandler(const RyHistogram& histogram)
    : RyScaleHandlerBase(
          ScaleKind::numeric,
          {.type = ElementType::numericScale, .baseName = u"HISTOGRAM_1NumericScale"}, nullptr),
      histogram_(histogram) {}

// Takes the scales of the other handler but refers to the given histogram, which has to outlive
// this handler.
RyNumericScaleHandler::RyNumericScaleHandler(const RyHistogram& histogram,
                                             const RyNumericScaleHandler& other)
    : RyScaleHandlerBase(other), histogram_(histogram) {}

// Older configurations have one section for the numeric scale of all histograms.
void RyNumericScaleHandler::beforeReadElements(KlBAIniFile& ini) {
  const Text firstScale = getElementSectionName(0);
  // The old section is tested last because the reads below name no section and rely on the one
  // that this test has selected.
  if (!ini.isInMemory() || ini.existsSection(firstScale) || !ini.existsSection(u"NumericScale"))
    return;
  const Text currentName = ini.readString(u"CurrentScaleName");
  const Text endValue = ini.readString(u"EndValue");
  // Both values must have been read by now, as they go with the section.
  ini.deleteSection();
  ini.setSection(firstScale);
  ini.writeString(u"CurrentScaleName", currentName);
  ini.writeString(u"EndValue", endValue);
}

ValueRange RyNumericScaleHandler::getStartEndValues() const {
  return {static_cast<int32_t>(getScaleStart()), static_cast<int32_t>(getScaleEnd())};
}

bool RyNumericScaleHandler::setStartEndValues(ValueRange range, bool force) {
  // A range of 50 to 20 becomes 50 to 50, so the bounds are never reversed.
  const bool moved = moveBounds({range.lowest, std::max(range.lowest, range.highest)}, force);
  if (moved) fitValues();
  return moved;
}

ValueRange RyNumericScaleHandler::withWholeSteps(ValueRange range) const {
  const RyScale* const scale = getInstalledScale();
  if (!scale) return range;
  for (const RySection& section : scale->getSectionHandler()) {
    // Each section starts from the lowest value that the one before it has left, so their order
    // can matter. Without an installed scale the range comes back as it was.
    range.lowest = section.toWholeStep(range.lowest, range.highest);
  }
  return range;
}

void RyNumericScaleHandler::fitValues() {
  RyScale* const scale = getInstalledScale();
  if (!scale) return;
  for (RySection& section : scale->getSectionHandler()) {
    // Sections get the length of the shown range, not its bounds: 100 to 350 is passed as 250.
    section.fitValues(getScaleEnd() - getScaleStart());
  }
}

void RyNumericScaleHandler::noteChangeByUser() {
  RyScaleHandlerBase::noteChangeByUser();
  getChart()->getHistogramHandler()->noteInteractiveChange();
}

RyScaleHandlerBase::Range RyNumericScaleHandler::getAxisRange() const {
  // These limits come from the histogram, unlike the shown range, which comes from the scale. An
  // end below the start gives a length of 0.
  return {histogram_.getStartValue(),
          std::max(histogram_.getStartValue(), histogram_.getEndValue())};
}

// Another scale goes on showing what the curves have asked for.
RyScaleHandlerBase::Range RyNumericScaleHandler::getShownRange() const {
  return {getScaleStart(), getScaleEnd()};
}

Text RyNumericScaleHandler::chooseAutomatically(const std::vector<Text>& rules) const {
  return app::chooseScale(rules, getScaleEnd() - getScaleStart(), 1);
}

std::unique_ptr<GfScale> RyNumericScaleHandler::createEngineScale(ScalePlace place) const {
  const bool isOn = getChart()->components().hasComponent(RyBarChartComponent::HistogramVerScale);
  // Null means no scale at this place: values have theirs at the top place alone, and just while
  // the chart has the component switched on.
  if (place != ScalePlace::top || !isOn) return nullptr;
  auto scale = std::make_unique<GfNumericScale>(getChart()->getGfChart());
  scale->set(ScaleAttr::extendsLeft, true);
  scale->set(ScaleAttr::spansColumn, false);
  return scale;
}

std::vector<const GfRect*> RyNumericScaleHandler::getGridAreas(GridKind) const {
  return {histogram_.getCellRect()};
}

}  // namespace app
