/*
 * Keeps the sections that a grid is drawn in and finds where each lies in the axis band. getSpanOf
 * is the gate for both bounding box and drawing: a section of another axis has no span and is
 * passed over, so drawGrid can cast its section to the kind that fits the band.
 */
#include "engine/scales/grids/grid.h"

#include <algorithm>

#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/archived_fields.h"

namespace engine {

void YcGrid::addSection(KlSection& section) {
  if (std::ranges::find(sections_, &section, &Ref<KlSection>::get) == sections_.end()) {
    sections_.emplace_back(&section);
  }
}

void YcGrid::removeSection(KlSection& section) { std::erase(sections_, &section); }

void YcGrid::addAxisSections(KlAxis& axis) {
  for (KlSection* const section : as<KlSection>(axis.getSections())) addSection(*section);
}

// The cursor belongs to the grid, so only one walk can run at a time, and the list should stay
// unchanged until it ends.
KlSection* YcGrid::getFirstSection() {
  sectionCursor_ = 0;
  return getNextSection();
}

KlSection* YcGrid::getNextSection() {
  return sectionCursor_ < sections_.size() ? sections_[sectionCursor_++].get() : nullptr;
}

std::optional<Span> YcGrid::getSpanOf(const KlSection& section) const {
  if (const YcTimeBand* const band = getTimeBand();
      band && section.getAxis() == band->getTimeAxis()) {
    const auto& times = static_cast<const KlTimeSection&>(section);
    return Span{band->timeToWorld(times.getStartTime(), YcTimeBand::Outside::tolerated).x,
                band->timeToWorld(times.getEndTime(), YcTimeBand::Outside::tolerated).x};
  }
  const YcNumericBand* const band = getNumericBand();
  if (!band || section.getAxis() != band->getNumericAxis()) return std::nullopt;
  const auto& values = static_cast<const KlNumericSection&>(section);
  // Clamping gives a section outside the band a span without length: in a band from 0 to 100,
  // values 150 to 200 both land on 100.
  const auto yOf = [band](int32_t value) {
    return band->valueToWorld(std::clamp(value, band->getMinValue(), band->getMaxValue()));
  };
  // Higher values lie further up, at a smaller y, so the end value comes first.
  return Span{yOf(values.getEndValue()), yOf(values.getStartValue())};
}

RectWd YcGrid::getBoundingBox() const {
  const auto limits = getOuterLimits();
  if (!limits) return {};
  std::optional<Span> covered;
  for (const Ref<KlSection>& section : sections_) {
    if (const auto span = getSpanOf(*section)) covered = unite(covered.value_or(*span), *span);
  }
  // If no section has a span, the box takes the whole axis band.
  return rectOf(getDirection(), covered.value_or(getAxisBand()->span()), *limits);
}

void YcGrid::drawObject(const GridPass& pass) {
  for (const Ref<KlSection>& section : sections_) {
    if (getSpanOf(*section)) drawGrid(pass, *section);
  }
}

void YcGrid::fields(Fields& f) {
  if (!isEarlyFile(f)) {
    YcGridAndLineBase::fields(f);
    listField(f, sections_);
    return;
  }
  // Early files order the base class's parts differently, so they are read one by one here.
  YcGraphObject::fields(f);
  if (!f.since(21, 9, 1994).absent()) {
    listField(f, sections_);
  } else if (KlSection* const only = f.archive().load<KlSection>()) {
    // The oldest files hold a single section, possibly null, in place of the list.
    addSection(*only);
  }
  bandFields(f);
  hilite.fields(f);
  if (!f.since(9, 7, 1996).absent()) areaFields(f);
}

}  // namespace engine
