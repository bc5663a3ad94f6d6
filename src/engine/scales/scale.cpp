/*
 * Keeps a scale's two bands and its ribbons, and works out every position anew from them when
 * ribbons are searched or repainted. Changes of ribbons go to the section concerned and end in
 * calcNewExtent, which remeasures the band across the axis when the thickness has changed. Derived
 * classes tell where a section lies along the axis; placeRibbons finds the strips across it, and
 * both together make a rectangle.
 */
#include "engine/scales/scale.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/raster/loaded_bands.h"
#include "engine/raster/raster.h"
#include "engine/scales/archived_fields.h"
#include "foundation/core/guards.h"

namespace engine {

YcScale::YcScale(KlSystem* system, Axis direction)
    : YcGraphObject(system), KlRObj(system), direction_(direction) {}

// Its place

YcChart* YcScale::getChart() const { return isPlaced() ? bands_.row->getChart() : nullptr; }

bool YcScale::hasShownBands() const {
  return isPlaced() && !bands_.row->isHidden() && !bands_.column->isHidden();
}

void YcScale::setBand(YcBand& band) {
  const Axis axis = band.getOrientation();
  bands_[axis] = &band;
  // The first band to be set finds no partner and nobody is told; setting the second one tells the
  // first.
  if (YcBand* const other = bands_[across(axis)]) other->changedPosition(*this);
}

void YcScale::clearBand(YcBand& band) {
  // A late call for a band that was replaced must not clear its successor.
  if (bands_[band.getOrientation()] == &band) bands_[band.getOrientation()] = nullptr;
}

bool YcScale::occupiesSpaceIn(const YcBand& band) const {
  return &band == bands_.row || &band == bands_.column;
}

void YcScale::insertInRaster(const Crossing& bands) {
  if (!bands.row || !bands.column) fail(Result::noBand, this, getInsertionName());
  checkBands(bands);
  if (bands == bands_) return;
  YcRaster& raster = bands.row->getRaster();
  const Crossing before = bands_;
  // From here on an exception puts the scale back between its former bands, which is why they are
  // copied before the removal.
  const OnFailure back([&] { raster.insertGraphObject(*this, before.row, before.column); });
  {
    const KeepEmptiedBands keep(raster);
    removeFromRaster();
  }
  raster.insertGraphObject(*this, bands.row, bands.column);
}

void YcScale::removeFromRaster() {
  // Leaving the raster may drop the last other reference, and the loop still reads bands_
  // afterwards.
  const Ref<YcScale> alive = this;
  for (const Axis axis : {Axis::column, Axis::row}) {
    if (YcBand* const band = bands_[axis]) band->getRaster().removeGraphObject(*this, band);
  }
}

void YcScale::setAxisScaleByExtent(int32_t length) {
  if (!axis_) return;
  if (!isPlaced()) fail(Result::scaleNotPlaced, this, "YcScale::setAxisScaleByExtent");
  // With an extent of 200 and a length of 300 the section widths grow by 1.5. An empty extent is
  // turned away first, as it is the divisor.
  const int32_t extent = along(getBoundingBox(), direction_).length();
  if (extent <= 0 || length <= 0) return;
  axis_->scaleSectionWidths(double(length) / extent);
  getChart()->getRaster().updateBandWidth(getAxisBand());
  getChart()->advanceChangeStamp();
}

KlObject* YcScale::identify(const RectWd& rect) {
  return !isHidden() && overlaps(rect, getBoundingBox()) ? this : nullptr;
}

// Its ribbons

YcGraphSection* YcScale::getGraphSection(const KlSection* axisSection) const {
  const auto found = std::ranges::find(sections_, axisSection, &YcGraphSection::getAxisSection);
  return found == sections_.end() ? nullptr : found->get();
}

void YcScale::removeGraphSection(const KlSection& axisSection) {
  const auto showsIt = [&](const auto& section) {
    return section->getAxisSection() == &axisSection;
  };
  if (std::erase_if(sections_, showsIt) > 0) calcNewExtent();
}

void YcScale::insertRibbon(KlSection* axisSection, Placement place, const YcRibbon* reference,
                           YcRibbon& ribbon) {
  YcGraphSection* const known = getGraphSection(axisSection);
  // A new section joins sections_ only after it has taken the ribbon. If that fails, say for a
  // reference ribbon that a new section cannot have, no empty section stays behind.
  const Ref<YcGraphSection> section = known ? known : createGraphSection(axisSection);
  section->insertRibbon(place, reference, ribbon);
  if (!known) sections_.push_back(section);
  calcNewExtent();
}

void YcScale::removeRibbon(const KlSection* axisSection, const YcRibbon& ribbon) {
  for (const Ref<YcGraphSection>& section : sections_) {
    // A section that loses its last ribbon stays in the list until removeGraphSection takes it
    // out.
    if (!axisSection || section->getAxisSection() == axisSection) section->removeRibbon(ribbon);
  }
  calcNewExtent();
}

bool YcScale::containsRibbon(const YcRibbon& ribbon) const {
  return std::ranges::any_of(sections_,
                             [&](const auto& section) { return section->containsRibbon(ribbon); });
}

void YcScale::calcNewExtent() {
  // The thickest section counts, not the sum: 40 and 60 give 60. An unplaced scale keeps its
  // extent up to date too, but has no band to remeasure.
  const int32_t before = std::exchange(extent_, 0);
  for (const Ref<YcGraphSection>& section : sections_) {
    extent_ = std::max(extent_, section->getExtent());
  }
  if (!isPlaced()) return;
  if (extent_ != before) getChart()->getRaster().remeasureBand(bands_[across(direction_)]);
  getChart()->invalidateGraphObject(this);
}

// Needs a placed scale, and so does placeRibbons, which asks for this room.
Span YcScale::getRibbonRoom() const { return bands_[across(direction_)]->span(); }

std::vector<YcGraphSection::PlacedRibbon> YcScale::placeRibbons(
    const YcGraphSection& section) const {
  auto placed = section.placeRibbons(getRibbonRoom(), stretchesRibbons);
  if (const auto start = getExtensionStart(); start && !placed.empty()) {
    // Only the start of the first ribbon moves; its end and the other ribbons keep their places.
    placed.front().across.from = *start;
  }
  return placed;
}

YcRibbon* YcScale::identifyRibbon(PointWd point) const {
  if (isHidden() || !isPlaced()) return nullptr;
  const auto isInside = [](Span span, int32_t at) { return span.from < at && at < span.to; };
  for (const Ref<YcGraphSection>& section : sections_) {
    const auto span = getSectionSpan(*section);
    if (!span || !isInside(*span, along(point, direction_))) continue;
    for (const auto& [ribbon, strip] : placeRibbons(*section)) {
      if (isInside(strip, along(point, across(direction_)))) return &ribbon;
    }
  }
  return nullptr;
}

void YcScale::updateRibbon(const YcRibbon& changed) const {
  if (!isPlaced()) return;
  for (const Ref<YcGraphSection>& section : sections_) {
    const auto span = getSectionSpan(*section);
    if (!span) continue;
    for (const auto& [ribbon, strip] : placeRibbons(*section)) {
      // The search goes on after a hit, as several sections can show the same ribbon.
      if (&ribbon == &changed) getChart()->invalidateRectWd(rectOf(direction_, *span, strip));
    }
  }
}

std::vector<Ref<YcScale>> scalesShowing(const YcRibbon& ribbon) {
  std::vector<Ref<YcScale>> scales;
  for (const YcChart* const chart : YcChartSystem::of(ribbon.getSystem()).getCharts()) {
    for (const Ref<YcScale>& scale : chart->objectsOf<YcScale>()) {
      if (scale->containsRibbon(ribbon)) scales.push_back(scale);
    }
  }
  return scales;
}

// Files

void YcScale::fields(Fields& f) {
  YcGraphObject::fields(f);
  // The links go through a copy, so that loading leaves bands_ alone until the callback sets it.
  // The callback holds the copy by value, as it can outlive this call.
  Crossing bands = bands_;
  f.link(bands.row).link(bands.column);
  if (f.loading()) {
    takeCrossingsWhenLoaded(f.archive(), *this, {bands}, [=, this] { bands_ = bands; });
  }
  f.since(1, 9, 1998).i32(extendsLeft);
  if (Fields named = f.since(15, 4, 1999); !named.absent()) KlRObj::fields(named);
  f.since(17, 8, 1999).i32(stretchesRibbons);
}

void YcScale::sectionFields(Fields& f) {
  // The order is that of the file. A loaded extent is taken as stored, without measuring the
  // sections.
  f.ref(axis_);
  listField(f, sections_);
  f.i32(extent_);
}

}  // namespace engine
